/*
 * Drives query windows through their buttons, boxes and keys, and compares what they show with
 * five moves stored once before the first test. A frame describes a window; it is registered under
 * a name, opened, usually given March as its period and run, and the rows, subtitle and labels are
 * then read back as text. StockReport is a fixed report with two modes, while Probe takes its
 * frame and its finishing step from the test at hand. The tests share one database, so a test that
 * changes a column others read has to put it back; open windows and rights are reset after each
 * test.
 */
#include "books.h"
#include "books/tables.h"
#include "frames/paper/printing.h"
#include "frames/reports/documentlist.h"
#include "runtime/data/select.h"
#include "runtime/data/wrongname.h"
#include "test_person.h"

#include <QHeaderView>

// The query window with all that a report may ask of it, on a small stock report made for the purpose.

namespace {

// The same groups string serves as select list, group by, order and column list, so its names must
// be real columns of stock_log, separated by commas without blanks. "spmc,mdmc" becomes the
// columns "spmc mdmc sl $je=库存金额". The $ marks je as a cost, which disappears from the grid when
// rt_hide_cost is "Y".
QueryView stockBy(const QString &mode, const QString &groups, const QString &detail, const QString &control)
{
    // The period has to be tested inside the subselect, because the grouped result no longer has a
    // date to test. je is a constant 0 here, only to give finish() a column to fill.
    return {.from = "(select " + groups + ", " + total("jhsl") + " as sl, 0 as je from stock_log where " + OfThePeriod +
                    " group by " + groups + ")",
            .columns = QString(groups).replace(',', ' ') + " sl $je=库存金额",
            .where = "",
            .order = groups,
            .mode = mode,
            .detail = detail,
            .sorting = "-sl spmc",
            .finds = "spmc",
            .control = control};
}

// Groups the stock by product or by product and warehouse. The two views differ in mode, grid and
// the detail they open: the first leads to the default view of w_moves, the second to its dw_3,
// whose keys match the finer grouping.
class StockReport : public QueryWindow
{
public:
    StockReport()
        : QueryWindow({.title = "库存",
                       .views = {stockBy("按商品", "spmc", "w_moves", "dw_1"),
                                 stockBy("按仓库", "spmc,mdmc", "w_moves.dw_3", "dw_2")},
                       .criteria = {{"sle_1", "商品", "spmc", Condition::Contains}},
                       .modeCaption = "方式",
                       .controls = {.sort = "cb_1", .find = "cb_3"}})
    {
    }

protected:
    void finish(const QueryView &, const QueryRun &, Rows &rows) override
    {
        // Runs on the loaded rows, since je is worked out from the sl that the query delivered: 5
        // pieces give 50.00.
        for (int row = 0; row < rows.count(); ++row)
            rows.set(row, "je", rows.number(row, "sl") * 10);
    }
};

// A window whose hooks a test sets.
struct Probe : QueryWindow {
    using QueryWindow::criteria;
    using QueryWindow::QueryWindow;
    using QueryWindow::setHeading;
    // Does nothing by default but is never empty, because finish() calls it on each run and
    // calling an empty std::function throws.
    std::function<void(Rows &)> finishing = [](Rows &) {};
    // Grid name, title and subtitle of the last export, in that order.
    QStringList exported;

    void finish(const QueryView &, const QueryRun &, Rows &rows) override { finishing(rows); }
    // Appends a word to the inherited sums, so that a test can see that an override's additions
    // reach the label.
    QStringList sums() const override { return QueryWindow::sums() << "完"; }
    void exportList(const Grid &grid, const QString &title, const QString &subtitle) override
    {
        // Only notes what would be exported; no workbook is written.
        exported = {grid.objectName(), title, subtitle};
    }
};

// Leaves out move 1 of 28 February and takes in the other four, the first of them on the opening
// day of the period.
const Period March = {QDate(2026, 3, 1), QDate(2026, 3, 31)};

// Opens a Probe with the given frame and March in its date boxes, but does not run it: a test can
// still set filters or hooks before it calls query().
Probe *probe(const QueryFrame &frame)
{
    // The frame is captured by copy, because the factory may be called after the caller's
    // temporary is gone.
    registerWindow("w_probe", [frame] { return new Probe(frame); });
    // A window left from an earlier call, as in the tests that loop over cases, was built from
    // another frame and has to go before the name is opened again.
    closeWindow("w_probe");
    auto *window = static_cast<Probe *>(openWindow("w_probe"));
    window->criteria().setPeriod(March);
    return window;
}

void press(const QWidget *window, const char *button)
{
    // The name must belong to a button of this window, as the found pointer is used directly; the
    // same holds for pick() and label().
    window->findChild<QPushButton *>(button)->click();
}

void pick(const QWidget *window, const char *control, const QString &text)
{
    auto *box = window->findChild<ChoiceBox *>(control);
    box->setText(text);
    // Sets the text and then emits the signal by hand, so that the window reacts as it would to a
    // user's choice and not merely to a changed text.
    emit box->activated(box->currentIndex());
}

QString label(const QWidget *window, const char *name)
{
    return window->findChild<QLabel *>(name)->text();
}

// A choice box over mdmc whose entry "全部" means no narrowing. The caller's filter decides what a
// new run does with the choice, and an empty one leaves the defaults.
Criterion warehouseFilter(const RowFilter &filter)
{
    return {.control = "ddlb_2",
            .caption = "仓库",
            .column = "mdmc",
            .names =
                [] {
                    return QStringList{"全部", "东", "西"};
                },
            .box = Criterion::Chosen,
            .all = "全部",
            .filter = filter};
}

// Joins the visible cells row by row with single blanks, formatted as their columns ask. Row ends
// are not marked, an empty grid gives "", and columns hidden by a leading "-" or by the cost right
// do not appear.
QString shown(const Grid *grid)
{
    QStringList cells;
    for (int row = 0; row < grid->rows().count(); ++row) {
        for (const Column &column : grid->visibleColumns())
            cells << Rows::shown(column, grid->rows().cell(row, column.name));
    }
    return cells.join(' ');
}

QString shown(const QueryWindow *window)
{
    // Reads the grid of the view now on show, so the answer changes when a button or mode switches
    // the view.
    return shown(window->grid());
}

} // namespace

// Qt Test runs initTestCase() once, then the slots in their order here with cleanup() after each.
// Window and query registrations outlast a single test, as does what a test writes to stock_log.
class ReportFrameTest : public QObject
{
    Q_OBJECT

    static QueryWindow *report(const QString &mode)
    {
        auto *window = static_cast<QueryWindow *>(openWindow("w_stock"));
        window->findChild<CriteriaBar *>()->setPeriod({QDate(2026, 3, 1), QDate(2026, 3, 31)});
        // Period and mode are both set before query(), which reads them when it starts; changing a
        // box later does not alter rows already shown.
        window->findChild<ChoiceBox *>("ddlb_1")->setText(mode);
        window->query();
        return window;
    }

private slots:
    void initTestCase()
    {
        database().open(freshBooks());
        prepareBooks();
        gs_cac_name = "甲";
        // Each row has its use: move 1 lies a day before March, "B_" holds the character that LIKE
        // takes as a wildcard, and moves 4 and 5 have equal quantities, so that sorting by
        // quantity needs a second column to settle the tie.
        const std::tuple<const char *, const char *, const char *, const char *, int> moves[] = {
            {"1", "2026-02-28", "A", "东", 9},
            {"2", "2026-03-01", "A", "东", 1},
            {"3", "2026-03-02", "B_", "东", 2},
            {"4", "2026-03-03", "B_", "西", 3},
            {"5", "2026-03-04", "C", "西", 3}};
        for (const auto &[bh, day, spmc, mdmc, jhsl] : moves)
            store("stock_log", {{"bh", bh},
                                {"rq", day + QString(" 00:00:00")},
                                {"spmc", spmc},
                                {"mdmc", mdmc},
                                {"jhsl", Decimal(jhsl)}});

        registerWindow<StockReport>("w_stock");
        // Two details under one name: the default view is keyed by spmc alone, dw_3 by spmc and
        // mdmc. The window has no date boxes, so its period comes from the row that opens it.
        registerQuery("w_moves",
                      {.title = "明细",
                       .views = {{.from = "stock_log", .columns = "bh jhsl", .keys = "spmc"},
                                 {.from = "stock_log", .columns = "bh", .keys = "spmc mdmc", .control = "dw_3"}},
                       .hasPeriod = false,
                       .controls = {.query = ""}});
        registerQuery("w_all", {.title = "全部", .views = {{"stock_log", "bh"}}, .showsAllAtOpen = true});
    }
    void cleanup()
    {
        QApplication::closeAllWindows();
        // Takes back rt_hide_cost, which would otherwise hide the cost columns in the tests that
        // follow.
        gstr_right = {};
    }

    // The button sorts by "-sl spmc": quantity falling, then name rising. That puts B_ 西 3 before
    // C 西 3, then B_ 东 2 and A 东 1. The finder then has to land on C at row 1, which shows that it
    // searches the sorted rows and that a small "c" finds "C".
    void theShownViewIsSortedAndSearched()
    {
        QCOMPARE(shown(report("按商品")), "A 1 10.00 B_ 5 50.00 C 3 30.00");
        QueryWindow *window = report("按仓库");
        QCOMPARE(window->grid()->visibleColumns().last().caption, "库存金额");
        window->findChild<QPushButton *>("cb_1")->click();
        QCOMPARE(shown(window), "B_ 西 3 30.00 C 西 3 30.00 B_ 东 2 20.00 A 东 1 10.00");
        // Has to exist before the click, so that someone is there to type into the search window
        // when it opens.
        const Person finding("w_query_khmc", [](QWidget &) { type("c\r"); });
        window->findChild<QPushButton *>("cb_3")->click();
        QCOMPARE(window->grid()->currentRow(), 1);
    }

    // The typed "_" is taken literally. As a LIKE wildcard it would match A and C as well, but
    // only "B_" remains, and its je cell is missing because costs are hidden.
    void anEditBoxNarrowsAndCostsAreHidden()
    {
        // Set before the window is opened, so that the grid is built and run with the right
        // already in force.
        gstr_right[rt_hide_cost] = "Y";
        QueryWindow *window = report("按商品");
        QTest::keyClicks(window->findChild<EditBox *>("sle_1"), "_");
        QTest::keyClick(window->findChild<EditBox *>("sle_1"), Qt::Key_Return);
        QCOMPARE(shown(window), "B_ 5");
    }

    // A has moves 1 and 2, but only move 2 falls in March, so the detail shows "2 1" and names
    // both the period and the key in its subtitle.
    void aRowIsDrilledIntoForItsPeriod()
    {
        QTest::keyClick(report("按商品")->grid(), Qt::Key_Return);
        const auto *detail = static_cast<QueryWindow *>(liveWindow("w_moves"));
        QCOMPARE(shown(detail), "2 1");
        QCOMPARE(detail->subtitle(), "2026-03-01 至 2026-03-31　　商品名称：A");

        Grid *byStore = report("按仓库")->grid();
        // Goes to the first row for 西, which is B_ with move 4. C is also in 西, and B_ also in 东,
        // so the single "4" shows that both keys were applied.
        byStore->go(byStore->rows().find({{"mdmc", Condition::Equals, "西"}}));
        QTest::keyClick(byStore, Qt::Key_Return);
        // Read through the pointer fetched above: the second drill fills the open detail window
        // again instead of replacing it.
        QCOMPARE(shown(detail), "4");
    }

    // Move 1 from February appears too, and the subtitle stays empty as there is no period to
    // name.
    void aListMayOpenWithAllTime()
    {
        const auto *window = static_cast<QueryWindow *>(openWindow("w_all"));
        QCOMPARE(shown(window), "1 2 3 4 5");
        QCOMPARE(window->subtitle(), "");
    }

    void onlyQuantitiesAndAmountsAreSummed()
    {
        // Supplies the rows directly in place of a select. money_sum is a running total of je, 20
        // and then 20 + 45 = 65, so adding it up again would give a meaningless 85.
        const auto load = [](Rows &rows, const QueryRun &) {
            rows.load({{{"spmc", "甲"},
                        {"sl", Decimal(2)},
                        {"je", Decimal(20)},
                        {"spsj", Decimal(10)},
                        {"money_sum", Decimal(20)}},
                       {{"spmc", "乙"},
                        {"sl", Decimal(3)},
                        {"je", Decimal(45)},
                        {"spsj", Decimal(15)},
                        {"money_sum", Decimal(65)}}});
        };
        Probe *window =
            probe({.title = "表", .views = {{.columns = "spmc sl je spsj.2 money_sum!", .order = "", .load = load}}});
        window->query();
        QCOMPARE(shown(window), "甲 2 20.00 10.00 20.00 乙 3 45.00 15.00 65.00");
        // Quantity 2 + 3 = 5 and amount 20 + 45 = 65.00; the price and the running total are left
        // out, and the last word comes from Probe::sums().
        QCOMPARE(label(window, "sums"), "共 2 条　　数量 5　　金额 65.00　　完");

        const PageLayout page = listPages(*window->grid(), "表").layOut(defaultSetup());
        QStringList sums;
        // Only computed items count here, since a summary band may hold other kinds too. The
        // printed list must sum the same two columns as the label on screen.
        for (const PageItem &item : page.summary.items) {
            if (item.type == PageItem::Computed)
                sums << item.name;
        }
        QCOMPARE(sums, (QStringList{"sum_sl", "sum_je"}));
    }

    void aDetailBelongsToTheRunAndNotToTheBoxes()
    {
        QueryWindow *window = report("按商品");
        // The boxes now say February but no run follows, so the drill must still use March and
        // find move 2. With the boxes' period it would find move 1.
        window->findChild<CriteriaBar *>()->setPeriod({QDate(2026, 2, 1), QDate(2026, 2, 28)});
        QTest::keyClick(window->grid(), Qt::Key_Return);
        QCOMPARE(shown(static_cast<QueryWindow *>(liveWindow("w_moves"))), "2 1");
    }

    void aRowIsDrilledIntoForItsDayWithTheBoxesEmptied()
    {
        registerQuery("w_day", {.title = "日",
                                .views = {{"stock_log", "bh mdmc"}},
                                .criteria = {warehouseFilter({.afterRun = RowFilter::Kept})},
                                .hasPeriod = false});
        // With OwnDay the detail gets the date of the row itself and not the whole of March, so
        // the first row opens 1 March with move 2 alone.
        Probe *days = probe(
            {.title = "表",
             .views = {
                 {.from = "stock_log", .columns = "rq bh", .detail = "w_day", .detailPeriod = QueryView::OwnDay}}});
        days->query();
        QTest::keyClick(days->grid(), Qt::Key_Return);
        auto *day = static_cast<QueryWindow *>(liveWindow("w_day"));
        QCOMPARE(shown(day), "2 东");
        pick(day, "ddlb_2", "东");
        // Row 2 is move 4 in 西. The filter on 东 is of the kind that survives a run, so "4 西" can
        // only appear if drilling empties the box first.
        days->grid()->go(2);
        QTest::keyClick(days->grid(), Qt::Key_Return);
        QCOMPARE(shown(day), "4 西");
        press(day, "cb_6"); // A window without date boxes stays with its day.
        QCOMPARE(shown(day), "4 西");
    }

    // Row 1 is move 3, whose key is null. The answer "2 3" shows that null and the empty string
    // count as the same key. A plain SQL comparison with null would match nothing.
    void emptyAndNullKeysAreDrilledIntoWithinTheWindow()
    {
        database().run("update stock_log set spys=case bh when '2' then '' when '3' then null else '红' end");
        // A detail that begins with a dot names a view of the same window, so the drill switches
        // from dw_1 to dw_2 and no other window opens.
        Probe *window = probe({.title = "表",
                               .views = {{.from = "stock_log", .columns = "bh spys", .detail = ".dw_2"},
                                         {.from = "stock_log", .columns = "bh", .keys = "spys", .control = "dw_2"}}});
        window->query();
        window->grid()->go(1);
        QTest::keyClick(window->grid(), Qt::Key_Return);
        QCOMPARE(shown(window), "2 3");
    }

    // Null counts as zero, so "differs from 0" drops move 3 along with move 2. The "_" is an
    // ordinary character, which only the two B_ rows end with, and no name ends with "b".
    void conditionsMeanTheSameInMemoryAndInSql()
    {
        database().run("update stock_log set spjj=case bh when '2' then 0 when '3' then null else 1000000 end");
        const std::pair<Condition, QString> cases[] = {{{"spjj", Condition::Differs, Decimal(0)}, "1 4 5"},
                                                       {{"spmc", Condition::Differs, "A"}, "3 4 5"},
                                                       {{"spmc", Condition::EndsWith, "_"}, "3 4"},
                                                       {{"spmc", Condition::EndsWith, "b"}, ""}};
        for (const auto &[condition, numbers] : cases) {
            // The tested columns are loaded but hidden, because the filter in memory can only
            // judge values that the rows hold.
            Grid filtered(listColumns("bh -spmc -spjj")), selected(listColumns("bh -spmc -spjj"));
            Select select("stock_log");
            select.load(filtered.rows(), "bh");
            // This grid was filled before the condition joins the select. Were where() called
            // first, its rows would arrive already narrowed and the filter would have nothing to
            // prove.
            filtered.setFilter({condition});
            select.where(condition);
            select.load(selected.rows(), "bh");
            QCOMPARE(shown(&filtered), numbers);
            QCOMPARE(shown(&selected), numbers);
        }
    }

    // Filtering works on the rows already loaded. Sorting while 东 is chosen also orders the hidden
    // rows, so lifting the filter gives 5 4 3 2. The current record stays move 2, which then
    // stands at row 3.
    void aFilterKeepsTheOrderAndTheCurrentRow()
    {
        Probe *window = probe({.title = "表",
                               .views = {{.from = "stock_log", .columns = "bh -mdmc", .sorting = "-bh"}},
                               .criteria = {warehouseFilter({})},
                               .controls = {.sort = "cb_1"}});
        window->query();
        pick(window, "ddlb_2", "东");
        press(window, "cb_1");
        QCOMPARE(shown(window), "3 2");
        QCOMPARE(window->subtitle(), "2026-03-01 至 2026-03-31　　仓库：东");
        pick(window, "ddlb_2", "全部");
        QCOMPARE(shown(window), "5 4 3 2");
        QCOMPARE(window->grid()->currentRow(), 3);
    }

    void aRunLiftsEmptiesOrKeepsAFilter()
    {
        // 西 is chosen before the run. Lifted shows every row but leaves the text in the box,
        // Emptied clears the box as well, and Kept applies the choice to the new rows, leaving
        // moves 4 and 5.
        const std::tuple<RowFilter::AfterRun, QString, QString> cases[] = {
            {RowFilter::Lifted, "2 3 4 5", "西"}, {RowFilter::Emptied, "2 3 4 5", ""}, {RowFilter::Kept, "4 5", "西"}};
        for (const auto &[afterRun, rows, box] : cases) {
            Probe *window =
                probe({.title = "表", .views = {{"stock_log", "bh -mdmc"}}, .criteria = {warehouseFilter({afterRun})}});
            pick(window, "ddlb_2", "西");
            window->query();
            QCOMPARE(shown(window), rows);
            QCOMPARE(window->criteria().text("ddlb_2"), box);
        }
    }

    void aTypedFilterHasAButtonAndAViewOfItsOwn()
    {
        // The filter is tied to dw_1 and to its own button. It therefore acts on that grid even
        // while dw_2 is on show, and dw_2 keeps its four rows.
        Probe *window = probe({.title = "表",
                               .views = {{"stock_log", "spmc"},
                                         {.from = "stock_log",
                                          .columns = "bh",
                                          .button = {"cb_1", "另一种"},
                                          .hint = "提示：另一种",
                                          .control = "dw_2"}},
                               .criteria = {{.control = "sle_1",
                                             .caption = "商品",
                                             .column = "spmc",
                                             .all = {},
                                             .filter = RowFilter{.button = {"cb_3", "筛选"}, .view = "dw_1"}}}});
        window->query();
        press(window, "cb_1");
        QCOMPARE(label(window, "st_4"), "提示：另一种");
        QTest::keyClicks(window->findChild<EditBox *>("sle_1"), "C");
        window->findChild<EditBox *>("sle_1")->settle();
        // Leaving the box is not enough: the rows stay whole until cb_3 is pressed.
        QCOMPARE(shown(window->grid("dw_1")), "A B_ B_ C");
        press(window, "cb_3");
        QCOMPARE(shown(window->grid("dw_1")), "C");
        QCOMPARE(shown(window), "2 3 4 5");
        // This criterion has no text that stands for everything, so an emptied box is a value like
        // any other. It asks for rows with an empty spmc, and there are none.
        window->criteria().setText("sle_1", {});
        press(window, "cb_3");
        QCOMPARE(shown(window->grid("dw_1")), "");
    }

    void theFrameSaysWhatStartsARun()
    {
        // Rows expected after choosing a mode and after Enter; 4 is the number of moves in March.
        // In the last case the four rows are already there from the choice, so the count after
        // Enter only shows that they remain.
        const std::tuple<QueryFrame::Start, int, int> cases[] = {
            {QueryFrame::ByButton, 0, 0}, {QueryFrame::ByEnterInABox, 0, 4}, {QueryFrame::ByChoosingAMode, 4, 4}};
        for (const auto &[starts, afterChoice, afterEnter] : cases) {
            Probe *window = probe({.title = "表",
                                   .views = {{.from = "stock_log", .columns = "bh", .mode = "全"}},
                                   .starts = starts,
                                   .modeCaption = "方式"});
            pick(window, "ddlb_1", "全");
            QCOMPARE(window->grid()->rows().count(), afterChoice);
            QTest::keyClick(window->findChild<ChoiceBox *>("ddlb_1"), Qt::Key_Return);
            QCOMPARE(window->grid()->rows().count(), afterEnter);
        }
    }

    void namesStandInPinyinOrder()
    {
        // The names sort as a, dong, xi. By code point 阿 would come last, after 西. The second key
        // "-bh" falls within a name, so 东 3 stands before 东 2.
        Probe *window =
            probe({.title = "表", .views = {{.from = "stock_log", .columns = "mdmc bh", .order = "mdmc,-bh"}}});
        database().run("update stock_log set mdmc='阿' where bh='5'");
        window->query();
        // The table is put back before the comparison, because a failing QCOMPARE leaves the
        // function at once and later tests would read the changed name. The window keeps the rows
        // it has loaded.
        database().run("update stock_log set mdmc='西' where bh='5'");
        QCOMPARE(shown(window), "阿 5 东 3 东 2 西 4");
    }

    void aFailedRunLeavesTheLastOne()
    {
        Probe *window = probe({.title = "表", .views = {{"stock_log", "bh -jhsl"}}});
        // The filter set here belongs to the finished run: it drops the two moves with quantity 3
        // and must still hold after the failure below.
        window->finishing = [](Rows &rows) { rows.setFilter({{"jhsl", Condition::Differs, Decimal(3)}}); };
        window->query();
        QCOMPARE(shown(window), "2 3");
        const QString subtitle = window->subtitle();

        // Takes the error message that the failing run brings up, so that the test can count it
        // and nobody has to answer it.
        PreparedAnswers answers;
        window->criteria().setPeriod({QDate(2026, 2, 1), QDate(2026, 2, 28)});
        // Fails after the February rows have been fetched, which is the late point where a
        // half-replaced result would show. Rows, filter and subtitle must all remain those of
        // March.
        window->finishing = [](Rows &) { database().run("no statement"); };
        window->query();
        QCOMPARE(answers.said().size(), 1);
        QCOMPARE(shown(window), "2 3");
        QCOMPARE(window->subtitle(), subtitle);
    }

    void theHeadingGoesToPaperAndWorkbookWithoutHiddenCosts()
    {
        int previews = 0;
        // The comma expression counts the call and then returns no choice, so no preview window is
        // needed.
        registerChooser("w_print_preview", [&](const Record &) { return ++previews, std::nullopt; });
        PreparedAnswers answers;
        Probe *window = probe({.title = "表",
                               .views = {{"stock_log", "bh"}},
                               .asksToPrint = false,
                               .controls = {.secondPrint = "cb_3", .workbook = "pb_2"}});
        window->query();
        window->setHeading("数量 9", "成本 90");
        QCOMPARE(label(window, "t_heading"), "数量 9　　成本 90");
        // The right changes after the first heading was set, so the heading is set again. This
        // time the second argument, the cost, is dropped, and the workbook gets only "数量 9" behind
        // the period.
        gstr_right[rt_hide_cost] = "Y";
        window->setHeading("数量 9", "成本 90");
        press(window, "pb_2");
        QCOMPARE(window->exported, (QStringList{"dw_1", "表", "2026-03-01 至 2026-03-31　　数量 9"}));
        // Both print buttons lead to the preview, and with asksToPrint off neither puts a question
        // first. The later run clears the heading, which described the old rows.
        press(window, "cb_2");
        press(window, "cb_3");
        QCOMPARE(previews, 2);
        QCOMPARE(answers.said(), QStringList());
        window->query();
        QCOMPARE(label(window, "t_heading"), "");
    }

    // The pane dw_2 follows the current row through :spmc, which is why the list carries that
    // column hidden. Row 2 is move 3 of B_, so the pane shows moves 3 and 4.
    void aDocumentListHasAPaneOfItsOwnAndReopensFromItsHeading()
    {
        struct List : DocumentList {
            using DocumentList::DocumentList;
            QStringList reopened;
            // Notes the number instead of opening a document.
            void reopen() override { reopened << number(); }
        };
        const DocumentListFrame frame = {
            .query =
                {.title = "表",
                 .views = {{"stock_log", "bh -spmc"},
                           {.from = "stock_log", .columns = "spmc", .button = {"cb_1", "汇总"}, .control = "dw_3"}},
                 .showsAllAtOpen = true},
            .types = "销售",
            .panes = {{.columns = "bh", .from = "(select * from stock_log where spmc=:spmc)", .order = "bh"}},
            .summaries = {"dw_3"},
            .printsList = true};
        registerWindow("w_list", [frame] { return new List(frame); });
        QString printed;
        registerChooser("w_print_preview", [&](const Record &arguments) {
            printed = arguments.value("pages").value<Printable>().title;
            return std::nullopt;
        });
        auto *list = static_cast<List *>(openWindow("w_list"));
        const Grid *pane = list->findChild<Grid *>("dw_2");
        list->grid()->go(2);
        QCOMPARE(shown(pane), "3 4");
        // The click must go to the header's viewport, the widget that receives mouse events in a
        // Qt item view. It reopens the current row's document and leaves the order of the list
        // alone.
        QTest::mouseDClick(list->grid()->horizontalHeader()->viewport(), Qt::LeftButton, {}, {20, 5});
        QCOMPARE(list->reopened, QStringList("3"));
        QCOMPARE(shown(list), "1 2 3 4 5");
        const PreparedAnswers answers({Answer::Yes});
        list->print();
        QCOMPARE(printed, "表");
        // Switches to dw_3, which is listed as a summary; its rows stand for no single document,
        // so the pane is hidden.
        press(list, "cb_1");
        QVERIFY(pane->isHidden());
    }

    void aWrongNameInADescriptorThrows()
    {
        // The observer is taken off while names are wrong on purpose. The guard puts it back on
        // every way out, including the early return of a failed check.
        const auto observer = WrongName::setObserver({});
        const auto restore = qScopeGuard([&] { WrongName::setObserver(observer); });
        QVERIFY_THROWS_EXCEPTION(WrongName, ViewGrid({.columns = "spmc", .sorting = "-sl"}));
        QVERIFY_THROWS_EXCEPTION(WrongName, ViewGrid({.columns = "spmc", .finds = "khmc"}));
        // A wrong sort or search column throws as soon as the grid is built. A wrong detail passes
        // construction and the run, and throws only when a row is drilled into.
        Probe *window =
            probe({.title = "表", .views = {{.from = "stock_log", .columns = "bh", .detail = "w_moves.dw_9"}}});
        window->query();
        QVERIFY_THROWS_EXCEPTION(WrongName, window->drill(window->grid(), window->grid()->rows().record(0)));
        QVERIFY_THROWS_EXCEPTION(WrongName, window->criteria().text("sle_9"));
    }
};

// The moc output is included below because the class with Q_OBJECT is defined in this .cpp and not
// in a header.
QTEST_MAIN(ReportFrameTest)
#include "test_reportframe.moc"
