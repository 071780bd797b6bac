/*
 * Builds the windows that list stock by item and looks after what a run brings. registerStockQuery
 * puts the view from itemView and the caller's criteria into a frame, and the registered function
 * makes a StockList from it, which takes the period off. A run loads the items wanted for the
 * texts in the boxes; finish and listNote work on the rows by the column that quantityColumn
 * picks.
 */
#include "frames/reports/stocklist.h"

#include "books/names.h"
#include "books/session.h"
#include "runtime/controls/questions.h"

static QueryFrame withoutPeriod(QueryFrame frame)
{
    frame.hasPeriod = false;
    frame.wait = StockWait;
    return frame;
}

StockList::StockList(QueryFrame frame) : QueryWindow(withoutPeriod(std::move(frame))) {}

// A view from registerStockQuery names its quantity sl. Rows that have kcsl are judged by that one
// instead.
static QString quantityColumn(const Rows &rows)
{
    return rows.has("kcsl") ? "kcsl" : "sl";
}

void StockList::finish(const QueryView &, const QueryRun &, Rows &rows)
{
    offerToHideZeroStock(rows, quantityColumn(rows), QStringLiteral("提示"));
}

QString StockList::listNote() const
{
    const Rows &rows = grid()->rows();
    const bool listsItems = rows.has("mdmc"); // The others are listed by name, where nothing adds up wrongly.
    return listsItems ? noteOnNegativeStock(rows, quantityColumn(rows), rows.has("je") ? "je" : "kcje") : QString();
}

QString noteOnNegativeStock(const Rows &rows, const QString &quantity, const QString &value)
{
    int count = 0;
    // The condition yields 0 or 1, so a row with -3 and a value of 0 adds 1, and one with -3 and a
    // value of -20 adds nothing.
    for (int row = 0; row < rows.count(); ++row)
        count += rows.number(row, quantity) < 0 && rows.number(row, value).isZero();
    return count > 0 && !costsHidden() ? QStringLiteral("负库存 %1 项按 0 计价").arg(count) : QString();
}

void offerToHideZeroStock(Rows &rows, const QString &quantity, const QString &title)
{
    // Only 0 itself goes: of 5, 0 and -2, the rows with 5 and -2 stay. On No the filter isn't
    // touched.
    if (ask(QStringLiteral("是否隐藏库存数量为零的商品？"), title))
        rows.setFilter({{quantity, Condition::Differs, Decimal(0)}});
}

QueryView itemView(const QString &figures, const std::function<WantedItems(const Record &boxes)> &wanted)
{
    // The wanted items and the date are worked out at each run, so a window left open past
    // midnight uses the new day.
    return {.columns = "splb spmc mdmc " + figures + " spbh ggxh spys",
            .order = "splb,spmc,mdmc,spbh,ggxh,spys",
            .load = [wanted](Rows &rows,
                             const QueryRun &run) { rows.load(stockByItem(wanted(run.boxes), QDate::currentDate())); },
            .finds = "spmc"};
}

void registerStockQuery(const QString &name, const QString &title, const QList<Criterion> &criteria,
                        const std::function<WantedItems(const Record &boxes)> &wanted)
{
    QueryView view = itemView("sl=库存数量 $je=库存金额 flag1", wanted);
    view.detail = "w_stock_sales_spmc.dw_3";
    view.detailPeriod = QueryView::AllTime;
    view.sorting = "sl";
    view.hint = QStringLiteral("提示：双击商品名称查询进出仓库明细");
    const QueryFrame frame = {
        .title = title,
        .views = {view},
        .criteria = criteria,
        .controls = {
            .query = "cb_5", .sort = "cb_1", .find = "cb_2", .print = "cb_3", .close = "cb_4", .hint = "st_1"}};
    // The function outlives this call, so it holds its own copy of the frame.
    registerWindow(name, [frame] { return new StockList(frame); });
}

Criterion warehouseBox(const QString &control)
{
    return {control, QStringLiteral("仓库"), "mdmc", Condition::Equals, [] { return namesOf(Role::Warehouse); }};
}

Criterion categoryBox(const QString &control)
{
    return {control, QStringLiteral("分类"), "splb", Condition::Equals, [] { return namesOf(Role::Category); }};
}
