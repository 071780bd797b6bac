/*
 * Defines the windows on present stock: an overview by name or by item, lists by category, by
 * warehouse and by goods, and the movements behind a row. The overview leads to StockDetail by a
 * name with a suffix, such as "w_stock_sales_spmc.dw_3", where the suffix picks the view and with
 * it the keys. StockDetail adds up the movements in finish(), values the result, and shows it in
 * queried(). The lists describe what they want as WantedItems, built from the boxes at each run.
 */
#include "report/stockstatus.h"

#include "books/columns.h"
#include "books/costing.h"
#include "frames/reports/stocklist.h"

#include <QKeyEvent>

namespace {

// The cursor of these lists starts in the grid, where Enter brings the rows as long as there are none.
class GridFirst : public StockList
{
public:
    using StockList::StockList;

protected:
    bool open(const QString &parameter) override
    {
        StockList::open(parameter);
        grid()->setFocus();
        // The filter goes on every grid, since a change of mode can bring another one to the
        // front; eventFilter() then checks which one is current.
        for (ViewGrid *view : grids())
            view->installEventFilter(this);
        return true;
    }

    bool eventFilter(QObject *watched, QEvent *event) override
    {
        // Only the grid in front counts, and only while it is empty. Once there are rows, Enter
        // passes on to the base class and keeps its usual meaning in the list.
        if (event->type() == QEvent::KeyPress && watched == grid() && grid()->rows().count() == 0) {
            const auto *press = static_cast<QKeyEvent *>(event);
            // Key_Enter is the key of the number pad, Key_Return the main one. Repeats are left
            // out, so that a key held down doesn't start one query after another while the result
            // stays empty. Returning true keeps the press from the grid.
            if ((press->key() == Qt::Key_Return || press->key() == Qt::Key_Enter) && !press->isAutoRepeat()) {
                query();
                return true;
            }
        }
        return StockList::eventFilter(watched, event);
    }
};

QueryFrame overviewFrame()
{
    // The date is taken inside the load function, so a window left open past midnight uses the new
    // day at its next run.
    QueryView byName = {.columns = "splb spmc sl=库存数量 $je=库存金额 flag1 flag2",
                        .order = "splb,spmc",
                        .load = [](Rows &rows, const QueryRun &) { rows.load(stockByName(QDate::currentDate())); },
                        .mode = QStringLiteral("按商品名称查询"),
                        .detail = "w_stock_sales_spmc.dw_1",
                        .finds = "spmc"};
    // WantedItems() without values sets no restriction; this view has no boxes to read.
    QueryView byItem = itemView("sl=库存数量 $spjj $je=库存金额 flag1", [](const Record &) { return WantedItems(); });
    byItem.mode = QStringLiteral("按商品明细查询");
    byItem.detail = "w_stock_sales_spmc.dw_3";
    byItem.control = "dw_2";
    // The loop runs over pointers, because a list of the views themselves would hold copies and
    // the changes would be lost. It has to come before the frame below copies both views.
    for (QueryView *view : {&byName, &byItem}) {
        view->detailPeriod = QueryView::AllTime;
        view->sorting = "sl,spmc";
        view->hint = QStringLiteral("提示：双击选中行可查询商品进出仓库明细");
    }
    return {.title = QStringLiteral("库存一览表"),
            .views = {byName, byItem},
            .modeCaption = QStringLiteral("查询方式"),
            .controls = {.query = "cb_1", .sort = "cb_2", .find = "cb_3", .print = "cb_4", .hint = "st_2"}};
}

class Overview : public GridFirst
{
public:
    Overview() : GridFirst(overviewFrame())
    {
        addQuery("cb_7", QStringLiteral("商品查询(&G)"), "w_stock_sales_query_spmc");
        addQuery("cb_8", QStringLiteral("仓库查询(&W)"), "w_stock_sales_query_mdmc");
        addQuery("cb_9", QStringLiteral("分类查询(&L)"), "w_stock_sales_query_splb");
    }

private:
    // The click comes long after this call has returned, so the lambda keeps its own copy of the
    // window name instead of the reference.
    void addQuery(const QString &control, const QString &text, const QString &window)
    {
        QPushButton *added = button(control, text);
        connect(added, &QPushButton::clicked, this, [window] { openWindow(window); });
        addToBar(added);
    }
};

QueryFrame categoryFrame()
{
    const auto wanted = [](const Record &boxes) {
        // An empty box becomes nullopt, which keeps "no warehouse chosen" apart from a warehouse
        // with an empty name. The category and the number are passed on as they are, even when
        // empty.
        const QString warehouse = boxes.text("ddlb_2");
        return WantedItems{.warehouse = warehouse.isEmpty() ? std::nullopt : std::optional(warehouse),
                           .category = boxes.text("ddlb_1"),
                           .partOfNumber = boxes.text("sle_1")};
    };
    return {.title = QStringLiteral("库存分类查询"),
            .views = {itemView("kcsl $kcje", wanted)},
            .criteria = {categoryBox("ddlb_1"),
                         warehouseBox("ddlb_2"),
                         {.control = "sle_1", .caption = QStringLiteral("货号"), .emptiedByRun = true}},
            .starts = QueryFrame::ByButton,
            .controls = {.find = "cb_4", .print = "cb_3", .secondPrint = "cb_2"}};
}

// A run empties the box of the article number, so the heading says what the rows were asked for.
class CategoryList : public GridFirst
{
public:
    CategoryList() : GridFirst(categoryFrame()) {}

protected:
    void queried() override { setHeading(subtitle()); }
};

QueryView movementsView(const QString &control, const QString &keys)
{
    // jhsl is also given the name sl, which the columns, the sorting and the sum in
    // StockDetail::finish() use. The views made here differ in their control and in the keys that
    // tie them to a row.
    return {.from = "(select s.*, jhsl as sl from stock_log s)",
            .columns = "rq bh types khmc spmc mdmc sl $spjj=成本价 $zk $jhje!=成本金额 splb spbh ggxh spys",
            .where = "cac_name=:set",
            .order = "rq,bh,idbh,id",
            .keys = keys,
            .sorting = "sl,spmc",
            .control = control};
}

// Shows all movements of a goods name or of an item, under the value of its stock.
class StockDetail : public QueryWindow
{
public:
    StockDetail()
        : QueryWindow({.title = QStringLiteral("商品进出仓库明细"),
                       .views = {movementsView("dw_1", "spmc"), movementsView("dw_3", ItemKeys)},
                       .hasPeriod = false,
                       .controls = {.query = {}, .sort = "cb_2", .print = "cb_3", .close = "cb_4", .heading = "t_4"}})
    {
    }

protected:
    void finish(const QueryView &view, const QueryRun &run, Rows &rows) override
    {
        // The overview opens this window for all time, so the sum of the movements is the quantity
        // in stock: movements of 10 and -3 give 7, and the value is then asked for 7. The keys
        // tell whether that is the value of one item or of all goods with the name. Without rows
        // the value is set to 0, so that the figure of an earlier run doesn't remain.
        const Decimal quantity = rows.sum("sl");
        if (rows.count() == 0)
            m_value = 0;
        else
            m_value =
                view.keys == ItemKeys ? itemValue(run.origin, quantity) : stockValue(run.origin.text("spmc"), quantity);
    }
    // Relies on finish() having set m_value for this run. The column kcje is looked up just for
    // its number format.
    void queried() override { setHeading({}, QStringLiteral("库存金额：") + Rows::shown(column("kcje"), m_value)); }

private:
    // Carries the value from finish() to queried() and is set anew by each run.
    Decimal m_value;
};

} // namespace

void registerStockStatusWindows()
{
    registerWindow<Overview>("w_stock_sales_group");
    registerWindow<StockDetail>("w_stock_sales_spmc");
    registerWindow<CategoryList>("w_stock_sales_splb");
    registerStockQuery("w_stock_sales_query_spmc", QStringLiteral("商品库存查询"), {goodsBox("ddlb_1")},
                       [](const Record &boxes) { return WantedItems{.partOfName = boxes.text("ddlb_1")}; });

    // Both boxes start from the shared ones. The warehouse loses its `all` entry, as the query is
    // for one warehouse. The category doesn't reach WantedItems below; it filters the loaded rows
    // and is emptied after each run.
    Criterion warehouse = warehouseBox("ddlb_1"), category = categoryBox("ddlb_2");
    warehouse.all = std::nullopt;
    category.box = Criterion::Chosen;
    category.filter = RowFilter{.afterRun = RowFilter::Emptied};
    registerStockQuery("w_stock_sales_query_mdmc", QStringLiteral("仓库库存查询"), {warehouse, category},
                       [](const Record &boxes) { return WantedItems{.warehouse = boxes.text("ddlb_1")}; });
}
