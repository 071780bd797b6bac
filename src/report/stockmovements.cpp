/*
 * Defines the windows on what moved in a period: goods bought and sold, the movements behind one
 * of those rows, and a summary of opening stock, movements and closing stock. The two summaries
 * fill their rows through load functions that compute them for the period of the run, while the
 * detail reads stock_log directly. A double click in the first window opens the detail, which
 * finds its goods by name and number. After a run, finish() handles the rows and queried() sets
 * the heading.
 */
#include "report/stockmovements.h"

#include "books/names.h"
#include "frames/reports/stocklist.h"
#include "runtime/controls/questions.h"

namespace {

QueryFrame tradeFrame()
{
    // The rows come from goodsTraded() and not from a table named in the view. The columns spmc
    // and spbh are also the keys of the detail window, so they have to stay in this list.
    return {.title = QStringLiteral("商品进销汇总表"),
            .views = {{.columns = "splb spmc spbh jhsl=进货数量 $jhje=进货金额 xssl=销售数量 xsje=销售金额 qmsl",
                       .order = "spmc,spbh",
                       .load = [](Rows &rows, const QueryRun &run) { rows.load(goodsTraded(run.period)); },
                       .detail = "w_stock_sales_spmc_mdmc",
                       .sorting = "splb,spmc",
                       .finds = "spmc"}},
            .hint = QStringLiteral("提示：双击选中行可查询商品进出明细"),
            .wait = QStringLiteral("正在统计,请稍候....."),
            .controls = {.sort = "cb_3", .find = "cb_1", .hint = "st_1"}};
}

QueryFrame tradeDetailFrame()
{
    // The window has neither a period nor a query button of its own, as it is opened from a row.
    // The client box filters the rows that are already there, and a run empties it.
    return {.title = QStringLiteral("商品进出明细"),
            .views = {{.from = "stock_log",
                       .columns = "rq bh types khmc mdmc jhsl $spjj=成本价 $zk $jhje!=成本金额",
                       .order = "rq,bh,idbh,id",
                       .button = {"cb_3", QStringLiteral("全部显示(&A)")},
                       .keys = "spmc spbh"}},
            .criteria = {{.control = "ddlb_1",
                          .caption = QStringLiteral("往来单位"),
                          .column = "khmc",
                          .names = [] { return namesOf(Role::Party); },
                          .filter = RowFilter{.afterRun = RowFilter::Emptied}}},
            .hasPeriod = false,
            .controls = {.query = {}, .print = "cb_1", .secondPrint = "cb_2"}};
}

// No column names the goods or the period, so the heading does.
class TradeDetail : public QueryWindow
{
public:
    TradeDetail() : QueryWindow(tradeDetailFrame()) {}

protected:
    void queried() override
    {
        setHeading(subtitle());
        // The client box is the one criterion here, so the cursor goes there once the rows are in.
        criteria().choiceBox("ddlb_1")->setFocus();
    }
};

QueryFrame summaryFrame()
{
    // The boxes are read from the run, by the names that the criteria below give them: "ddlb_1" is
    // the warehouse and "ddlb_2" the category. Renaming a box means changing both places.
    const auto load = [](Rows &rows, const QueryRun &run) {
        rows.load(stockMovements(run.period, run.boxes.text("ddlb_1"), run.boxes.text("ddlb_2")));
    };
    return {.title = QStringLiteral("库存汇总查询"),
            .views = {{.columns = "splb spmc qcsl insl outsl qmsl $qmje spbh ggxh",
                       .order = "splb,spmc,spbh,ggxh",
                       .load = load,
                       .finds = "spmc"}},
            .criteria = {warehouseBox("ddlb_1"), categoryBox("ddlb_2")},
            .headingNamesPeriod = true,
            .wait = StockWait,
            .controls = {.find = "cb_4", .secondPrint = "cb_3", .heading = "t_7"}};
}

class MovementSummary : public QueryWindow
{
public:
    MovementSummary() : QueryWindow(summaryFrame()) {}

protected:
    bool open(const QString &parameter) override
    {
        QueryWindow::open(parameter);
        // summaryFrame() sets no name for the query button, so the name is taken from the frame,
        // which holds the default.
        findChild<QPushButton *>(frame().controls.query)->setFocus();
        return true;
    }
    void finish(const QueryView &, const QueryRun &, Rows &rows) override
    {
        // An empty result ends here with a message; there would be nothing to hide. Otherwise the
        // user is offered to drop the goods whose qmsl is zero, and since rows is a mutable
        // reference, the choice can change what the window shows.
        if (rows.count() == 0)
            return tell(QStringLiteral("没有符合条件的查询结果"));
        offerToHideZeroStock(rows, "qmsl", {});
    }
    // Every dash becomes a slash, including one that might stand between the two dates.
    void queried() override { setHeading(grid()->lastRun()->period.text().replace('-', '/')); }
    // Only goods that never came in under their description have no price.
    QString listNote() const override { return noteOnNegativeStock(grid()->rows(), "qmsl", "qmje"); }
};

} // namespace

void registerStockMovementWindows()
{
    registerQuery("w_stock_sales_query", tradeFrame());
    // This name is the detail of tradeFrame(); without it a double click there would find no
    // window.
    registerWindow<TradeDetail>("w_stock_sales_spmc_mdmc");
    registerWindow<MovementSummary>("w_stock_sales_group_count");
}
