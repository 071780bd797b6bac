/*
 * Times four stock reports against grouped statements on the same journals. runReport() runs one
 * grid of a window for a fixed month. On the bare side, bareReport() shows the groups and then
 * reads the layers row by row, while bareTrade() only builds the text for the report of purchases
 * and sales.
 */
#include "measuring.h"

#include "books/layers.h"
#include "books/session.h"
#include "books/stock.h"
#include "frames/reports/query.h"
#include "runtime/controls/questions.h"

namespace {

// The statements below repeat these bounds as the texts 2025-06-01 and 2025-07-01, the latter
// exclusive, so they must change together.
const Period Month = {QDate(2025, 6, 1), QDate(2025, 6, 30)};

void runReport(const QString &name, int view = 0)
{
    auto *report = static_cast<QueryWindow *>(openWindow(name));
    report->findChild<CriteriaBar *>()->setPeriod(Month);
    // Only the chosen grid is run, and `view` must be an index into grids().
    report->run(report->grids()[view]);
    settle();
    delete report;
}

// Shows the groups in a bare window, and reads every cell of the layers.
void bareReport(const QString &keys, const QString &figures, const QString &where = {})
{
    openBare({{}}, 8,
             "select " + keys + ", " + figures + " from stock_log where cac_name=?" + where + " group by " + keys,
             {gs_cac_name});
    database().read("select rq, bh, idbh, jhsl, spjj, zk, " + keys + " from stock_log where cac_name=? and " +
                        LayersOfAnItem,
                    {gs_cac_name}, [](const QStringList &columns, const QSqlQuery &row) {
                        // The value is dropped, but fetching it is part of the time.
                        for (int i = 0; i < columns.size(); ++i)
                            row.value(i);
                    });
}

QString bareTrade()
{
    QString parts;
    // Each part ends in "union all", so the select after the loop is needed to complete the text.
    // The loop leaves four placeholders and that select a fifth.
    for (const QString journal : {"stock", "stock_reback", "sales", "sales_reback"})
        parts += QString("select spmc, spbh, %1 as sl, zkje from ware_%2_log where cac_name=? and "
                         "rq>='2025-06-01' and rq<'2025-07-01' union all ")
                     .arg(journal.startsWith("stock") ? "jhsl" : "xssl", journal);
    return "select spmc, spbh, sum(sl), sum(zkje) from (" + parts +
           "select spmc, spbh, sum(jhsl), 0 from stock_log where cac_name=? and rq<'2025-07-01' "
           "group by spmc, splb, spbh) group by spmc, spbh";
}

} // namespace

static const Subject subject("stock", [] {
    const PreparedAnswers showAll;
    // A case without a match gives null, which max() skips, so a group without such a movement has
    // no date.
    const QString status =
        "sum(jhsl), max(case when jhsl<0 and types not in ('库存调拨','库存调价','库存损益','库存退货') "
        "then rq end), max(case when jhsl>0 and types not in ('库存调价','期初库存') then rq end)";
    measure({"the stock by name", [] { runReport("w_stock_sales_group"); }, [&] { bareReport("spmc", status); }});
    measure({"the stock by item", [] { runReport("w_stock_sales_group", 1); }, [&] { bareReport(ItemKeys, status); }});
    measure({"a month's purchases and sales by goods", [] { runReport("w_stock_sales_query"); },
             [] {
                 openBare({{}, {}}, 5, bareTrade(), QVariantList(5, gs_cac_name));
             }});
    measure({"a month's stock movements", [] { runReport("w_stock_sales_group_count"); },
             [] {
                 // The first sum takes in earlier stock, the others only June: 10 in May, then 5
                 // in and 3 out in June, give 12, 5 and -3.
                 bareReport("spmc,splb,spbh,ggxh",
                            "sum(jhsl), sum(case when rq>='2025-06-01' and jhsl>0 then jhsl end), "
                            "sum(case when rq>='2025-06-01' and jhsl<0 then jhsl end)",
                            " and rq<'2025-07-01'");
             }});
});
