// uses: docbench system
#include "books/costing.h"
#include "books/money.h"
#include "books/names.h"
#include "books/posting.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/listeditor.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"
#include "runtime/data/select.h"
#include "system/register.h"

#include <QApplication>
#include <QTest>

// Drives the windows in which a business enters its opening cash, debts and stock, and compares
// what they store with what was entered. The windows are registered once, while each test gets its
// own opening of the shop database, closed again afterwards. Tests fill rows either directly
// through the row model or by keystrokes to the focused widget, and press the window's own buttons
// to add, delete and save. Answers to the questions a save asks are queued beforehand, and the
// questions are read back for comparison.
class OpeningsTest : public QObject
{
    Q_OBJECT

    static ListEditor *opened(const char *name) { return static_cast<ListEditor *>(openWindow(name)); }
    // The button appends the row, so the values belong at the last index. They go straight into
    // the model and need no keyboard focus, unlike text sent through type().
    static void add(ListEditor *window, const Record &values)
    {
        window->findChild<QPushButton *>("cb_1")->click();
        window->rows().set(window->rows().count() - 1, values);
    }
    static void save(ListEditor *window) { window->findChild<QPushButton *>("cb_3")->click(); }
    // Needs a focused widget. The focus is looked up again for Enter because the first event can
    // move it, for instance into a cell editor.
    static void type(const QString &text) // and Enter
    {
        QTest::sendKeyEvent(QTest::Click, QApplication::focusWidget(), Qt::Key_unknown, text, Qt::NoModifier);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    }
    // Counts only the rows stored under gs_cac_name. The table name is pasted into the SQL because
    // a bound placeholder can stand for a value but not for a table.
    static int rowsOf(const char *table)
    {
        return int(database().integer(QString("select count(*) from %1 where cac_name=?").arg(table), {gs_cac_name}));
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerSystemWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { database().close(); }

    void cash()
    {
        // One Yes is enough for the first save: it is confirmed, then refused because the second
        // row names no account.
        PreparedAnswers answers({Answer::Yes});
        QPointer<ListEditor> window = opened("w_kestrin_income_setvalue");
        add(window, {{"bank", "现金"}, {"account_rec", Decimal::parse("1000.50")}});
        add(window, {{"account_rec", Decimal(5000)}});
        save(window);
        QCOMPARE(answers.said(), QStringList({"是否确认保存单据?", "第2行帐户名称不能空缺!"}));
        window->rows().set(1, "bank", "工行");
        window->findChild<DateBox *>("uo_1")->setDate({2026, 1, 1});
        // Makes the save fail at its first, second and third statement in turn. Each time no row
        // may remain in the table, and the window must survive with its changes still pending, so
        // that the next attempt can store them.
        for (int statement = 1; statement <= 3; ++statement) { // two rows and a new account
            database().failAfter(statement);
            answers.next({Answer::Yes});
            save(window);
            QCOMPARE(rowsOf("income_outlay"), 0);
            QVERIFY(window && window->rows().hasChanges());
        }
        answers.next({Answer::Yes});
        save(window);
        QVERIFY(!liveWindow("w_kestrin_income_setvalue"));
        // The amount entered as account_rec is stored as ready_money, and money_char holds the
        // same 1000.50 written out in Chinese numerals.
        const Record stored = *database().row("select * from income_outlay where bank='现金'");
        QCOMPARE(stored.number("ready_money"), Decimal::parse("1000.50"));
        QCOMPARE(stored.text("money_char"), "壹仟元伍角整");
        QCOMPARE(stored.text("types") + stored.text("khmc") + stored.text("bh"), "建账金额建账金额期初现金");
        // Saving also taught the program both account names.
        QCOMPARE(namesOf(Role::Account), QStringList({"工行", "现金"}));

        // Another day's save dates all rows anew and stores none twice.
        window = opened("w_kestrin_income_setvalue");
        QCOMPARE(window->findChild<DateBox *>("uo_1")->date(), QDate(2026, 1, 1));
        QVERIFY(!window->rows().hasChanges());
        window->findChild<DateBox *>("uo_1")->setDate({2026, 2, 1});
        QCOMPARE(window->rows().status(0), Rows::Stored); // or Enter would price stored goods anew
        // Reading the questions also clears them. Without this call the comparison below would
        // still see those of the earlier saves.
        answers.said();
        // Yes agrees to save on closing, No then declines the confirmation. Nothing is stored, so
        // close() has to report false and leave the window open.
        answers.next({Answer::Yes, Answer::No});
        QVERIFY(!window->close());
        QCOMPARE(answers.said(), QStringList({"正在编辑的单据尚未保存，是否保存?", "是否确认保存单据?"}));
        window->rows().set(0, "account_rec", Decimal(900));
        answers.next({Answer::Yes});
        save(window);
        // Only row 0 was edited, yet both rows must carry the new date. The total of 2 on the next
        // line shows that the January rows were replaced and not joined by copies.
        QCOMPARE(database().integer("select count(*) from income_outlay where rq>='2026-02-01'"), 2);
        QCOMPARE(rowsOf("income_outlay"), 2);
    }

    void debts_data()
    {
        QTest::addColumn<QString>("ledger");
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("flag");
        QTest::newRow("w_report_cred_temp") << "report_cred"
                                            << "期初应收款"
                                            << "客户";
        QTest::newRow("w_report_debt_temp") << "report_debt"
                                            << "期初应付款"
                                            << "供货商";
    }
    void debts()
    {
        QFETCH(QString, ledger);
        QFETCH(QString, types);
        QFETCH(QString, flag);
        const char *name = QTest::currentDataTag();
        // A row that isn't an opening one stays out of it.
        database().insert(
            ledger, {{"cac_name", gs_cac_name}, {"khmc", "老王"}, {"types", "其他"}, {"ready_money", Decimal(7)}});

        PreparedAnswers answers({Answer::Yes, Answer::Yes});
        ListEditor *window = opened(name);
        auto *date = window->findChild<DateBox *>("uo_1");
        // The date box applies to rows added after it is set: 300 is dated the 1st and -50 the
        // 2nd. Moving it for the second row must not redate the first, which the stored days
        // confirm at the end.
        date->setDate({2026, 1, 1});
        add(window, {{"khmc", "老王"}, {"ready_money", Decimal(300)}});
        date->setDate({2026, 1, 2});
        add(window, {{"khmc", "老王"}, {"ready_money", Decimal(-50)}});
        // A third row without a name makes the first save fail. The delete button then removes it,
        // as the row added last, and the second Yes serves the save that succeeds.
        add(window, {{"ready_money", Decimal()}});
        save(window);
        QVERIFY(answers.said().contains("第3行客户名称不能空缺!"));
        window->findChild<QPushButton *>("cb_2")->click();
        save(window);
        QVERIFY(!liveWindow(name));
        // 7 from the unrelated entry, plus 300, minus 50, gives 257. The unrelated entry counts in
        // the balance although this window neither lists nor changes it.
        QCOMPARE(partyBalance(ledger, "老王"), Decimal(257));
        // Two rows for the same party must still leave its name in the list once.
        QCOMPARE(namesOf(Role::Party, flag).count("老王"), 1);
        const QStringList days = database().texts(
            "select substr(rq,1,10) from " + ledger + " where types=? and bh=? order by id", {types, types});
        QCOMPARE(days, QStringList({"2026-01-01", "2026-01-02"}));

        window = opened(name);
        QCOMPARE(window->rows().count(), 2);
        QVERIFY(window->close()); // unchanged: no question
        QVERIFY(!answers.said().contains("正在编辑的单据尚未保存，是否保存?"));
    }

    void stock()
    {
        // One apple is already on hand through a purchase. Its movement has to outlive every save
        // of the opening stock, which is why the later counts of stock_log start at 1.
        store("stock_log",
              {{"bh", "20260101-0001"}, {"types", "进货"}, {"spmc", "苹果"}, {"mdmc", "仓库"}, {"jhsl", Decimal(1)}});
        PreparedAnswers answers;
        // A QPointer turns null when the window is destroyed, and the loop of failing saves below
        // ends on that.
        QPointer<ListEditor> window = opened("w_ware_stock_setvalue");
        window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(window));
        window->findChild<QPushButton *>("cb_1")->click();
        type("苹果");
        type("10");
        QCOMPARE(window->rows().text(0, "ggdw"), "箱");
        // Ten at the catalogue price of 6 make 60. Typing 4 as the price and 95 as the discount
        // then gives 10 x 4 x 0.95 = 38, so this window reads 95 as a percentage.
        QCOMPARE(window->rows().number(0, "zkje"), Decimal(60));
        type("4");
        type("95");
        for (int cell = 0; cell < 8; ++cell) // on through the row: the article number prices nothing anew
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        QCOMPARE(window->rows().number(0, "zkje"), Decimal(38));

        // New goods in two warehouses are described once, and the catalogue keeps it.
        for (const char *warehouse : {"仓库", "北仓"}) {
            window->findChild<QPushButton *>("cb_1")->click();
            type("桃");
            type("2");
            const int row = window->rows().count() - 1;
            // Only the first peach row is given a number, size and price. The second has to take
            // them from that row, since the catalogue doesn't know peaches yet: 2 x 6 = 12 in row
            // 2.
            if (row == 1)
                window->rows().set(row, {{"spbh", "T7"}, {"ggxh", "大"}, {"spjj", Decimal(6)}});
            window->rows().set(row, "mdmc", warehouse);
        }
        QCOMPARE(window->rows().number(2, "zkje"), Decimal(12));
        add(window, {{"spmc", "梨"}, {"jhsl", Decimal(3)}, {"spjj", Decimal(2)}, {"mdmc", "北仓"}, {"splb", "水果"}});

        // Whatever fails on the way, nothing is stored and the window keeps its rows.
        int statement = 1;
        // Moves the failure one statement further on each round until a save gets through before
        // reaching it. The window is then deleted and the loop stops.
        for (; window; ++statement) {
            database().failAfter(statement);
            answers.next({Answer::Yes});
            save(window);
            // A closed window is deleted through a posted event. Without an event loop running
            // here, it has to be delivered by hand before the pointer can be tested.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            // Stored completely, the table has 4 rows, the movements are the purchase plus 4, and
            // the catalogue holds apples, peaches and pears. After a failure all three must be as
            // they were before.
            QCOMPARE(rowsOf("ware_stock_setvalue"), window ? 0 : 4);
            QCOMPARE(rowsOf("stock_log"), window ? 1 : 5);
            QCOMPARE(rowsOf("commod"), window ? 1 : 3);
        }
        // The last save finished before the armed statement came up, so the failure is still
        // waiting and would hit a later query.
        database().failAfter(0);
        // Proves that at least seven saves really failed on the way, and that the loop didn't end
        // early.
        QVERIFY(statement > 8);
        // 1 purchased and 10 from the opening stock.
        QCOMPARE(stockOnHand("苹果", "仓库"), Decimal(11));
        QCOMPARE(stockOnHand("梨", "北仓"), Decimal(3));
        QCOMPARE(goodsNamed("苹果")->number("spjj"), Decimal(4));
        QCOMPARE(goodsNamed("梨")->text("splb"), "水果");
        QCOMPARE(goodsNamed("桃")->text("spbh") + goodsNamed("桃")->text("ggxh"), "T7大");
        QCOMPARE(stockOnHand("桃", "北仓"), Decimal(2));
        QCOMPARE(namesOf(Role::Category), QStringList("水果"));
        QCOMPARE(namesOf(Role::Warehouse), QStringList({"北仓", "仓库"}));
        QCOMPARE(database().integer("select count(*) from stock_log where types='期初库存' and bh=''"), 4);

        // Saved again, with a row gone, the movements follow.
        window = opened("w_ware_stock_setvalue");
        // The higher index goes first, because removing row 1 would shift the second peach row
        // down to it. Apples are then row 0 and pears row 1.
        window->rows().remove(2);
        window->rows().remove(1);
        window->rows().set(1, "jhsl", Decimal(7));
        window->grid().go(0);
        window->findChild<QPushButton *>("cb_2")->click();
        store("ware_stock_setvalue", {{"spmc", "柿子"},
                                      {"mdmc", "仓库"},
                                      {"jhsl", 9},
                                      {"spjj", 1},
                                      {"ysje", 9},
                                      {"zkje", 9}}); // by another program
        answers.next({Answer::Yes});
        save(window);
        // The persimmons were put into the table behind the open window's back and without a
        // movement. Their 9 on hand show that a save derives movements from the stored table, not
        // just from the rows it displays.
        QCOMPARE(stockOnHand("柿子"), Decimal(9));
        // With the opening row deleted, only the purchased apple is left.
        QCOMPARE(stockOnHand("苹果"), Decimal(1));
        QCOMPARE(stockOnHand("梨"), Decimal(7));
        QCOMPARE(database().row("select ysje from ware_stock_setvalue where spmc='梨'")->number("ysje"), Decimal(14));
    }

    void stockSavedAgainKeepsLaterPrices()
    {
        PreparedAnswers answers({Answer::Yes, Answer::Yes});
        const auto prices = [] {
            return goodsNamed("苹果")->number("spjj").text() + ' ' + goodsNamed("梨")->number("spjj").text();
        };
        ListEditor *window = opened("w_ware_stock_setvalue");
        window->findChild<DateBox *>("uo_1")->setDate({2026, 1, 1});
        add(window, {{"spmc", "苹果"}, {"jhsl", Decimal(5)}, {"spjj", Decimal(4)}});
        add(window, {{"spmc", "梨"}, {"jhsl", Decimal(5)}, {"spjj", Decimal(2)}});
        save(window);
        QCOMPARE(prices(), "4 2");
        // A later purchase raises the catalogue price of apples from 4 to 8, while the opening
        // stock still says 4.
        saveDocument(
            documentKind("进货"), {{"bh", "20260101-0001"}, {"rq", "2026-01-01 00:00:00"}},
            {{{"spmc", "苹果"}, {"mdmc", "仓库"}, {"jhsl", Decimal(1)}, {"spjj", Decimal(8)}, {"zk", Decimal(1)}}},
            Saving::New);
        window = opened("w_ware_stock_setvalue");
        window->rows().set(1, "spjj", Decimal(3));
        save(window);
        // Only the pear row was edited, so only its price reaches the catalogue. Writing back the
        // untouched apple row would undo the purchase price.
        QCOMPARE(prices(), "8 3");
        QCOMPARE(stockValue("苹果", 1), Decimal(8));
    }

    void emptyAttributesOfTheStockAreStoredAsInDocuments()
    {
        PreparedAnswers answers({Answer::Yes});
        ListEditor *window = opened("w_ware_stock_setvalue");
        add(window, {{"spmc", "苹果"}, {"jhsl", Decimal(5)}, {"spbh", ""}, {"spys", ""}, {"ggxh", ""}, {"splb", ""}});
        save(window);
        // Four columns joined give eight dashes. Both tables are checked, since goods are told
        // apart by these columns and a different filler in one would split the stock.
        for (const QString name : {"ware_stock_setvalue", "stock_log"})
            QCOMPARE(database().text("select spbh || spys || ggxh || splb from " + name), "--------");
    }

    void aPartyIsFoundByAPartOfItsName()
    {
        learnName(Role::Party, "老王", "客户");
        QStringList asked;
        // Stands in for the search window: it notes the pattern it was asked for and picks the
        // same party each time.
        registerChooser("w_gysml_find", [&](const Record &arguments) {
            asked << arguments.text("khmc");
            return std::optional(Record{{"khmc", "老王"}});
        });
        const std::unique_ptr<ListEditor> window(opened("w_report_cred_temp"));
        QVERIFY(QTest::qWaitForWindowActive(window.get()));
        for (const char *name : {"王", "老张"}) {
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
            type(name);
            type("30");
        }
        // A part of a name opens the search with wildcards on both sides. 老张 matches nobody known,
        // so it is kept as typed and no second search takes place.
        QCOMPARE(asked, QStringList("%王%"));
        QCOMPARE(window->rows().text(0, "khmc") + window->rows().text(1, "khmc"), "老王老张");
        QCOMPARE(window->rows().sum("ready_money"), Decimal(60));
    }
};

QTEST_MAIN(OpeningsTest)
#include "test_openings.moc"
