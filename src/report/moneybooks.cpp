/*
 * Provides the money reports: the day book with the documents of a day, the month book, the totals
 * of each party and the summary of cash. Each class is mostly a frame handed to the query window,
 * and its rows come from a function of the books or from documentsWithDebts(). What a frame cannot
 * express, such as notes on costs left out of a profit, is added in queried(), finish() or
 * listNote(). Double-clicking a day in the day book opens its documents by window name, so that
 * name must match the one registered at the end.
 */
#include "report/moneybooks.h"

#include "books/cashsummary.h"
#include "books/journal.h"
#include "books/moneybooks.h"
#include "books/names.h"
#include "books/session.h"
#include "frames/lists/find.h"
#include "frames/paper/printing.h"
#include "frames/reports/query.h"

namespace {

const QString Counting = QStringLiteral("正在统计,请稍候.....");
// The documents of a day and those of a party share these columns, so a change here shows in both
// lists.
const QString DocumentFigures = QStringLiteral("money_sum!=单据金额 money_income money_outlay cred_money debt_money");

// Says that a figure was reckoned without a cost. A negative cost would have raised the figure.
QString reckonedWithout(const QString &figure, const QString &cost, Decimal amount)
{
    // The note is left out when costs are hidden from the user, because it would reveal the
    // amount.
    if (amount.isZero() || costsHidden())
        return {};
    // The sign picks the wording and the amount is written without it. A cost of 120 is reported
    // as not subtracted (未减去), and one of -30 as 30 not added (未加上).
    return figure + (amount > 0 ? QStringLiteral("未减去") : QStringLiteral("未加上")) + cost + ' ' +
           amount.abs().amountText();
}

// A report that prints whatever it shows without a question, even an empty list.
class ReadyToPrint : public QueryWindow
{
public:
    using QueryWindow::QueryWindow;

    void print() override { printList(*grid(), windowTitle(), subtitle()); }
};

class DayBook : public ReadyToPrint
{
public:
    // The detail opens for the day of the row that was double-clicked, and not for the whole
    // period of the list.
    DayBook()
        : ReadyToPrint(
              {.title = "营业日报表",
               .views = {{.columns = "rq xsje=销售金额 $djsl je_qtsr je_fy $je_day je_cha.2=资金余额 xsje_ys income "
                                     "income_ys je_sumin je_cred $jhje=进货金额 $jhje_yf outlay outlay_yf $je_sumout "
                                     "je_debt je_qc -xscb",
                          .order = "rq",
                          .load = [](Rows &rows, const QueryRun &run) { rows.load(dayBook(run.period)); },
                          .detail = "w_report_day_query_mx",
                          .detailPeriod = QueryView::OwnDay}},
               .hint = "提示：双击日期可查询当天的单据明细",
               .wait = Counting,
               .controls = {.secondPrint = "cb_3", .hint = "st_1"}})
    {
    }

protected:
    // The loss of stock is not part of the rows. It is fetched here, where the period of the run
    // is at hand, and kept for the heading.
    void finish(const QueryView &, const QueryRun &run, Rows &) override { m_lostStock = lostStock(run.period); }
    void queried() override
    {
        // The two notes say opposite things: the cost of repair parts is already taken off the
        // gross profit, while the loss of stock is not yet in the day's result. The first is left
        // empty if there is no such cost or if costs are hidden.
        const Decimal parts = grid()->rows().sum("xscb");
        const bool bearsParts = !parts.isZero() && !costsHidden();
        setHeading(bearsParts ? QStringLiteral("毛利已减去维修材料成本 ") + parts.amountText() : QString(),
                   reckonedWithout("当日盈亏", "库存损益", m_lostStock));
    }

private:
    Decimal m_lostStock = 0;
};

class DayDocuments : public ReadyToPrint
{
public:
    // This window has no period and no query button of its own; it shows the day for which the day
    // book opened it. The box for the party tests with Contains, so part of a name is enough.
    DayDocuments()
        : ReadyToPrint({.title = "营业日报明细",
                        .views = {{.from = documentsWithDebts(),
                                   .columns = "rq bh types khmc " + DocumentFigures + " bank empname bz"}},
                        .criteria = {{.control = "ddlb_1",
                                      .caption = "单位名称",
                                      .column = "khmc",
                                      .test = Condition::Contains,
                                      .names = [] { return namesOf(Role::Party); },
                                      .filter = RowFilter{.button = {"cb_3", "筛选(&Q)"}}}},
                        .hasPeriod = false,
                        .controls = {.query = {}, .print = "cb_1", .secondPrint = "cb_2", .hint = "st_1"}})
    {
    }

protected:
    void queried() override
    {
        setHeading(subtitle());
        // The focus goes to the party box, so that a name can be typed at once.
        criteria().choiceBox("ddlb_1")->setFocus();
    }
};

class MonthBook : public QueryWindow
{
public:
    // The load function ignores the run and takes all that monthBook() gives. The year is only a
    // filter on the month column: a typed 2024 keeps the months whose text contains it.
    MonthBook()
        : QueryWindow(
              {.title = "营业月报表",
               .views = {{.columns =
                              "rq=月份 money_account!=月初余额 money_sum!=月末余额 $money_ml money_income=收入合计 "
                              "money_xsje money_qtsr money_cred $money_outlay=支出合计 $money_jhje money_qtzc "
                              "money_debt -xscb",
                          .order = "rq",
                          .load = [](Rows &rows, const QueryRun &) { rows.load(monthBook()); }}},
               .criteria = {{.control = "em_1",
                             .caption = "年份",
                             .column = "rq",
                             .test = Condition::Contains,
                             .filter = RowFilter{.button = {"cb_6", "查询(&Q)"}}}},
               .hasPeriod = false,
               .showsAllAtOpen = true,
               .hint = "提示：填写年份后按“查询”，只显示该年的月份；年份留空则显示全部。",
               .wait = Counting,
               .controls = {.query = {}, .secondPrint = "cb_3", .hint = "st_2"}})
    {
        // The box starts with the current year. Emptying it brings back all months.
        criteria().setText("em_1", QString::number(QDate::currentDate().year()));
    }

protected:
    QString listNote() const override
    {
        // Here the cost of repair parts is not taken off the profit, unlike in the day book, so a
        // total of 80 is reported as not subtracted.
        return reckonedWithout("销售毛利", "维修材料成本", grid()->rows().sum("xscb"));
    }
};

class PartyTotals : public ReadyToPrint
{
public:
    // One window holds two views. The detail ".dw_2" begins with a dot and names the second view
    // of this window, where the day book names another window. The filter by kind applies to the
    // totals in "dw_1" only.
    PartyTotals()
        : ReadyToPrint({.title = "客户进销汇总表",
                        .views = {{.columns = "khmc je_sales $je_stock money_income money_outlay cred_money debt_money "
                                              "$money_cha flag",
                                   .order = "khmc",
                                   .load = [](Rows &rows, const QueryRun &run) { rows.load(partyTotals(run.period)); },
                                   .detail = ".dw_2",
                                   .sorting = "flag khmc",
                                   .hint = "提示：双击客户名称可查询明细"},
                                  {.from = documentsWithDebts(),
                                   .columns = "rq bh types " + DocumentFigures + " bank empname bz",
                                   .keys = "khmc",
                                   .hint = "提示：点击‘查询’按钮返回上一页",
                                   .control = "dw_2"}},
                        .criteria = {{.control = "ddlb_1",
                                      .caption = "类别",
                                      .column = "flag",
                                      .names =
                                          [] {
                                              // The first entry must be spelled like the value of
                                              // .all below and like the text set in the
                                              // constructor body, as it stands for no filter.
                                              return QStringList{"全部", "供货商", "客户", "收支科目"};
                                          },
                                      .box = Criterion::Chosen,
                                      .all = "全部",
                                      .filter = RowFilter{.afterRun = RowFilter::Kept, .view = "dw_1"}}},
                        .wait = Counting,
                        .controls = {.sort = "cb_3", .find = "cb_1", .hint = "st_1"}})
    {
        criteria().setText("ddlb_1", "全部");
    }

protected:
    void queried() override
    {
        // Only the documents of a party get this heading; the totals are left as they are.
        if (grid() != totals())
            setHeading(subtitle());
    }
    // Sorting and finding act on the totals, even while the documents of a party are in front.
    void sort() override { totals()->sortByButton(); }
    void find() override { findRow(*totals(), "khmc"); }

private:
    // The first view gives no control name in the frame and is reached as "dw_1".
    ViewGrid *totals() const { return grid("dw_1"); }
};

class CashSummary : public QueryWindow
{
public:
    // There is no period to choose. The rows are reckoned from the current date each time they are
    // loaded.
    CashSummary()
        : QueryWindow(
              {.title = "收支汇总一览表",
               .views = {{.columns = "item money_this money_prev money_all",
                          .order = "",
                          .load = [](Rows &rows, const QueryRun &) { rows.load(cashSummary(QDate::currentDate())); }}},
               .hasPeriod = false,
               .showsAllAtOpen = true,
               .hint = "提示：收入和支出按实际收付的金额统计，已扣除退货退款。",
               .wait = Counting,
               .controls = {.query = {}, .secondPrint = "cb_3", .hint = "st_1"}})
    {
    }

    // All rows are seen without scrolling.
    QSize sizeHint() const override
    {
        const QSize wished(fontMetrics().horizontalAdvance('0') * 84, fontMetrics().height() * 42);
        return wished.boundedTo(roomOnScreen(this));
    }

protected:
    void queried() override
    {
        // addMonths() falls back to the last day of a shorter month, so 31 March gives a day in
        // February and the heading names the right month.
        const QDate today = QDate::currentDate();
        setHeading("本月：" + today.toString("yyyy年M月") + Gap + "上月：" + today.addMonths(-1).toString("yyyy年M月"));
    }
    // The empty list replaces the sums of the base class, so that the different items are not
    // added up.
    QStringList sums() const override { return {}; }
};

} // namespace

void registerMoneyBooks()
{
    // The second name is also the detail of DayBook and must change together with it.
    registerWindow<DayBook>("w_report_day_query");
    registerWindow<DayDocuments>("w_report_day_query_mx");
    registerWindow<MonthBook>("w_report_month_query");
    registerWindow<PartyTotals>("w_report_in_ex_khmc");
    registerWindow<CashSummary>("w_account_sort");
}
