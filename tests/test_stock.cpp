// uses: report system
#include "books.h"
#include "books/costing.h"
#include "books/stock.h"
#include "frames/reports/query.h"
#include "report/register.h"
#include "runtime/paper/printer.h"
#include "shop.h"
#include "system/register.h"

#include <QTest>

namespace {

// A stock query asks this before it shows its rows. Yes leaves out goods whose stock is 0, and No
// keeps them.
const QString ZeroQuestion = "是否隐藏库存数量为零的商品？";

// Dates count back from today, because the reports judge the age of stock by the current date.
// Fixed dates would change the expected words as time goes by.
QDate ago(int days)
{
    return QDate::currentDate().addDays(-days);
}

// Saves a document with one line of fruit. The record overrides the line's fields.
void book(int daysAgo, const QString &kindName, const QString &spmc, int quantity, const char *price, Record line = {})
{
    // The count runs on through all tests, so two documents of the same day get different numbers.
    static int count = 0;
    // Opening stock has no document of its own here. It borrows the goods columns of a purchase,
    // and its line is posted straight to the stock below.
    const bool opens = kindName == OpeningStockKind;
    const DocumentKind &kind = documentKind(opens ? "进货" : kindName);
    const QDateTime moment(ago(daysAgo), QTime(10, 0));
    // Defaults fill only the fields that the caller left out, so {"mdmc", "西"} in the record wins
    // over 东 here.
    line.setDefaults({{"spmc", spmc}, {"splb", "水果"}, {"spbh", "A1"}, {"mdmc", "东"}, {"zk", Decimal(1)}});
    line.setDefaults({{"ggxh", "大"}, {"spys", "红"}});
    line.set(kind.goods.quantity, Decimal(quantity));
    // Kinds of documents read their price from different columns. All of them get the same price,
    // and a second price such as spjj1 comes in with the record.
    for (const char *column : {"spjj", "spsj", "xscb", "spjj2"})
        line.set(column, Decimal::parse(price));
    if (!opens) {
        const QString bh = moment.toString("yyyyMMdd-") + QString::number(++count).rightJustified(4, '0');
        saveDocument(kind, {{"bh", bh}, {"rq", moment}, {"khmc", kind.party}}, {line}, Saving::New);
        return;
    }
    // No document is saved for opening stock, so the line itself has to carry its date and its
    // line number.
    line.setDefaults({{"rq", moment}, {"idbh", 1}});
    countLine(kind.goods, line);
    postLines(kind, {{"bh", ""}, {"types", kindName}, {"khmc", ""}, {"bz", ""}}, {line});
}

// The 21 apples are worth 6 × 2.5 + 3 × 4 + 12 × 2.7. The 13 in 东 are worth 6 × 2.5 + 7 × 2.7, and the 8 in 西 are
// worth 3 × 4 + 5 × 2.8.
void bookFruit()
{
    // The minimum equals the 21 apples in stock, which tests the limit: stock that just reaches
    // its minimum is already reported as 库存不足.
    database().insert("commod",
                      {{"cac_name", gs_cac_name}, {"spmc", "苹果"}, {"splb", "水果"}, {"kcslmin", Decimal(21)}});
    book(70, OpeningStockKind, "苹果", 10, "2");
    // The discount makes the net price 3 × 0.9 = 2.7, which is the price in the sums above.
    book(50, "进货", "苹果", 20, "3", {{"zk", Decimal::parse("0.9")}});
    book(45, "销售", "苹果", 12, "5");
    // A transfer counts as a receipt at 2.8 for 西 alone. That is why the two warehouses are worth
    // 33.9 + 26 = 59.9, while the apples as a whole are worth 59.4.
    book(20, "库存调拨", "苹果", 5, "2.8", {{"mdmc1", "东"}, {"mdmc2", "西"}});
    book(10, "进货", "苹果", 4, "4", {{"mdmc", "西"}});
    // Re-pricing takes six apples out at 3 and brings them in again at 2.5. The quantity stays,
    // but these six become the newest receipt and are valued first.
    book(5, "库存调价", "苹果", 6, "2.5", {{"spjj1", Decimal(3)}});
    book(3, "库存退货", "苹果", 1, "4", {{"mdmc", "西"}});
    // Pears end at 2 − 5 = −3 and scallions at 1 − 1 = 0, so the reports meet both negative and
    // zero stock. Their numbers B_2 and 2C serve the searches by number.
    book(2, "进货", "梨", 2, "2", {{"spbh", "B_2"}});
    book(1, "销售", "梨", 5, "3", {{"spbh", "B_2"}});
    book(2, "进货", "葱", 1, "1", {{"splb", "蔬菜"}, {"spbh", "2C"}});
    book(1, "销售", "葱", 1, "2", {{"splb", "蔬菜"}, {"spbh", "2C"}});
}

// Without a name it adds up all rows.
Decimal sumOf(const Records &rows, const QString &column, const QString &spmc = {})
{
    Decimal sum = 0;
    for (const Record &row : rows) {
        if (spmc.isEmpty() || row.text("spmc") == spmc)
            sum += row.number(column);
    }
    return sum;
}

// A report window with a person before it.
struct Report {
    // The pointer isn't owned. It is valid until the window is closed, at the latest in cleanup().
    QueryWindow *window;

    // The cast isn't checked, so the name must be that of a QueryWindow. If Enter in a list has
    // already opened the window, this gives that window with its rows.
    explicit Report(const QString &name) : window(static_cast<QueryWindow *>(openWindow(name))) {}

    CriteriaBar *boxes() const { return window->findChild<CriteriaBar *>(); }
    void press(const QString &button) const { window->findChild<QPushButton *>(button)->click(); }
    QString label(const char *name) const { return window->findChild<QLabel *>(name)->text(); }
    // Boxes that aren't named keep their text from before. The button's name comes from the
    // window's frame, since it differs between reports.
    void query(const Record &texts = {}) const
    {
        for (const QString &box : texts.columns())
            boxes()->setText(box, texts.text(box));
        press(window->frame().controls.query);
    }
    // Setting the text alone doesn't act like a person's choice, so the signal of the box is sent
    // as well. That makes the window filter its rows.
    void choose(const QString &box, const QString &text) const
    {
        boxes()->setText(box, text);
        emit boxes()->choiceBox(box)->activated(0);
    }
    // Rows count from 0. Enter opens the detail of the row that was gone to.
    void enterOn(int row) const
    {
        window->grid()->go(row);
        QTest::keyClick(window->grid(), Qt::Key_Return);
    }
    // Gives the named cells of all rows, as in "梨 -3; 苹果 21".
    QString shown(const QString &names) const
    {
        const Rows &rows = window->grid()->rows();
        QStringList lines;
        for (int row = 0; row < rows.count(); ++row) {
            QStringList cells;
            for (const Column &cell : columns(names))
                cells << (cell.kind == Kind::Number ? rows.number(row, cell.name).text() : rows.text(row, cell.name));
            // An empty cell in the middle leaves two spaces, as in "葱 0 0  库存不足". Empty cells at
            // either end are trimmed away.
            lines << cells.join(' ').trimmed();
        }
        return lines.join("; ");
    }
};

} // namespace

// Each test starts from the fruit of bookFruit(), and the expected texts follow from those
// documents. Tests that book more do so on top of it.
class TestStock : public QObject
{
    Q_OBJECT

    int m_printed = 0;
    QStringList m_belowTheRows; // These are the texts at the end of the list that was printed last.

private slots:
    void initTestCase()
    {
        registerReportWindows();
        registerSystemWindows();
        // This stands in for the print preview. It lays the pages out, keeps the texts below the
        // rows and returns no choice, so printing ends without a person.
        registerChooser("w_print_preview", [this](const Record &arguments) {
            ++m_printed;
            const PageLayout layout = arguments.value("pages").value<Printable>().layOut({});
            m_belowTheRows.clear();
            for (const PageItem &item : layout.summary.items)
                m_belowTheRows << item.shown({.layout = &layout});
            return std::nullopt;
        });
    }
    // Both account sets hold the same fruit. A report that mixed them would tell 42 apples instead
    // of 21.
    void init()
    {
        openFreshSet();
        // Some tests hide the costs, and the right is global, so it is set back before each test.
        gstr_right[rt_hide_cost] = "N";
        bookFruit();
        gs_cac_name = "另一套"; // The same business in another account set must never be counted.
        createAccountSet("另一家");
        bookFruit();
    }
    void cleanup() { closeWindowsAndBooks(); }

    void theOverviewAndItsDetailsAgree()
    {
        // The first answer keeps the scallions with their stock of 0 in the list, and the second
        // hides them from the list by item.
        PreparedAnswers answers({Answer::No, Answer::Yes, Answer::Yes});
        const Report overview("w_stock_sales_group");
        overview.query();
        QCOMPARE(answers.said(), QStringList(ZeroQuestion));
        QCOMPARE(overview.shown("spmc sl je flag1 flag2"),
                 "葱 0 0  库存不足; 梨 -3 0 负库存 库存不足; 苹果 21 59.4 滞销 库存不足");
        overview.enterOn(2);
        const Report detail("w_stock_sales_spmc");
        // The transfer shows as −5 and 5, and the re-pricing as −6 and 6. Together the movements
        // come to the 21 of the overview.
        QCOMPARE(detail.shown("sl"), "10; 20; -12; -5; 5; 4; -6; 6; -1");
        QCOMPARE(detail.label("t_4"), "库存金额：59.40");

        overview.query({{"ddlb_1", "按商品明细查询"}});
        QCOMPARE(overview.shown("spmc mdmc sl spjj je flag1"),
                 "梨 东 -3 2 0 负库存; 苹果 东 13 2.5 33.9 滞销; 苹果 西 8 2.5 26 正常");
        overview.enterOn(2);
        // The detail window is still open and now shows the row of 西 alone: 5 + 4 − 1 = 8.
        QCOMPARE(detail.shown("sl"), "5; 4; -1");
        QCOMPARE(detail.label("t_4"), "库存金额：26.00");
        const int printed = m_printed;
        detail.press("cb_3");
        QCOMPARE(m_printed, printed + 1);
    }

    void theBoxesNarrowTheItems()
    {
        const PreparedAnswers no;
        // The signs % and _ must be taken literally. "_" finds just the pears, whose number is
        // B_2, and "%'" finds nothing and doesn't break the query. An empty warehouse gives no
        // rows.
        const std::tuple<QString, Record, QString> cases[] = {
            {"w_stock_sales_query_mdmc", {{"ddlb_1", "西"}}, "苹果 26"},
            {"w_stock_sales_query_mdmc", {{"ddlb_1", ""}}, ""},
            {"w_stock_sales_query_spmc", {{"ddlb_1", "果"}}, "苹果 33.9; 苹果 26"},
            {"w_stock_sales_query_spmc", {{"ddlb_1", "%'"}}, ""},
            {"w_stock_sales_query_splb", {{"ddlb_1", "水果"}}, "梨 0; 苹果 33.9; 苹果 26"},
            {"w_stock_sales_splb", {{"sle_1", "_"}}, "梨 0"},
            {"w_stock_sales_splb", {{"ddlb_1", "水果"}, {"ddlb_2", "东"}}, "梨 0; 苹果 33.9"}};
        for (const auto &[name, texts, expected] : cases) {
            const Report list(name);
            list.query(texts);
            // The reports name their column of values differently, so the test takes the one that
            // the grid has.
            QCOMPARE(list.shown(list.window->grid()->rows().has("je") ? "spmc je" : "spmc kcje"), expected);
        }
    }

    void aFilterReplacesTheHidingOfZeroStock()
    {
        const PreparedAnswers yes({Answer::Yes, Answer::Yes, Answer::Yes, Answer::No});
        const Report warehouse("w_stock_sales_query_mdmc");
        warehouse.query({{"ddlb_1", "东"}});
        QCOMPARE(warehouse.shown("spmc"), "梨; 苹果");
        // The scallions were hidden for their stock of 0, but the chosen category brings them
        // back, since one filter takes the place of the other.
        warehouse.choose("ddlb_2", "蔬菜");
        QCOMPARE(warehouse.shown("spmc"), "葱");
        warehouse.query();
        QCOMPARE(warehouse.boxes()->text("ddlb_2"), "");
        // The box is changed without a new query. The detail must still be that of 东, worth 33.90,
        // because the rows on the screen belong to that run.
        warehouse.boxes()->setText("ddlb_1", "西");
        warehouse.enterOn(1);
        QCOMPARE(Report("w_stock_sales_spmc").label("t_4"), "库存金额：33.90");

        const Report category("w_stock_sales_query_splb");
        category.query();
        auto *number = category.window->findChild<EditBox *>("sle_1");
        // The typed text is compared with the end of the number: "2" finds B_2 but not 2C.
        for (const auto &[typed, left] : {std::pair("2", "梨"), std::pair("C", "葱")}) {
            number->setText(typed);
            QTest::keyClick(number, Qt::Key_Return);
            QCOMPARE(category.shown("spmc"), left);
        }
        category.query();
        // A new query leaves the typed number in its box but doesn't filter by it. The last answer
        // is No, so the scallions are listed too.
        QCOMPARE(number->text(), "C");
        QCOMPARE(category.shown("spmc"), "葱; 梨; 苹果; 苹果");
    }

    void theSumsByItemSayThatNegativeStockIsWorthNothing()
    {
        // This brings the scallions to 1 − 1 − 2 = −2, so with the pears two items are negative.
        book(1, "销售", "葱", 2, "2", {{"splb", "蔬菜"}, {"spbh", "2C"}});
        const auto notes = [this](const QString &name, const Record &boxes, const QString &category = {}) {
            const PreparedAnswers hideAndPrint({Answer::Yes, Answer::Yes});
            const Report list("w_stock_sales_" + name);
            list.query(boxes);
            if (!category.isEmpty())
                list.choose("ddlb_2", category);
            // Texts of an earlier print must not pass for those of this one.
            m_belowTheRows.clear();
            list.press(list.window->frame().controls.print);
            return (list.label("sums").replace('\n', Gap).split(Gap) + m_belowTheRows).filter("负库存");
        };
        const auto onScreenAndPaper = [](int count) {
            return QStringList(2, QString("负库存 %1 项按 0 计价").arg(count));
        };
        QCOMPARE(notes("group", {{"ddlb_1", "按商品明细查询"}}), onScreenAndPaper(2));
        for (const char *name : {"query_spmc", "query_splb", "splb"})
            QCOMPARE(notes(name, {}), onScreenAndPaper(2));
        QCOMPARE(notes("query_mdmc", {{"ddlb_1", "东"}}), onScreenAndPaper(2));
        QCOMPARE(notes("query_mdmc", {{"ddlb_1", "东"}}, "蔬菜"), onScreenAndPaper(1));

        // Only apples lie in 西, and their stock is positive.
        QCOMPARE(notes("query_mdmc", {{"ddlb_1", "西"}}), QStringList());
        QCOMPARE(notes("group", {{"ddlb_1", "按商品名称查询"}}), QStringList());
        QCOMPARE(notes("group_count", {}), QStringList()); // What came in once has a price.
        // Pears of this category were sold but never received, so this item has no price and
        // counts as 0. The pears and scallions above are negative too, but their receipts give
        // them a price.
        book(1, "销售", "梨", 4, "3", {{"splb", "礼盒"}, {"spbh", "B_2"}});
        closeWindow("w_stock_sales_group_count");
        QCOMPARE(notes("group_count", {}), onScreenAndPaper(1));
        // With the costs hidden there are no values on show, so the note about them must go as
        // well.
        gstr_right[rt_hide_cost] = "Y";
        for (const char *name : {"splb", "group_count"}) {
            closeWindow(QString("w_stock_sales_") + name);
            QCOMPARE(notes(name, {}), QStringList());
        }
    }

    void onlyTheButtonRunsTheListByCategory()
    {
        PreparedAnswers answers;
        const Report list("w_stock_sales_splb");
        list.boxes()->setText("sle_1", "A");
        for (const char *box : {"ddlb_1", "ddlb_2", "sle_1"})
            QTest::keyClick(list.window->findChild<QWidget *>(box), Qt::Key_Return);
        // A run would have asked about zero stock, so no question means that Enter started none.
        QCOMPARE(answers.said(), QStringList());
        list.query();
        // The query empties the box, and the number it ran with stays readable in the subtitle and
        // the heading.
        QCOMPARE(list.boxes()->text("sle_1"), "");
        QCOMPARE(list.window->subtitle(), "货号：A");
        QCOMPARE(list.label("t_heading"), "货号：A");
    }

    void enterInTheEmptyOverviewBringsItsRows()
    {
        book(1, "进货", "桃", 5, "1");
        PreparedAnswers answers;
        const Report overview("w_stock_sales_group");
        // On an empty grid Enter runs the query and opens no detail. Once there are rows, the same
        // key opens the detail.
        QTest::keyClick(overview.window->grid(), Qt::Key_Return);
        QVERIFY(overview.window->grid()->rows().count() > 0);
        QVERIFY(!liveWindow("w_stock_sales_spmc"));
        QTest::keyClick(overview.window->grid(), Qt::Key_Return);
        QVERIFY(liveWindow("w_stock_sales_spmc"));
    }

    void stockAgesFromItsLastIssueOrElseItsLastReceipt()
    {
        book(100, "进货", "桃", 5, "1");
        book(90, "进货", "桃", 5, "1", {{"splb", "礼盒"}});
        book(80, "库存调拨", "桃", 1, "1", {{"mdmc1", "东"}, {"mdmc2", "西"}});
        book(100, OpeningStockKind, "杏", 5, "1");
        const auto status = [](const Records &rows, const QString &spmc) {
            const auto row = std::ranges::find_if(rows, [&](const Record &row) { return row.text("spmc") == spmc; });
            return row == rows.end() ? QString() : row->text("flag1");
        };
        // Up to 30 days is normal, 31 to 60 is slow, and from 61 on it is overstock.
        for (const auto &[days, word] : {std::pair(30, "正常"), {31, "滞销"}, {60, "滞销"}, {61, "积压"}}) {
            // The age counts from the receipt 90 days ago, though that was in another category.
            // The later transfer doesn't renew it for the goods as a whole or for 东, but for 西 it
            // is the receipt, so the age there counts from 80 days ago.
            QCOMPARE(status(stockByName(ago(90 - days)), "桃"), word);
            QCOMPARE(status(stockByItem({.warehouse = "东", .category = "水果"}, ago(90 - days)), "桃"), word);
            QCOMPARE(status(stockByItem({.warehouse = "西"}, ago(80 - days)), "桃"), word);
        }
        // Opening stock doesn't age: after 100 days it is still normal.
        QCOMPARE(status(stockByName(ago(0)), "杏"), "正常");
    }

    void anItemWithAnEmptyKeyIsValuedByItsName()
    {
        // The case has no else, so receipts in 西 get an empty colour and issues get null. Both
        // must count as the same key.
        database().run("update stock_log set spys=case when jhsl>0 then '' end where mdmc='西'");
        const PreparedAnswers no;
        const Report list("w_stock_sales_query_mdmc");
        list.query({{"ddlb_1", "西"}});
        // By name the newest receipts are 6 at 2.5 and then 3 at 4, so the 8 apples are worth 6 ×
        // 2.5 + 2 × 4 = 23, and not the 26 of their own receipts.
        QCOMPARE(list.shown("sl je"), "8 23");
        list.enterOn(0);
        QCOMPARE(Report("w_stock_sales_spmc").label("t_4"), "库存金额：23.00");
    }

    void theSummaryTellsWhatCameAndWent()
    {
        PreparedAnswers answers;
        const Report summary("w_stock_sales_group_count");
        // In the last 30 days apples start at 10 + 20 − 12 = 18, gain 5 + 4 + 6 = 15 and lose 5 +
        // 6 + 1 = 12, which leaves 21. Pears are told here as −3 × 2 = −6, since this report
        // prices negative stock that once came in.
        const std::tuple<Period, QString, QString> cases[] = {
            {{ago(30), ago(0)}, "", "梨 0 2 5 -3 -6; 苹果 18 15 12 21 59.4"},
            {{ago(30), ago(0)}, "西", "苹果 0 9 1 8 23"},
            {{ago(60), ago(31)}, "", "苹果 10 20 12 18 48.6"},
            {{ago(90), ago(80)}, "", ""}};
        for (const auto &[period, warehouse, expected] : cases) {
            summary.boxes()->setPeriod(period);
            summary.query({{"ddlb_1", warehouse}, {"ddlb_2", "水果"}});
            QCOMPARE(summary.shown("spmc qcsl insl outsl qmsl qmje"), expected);
            QCOMPARE(answers.said(), QStringList(expected.isEmpty() ? "没有符合条件的查询结果" : ZeroQuestion));
        }
        QCOMPARE(summary.window->subtitle(),
                 "分类：水果" + Gap + ago(90).toString("yyyy/MM/dd 至 ") + ago(80).toString("yyyy/MM/dd"));
    }

    void purchasesAndSalesDrillIntoThePeriodOfTheirRun()
    {
        const Report list("w_stock_sales_query");
        list.boxes()->setPeriod({ago(60), ago(0)});
        list.query();
        // Returns are taken off the purchases: 20 × 2.7 + 4 × 4 − 1 × 4 = 66 for 20 + 4 − 1 = 23
        // apples. Transfers, re-pricing and opening stock are no purchases.
        QCOMPARE(list.shown("spmc jhsl jhje xssl xsje qmsl"), "葱 1 1 1 2 0; 梨 2 4 5 15 -3; 苹果 23 66 12 60 21");
        // The new dates aren't queried yet, so the detail must still cover the 60 days of the
        // list's last run.
        list.boxes()->setPeriod({ago(20), ago(11)});
        list.enterOn(2);
        const Report detail("w_stock_sales_spmc_mdmc");
        detail.choose("ddlb_1", "客户");
        QCOMPARE(detail.shown("jhsl"), "-12");
        detail.press("cb_3");
        QCOMPARE(detail.boxes()->text("ddlb_1"), "");
        // The opening stock of 10 is absent because it was booked 70 days ago, before the period.
        QCOMPARE(detail.shown("jhsl"), "20; -12; -5; 5; 4; -6; 6; -1");
        list.query(); // A transfer alone gives no row.
        QCOMPARE(list.shown("spmc"), "");
    }

    void hiddenCostsShowNowhere()
    {
        gstr_right[rt_hide_cost] = "Y";
        const PreparedAnswers no;
        const auto showsCosts = [](const Report &report) {
            const QStringList costs = {"je", "kcje", "qmje", "spjj", "jhje", "zk"};
            for (const ViewGrid *grid : report.window->grids()) {
                for (const Column &column : grid->visibleColumns()) {
                    if (costs.contains(column.name))
                        return true;
                }
            }
            // Sales amounts may be shown, so their label is taken out first. What is left of 金额
            // would be a cost.
            return QString(report.label("sums") + report.window->subtitle()).remove("销售金额").contains("金额");
        };
        for (const QString name : {"group", "query_mdmc", "query_spmc", "query_splb", "splb", "query", "group_count"}) {
            const Report list("w_stock_sales_" + name);
            list.boxes()->setPeriod({ago(60), ago(0)});
            list.query();
            // Enter also opens the detail windows, which are checked after this loop.
            list.enterOn(2);
            QVERIFY2(!showsCosts(list), qPrintable(name));
        }
        for (const QString name : {"w_stock_sales_spmc", "w_stock_sales_spmc_mdmc"}) {
            // An empty detail would pass the next check without proving anything.
            QVERIFY(!Report(name).shown("bh").isEmpty());
            QVERIFY2(!showsCosts(Report(name)), qPrintable(name));
        }
    }

    void aFailedRunIsReportedAndKeepsTheRows()
    {
        PreparedAnswers answers;
        const Report overview("w_stock_sales_group");
        overview.query();
        // This takes away the question of the first run, so that what is said later comes from the
        // failed one.
        answers.said();
        database().run("drop table commod");
        overview.query();
        QVERIFY(answers.said().join(' ').contains("commod"));
        // These are still the values of the scallions, pears and apples from the first run.
        QCOMPARE(overview.shown("je"), "0; 0; 59.4");
    }

    void theReportsOfABusyShopAgree()
    {
        const Shop shop = {.goods = 12, .parties = 10, .warehouses = 3, .documentsADay = 10};
        shop.open();
        database().transaction([&] {
            for (int step = 0; step < 250; ++step)
                shop.work(step);
        });
        const Records names = stockByName(ago(0)), items = stockByItem({}, ago(0));
        // The comparisons below run over these rows, so a nearly empty shop would prove little.
        QVERIFY(names.size() > 8);
        for (const Record &row : names) {
            const QString spmc = row.text("spmc");
            QCOMPARE(row.number("sl").text(), stockOnHand(spmc).text());
            // The stock of a name must be the sum of its items, and must also match what the books
            // give for a single name.
            QCOMPARE(row.number("sl").text(), sumOf(items, "sl", spmc).text());
            QCOMPARE(row.number("je").text(), stockValue(spmc, row.number("sl")).text());
        }
        for (const Record &item : items)
            QCOMPARE(item.number("je").text(), itemValue(item, item.number("sl")).text());

        const Period period = {QDate(2023, 1, 10), QDate(2023, 1, 20)};
        for (const QString &warehouse : {QString(), Shop::warehouse(1)}) {
            // What a period opens with must be what everything up to the day before, here January
            // 9, closed with. The check is made for all warehouses and for one.
            const Records before = stockMovements({.last = period.first.addDays(-1)}, warehouse, {});
            for (const Record &row : stockMovements(period, warehouse, {}))
                QCOMPARE(row.number("qcsl").text(), sumOf(before, "qmsl", row.text("spmc")).text());
        }
        for (const auto &[amount, stem] : {std::pair("jhje", "ware_stock"), std::pair("xsje", "ware_sales")}) {
            Decimal expected = 0;
            // Purchases and sales each have a second journal for returns, and the report's amount
            // covers both. The upper limit is the start of January 21, as the dates carry a time
            // and the whole of the 20th counts.
            for (const QString journal : {"_log", "_reback_log"})
                expected += sumOf(database().rows("select zkje from " + (stem + journal) +
                                                      " where cac_name=? and rq>='2023-01-10' and rq<'2023-01-21'",
                                                  {gs_cac_name}),
                                  "zkje");
            QCOMPARE(sumOf(goodsTraded(period), amount).text(), expected.text());
        }
    }
};

QTEST_MAIN(TestStock)
#include "test_stock.moc"
