// uses: docbench
// What the window of a goods document does while it is filled in; test_documents.cpp looks at what it stores.
#include "books.h"
#include "books/names.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "runtime/controls/questions.h"
#include "test_person.h"

#include <QAbstractItemView>

// Drives the windows through Desk as a person would, by buttons, cells and keys, and reads back
// cells, messages and now and then a stored row. Books are opened anew by init for each test and
// each data row, so figures such as a debt of 110 can be written out by hand. A box of apples
// costs 6, sells at 10 and starts with quantity 1 and discount 1.
class DocumentEntryTest : public QObject
{
    Q_OBJECT

    static void startWithApples(const Desk &desk, const QString &party = "张三")
    {
        // The party goes in first because cb_1 refuses to add a line without one, as
        // whatIsMissingIsSaid shows.
        desk.party(party);
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
    }

    // The number of a stored document of one box of apples.
    static QString stored(const DocumentKind &kind)
    {
        // Answers the confirmation that cb_3 asks for. It has to exist before the button is
        // pressed.
        PreparedAnswers person({Answer::Yes});
        Desk desk(kind.window);
        // Read before saving, because a saved window may close or go on to the next number.
        const QString number = desk.number();
        startWithApples(desk);
        desk.press("cb_3");
        return number;
    }

    // Reads whatever property the widget's class marks as its user property, so one call serves
    // line edits, choice boxes and amount boxes alike. A widget without such a property gives an
    // empty string.
    static QString textIn(const QWidget *box) { return box->metaObject()->userProperty().read(box).toString(); }

    // Replaces the text of a box and leaves the focus there, so the entry is typed but not yet
    // settled. Tests that need it settled send a Tab, call settle or press a button afterwards.
    static void typeInto(QWidget *box, const QString &text)
    {
        box->setFocus();
        // The box is either a line edit itself or a compound widget with one inside; it must be
        // one or the other, since the result is used at once.
        auto *line = box->inherits("QLineEdit") ? static_cast<QLineEdit *>(box) : box->findChild<QLineEdit *>();
        // With everything selected, insert replaces the old text instead of adding to it.
        line->selectAll();
        line->insert(text);
    }

private slots:
    void initTestCase() { registerDocbenchWindows(); }
    // Qt Test calls this before each test function and each data row, so no row sees what another
    // one stored.
    void init() { openFruitShop(); }
    void cleanup() { database().close(); }

    // The typed cells are applied from left to right to a line that already holds apples, and
    // their order matters. With "zk=150 xssl=2" the discount becomes 1.5 and the amount 10 × 2 ×
    // 1.5 = 30.
    void linesAreFilledAndCounted_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("typed"); // in the last line; "+" adds a line and "-0" removes the first
        QTest::addColumn<QString>("columns");
        QTest::addColumn<QString>("cells"); // of the last line
        // In sales a discount from 10 upwards is a percentage and a smaller one counts tenths: 10
        // gives 0.1, 9 gives 0.9, 1.5 gives 0.15. A copied line keeps name and price but goes back
        // to quantity 1 and discount 1. When unknown goods are named, number, barcode and cost
        // taken over from other goods are dropped, while those typed into this very line stay.
        // Returns turn quantity, cost and amounts negative whichever sign is typed; the price
        // stays positive.
        const std::array<const char *, 4> cases[] = {
            {"w_ware_sales", "", "spbh sptm ggdw splb spsj xscb zkje", "A1 690 箱 水果 10 6 10"},
            {"w_ware_sales", "zk=150 xssl=2", "zk zkje", "1.5 30"},
            {"w_ware_sales", "zk=100", "zk", "1"},
            {"w_ware_sales", "zk=9 xssl=2", "zk zkje", "0.9 18"},
            {"w_ware_sales", "zk=1.5 xssl=2", "zk zkje", "0.15 3"},
            {"w_ware_sales", "zk=10", "zk", "0.1"},
            {"w_ware_stock", "zk=8.8", "zk zkje", "0.88 5.28"},
            {"w_ware_sales", "xssl=5 zk=90 spsj=8 +", "spmc xssl spsj zk zkje", "苹果 1 8 1 8"},
            {"w_ware_sales", "spsj=8 spmc=梨", "spmc spsj", "梨 8"},
            {"w_ware_sales", "+ spmc=香蕉", "spbh sptm xscb ggdw splb spys spsj", "-- -- 0 箱 水果 红 10"},
            {"w_ware_sales", "spbh=B2 xscb=4 spmc=香焦 spmc=香蕉", "spbh sptm xscb", "B2 -- 4"},
            {"w_ware_sales", "sptm=691 xscb=4 + spmc=香蕉", "sptm xscb", "-- 0"},
            {"w_ware_sales", "spbh=A1 spmc=香蕉", "spbh", "--"}, // It was the number of the apples.
            {"w_ware_sales", "+ sptm=691 -0 spmc=香蕉", "spbh sptm", "-- 691"},
            {"w_ware_sales", "spmc=梨 xscb=4 spbh=A1 spmc=香蕉", "spbh xscb", "-- 0"},
            {"w_ware_stock", "+ spmc= spmc=香蕉", "spbh sptm spjj", "-- -- 6"},
            {"w_ware_sales", "spsj=8 spbh=Z9", "spmc spsj", "苹果 8"},
            {"w_ware_sales", "spmc=梨 zk=90 spbh=Z9 spbh=A1", "spmc zk", "苹果 1"},
            {"w_ware_sales_reback", "", "xssl spsj xscb zkje", "-1 10 -6 -10"},
            {"w_ware_sales_reback", "xssl=4 spsj=-12.5 zk=-0.9 xscb=8", "xssl spsj xsje zkje xscb",
             "-4 12.5 -50 -45 -8"},
            {"w_ware_sales_reback", "+", "spmc xssl spsj ggdw", " -1 0 个"},
            {"w_ware_stock", "jhsl=-2", "spjj zkje", "6 -12"},
            {"w_ware_stock_reback", "jhsl=2", "jhsl spjj zkje", "-2 6 -12"},
            {"w_ware_stock_remove", "mdmc2=分店 +", "spmc dbsl mdmc1 mdmc2", " 0 仓库 "},
        };
        for (const auto &[window, typed, columns, cells] : cases)
            QTest::addRow("%s %s", window, typed) << window << typed << columns << cells;
    }
    void linesAreFilledAndCounted()
    {
        QFETCH(QString, window);
        QFETCH(QString, typed);
        QFETCH(QString, columns);
        Desk desk(window);
        startWithApples(desk);
        // Empty parts are skipped, so a case with nothing typed checks the line of apples as it
        // was filled in.
        for (const QString &cell : typed.split(' ', Qt::SkipEmptyParts)) {
            // The last line is looked up again for each cell, so what follows a "+" goes into the
            // new line. A cell such as "spmc=" has nothing after the sign and empties the column.
            if (cell == "+")
                desk.press("cb_1");
            else if (cell == "-0")
                desk.rows().remove(0);
            else
                desk.type(desk.rows().count() - 1, cell.section('=', 0, 0), cell.section('=', 1));
        }
        // QTEST compares with the "cells" column of the current data row and names that row when
        // it fails.
        QTEST(desk.cells(desk.rows().count() - 1, columns), "cells");
    }

    // Naming unknown goods clears a number that belonged to others, but passing over a copied name
    // with Enter is no new naming, so B2 has to stay with the bananas.
    void enterOnTheNameOfNewGoodsKeepsTheirCopiedNumber()
    {
        Desk desk("w_ware_sales");
        startWithApples(desk);
        desk.type(0, "spmc", "香蕉");
        desk.type(0, "spbh", "B2");
        desk.press("cb_1");
        // Goes to whatever has the focus, which after cb_1 is the name cell of the new line.
        type("\r");
        QCOMPARE(desk.grid()->currentColumn(), "xssl");
        QCOMPARE(desk.cells(1, "spmc spbh"), "香蕉 B2");
    }

    // Enter walks through the cells and must not fill them in again on the way. A discount typed
    // as 90 is held as 0.9, and reading that a second time must not convert it once more.
    void enterToTheEndOfALineKeepsWhatWasTyped()
    {
        for (const char *types : {"销售", "销售退货", "进货", "库存退货", "库存调拨"}) {
            const DocumentKind &kind = documentKind(types);
            // The price column differs between the kinds, so its name is taken from the
            // description of the kind.
            const QString price = kind.goods.amounts.first().price;
            Desk desk(kind.window);
            startWithApples(desk);
            desk.type(0, price, "8");
            desk.type(0, "zk", "90");
            // The transfer window has no party box, hence the test for null. Elsewhere the walk
            // starts in the header.
            if (auto *party = desk.find<ChoiceBox>("ddlb_1"))
                party->setFocus();
            // Twenty is more than the number of stops, so the cursor ends at the last column that
            // Enter reaches and has to stay there.
            type(QString(20, '\r'));
            QCOMPARE(desk.grid()->currentColumn(), kind.name == "库存调拨" ? "sptm" : "spdemo");
            QCOMPARE(desk.cells(0, price + " zk"), "8 0.9");
        }
    }

    // Enter on a name or number that is unchanged must not fetch the goods from the catalogue
    // again, because that would overwrite what was typed into the line.
    void enterOnANameThatNobodyEditedOnlyMovesOn()
    {
        const QString number = stored(documentKind("销售"));
        // The catalogue now differs from both the stored sale and the typed cells, so any renewed
        // lookup would show up as size 小 or price 99.
        database().run("update commod set ggxh='小', spsj1=?", {Decimal(99)});
        // Runs once in a new sale and once in the stored one. The stored sale brings its line of
        // apples along; the new one needs it entered.
        for (const QString &amended : {QString(), number}) {
            Desk desk(amended.isEmpty() ? "w_ware_sales" : "w_ware_sales_modify", amended);
            if (amended.isEmpty())
                startWithApples(desk);
            desk.type(0, "ggxh", "中");
            desk.type(0, "spsj", "45");
            for (const char *column : {"spmc", "spbh"}) {
                desk.type(0, column, desk.cells(0, column)); // as it is
                type("\r");
            }
            // Tab adds the copy and Enter then passes over its name, which lands on the quantity.
            type("\t\r"); // a copy
            QCOMPARE(desk.grid()->currentColumn(), "xssl");
            QCOMPARE(desk.cells(0, "spmc ggxh spsj"), "苹果 中 45");
            QCOMPARE(desk.cells(1, "spmc ggxh spsj"), "苹果 中 45");
            // A part of a name would normally lead to a search; here it is left standing as the
            // name of the line, so that the copy made below carries it on.
            desk.type(1, "spmc", "果"); // part of a known name
            desk.type(1, "spsj", "30");
            desk.press("cb_1");
            type("\r"); // A copied name opens no finder.
            QCOMPARE(desk.cells(2, "spmc spsj"), "果 30");
        }
    }

    // The wording depends on the kind of document, on the button and on whether a stored document
    // is being changed, so each case names all three.
    void whatIsMissingIsSaid_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<bool>("amends");
        QTest::addColumn<QString>("typed"); // or the button pressed without a party
        QTest::addColumn<QString>("said");
        // Where two things are missing, the case also fixes which is reported first. In a new sale
        // the name comes before the price. In a new sales return quantity 0 comes before the empty
        // price, but in a new purchase return the price comes first. A quantity of 0 counts as
        // missing in returns.
        const std::tuple<const char *, bool, const char *, const char *> cases[] = {
            {"销售", false, "cb_3", "先选择客户名称!"},
            {"销售", true, "cb_3", "请选择客户单位!"},
            {"销售", true, "cb_1", "先选择客户名称!"},
            {"销售退货", false, "cb_1", "请先选择客户名称!"},
            {"销售退货", true, "cb_5", "先选择客户名称!"},
            {"库存退货", true, "cb_3", "先选择供货商!"},
            {"销售", false, "spmc= spsj=", "第1行商品名称不能空缺!"},
            {"销售", false, "xscb=", "第1行数量、价格、折扣不能为空缺!"},
            {"销售", true, "zk=", "第1行数量、价格、折扣不能空缺!"},
            {"销售退货", false, "xssl=0 spsj=", "第1行退货数量不能空缺!"},
            {"库存退货", false, "jhsl=0 spjj=", "第1行退货价格、折扣信息不能空缺!"},
            {"库存退货", true, "jhsl=0 zk=", "第1行退货数量不能空缺!"},
            {"库存调拨", false, "dbsl=", "第1行调拨数量、价格、折扣信息不能空缺!"},
        };
        for (const auto &[types, amends, typed, said] : cases)
            QTest::addRow("%s %d %s", types, amends, typed) << types << amends << typed << said;
    }
    void whatIsMissingIsSaid()
    {
        QFETCH(QString, types);
        QFETCH(bool, amends);
        QFETCH(QString, typed);
        const DocumentKind &kind = documentKind(types);
        // stored runs to its end while the arguments are worked out, so its own prepared answers
        // are gone before those of this test are set up.
        Desk desk(amends ? kind.amendWindow : kind.window, amends ? stored(kind) : QString());
        PreparedAnswers person({Answer::Yes});
        // A case that starts with "cb_" is about the header: the party is emptied, which also
        // matters for a stored document that came with one, and then the button is pressed.
        if (typed.startsWith("cb_")) {
            desk.party("");
            desk.press(typed);
        } else {
            // A stored document already has its line of apples.
            if (!amends)
                startWithApples(desk);
            for (const QString &cell : typed.split(' '))
                desk.type(0, cell.section('=', 0, 0), cell.section('=', 1));
            desk.press("cb_3");
        }
        // The last message counts, because the request to confirm the save may come before the
        // complaint.
        QTEST(person.said().last(), "said");
        QVERIFY(desk.window->isVisible());
    }

    // No figure runs into the operator's words, and none of another client or an earlier save stays.
    void theRemarkOfASale()
    {
        // 张三 owes 100 and 李四 is 50 in credit. 王五 has no entry, so nothing may be said about an
        // earlier debt.
        for (const auto &[khmc, debt] : {std::pair("张三", 100), {"李四", -50}})
            store("report_cred", {{"khmc", khmc}, {"ready_money", Decimal(debt)}});
        PreparedAnswers person({Answer::Yes});
        // There is just one sale in the books, so no number is needed to find it.
        const auto saved = [] { return database().text("select demo from ware_sales_title"); };
        Desk desk("w_ware_sales");
        const QString number = desk.number();
        // The keys below go to the focused widget, which needs an active window.
        QVERIFY(QTest::qWaitForWindowActive(desk.window));
        auto *remark = desk.find<EditBox>("sle_2");
        // The remark begins with a digit on purpose: without a space after the debt, -50 and 3号
        // would read as -503号.
        remark->setText("3号送货");
        // Changing the client takes out the sentence about the one before. 王五 owes nothing, so the
        // operator's words are left alone.
        for (const auto &[khmc, text] : {std::pair("李四", "前期应收款金额：-50 3号送货"), {"王五", "3号送货"}}) {
            typeInto(desk.find<ChoiceBox>("ddlb_1"), khmc);
            type("\t");
            QCOMPARE(remark->text(), text);
        }
        startWithApples(desk, "王五");
        // The name is still unsettled when the save begins. The save has to take it over first, or
        // the debt of 王五 would be used. 张三 then owes 100 + 10 = 110.
        typeInto(desk.find<ChoiceBox>("ddlb_1"), "张三");
        desk.press("cb_3"); // without leaving the box
        QCOMPARE(saved(), "前期应收款金额：100 3号送货 , 累计应收款金额：110");
        {
            Desk again("w_ware_sales_modify", number);
            again.type(0, "xssl", "2");
            // The words are added behind the old total. Saving has to cut that total out, keep the
            // words and put a new total at the end: 100 + 2 × 10 = 120.
            again.find<EditBox>("sle_2")->setText(saved() + "，已送");
            person.next({Answer::Yes});
            again.press("cb_3");
            QCOMPARE(saved(), "前期应收款金额：100 3号送货，已送 , 累计应收款金额：120");
        }
        Desk again("w_ware_sales_modify", number);
        typeInto(again.find<ChoiceBox>("ddlb_1"), "王五");
        // 20 pays for both boxes, and 王五 owed nothing before, so neither sentence about debts is
        // left.
        again.find<AmountBox>("sle_1")->setAmount(20);
        person.next({Answer::Yes});
        again.press("cb_3");
        QCOMPARE(saved(), "3号送货，已送");
    }

    // Another program books a payment while the sale is entered, and later the sale is corrected.
    void theEarlierDebtAndTheSaleMakeTheTotalDebt()
    {
        const auto owe = [](const QString &khmc, int amount) {
            store("report_cred", {{"khmc", khmc}, {"ready_money", Decimal(amount)}});
        };
        const auto slip = [] { return database().text("select demo from ware_sales_title"); };
        // 零售客户 gets a balance as well, to show further down that it is not mentioned on a slip.
        owe("张三", 100);
        owe("李四", 40);
        owe("零售客户", -94);
        PreparedAnswers person({Answer::Yes});
        QString number;
        {
            Desk desk("w_ware_sales");
            number = desk.number();
            startWithApples(desk, "王五");
            typeInto(desk.find<ChoiceBox>("ddlb_1"), "张三");
            // Settling the name writes the debt of 100 into the remark, which the next line then
            // replaces as if the operator had deleted the space.
            desk.find<ChoiceBox>("ddlb_1")->settle();
            // 100 and 3号 now stand together as 1003号. The save has to remove exactly the figure it
            // had written, so that 3号送货 survives.
            desk.find<EditBox>("sle_2")->setText("前期应收款金额：1003号送货");
            // The payment comes after the window showed 100, so the debt must be read again on
            // saving: 100 - 30 = 70, and 80 with the sale.
            owe("张三", -30);
            desk.press("cb_3");
            QCOMPARE(slip(), "前期应收款金额：70 3号送货 , 累计应收款金额：80");
            for (const char *ledger : {"report_cred", "stock_log", "in_ex_log"}) {
                const QString remark = database().text(QString("select bz from %1 where bh=?").arg(ledger), {number});
                // Cut at the separator, because the ledgers do not all carry the sentence about
                // the total.
                QCOMPARE(remark.section(" , ", 0, 0), "前期应收款金额：70 3号送货");
            }
        }
        // Opens the stored sale, changes the quantity and, if one is given, the client, saves it
        // and returns the new remark.
        const auto amend = [&](const QString &quantity, const QString &client) {
            Desk desk("w_ware_sales_modify", number);
            desk.type(0, "xssl", quantity);
            if (!client.isEmpty())
                typeInto(desk.find<ChoiceBox>("ddlb_1"), client);
            person.next({Answer::Yes});
            desk.press("cb_3");
            return slip();
        };
        owe("张三", 5); // a later sale
        // The sale's own amount does not count as earlier debt: 70 + 5 = 75, and two boxes make
        // 95.
        QCOMPARE(amend("2", ""), "前期应收款金额：75 3号送货 , 累计应收款金额：95");
        // With another client both figures start from that client's balance: 40, and 40 + 30 = 70.
        QCOMPARE(amend("3", "李四"), "前期应收款金额：40 3号送货 , 累计应收款金额：70");
        owe("李四", -40);
        // The earlier debt is now 40 - 40 = 0 and its sentence disappears; the total still tells
        // the 20 of this sale.
        QCOMPARE(amend("2", ""), "3号送货 , 累计应收款金额：20");
        owe("李四", 7);
        // A slip without the earlier debt does not gain one when it is changed, though the total
        // does count it: 7 + 10 = 17.
        QCOMPARE(amend("1", ""), "3号送货 , 累计应收款金额：17"); // It told no earlier debt.
        QCOMPARE(amend("2", "零售客户"), "3号送货");
        database().run("update ware_sales_title set demo='前期应收款金额：-94 3号送货 , 累计应收款金额：-74'");
        QCOMPARE(amend("3", ""), "3号送货"); // An old slip loses what strangers owe.
    }

    void everyTextOfTheHeaderIsLoadedComparedAndCleared_data()
    {
        QTest::addColumn<QString>("types");
        for (const char *types : {"销售", "销售退货", "进货", "库存退货"})
            QTest::newRow(types) << types;
    }
    // The columns come from the table, so this also covers one that is added later.
    void everyTextOfTheHeaderIsLoadedComparedAndCleared()
    {
        QFETCH(QString, types);
        const DocumentKind &kind = documentKind(types);
        const QString number = stored(kind);
        QStringList texts = table(kind.header).columns;
        // Leaves out what no operator types as text here: the number that identifies the document
        // and the amount in words, which follows from the total, together with kh_info.
        texts.removeIf([](const QString &column) {
            return kindOfColumn(column) != Kind::Text || QStringList{"bh", "money_char", "kh_info"}.contains(column);
        });
        // Gives each column a text of its own, such as 字empname, so the box that shows it reveals
        // which column it belongs to.
        const auto textOf = [](const QString &column) { return "字" + column; };
        for (const QString &column : texts)
            database().run("update " + kind.header + " set " + column + "=?", {textOf(column)});

        PreparedAnswers person;
        QStringList boxes;
        // A fresh window for each column makes sure that the question on closing is caused by that
        // column alone.
        for (const QString &column : texts) {
            Desk desk(kind.amendWindow, number);
            const QWidgetList widgets = desk.window->findChildren<QWidget *>();
            // Widgets without a name are passed over. The line edit inside a compound box shows
            // the same text, but could not be found by name later.
            const auto box = std::ranges::find_if(widgets, [&](QWidget *widget) {
                return !widget->objectName().isEmpty() && textIn(widget) == textOf(column);
            });
            QVERIFY2(box != widgets.end(), qPrintable(column));
            boxes << (*box)->objectName();
            typeInto(*box, "另");
            desk.window->close();
            // said hands over the messages since the last call, so exactly one means that this
            // change was noticed and asked about.
            QVERIFY2(person.said().size() == 1, qPrintable(column));
        }
        {
            // Changes nothing but the quantity, so a text that is lost now was either not loaded
            // or not written back.
            Desk desk(kind.amendWindow, number);
            desk.type(0, kind.goods.quantity, "2");
            person.next({Answer::Yes});
            desk.press("cb_3");
        }
        const Record after = storedRows(kind.header, number).first();
        // Cut at the separator, because saving a sale may add the total debt to the remark.
        for (const QString &column : texts)
            QCOMPARE(after.text(column).section(" , ", 0, 0), textOf(column));

        Desk desk(kind.window);
        startWithApples(desk);
        for (const QString &box : boxes)
            typeInto(desk.find<QWidget>(box), "字");
        person.next({Answer::Yes, Answer::No, Answer::Yes}); // Save it, don't print it, and go on.
        desk.press("cb_3");
        // boxes was filled in the order of texts, so one index serves both. Staff and means of
        // payment stay for the next document; the other texts are emptied.
        for (int i = 0; i < texts.size(); ++i) {
            const bool isKept = QStringList{"empname", "ywy", "itemmc"}.contains(texts[i]);
            QCOMPARE(textIn(desk.find<QWidget>(boxes[i])), isKept ? "字" : "");
        }
    }

    void theMoneyIsStoredAsItIsShown()
    {
        PreparedAnswers person({Answer::Yes});
        Desk desk("w_ware_sales");
        startWithApples(desk);
        // 9.996 shows as 10.00, and that is what must be stored. Kept as typed, it would leave a
        // debt of 0.004 on goods worth 10.
        typeInto(desk.find<AmountBox>("sle_1"), "9.996");
        desk.press("cb_3");
        QCOMPARE(database().number("select ready_money from in_ex_log").text(), "10");
        QCOMPARE(database().integer("select count(*) from report_cred"), 0);
    }

    void enterInTheEmptyPartyBoxOffersAllAndAScanTakesTheWaitingLine()
    {
        // Two scans of the apples, then nothing, which ends the scanning. The list must be as long
        // as the number of calls, since takeFirst needs an entry.
        QList<std::optional<Record>> scans = {goodsWithBarcode("690"), goodsWithBarcode("690"), std::nullopt};
        registerChooser("w_sptm_query", [&](const Record &) { return scans.takeFirst(); });
        registerChooser("w_gysml_find", [](const Record &) { return Record{{"khmc", "零售客户"}}; });
        Desk desk("w_ware_sales_reback");
        QVERIFY(QTest::qWaitForWindowActive(desk.window));
        type("\r");
        // The empty box led to the finder, and the choice of a client added a line that waits for
        // its goods.
        QCOMPARE(desk.rows().count(), 1);
        desk.press("cb_5");
        // Two lines and not three: the first scan fills the waiting line and the second adds one.
        QCOMPARE(desk.rows().count(), 2);
        QCOMPARE(desk.cells(0, "spmc xssl spsj xscb"), "苹果 -1 10 -6");
        // The quantities are negative in a return, but the total is shown without the sign.
        QCOMPARE(desk.text("st_10"), "20.00");
    }

    // A barcode scanner types digits and ends with Enter or Tab. Those keys must neither close the
    // message nor end up in the client box, while a plain Enter still closes it.
    void aScanClosesNoMessageAboutTheMissingClient()
    {
        const Desk desk("w_ware_sales");
        QVERIFY(QTest::qWaitForWindowActive(desk.window));
        for (const char *button : {"cb_1", "cb_5", "cb_3"}) {
            for (const char *keys : {"\r", "690\r", "690\t"}) {
                const Person person({}, [&](QWidget &message) {
                    type(keys);
                    // The comparison with QLatin1String looks at the characters; two plain char
                    // pointers would compare addresses.
                    QCOMPARE(message.isVisible(), keys != QLatin1String("\r"));
                });
                desk.press(button);
            }
        }
        QCOMPARE(desk.find<ChoiceBox>("ddlb_1")->text(), "");
    }

    void aDoubleClickPicksAPrice()
    {
        registerChooser("w_commod_lsjchoose", [](const Record &) { return Record{{"spsj", Decimal(9)}}; });
        // The chooser is handed the goods of the line, so the cost it returns depends on them: 6 +
        // 1 = 7.
        registerChooser("w_commod_cbjchoose", [](const Record &goods) {
            return Record{{"spjj", goodsNamed(goods.text("spmc"))->number("spjj") + 1}};
        });
        Desk desk("w_ware_sales_reback");
        startWithApples(desk);
        // The quantity has no chooser, so a double click there must change nothing.
        for (const char *column : {"spsj", "xscb", "xssl"})
            emit desk.grid()->cellDoubleClicked(0, column);
        // The chosen cost takes on the sign of the return, and the amount follows the new price: 9
        // × -1.
        QCOMPARE(desk.cells(0, "spsj xscb zkje"), "9 -7 -9");
        QCOMPARE(desk.text("st_10"), "9.00");
    }

    void aCategoryNarrowsTheGoodsOffered()
    {
        store("commod", {{"spmc", "白菜"}, {"splb", "蔬菜"}});
        Desk desk("w_ware_stock");
        desk.party("农场");
        desk.press("cb_1");
        desk.type(0, "splb", "蔬菜");
        // The cell must be current before F4, which opens the list of the cell in use.
        desk.grid()->go(0, "spmc");
        press(Qt::Key_F4);
        auto *list = qobject_cast<QAbstractItemView *>(QApplication::activePopupWidget());
        QVERIFY(list);
        // The apples belong to 水果 and are left out, so the cabbage is the one name offered.
        QCOMPARE(list->model()->rowCount(), 1);
        QCOMPARE(list->model()->index(0, 0).data().toString(), "白菜");
        list->hide();
    }

    void aClickTellsTheStock()
    {
        Desk desk("w_ware_sales");
        startWithApples(desk);
        // The receipts add up over the two rounds. A stock of exactly 2 already counts as short;
        // with 0.346 more it is 2.346, shown as 2.35 and no longer short.
        for (const auto &[received, tip] : {std::pair("2", "2 库存不足"), {"0.346", "2.35"}}) { // the least is 2
            store("stock_log", {{"spmc", "苹果"}, {"jhsl", Decimal::parse(received)}});
            // The signal carries just a row and a column, so the mouse is put over the grid
            // beforehand.
            QCursor::setPos(desk.grid()->mapToGlobal(desk.grid()->rect().center()));
            emit desk.grid()->cellClicked(0, "spmc");
            QCOMPARE(desk.find<QWidget>("gnv_tooltipbox")->accessibleName(), "库存合计：");
            QCOMPARE(desk.find<QWidget>("gnv_tooltipbox")->accessibleDescription().simplified(), tip);
        }
    }

    void costsAreHiddenFromWhoMayNotSeeThem()
    {
        gstr_right[rt_hide_cost] = "Y";
        // Where the price of a line is itself the cost, the amounts worked out from it are hidden
        // too, or the cost could be calculated back.
        const std::pair<const char *, const char *> cases[] = {{"w_ware_sales", "xscb"},
                                                               {"w_ware_sales_reback", "xscb"},
                                                               {"w_ware_stock", "spjj ysje"},
                                                               {"w_ware_stock_reback", "spjj ysje"},
                                                               {"w_ware_stock_remove", "spjj dbje zkje"}};
        for (const auto &[window, costs] : cases) {
            Desk desk(window);
            QStringList hidden;
            // Goes through the columns in their own order and joins the hidden ones, so the
            // comparison finds a column hidden too many as well as one too few.
            for (const Column &column : desk.rows().columns()) {
                if (desk.grid()->isColumnHidden(desk.rows().column(column.name)))
                    hidden << column.name;
            }
            QCOMPARE(hidden.join(' '), costs);
        }
    }

    void escapeThrowsNoDocumentAway()
    {
        PreparedAnswers person;
        Desk desk("w_ware_sales");
        startWithApples(desk);
        press(Qt::Key_Escape);
        QVERIFY(desk.window && desk.window->isVisible());
        // cb_2 takes the line away, which leaves the client as the last thing that holds the
        // window open.
        desk.press("cb_2");
        press(Qt::Key_Escape);
        QVERIFY(desk.window && desk.window->isVisible()); // The client's name is still there.
        desk.party({});
        press(Qt::Key_Escape);
        // The window may already be deleted once it is closed, so the pointer is looked at first.
        QVERIFY(!desk.window || !desk.window->isVisible());
        QCOMPARE(person.said(), QStringList());
    }
};

QTEST_MAIN(DocumentEntryTest)
#include "test_documententry.moc"
