/*
 * Defines three sales windows: the totals per day, the documents of one day, and a summary by
 * goods, client or warehouse. A double click on a day opens the second window with that day as its
 * period and the row as its origin. The second window takes the day's totals for its heading from
 * this origin instead of adding them up again. One list of columns, DayTotals, feeds both the
 * table of days and that heading.
 */
#include "report/sales.h"

#include "books/columns.h"
#include "books/sales.h"
#include "frames/reports/query.h"

namespace {

const QString Counting = QStringLiteral("正在统计,请稍候.....");
// Read twice: as columns in salesDays() and as the parts of the heading in SalesOfDay. A column
// added here shows up in both.
const QString DayTotals = QStringLiteral("xssl=销售数量 xsje=折前金额 je_sum je_income");
// The leading space separates the figures from the column names they are appended to: "khmc"
// becomes "khmc xssl=销售数量 xsje=销售金额".
const QString SummaryFigures = QStringLiteral(" xssl=销售数量 xsje=销售金额");

// The detail must carry the name under which SalesOfDay is registered below. OwnDay narrows the
// detail to the day of the row, where the list itself may span a longer period.
QueryFrame salesDays()
{
    return {.title = "销售日报表",
            .views = {{.from = salesPerDay(),
                       .columns = "rq " + DayTotals + " $je_cha.2+=毛利",
                       .where = "",
                       .order = "rq",
                       .detail = "w_ware_sales_date_mx",
                       .detailPeriod = QueryView::OwnDay,
                       .sorting = "-rq"}},
            .hint = "提示：双击日期可查询当天的销售单据",
            .wait = Counting,
            .controls = {.sort = "cb_3", .hint = "st_1"}};
}

// Starts from the shared client box, then clears its optional `all` entry and gives it a row
// filter with a button of its own.
Criterion clientFilter()
{
    Criterion box = partyBox("ddlb_1", "客户");
    box.all.reset();
    box.filter = RowFilter{.button = {"cb_1", "筛选(&Q)"}};
    return box;
}

class SalesOfDay : public QueryWindow
{
public:
    SalesOfDay()
        : QueryWindow({.title = "销售日明细表",
                       .views = {{.from = salesDocuments(),
                                  .columns = "rq bh types khmc=客户 je_sum ready_money=实收金额 ywy empname demo"}},
                       .criteria = {clientFilter()},
                       .hasPeriod = false,
                       .headingNamesPeriod = true,
                       .controls = {.query = {}, .secondPrint = "cb_3", .hint = "st_1", .heading = "t_2"}})
    {
    }

protected:
    void queried() override
    {
        // queried() follows a run, so lastRun() is dereferenced without a test.
        const QueryRun &run = *grid()->lastRun();
        QStringList parts = {"销售日期：" + run.period.first.toString(Qt::ISODate)};
        // Each part is the caption, a space and the value from the row of the day, formatted by
        // the rules of its column. The names in DayTotals therefore have to exist in the origin,
        // which they do as long as salesDays() shows the same list.
        for (const Column &total : columns(DayTotals))
            parts << total.caption + ' ' + Rows::shown(total, run.origin.value(total.name));
        setHeading(parts.join(Gap));
        criteria().choiceBox("ddlb_1")->setFocus();
    }
};

// The three views show the same two figures and differ in what they group by, each under its own
// mode. Choosing a mode starts the query. The second and third view name a control, the first
// keeps the default.
class SalesSummary : public QueryWindow
{
public:
    SalesSummary()
        : QueryWindow({.title = "销售汇总表",
                       .views = {{.from = goodsSales(GoodsSales::Sold),
                                  .columns = "splb spmc" + SummaryFigures,
                                  .where = "",
                                  .order = "splb spmc",
                                  .mode = "按分类查询"},
                                 {.from = salesBy({"khmc"}),
                                  .columns = "khmc" + SummaryFigures,
                                  .where = "",
                                  .order = "khmc",
                                  .mode = "按往来单位查询",
                                  .control = "dw_2"},
                                 {.from = salesBy({"mdmc"}),
                                  .columns = "mdmc" + SummaryFigures,
                                  .where = "",
                                  .order = "mdmc",
                                  .mode = "按仓位查询",
                                  .control = "dw_3"}},
                       .starts = QueryFrame::ByChoosingAMode,
                       .modeCaption = "查询方式",
                       .wait = Counting,
                       .controls = {.query = "pb_1", .print = {}, .workbook = "pb_2", .close = "pb_3"}})
    {
    }

protected:
    // No column shows the period, so the heading does.
    void queried() override { setHeading(grid()->lastRun()->period.text()); }
};

} // namespace

void registerSalesReports()
{
    registerQuery("w_ware_sales_date", salesDays());
    registerWindow<SalesOfDay>("w_ware_sales_date_mx");
    registerWindow<SalesSummary>("w_ware_sales_khmc");
}
