#include "books.h"
#include "books/tables.h"
#include "frames/reports/query.h"
#include "test_person.h"

// The query window with all that a report may ask of it, on a small stock report made for the purpose.

namespace {

QueryView stockBy(const QString &mode, const QString &groups, const QString &detail, const QString &control)
{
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
    void finish(Rows &rows) override
    {
        for (int row = 0; row < rows.count(); ++row)
            rows.set(row, "je", rows.number(row, "sl") * 10);
    }
};

QString shown(const QueryWindow *window)
{
    const Grid *grid = window->grid();
    QStringList cells;
    for (int row = 0; row < grid->rows().count(); ++row) {
        for (const Column &column : grid->visibleColumns())
            cells << Rows::shown(column, grid->rows().cell(row, column.name));
    }
    return cells.join(' ');
}

} // namespace

class ReportFrameTest : public QObject
{
    Q_OBJECT

    static QueryWindow *report(const QString &mode)
    {
        auto *window = static_cast<QueryWindow *>(openWindow("w_stock"));
        window->findChild<CriteriaBar *>()->setPeriod({QDate(2026, 3, 1), QDate(2026, 3, 31)});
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
        gstr_right = {};
    }

    void theShownViewIsSortedAndSearched()
    {
        QCOMPARE(shown(report("按商品")), "A 1 10.00 B_ 5 50.00 C 3 30.00");
        QueryWindow *window = report("按仓库");
        QCOMPARE(window->grid()->visibleColumns().last().caption, "库存金额");
        window->findChild<QPushButton *>("cb_1")->click();
        QCOMPARE(shown(window), "B_ 西 3 30.00 C 西 3 30.00 B_ 东 2 20.00 A 东 1 10.00");
        const Person finding("w_query_khmc", [](QWidget &) { type("c\r"); });
        window->findChild<QPushButton *>("cb_3")->click();
        QCOMPARE(window->grid()->currentRow(), 1);
    }

    void anEditBoxNarrowsAndCostsAreHidden()
    {
        gstr_right[rt_hide_cost] = "Y";
        QueryWindow *window = report("按商品");
        QTest::keyClicks(window->findChild<EditBox *>("sle_1"), "_");
        QTest::keyClick(window->findChild<EditBox *>("sle_1"), Qt::Key_Return);
        QCOMPARE(shown(window), "B_ 5");
    }

    void aRowIsDrilledIntoForItsPeriod()
    {
        QTest::keyClick(report("按商品")->grid(), Qt::Key_Return);
        const auto *detail = static_cast<QueryWindow *>(liveWindow("w_moves"));
        QCOMPARE(shown(detail), "2 1");
        QCOMPARE(detail->subtitle(), "2026-03-01 至 2026-03-31　　商品名称：A");

        Grid *byStore = report("按仓库")->grid();
        byStore->go(byStore->rows().find({{"mdmc", Condition::Equals, "西"}}));
        QTest::keyClick(byStore, Qt::Key_Return);
        QCOMPARE(shown(detail), "4");
    }

    void aListMayOpenWithAllTime()
    {
        const auto *window = static_cast<QueryWindow *>(openWindow("w_all"));
        QCOMPARE(shown(window), "1 2 3 4 5");
        QCOMPARE(window->subtitle(), "");
    }
};

QTEST_MAIN(ReportFrameTest)
#include "test_reportframe.moc"
