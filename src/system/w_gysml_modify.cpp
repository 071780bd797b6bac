/*
 * Lists the parties in the clientml table and adds a box that narrows the rows to one kind.
 * Choosing a kind sets a filter on the flag column, and showRecord widens the box again when the
 * record it is given would fall outside that filter.
 */
#include "system/w_gysml_modify.h"

#include "books/columns.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/unsaved.h"

#include <QHBoxLayout>

static const QString All = QStringLiteral("显示全部");

static QList<Column> partyColumns()
{
    // The indexes below count the names in this string: 0 is khmc, 1 is flag and 6 is bank. A name
    // put in before them moves them.
    QList<Column> result = columns("khmc flag linkman tel address fax bank tax demo");
    result[0].readOnly = result[1].readOnly = true;
    result[6].caption = QStringLiteral("开户银行");
    return result;
}

w_gysml_modify::w_gysml_modify()
    : RecordList(
          {.list = {.title = QStringLiteral("客户资料"),
                    .table = "clientml",
                    .columns = partyColumns(),
                    .hint = QStringLiteral("双击一行修改单位资料；删除和在表中所作的修改，使用【保存】按钮保存。"),
                    .required = {{"khmc", QStringLiteral("行单位名称不能空缺!")}},
                    .failureTitle = QStringLiteral("错误")},
           .name = "khmc",
           .editor = "w_khmc_temp",
           .enter = "cb_5",
           .change = "cb_1",
           .remove = "cb_2",
           .find = "cb_6",
           .print = "cb_7"}),
      m_kind(new ChoiceBox(nullptr, false))
{
    m_kind->setObjectName("ddlb_1");
    markStoresNothing(m_kind);
    m_kind->addItems({All, "客户", "供货商", "收支科目"});
    boxes()->addWidget(caption(QStringLiteral("类别(&K)"), m_kind));
    boxes()->addWidget(m_kind);
    boxes()->addStretch(1);
    connect(m_kind, &QComboBox::currentTextChanged, this, [this](const QString &flag) {
        // An edit still open in a cell is taken over before the filter changes the rows beneath
        // it.
        grid().acceptEdit();
        rows().setFilter(flag == All ? Conditions() : Conditions{{"flag", Condition::Equals, flag}});
        if (rows().count() > 0)
            grid().setCurrentIndex(rows().index(0, 0));
    });
}

// A party of another kind than those shown would seem lost.
void w_gysml_modify::showRecord(const Record &party)
{
    // All stands for an empty filter, so a record of whatever kind has its row again before the
    // base class shows it.
    if (m_kind->text() != party.text("flag"))
        m_kind->setText(All);
    RecordList::showRecord(party);
}
