// uses: report xls
#include "books.h"
#include "books/costing.h"
#include "books/salesanalysis.h"
#include "cupshop.h"
#include "exported.h"
#include "frames/reports/query.h"
#include "report/register.h"
#include "runtime/paper/printer.h"
#include "shop.h"
#include "xls/register.h"

namespace {

// Books the purchases, sales and returns of a small shop and compares what the report windows
// show, print and export with sums worked out by hand. Each test starts with the same business
// booked in two account sets. A Report then opens a window, sets its boxes, presses its buttons as
// a person would and reads the rows back as one text through cells. The books, the right to see
// costs and the current account set are global, so init sets them anew for each test. The period
// counts both its ends and has 14 days, the fewest that the turnover views accept.
const Period Fortnight = {QDate(2026, 3, 1), QDate(2026, 3, 14)};
const QString Analysis = "w_stock_sales_query_gro", Days = "w_ware_sales_date", Summary = "w_ware_sales_khmc";
const QString ByAmount = "按销售金额查询", Slow = "按周转率分析滞销商品", Short = "按周转率分析短缺商品";
const QString ZeroQuestion = "是否过滤销售数量为零的商品？";

// Purchases leave out the cost and the discount, which then count as 0 and 1.
struct Line {
    QString goods;
    int quantity, price, cost = 0;
    Decimal discount = 1;
};

// The names are the party, the salesman and the warehouse.
void book(const QString &types, const QDateTime &moment, const QString &names, int paid, const QList<Line> &lines)
{
    // The kind of document decides which columns take the price and the quantity, so one function
    // can book purchases, sales and returns.
    const DocumentKind &kind = documentKind(types);
    Record header = cashHeader(moment, names.section(' ', 0, 0), paid);
    header.set("ywy", names.section(' ', 1, 1));
    Records stored;
    for (const Line &line : lines) {
        // The category comes from the name: 锅 and 壶 are 厨具, the other goods 日用. This works because
        // the names are single characters that are looked up in "锅壶".
        Record row = {{"spmc", line.goods},
                      {"ggdw", "个"},
                      {"mdmc", names.section(' ', 2, 2)},
                      {"spbh", "--"},
                      {"ggxh", "--"},
                      {"splb", QString("锅壶").contains(line.goods) ? "厨具" : "日用"},
                      {"spys", "--"},
                      {"zk", line.discount},
                      {"xscb", Decimal(line.cost)}};
        row.set(kind.goods.amounts.last().price, Decimal(line.price));
        row.set(kind.goods.quantity, Decimal(line.quantity));
        stored << row;
    }
    saveDocument(kind, header, stored, Saving::New);
}

// Within the fortnight 杯 sells 10 for 90 after the discount, 锅 4 - 1 = 3 for 240, 勺 2 - 2 = 0 for
// 10 - 8 = 2, and 袋 3 for nothing. Together that is 16 pieces, 332 in sales, 60 + 150 + 0 + 3 =
// 213 in costs and 119 in profit. Most expected figures below follow from these, so a change here
// moves them too.
void bookKitchenShop()
{
    book("进货", in2026(2, 1), "甲厂 张 东", 0, {{"杯", 300, 6}, {"袋", 20, 1}, {"锅", 2, 50}});
    book("进货", in2026(2, 9), "乙厂 张 东", 0, {{"锅", 4, 50}, {"勺", 10, 2}, {"壶", 6, 20}});
    book("销售", in2026(3, 2, 9), "李 张 东", 400, {{"杯", 10, 10, 6, Decimal::parse("0.9")}, {"锅", 4, 80, 50}});
    // The apostrophe in the name would break a statement that has the name pasted between quotes.
    book("销售", in2026(3, 2), "王's 赵 西", 10, {{"勺", 2, 5, 2}, {"袋", 3, 0, 1}});
    book("销售退货", in2026(3, 14), "李 张 东", 80, {{"锅", 1, 80, 50}});
    // This is 23:59:59 on the 14th, the last second of the fortnight. A query that ends at the
    // beginning of its last day would lose it.
    book("销售退货", in2026(3, 15, 0).addSecs(-1), "王's 赵 西", 8, {{"勺", 2, 4, 2}});
}

// Gives the named cells of all rows, as in "锅 3|杯 10".
QString cells(const Rows &rows, const QString &names)
{
    // No rows at all and a single row with one blank cell both give an empty text, so a test that
    // must tell them apart has to count the rows.
    QStringList result;
    for (int row = 0; row < rows.count(); ++row) {
        QStringList line;
        for (const Column &column : columns(names)) {
            line << (column.kind == Kind::Number ? rows.number(row, column.name).rounded(2).text()
                                                 : rows.text(row, column.name));
        }
        result << line.join(' ');
    }
    return result.join('|');
}

// A report window with a person before it.
struct Report {
    QueryWindow *window;

    // The cast is not checked, so the name must be that of a query window. The struct doesn't own
    // the window, and copies of it share the same one.
    explicit Report(const QString &name) : window(static_cast<QueryWindow *>(openWindow(name))) {}

    CriteriaBar *boxes() const { return window->findChild<CriteriaBar *>(); }
    Rows &rows() const { return window->grid()->rows(); }
    QString shown(const QString &names) const { return cells(rows(), names); }
    QString label(const char *name) const { return window->findChild<QLabel *>(name)->text(); }
    void press(const char *button) const { window->findChild<QPushButton *>(button)->click(); }
    // Setting the text is not yet a choice, so the signal that a person's click would send is sent
    // by hand. The summary then changes its view at once, while the analysis waits for its query
    // button.
    void choose(const QString &mode) const
    {
        boxes()->setText("ddlb_1", mode);
        emit boxes()->choiceBox("ddlb_1")->activated(0);
    }
    // Returns what the program said.
    QStringList query(const QString &mode = {}, const Period &period = Fortnight, Answer answer = Answer::No) const
    {
        // The answer has to be ready before the button is pressed, because the question comes up
        // while click() is still running.
        PreparedAnswers answers({answer});
        boxes()->setPeriod(period);
        // An empty mode keeps the view that was chosen before.
        if (!mode.isEmpty())
            boxes()->setText("ddlb_1", mode);
        press(qPrintable(window->frame().controls.query));
        return answers.said();
    }
    // Presses the print button. Returns the lines of the table, with a blank between their cells.
    QStringList printed() const
    {
        PageLayout layout;
        // This stands in for the preview and keeps the pages instead of showing them. It writes to
        // a local variable, so it serves this call alone, and each call registers its own before
        // it presses the button.
        registerChooser("w_print_preview", [&](const Record &arguments) {
            layout = arguments.value("pages").value<Printable>().layOut({.landscape = true});
            return std::nullopt;
        });
        PreparedAnswers answers({Answer::Yes});
        press("cb_2");
        QStringList lines;
        for (const PageStep &step : steps(layout)) {
            QStringList texts;
            // Steps can share a band, and the row numbers of the step tell an item which rows its
            // text or sum is about.
            for (const PageItem &item : step.band(layout).items)
                texts << item.shown({&layout, step.row, step.first, step.last});
            // Blank cells would leave runs of blanks, which simplified() reduces to one.
            lines << texts.join(' ').simplified();
        }
        lines.removeAll(QString());
        return lines;
    }
    void enterOn(int row) const
    {
        window->grid()->go(row);
        QTest::keyClick(window->grid(), Qt::Key_Return);
    }
};

} // namespace

class TestSalesReports : public QObject
{
    Q_OBJECT

    PreparedAnswers m_notices;

private slots:
    void initTestCase()
    {
        registerReportWindows();
        registerXlsWindows();
    }
    void init()
    {
        openFreshSet();
        // Some tests set this right to "Y" and leave it so.
        gstr_right[rt_hide_cost] = "N";
        bookKitchenShop();
        gs_cac_name = "另一套"; // The same business in another account set must never be counted.
        createAccountSet("另一家");
        // The tests go on in this second set. A report that ignored the account set would count
        // both bookings and show 20 of 杯 instead of 10.
        bookKitchenShop();
    }
    void cleanup() { closeWindowsAndBooks(); }

    void aDayOpensItsDocuments()
    {
        // Midnight of the 15th is the first moment after the fortnight, so this sale must not
        // appear.
        book("销售", in2026(3, 15, 0), "李 张 东", 0, {{"杯", 1, 10, 6}});
        const Report days(Days);
        QCOMPARE(days.shown("rq"), "");
        // On 2 March 19 pieces go for 430 before and 420 after the discount, and 400 + 10 is paid.
        // The goods cost 60 + 200 + 4 + 3 = 267, which leaves 420 - 267 = 153. On the 14th the
        // returns make all the figures negative.
        days.query();
        QCOMPARE(days.shown("rq xssl xsje je_sum je_income je_cha"),
                 "2026-03-02 19 430 420 410 153|2026-03-14 -3 -88 -88 -88 -34");

        days.enterOn(0);
        // This takes hold of the window that the Return key has just opened. The same window is
        // filled again when another day is entered further down.
        const Report day("w_ware_sales_date_mx");
        const QString heading =
            QStringList{"销售日期：2026-03-02", "销售数量 19", "折前金额 430.00", "合计金额 420.00", "实收金额 410.00"}
                .join(Gap);
        QCOMPARE(day.shown("types khmc je_sum ready_money"), "销售 李 410 400|销售 王's 10 10");
        QCOMPARE(day.window->subtitle(), heading);
        // The button takes the box as it stands, and no client has an empty name, so no row is
        // left.
        day.press("cb_1");
        QCOMPARE(day.shown("khmc"), "");
        day.boxes()->setText("ddlb_1", "王's");
        day.press("cb_1");
        QCOMPARE(day.shown("khmc"), "王's");
        // The heading keeps the sums of the whole day while the rows are narrowed to one client.
        QCOMPARE(day.label("t_2"), heading);

        // The button turns the order of the days, so row 0 is now the 14th with its two returns.
        days.press("cb_3");
        days.enterOn(0);
        QCOMPARE(day.shown("types je_sum"), "销售退货 -80|销售退货 -8");
        // The client chosen for the other day is forgotten. Otherwise the sale to 李 on this day
        // would be left out without a hint.
        QCOMPARE(day.boxes()->text("ddlb_1"), "");
        days.query({}, {Fortnight.last, Fortnight.first});
        QCOMPARE(days.shown("rq"), "");
    }

    void theSummaryExportsTheViewThatItShows()
    {
        const Report summary(Summary);
        QCOMPARE(exported(summary.window, "pb_2").rows.value(2), "分类|商品名称|销售数量|销售金额");
        // The sales of 勺 stay when its entry goes. Its category is then blank and sorts first.
        database().run("delete from commod where spmc='勺'");
        summary.query();
        QCOMPARE(summary.shown("splb spmc xssl xsje"), " 勺 0 2|厨具 锅 3 240|日用 杯 10 90|日用 袋 3 0");
        summary.choose("按往来单位查询");
        QCOMPARE(summary.shown("khmc xssl xsje"), "李 13 330|王's 3 2");
        summary.choose("按仓位查询");
        QCOMPARE(exported(summary.window, "pb_2").rows,
                 QStringList({"销售汇总表", "查询方式：按仓位查询" + Gap + "2026-03-01 至 2026-03-14",
                              "仓库|销售数量|销售金额", "东|#13|#330", "西|#3|#2", "合计|#16|#332"}));
    }

    void eachViewHasItsRows_data()
    {
        QTest::addColumn<QString>("names");
        QTest::addColumn<QString>("rows");
        QTest::addColumn<QString>("sorted"); // These are the goods after the sort button.
        // The rate is the profit as a share of the amount: 90 / 240 = 37.5 for 锅. 勺 has 2 in
        // profit and no cost, which gives 100. 袋 brought in nothing, and its rate is 0 rather than
        // a division by zero.
        QTest::newRow("按销售金额查询") << "spmc xssl xsje xscb gro_pro gro_rate"
                                        << "锅 3 240 150 90 37.5|杯 10 90 60 30 33.33|勺 0 2 0 2 100|袋 3 0 3 -3 0"
                                        << "勺|锅|杯|袋";
        // Each entry holds the mode, the columns to compare, their rows and the goods after
        // sorting. The supplier, category and other views differ in which goods they list: 壶 was
        // bought but not sold, and appears by supplier but not by category. In the turnover views
        // xssl is the stock, such as 300 - 10 = 290 for 杯, and the rate is a share of the cost, 30
        // / 60 = 50.
        const char *const others[][4] = {
            {"按业务员查询", "ywy spmc gro_pro", "张 杯 30|张 锅 90|赵 袋 -3|赵 勺 2", "杯|锅|袋|勺"},
            {"按仓库查询", "mdmc spmc gro_pro", "东 杯 30|东 锅 90|西 袋 -3|西 勺 2", "杯|锅|袋|勺"},
            {"按销售数量查询", "spmc xssl", "杯 10|锅 3|袋 3|勺 0", "勺|锅|杯|袋"},
            {"按客户查询", "khmc spmc gro_pro", "李 杯 30|李 锅 90|王's 袋 -3|王's 勺 2", "杯|锅|袋|勺"},
            {"按供货商查询", "khmc spmc xsje", "甲厂 杯 90|甲厂 袋 0|乙厂 锅 240|乙厂 壶 0|乙厂 勺 2",
             "杯|袋|锅|壶|勺"},
            {"按分类查询", "splb spmc spdw", "厨具 锅 个|日用 杯 个|日用 袋 个|日用 勺 个", "锅|杯|袋|勺"},
            {"按ABCZ法分析", "spmc spbh", "锅 A 类|杯 C 类|勺 Z 类|袋 Z 类|壶 Z 类", "锅|杯|勺|袋|壶"},
            {"按周转率分析滞销商品", "spmc spbh xssl gro_rate", "杯 滞销 290 50|袋 滞销 17 -100|勺 滞销 10 0",
             "杯|袋|勺"},
            {"按周转率分析短缺商品", "spmc", "", ""}};
        for (const auto &[mode, names, rows, sorted] : others)
            QTest::newRow(mode) << names << rows << sorted;
    }
    void eachViewHasItsRows()
    {
        QFETCH(QString, names);
        QFETCH(QString, rows);
        QFETCH(QString, sorted);
        const QString mode = QTest::currentDataTag();
        const bool isTurnover = mode == Slow || mode == Short;
        {
            const Report analysis(Analysis);
            // The turnover views ask nothing. The others ask about goods with a quantity of zero,
            // and the answer No keeps 勺 in the list.
            QCOMPARE(analysis.query(mode), isTurnover ? QStringList() : QStringList(ZeroQuestion));
            QCOMPARE(analysis.shown(names), rows);
            analysis.choose(ByAmount); // Nothing changes until the next run.
            analysis.press("cb_3");
            QCOMPARE(analysis.shown("spmc"), sorted);
            // The window is deleted by hand so that the next Report gets a new one, built under
            // the changed right.
            delete analysis.window;
        }
        gstr_right[rt_hide_cost] = "Y";
        const Report restricted(Analysis);
        restricted.query(mode);
        // The stock counts as secret along with the costs. It is in xssl in the turnover views
        // alone; elsewhere that column is the quantity sold and may stay.
        for (const Column &column : restricted.window->grid()->visibleColumns())
            QVERIFY(!QString(isTurnover ? "xssl sl xscb gro_pro gro_rate" : "xscb gro_pro gro_rate")
                         .split(' ')
                         .contains(column.name));
        // The line of sums must not reveal what the hidden columns no longer show.
        QVERIFY(!restricted.label("sums").contains(QRegularExpression("成本|毛利|库存")));
    }

    void theSupplierIsTheLastBeforeThePeriodEnds()
    {
        // This purchase comes just after the period. 杯 therefore keeps 甲厂, and 碗, which was not
        // bought earlier, is listed without a supplier.
        book("进货", in2026(3, 15, 0), "丙厂 张 东", 0, {{"杯", 1, 6}, {"碗", 1, 6}});
        // Goods sent back to 丁厂 don't make it their supplier, although this is the later document.
        book("库存退货", in2026(3, 3), "丁厂 张 东", 0, {{"杯", 1, 6}});
        const Report analysis(Analysis);
        analysis.query("按供货商查询");
        QCOMPARE(analysis.shown("khmc spmc"), " 碗|甲厂 杯|甲厂 袋|乙厂 锅|乙厂 壶|乙厂 勺");
    }

    // An amendment gives a document the time of its save.
    void theSupplierGoesByDayAndNumber()
    {
        book("进货", in2026(3, 3, 9), "丙厂 张 东", 0, {{"杯", 1, 6}});
        book("进货", in2026(3, 3, 10), "丁厂 张 东", 0, {{"杯", 1, 6}});
        book("进货", in2026(3, 4), "戊厂 张 东", 0, {{"杯", 1, 6}});
        // 丙厂 now has the later hour on 3 March, but 丁厂 has the later document of that day and
        // wins. 戊厂 has the last document of the three, yet its day is now the 2nd, and the day
        // counts first.
        database().run("update stock_log set rq='2026-03-03 18:00:00' where khmc='丙厂'");
        database().run("update stock_log set rq='2026-03-02 18:00:00' where khmc='戊厂'");
        const Report analysis(Analysis);
        analysis.query("按供货商查询");
        QCOMPARE(analysis.shown("khmc spmc").split('|').filter("杯"), QStringList("丁厂 杯"));
    }

    void theSumsAreThoseOfTheRowsShown()
    {
        const auto sums = [](const QString &text) { return QString(text).replace("|", Gap); };
        const Report analysis(Analysis);
        // With Yes, 勺 drops out together with its amount of 2, so three rows and 330 remain. The
        // same view without the filter below has four rows and 332.
        analysis.query("按仓库查询", Fortnight, Answer::Yes);
        QCOMPARE(analysis.window->subtitle(),
                 sums("2026-03-01 至 2026-03-14|查询方式：按仓库查询|已过滤销售数量为零的商品"));
        // The second line of the sums follows the current row: row 2 is 袋 in 西, so it gives the
        // sums of 西.
        analysis.window->grid()->go(2);
        QCOMPARE(analysis.label("sums"), sums("共 3 条|销售数量 16|销售金额 330.00|销售成本 213.00|毛利 117.00\n"
                                              "其中 西|销售数量 3|销售金额 0.00|销售成本 3.00|毛利 -3.00"));
        analysis.query();
        QVERIFY(!analysis.window->subtitle().contains("已过滤"));
        analysis.window->grid()->go(0);
        QCOMPARE(analysis.label("sums"), sums("共 4 条|销售数量 16|销售金额 332.00|销售成本 213.00|毛利 119.00\n"
                                              "其中 东|销售数量 13|销售金额 330.00|销售成本 210.00|毛利 120.00"));
        QCOMPARE(analysis.query(ByAmount, {Fortnight.last, Fortnight.first}), QStringList(ZeroQuestion));
        QCOMPARE(analysis.shown("spmc"), "");
    }

    void onPaperEachGroupEndsWithItsSums()
    {
        // The salesman, the warehouse and the client change together in the booked documents, so
        // these three views share their sums. The suppliers and categories divide the same 16
        // pieces differently.
        const QString first = " 小计 13 330.00 210.00 120.00", second = " 小计 3 2.00 3.00 -1.00";
        const std::pair<QString, QStringList> cases[] = {
            {"按业务员查询", {"张" + first, "赵" + second}},
            {"按仓库查询", {"东" + first, "西" + second}},
            {"按客户查询", {"李" + first, "王's" + second}},
            {"按供货商查询", {"甲厂 小计 13 90.00 63.00 27.00", "乙厂 小计 3 242.00 150.00 92.00"}},
            {"按分类查询", {"厨具 小计 3 240.00 150.00 90.00", "日用 小计 13 92.00 63.00 29.00"}},
            {ByAmount, {}}};
        const Report analysis(Analysis);
        for (const auto &[mode, sums] : cases) {
            analysis.query(mode);
            const QStringList lines = analysis.printed();
            QCOMPARE(lines.filter("小计"), sums);
            QCOMPARE(lines.last(), "合计 16 332.00 213.00 119.00");
        }
    }

    // A click on a caption mixes the groups on screen. Costs are hidden here, and one group has no name.
    void aGroupIsPrintedInOnePiece()
    {
        gstr_right[rt_hide_cost] = "Y";
        // A category of null and an empty one must end up in the same group.
        database().run("update commod set splb=null where spmc='杯'");
        database().run("update commod set splb='' where spmc='勺'");
        const Report analysis(Analysis);
        analysis.query("按分类查询");
        // This puts 勺 first and 杯 last, so the group without a name is torn apart on screen. On
        // paper 杯 moves up to 勺, and the groups follow in the order in which their first rows
        // appear.
        analysis.rows().sortBy({"xssl", "xsje"});
        QCOMPARE(analysis.shown("spmc"), "勺|袋|锅|杯");
        QCOMPARE(analysis.printed().join('|').remove(" -- 个"),
                 "勺 0 2.00|杯 10 90.00|（未填写） 小计 10 92.00|日用 袋 3 0.00|日用 小计 3 0.00|"
                 "厨具 锅 3 240.00|厨具 小计 3 240.00|合计 16 332.00");
    }

    void aRefusalOrAFailureChangesNothing()
    {
        const Report analysis(Analysis);
        analysis.query(Slow);
        // The first period has 13 days, one too few, and the second ends before it begins. Both
        // are refused before the rows change.
        for (const Period &period :
             {Period{Fortnight.first, QDate(2026, 3, 13)}, Period{Fortnight.last, Fortnight.first}})
            QCOMPARE(analysis.query(Short, period), QStringList("查询日期范围不能小于14天！"));
        // Without this table the query fails in the middle. The error names the table, and the
        // rows of the first query are still there.
        database().run("alter table commod rename to lost");
        const QStringList said = analysis.query(ByAmount);
        QVERIFY(said.size() == 1 && said.first().contains("commod"));
        QCOMPARE(analysis.shown("spmc"), "杯|袋|勺");
    }

    void classesHaveExactLimits()
    {
        // The class follows from the running share of the net total, with the row itself included.
        // 75 % is still A, 80 % and 95 % are B, 99 % is C and 100 % is Z. 3,000,000 of 3,000,001
        // must not be rounded up to Z. With -30 among the amounts the total is 70, so 50 + 30 is
        // already above 100 %. A total of zero leaves no classes.
        const std::pair<QList<int>, QString> cases[] = {
            {{75, 20, 4, 1, 0}, "ABCZZ"}, {{80, 20}, "BZ"},  {{3'000'000, 1}, "CZ"},
            {{50, 30, 20, -30}, "AZZZ"},  {{10, -30}, "AZ"}, {{5, -5}, ""}};
        for (const auto &[amounts, classes] : cases) {
            Rows rows(columns("xsje spbh"));
            for (const int amount : amounts)
                rows.add({{"xsje", Decimal(amount)}});
            classifyGoods(rows);
            QCOMPARE(cells(rows, "spbh").remove(" 类").remove('|'), classes);
        }
    }

    void theCoverHasExactLimits()
    {
        // Over 21 days a stock of twice the sales passes and one piece more is slow; over 20 days
        // three times the sales still passes. Six pieces without a sale are not slow, but seven
        // are, even when returns make the sales negative. Half of the sales is enough stock, less
        // is short, and an empty stock is short even without sales.
        const struct {
            int days, sold, stock;
            QString mark;
        } cases[] = {{21, 10, 20, ""},    {21, 10, 21, "滞销"}, {20, 10, 30, ""},    {14, 0, 6, ""},
                     {14, -4, 7, "滞销"}, {14, 10, 5, ""},      {14, 10, 4, "缺货"}, {14, 0, 0, "缺货"}};
        for (const auto &[days, sold, stock, mark] : cases) {
            // Both ends count, so a period of 14 days ends 13 days after its first.
            const Period period = {Fortnight.first, Fortnight.first.addDays(days - 1)};
            Rows slow(columns("sl xssl spbh")), scarce(slow.columns());
            // Both lists start with the same row, and each function drops what doesn't fit. The
            // joined texts show which of the two kept it, if either did.
            for (Rows *rows : {&slow, &scarce})
                rows->add({{"sl", Decimal(sold)}, {"xssl", Decimal(stock)}});
            keepSlowGoods(slow, period);
            keepShortGoods(scarce, period);
            QCOMPARE(cells(slow, "spbh") + cells(scarce, "spbh"), mark);
        }
    }

    void onlyTheBestSellersOfALongListCanBeShort()
    {
        // With the five kitchen goods this makes 800, and none of the 795 has any stock, so they
        // are all short. One more brings in the limit to the 300 best sellers, of which 杯, 锅 and 勺
        // are in stock.
        database().transaction([] {
            for (int i = 0; i < 795; ++i)
                store("commod", {{"spmc", QString::number(i)}});
        });
        const Report analysis(Analysis);
        analysis.query(Short);
        QCOMPARE(analysis.rows().count(), 795);
        QVERIFY(!analysis.window->subtitle().contains("300"));
        store("commod", {{"spmc", "多一种"}});
        analysis.query();
        QCOMPARE(analysis.rows().count(), 297); // The three goods with an amount are in stock.
        QVERIFY(analysis.window->subtitle().contains("只检查销售金额最高的300种商品"));
    }

    void theViewsAgreeOnABusyShop()
    {
        const Shop shop = {.goods = 30, .parties = 10, .documentsADay = 10};
        shop.open();
        gstr_right[rt_hide_cost] = "N";
        database().transaction([&] {
            for (int step = 0; step < 250; ++step)
                shop.work(step);
        });
        // These three changes try the link by name between sales and goods: a changed category,
        // goods without an entry, and goods with two entries, whose sales a plain join would count
        // twice.
        database().run("update commod set splb='新类' where spmc=?", {shop.goodsName(0)});
        database().run("delete from commod where spmc=?", {shop.goodsName(1)});
        store("commod", {{"spmc", shop.goodsName(2)}, {"splb", "重复"}});
        const Period period = {QDate(2023, 1, 3), QDate(2023, 1, 22)};

        Decimal quantity = 0, amount = 0, cost = 0;
        for (const QString lines : {"ware_sales_log", "ware_sales_reback_log"}) {
            // The end is the day after the period with "<", so the sales of 22 January count up to
            // midnight.
            for (const Record &line : database().rows("select * from " + lines + " where cac_name=? and rq>=? and rq<?",
                                                      {gs_cac_name, "2023-01-03", "2023-01-23"})) {
                quantity += line.number("xssl");
                amount += line.number("zkje");
                // The quantity alone carries the sign of a return, so the cost per piece is taken
                // without its own.
                cost += line.number("xssl") * line.number("xscb").abs();
            }
        }
        // Sums of zero would agree everywhere and prove nothing.
        QVERIFY(cost > 0);
        const Report analysis(Analysis), summary(Summary), days(Days);
        for (const Report &report : {analysis, summary}) {
            // The turnover views are left out, since their xssl is stock and doesn't add up to the
            // sales. A window with fewer than eight views gives those that it has.
            for (const QueryView &view : report.window->frame().views.mid(0, 8)) {
                report.query(view.mode, period);
                QCOMPARE(report.window->grid()->view().mode, view.mode);
                QCOMPARE(report.rows().sum("xssl").text(), quantity.text());
                QCOMPARE(report.rows().sum("xsje").text(), amount.text());
                if (report.window == analysis.window)
                    QCOMPARE(report.rows().sum("gro_pro").text(), (amount - cost).text());
            }
        }
        days.query({}, period);
        QCOMPARE(days.rows().sum("je_cha").text(), (amount - cost).text());
        // Each day must also agree with its own documents, not just the days with the period.
        for (int row = 0; row < days.rows().count(); ++row) {
            days.enterOn(row);
            const Report day("w_ware_sales_date_mx");
            QCOMPARE(day.rows().sum("je_sum"), days.rows().number(row, "je_sum"));
            QCOMPARE(day.rows().sum("ready_money"), days.rows().number(row, "je_income"));
        }
        Rows goods(columns("spmc splb xssl xsje xscb gro_pro gro_rate"));
        loadGoodsSales(goods, GoodsSales::WithStock, period);
        // The goods without an entry are still listed, and those with two entries have one row.
        QCOMPARE(goods.count(), 30);
        QVERIFY(!cells(goods, "splb").contains("重复"));
        for (int row = 0; row < goods.count(); ++row)
            QCOMPARE(goods.number(row, "xssl"), stockOnHand(goods.text(row, "spmc")));
    }
};

QTEST_MAIN(TestSalesReports)
#include "test_salesreports.moc"
