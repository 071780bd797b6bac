// uses: report
#include "books.h"
#include "books/cashsummary.h"
#include "books/journal.h"
#include "books/money.h"
#include "books/moneybooks.h"
#include "books/sales.h"
#include "cupshop.h"
#include "frames/reports/query.h"
#include "report/register.h"
#include "runtime/data/select.h"
#include "shop.h"
#include "test_person.h"

namespace {

// Both ends belong to the period. Spring reaches back to the opening figures of 28 February and on
// to the price adjustment of 1 April, which March leaves out.
const Period March = {QDate(2026, 3, 1), QDate(2026, 3, 31)};
const Period Spring = {QDate(2026, 2, 1), QDate(2026, 4, 30)};

// Gives a line for each row, with the named cells.
QStringList lines(const Records &rows, const QString &names)
{
    // Figures go through Decimal, so they read 1000 however the database wrote them. An empty cell
    // still takes its place and shows as two spaces in a row.
    QStringList result;
    for (const Record &row : rows) {
        QStringList cells;
        for (const Column &column : columns(names))
            cells << (column.kind == Kind::Number ? row.number(column.name).text() : row.text(column.name));
        result << cells.join(' ');
    }
    return result;
}

QStringList lines(const Grid *grid, const QString &names)
{
    Records rows;
    for (int row = 0; row < grid->rows().count(); ++row)
        rows << grid->rows().record(row);
    return lines(rows, names);
}

Decimal sumOf(const Records &rows, const QString &column)
{
    // No rows give 0, so a check that compares two sums also passes when both sides are empty.
    Decimal sum = 0;
    for (const Record &row : rows)
        sum += row.number(column);
    return sum;
}

Records selected(const QString &from, const QString &where, const Period &period)
{
    Select select(from);
    // The conditions can use :from, :to and :set. The set is bound here at each call, so a query
    // follows gs_cac_name as it stands at that moment.
    select.let(period.bounds());
    select.let({{"set", gs_cac_name}});
    select.where(where);
    return select.rows();
}

// Each repair is taken in on 1 March, picked up on the 3rd or 4th, and needs two cups, which cost 6.
void repairTwice()
{
    for (const int day : {3, 4}) {
        Record order = cashHeader(in2026(3, day, 15), "丁", 0);
        // rq_in lies before the date in the header. The tests expect the income and the cost of a
        // repair on the day it is picked up, and nothing on 1 March.
        order.setDefaults({{"rq_in", in2026(3, 1)}, {"djflag", PickedUp}, {"emp1", "小王"}, {"emp2", "小王"}});
        bookCups(RepairKind, order, 2, 10);
    }
}

void countCups(const QDateTime &moment, int missing)
{
    // A positive number is a loss and a negative one a find. The sign stays in tzsl although flag
    // names the direction as well.
    const Record line = {{"spmc", "杯子"},
                         {"mdmc", "仓库"},
                         {"flag", missing > 0 ? "减少库存" : "增加库存"},
                         {"tzsl", Decimal(missing)},
                         {"spjj", Decimal::parse("6.2")},
                         {"zk", Decimal(1)}};
    saveDocument(documentKind("库存损益"), cashHeader(moment, "", 0), {line}, Saving::New);
}

// A report window with a person before it.
struct Report {
    QueryWindow *window;

    // Opening a window that is already open gives that same window, so a second Report can look at
    // what a first one has opened. Report doesn't own the window; cleanup closes it.
    explicit Report(const QString &name) : window(static_cast<QueryWindow *>(openWindow(name))) {}
    Report(const QString &name, const Period &period) : Report(name) { query(period); }

    CriteriaBar *boxes() const { return window->findChild<CriteriaBar *>(); }
    void press(const char *button) const { window->findChild<QPushButton *>(button)->click(); }
    QString label(const char *name) const { return window->findChild<QLabel *>(name)->text(); }
    QStringList shown(const QString &names) const { return lines(window->grid(), names); }
    void query(const Period &period) const
    {
        boxes()->setPeriod(period);
        press("cb_6");
    }
    void enterOn(int row) const
    {
        window->grid()->go(row);
        QTest::keyClick(window->grid(), Qt::Key_Return);
    }
    void pickKind(const QString &kind) const
    {
        boxes()->setText("ddlb_1", kind);
        // Setting the text from code doesn't send activated, which Qt keeps for a choice made by
        // the user. The index is 0 whatever the kind, so the text has to decide.
        emit boxes()->choiceBox("ddlb_1")->activated(0);
    }
    QString hiddenColumns() const
    {
        QStringList names;
        for (const Column &column : window->grid()->rows().columns()) {
            if (column.hidden)
                names << column.name;
        }
        // Sorted, so that the expected names don't depend on the order of the columns.
        names.sort();
        return names.join(' ');
    }
};

} // namespace

// Checks the money reports against each other and against figures worked out by hand. Before each
// test init books the same small cup shop into two account sets, so the expected figures all start
// from one known state; a test then adds its own documents and reads the result, either from the
// query functions or through a Report that presses the window's buttons. The last test drops the
// hand-made figures and compares the reports with one another over a busy shop.
class TestMoneyBooks : public QObject
{
    Q_OBJECT

    int m_printed = 0;

private slots:
    void initTestCase()
    {
        registerReportWindows();
        // Stands in for the print preview: it counts the calls and returns no choice, so no window
        // opens and printing() can read m_printed.
        registerChooser("w_print_preview", [this](const Record &) { return ++m_printed, std::nullopt; });
    }
    void init()
    {
        openFreshSet();
        // The rights are global, and two of the tests set this one to Y.
        gstr_right[rt_hide_cost] = "N";
        bookCupShop();
        // Both sets hold equal figures, so a query that forgets the set shows double: opening
        // funds of 2000 instead of 1000. The name has to change before the second booking.
        gs_cac_name = "另一套"; // The same business in another account set must never be counted.
        createAccountSet("另一家");
        bookCupShop();
    }
    void cleanup() { closeWindowsAndBooks(); }

    void theDayBookTellsEachDay()
    {
        const Report book("w_report_day_query");
        // The window opens empty and waits for a period.
        QCOMPARE(book.shown("rq"), QStringList());
        book.query(Spring);
        // On 2 March sales of 360 with 260 owed bring in 100, and purchases of 600 with 200 owed
        // take 400, so the funds go from 1000 to 700. On 3 March the return gives back 15, 120
        // comes in and 30 of the 70 in expenses is paid, which makes 775. The price adjustment of
        // 1 April changes the debt and not the funds.
        QCOMPARE(book.shown("rq je_cha xsje xsje_ys income djsl je_cred jhje jhje_yf outlay outlay_yf je_debt je_day"),
                 QStringList({"2026-02-28 1000 0 0 0 0 50 0 0 0 0 0 0",
                              "2026-03-02 700 360 260 0 120 260 600 200 0 0 200 120",
                              "2026-03-03 775 -45 -30 120 -15 -150 0 0 70 40 40 -85",
                              "2026-04-01 775 0 0 0 0 0 0 0 0 0 -10 0"}));
        for (const Column &column : book.window->grid()->visibleColumns())
            QCOMPARE(column.summed, !QStringList({"rq", "je_qc", "je_cha"}).contains(column.name));

        book.query({QDate(2026, 3, 3), QDate(2026, 3, 3)}); // The funds of earlier days are carried in.
        // je_qc is the opening entry of 1000 and not the balance of the evening before, which was
        // 700. That balance shows in je_cha: 700 and the day's 75 make 775.
        QCOMPARE(book.shown("je_qc je_cha je_sumin je_sumout je_fy"), QStringList("1000 775 75 70 70"));
        // A period that ends before it begins gives no rows and no error.
        book.query({March.last, March.first});
        QCOMPARE(book.shown("rq"), QStringList());
    }

    void everyVoucherCountsInItsPlace_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("figures"); // A voucher bills 9, and 4 are paid.
        // Income counts in full when it is billed: 9 as income and profit, 5 of it still owed. The
        // funds grow by the 4 that were paid, from 775 to 779.
        for (const char *types : {"营业收入", "其他收入"})
            QTest::newRow(types) << types << "9 5 9 0 0 0 9 779";
        // These move money without earning any, so the 4 paid count and the billed 9 appears
        // nowhere.
        for (const char *types : {"收回欠款", "预收货款", "借入款项"})
            QTest::newRow(types) << types << "4 0 0 0 0 0 0 779";
        for (const char *types : {"营业费用", "其他费用"})
            QTest::newRow(types) << types << "0 0 0 9 5 9 -9 771";
        for (const char *types : {"支付欠款", "预付货款", "借出款项"})
            QTest::newRow(types) << types << "0 0 0 4 0 0 0 771";
    }
    void everyVoucherCountsInItsPlace()
    {
        QFETCH(QString, types);
        QFETCH(QString, figures);
        const QDate day(2026, 5, 5);
        bookVoucher(types, cashHeader(in2026(5, 5), "丙", 4), 9);
        QCOMPARE(lines(dayBook({day, day}), "income income_ys je_qtsr outlay outlay_yf je_fy je_day je_cha"),
                 QStringList(figures));
        // The summary takes the paid 4 for all ten types, also where the day book shows 9.
        QVERIFY(lines(cashSummary(day), "item money_this").contains(types + " 4"));
    }

    void theOpeningFundsCountFromTheirDay()
    {
        // The last moment of the old year still has to fall into December, both in the day book
        // and in the month book.
        bookVoucher("借入款项", cashHeader(QDate(2025, 12, 31).endOfDay(), "丙", 7));
        bookVoucher("借入款项", cashHeader(in2026(2, 27), "丙", 1));
        // Days before the opening entry start from 0 and not from 1000. The 7 and the 1 borrowed
        // then are kept, which gives 1008 on 28 February.
        QCOMPARE(lines(dayBook({QDate(2025, 1, 1), QDate(2026, 2, 28)}), "rq je_qc je_cha"),
                 QStringList({"2025-12-31 0 7", "2026-02-27 0 8", "2026-02-28 1000 1008"}));
        QCOMPARE(lines(monthBook(), "rq money_account money_sum"),
                 QStringList({"202512 0 7", "202602 7 1008", "202603 1008 783", "202604 783 783"}));

        database().run("delete from income_outlay where bh='期初现金'");
        // Without the opening entry March starts from 8 and loses 225, which leaves -217. The days
        // stay in the book.
        QCOMPARE(lines(dayBook(March), "je_qc je_cha").last(), "0 -217");
    }

    void theBooksSayWhatTheirProfitLeavesOut()
    {
        repairTwice();
        // The counts lie on the edges of the periods below: the first minute of March, late on the
        // 4th, and the first minute of April, which March must not take in.
        countCups(in2026(3, 1, 0), 9);
        countCups(in2026(3, 4, 23), -4);
        countCups(in2026(4, 1, 0), -7);
        QCOMPARE(lostStock(March).text(), "31"); // A missing cup costs 6.2.
        // Here 4 and 7 cups were found, 11 at 6.2. A find makes the figure negative.
        QCOMPARE(lostStock({QDate(2026, 3, 4), QDate(2026, 4, 1)}).text(), "-68.2");
        QCOMPARE(lostStock({QDate(2026, 3, 2), QDate(2026, 3, 3)}).text(), "0");
        // The month book shows the repair cups as a cost of 24 (2 repairs, 2 cups each, at 6) but
        // leaves them in the profit of 105. The day book takes them off: 120 - 27 - 12 is 81.
        QCOMPARE(lines(monthBook(), "rq xscb money_ml"), QStringList({"202602 0 0", "202603 24 105", "202604 0 0"}));

        const Report days("w_report_day_query", March);
        // On 3 March the return costs 15 of profit and the repair 12, which makes -27. The
        // repair's income of 20 and the expenses of 70 bring the day to -77.
        QCOMPARE(days.shown("rq djsl je_qtsr je_day"),
                 QStringList({"2026-03-02 120 0 120", "2026-03-03 -27 20 -77", "2026-03-04 -12 20 8"}));
        QVERIFY(days.label("sums").contains(Gap + "毛利 81.00"));
        const QString parts = "毛利已减去维修材料成本 ", lost = "当日盈亏未减去库存损益 31.00";
        QCOMPARE(days.label("t_heading"), parts + "24.00" + Gap + lost);
        QVERIFY(days.window->subtitle().endsWith(parts + "24.00" + Gap + lost)); // This is printed.
        days.query({QDate(2026, 3, 4), QDate(2026, 3, 4)});
        // A find turns the wording from 未减去 into 未加上, and the amount is shown without its sign: 4
        // cups at 6.2 are 24.80.
        QCOMPARE(days.label("t_heading"), parts + "12.00" + Gap + "当日盈亏未加上库存损益 24.80");
        days.query({QDate(2026, 3, 2), QDate(2026, 3, 2)});
        // With neither repairs nor counted stock on that day the heading stays empty.
        QCOMPARE(days.label("t_heading"), "");

        const Report months("w_report_month_query");
        const QString note = Gap + "销售毛利未减去维修材料成本 24.00";
        QVERIFY(months.label("sums").endsWith(note));
        // The note follows the chosen year: 2025 has no repairs, so there is nothing to tell.
        for (const auto &[year, isTold] : {std::pair("2025", false), std::pair("2026", true)}) {
            months.boxes()->setText("em_1", year);
            months.press("cb_6");
            QCOMPARE(months.label("sums").endsWith(note), isTold);
        }

        // The notes would give the costs away, so they have to vanish from the screen and from the
        // printed subtitle.
        gstr_right[rt_hide_cost] = "Y";
        days.query(March);
        QCOMPARE(days.window->subtitle(), March.text());
        months.press("cb_6");
        QVERIFY(!months.label("sums").contains("成本"));
    }

    void anUnlistedAccountHasARowWhileItHasAFigure()
    {
        const auto book = [](const char *types, const QDateTime &moment) {
            Record header = cashHeader(moment, "丙", 5);
            header.set("bank", "工行");
            bookVoucher(types, header);
        };
        book("借入款项", in2026(3, 9));
        book("支付欠款", in2026(4, 9));
        // The account is taken off the list after its vouchers are booked, so its row can come
        // only from the bookings themselves.
        database().run("delete from itemmc_list where itemmc='工行' and cac_name=?", {gs_cac_name});
        const auto accounts = [](int first, int last) {
            // The 28th exists in every month, and nothing is booked here after that day.
            const Period period = {QDate(2026, first, 1), QDate(2026, last, 28)};
            QStringList rows = lines(selected(accountBalances(), {}, period),
                                     "itemmc money_account money_income money_outlay money_sum");
            rows.sort();
            return rows.join(", ");
        };
        QCOMPARE(accounts(2, 2), "现金 1000 0 0 1000");
        // The account ends at 0 but has a row, because 5 came in and 5 went out. In May it has
        // neither a balance nor a movement, and the row is gone.
        QCOMPARE(accounts(3, 4), "工行 0 5 5 0, 现金 1000 220 445 775");
        QCOMPARE(accounts(4, 4), "工行 5 0 5 0, 现金 775 0 0 775");
        QCOMPARE(accounts(5, 5), "现金 775 0 0 775");
    }

    void aDayOpensIntoItsDocuments()
    {
        // The last moment of 2 March and the first of 3 March: the day's list must hold the first
        // voucher and not the second. The apostrophe shows whether a name reaches the query as a
        // value or breaks its text.
        bookVoucher("其他收入", cashHeader(QDate(2026, 3, 2).endOfDay(), "O'甲记", 1), 1);
        bookVoucher("其他收入", cashHeader(in2026(3, 3, 0), "丙", 2), 2);
        const Report book("w_report_day_query", Spring);
        book.enterOn(1);
        const Report day("w_report_day_query_mx");
        QCOMPARE(day.shown("types money_sum money_income money_outlay cred_money debt_money"),
                 QStringList({"进货 600 0 400 0 200", "销售 360 100 0 260 0", "其他收入 1 1 0 0 0"}));
        QVERIFY(day.label("t_heading").contains("2026-03-02"));
        QCOMPARE(day.window->focusWidget(), day.boxes()->choiceBox("ddlb_1"));

        // Part of a name is enough, so 甲 also finds O'甲记. An empty text brings all parties back.
        const std::pair<QString, QStringList> filters[] = {
            {"甲", {"甲", "O'甲记"}}, {"乙", {"乙"}}, {"'", {"O'甲记"}}, {"", {"乙", "甲", "O'甲记"}}};
        for (const auto &[text, parties] : filters) {
            day.boxes()->setText("ddlb_1", text);
            day.press("cb_3");
            QCOMPARE(day.shown("khmc"), parties);
        }

        // Row 3 is 1 April. The window of the day is still open and has to take the new day's
        // documents in place of the old ones.
        book.enterOn(3);
        QCOMPARE(day.shown("types money_sum debt_money"), QStringList("库存调价 0 -10"));
    }

    void theMonthBookShowsAllYearsUntilOneIsAsked()
    {
        bookVoucher("其他收入", cashHeader(QDate(2027, 1, 1).startOfDay(), "丙", 2), 3);
        const Report book("w_report_month_query");
        // The box already shows the current year, but the rows below come from all years: the
        // filter acts once it is asked for.
        QCOMPARE(book.boxes()->text("em_1"), QString::number(QDate::currentDate().year()));
        QCOMPARE(book.shown("rq money_account money_sum money_income money_cred money_outlay money_debt money_ml"),
                 QStringList({"202602 0 1000 0 50 0 0 0", "202603 1000 775 315 110 670 240 105",
                              "202604 775 775 0 0 0 -10 0", "202701 775 777 3 1 0 0 0"}));
        // The line of totals may add up what moved, but not balances, since each month's balance
        // already contains the one before.
        QVERIFY(!book.label("sums").contains("余额"));
        auto *year = book.window->findChild<EditBox *>("em_1");
        for (const QString typed : {"2024", "2026"}) { // A second click doesn't add to the year that stands there.
            QTest::mouseClick(year, Qt::LeftButton);
            QTest::mouseClick(year, Qt::LeftButton);
            QTest::keyClicks(year, typed);
            QCOMPARE(year->text(), typed);
            QTest::keyClick(year, Qt::Key_Return);
        }
        QCOMPARE(book.shown("rq"), QStringList({"202602", "202603", "202604"}));
    }

    void partiesHaveTheirTotalsAndDocuments()
    {
        const Report totals("w_report_in_ex_khmc", March);
        QCOMPARE(totals.shown("khmc flag je_sales je_stock money_income money_outlay cred_money debt_money money_cha"),
                 QStringList({"甲 客户 315 0 220 45 110 40 105", "乙 供货商 0 600 0 400 0 200 0"}));
        QCOMPARE(totals.label("st_1"), "提示：双击客户名称可查询明细");

        // Changes the boxes without running the query. If the documents followed the boxes, the 50
        // that 甲 owed on 28 February would appear among them.
        totals.boxes()->setPeriod(Spring); // The documents are those of the last run.
        totals.enterOn(0);
        QCOMPARE(totals.shown("types money_sum cred_money debt_money"),
                 QStringList({"销售 360 260 0", "销售退货 -45 -30 0", "收回欠款 120 -120 0", "营业费用 70 0 40"}));
        QCOMPARE(totals.label("st_1"), "提示：点击‘查询’按钮返回上一页");
        QVERIFY(totals.label("t_heading").contains("甲"));
        // On the page of documents this button goes back to the totals and now does use Spring:
        // 110 and the opening 50 make 160, and the price adjustment brings 乙 from 200 to 190.
        totals.press("cb_6");
        QCOMPARE(totals.shown("khmc cred_money debt_money"), QStringList({"甲 160 40", "乙 0 190"}));
    }

    void kindSortAndFindActOnTheTotals()
    {
        bookVoucher("其他收入", cashHeader(in2026(3, 9), "阿'宝", 2), 2);
        // A party that is no longer listed keeps its documents but has no kind, so its flag is
        // empty and sorts first.
        database().run("delete from clientml where khmc=?", {"阿'宝"});
        const Report totals("w_report_in_ex_khmc", March);
        // grid() changes with the page in front, so the totals are held here before the documents
        // cover them.
        const Grid *parties = totals.window->grid();
        totals.enterOn(0);
        QCOMPARE(totals.shown("money_sum"), QStringList("2"));

        totals.press("cb_3");
        QCOMPARE(lines(parties, "flag khmc"), QStringList({" 阿'宝", "供货商 乙", "客户 甲"}));
        {
            // Has to exist before cb_1 is pressed, because it is the one who types into the window
            // that the button opens.
            const Person person("w_query_khmc", [](QWidget &popup) {
                popup.findChild<QLineEdit *>()->setText("甲");
                press(Qt::Key_Return);
            });
            totals.press("cb_1");
        }
        QCOMPARE(parties->currentRow(), 2);
        totals.pickKind("供货商");
        QCOMPARE(lines(parties, "khmc"), QStringList("乙"));
        // The kind has narrowed the totals behind, while the documents stay in front.
        QCOMPARE(totals.shown("money_sum"), QStringList("2"));

        totals.query(Spring);
        // A new query keeps the kind that was picked, so 甲 stays away until 全部 is chosen.
        QCOMPARE(totals.shown("khmc debt_money"), QStringList("乙 190"));
        totals.pickKind("全部");
        QCOMPARE(totals.shown("khmc").size(), 3);
    }

    void theSummaryCountsMoneyThatMoved()
    {
        const QString all = "item money_this money_prev money_all";
        // Late on 30 April still counts as this month. The voucher of 1 May at midnight shows in
        // money_all only. The refund of 6 lowers what was paid for purchases, hence -6 among the
        // outlays.
        bookCups("库存退货", cashHeader(in2026(4, 30, 23), "乙", 6), 1, 6);
        bookVoucher("预收货款", cashHeader(in2026(5, 1, 0), "丙", 3));
        QCOMPARE(
            lines(cashSummary(QDate(2026, 4, 10)), all),
            QStringList({"销售 0 85 85", "营业收入 0 0 0", "其他收入 0 0 0", "收回欠款 0 120 120", "预收货款 0 0 3",
                         "借入款项 0 0 0", "收入合计 0 205 208", "进货 -6 400 394", "营业费用 0 30 30",
                         "其他费用 0 0 0", "支付欠款 0 0 0", "预付货款 0 0 0", "借出款项 0 0 0", "支出合计 -6 430 424",
                         "资金余额 781 775 784", "应收款增减 0 110 157", "应付款增减 -10 240 230"}));

        // The month before January lies in another year.
        bookVoucher("借出款项", cashHeader(QDate(2025, 12, 31).endOfDay(), "丙", 8));
        QVERIFY(lines(cashSummary(QDate(2026, 1, 31)), all).contains("借出款项 0 8 8"));
        const Report summary("w_account_sort");
        // Row 14 holds the funds: 784 less the 8 lent out. The rows already contain their own
        // totals, so the line below stays empty.
        QCOMPARE(summary.shown("item money_all").value(14), "资金余额 776");
        QCOMPARE(summary.label("sums"), "");
    }

    void costsAreHidden()
    {
        gstr_right[rt_hide_cost] = "Y";
        QCOMPARE(Report("w_report_day_query").hiddenColumns(), "djsl je_day je_sumout jhje jhje_yf xscb");
        QCOMPARE(Report("w_report_month_query").hiddenColumns(), "money_jhje money_ml money_outlay xscb");
        QCOMPARE(Report("w_account_sort").hiddenColumns(), "");
        const Report totals("w_report_in_ex_khmc", March);
        QCOMPARE(totals.hiddenColumns(), "je_stock money_cha");
        totals.enterOn(1);
        // The sum of the purchase is blank, hence the two spaces, but the 400 paid stays: it moves
        // the funds, which remain visible.
        QCOMPARE(totals.shown("types money_sum money_outlay"), QStringList("进货  400"));
        QVERIFY(!totals.label("sums").contains("600"));
    }

    void printing_data()
    {
        QTest::addColumn<QStringList>("buttons");
        QTest::addColumn<bool>("asks");
        // The row's name is also the name of the window that printing() opens.
        QTest::newRow("w_report_day_query") << QStringList{"cb_2", "cb_3"} << false;
        QTest::newRow("w_report_day_query_mx") << QStringList{"cb_1", "cb_2"} << false;
        QTest::newRow("w_report_in_ex_khmc") << QStringList{"cb_2"} << false;
        QTest::newRow("w_report_month_query") << QStringList{"cb_2", "cb_3"} << true;
        QTest::newRow("w_account_sort") << QStringList{"cb_2", "cb_3"} << true;
    }
    void printing()
    {
        QFETCH(QStringList, buttons);
        QFETCH(bool, asks);
        const Report report(QTest::currentDataTag());
        for (const QString &button : buttons) {
            // Each button is pressed twice, with Yes and then No. A window that asks prints once;
            // one that doesn't leaves the answers unused and prints twice.
            PreparedAnswers answers({Answer::Yes, Answer::No});
            m_printed = 0;
            report.press(qPrintable(button));
            report.press(qPrintable(button));
            QCOMPARE(m_printed, asks ? 1 : 2);
            QCOMPARE(answers.said(), QStringList(asks ? 2 : 0, "是否按当前选定的单据打印?"));
        }
    }

    void aFailedQueryShowsNoZeros()
    {
        const Report days("w_report_day_query", March);
        // Makes the queries that read this table fail. The window opened before still has its
        // rows, so a day can be opened from it.
        database().run("alter table report_debt rename to lost");
        const QString unread = "未能读出数据，请关闭后重新打开";
        {
            const PreparedAnswers answers;
            days.enterOn(0);
            QCOMPARE(Report("w_report_day_query_mx").window->grid()->placeholder(), unread);
            // The loop opens this window again, and openWindow would otherwise hand back the one
            // that still shows rows.
            delete days.window;
        }
        for (const QString name : {"w_report_day_query", "w_report_in_ex_khmc", "w_report_month_query",
                                   "w_account_sort", "w_report_cred_group"}) {
            PreparedAnswers answers;
            const Report report(name);
            // The month book has already read its data on opening, so filtering what couldn't be
            // read must not replace the message with an empty table.
            if (name == "w_report_month_query")
                report.press("cb_6"); // This button only filters.
            else if (!report.window->frame().showsAllAtOpen)
                report.query(March);
            QVERIFY2(answers.said().join(' ').contains("report_debt"), qPrintable(name));
            QCOMPARE(report.window->grid()->rows().count(), 0);
            QCOMPARE(report.window->grid()->placeholder(), unread);
        }
    }

    // The shop also amends and deletes documents.
    void allReportsAgreeOnABusyShop()
    {
        const Shop shop = {.goods = 12, .parties = 10, .warehouses = 2, .documentsADay = 5, .changes = 20};
        shop.open();
        Record funds = cashHeader(shop.moment(0), "建账金额", 5000);
        // This number marks the opening entry, the same one that another test deletes to take the
        // opening funds away.
        funds.set("bh", "期初现金");
        store("income_outlay", funds);
        database().transaction([&] {
            // The number of steps has to spread the work over exactly three months, which the size
            // check on monthBook expects.
            for (int step = 0; step < 450; ++step)
                shop.work(step);
        });

        const Records months = monthBook();
        QCOMPARE(months.size(), 3);
        for (const Record &month : months) {
            const QDate first = QDate::fromString(month.text("rq"), "yyyyMM");
            // The last day is the one before the next month's first, so the length of the month
            // doesn't matter.
            const Period period = {first, first.addMonths(1).addDays(-1)};
            const Records days = dayBook(period), parties = partyTotals(period);
            const Records documents = selected(documentsWithDebts(), OfThePeriod, period);
            const auto text = [&](const char *column) { return month.number(column).text(); };

            // Each line names one figure as the months, the days and the parties call it. nullptr
            // means that the parties have no such column.
            const char *const same[][3] = {
                {"money_xsje", "xsje", "je_sales"},      {"money_jhje", "jhje", "je_stock"},
                {"money_cred", "je_cred", "cred_money"}, {"money_debt", "je_debt", "debt_money"},
                {"money_qtsr", "je_qtsr", nullptr},      {"money_qtzc", "je_fy", nullptr}};
            for (const auto &[ofMonth, ofDay, ofParty] : same) {
                // Keeps a comparison from passing as 0 against 0. Figures without a column for the
                // parties may be zero.
                QVERIFY2(!month.number(ofMonth).isZero() || !ofParty, ofMonth);
                QCOMPARE(sumOf(days, ofDay).text(), text(ofMonth));
                if (ofParty)
                    QCOMPARE(sumOf(parties, ofParty).text(), text(ofMonth));
            }
            for (const char *column : {"money_income", "money_outlay", "cred_money", "debt_money"})
                QCOMPARE(sumOf(documents, column).text(), sumOf(parties, column).text());

            Decimal profit = 0; // A returned line stores both its quantity and its cost negated.
            for (const char *sold : {"ware_sales_log", "ware_sales_reback_log"}) {
                for (const Record &line : selected(sold, OfThePeriod, period))
                    profit += line.number("zkje") - line.number("xssl") * line.number("xscb").abs();
            }
            QCOMPARE(profit.text(), text("money_ml"));
            QCOMPARE(sumOf(selected(salesBy({"spmc"}), {}, period), "gro_pro").text(), text("money_ml"));
            QCOMPARE(sumOf(parties, "money_cha").text(), text("money_ml"));

            Decimal parts = 0;
            // A repair counts in the month it was picked up, so the period is held against rq_out.
            // The day after the last one is excluded by the strict comparison.
            for (const Record &order :
                 selected("repair_title", "cac_name=:set and rq_out>=:from and rq_out<:to", period)) {
                for (const Record &part : database().rows("select * from repair_mx where djbh=?", {order.text("djbh")}))
                    parts += part.number("sl") * part.number("xscb");
            }
            // Without a single repair part the next comparison would say nothing about the
            // difference between the two profits.
            QVERIFY(parts > 0);
            // The days have already taken the repair parts off their profit and the months have
            // not, as 81 + 24 = 105 in the cup shop.
            QCOMPARE((sumOf(days, "djsl") + parts).text(), text("money_ml"));

            QCOMPARE(days.last().number("je_cha").text(), text("money_sum"));
            QCOMPARE(cashSummary(first)[14].number("money_this").text(), text("money_sum"));
            QCOMPARE(sumOf(selected(accountBalances(), {}, period), "money_sum").text(), text("money_sum"));

            // A price adjustment changes the payables and nothing else.
            const Decimal repriced =
                sumOf(selected("report_debt", OfThePeriod + " and types='库存调价'", period), "ready_money");
            // What was billed less what became owed is the money that moved. In the cup shop's
            // April the debt falls by 10 through repricing alone; left in, that would look like 10
            // paid out.
            const Decimal moved = (month.number("money_income") - month.number("money_cred")) -
                                  (month.number("money_outlay") - (month.number("money_debt") - repriced));
            // In its first month money_account is still 0, as the opening entry is booked within
            // that month, so the 5000 is put in here. The addresses can be compared because the
            // loop refers to the rows of months themselves.
            const Decimal before = &month == &months.first() ? Decimal(5000) : month.number("money_account");
            QCOMPARE((before + moved).text(), text("money_sum"));
        }
    }
};

QTEST_MAIN(TestMoneyBooks)
#include "test_moneybooks.moc"
