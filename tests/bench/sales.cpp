/*
 * Times six sales reports over a month and over a year. The bare side builds one statement per
 * report: bareSales() sums amounts and costs, withCatalogue() adds the goods' details, and
 * showBare() binds the named values and shows the result. The other side picks a window and its
 * mode in query().
 */
#include "measuring.h"

#include "books/session.h"
#include "frames/reports/query.h"

#include <QRegularExpression>

namespace {

// Sums the period's lines and their costs by the key. `more` adds rows before the grouping.
QString bareSales(const QString &key, const QString &groups, const QString &more = {})
{
    QStringList parts;
    for (const QString stem : {"ware_sales", "ware_sales_reback"}) {
        const QString rows = " from " + stem + "_title t cross join %1 l on l.cac_name=t.cac_name and l.bh=t.bh " +
                             "where t.cac_name=:set and t.rq>=:from and t.rq<:to";
        // Amounts and costs are selected apart, because joining both kinds of line to one title
        // would multiply them. A sale of 4 for 40 whose stock line has a jhje of -24 gives (4, 40,
        // 0) and (0, 0, 24), which add up to (4, 40, 24).
        parts << "select " + key + ", xssl, zkje, 0 as cost" + rows.arg(stem + "_mx")
              << "select " + key + ", 0, 0, -jhje" + rows.arg("stock_log");
    }
    return "select " + groups + ", sum(xssl), sum(zkje), sum(cost) from (" + parts.join(" union all ") + more +
           ") group by " + groups;
}

QString withCatalogue(const QString &sales, const QString &more = {})
{
    // Taking the smallest id joins at most one catalogue row, so a name listed twice does not
    // repeat its sales. Goods that are not in the catalogue stay, with empty details.
    return "select g.*, splb, ggxh, spdw" + more + " from (" + sales +
           ") g left join commod c on c.id=(select min(id) from commod where cac_name=:set and spmc=g.spmc)";
}

void showBare(QString sql, const Period &period)
{
    static const QRegularExpression name(":(\\w+)");
    Record known = period.bounds();
    known.set("set", gs_cac_name);
    QVariantList values;
    // Each occurrence adds a value, so a name used twice is bound twice. This must come before the
    // names are replaced by question marks.
    for (const QRegularExpressionMatch &match : name.globalMatch(sql))
        values << known.value(match.captured(1));
    openBare({{}, {}}, 5, sql.replace(name, "?"), values);
}

// The caller must delete the window. An empty mode means the report per day, which has a window of
// its own.
QueryWindow *query(const QString &mode, const Period &period)
{
    auto *report =
        static_cast<QueryWindow *>(openWindow(mode.isEmpty() ? "w_ware_sales_date" : "w_stock_sales_query_gro"));
    report->findChild<CriteriaBar *>()->setPeriod(period);
    if (!mode.isEmpty())
        report->findChild<CriteriaBar *>()->setText("ddlb_1", mode);
    report->query();
    settle();
    return report;
}

const Subject subject("sales", [] {
    // The zero rows bring in goods without sales and leave the sums unchanged.
    const QString allGoods =
        bareSales("spmc", "spmc", " union all select spmc, 0, 0, 0 from commod where cac_name=:set");
    const QString movements = " from stock_log where cac_name=:set and spmc=g.spmc";
    // The supplier's query uses this twice: inside to find the last day of purchase, outside to
    // take the highest bh from that day on.
    const QString purchases = movements + " and types='进货' and rq<:to";
    const struct {
        QString name, mode, sql;
    } reports[] = {
        {"sales per day", "", bareSales("substr(t.rq,1,10) as day", "day")},
        {"profit by amount", "按销售金额查询", withCatalogue(bareSales("spmc", "spmc"))},
        {"profit by client", "按客户查询", withCatalogue(bareSales("t.khmc as khmc, spmc", "khmc, spmc"))},
        {"profit by supplier", "按供货商查询",
         withCatalogue(allGoods, ", (select khmc" + purchases + " and rq>=(select substr(max(rq),1,10)" + purchases +
                                     ") order by substr(rq,1,10), bh desc limit 1)")},
        {"classes of goods", "按ABCZ法分析", withCatalogue(allGoods)},
        {"slow goods", "按周转率分析滞销商品", withCatalogue(allGoods, ", (select sum(jhsl)" + movements + ')')},
    };
    const QDate last = QDate::fromString(
        database().text("select max(rq) from ware_sales_title where cac_name=?", {gs_cac_name}).left(10), Qt::ISODate);
    for (const int days : {31, 365}) {
        const Period period = {last.addDays(1 - days), last};
        for (const auto &report : reports) {
            measure({(days == 31 ? "a month's " : "a year's ") + report.name,
                     [&] { delete query(report.mode, period); }, [&] { showBare(report.sql, period); }});
        }
    }
});

} // namespace
