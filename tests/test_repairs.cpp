// uses: opsbench temp
#include "desk.h"
#include "test_person.h"

#include "books/costing.h"
#include "books/names.h"
#include "books/renaming.h"
#include "books/repairs.h"
#include "books/tables.h"
#include "frames/lists/form.h"
#include "frames/paper/documentcopy.h"
#include "frames/paper/printing.h"
#include "opsbench/register.h"
#include "temp/register.h"

namespace {

// A repair window, whose grids are named in each call.
struct Bench : Desk {
    using Desk::Desk;

    Rows &list(const char *name) const { return find<Grid>(name)->rows(); }
    Rows &order() const { return find<Form>("dw_1")->rows(); }
    // The totals of parts, labour and both together, as "54.00 20.00 74.00".
    QString totals() const { return text("je_stuff") + ' ' + text("je_man") + ' ' + text("je_sum"); }
    // enter() types into whatever has the focus, so a window must be active before a test types
    // into it. Another window may have taken the focus since.
    void activate() const
    {
        window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(window));
    }
    // Returns some columns of a grid, as "电池 2|外壳 1".
    QString shown(const char *name, const QString &names) const
    {
        QStringList result;
        for (const Record &row : recordsOf(list(name)))
            result << textOf(row, names);
        return result.join('|');
    }
    // Joins the named columns with spaces. The kind of the column decides how it is read: a number
    // that was never filled in shows as 0, an empty text as nothing, so two spaces in a row mean
    // an empty text between them.
    static QString textOf(const Record &row, const QString &names)
    {
        QStringList cells;
        for (const QString &name : names.split(' '))
            cells << (column(name).kind == Kind::Number ? row.number(name).text() : row.text(name));
        return cells.join(' ');
    }
};

// Types each text over what the box or cell holds, and presses Enter after it.
void enter(const QStringList &texts)
{
    for (const QString &text : texts) {
        // Enter moves the focus, so the focused widget is looked up anew for each text. This is
        // how one list of texts fills several cells in a row.
        QWidget *focused = QApplication::focusWidget();
        auto *edit = qobject_cast<QLineEdit *>(focused);
        // The focus may be on a widget that only contains the line edit, so its children are
        // searched too. Some line edit must be there, as the result is used without a check.
        edit = edit ? edit : focused->findChild<QLineEdit *>();
        edit->selectAll();
        edit->insert(text);
        press(Qt::Key_Return);
    }
}

// Returns the named columns of the stored rows of set 甲, in the order of their ids, with "|"
// between rows. The last argument is appended to the condition as it is, so it has to begin with "
// and ". A table without matching rows gives an empty string.
QString storedIn(const QString &table, const QString &names, const QString &more = {})
{
    QStringList result;
    for (const Record &row : database().rows("select * from " + table + " where cac_name='甲'" + more + " order by id"))
        result << Bench::textOf(row, names);
    return result.join('|');
}

// Takes in all columns of all listed tables in a fixed order, so two equal results mean that
// nothing stored has changed in between.
QStringList wholeBooks()
{
    QStringList result;
    for (const Table &table : tables()) {
        for (const Record &row : database().rows("select * from " + table.name + " order by id"))
            result << table.name + Bench::textOf(row, row.columns().join(' '));
    }
    return result;
}

// Returns the status, the batteries in stock, the client's debt and the money journal.
QString standing()
{
    // The parts are separated by commas, and an empty one stays visible. "在修,10,200," is an order
    // in repair with an empty money journal, and ",10,200," means that the order is gone as well.
    return storedIn("repair_title", "djflag") + ',' + stockOnHand("电池", "仓库").text() + ',' +
           partyBalance("report_cred", "红星商店").text() + ',' + storedIn("in_ex_log", "types bank ready_money");
}

// Stores an order with two batteries at 30 and a check at 20.
void keep(const QString &number, const QString &status = InRepair, const QString &machine = "收音机")
{
    // The day comes from the first eight characters of the number, and 80000 seconds put the time
    // at 22:13:20. Filters by day therefore have to include the late evening.
    const QDateTime day = QDate::fromString(number.left(8), "yyyyMMdd").startOfDay().addSecs(80000);
    // Two batteries at 30 without discount and a check at 20 make 80. The check is named after the
    // last digit of the number, as 检测1, so a list of labour shows which order it belongs to.
    saveRepair({{"bh", number},
                {"rq", day},
                {"rq_in", day},
                {"djflag", status},
                {"khmc", "红星商店"},
                {"spmc", machine},
                {"mdmc", "仓库"},
                {"emp1", "小李"},
                {"emp2", "小王"}},
               {{{"spmc", "电池"}, {"mdmc", "仓库"}, {"sl", 2}, {"spsj", 30}, {"zk", 1}, {"xscb", 18}}},
               {{{"spmc", "检测" + number.right(1)}, {"je", 20}}}, Saving::New);
}

// The dates in these numbers are consecutive days, so the orders sort in this sequence and a
// single day picks out one of them.
const QString First = "20260301-0001", Second = "20260302-0002", Third = "20260303-0003";

} // namespace

// Drives the repair windows as a person would and compares what is stored afterwards. Each test
// starts from the books that init() fills: ten batteries in stock, a client who owes 200 and one
// labour price. That is why an untouched order reads "在修,10,200,".
class RepairsTest : public QObject
{
    Q_OBJECT

    QStringList m_printed;

private slots:
    void initTestCase()
    {
        registerOpsbenchWindows();
        registerTempWindows();
        // Instead of opening a dialog, this notes the title of the copy that would be printed, so
        // tests can check which papers were asked for and in what order.
        registerChooser("w_printchoose", [this](const Record &arguments) {
            m_printed << documentCopy(arguments.text("types"), arguments.text("bh"))->title;
            return std::nullopt;
        });
        registerChooser("w_print_preview", [this](const Record &arguments) {
            m_printed << arguments.value("pages").value<Printable>().title;
            return std::nullopt;
        });
    }
    void init()
    {
        openFreshSet();
        // The same test object serves all tests, so titles from the previous one would otherwise
        // remain.
        m_printed.clear();
        // The catalogue has batteries at a cost of 17 while the stock below has them at 18. The
        // difference shows which of the two a window has used.
        store("commod", {{"spmc", "电池"}, {"spdw", "节"}, {"spjj", 17}, {"spsj1", 30}});
        store("commod", {{"spmc", "收音机"}, {"spbh", "R1"}, {"ggxh", "便携"}, {"splb", "家电"}});
        store("stock_log", {{"bh", ""},
                            {"rq", "2026-01-01 00:00:00"},
                            {"types", "期初库存"},
                            {"spmc", "电池"},
                            {"mdmc", "仓库"},
                            {"jhsl", 10},
                            {"spjj", 18}});
        store("report_cred", {{"khmc", "红星商店"}, {"ready_money", 200}});
        store("repair_man_list", {{"spmc", "检测"}, {"spsj", 20}});
    }
    void cleanup() { closeWindowsAndBooks(); }

    void anOrderFromIntakeToDeletion()
    {
        PreparedAnswers person({Answer::Yes});
        // The hub stays open through the whole test, so the checks on it also show that it follows
        // what other windows store.
        const Bench hub("w_repair_find");
        QString number;
        {
            const Bench order("w_repair_temp");
            order.activate();
            number = order.number();
            QCOMPARE(QApplication::focusWidget()->objectName(), "linkman");
            order.find<Form>("dw_1")->go("khmc");
            enter({"红星商店", "老张"});
            order.press("cb_2");
            enter({"电池", "2", "30", "90"});
            // Two at 30 make 60, and the typed 90 is a discount in percent, kept as 0.9, which
            // leaves 54. The cost of 18 is that of the stock, not the 17 of the catalogue.
            QCOMPARE(order.shown("dw_2", "zk je zkje xscb ggdw"), "0.9 60 54 18 节");
            order.press("cb_4");
            enter({"检测"});
            // The check has brought its listed price of 20, so the total is already right before
            // an amount is typed.
            QCOMPARE(order.totals(), "54.00 20.00 74.00");
            // The cursor has moved on to the amount, so this overwrites the listed 20 with 25.
            enter({"25"});
            order.press("cb_4");
            enter({"更换电池", "40"});
            // The labour is now 25 and 40, which with parts for 54 makes 119.
            QCOMPARE(order.totals(), "54.00 65.00 119.00");
            order.press("cb_6");
            QCOMPARE(person.said(), QStringList("是否打印维修受理单?"));
        }
        QCOMPARE(standing(), "在修,10,200,");
        // No machine was entered, and the order is stored with "--" in its place. The sum in words
        // stays empty until the pick-up.
        QCOMPARE(storedIn("repair_title", "khmc linkman spmc spflag je_stuff je_man je_sum je_dep money_char"),
                 "红星商店 老张 -- 维修 54 65 119 0 ");
        QCOMPARE(hub.shown("dw_1", "djbh") + hub.shown("dw_3", "spmc"), number + "检测|更换电池");

        // Settles the order with another quantity of batteries. The word 取机 after the number opens
        // the window for the pick-up, where the same button takes the money.
        const auto pickUp = [&](const QString &quantity) {
            const Bench order("w_repair_temp", number + " 取机");
            order.activate();
            QCOMPARE(order.find<QPushButton>("cb_6")->text(), "收  款");
            order.find<Grid>("dw_2")->go(0, "sl");
            enter({quantity});
            // Drops the messages so far, so that the comparison below sees only those of the
            // settlement.
            person.said();
            person.next({Answer::Yes});
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_S, Qt::AltModifier);
            QCOMPARE(person.said(), QStringList({"结算金额已计入现金收入！", "是否打印维修结算单?"}));
        };
        // Takes the pick-up back and checks that no trace of it is left in the stock, the journal
        // or the order. It returns the order to repair, so that pickUp() can be run on it again.
        const auto undo = [&] {
            const Bench pickedUp("w_repair_title_h");
            person.next({Answer::Yes});
            pickedUp.press("cb_4");
            QCOMPARE(person.said(), QStringList("是否撤销维修单 " + number + " 的取机？"));
            QCOMPARE(pickedUp.list("dw_1").count() + pickedUp.list("dw_2").count(), 0);
            QCOMPARE(standing() + storedIn("income_outlay", "bh"), "在修,10,200,");
            // Both columns are empty again, so only the space between them remains.
            QCOMPARE(storedIn("repair_title", "rq_out money_char"), " ");
            QCOMPARE(hub.shown("dw_1", "djbh"), number);
        };
        pickUp("2");
        QCOMPARE(standing(), "取机,8,200,营业收入 现金 119");
        // The parts leave the stock as a negative receipt: minus two at a cost of 18 is minus 36.
        QCOMPARE(storedIn("stock_log", "bh jhsl spjj jhje khmc bz", " and types='维修'"),
                 number + " -2 18 -36 红星商店 维修单" + number);
        QCOMPARE(storedIn("income_outlay", "khmc account_rec money_char"), "维修单" + number + " 119 壹佰壹拾玖元整");
        QCOMPARE(storedIn("in_ex_log", "in_ex_flag") + storedIn("repair_title", "money_char"), "是壹佰壹拾玖元整");
        // The order has left the hub's lists of orders and parts. The only status still on offer
        // is that of the picked-up orders.
        QCOMPARE(hub.shown("dw_1", "djbh") + hub.shown("dw_2", "spmc") + hub.shown("dw_5", "djflag"), "取机");
        undo();
        pickUp("3");
        // Three batteries come to 90, less the discount 81, and with labour of 65 that is 146. The
        // stock falls from ten to seven, not from eight, as the first pick-up was undone.
        QCOMPARE(standing(), "取机,7,200,营业收入 现金 146");
        undo();
        person.next({Answer::Yes});
        hub.press("cb_5");
        QCOMPARE(person.said(), QStringList("您确定要删除维修单 " + number + " ？"));
        QCOMPARE(standing() + storedIn("repair_mx", "djbh") + storedIn("repair_man", "djbh"), ",10,200,");
        // The labour prices outlive the order they came from: the typed 25 has replaced the listed
        // 20, and the new item has joined the list.
        QCOMPARE(storedIn("repair_man_list", "spmc spsj"), "检测 25|更换电池 40");
        // The income was booked under a name that starts with 维修单, and this must not turn up among
        // the parties.
        QVERIFY(!isPartOfName(Role::Party, "维修单"));
        // One intake and two settlements were printed. Undoing and deleting print nothing.
        QCOMPARE(m_printed, QStringList({"维修受理单", "维修结算单", "维修结算单"}));
    }

    void aSettlementTakesThePickedDayAndNamesBothEmployees()
    {
        keep(First);
        const PreparedAnswers person;
        const Bench order("w_repair_temp", First + " 取机");
        order.find<DateBox>("uo_1")->setDate({2026, 3, 9});
        order.press("cb_6");
        // The money goes under the second employee and the stock under the first. Sixteen
        // characters cover both names and the day but leave out the time.
        QCOMPARE(storedIn("in_ex_log", "empname ywy rq").left(16), "小王 小王 2026-03-09");
        QCOMPARE(storedIn("stock_log", "empname rq", " and types='维修'").left(13), "小李 2026-03-09");
        QCOMPARE(storedIn("repair_title", "rq_in").left(10), "2026-03-01");
        // Only the bookings take the picked day. The order itself records the day on which it was
        // really handed over.
        QCOMPARE(storedIn("repair_title", "rq_out").left(10), QDate::currentDate().toString(Qt::ISODate));
    }

    void anOrderWithoutLinesIsSettledAndPrinted()
    {
        PreparedAnswers person({Answer::Yes});
        const Bench order("w_repair_temp");
        const QString number = order.number();
        // Closing a new order asks whether to save it, and the prepared Yes stores it although it
        // has no lines.
        QVERIFY(order.window->close());
        QCOMPARE(person.said().first(), "正在编辑的单据尚未保存，是否保存?");
        const auto pages = [&] {
            const Printable sheet = documentPages(RepairKind, number).value();
            return Pages(sheet.layOut(defaultSetup(sheet.landscape))).count();
        };
        QVERIFY(pages() == 1 && documentCopy(RepairKind, number)->total.isNull());
        QVERIFY(openWindow("w_repair_temp", number + " 取机")->close()); // The answer is No.
        QCOMPARE(standing() + QString::number(person.said().size()), "在修,10,200,1");
        Bench("w_repair_temp", number + " 取机").press("cb_6");
        // Even a settlement of nothing is entered in the journal, with an amount of 0, and the
        // stock is not touched.
        QCOMPARE(standing(), "取机,10,200,营业收入 现金 0");
        QCOMPARE(pages(), 1);
        person.next({Answer::Yes});
        Bench("w_repair_title_h").press("cb_1");
        QCOMPARE(person.said().last(), "是否打印维修单 " + number + " ？");
        QCOMPARE(m_printed.size(), 1);
    }

    void aPartTakesTheRetailPriceAndTheOrdersWarehouse()
    {
        // Batteries were just sold to someone else at 28. The repair must still offer the retail
        // price of 30 and not that of the last sale.
        saveDocument(documentKind("销售"), {{"bh", First}, {"rq", QDateTime::currentDateTime()}, {"khmc", "别人"}},
                     {{{"spmc", "电池"}, {"mdmc", "仓库"}, {"xssl", 1}, {"spsj", 28}, {"zk", 1}, {"xscb", 18}}},
                     Saving::New);
        const PreparedAnswers person;
        const Bench order("w_repair_temp");
        order.activate();
        order.find<Form>("dw_1")->go("mdmc");
        enter({"维修间"});
        order.press("cb_2");
        enter({"电池"});
        QCOMPARE(order.shown("dw_2", "spmc spsj mdmc"), "电池 30 维修间");
        order.find<Grid>("dw_2")->go(0);
        order.press("cb_3");
        // Removing the only part has to bring the totals back to zero.
        QCOMPARE(order.totals(), "0.00 0.00 0.00");
    }

    void aPartIsFoundByAPieceOfItsName()
    {
        const Bench order("w_repair_temp");
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
            order.activate();
            order.press("cb_2");
            // The finder opens while the name is being entered, so whoever answers it must be in
            // place beforehand. Enter takes the goods it found, Escape leaves it without a choice.
            const Person person("w_ware_stock_spmc_find", [key](QWidget &) { press(key); });
            enter({"池"});
            // Whichever key closed the finder, the cursor goes on to the quantity.
            QCOMPARE(order.find<Grid>("dw_2")->currentColumn(), "sl");
        }
        order.activate();
        order.press("cb_2");
        enter({"导线"}); // No goods contain this, so no finder opens.
        // The accepted finder gave the full name with price and cost. The cancelled one left the
        // typed piece, with neither.
        QCOMPARE(order.shown("dw_2", "spmc spsj xscb"), "电池 30 18|池 0 0|导线 0 0");
    }

    // Each case is an amount at the intake, one at the pick-up, and the price that is listed then.
    void aFavourChangesNoLabourPrice()
    {
        const PreparedAnswers person;
        // The cases build on each other. The first raises the listed 20 to 25 at the intake, and
        // its 16 at the pick-up changes nothing; the second then finds 25 and gives the work away
        // twice. An item that is still unlisted takes its price from the pick-up, as the third
        // case shows with 80.
        const std::tuple<const char *, const char *, const char *, int> cases[] = {
            {"检测", "25", "16", 25}, {"检测", "0", "0", 25}, {"打蜡", "0", "80", 80}, {"打蜡", "80", "0", 80}};
        for (const auto &[item, taken, paid, listed] : cases) {
            QString number;
            // The first pass has no number yet and takes in a new order. The second picks up that
            // same order.
            for (const char *amount : {taken, paid}) {
                const Bench order("w_repair_temp", number.isEmpty() ? number : number + " 取机");
                order.activate();
                if (number.isEmpty()) {
                    order.press("cb_4");
                    enter({item});
                }
                // Has to be read before the window is gone, since the next pass opens the order by
                // it.
                number = order.number();
                order.find<Grid>("dw_3")->go(0, "je");
                enter({amount});
                order.press("cb_6");
            }
            QCOMPARE(storedIn("repair_man", "je", " and djbh='" + number + "'"), paid);
            QCOMPARE(labourPrice(item), Decimal(listed));
        }
    }

    void aPickUpTellsThePartsThatTheCatalogueLacks()
    {
        keep(First);
        PreparedAnswers person;
        {
            // Without the word 取机 the stored order is opened to be amended, not settled.
            const Bench order("w_repair_temp", First);
            order.activate();
            order.press("cb_2");
            enter({"导线", "3"});
            order.press("cb_6");
        }
        // The intake accepts an unknown part without a word about it. Only the pick-up asks.
        QCOMPARE(person.said(), QStringList("是否打印维修受理单?"));
        const Bench order("w_repair_temp", First + " 取机");
        order.press("cb_6");
        // No answer was prepared for this question, so it isn't confirmed and the order stays in
        // repair.
        QCOMPARE(person.said(), QStringList("是否确认保存单据?\n新商品：导线"));
        QCOMPARE(standing(), "在修,10,200,");
        person.next({Answer::Yes});
        order.press("cb_6");
        // The wires were entered without a price, so the income is still 60 for batteries and 20
        // for labour.
        QCOMPARE(standing(), "取机,8,200,营业收入 现金 80");
        QVERIFY(!isName(Role::Goods, "导线"));
    }

    void aPartCostsWhatTheStockCostsAtThePickUp()
    {
        keep(First);
        PreparedAnswers person;
        const auto stockUp = [](int quantity, int price) {
            store("stock_log", {{"bh", ""},
                                {"rq", "2026-02-01 00:00:00"},
                                {"types", "期初库存"},
                                {"spmc", "电池"},
                                {"mdmc", "仓库"},
                                {"jhsl", quantity},
                                {"spjj", price}});
        };
        // Settles the order and returns the cost that the stock journal and the order's own line
        // then hold. Both have to agree.
        const auto costAtPickUp = [] {
            Bench("w_repair_temp", First + " 取机").press("cb_6");
            const QString cost = storedIn("stock_log", "spjj", " and types='维修'");
            return cost + ' ' + storedIn("repair_mx", "xscb");
        };
        stockUp(10, 24);
        // Ten at 18 and ten at 24 average 21. The 18 that the order was stored with no longer
        // counts.
        QCOMPARE(costAtPickUp(), "21 21");
        // A settled order can't be settled again, so the pick-up is undone before the next one.
        undoPickUp(First);
        stockUp(20, 30);
        // Ten at 18, ten at 24 and twenty at 30 are worth 1020, and divided by forty that is 25.5.
        QCOMPARE(costAtPickUp(), "25.5 25.5");
        undoPickUp(First);
        database().run("delete from stock_log");
        database().run("delete from commod"); // The books no longer know what a battery costs.
        person.next({Answer::Yes});
        // With neither stock nor catalogue to ask, the part keeps the cost that its line already
        // had. The prepared Yes confirms goods that the catalogue lacks.
        QCOMPARE(costAtPickUp(), "25.5 25.5");
        undoPickUp(First);
        store("commod", {{"spmc", "电池"}, {"spjj", 17}});
        stockUp(5, 0); // These were a present, and the next ones cost the usual price again.
        // The stock now has a cost of 0, which isn't taken as the price of a battery, so the 17 of
        // the catalogue is used.
        QCOMPARE(costAtPickUp(), "17 17");
    }

    void enterKeepsThePricesOfALineWhoseNameStays()
    {
        keep(First);
        // Both listed prices now differ from those in the order. If Enter fetched prices for an
        // unchanged name, 99 would appear in the totals below.
        database().run("update commod set spsj1=?", {Decimal(99)});
        database().run("update repair_man_list set spsj=?", {Decimal(99)});
        // The right is set before the window opens, and the column with the cost has to be hidden
        // in it.
        gstr_right[rt_hide_cost] = "Y";
        PreparedAnswers person;
        const Bench order("w_repair_temp", First);
        order.activate();
        for (const char *name : {"dw_2", "dw_3"}) {
            order.find<Grid>(name)->go(0, "spmc");
            press(Qt::Key_Return);
        }
        QCOMPARE(order.totals(), "60.00 20.00 80.00");
        QVERIFY(order.find<Grid>("dw_2")->isColumnHidden(order.list("dw_2").column("xscb")));
        QVERIFY(order.window->close());
        // Enter on an unchanged name must not count as an edit either, so closing asks nothing.
        QCOMPARE(person.said(), QStringList());

        const Bench fresh("w_repair_temp");
        fresh.activate();
        fresh.press("cb_4");
        enter({"检测1", "40"});
        fresh.find<Grid>("dw_3")->go(0, "spmc");
        press(Qt::Key_Return);
        // The same holds for an order that isn't stored yet: the typed 40 survives a second Enter
        // on the name.
        QCOMPARE(fresh.totals(), "0.00 40.00 40.00");
    }

    void theMachineComesFromTheCatalogue()
    {
        const Bench order("w_repair_temp");
        order.activate();
        for (const char *typed : {"收音", "收音机"}) {
            // Empties the name and the code, so that the second pass can't succeed with what the
            // first one filled in.
            order.order().set(0, {{"spmc", ""}, {"spbh", ""}});
            order.activate();
            order.find<Form>("dw_1")->go("spmc");
            const Person person("w_ware_stock_spmc_find", [](QWidget &) { press(Qt::Key_Return); });
            enter({typed});
            // A piece of the name and the whole name must lead to the same machine. The two spaces
            // enclose the colour column, which is empty.
            QCOMPARE(Bench::textOf(order.order().record(0), "spmc spbh spys ggxh splb"), "收音机 R1  便携 家电");
        }
    }

    void enterLeadsFromTheHeaderToTheFirstPart()
    {
        const Bench order("w_repair_temp");
        order.activate();
        order.find<Form>("dw_1")->go("emp1");
        // Two presses of Enter lead through the rest of the header into the parts. No button is
        // pressed to add a line, so the battery typed next shows that one was ready.
        type("\r\r");
        enter({"电池"});
        QCOMPARE(order.shown("dw_2", "spmc spsj"), "电池 30");
    }

    // Each row names a grid or form, the column to be emptied in an otherwise complete order, and
    // the message expected for it.
    void anIncompleteOrderIsRefused_data()
    {
        QTest::addColumn<QString>("control");
        QTest::addColumn<QString>("column");
        QTest::addColumn<QString>("fault");
        QTest::newRow("machine") << "dw_1"
                                 << "spmc"
                                 << "商品名称不能空缺!";
        QTest::newRow("part") << "dw_2"
                              << "spmc"
                              << "第1行材料名称不能空缺!";
        QTest::newRow("discount") << "dw_2"
                                  << "zk"
                                  << "第1行数量、价格、折扣不能空缺!";
        QTest::newRow("labour") << "dw_3"
                                << "spmc"
                                << "第1行人工收费项目不能空缺!";
        QTest::newRow("amount") << "dw_3"
                                << "je"
                                << "第1行金额不能空缺!";
    }
    void anIncompleteOrderIsRefused()
    {
        QFETCH(QString, control);
        QFETCH(QString, column);
        QFETCH(QString, fault);
        keep(First);
        PreparedAnswers person({Answer::Yes});
        const Bench order("w_repair_temp", First + " 取机");
        (control == "dw_1" ? order.order() : order.list(qPrintable(control))).set(0, column, {});
        // The prepared Yes asks for the save, and since the save is refused the window has to stay
        // open with the work in it.
        QVERIFY(!order.window->close());
        QCOMPARE(person.said().last(), fault);
        QCOMPARE(standing(), "在修,10,200,");
    }

    void aFailureAnywhereChangesNothing()
    {
        keep(First);
        PreparedAnswers person;
        // Lets the first statement fail, then the second, and so on until the action gets through,
        // and compares the whole books after each failure. This reaches every point at which a
        // half-finished action could be left behind.
        const auto failsUntilDone = [&](const Bench &bench, const char *button, const QString &failure) {
            const QStringList before = wholeBooks();
            for (int statement = 1;; ++statement) {
                PreparedAnswers yes({Answer::Yes});
                database().failAfter(statement);
                bench.press(button);
                // Turned off before the books are read, or the comparison itself could run into
                // the failure.
                database().failAfter(0);
                if (yes.said().filter(failure).isEmpty()) {
                    // Success on the sixth attempt or later means that at least five failures were
                    // really tried. An action that never met one would otherwise pass.
                    QVERIFY(statement > 5);
                    return;
                }
                QCOMPARE(wholeBooks(), before);
            }
        };
        failsUntilDone(Bench("w_repair_temp", First + " 取机"), "cb_6", "保存失败!");
        QCOMPARE(standing(), "取机,8,200,营业收入 现金 80");
        // The three actions follow the life of one order: the undo needs the pick-up that has just
        // succeeded, and the deletion needs the order back in repair.
        failsUntilDone(Bench("w_repair_title_h"), "cb_4", "撤销失败!");
        QCOMPARE(standing(), "在修,10,200,");
        failsUntilDone(Bench("w_repair_find"), "cb_5", "删除失败!");
        QCOMPARE(standing(), ",10,200,");
    }

    void anOutdatedWindowWipesNoSettlement()
    {
        keep(First);
        PreparedAnswers person;
        // Both windows have read the order while it was still in repair, and they don't learn of
        // the change made below.
        const Bench hub("w_repair_find"), order("w_repair_temp", First + " 取机");
        deleteDocument(documentKind(RepairKind), First); // Another program picks it up.
        keep(First, PickedUp);
        // Taken after the other program's change, since it is that settlement which has to
        // survive.
        const QStringList before = wholeBooks();
        const QString refusal = "维修单 " + First + " 已经取机";
        order.press("cb_6");
        QCOMPARE(person.said(), QStringList("保存失败!\n" + refusal));
        // The refused window is still open and would spoil the later check that the hub opens
        // none.
        delete order.window;
        person.next({Answer::Yes});
        hub.press("cb_5");
        QCOMPARE(person.said().last(), "删除失败!\n" + refusal);
        hub.press("cb_4");
        QCOMPARE(person.said(), QStringList(refusal));
        // The hub opens no window for an order that is already picked up, and it drops the order
        // from its list.
        QVERIFY(!liveWindow("w_repair_temp") && hub.list("dw_1").count() == 0);
        QCOMPARE(wholeBooks(), before);
    }

    void theHubFiltersAndKeepsItsPlace()
    {
        keep(First);
        // The apostrophe in the name would break a filter that put it between quotes unchanged.
        keep(Second, InRepair, "Tom's");
        keep(Third, InRepair, "Tom's");
        keep("20260304-0004", PickedUp, "电视");
        PreparedAnswers person;
        const Bench hub("w_repair_find");
        // The first order is the current one at the start, as its labour 检测1 shows, and no machine
        // is chosen yet.
        QCOMPARE(hub.shown("dw_5", "djflag") + hub.shown("dw_3", "spmc"), "在修|取机检测1");
        QCOMPARE(hub.find<Grid>("dw_4")->currentRow(), -1);
        const auto chooseMachine = [&](const QString &name) {
            hub.find<Grid>("dw_4")->go(hub.list("dw_4").find({{"spmc", Condition::Equals, name}}));
            QTest::keyClick(hub.find<Grid>("dw_4"), Qt::Key_Return);
        };
        chooseMachine("Tom's");
        hub.grid()->go(1);
        hub.press("cb_6");
        QCOMPARE(liveWindow("w_repair_temp")->parameter(), Third + " 取机");
        closeWindow("w_repair_temp");
        // After the order window has closed, both the chosen machine and the current row are still
        // the same: two orders are listed and the labour is that of the third.
        QCOMPARE(hub.shown("dw_1", "djbh") + hub.shown("dw_3", "spmc"), Second + '|' + Third + "检测3");
        hub.press("cb_6");
        person.next({Answer::Yes});
        hub.press("cb_5"); // The open order goes with it.
        QVERIFY(!liveWindow("w_repair_temp"));
        // The deleted order was the last row, so the one before it becomes current.
        QCOMPARE(hub.shown("dw_1", "djbh") + hub.shown("dw_3", "spmc"), Second + "检测2");

        hub.find<Grid>("dw_5")->go(1);
        QCOMPARE(hub.shown("dw_4", "spmc"), "电视");
        chooseMachine("电视");
        // A picked-up order appears in neither list, though its machine can be chosen and is named
        // in the sums.
        QCOMPARE(hub.list("dw_1").count() + hub.list("dw_2").count(), 0);
        QVERIFY(hub.text("sums").contains("电视"));
    }

    void theSavedOrderIsTheCurrentOne()
    {
        keep(First);
        keep(Second, InRepair, "Tom's");
        keep(Third, PickedUp, "Tom's");
        PreparedAnswers person;
        const Bench hub("w_repair_find");
        // The number of the order in the hub's current row, which each step below is expected to
        // move or leave alone.
        const auto current = [&] { return hub.grid()->rows().text(hub.grid()->currentRow(), "djbh"); };
        QString taken;
        {
            const Bench order("w_repair_temp");
            taken = order.number();
            order.press("cb_6");
        }
        QCOMPARE(current(), taken);
        Bench("w_repair_temp", First).press("cb_6");
        QCOMPARE(current(), First);
        Bench("w_repair_temp", Second).press("cb_7"); // It was only looked at.
        QCOMPARE(current(), First);
        person.next({Answer::Yes});
        Bench("w_repair_title_h").press("cb_4");
        // Only the third order was picked up, so it is the one undone. Back in repair, it becomes
        // the current one.
        QCOMPARE(current(), Third);

        hub.find<Grid>("dw_4")->go(hub.list("dw_4").find({{"spmc", Condition::Equals, "Tom's"}}));
        QTest::keyClick(hub.find<Grid>("dw_4"), Qt::Key_Return);
        QCOMPARE(hub.shown("dw_1", "djbh"), Second + '|' + Third);
        Bench("w_repair_temp", Second + " 取机").press("cb_6");
        // The settled order leaves the list, and the remaining one for that machine becomes
        // current. The choice of machine stays in force.
        QCOMPARE(hub.shown("dw_1", "djbh") + ' ' + current(), Third + ' ' + Third);
        Bench("w_repair_temp", First).press("cb_6"); // It is for another machine.
        // The saved order doesn't fit the chosen machine. To make it current the hub gives up that
        // choice, and so the orders for other machines return as well.
        QCOMPARE(hub.shown("dw_1", "djbh") + ' ' + current(), First + '|' + Third + '|' + taken + ' ' + First);
        QVERIFY(!hub.text("sums").contains("Tom's"));
    }

    void theUndoNeedsRightsAndARow()
    {
        keep(First, PickedUp);
        keep(Second, PickedUp);
        PreparedAnswers person;
        const Bench list("w_repair_title_h");
        QCOMPARE(list.list("dw_1").count(), 2);
        // Both ends of the period are set to the same day. The order of that day is from 22:13:20,
        // so the last day has to count in full.
        for (DateBox *box : list.window->findChildren<DateBox *>())
            box->setDate({2026, 3, 2});
        list.press("cb_3");
        QCOMPARE(list.shown("dw_1", "djbh"), Second);
        QWidget *rows = list.grid()->viewport();
        // The click falls into the empty corner below the only row. It must open nothing and say
        // nothing, as only two messages are expected in the end.
        QTest::mouseDClick(rows, Qt::LeftButton, {}, rows->rect().bottomLeft() + QPoint(5, -5));
        gstr_right[rt_repair] = "N";
        // Undoing needs the right to repairs, while opening the order with Enter needs the right
        // to modify documents. The rights are withdrawn one after the other, so each message can
        // be matched to its action.
        list.press("cb_4");
        gstr_right[rt_doc_modify] = "N";
        QTest::keyClick(list.grid(), Qt::Key_Return);
        QCOMPARE(person.said(), QStringList({"您没有维修业务操作权限!", "您没有单据修改操作权限!"}));
        QVERIFY(isPickedUp(Second));
    }

    void theLabourListClosesOnlyWhenStored()
    {
        PreparedAnswers person({Answer::Yes, Answer::No});
        const Bench list("w_repair_man_spmc");
        list.press("cb_1");
        // The second row gets a name that the list already has, and no price.
        list.type(1, "spmc", "检测");
        // The list isn't stored in this attempt, so the window must stay open and keep the new
        // row.
        QVERIFY(!list.window->close());
        person.next({Answer::Yes});
        list.press("cb_3");
        QCOMPARE(storedIn("repair_man_list", "idbh spmc spsj"), "1 检测 20|2 检测 0");
        // Two rows now bear this name, one at 20 and one at 0, and the price found for it is still
        // 20.
        QCOMPARE(labourPrice("检测"), Decimal(20));
    }
};

QTEST_MAIN(RepairsTest)
#include "test_repairs.moc"
