// uses: docbench opsbench system report
// A shop does its business all through the windows. The figures at the end are a bookkeeper's, with a pencil.
#include "books/costing.h"
#include "books/money.h"
#include "books/names.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "frames/reports/query.h"
#include "opsbench/register.h"
#include "report/register.h"
#include "runtime/controls/questions.h"
#include "system/register.h"

// Adds a line such as "spmc=苹果 jhsl=10" with the button.
static void addLine(const Desk &desk, const QString &line, const char *button = "cb_1", const char *grid = "dw_1")
{
    // The button appends an empty row, and the cells are typed into the last one in the order
    // given. Spaces separate cells, so a value can't contain one.
    desk.press(button);
    auto *lines = desk.find<Grid>(grid);
    for (const QString &cell : line.split(' '))
        desk.type(lines, lines->rows().count() - 1, cell.section('=', 0, 0), cell.section('=', 1));
}

// Types the lines into a window and saves it.
static void enter(const char *window, const QStringList &lines, const char *party = "", int money = 0)
{
    // Enters a document as a person would: party, lines, sum paid, then save. The window closes
    // when the save succeeds, so a window that is still alive means a refusal.
    const PreparedAnswers person({Answer::Yes});
    const Desk desk(window);
    desk.party(party);
    for (const QString &line : lines)
        addLine(desk, line);
    // Not every window has a box for the sum paid. Where it is missing, "money" has no effect.
    if (auto *paid = desk.find<AmountBox>("sle_1"))
        paid->setAmount(money);
    desk.press("cb_3");
    QVERIFY2(!liveWindow(window), window);
}

// The counterpart of enter() for windows with a single form: the values go straight into its only
// row, and another button saves.
static void fillIn(const char *window, const Record &values)
{
    const PreparedAnswers person({Answer::Yes});
    const Desk desk(window);
    desk.find<Form>("dw_1")->rows().set(0, values);
    desk.press("cb_1");
    QVERIFY2(!liveWindow(window), window);
}

static void voucher(const char *types, const char *khmc, const char *bank, int due, int paid)
{
    // The kind of document decides the window. "due" is what is owed and "paid" what changes hands
    // now; the difference goes to the party's account.
    fillIn(qPrintable(documentKind(types).window), {{"types", types},
                                                    {"khmc", khmc},
                                                    {"bank", bank},
                                                    {"account_rec", Decimal(due)},
                                                    {"ready_money", Decimal(paid)}});
}

// "name=sum" for each name of a ledger.
static QString sums(const QString &ledger, const QString &name, const QString &amount)
{
    QStringList result;
    for (const Record &row :
         database().rows("select " + name + " as name, " + total(amount) + " as n from " + ledger + " group by 1"))
        result << row.text("name") + '=' + row.number("n").text();
    // Sorted here and not in the query, because databases may order Chinese names differently.
    result.sort();
    return result.join(' ');
}

// Opens a report and presses a button with today's date in its boxes. Returns the rows, as "现金 30, 工行 5".
static QString told(const char *window, const char *button, const QString &names, const QString &party = {})
{
    const PreparedAnswers no;
    const Desk desk(window, party);
    desk.window->findChild<CriteriaBar *>()->setPeriod({QDate::currentDate(), QDate::currentDate()});
    desk.press(button);
    // The cast holds only for windows derived from QueryWindow, so "window" must name a report of
    // that kind.
    const Rows &rows = static_cast<QueryWindow &>(*desk.window).grid()->rows();
    QStringList result;
    for (int row = 0; row < rows.count(); ++row) {
        QStringList cells;
        // Numbers are written as decimals and everything else as text. The names are separated by
        // spaces and decide the order of the cells.
        for (const Column &column : columns(names))
            cells << (column.kind == Kind::Number ? rows.number(row, column.name).text() : rows.text(row, column.name));
        result << cells.join(' ');
    }
    return result.join(", ");
}

class BookkeeperTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
        registerReportWindows();
    }
    // Each test begins with the same new shop, so sums don't carry over from one to the next.
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    // The shop takes over its old books and enters one document of each kind.
    void theFirstDay()
    {
        // Opening stock: 140 apples at 5 in two warehouses and 30 pears at 2. Then come the
        // opening balances of the accounts and of the parties.
        enter("w_ware_stock_setvalue",
              {"spmc=苹果 jhsl=100 spjj=5", "spmc=苹果 jhsl=40 spjj=5 mdmc=北仓", "spmc=梨 jhsl=30 spjj=2"});
        enter("w_kestrin_income_setvalue", {"bank=现金 account_rec=1000", "bank=工行 account_rec=5000"});
        enter("w_report_cred_temp", {"khmc=老王 ready_money=300"});
        enter("w_report_debt_temp", {"khmc=果园 ready_money=200"});
        for (const char *opening : {"ware_stock_setvalue", "stock_log"}) // before the day's business
            database().run(QString("update %1 set rq='2026-01-01 08:00:00'").arg(opening));

        // This order changes neither stock nor debt; the delivery in the next line does. So 60
        // apples are added below and not 120. The two sales further down are such a pair too.
        enter("w_ware_stock_temp", {"spmc=苹果 jhsl=60 spjj=7"}, "果园");
        enter("w_ware_stock", {"spmc=苹果 jhsl=60 spjj=7"}, "果园", 100);
        // Lowers the price of the delivered 60 from 7 to 6. The debt falls by 60 × 1, and the mean
        // cost counts them at 6.
        enter("w_ware_stock_modifyvalue_temp", {"spmc=苹果 sl=60 spjj2=6"}, "果园");
        QCOMPARE(f_cbj_info("苹果").text(), "5.3"); // (140 × 5 + 60 × 6) / 200
        // Five pears at 2 are worth 10. The supplier pays 4 in cash, so the debt falls by the
        // other 6.
        enter("w_ware_stock_reback", {"spmc=梨 jhsl=5"}, "果园", 4);
        enter("w_ware_sales_temp", {"spmc=苹果 xssl=20"}, "老王");
        // At 95 percent, 20 apples cost 190, or 9.5 each. The two that come back are worth 19, of
        // which 5 are paid out and 14 come off the debt.
        enter("w_ware_sales", {"spmc=苹果 xssl=20 zk=95 mdmc=仓库"}, "老王", 50);
        enter("w_ware_sales_reback", {"spmc=苹果 xssl=2"}, "老王", 5);
        enter("w_ware_stock_remove", {"spmc=苹果 dbsl=10 mdmc2=北仓"});
        // Without the flag, an adjustment adds: the pears gain one while the apples in 北仓 lose
        // three.
        enter("w_ware_stock_income_temp", {"spmc=苹果 flag=减少库存 tzsl=3 mdmc=北仓", "spmc=梨 tzsl=1"});
        enter("w_ware_stock_strcuct_ck", {"spmc=苹果 jhsl=12", "spmc=梨 jhsl=6"});
        enter("w_ware_stock_strcuct_rk", {"spmc=果篮 jhsl=3 spjj=28 mdmc=北仓"});

        // Of 60 due, 40 are paid, so 20 are added to what 老王 owes. The 800 and 500 for 房东 work the
        // same way on the side of the debts and leave 300.
        voucher("营业收入", "老王", "现金", 60, 40);
        voucher("其他收入", "老张", "现金", 15, 15);
        voucher("收回欠款", "老王", "工行", 0, 100);
        voucher("预收货款", "老张", "现金", 0, 70);
        voucher("借入款项", "信用社", "工行", 0, 2000);
        voucher("营业费用", "房东", "工行", 800, 500);
        voucher("其他费用", "房东", "现金", 30, 30);
        voucher("支付欠款", "果园", "现金", 0, 150);
        voucher("预付货款", "纸箱厂", "工行", 0, 90);
        voucher("借出款项", "老张", "现金", 0, 200);
        fillIn("w_account_inout", {{"account_out", "工行"}, {"account_in", "现金"}, {"money_je", Decimal(1000)}});

        // 苹果 仓库: 100 + 60 − 20 + 2 − 10 − 12; 北仓: 40 + 10 − 3; 梨: 30 − 5 + 1 − 6
        QCOMPARE(sums("stock_log", "spmc || mdmc", "jhsl"), "果篮北仓=3 梨仓库=20 苹果仓库=120 苹果北仓=47");
        // 老张: −70 + 200; 老王: 300 + (190 − 50) − (19 − 5) + (60 − 40) − 100
        QCOMPARE(sums("report_cred", "khmc", "ready_money"), "老张=130 老王=346");
        // 果园: 200 + (420 − 100) − 60 − (10 − 4) − 150
        QCOMPARE(sums("report_debt", "khmc", "ready_money"), "信用社=2000 房东=300 果园=304 纸箱厂=-90");
        // 工行: 5000 + 100 + 2000 − 500 − 90 − 1000
        // 现金: 1000 − 100 + 4 + 50 − 5 + 40 + 15 + 70 − 30 − 150 − 200 + 1000
        const QString accounts = accountBalances().replace(":set", "'甲'").replace(":from", "''").replace(":to", "'9'");
        // sums() can't bind values, so the placeholders have become literals. Compared as text, ''
        // lies before every date and '9' after those of this century.
        QCOMPARE(sums(accounts + " b", "itemmc", "money_sum"), "工行=5510 现金=1694");
    }

    void anAccountCountsOnceWhateverItsListSays()
    {
        // 农行 begins with 100 and passes 40 on to 建行; 工行 takes in 30. These balances must survive
        // whatever is done to the list of accounts.
        enter("w_kestrin_income_setvalue", {"bank=农行 account_rec=100"});
        voucher("其他收入", "老张", "工行", 30, 30);
        fillIn("w_account_inout", {{"account_out", "农行"}, {"account_in", "建行"}, {"money_je", Decimal(40)}});
        // Selects the account in the list, lets "edit" change and save it, and then returns the
        // report of balances.
        const auto afterEditing = [](const char *account, const std::function<void(const Desk &)> &edit) {
            const PreparedAnswers no;
            const Desk list("w_itemmode_modify");
            list.grid()->go(list.rows().find({{"itemmc", Condition::Equals, account}}));
            edit(list);
            return told("w_report_day_bank_query", "cb_4", "itemmc money_sum");
        };
        // 工行 now stands in the list twice. A report that joined the list with the bookings would
        // show its 30 twice.
        QCOMPARE(afterEditing("工行", [](const Desk &list) { addLine(list, "itemmc=工行"), list.press("cb_3"); }),
                 "现金 0, 农行 60, 工行 30, 建行 40");
        // Proves that the second entry was really stored; otherwise the check above would prove
        // nothing.
        QCOMPARE(database().integer("select count(*) from itemmc_list where itemmc='工行'"), 2);
        // 农行 is no longer in the list but still has 60, so it follows behind the listed accounts.
        QCOMPARE(afterEditing("农行", [](const Desk &list) { list.press("cb_2"), list.press("cb_3"); }),
                 "现金 0, 工行 30, 建行 40, 农行 60");
        // A new name doesn't take the money along: 招行 begins at 0, and the 40 stay with 建行, which
        // now counts as unlisted.
        QCOMPARE(afterEditing("建行",
                              [](const Desk &list) {
                                  list.find<EditBox>("sle_1")->setText("招行");
                                  list.press("cb_4");
                              }),
                 "现金 0, 工行 30, 招行 0, 建行 40, 农行 60");
        // 30 + 40 + 60, the same as 100 + 30 paid in, because a transfer cancels out.
        QCOMPARE(told("w_report_day_query", "cb_6", "je_cha"), "130");
    }

    // The goods cost 17.10, and the supplier takes 1.425 off.
    void aRepricedDebtCanBeSettled()
    {
        // 3 × 6 × 0.95 = 17.10. The new price takes off 3 × 0.5 × 0.95 = 1.425, which must be
        // booked as 1.43 to leave 15.67.
        enter("w_ware_stock", {"spmc=苹果 jhsl=3 spjj=6 zk=0.95"}, "果园");
        enter("w_ware_stock_modifyvalue_temp", {"spmc=苹果 sl=3 spjj2=5.5 zk=0.95"}, "果园");
        QCOMPARE(told("w_report_debt_group", "cb_3", "khmc ready_money"), "果园 15.67");
        QCOMPARE(told("w_report_debt", "cb_1", "compute_2 money_sum", "果园"), "17.1 17.1, -1.43 15.67");
        // Pays exactly what the report shows. Had the 1.425 been kept unrounded, half a cent would
        // remain and the supplier would still be listed. voucher() takes whole sums, hence
        // fillIn().
        fillIn("w_kestrin_outlay", {{"types", "支付欠款"}, {"khmc", "果园"}, {"ready_money", Decimal::parse("15.67")}});
        QCOMPARE(told("w_report_debt_group", "cb_3", "khmc ready_money"), "");
    }

    void aRepairEarnsLessItsParts()
    {
        enter("w_ware_stock", {"spmc=电机 jhsl=2 spjj=50"}, "五金厂", 100);
        const PreparedAnswers no;
        {
            // The block closes the order before it is opened again from the list, so liveWindow()
            // finds the right window later.
            const Desk order("w_repair_temp");
            order.find<Form>("dw_1")->rows().set(0, {{"khmc", "老王"}, {"spmc", "风扇"}});
            addLine(order, "spmc=电机 spsj=60", "cb_2", "dw_2");
            addLine(order, "spmc=换电机 je=20", "cb_4", "dw_3");
            order.press("cb_6");
        }
        const auto dayBook = [] { return told("w_report_day_query", "cb_6", "djsl je_qtsr je_day"); };
        // A stored order is not yet income, so the day book still shows nothing.
        QCOMPARE(dayBook(), "0 0 0");
        const Desk orders("w_repair_find");
        orders.press("cb_6");
        liveWindow("w_repair_temp")->findChild<QPushButton *>("cb_6")->click();
        // The part sells for 60 and the work for 20, which makes 80. The motor cost 50, so 30 are
        // left.
        QCOMPARE(dayBook(), "-50 80 30");
        QCOMPARE(told("w_report_month_query", "cb_6", "money_ml money_qtsr"), "0 80");
        QVERIFY(!told("w_report_in_ex_khmc", "cb_6", "khmc").contains("老王"));
    }

    void aGiftBoxCostsWhatGoesIntoIt()
    {
        enter("w_ware_stock", {"spmc=梨 jhsl=9 spjj=2.2", "spmc=纸盒 jhsl=9 spjj=4"}, "果园");
        PreparedAnswers answers;
        const Desk bill("w_commod_struct");
        bill.find<ChoiceBox>("ddlb_2")->lineEdit()->insert("礼盒");
        // The quantity is out of range, so the save is refused with a message. The window stays
        // open with its lines, and correcting the one cell is enough to save.
        addLine(bill, "spmc=梨 sl=9999999999", "cb_2");
        addLine(bill, "spmc=纸盒", "cb_2");
        bill.press("cb_1");
        QCOMPARE(answers.said(), QStringList("保存失败!\n金额超出范围"));
        bill.type(0, "sl", "2");
        bill.press("cb_1");
        // 2 × 2.2 + 1 × 4 = 8.4; the box, typed without a quantity, counts once.
        QCOMPARE(goodsNamed("礼盒")->number("spjj").text(), "8.4");
    }
};

// Unlike a test without a user interface, this one needs a full widget application, because it
// opens real windows.
QTEST_MAIN(BookkeeperTest)
#include "test_bookkeeper.moc"
