// uses: docbench opsbench report xls

// The receivables, the payables and the ledger of all money documents.

#include "books.h"
#include "books/costing.h"
#include "books/debts.h"
#include "books/money.h"
#include "books/repairs.h"
#include "cupshop.h"
#include "docbench/register.h"
#include "exported.h"
#include "frames/paper/printing.h"
#include "frames/reports/documentlist.h"
#include "opsbench/register.h"
#include "report/register.h"
#include "runtime/controls/saving.h"
#include "shop.h"
#include "test_person.h"
#include "xls/register.h"

namespace {

// Drives the receivables, the payables and the money ledger as a user would, on the documents that
// bookCupShop books. A test opens a window through Report, sets its boxes, presses buttons by
// object name and compares the grid, which cells writes out as text, with figures that follow from
// the bookings. Questions and messages pass through PreparedAnswers, and printing ends as an entry
// in m_printed. init books everything anew before each test, because tests add, delete and even
// rename what they find.
const Period March = {QDate(2026, 3, 1), QDate(2026, 3, 31)};
const Period Spring = {QDate(2026, 2, 1), QDate(2026, 4, 30)};
// The date in front of a number decides which period finds the document. Repricing is of 1 April,
// so March leaves it out and Spring takes it in.
const QString Purchase = "20260302-0009", Sale = "20260302-0010", Return = "20260303-0009";
const QString Collection = "20260303-0010", Expense = "20260303-0011", Repricing = "20260401-0010";

// Writes the rows as "甲 160, 乙 190". An empty cell is a "_".
QString cells(const Rows &rows, const QString &names)
{
    // Each row adds at least one cell, and an empty cell adds "_", so the result "" proves that
    // there are no rows at all.
    QStringList lines;
    for (int row = 0; row < rows.count(); ++row) {
        QStringList line;
        for (const QString &name : names.split(' ')) {
            const bool isNumber = rows.columns()[rows.column(name)].kind == Kind::Number;
            const QString text = isNumber ? rows.number(row, name).text() : rows.text(row, name);
            line << (text.isEmpty() ? "_" : text);
        }
        lines << line.join(' ');
    }
    return lines.join(", ");
}

// A handle on one open window. It holds a plain pointer and closes nothing, so the window outlives
// a temporary Report. Opened without a parameter it also reaches a ledger that is already there,
// which is how a test gets at the window that enter has just opened.
struct Report {
    QueryWindow *window;

    // The cast is unchecked, so the name must belong to a window derived from QueryWindow.
    explicit Report(const QString &name, const QString &parameter = {})
        : window(static_cast<QueryWindow *>(openWindow(name, parameter)))
    {
    }
    void press(const char *button) const { window->findChild<QPushButton *>(button)->click(); }
    CriteriaBar &boxes() const { return *window->findChild<CriteriaBar *>(); }
    // The boxes are filled before the button reads them. An omitted box empties ddlb_1, so an
    // employee chosen in an earlier run does not narrow this one.
    void run(const char *button, const Period &period, const QString &box = {}) const
    {
        boxes().setPeriod(period);
        boxes().setText("ddlb_1", box);
        press(button);
    }
    QString shows(const QString &names) const { return cells(window->grid()->rows(), names); }
    QString label(const char *name) const { return window->findChild<QLabel *>(name)->text(); }
    // Holds the lines of the document in the current row, so goTo changes its content.
    Grid *pane() const { return window->findChild<Grid *>("dw_2"); }
    void goTo(const QString &text, const QString &column = "bh") const
    {
        // A negative row means that no cell equals the text. QVERIFY2 then fails the test but
        // returns only from goTo, so the caller's next steps still run.
        const int row = window->grid()->rows().find({{column, Condition::Equals, text}});
        QVERIFY2(row >= 0, qPrintable(text));
        window->grid()->go(row);
    }
    // Return opens what the row stands for: a ledger from a list of balances, a document from a
    // ledger.
    void enter(const QString &text, const QString &column = "bh") const
    {
        goTo(text, column);
        QTest::keyClick(window->grid(), Qt::Key_Return);
    }
};

Record headerOf(const QString &employee, const QDateTime &moment, const QString &party, Decimal paid)
{
    Record header = cashHeader(moment, party, paid);
    header.set("empname", employee);
    return header;
}

QStringList visibleNames(const Grid *grid)
{
    QStringList names;
    for (const Column &column : grid->visibleColumns())
        names << column.name;
    return names;
}

} // namespace

// m_printed is the state that the tests share. The choosers set up in initTestCase append to it
// and init empties it. Within a test it keeps growing, so a later comparison lists the earlier
// prints too.
class DebtsTest : public QObject
{
    Q_OBJECT

    QStringList m_printed;

private slots:
    void initTestCase()
    {
        registerReportWindows();
        registerXlsWindows();
        registerDocbenchWindows();
        registerOpsbenchWindows();
        // Both choosers take the place of a window at the point of printing. They note what was to
        // be printed and return no choice.
        registerChooser("w_print_preview", [this](const Record &arguments) {
            m_printed << arguments.value("pages").value<Printable>().title;
            return std::nullopt;
        });
        registerChooser("w_printchoose", [this](const Record &arguments) {
            m_printed << arguments.text("types") + ' ' + arguments.text("bh");
            return std::nullopt;
        });
    }
    void init()
    {
        // gs_cac_name selects the set that is booked into and read. It changes before the second
        // set is made and must be back at 甲 before the test starts. That 甲 is a set, not the party
        // of the same name.
        openFreshSet();
        bookCupShop();
        gs_cac_name = "别家"; // Another set has the same parties and numbers, and none of it may show.
        createAccountSet("别家公司");
        bookCupShop();
        gs_cac_name = "甲";
        m_printed.clear();
    }
    void cleanup() { closeWindowsAndBooks(); }

    // Opening either list already asks about the offset. 甲 owes 160 and is owed 40, so the offset
    // gives 120 on one side and -120 on the other, while 乙 stays at 190.
    void balancesAreOffsetOnRequest()
    {
        PreparedAnswers answers;
        const Report clients("w_report_cred_group"), suppliers("w_report_debt_group");
        QCOMPARE(answers.said(), (QStringList{"是否与应付款账目相冲抵?", "是否与应收款账目相冲抵?"}));
        QCOMPARE(clients.shows("khmc ready_money"), "甲 160");
        QCOMPARE(suppliers.shows("khmc ready_money"), "甲 40, 乙 190");
        suppliers.press("cb_1");
        QCOMPARE(suppliers.shows("khmc"), "乙, 甲");

        // March leaves out the opening 50 of 28 February: 160 - 50 = 110.
        clients.run("cb_3", March);
        QCOMPARE(clients.shows("khmc ready_money"), "甲 110");
        // Two answers are for the offset of the two lists, the third is for the question before
        // printing.
        answers.next({Answer::Yes, Answer::Yes, Answer::Yes});
        clients.run("cb_3", Spring);
        QCOMPARE(exported(clients.window, "cb_2").rows.mid(1),
                 (QStringList{"2026-02-01 至 2026-04-30　　截至 2026-04-30 的欠款余额　　已与应付款冲抵",
                              "客户|应收款金额", "甲|#120", "合计|#120"}));
        suppliers.run("cb_3", Spring);
        QCOMPARE(suppliers.shows("khmc ready_money"), "甲 -120, 乙 190");
        suppliers.press("cb_2");
        QCOMPARE(m_printed, QStringList("应付款一览表"));

        // said hands out the messages so far and forgets them, so the count below starts from
        // zero.
        answers.said();
        clients.run("cb_3", {March.last, March.first});
        QCOMPARE(clients.shows("khmc"), "");
        QCOMPARE(answers.said().size(), 1);
    }

    // 甲 has owed us 50 since 28 February, and we have owed nobody anything before March.
    void aQueriedBalanceListSaysWhetherItShowsBalances()
    {
        PreparedAnswers answers;
        const QString change = "金额为本期增减，不是欠款余额", balance = "截至 2026-03-31 的欠款余额";
        // A list shows balances only if nothing is left out. March misses the 50 of 28 February,
        // and one employee's documents are a part of the whole. For the payables March is enough,
        // until the offset brings in the receivables with their earlier 50.
        const struct {
            QString name;
            Period period;
            QString employee;
            Answer offset;
            QString note;
        } cases[] = {{"w_report_cred_group", March, "", Answer::No, change},
                     {"w_report_cred_group", {QDate(2026, 2, 28), March.last}, "", Answer::Yes, balance},
                     {"w_report_cred_group", {QDate(2026, 2, 28), March.last}, "小王", Answer::No, change},
                     {"w_report_debt_group", March, "", Answer::No, balance},
                     {"w_report_debt_group", March, "", Answer::Yes, change}};
        for (const auto &[name, period, employee, offset, note] : cases) {
            const Report list(name);
            QCOMPARE(list.label("t_heading"), "全部日期");
            // Prepared only after the window has opened, because opening asks the same question
            // and would use up the answer.
            answers.next({offset});
            list.run("cb_3", period, employee);
            QVERIFY2(list.label("t_heading").startsWith(period.text() + Gap), qPrintable(list.label("t_heading")));
            // Either note contains 额, so this proves that exactly one of them is in the heading
            // and that it is the right one.
            QCOMPARE(list.label("t_heading").split(Gap).filter("额"), QStringList(note));
            QVERIFY(list.window->subtitle().contains(note)); // Paper and workbook get this line.
            list.window->close();
        }
    }

    // Without the offset 丙 has 30, and the other party has 7 - 7 = 0 and is hidden. With it 丙 has
    // 30 - 30 = 0 and is hidden, while the other party has 0 - 4 = -4 and appears. Zeros may
    // therefore be dropped only after the offset.
    void zerosAreHiddenAfterTheOffsetAndTheEmployeeNarrowsBothSides()
    {
        bookVoucher("借出款项", headerOf("小王", in2026(3, 5, 1), "丙", 30));
        bookVoucher("借入款项", headerOf("小王", in2026(3, 5, 2), "丙", 30));
        bookVoucher("借出款项", headerOf("小王", in2026(3, 5, 3), "O'Neil", 7));
        bookVoucher("收回欠款", headerOf("小王", in2026(3, 5, 4), "O'Neil", 7));
        bookVoucher("借入款项", headerOf("小王", in2026(3, 5, 5), "O'Neil", 4));
        // Neither this amount nor the 1000 of 1 April may enter the -4: one belongs to another
        // employee, the other lies outside March.
        bookVoucher("借入款项", headerOf("小李", in2026(3, 5, 6), "O'Neil", 100));
        bookVoucher("借入款项", headerOf("小王", in2026(4, 1, 0), "O'Neil", 1000));
        PreparedAnswers answers;
        const Report clients("w_report_cred_group");
        clients.run("cb_3", March, "小王");
        QCOMPARE(clients.shows("khmc ready_money"), "丙 30");
        answers.next({Answer::Yes});
        clients.run("cb_3", March, "小王");
        QCOMPARE(clients.shows("khmc ready_money"), "O'Neil -4");

        // An apostrophe would end a string literal in SQL, so this party also checks that names
        // reach the queries whole.
        clients.enter("O'Neil", "khmc");
        const Report ledger("w_report_cred");
        QCOMPARE(ledger.shows("ready_money"), "7, -7");
        ledger.run("cb_3", March, "小李");
        QCOMPARE(ledger.shows("ready_money"), "");
    }

    // The list is narrowed to March, yet the ledger opened from it has all dates, so the 50 of
    // February comes first. cb_1 then turns the ledger into a statement within the same window.
    void aLedgerOpensWithAllRowsAndLeadsToTheStatement()
    {
        PreparedAnswers answers;
        const Report clients("w_report_cred_group");
        clients.run("cb_3", March, AdministratorName);
        clients.enter("甲", "khmc");
        const Report ledger("w_report_cred");
        QCOMPARE(ledger.shows("types ready_money"), "期初应收款 50, 销售 260, 销售退货 -30, 收回欠款 -120");
        ledger.goTo(Collection);
        QCOMPARE(ledger.pane()->rows().count(), 0);
        ledger.goTo(Sale);
        QCOMPARE(cells(ledger.pane()->rows(), "xssl spsj zkje"), "40 10 360");
        QCOMPARE(exported(ledger.window, "cb_2").rows.last(), "合计|||#160");
        ledger.run("cb_3", March);
        QCOMPARE(ledger.shows("ready_money"), "260, -30, -120");
        QVERIFY(ledger.label("st_4").contains("生成对账单报表前"));

        // The statement starts from the 50 owed before March and keeps a running balance in
        // money_sum: 50 + 360 - 100 = 310, then 310 - 45 + 15 = 280, then 280 - 120 = 160. The
        // collection has no goods, so those cells stay empty.
        ledger.press("cb_1");
        QCOMPARE(ledger.shows("xssl spsj xsje compute_2 ready_money money_sum"),
                 "40 10 360 360 100 310, -5 9 -45 -45 -15 280, _ _ _ _ 120 160");
        QVERIFY(ledger.pane()->isHidden());
        const QStringList sheet = exported(ledger.window, "cb_2").rows;
        QCOMPARE(sheet.mid(0, 2), (QStringList{"客户对账单", "单位名称：甲　　2026-03-01 至 2026-03-31　　"
                                                             "上期结余：50.00　　期末余额：160.00"}));
        // Goods come to 360 - 45 = 315 and payments to 100 - 15 + 120 = 205, which agrees with the
        // heading: 50 + 315 - 205 = 160.
        QVERIFY2(sheet.last().endsWith("#315|#315|#205"), qPrintable(sheet.last()));
        ledger.press("cb_6");
        QVERIFY(!liveWindow("w_ware_sales_modify"));

        // This person answers the search dialog and must be ready before cb_4 opens it. Finding
        // the return leads from the statement back to the ledger and its pane.
        const Person finder("w_query_khmc", [](QWidget &) { type(Return + '\r'); });
        ledger.press("cb_4");
        QVERIFY(!ledger.pane()->isHidden());
        QCOMPARE(cells(ledger.pane()->rows(), "xssl"), "-5");
    }

    void aStatementListsEveryLineAndEveryOpening()
    {
        // The quantity times the price of 2 gives the amount, so the sale below has lines of 6 and
        // 8 and is fully paid with 14.
        const auto line = [](int quantity) {
            return Record{{"spmc", "碗"}, {"spbh", "--"}, {"splb", "--"},    {"ggxh", "--"},
                          {"spys", "--"}, {"ggdw", "个"}, {"mdmc", "仓库"},  {"zk", 1},
                          {"xscb", 1},    {"spsj", 2},    {"xssl", quantity}};
        };
        saveDocument(documentKind("销售"), headerOf("小王", in2026(3, 9), "丙", 14), {line(3), line(4)}, Saving::New);
        bookVoucher("借出款项", headerOf("小王", in2026(2, 9), "丙", 5));
        // Both opening rows carry the same bh, yet each must count. With the 5 booked above the
        // opening is 20 - 1 + 5 = 24.
        for (const int amount : {20, -1}) {
            store("report_cred", {{"rq", in2026(2, 1)},
                                  {"bh", "期初应收款"},
                                  {"types", "期初应收款"},
                                  {"khmc", "丙"},
                                  {"ready_money", amount}});
        }
        const Report ledger("w_report_cred", "丙");
        // The total and the payment stand only at the last line of a sale, or two lines would
        // count them twice. The opening rows name no employee, so this statement starts from 5
        // alone: 5 + 14 - 14 = 5.
        ledger.run("cb_1", March, "小王");
        QCOMPARE(ledger.shows("xsje compute_2 ready_money money_sum"), "6 _ _ _, 8 14 14 5");
        QVERIFY(ledger.label("t_heading").contains("经办人：小王"));
        QCOMPARE(statementOf("丙", {"report_cred", March}).opening.text(), "24");
        QCOMPARE(statementOf("丙", {"report_cred", Spring}).closing.text(), "24");
        ledger.run("cb_1", {March.last, March.first});
        QCOMPARE(ledger.shows("bh"), "");
    }

    // A repricing stands in the supplier's ledger as 10 pieces at -1, which lowers the debt from
    // 200 to 190.
    void aSuppliersLedgerShowsRepricingsAndHidesCosts()
    {
        PreparedAnswers answers({Answer::Yes, Answer::Yes});
        const Report ledger("w_report_debt", "乙");
        QCOMPARE(cells(ledger.pane()->rows(), "jhsl spjj jhje"), "100 6 600");
        ledger.goTo(Repricing);
        QCOMPARE(cells(ledger.pane()->rows(), "jhsl spjj jhje"), "10 -1 -10");
        ledger.press("cb_2");
        ledger.run("cb_1", Spring);
        QCOMPARE(ledger.shows("xssl spsj xsje compute_2 ready_money money_sum"),
                 "100 6 600 600 400 200, 10 -1 -10 -10 0 190");
        ledger.press("cb_2");
        QVERIFY(!ledger.label("sums").contains("110")); // Only 100 cups were bought.
        QCOMPARE(m_printed, (QStringList{"应付款明细", "供货商对账单"}));

        // Puts the columns of the document pane before those of the statement grid, which is also
        // the order of the names expected below.
        const auto shown = [](const Report &report) {
            return visibleNames(report.pane()) + visibleNames(report.window->grid("dw_3"));
        };
        QStringList costs = shown(ledger);
        // Here "Y" is the restriction and hides the costs, whereas for other rights "N" takes
        // something away. The columns in costs were noted before this line, so those left over
        // after the loop are the hidden ones.
        gstr_right[rt_hide_cost] = "Y";
        for (const QString &name : shown(Report("w_report_debt", "甲")))
            costs.removeOne(name);
        QCOMPARE(costs.join(' '), "spjj jhje spsj xsje compute_2");
    }

    // May lies after all bookings, so there are no lines. 乙 has a balance of 190 and gets a
    // printed statement. The unknown party has neither lines nor a balance, and m_printed still
    // holds one entry after the second round.
    void aStatementWithoutLinesStillTellsTheBalance()
    {
        const Period may = {QDate(2026, 5, 1), QDate(2026, 5, 31)};
        PreparedAnswers answers({Answer::Yes, Answer::Yes});
        for (const char *party : {"乙", "无此人"}) {
            const Report ledger("w_report_debt", party);
            ledger.run("cb_3", may);
            ledger.press("cb_1");
            ledger.press("cb_2");
            QCOMPARE(m_printed, QStringList("供货商对账单"));
        }
        const Report ledger("w_report_cred", "甲");
        ledger.run("cb_1", may);
        QVERIFY(exported(ledger.window, "cb_2").rows.value(1).endsWith("上期结余：160.00　　期末余额：160.00"));
    }

    // Each row takes away one right and gives the message to expect. The rows without a message
    // prove that an unrelated right is not asked for: a sale does without rt_purchase, a
    // collection without rt_cash_out and a repricing without rt_doc_modify.
    void reopeningNeedsItsRights_data()
    {
        QTest::addColumn<QString>("list");
        QTest::addColumn<QString>("party");
        QTest::addColumn<QString>("types");
        QTest::addColumn<int>("missing");
        QTest::addColumn<QString>("said"); // The document opens if nothing is said.
        const auto row = [](const char *list, const char *party, const char *types, Right missing, QString said) {
            QTest::addRow("%s %s %d", list, types, missing) << list << party << types << int(missing) << said;
        };
        row("w_report_cred", "甲", "销售", rt_purchase, "");
        row("w_report_cred", "甲", "销售", rt_doc_modify, ModifyRefusal);
        row("w_report_cred", "甲", "销售退货", rt_sales_return, "您没有顾客退货操作权限!");
        row("w_report_cred", "甲", "收回欠款", rt_doc_modify, ModifyRefusal);
        row("w_report_cred", "甲", "期初应收款", rt_doc_modify,
            "修改期初应收款请选择菜单 ‘系统设置’ — ‘期初建账’ — ‘期初应收款’");
        row("w_report_debt", "丙", "期初应付款", rt_doc_modify,
            "修改期初应付款请选择菜单 ‘系统设置’ — ‘期初建账’ —‘期初应付款’");
        row("w_report_debt", "甲", "营业费用", rt_cash_out, "您没有现金支出操作权限!");
        row("w_report_debt", "乙", "库存调价", rt_doc_modify, "");
        row("w_report_debt", "乙", "库存调价", rt_price_adjust, "您没有库存调价操作权限!");
        row("w_report_in_ex", "", "收回欠款", rt_cash_out, "");
        row("w_report_in_ex", "", "收回欠款", rt_doc_modify, ModifyRefusal);
        row("w_report_in_ex", "", "进货", rt_purchase, "您没有采购进货操作权限!");
    }
    void reopeningNeedsItsRights()
    {
        QFETCH(QString, list);
        QFETCH(QString, party);
        QFETCH(QString, types);
        QFETCH(int, missing);
        QFETCH(QString, said);
        // Nothing was owed to anybody before March, so the case of 期初应付款 needs this row. Its date
        // and that of the repricing lie outside March, hence the query for Spring.
        Record opening = cashHeader(in2026(2, 28), "丙", 9);
        opening.set("bh", "期初应付款");
        opening.set("types", "期初应付款");
        store("report_debt", opening);
        gstr_right[missing] = "N";
        PreparedAnswers answers;
        const Report report(list, party);
        report.boxes().setPeriod(Spring);
        // Called directly, because the lists start their search from different buttons. The money
        // ledger opens empty and would have no row to enter without it.
        report.window->query();
        report.enter(types, "types");
        QCOMPARE(answers.said().join('\n'), said);
        if (said.isEmpty()) {
            const Window *editor = liveWindow(documentKind(types).amendWindow);
            const Grid *grid = report.window->grid();
            QVERIFY(editor);
            QCOMPARE(editor->parameter(), grid->rows().text(grid->currentRow(), "bh"));
        } else {
            // A refusal must leave the editors of the other kinds closed as well.
            for (const DocumentKind &kind : documentKinds())
                QVERIFY(!liveWindow(kind.amendWindow));
        }
    }

    void everyDocumentOfALedgerOpensWithItsLines()
    {
        // The cases below need this kind too. Its 3 pieces go back to the supplier, so the editor
        // shows them as -3.
        bookCups("库存退货", cashHeader(in2026(4, 2), "乙", 0), 3, 5);
        PreparedAnswers answers;
        const struct {
            const char *list, *party, *types, *figure, *expected;
        } cases[] = {{"w_report_cred", "甲", "销售", "xssl", "40"},
                     {"w_report_cred", "甲", "销售退货", "xssl", "-5"},
                     {"w_report_debt", "乙", "进货", "jhsl", "100"},
                     {"w_report_debt", "乙", "库存退货", "jhsl", "-3"},
                     {"w_report_debt", "乙", "库存调价", "spjj2", "5"}};
        // The repricing is checked by its new price, 6 - 1 = 5.
        for (const auto &[list, party, types, figure, expected] : cases) {
            Report(list, party).enter(types, "types");
            Window *editor = liveWindow(documentKind(types).amendWindow);
            QVERIFY2(editor, types);
            QCOMPARE(cells(editor->findChild<Grid *>()->rows(), figure), expected);
            // A document that was only looked at closes at once, and the empty said below proves
            // that no question came up.
            QVERIFY(editor->close());
        }
        QCOMPARE(answers.said(), QStringList());
    }

    void theMoneyLedgerHasFourModes()
    {
        // Booked late on the last day, so it is found only if the period reaches to the end of 31
        // March.
        bookVoucher("预收货款", cashHeader(in2026(3, 31, 23), "丙", 8));
        const Report ledger("w_report_in_ex");
        QCOMPARE(ledger.shows("bh"), "");
        // run would also empty ddlb_1, which holds the mode in this window.
        ledger.boxes().setPeriod(March);
        ledger.press("cb_1");
        QCOMPARE(
            ledger.shows("types money_sum money_income money_outlay"),
            "进货 600 0 400, 销售 360 100 0, 销售退货 -45 0 15, 收回欠款 120 120 0, 营业费用 70 0 30, 预收货款 8 8 0");

        // Income and outlay are added up separately: 甲 has 100 + 120 = 220 coming in and 15 + 30 =
        // 45 going out.
        ledger.run("cb_1", March, "按客户名称显示");
        QCOMPARE(ledger.shows("khmc money_income money_outlay"), "丙 8 0, 甲 220 45, 乙 0 400");
        // The boxes now hold 1 March alone, but no query has used them. Entering 乙 still finds the
        // purchase of 2 March, so the details keep the period of the shown list.
        ledger.boxes().setPeriod({March.first, March.first});
        ledger.enter("乙", "khmc");
        QCOMPARE(ledger.shows("bh"), Purchase);

        ChoiceBox *kinds = ledger.boxes().choiceBox("ddlb_2");
        ledger.boxes().setText("ddlb_1", "按收入项目显示");
        QCOMPARE(kinds->choices(), moneyKinds(true));
        // A kind chosen before a list of this mode has been queried leaves the old rows alone.
        QTest::keyClick(kinds, Qt::Key_End);
        QCOMPARE(ledger.shows("bh"), Purchase);
        ledger.run("cb_1", March, "按收入项目显示");
        QCOMPARE(ledger.shows("compute_2"), "100, 120, 8");
        // Home comes first so that End changes the choice even if the box already stands at its
        // last kind. The change filters the list without the button.
        QTest::keyClick(kinds, Qt::Key_Home);
        QTest::keyClick(kinds, Qt::Key_End);
        QCOMPARE(ledger.shows("types"), "预收货款");
        ledger.run("cb_1", March, "按费用项目显示");
        QCOMPARE(ledger.shows("compute_3"), "400, 15, 30");
        QCOMPARE(ledger.label("st_2"), "提示：双击客户名称显示单据明细");
        ledger.boxes().setText("ddlb_1", "按单据日期显示");
        QCOMPARE(kinds->count(), 0);
    }

    void theMoneyLedgerDeletes()
    {
        // The refusals in the loop use up neither answer, so both are left for the two deletions
        // further down.
        PreparedAnswers answers({Answer::Yes, Answer::Yes});
        gstr_right[rt_doc_modify] = "N";
        const Report ledger("w_report_in_ex");
        ledger.run("cb_1", March, "按单据日期显示");
        for (const QString &document : {Sale, Collection}) {
            ledger.goTo(document);
            ledger.press("cb_3");
            QCOMPARE(answers.said(), QStringList(ModifyRefusal));
        }
        gstr_right = fullRights();

        // The list by date is read again, for the dates that the boxes hold by now.
        ledger.boxes().setPeriod({QDate(2026, 3, 3), March.last});
        // A mode that was chosen but not queried must not affect the rows read after the deletion:
        // they remain documents. The new dates do count, so those of 2 March disappear.
        ledger.boxes().setText("ddlb_1", "按客户名称显示");
        ledger.goTo(Collection);
        ledger.press("cb_3");
        QCOMPARE(answers.said(), QStringList("您确定要删除单据 " + Collection + " ？"));
        QCOMPARE(ledger.shows("bh"), Return + ", " + Expense);
        // Without the collection its 120 are owed again: 160 + 120 = 280. Without the return,
        // deleted below, its 30 are too, which gives 310.
        QCOMPARE(partyBalance("report_cred", "甲").text(), "280");

        ledger.run("cb_1", March, "按客户名称显示");
        // The row of a whole party is no document, so nothing is asked and nothing deleted.
        ledger.press("cb_3");
        QCOMPARE(answers.said(), QStringList());
        ledger.enter("甲", "khmc");
        ledger.goTo(Return);
        ledger.press("cb_3");
        QCOMPARE(ledger.shows("bh"), Sale + ", " + Expense);
        QCOMPARE(partyBalance("report_cred", "甲").text(), "310");
    }

    void theMoneyLedgerLeavesASettledRepairAlone()
    {
        Record order = cashHeader(in2026(3, 9), "甲", 0);
        order.setDefaults({{"rq_in", in2026(3, 9)}, {"djflag", PickedUp}, {"spmc", "收音机"}});
        order.setDefaults({{"emp1", "小李"}, {"emp2", "小王"}});
        saveRepair(order, {}, {{{"spmc", "检测"}, {"je", 20}}}, Saving::New);
        PreparedAnswers answers({Answer::Yes});
        const Report ledger("w_report_in_ex");
        // The period starts after the cup shop's documents of March, so the receipt is the only
        // row and needs no goTo.
        ledger.run("cb_1", {QDate(2026, 3, 9), March.last}, "按单据日期显示");
        ledger.press("cb_6");
        ledger.press("cb_3");
        // This list holds the text twice, once for cb_6 and once for cb_3. The refusal comes in
        // place of the question, so the prepared Yes deletes nothing.
        QCOMPARE(answers.said(), QStringList(2, "这是维修单 20260309-0010 的结算收款，请在取机单据中撤销取机。"));
        QVERIFY(!liveWindow("w_kestrin_income"));
        ledger.press("cb_1");
        QCOMPARE(ledger.shows("types khmc money_income"), "营业收入 维修单20260309-0010 20");
    }

    // cb_2 prints the shown list and cb_4 a single sale. The row of a party and the return lead to
    // no print, and one of the two presses on the sale meets the prepared No.
    void theMoneyLedgerPrintsTheShownListOrASale()
    {
        PreparedAnswers answers({Answer::Yes, Answer::Yes, Answer::Yes, Answer::No, Answer::Yes});
        const Report ledger("w_report_in_ex");
        ledger.run("cb_1", March, "按客户名称显示");
        ledger.press("cb_2");
        ledger.press("cb_4");
        ledger.enter("甲", "khmc");
        ledger.goTo(Return);
        ledger.press("cb_4");
        ledger.goTo(Sale);
        ledger.press("cb_4");
        ledger.press("cb_4");
        QCOMPARE(m_printed, (QStringList{"收支明细表", "销售 " + Sale}));
    }

    void collectionsAreExportedForOneEmployee()
    {
        // Only this voucher belongs in the employee's export. The next one falls on 1 April, and
        // the third is an advance, not a collection.
        bookVoucher("收回欠款", headerOf("小王", in2026(3, 31, 23), "甲", 9));
        bookVoucher("收回欠款", headerOf("小王", in2026(4, 1, 0), "甲", 1));
        bookVoucher("预收货款", headerOf("小王", in2026(3, 8), "甲", 2));
        database().insert("emp_user", {{"empid", "7"}, {"empname", "小王"}});
        const Report list("w_report_in_ex_emp");
        QVERIFY(list.boxes().choiceBox("ddlb_1")->choices().contains("小王"));
        list.run("pb_1", March, "小王");
        const QStringList sheet = exported(list.window, "pb_2").rows;
        // Title, heading, column names, one collection and the total.
        QCOMPARE(sheet.size(), 5);
        QCOMPARE(sheet.last(), "合计|||#9");
        list.run("pb_1", March);
        QCOMPARE(list.shows("ready_money"), "120, 9");
    }

    void aFailedQueryIsToldAndKeepsTheList()
    {
        PreparedAnswers answers;
        const Report clients("w_report_cred_group");
        answers.said();
        // The receivables list reads this table too, even without an offset, so its query now
        // fails. The old 160 must stay, where March would have given 110.
        database().run("alter table report_debt rename to lost");
        clients.run("cb_3", March);
        QVERIFY(answers.said().join(' ').contains("report_debt"));
        QCOMPARE(clients.shows("ready_money"), "160");
    }

    // A failed read and a document without lines both leave the pane without rows, so only the
    // placeholder can tell them apart.
    void linesThatCannotBeReadAreNotCalledMissing()
    {
        PreparedAnswers answers;
        const Report ledger("w_report_cred", "甲");
        database().run("alter table ware_sales_mx rename column spsj to lost");
        attempt([&] { ledger.goTo(Sale); });
        QCOMPARE(answers.said().size(), 1);
        QCOMPARE(ledger.pane()->placeholder(), "未能读出数据，请关闭后重新打开");
        ledger.goTo(Collection);
        QCOMPARE(ledger.pane()->placeholder(), "这张单据没有此类明细");
    }

    // The shop amends and deletes a tenth of its documents.
    void everyStatementClosesAtThePartysBalance()
    {
        const Shop shop = {.goods = 20, .parties = 10, .documentsADay = 30};
        shop.open();
        // One transaction spares a commit for each of the 300 steps.
        database().transaction([&] {
            for (int step = 0; step < 300; ++step)
                shop.work(step);
        });
        // Starts in the middle of the work, so the earlier documents must arrive through the
        // opening balance for the closing one to agree.
        const Period later = {shop.moment(150).date(), shop.moment(300).date()};
        for (const QString ledger : {"report_cred", "report_debt"}) {
            const QList<PartyBalance> balances = partyBalances({ledger});
            // With no balances the loop below would pass without checking anything.
            QVERIFY(balances.size() > 1);
            for (const auto &[party, own, other] : balances) {
                QCOMPARE(own.text(), partyBalance(ledger, party).text());
                QCOMPARE(other.text(),
                         partyBalance(ledger == "report_cred" ? "report_debt" : "report_cred", party).text());
                QCOMPARE(statementOf(party, {ledger}).closing.text(), own.text());
                QCOMPARE(statementOf(party, {ledger, later}).closing.text(), own.text());
            }
        }
    }
};

QTEST_MAIN(DebtsTest)
#include "test_debts.moc"
