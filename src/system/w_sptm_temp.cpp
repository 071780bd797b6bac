/*
 * Takes in the barcodes of a single goods item, with an empty row at the end for the next one.
 * open finds the goods, keeps them in m_goods and shows their facts beside the list, and read
 * fetches their barcodes. prepare copies m_goods into the rows that have a barcode, so m_goods has
 * to follow a renaming while the window is open.
 */
#include "system/w_sptm_temp.h"

#include "books/names.h"
#include "books/renaming.h"
#include "books/session.h"
#include "runtime/controls/questions.h"
#include "system/goodscopies.h"

#include <QHBoxLayout>

w_sptm_temp::w_sptm_temp()
    : ListEditor({.title = QStringLiteral("商品条形码"),
                  .table = "commod_sptm",
                  .columns = columns("sptm -spmc -spbh -spdw -ggxh -splb -spys -spjj -idbh"),
                  .failureTitle = QStringLiteral("错误"),
                  .numbered = false,
                  .add = {},
                  .remove = {},
                  .save = "cb_1",
                  .close = "cb_2"}),
      m_facts(new QGridLayout), m_count(new QLabel)
{
    m_count->setObjectName("st_14");
    m_facts->setHorizontalSpacing(14);
    boxes()->addLayout(m_facts);
    boxes()->addStretch(1);
    boxes()->addWidget(m_count, 0, Qt::AlignBottom);
    whenRenamed(this, [this](const Renaming &renaming) { // A save copies the goods into every row.
        for (const QString &column : table("commod").columnsOf(renaming.role)) {
            if (!m_goods.has(column) || m_goods.text(column) != renaming.from)
                continue;
            Record renamed = renaming.changes(table("commod"), column);
            // The new values are in place first, and the old goods only fill in what the renaming
            // didn't change.
            renamed.setDefaults(m_goods);
            m_goods = renamed;
        }
    });
}

bool w_sptm_temp::open(const QString &spmc)
{
    const auto goods = goodsNamed(spmc);
    if (!goods) {
        tell(QStringLiteral("商品目录中没有找到符合条件的商品信息！"));
        return false;
    }
    // This has to be set before ListEditor::open, because read takes the goods name from it.
    m_goods = *goods;
    const std::pair<const char *, const char *> facts[] = {{"st_9", "spmc"},  {"st_8", "splb"},  {"st_10", "spbh"},
                                                           {"st_11", "ggxh"}, {"st_12", "spdw"}, {"st_16", "spys"},
                                                           {"st_13", "spjj"}, {"ddlb_1", "demo"}};
    int place = 0;
    for (const auto &[name, column] : facts) {
        if (QString(column) == "spjj" && costsHidden())
            continue;
        const Column shown = ::column(column);
        auto *fact = new QLabel(shown.kind == Kind::Number ? m_goods.number(column).text() : m_goods.text(column));
        fact->setObjectName(name);
        fact->setTextFormat(Qt::PlainText);
        m_facts->addWidget(caption(shown.caption + QStringLiteral("：")), place / 2, place % 2 * 2);
        m_facts->addWidget(fact, place / 2, place % 2 * 2 + 1);
        ++place;
    }
    ListEditor::open(spmc);
    addEntryRow();
    return true;
}

Records w_sptm_temp::read()
{
    return barcodesOf(m_goods.text("spmc"));
}

// The empty last row takes the next barcode. It isn't stored.
void w_sptm_temp::addEntryRow()
{
    grid().go(rows().add(), "sptm");
    count();
}

void w_sptm_temp::count()
{
    // The empty entry row is not counted.
    m_count->setText(QStringLiteral("当前共  %1  行条形码").arg(rows().count() - 1));
}

void w_sptm_temp::enterPressed(int row, const QString &)
{
    // Enter in an earlier row only renews the count.
    if (row == rows().count() - 1)
        addEntryRow();
    count();
}

void w_sptm_temp::prepare()
{
    // Going from the last row to the first, a removal doesn't shift the rows still to be visited.
    for (int row = rows().count() - 1; row >= 0; --row) {
        if (!rows().text(row, "sptm").isEmpty()) {
            copyGoods(rows(), row, m_goods);
            // Numbers follow the row's place at this moment. If the second of three rows is
            // removed, the others carry 1 and 3, which keeps their order.
            rows().set(row, {{"idbh", row + 1}, {"cac_name", gs_cac_name}});
        } else if (rows().status(row) != Rows::New) {
            // A stored row whose barcode was cleared is removed. A new one without a barcode, such
            // as the entry row, stays.
            rows().remove(row);
        }
    }
}
