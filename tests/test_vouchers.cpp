// uses: docbench system
#include "books/costing.h"
#include "books/names.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"
#include "system/register.h"

#include <QApplication>
#include <QTest>

// Everything stored in the set, one line for each row, without the times and the number counter.
static QStringList wholeBooks()
{
    QStringList lines;
    for (const Table &table : tables()) {
        // Tables that don't belong to a set have no place in a comparison of one set's books.
        if (!table.perSet || table.name == "fph_counter")
            continue;
        // A parameter can stand for a value but not for a table, so the name is joined into the
        // statement.
        for (const Record &row : database().rows("select * from " + table.name + " where cac_name=?", {gs_cac_name})) {
            QStringList cells = {table.name};
            for (const QString &column : row.columns()) {
                // Row ids and times differ from one saving to the next even when the books are the
                // same.
                if (column != "id" && column != "rq")
                    cells << row.text(column);
            }
            lines << cells.join('|');
        }
    }
    // Sorting makes the result independent of the order of storing, so a list compared with it has
    // to be sorted too.
    lines.sort();
    return lines;
}

// The tests drive real windows over a small shop. They fill in the first row of the form dw_1 or
// press keys, click a button, and then look at the tables and at what the program said. Calling
// said() also empties the list of messages, so each check sees only what came since the last one.
class VouchersTest : public QObject
{
    Q_OBJECT

    static Rows &formOf(Window *window) { return window->findChild<Form *>("dw_1")->rows(); }
    static void fill(Window *window, const Record &values) { formOf(window).set(0, values); }
    static void click(Window *window, const char *name) { window->findChild<QPushButton *>(name)->click(); }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerSystemWindows();
    }
    void init() { openFruitShop(); }
    // The open window isn't closed here, only the database, so a test looks after its own windows.
    void cleanup() { database().close(); }

    // Each row is one kind of voucher, and its name is also the kind that gets typed in. Ordinary
    // income and outlay leave what is due less what is paid: 100 - 80 = 20, and after the change
    // 100 - 130 = -30. Settling or paying in advance takes the whole payment off the debt, so -80
    // and -130. A loan adds it: 80 and 130.
    void everyKind_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("ledger");
        QTest::addColumn<int>("debt");        // due 100, paid 80
        QTest::addColumn<int>("amendedDebt"); // due 100, paid 130
        QTest::addColumn<QStringList>("notices");
        const auto kind = [](const char *types, const char *window, const char *ledger, int debt, int amendedDebt,
                             const QStringList &notices) {
            // The first notice belongs to the new voucher, the second to its amendment.
            QTest::newRow(types) << window << ledger << debt << amendedDebt << notices;
        };
        const QStringList income = {"结余金额已计入应收帐款!", "结余金额已冲减应收帐款!"};
        const QStringList outlay = {"结余金额已计入应付帐款!", "结余金额已冲减应付帐款!"};
        kind("营业收入", "w_kestrin_income", "report_cred", 20, -30, income);
        kind("其他收入", "w_kestrin_income", "report_cred", 20, -30, income);
        kind("收回欠款", "w_kestrin_income", "report_cred", -80, -130, {"收款已冲减应收帐款!", "收款已冲减应收帐款!"});
        kind("预收货款", "w_kestrin_income", "report_cred", -80, -130, {"收款已冲减应收帐款!", "收款已冲减应收帐款!"});
        kind("借入款项", "w_kestrin_income", "report_debt", 80, 130, {"借款已计入应付帐款!", "借款已计入应付帐款!"});
        kind("营业费用", "w_kestrin_outlay", "report_debt", 20, -30, outlay);
        kind("其他费用", "w_kestrin_outlay", "report_debt", 20, -30, outlay);
        kind("支付欠款", "w_kestrin_outlay", "report_debt", -80, -130, {"已冲减应付帐款!", "已冲减应付帐款!"});
        kind("预付货款", "w_kestrin_outlay", "report_debt", -80, -130, {"已冲减应付帐款!", "已冲减应付帐款!"});
        // Money lent is entered in the outlay window but booked in report_cred, and money borrowed
        // the other way round, so the ledger can't be told from the window.
        kind("借出款项", "w_kestrin_outlay", "report_cred", 80, 130, {"借款已计入应收帐款!", "借款已计入应收帐款!"});
    }
    void everyKind()
    {
        const QString types = QTest::currentDataTag();
        QFETCH(QString, window);
        QFETCH(QString, ledger);
        QFETCH(int, debt);
        QFETCH(int, amendedDebt);
        QFETCH(QStringList, notices);
        // Taken before anything is saved, this is what the books must return to after each
        // failure, and what the expected rows are added to.
        const QStringList empty = wholeBooks();
        // Builds the books as they must be after saving: what was there before and five rows,
        // namely the voucher, its journal entry, the ledger entry, the party and the bank account.
        // The party becomes a client or a supplier by the ledger, not by the window.
        const auto rowsNow = [&](const char *paid, const char *words, int change) {
            const QString flag = window == "w_kestrin_income" ? "是" : "否";
            QStringList lines = empty;
            // The program gives out the number, so it is read back and not foretold.
            const QString number = database().text("select bh from income_outlay");
            // The tables hold amounts as whole units, so the expected text is made of these too.
            const auto units = [](Decimal amount) { return QString::number(amount.units()); };
            const QString money = units(100) + '|' + units(Decimal::parse(paid));
            lines << QStringList{"income_outlay|甲", number, types, "老王", words, AdministratorName,
                                 AdministratorName,  "工行", money}
                         .join('|')
                  << QStringList{"in_ex_log|甲",    number, types, "老王", words, AdministratorName,
                                 AdministratorName, "工行", "",    flag,   money}
                         .join('|')
                  << QStringList{ledger + "|甲",    number, types,        "老王", AdministratorName,
                                 AdministratorName, "",     units(change)}
                         .join('|')
                  << QString("clientml|甲|老王|%1|||||||").arg(ledger == "report_cred" ? "客户" : "供货商")
                  << "itemmc_list|甲|工行";
            lines.sort();
            return lines;
        };

        Window *voucher = openWindow(window);
        fill(voucher, {{"types", types},
                       {"khmc", "老王"},
                       {"account_rec", Decimal(100)},
                       {"ready_money", Decimal(80)},
                       {"bank", "工行"}});
        PreparedAnswers answers;
        // Whatever fails on the way, nothing is stored and the window keeps its voucher.
        int statement = 1;
        // Each round lets the saving fail one statement later, until it gets through and the
        // voucher is found. Every point of failure is thus tried without knowing how many
        // statements there are, and statement ends as the first count that was enough.
        for (;; ++statement) {
            database().failAfter(statement);
            answers.next({Answer::Yes});
            click(voucher, "cb_1");
            if (!database().text("select bh from income_outlay").isEmpty())
                break;
            QVERIFY(answers.said().last().startsWith("保存失败!"));
            QCOMPARE(wholeBooks(), empty);
            // It must be the very same window, not a new one with the same name.
            QCOMPARE(liveWindow(window), voucher);
            QVERIFY(formOf(voucher).hasChanges());
        }
        // Zero switches the failures off.
        database().failAfter(0);
        // Should the failures not work, the first round would store the voucher at once and the
        // loop would have checked nothing.
        QVERIFY(statement > 4);
        QVERIFY(answers.said().contains(notices[0]));
        QVERIFY(!liveWindow(window)); // answered No to another one
        QCOMPARE(wholeBooks(), rowsNow("80", "捌拾元整", debt));

        const QString number = database().text("select bh from income_outlay");
        // The second round amends to the same 130 again. The books must look the same afterwards,
        // which shows that amending replaces the old entries and doesn't add to them.
        for (int time = 0; time < 2; ++time) {
            voucher = openWindow(window, number);
            fill(voucher, {{"ready_money", Decimal(130)}});
            const QStringList before = wholeBooks();
            // This is the last count at which the new voucher still failed, so the amendment
            // breaks off after several statements, and the old entries must all be back.
            database().failAfter(statement - 1);
            answers.next({Answer::Yes});
            click(voucher, "cb_1");
            database().failAfter(0);
            QCOMPARE(wholeBooks(), before);
            // Empties the list, so that the notice checked below can only come from the second
            // attempt.
            answers.said();
            answers.next({Answer::Yes});
            click(voucher, "cb_1");
            QVERIFY(answers.said().contains(notices[1]));
            QCOMPARE(wholeBooks(), rowsNow("130", "壹佰叁拾元整", amendedDebt));
        }
    }

    void whatIsDueIsPaid_data()
    {
        // For settling, advances and loans a payment left empty means that all of what is due was
        // paid: 500 goes into the journal. For ordinary income and outlay it means that nothing
        // was paid, and the 500 become debt.
        QTest::addColumn<QString>("window");
        QTest::addColumn<int>("paid"); // 500 are due, and nobody has filled in what is paid.
        QTest::addColumn<int>("clientOwes");
        QTest::addColumn<int>("weOwe");
        const std::tuple<const char *, int, int, int> income[] = {{"营业收入", 0, 500, 0},
                                                                  {"其他收入", 0, 500, 0},
                                                                  {"收回欠款", 500, -500, 0},
                                                                  {"预收货款", 500, -500, 0},
                                                                  {"借入款项", 500, 0, 500}};
        const std::tuple<const char *, int, int, int> outlay[] = {{"营业费用", 0, 0, 500},
                                                                  {"其他费用", 0, 0, 500},
                                                                  {"支付欠款", 500, 0, -500},
                                                                  {"预付货款", 500, 0, -500},
                                                                  {"借出款项", 500, 500, 0}};
        for (const auto &[types, paid, clientOwes, weOwe] : income)
            QTest::newRow(types) << "w_kestrin_income" << paid << clientOwes << weOwe;
        for (const auto &[types, paid, clientOwes, weOwe] : outlay)
            QTest::newRow(types) << "w_kestrin_outlay" << paid << clientOwes << weOwe;
    }
    void whatIsDueIsPaid()
    {
        QFETCH(QString, window);
        // A ledger without an entry gives null, which counts as 0 here. The division turns units
        // into whole amounts.
        const auto stored = [](const QString &table) {
            return int(database().number("select ready_money from " + table).orZero().units() / Decimal::One);
        };
        Window *voucher = openWindow(window);
        voucher->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(voucher));
        voucher->findChild<ChoiceBox *>("types")->setFocus();
        // End goes to the last kind in the list and Up searches from there, as somebody at the
        // keyboard would.
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_End);
        while (formOf(voucher).text(0, "types") != QTest::currentDataTag())
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Up);
        // Each text is followed by a Tab. The empty one only leaves the kind, then come the name
        // and the amount due. The payment is reached but nothing is typed into it.
        for (const char *text : {"", "Wang", "500"}) {
            QTest::keyClicks(QApplication::focusWidget(), text);
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        }
        PreparedAnswers answers({Answer::No});
        click(voucher, "cb_1");
        QCOMPARE(formOf(voucher).number(0, "ready_money"), Decimal(0)); // The amount due may yet be corrected.
        // The second saving is confirmed, and only now is the payment filled in.
        answers.next({Answer::Yes});
        click(voucher, "cb_1");
        // QTEST compares with the column of the current data row.
        QTEST(stored("in_ex_log"), "paid");
        QTEST(stored("report_cred"), "clientOwes");
        QTEST(stored("report_debt"), "weOwe");
    }

    // Whoever leaves the kind as it was takes the money, and the client still owes it. And the paid amount doesn't
    // follow when the amount due is corrected.
    void moneyThatLeavesTheDebtIsTold_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("party");
        QTest::addColumn<int>("due");
        QTest::addColumn<int>("paid");
        QTest::addColumn<QString>("told");
        const QString client = "张桂英 仍欠 3563，本单不减少欠款", supplier = "仍欠 老厂 80.5，本单不减少欠款";
        // A note is expected when money comes from somebody who owes, or goes to somebody we owe,
        // and the voucher doesn't change that debt: nothing is due, or due and paid are equal. If
        // they differ, the two amounts are told instead. No note is due for a debt in the other
        // ledger, for a party who has paid in advance, or for 零售客户 even though 40 are open.
        const std::tuple<const char *, const char *, int, int, QString> cases[] = {
            {"营业收入", "张桂英", 0, 500, client},
            {"营业收入", "张桂英", 500, 500, client},
            {"其他收入", "张桂英", 0, 500, client},
            {"营业费用", "老厂", 0, 500, supplier},
            {"其他费用", "老厂", 500, 500, supplier},
            {"收回欠款", "张桂英", 0, 500, ""},
            {"支付欠款", "老厂", 0, 500, ""},
            {"营业收入", "张桂英", 600, 500, "应收 600，实收 500"}, // This changes the debt.
            {"预付货款", "老厂", 500, 600, "应付 500，实付 600"},
            {"营业收入", "张桂英", 0, 0, ""},
            {"营业收入", "张桂英", 0, -500, ""}, // He gets money back.
            {"营业收入", "老厂", 0, 500, ""},
            {"营业费用", "张桂英", 0, 500, ""},
            {"营业收入", "预付客户", 0, 500, ""},
            {"营业收入", "零售客户", 0, 500, ""},
        };
        for (const auto &[types, party, due, paid, told] : cases)
            QTest::addRow("%s %s %d %d", types, party, due, paid) << types << party << due << paid << told;
    }
    void moneyThatLeavesTheDebtIsTold()
    {
        QFETCH(QString, types);
        QFETCH(QString, party);
        QFETCH(int, due);
        QFETCH(int, paid);
        QFETCH(QString, told);
        // These open amounts decide what is told: 3563 and 80.5 appear in the notes, while the -90
        // is an advance.
        const std::tuple<const char *, const char *, Decimal> debts[] = {
            {"report_cred", "张桂英", 3563},
            {"report_cred", "预付客户", -90},
            {"report_cred", "零售客户", 40},
            {"report_debt", "老厂", Decimal::parse("80.5")}};
        for (const auto &[ledger, name, amount] : debts) {
            store(ledger, {{"khmc", name}, {"ready_money", amount}});
            // The QString makes this a comparison of texts. Two plain pointers would be compared
            // by address.
            if (name != QString("零售客户"))
                learnName(Role::Party, name, "客户");
        }
        const QString window = documentKind(types).window, question = "是否确认保存单据?";
        // The first question gets No, so the form can be looked at before anything is stored.
        PreparedAnswers answers({Answer::No});
        {
            const Desk desk(window);
            const Record typed = {
                {"types", types}, {"khmc", party}, {"account_rec", Decimal(due)}, {"ready_money", Decimal(paid)}};
            // Set as one record, so due and paid both arrive just as the row of data has them.
            fill(desk.window, typed);
            desk.press("cb_1");
            QCOMPARE(answers.said(), QStringList(told.isEmpty() ? question : question + '\n' + told));
            QCOMPARE(formOf(desk.window).number(0, "account_rec"), Decimal(due)); // The kind may yet be corrected.
            answers.next({Answer::Yes});
            desk.press("cb_1");
            // Drops the messages of the saving, so that the check further down sees only those of
            // the reopened voucher.
            answers.said();
        }
        // The voucher is opened again by its number, as for an amendment. The block above has
        // closed the first desk by now.
        const Desk desk(window, database().text("select bh from income_outlay"));
        desk.press("cb_1");
        const bool differ = due != 0 && due != paid; // Anything else was told when the voucher was new.
        QCOMPARE(answers.said(), QStringList(differ ? question + '\n' + told : question));
    }

    void aStoredVoucherOverNothingIsPaidOnlyAsAnotherKind()
    {
        PreparedAnswers answers({Answer::Yes});
        Window *voucher = openWindow("w_kestrin_income");
        // The payment is left out, so the whole 500 stays due.
        fill(voucher, {{"khmc", "老王"}, {"account_rec", Decimal(500)}});
        click(voucher, "cb_1");
        const QString number = database().text("select bh from income_outlay");
        // The kind is changed in the table itself, because saving a new voucher of this kind would
        // fill in the 500 as paid. This way there is a stored one with nothing paid.
        database().run("update income_outlay set types='收回欠款'");
        // Saved again as the kind it has, the voucher keeps its 0. Only when it becomes 预收货款 does
        // the payment turn into the 500 that are due.
        for (const auto &[types, paid] : {std::pair("收回欠款", 0), {"预收货款", 500}}) {
            voucher = openWindow("w_kestrin_income", number);
            fill(voucher, {{"types", types}});
            answers.next({Answer::Yes});
            click(voucher, "cb_1");
            QCOMPARE(database().number("select ready_money from in_ex_log"), Decimal(paid));
        }
    }

    // A loan of 500 stands in report_debt. Once the voucher is a settlement, that entry must be
    // gone and -500 stand in report_cred. If only the new ledger were written, the party would be
    // counted in both.
    void aNewKindMovesTheDebt()
    {
        PreparedAnswers answers({Answer::Yes});
        Window *voucher = openWindow("w_kestrin_income");
        fill(voucher, {{"types", "借入款项"}, {"khmc", "老王"}, {"ready_money", Decimal(500)}});
        click(voucher, "cb_1");
        QCOMPARE(partyBalance("report_debt", "老王"), Decimal(500));
        answers.next({Answer::Yes});
        voucher = openWindow("w_kestrin_income", database().text("select bh from income_outlay"));
        fill(voucher, {{"types", "收回欠款"}});
        click(voucher, "cb_1");
        QCOMPARE(partyBalance("report_debt", "老王"), Decimal(0));
        QCOMPARE(partyBalance("report_cred", "老王"), Decimal(-500));
    }

    void aVoucherIsCheckedAndSignedByWhoeverOpensIt()
    {
        PreparedAnswers answers;
        Window *voucher = openWindow("w_kestrin_outlay");
        // Gives the second message of a saving: the first is the question whether to save. If
        // nothing more was said, the result is an empty text.
        const auto saved = [&](const Record &values) {
            fill(voucher, values);
            answers.next({Answer::Yes});
            click(voucher, "cb_1");
            return answers.said().value(1);
        };
        const QString names = "收支项目、客户名称、经办人、帐户不能空缺!";
        // Nothing is filled in yet, and the complaint is about the names, so an untouched amount
        // isn't taken for an empty one.
        QCOMPARE(saved({}), names);
        // A null amount is refused before the empty account is, which the next line shows: with 80
        // filled in, the names are complained about again.
        QCOMPARE(saved({{"khmc", "房东"}, {"ready_money", Decimal()}, {"bank", ""}}), "请填写金额!");
        QCOMPARE(saved({{"ready_money", Decimal(80)}}), names);
        QCOMPARE(saved({{"bank", "现金"}, {"rq", "2026-01-05 09:30:00"}}), "是否打印付款单?"); // 80 were due: no debt
        QCOMPARE(database().integer("select count(*) from report_debt"), 0);

        gstr_user.empname = "小李";
        // Another user now opens the stored voucher.
        voucher = openWindow("w_kestrin_outlay", database().text("select bh from income_outlay"));
        // Only the day is set, and the time of 09:30 must survive it.
        voucher->findChild<DateBox *>("rq")->setDate({2026, 1, 6});
        saved({});
        const Record journal = *database().row("select * from in_ex_log");
        QCOMPARE(journal.text("rq"), "2026-01-06 09:30:00");
        // The change is signed in ywy by the user who made it, while empname keeps the one who
        // stored the voucher first.
        QCOMPARE(journal.text("ywy"), "小李");
        QCOMPARE(journal.text("empname"), AdministratorName);
    }

    void byKeyboard()
    {
        learnName(Role::Party, "abc 公司", "客户");
        // Stands in for the search window. It gives the right name only if it is asked for %ab%,
        // so the test also checks that the typed text is passed on as a pattern with a percent
        // sign at both ends.
        registerChooser("w_gysml_find", [](const Record &asked) {
            return std::optional(Record{{"khmc", asked.text("khmc") == "%ab%" ? "abc 公司" : "?"}});
        });
        Window *voucher = openWindow("w_kestrin_income");
        voucher->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(voucher));
        const auto type = [](const QString &text) { QTest::keyClicks(QApplication::focusWidget(), text); };
        const auto press = [](Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); };
        const auto where = [] { return QApplication::focusWidget()->objectName(); };
        // The reference stays good to the end, because the next voucher is written in the same
        // window and form.
        Rows &row = formOf(voucher);

        PreparedAnswers answers;
        QVERIFY(voucher->findChild<QLabel *>("st_1")->text().startsWith("客户来还欠款，“收支项目”要选“收回欠款”。"));
        QCOMPARE(where(), "khmc");
        for (int i = 0; i < 2; ++i) { // What is typed next replaces the name.
            type("ab");
            // Enter in the name opens the search, and the focus then stays on the name. That is
            // why Tab is needed below to go on.
            press(Qt::Key_Return);
            QCOMPARE(row.text(0, "khmc"), "abc 公司");
            QCOMPARE(where(), "khmc");
        }
        press(Qt::Key_Tab);
        type("100");
        press(Qt::Key_Return);
        // The payment follows the amount due as soon as that is entered, before anybody types it.
        QCOMPARE(row.number(0, "ready_money"), Decimal(100));
        QCOMPARE(where(), "ready_money");
        type("abc");
        press(Qt::Key_Return);
        // The text isn't a number, so it is refused with a message.
        QCOMPARE(answers.said(), QStringList("“abc”不是有效的数字，请重新输入!"));
        type("8O");
        click(voucher, "cb_1"); // nor is the amount before saved in its place
        QCOMPARE(answers.said(), QStringList("“8O”不是有效的数字，请重新输入!"));
        // After the refusal the box shows the last good amount again.
        QCOMPARE(voucher->findChild<QLineEdit *>("ready_money")->text(), "100.00");
        press(Qt::Key_Delete);
        press(Qt::Key_Return);
        // An emptied box gives null and not 0.
        QVERIFY(row.number(0, "ready_money").isNull());
        press(Qt::Key_Backtab);
        press(Qt::Key_Backtab);
        // With 0 due, the payment typed next is also taken as the amount due, so account_rec
        // becomes 80.
        type("0");
        press(Qt::Key_Tab);
        type("80.004"); // what isn't shown isn't booked
        press(Qt::Key_Return);
        QCOMPARE(row.number(0, "account_rec"), Decimal(80));
        QCOMPARE(row.text(0, "money_char"), "捌拾元整");

        // The next voucher starts in the same window, with a number of its own and the names just learnt.
        row.set(0, "khmc", "新公司");
        // The answers are for saving, printing and going on with another voucher, in the order of
        // the messages below.
        answers.next({Answer::Yes, Answer::No, Answer::Yes});
        const QString number = row.text(0, "bh");
        click(voucher, "cb_1");
        QCOMPARE(answers.said(),
                 QStringList({"是否确认保存单据?\n新客户：新公司", "是否打印收款单?", "是否继续录入新单据?"}));
        // Numbers are compared as texts here, and a later one must come out greater.
        QVERIFY(row.text(0, "bh") > number && row.text(0, "khmc").isEmpty());
        // The list of the open window must know the new client without being opened again.
        QVERIFY(voucher->findChild<ChoiceBox *>("khmc")->findText("新公司") >= 0);
        QCOMPARE(where(), "khmc");
        // The voucher just begun is dropped on closing, so only the first one is in the table.
        answers.next({Answer::No});
        voucher->close();
        QCOMPARE(database().integer("select count(*) from income_outlay"), 1);
    }

    void closingAsksAndKeepsWhatCannotBeStored()
    {
        for (const char *name : {"w_kestrin_income", "w_kestrin_outlay", "w_account_inout"}) {
            Window *window = openWindow(name);
            {
                // Yes to saving an empty voucher can't succeed, and then the window must stay
                // open, or the user would lose it. The inner block ends these answers before the
                // next ones are prepared.
                PreparedAnswers answers({Answer::Yes, Answer::Yes});
                QVERIFY(!window->close());
                QCOMPARE(answers.said().first(), "正在编辑的单据尚未保存，是否保存?");
            }
            PreparedAnswers answers({Answer::No});
            // With No the window closes and nothing is stored, as the count below confirms.
            QVERIFY(window->close());
            QVERIFY(!liveWindow(name));
        }
        QCOMPARE(database().integer("select count(*) from income_outlay"), 0);
    }

    // Another program deletes it and stores the next one while it is open here.
    void aDeletedOneStaysDeleted_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("amount");
        QTest::newRow("voucher") << "营业收入"
                                 << "ready_money";
        QTest::newRow("transfer") << "存款取款"
                                  << "money_je";
    }
    void aDeletedOneStaysDeleted()
    {
        QFETCH(QString, types);
        QFETCH(QString, amount);
        const DocumentKind &kind = documentKind(types);
        // Writes a document straight into its table, as another program would. One record carries
        // the fields for both kinds.
        const auto storeAs = [&](const QString &number) {
            store(kind.header, {{"bh", number},
                                {"rq", QDateTime::currentDateTime()},
                                {"types", types},
                                {"khmc", "张三"},
                                {"empname", gstr_user.empname},
                                {"bank", "现金"},
                                {"account_out", "现金"},
                                {"account_in", "工行"},
                                {"account_rec", Decimal(5)},
                                {amount, Decimal(5)}});
        };
        PreparedAnswers answers({Answer::Yes});
        storeAs("20260101-0001");
        // The window reads the first document here, before that is deleted.
        const Desk desk(kind.amendWindow, "20260101-0001");
        deleteDocument(kind, "20260101-0001");
        // The next document may take the place that became free. The open window must not write
        // its 9 into that one.
        storeAs("20260101-0002");
        const QStringList before = wholeBooks();

        fill(desk.window, {{amount, Decimal(9)}});
        desk.press("cb_1");
        // Neither may the deleted document come back, nor the new one change.
        QCOMPARE(wholeBooks(), before);
        QVERIFY(answers.said().last().startsWith("保存失败!"));
        QVERIFY(desk.window->isVisible());
    }

    void transfers()
    {
        PreparedAnswers answers;
        // Gives the first thing said after the click. With no answer prepared, a question counts
        // as declined and nothing is stored.
        const auto refused = [&](Window *window) {
            click(window, "cb_1");
            return answers.said().value(0);
        };
        const QString question = "是否确认保存单据?\n新帐户：工行"; // It is asked only because of the new name.
        Window *window = openWindow("w_account_inout");
        fill(window, {{"account_out", "现金"}});
        // The complaints come one at a time, first the accounts and then the amount, so each step
        // below fills in just what was asked for.
        QCOMPARE(refused(window), "付款帐户、收款帐户不能空缺!");
        fill(window, {{"account_in", "工行"}});
        QCOMPARE(refused(window), "金额不能为0.00！");
        fill(window, {{"money_je", Decimal(300)}});
        const QStringList before = wholeBooks();
        QCOMPARE(refused(window), question);
        // Declining the question must not even leave the new account name behind.
        QCOMPARE(wholeBooks(), before);
        // The saving is broken off at its first and at its second statement. Both times the
        // account name and the transfer must be undone together.
        for (int statement = 1; statement <= 2; ++statement) {
            database().failAfter(statement);
            answers.next({Answer::Yes});
            click(window, "cb_1");
            QVERIFY(answers.said().last().startsWith("保存失败!"));
            QCOMPARE(wholeBooks(), before);
        }
        answers.next({Answer::Yes});
        QCOMPARE(refused(window), question);
        QVERIFY(!liveWindow("w_account_inout"));
        // The new account was learnt along with the transfer.
        QCOMPARE(namesOf(Role::Account), QStringList({"工行", "现金"}));

        const QString number = database().text("select bh from account_inout");
        // The account is taken off the list while a stored transfer still names it.
        database().run("delete from itemmc_list where itemmc='现金'");
        window = openWindow("w_account_inout", number);
        const auto *paying = window->findChild<ChoiceBox *>("account_out");
        QVERIFY(!paying->isEditable()); // the balances know listed accounts only
        // A box that can't be edited shows only what it holds in its list, so the stored account
        // must be there although the list of names has lost it.
        QCOMPARE(paying->text(), "现金");
        click(window, "cb_1"); // nothing changed: nothing happens
        QCOMPARE(liveWindow("w_account_inout"), window);
        fill(window, {{"money_je", Decimal(250)}});
        click(window, "cb_1");
        // No answer is prepared for this change: both accounts are kept as they were, so nothing
        // needs to be asked.
        QCOMPARE(database().number("select money_je from account_inout where bh=?", {number}), Decimal(250));
        // Amending must replace the transfer and not add a second one.
        QCOMPARE(database().integer("select count(*) from account_inout"), 1);
    }
};

QTEST_MAIN(VouchersTest)
#include "test_vouchers.moc"
