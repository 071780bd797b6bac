// uses: docbench opsbench system
// What only stocktaking, re-pricing, quotations, orders and production do.
#include "books/costing.h"
#include "books/names.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "opsbench/register.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"
#include "system/register.h"
#include "test_person.h"

// A line of apples, ready to be saved.
static void startWithApples(const Desk &desk)
{
    // The price of 5 goes in through setShared because this helper also serves windows whose rows
    // have no spjj2 column.
    desk.party("张三");
    desk.press("cb_1");
    desk.type(0, "spmc", "苹果");
    desk.rows().setShared(0, {{"spjj2", Decimal(5)}});
}

static QString storedApples(const DocumentKind &kind)
{
    const PreparedAnswers person({Answer::Yes});
    const Desk desk(kind.window);
    // Read before saving, while the window is certain to be there. Callers use the number to open
    // the stored document again.
    const QString number = desk.number();
    startWithApples(desk);
    desk.press("cb_3");
    return number;
}

// Checks the behaviour peculiar to stocktaking, price adjustments, quotations, orders and
// production issues and receipts, by operating their windows through Desk and reading the tables
// afterwards. Many tests first store a document with storedApples() and then open its amending
// window by number. PreparedAnswers has to exist before a question comes up, and each look at
// said() covers only what was asked since the previous one. Unless a test changes them, a line of
// apples has quantity 1 and price 6, from which most expected amounts follow.
class OtherDocumentsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { database().close(); }

    void aChangedHeaderAloneIsSaved_data()
    {
        QTest::addColumn<int>("movements");
        // The number is how many stock movements one line leaves behind: two for a price
        // adjustment, none for a quotation or order, one for production issues and receipts.
        QTest::newRow("库存调价") << 2;
        QTest::newRow("报价单") << 0;
        QTest::newRow("采购订单") << 0;
        QTest::newRow("领料出库") << 1;
        QTest::newRow("成品入库") << 1;
    }
    void aChangedHeaderAloneIsSaved()
    {
        const DocumentKind &kind = documentKind(QTest::currentDataTag());
        const QString number = storedApples(kind);
        // The user changes after the document was stored. Merely opening and closing it must not
        // count this as an edit, but a real change is saved under the new name.
        gstr_user.empname = "小李";
        PreparedAnswers person;
        QVERIFY(Desk(kind.amendWindow, number).window->close());
        QVERIFY(person.said().isEmpty());

        const Desk desk(kind.amendWindow, number);
        desk.find<EditBox>("sle_2")->setText("补记");
        desk.find<DateBox>("uo_1")->setDate({2026, 1, 5});
        // The first Yes agrees to save on closing, the second confirms the document.
        person.next({Answer::Yes, Answer::Yes});
        QVERIFY(desk.window->close());
        QCOMPARE(person.said().first(), "您所修改的信息尚未保存数据，是否保存?");
        // Whoever amends it is offered as its handler.
        QCOMPARE(database().texts("select substr(rq,1,10) || demo || empname from " + kind.header),
                 QStringList("2026-01-05补记小李"));
        // The movements must follow the header to its new date, even though no line was touched.
        QTEST(int(database().integer("select count(*) from stock_log where rq like '2026-01-05%'")), "movements");
    }

    void anAdjustmentThatNobodyChangedStaysAsItIs()
    {
        for (const char *types : {"库存损益", "库存调价"}) {
            const DocumentKind &kind = documentKind(types);
            const QString number = storedApples(kind);
            // Puts a recognisable past date and time into the header, so that any rewriting by the
            // save would show.
            database().run("update " + kind.header + " set rq='2026-01-05 09:00:00'");
            PreparedAnswers person({Answer::Yes});
            Desk(kind.amendWindow, number).press("cb_3");
            QCOMPARE(person.said(), QStringList("是否确认保存单据?"));
            QCOMPARE(database().text("select rq from " + kind.header), "2026-01-05 09:00:00");
        }
    }

    void stocktakingIsDatedByItsLastSave()
    {
        const DocumentKind &kind = documentKind("库存损益");
        const QString number = storedApples(kind);
        // Only the header is dated back, and the window shows that day. Once a quantity changes,
        // the save must use its own date and not the one displayed.
        database().run("update ware_stock_income_title set rq='2026-01-05 09:00:00'");
        const PreparedAnswers person({Answer::Yes});
        const Desk desk(kind.amendWindow, number);
        QCOMPARE(desk.find<DateBox>("uo_1")->date(), QDate(2026, 1, 5));
        desk.type(0, "tzsl", "4");
        desk.press("cb_3");
        // The day is taken from the stored header and not from the clock, so lines and movements
        // are compared with what this save really wrote. They carry the day with midnight as the
        // time.
        const QString day = database().text("select rq from ware_stock_income_title").left(10);
        QVERIFY(day != "2026-01-05");
        QCOMPARE(database().text("select rq from ware_stock_income_mx"), day + " 00:00:00");
        QCOMPARE(database().text("select rq from stock_log"), day + " 00:00:00");
    }

    void aStrayKeyMakesNoGainALoss()
    {
        const PreparedAnswers person;
        const Desk desk("w_ware_stock_income_temp");
        startWithApples(desk);
        // Neither entry is one of the two directions, so the line has to keep its gain of 1 and
        // its amount of 6.
        for (const char *stray : {"3", ""}) {
            desk.type(0, "flag", stray);
            QCOMPARE(desk.cells(0, "flag tzsl tzje"), "增加库存 1 6");
        }
        desk.type(0, "flag", "减少库存");
        QCOMPARE(desk.cells(0, "flag tzsl tzje"), "减少库存 -1 -6");
    }

    // Each row's name is also its script: column=value entries, typed from left to right. A
    // negative quantity turns the line into a loss, but a later plain figure turns it back into a
    // gain, as -5 then 4 gives 4 and 24. A loss chosen by the user in the flag column stays, so
    // the same figures then end at -4 and -24.
    void aMinusWritesOff_data()
    {
        QTest::addColumn<QString>("cells");
        const std::pair<const char *, const char *> cases[] = {
            {"tzsl=-5", "减少库存 -5 -30"},
            {"tzsl=-5 tzsl=4", "增加库存 4 24"},
            {"tzsl=-5 tzsl=-3 spmc=梨 tzsl=4", "增加库存 4 24"},
            {"tzsl=-5 flag=增加库存", "增加库存 5 30"},
            {"flag=减少库存 tzsl=-5 tzsl=4", "减少库存 -4 -24"},
            {"tzsl=-5 flag=增加库存 flag=减少库存 tzsl=4", "减少库存 -4 -24"},
            {"flag=减少库存 flag=增加库存 tzsl=-5 tzsl=4", "增加库存 4 24"},
        };
        for (const auto &[typed, cells] : cases)
            QTest::newRow(typed) << cells;
    }
    void aMinusWritesOff()
    {
        const PreparedAnswers person;
        const Desk desk("w_ware_stock_income_temp");
        startWithApples(desk);
        // Splits at the first equals sign: the column stands before it, the value after it.
        for (const QString &cell : QString(QTest::currentDataTag()).split(' '))
            desk.type(0, cell.section('=', 0, 0), cell.section('=', 1));
        QTEST(desk.cells(0, "flag tzsl tzje"), "cells");
    }

    void aStoredLossStaysOne()
    {
        PreparedAnswers person({Answer::Yes});
        const DocumentKind &kind = documentKind("库存损益");
        const Desk desk(kind.window);
        startWithApples(desk);
        desk.type(0, "tzsl", "-5");
        // A line added below a loss starts as a gain of 1 again, so the two together move -5 + 1 =
        // -4.
        desk.press("cb_1");
        QCOMPARE(desk.cells(1, "flag tzsl"), "增加库存 1");
        desk.type(1, "spmc", "苹果");
        const QString number = desk.number();
        desk.press("cb_3");
        QCOMPARE(stockOnHand("苹果"), Decimal(-4));

        person.next({Answer::Yes});
        const Desk again(kind.amendWindow, number);
        // After storing, the loss counts as chosen: a plain 3 now means -3, where an unsaved line
        // would have become a gain. With -2 on the other line the stock ends at -5.
        again.type(0, "tzsl", "3");
        again.type(1, "tzsl", "-2");
        again.press("cb_3");
        QCOMPARE(database().texts("select flag from ware_stock_income_mx"), QStringList({"减少库存", "减少库存"}));
        QCOMPARE(stockOnHand("苹果"), Decimal(-5));
    }

    void aFactorIsNoPercentage()
    {
        PreparedAnswers person;
        for (const char *window : {"w_ware_stock_income_temp", "w_ware_stock_modifyvalue_temp"}) {
            const Desk desk(window);
            startWithApples(desk);
            // 2 is already refused, while 1.99 below is accepted. A refused entry leaves the
            // factor at 1.
            for (const char *percentage : {"95", "2"}) {
                desk.type(0, "zk", percentage);
                QCOMPARE(person.said(), QStringList("折扣是系数，九五折请填 0.95"));
                QCOMPARE(desk.cells(0, "zk"), "1");
            }
            // This starts with the letter O and not a zero, so it is rejected as no number at all,
            // with a different message.
            desk.type(0, "zk", "O.95");
            QCOMPARE(person.said(), QStringList("“O.95”不是有效的数字，请重新输入!"));
            desk.type(0, "zk", "1.99");
            QCOMPARE(desk.cells(0, "zk"), "1.99");
        }
    }

    void newGoodsEnterTheCatalogueAtTheirCost()
    {
        const PreparedAnswers person({Answer::Yes});
        const Desk desk("w_ware_stock_income_temp");
        desk.press("cb_1");
        // Pears aren't in the catalogue yet, so the price typed here becomes their cost there.
        desk.type(0, "spmc", "梨");
        desk.type(0, "spjj", "2.5");
        desk.press("cb_3");
        QCOMPARE(goodsNamed("梨")->number("spjj").text(), "2.5");
    }

    void aNewPriceIsNotForgotten()
    {
        PreparedAnswers person;
        const Desk desk("w_ware_stock_modifyvalue_temp");
        startWithApples(desk);
        // Each call reuses the same window, which works because a refused or declined save leaves
        // it open. The last message tells how the attempt ended.
        const auto saved = [&](const char *spjj2, const QList<Answer> &answers) {
            desk.type(0, "spjj2", spjj2);
            person.next(answers);
            desk.press("cb_3");
            return person.said().last();
        };
        QCOMPARE(saved("", {Answer::Yes}), "第1行价格、数量、折扣等不能空缺!");
        // A price of 0 is allowed but needs a second Yes after the usual confirmation. Declining
        // it leaves the catalogue at 6.
        QCOMPARE(saved("0", {Answer::Yes, Answer::No}), "第1行新进价为0，是否继续保存?");
        QCOMPARE(goodsNamed("苹果")->number("spjj"), Decimal(6));
        QCOMPARE(saved("0", {Answer::Yes, Answer::Yes}), "库存进价已更新，差价金额冲减应付帐款!");
        QCOMPARE(goodsNamed("苹果")->number("spjj"), Decimal(0));
        // Going from 6 to 0 on one unit lowers what is owed to the supplier by 6.
        QCOMPARE(partyBalance("report_debt", "张三"), Decimal(-6));
    }

    void noFigureGivesAHiddenCostAway()
    {
        gstr_right[rt_hide_cost] = "Y";
        for (const char *name : {"w_ware_stock_income_temp", "w_ware_stock_modifyvalue_temp", "w_ware_stock_temp",
                                 "w_ware_stock_strcuct_ck", "w_ware_stock_strcuct_rk", "w_ware_stock_setvalue"}) {
            const Desk desk(name);
            startWithApples(desk);
            // Makes quantity and factor both 1, typing into zk where the rows have no jhsl. Costs
            // here are 5 or 6, so any visible number other than 1 would be a cost or an amount
            // that reveals it.
            desk.type(0, !desk.rows().has("jhsl") ? "zk" : "jhsl", "1.0");
            for (const Column &column : desk.grid()->visibleColumns()) {
                // The inner brackets join the space to the column name first. Without them the
                // space would be added to the char pointer as an offset.
                QVERIFY2(column.kind != Kind::Number || desk.rows().number(0, column.name) == 1,
                         qPrintable(name + (' ' + column.name)));
            }
        }
    }

    // It moved nothing, so nobody counts on its being gone.
    void aQuotationOrOrderDeletedMeanwhileIsStoredAgain()
    {
        for (const char *types : {"报价单", "采购订单"}) {
            const DocumentKind &kind = documentKind(types);
            const QString number = storedApples(kind);
            const Desk desk(kind.amendWindow, number);
            // Deleted while the amending window already holds its contents, so the save finds no
            // stored document and has to write it anew under the same number.
            deleteDocument(kind, number);
            const PreparedAnswers person({Answer::Yes});
            desk.press("cb_3");
            QVERIFY(isStored(kind, number));
        }
    }

    void materialIsIssuedByItsBill()
    {
        // One basket takes 4 apples and half a rope. Apples are listed at 3 here but at 6 in the
        // catalogue, which shows below which price wins.
        store("commod_struct", {{"spmcfl", "果篮"}, {"spmc", "苹果"}, {"sl", Decimal(4)}, {"spjj", Decimal(3)}});
        store("commod_struct",
              {{"spmcfl", "果篮"}, {"spmc", "绳"}, {"sl", Decimal::parse("0.5")}, {"spjj", Decimal(10)}});
        registerChooser("w_query_struct", [](const Record &) {
            return std::optional(Record{{"spmcfl", "果篮"}, {"sl", Decimal::parse("2.5")}});
        });
        const PreparedAnswers person({Answer::Yes});
        const Desk desk("w_ware_stock_strcuct_ck");
        QVERIFY(QTest::qWaitForWindowActive(desk.window));
        type("\r\r"); // past handler and remark, to a line that waits for its goods
        QCOMPARE(desk.rows().count(), 1);
        desk.press("cb_5");
        // For 2.5 baskets that is 10 apples at the catalogue's 6, making 60, and 1.25 ropes at the
        // bill's own 10, making 12.5. The empty line that was waiting is used up.
        QCOMPARE(desk.cells(0, "spmc mdmc jhsl zk zkje"), "苹果 仓库 10 1 60");
        QCOMPARE(desk.cells(1, "spmc mdmc jhsl zk zkje"), "绳 仓库 1.25 1 12.5");
        // Choosing the same bill again appends two more lines and doesn't merge them, so saving
        // issues 2 x 10 = 20 apples and drives the stock to -20.
        desk.press("cb_5");
        QCOMPARE(desk.rows().count(), 4);
        QCOMPARE(desk.grid()->currentColumn(), "jhsl");
        desk.press("cb_3");
        QCOMPARE(stockOnHand("苹果"), Decimal(-20));
    }
};

QTEST_MAIN(OtherDocumentsTest)
#include "test_otherdocuments.moc"
