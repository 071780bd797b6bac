/*
 * Lets a person choose a finished good and a number of units, and shows the good's materials.
 * Choosing a good reloads the grid, and Enter leads from the good to the number and on to the
 * confirming button. The record returned carries just the good and the number; nothing is read
 * back from the grid.
 */
#include "system/w_query_struct.h"

#include "books/columns.h"
#include "books/materials.h"
#include "books/session.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"
#include "runtime/data/pinyin.h"

#include <QApplication>
#include <QDialog>
#include <QHeaderView>

std::optional<Record> w_query_struct(const Record &)
{
    QDialog dialog(QApplication::activeWindow());
    dialog.setObjectName("w_query_struct");
    dialog.setWindowTitle(QStringLiteral("按配料表领料"));
    auto *finished = new ChoiceBox(nullptr, false);
    finished->setObjectName("ddlb_1");
    // A good may stand in several rows of commod_struct, and distinct offers it once.
    finished->addItems(sortedByPinyin(
        database().texts("select distinct spmcfl from commod_struct where cac_name=? and spmcfl<>''", {gs_cac_name})));
    // No good is chosen at the start, so the grid keeps its placeholder until a person picks one.
    finished->setCurrentIndex(-1);
    auto *units = new AmountBox;
    units->setObjectName("sle_1");
    units->setExact(true);
    units->setAmount(1);
    auto *materials = new Grid(columns("spmc spbh ggxh spys ggdw sl spjj"));
    materials->setObjectName("dw_1");
    materials->setPlaceholder(QStringLiteral("选好成品后，这里显示它的配料"));
    materials->setColumnsHidden({"spjj"}, costsHidden());
    QPushButton *take = button("cb_1", QStringLiteral("确定(&S)"));
    take->setDefault(true);
    QPushButton *leave = button("cb_2", QStringLiteral("关闭(&C)"));

    auto *layout = new QGridLayout(&dialog);
    layout->addWidget(caption(QStringLiteral("成品名称(&N)"), finished), 0, 0);
    layout->addWidget(finished, 0, 1);
    layout->addWidget(caption(QStringLiteral("生产数量(&Q)"), units), 0, 2);
    layout->addWidget(units, 0, 3, 1, 2);
    layout->addWidget(materials, 1, 0, 1, 5);
    layout->addWidget(take, 2, 3);
    layout->addWidget(leave, 2, 4);
    layout->setColumnStretch(1, 1);
    dialog.resize(materials->horizontalHeader()->length() + 80, dialog.fontMetrics().height() * 22);

    // The materials are loaded for a count of 1. Changing the number to 20 doesn't reload them.
    QObject::connect(finished, &QComboBox::currentTextChanged, materials,
                     [materials](const QString &spmcfl) { materials->rows().load(materialsFor(spmcfl, 1)); });
    QObject::connect(finished, &ChoiceBox::enterPressed, units, [units] { units->setFocus(Qt::TabFocusReason); });
    QObject::connect(units, &EditBox::enterPressed, take, [take] { take->setFocus(); });
    QObject::connect(take, &QPushButton::clicked, &dialog, &QDialog::accept);
    QObject::connect(leave, &QPushButton::clicked, &dialog, &QDialog::reject);
    finished->setFocus();
    placeOnScreen(&dialog);

    // Confirming without a good counts as cancelling, so a returned record has a name in spmcfl.
    if (dialog.exec() != QDialog::Accepted || finished->currentText().isEmpty())
        return {};
    // The button's mnemonic can confirm while the number box still has the focus, so the box is
    // settled before its amount is read.
    units->settle();
    return Record{{"spmcfl", finished->currentText()}, {"sl", units->amount()}};
}
