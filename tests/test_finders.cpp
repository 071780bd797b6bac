// uses: docbench temp
#include "books.h"
#include "books/columns.h"
#include "books/names.h"
#include "books/sets.h"
#include "docbench/register.h"
#include "frames/lists/find.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "temp/register.h"
#include "test_person.h"

#include <QHeaderView>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>

// The choosers, driven as a person does.
class FindersTest : public QObject
{
    Q_OBJECT

    static void addGoods(const QString &spmc, Decimal spsj1 = 0, Decimal spjj = {})
    {
        // The goods go into whichever account set gs_cac_name names at the time of the call, so
        // set it first. spsj2 is 8 for all of them, and spsj3 is left out on purpose of the price
        // test below.
        database().insert(
            "commod",
            {{"cac_name", gs_cac_name}, {"spmc", spmc}, {"spsj1", spsj1}, {"spsj2", Decimal(8)}, {"spjj", spjj}});
    }

    // What a person chooses who does this with the list.
    static std::optional<Record> chosen(const QString &window, const Record &arguments,
                                        const std::function<void(QWidget &window, Grid &list)> &doing)
    {
        // The callback runs while the window is open, and the list is gone afterwards, so results
        // must be copied out inside it. The window must have a Grid named dw_1. An empty result
        // means that nothing was picked.
        return answered(window, arguments, [&](QWidget &shown) { doing(shown, *shown.findChild<Grid *>("dw_1")); });
    }

    // Says whether the chooser shows a window at all, and leaves it if it does.
    static bool opens(const QString &window, const Record &arguments)
    {
        bool shown = false;
        // choose() blocks while a window is open, so the timer has to be running before the call
        // and does its work from the window's own event loop. Any modal widget counts, a message
        // box too: false means that neither a list nor a message appeared.
        QTimer look;
        look.callOnTimeout([&shown] {
            if (QWidget *modal = QApplication::activeModalWidget()) {
                shown = true;
                modal->close();
            }
        });
        look.start(1);
        choose(window, arguments);
        return shown;
    }

    // The input method asks the focused control this before it takes a key.
    static bool inputMethodIsOn()
    {
        // The answer is that of the control with the focus, so a window must be active and have
        // one.
        QInputMethodQueryEvent query(Qt::ImEnabled);
        QApplication::sendEvent(QApplication::focusWidget(), &query);
        return query.value(Qt::ImEnabled).toBool();
    }

    static void doubleClick(Grid &list, int row, const QString &column)
    {
        // visualRect() gives viewport coordinates, so the clicks go to the viewport and not to the
        // grid itself. A plain click comes first, as it does when a person double-clicks.
        const QPoint cell = list.visualRect(list.rows().index(row, list.rows().column(column))).center();
        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, cell);
        QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, cell);
    }
    static QString names(const Grid &list, const QString &column = "spmc")
    {
        // Joins the displayed texts in row order. A blank also separates rows, so "Apple 1 apple
        // 2" stands for two rows, and a cost of 4 reads "4.00".
        QStringList result;
        for (int row = 0; row < list.rows().count(); ++row)
            result << list.rows().index(row, list.rows().column(column)).data().toString();
        return result.join(' ');
    }

private slots:
    void initTestCase()
    {
        // The tests open windows by name, so both groups have to be registered before the first
        // test runs.
        registerDocbenchWindows();
        registerTempWindows();
    }
    void init()
    {
        openFreshBooks();
        database().transaction([] {
            // 甲 comes last, so gs_cac_name still names it when the other goods are added and when
            // the test runs. 乙 keeps only a_c乙, which no search in 甲 may find.
            for (const char *set : {"乙", "甲"}) {
                gs_cac_name = set;
                createAccountSet(gs_cac_name);
                addGoods("a_c" + gs_cac_name);
            }
            // These four get a selling price of 12 and a cost of 7, figures that later tests
            // expect.
            for (const char *name : {"abc", "O'Brien", "Apple 1", "apple 2"})
                addGoods(name, 12, 7);
        });
    }
    void cleanup() { database().close(); }

    void goodsAreFoundByAPartOfTheirName_data()
    {
        QTest::addColumn<QString>("pattern");
        QTest::addColumn<QString>("found");
        QTest::newRow("part, any case") << "%APPLE%"
                                        << "Apple 1 apple 2";
        // The underscore stands for any one character, so abc matches as well as a_c甲. a_c乙 would
        // match too, but belongs to the other set.
        QTest::newRow("this set only") << "%a_c%"
                                       << "a_c甲 abc";
        // The apostrophe has to reach the search as plain text and must not end a quoted string in
        // the query.
        QTest::newRow("apostrophe") << "%'%"
                                    << "O'Brien";
        QTest::newRow("percent within") << "%a%1%"
                                        << "Apple 1";
    }
    void goodsAreFoundByAPartOfTheirName()
    {
        QFETCH(QString, pattern);
        QString found;
        chosen("w_ware_stock_spmc_find", {{"spmc", pattern}}, [&](QWidget &, Grid &list) { found = names(list); });
        QTEST(found, "found");
    }

    void nothingFoundOpensNothing()
    {
        QVERIFY(opens("w_ware_stock_spmc_find", {{"spmc", "%apple%"}}));
        // No goods match pear, so choose() has to return without showing an empty list.
        QVERIFY(!opens("w_ware_stock_spmc_find", {{"spmc", "%pear%"}}));
    }

    void namesAreListedByPinyin()
    {
        // Added in the reverse of the expected order, which is also their order by character code.
        // Only sorting by pinyin (a, li, zhang) gives the expected list.
        for (const char *name : {"张记茶", "李记茶", "阿里山茶"})
            addGoods(name);
        QString found;
        chosen("w_ware_stock_spmc_find", {{"spmc", "%茶%"}}, [&](QWidget &, Grid &list) { found = names(list); });
        QCOMPARE(found, "阿里山茶 李记茶 张记茶");
        // The names offered elsewhere must come in the same order as in the chooser.
        QCOMPARE(namesOf(Role::Goods).filter("茶").join(' '), found);
    }

    void aWholeNameMeansItself_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("taken");
        // 大王强 contains 王强 and is added first, so taking the first match would give the wrong name.
        QTest::newRow("not the first") << "王强"
                                       << "王强";
        QTest::newRow("other capitals") << "usb"
                                        << "USB";
        // Both pad and Pad equal the typed text if capitals are ignored, so the exact spelling has
        // to decide.
        QTest::newRow("the same capitals") << "pad"
                                           << "pad";
        // No name is just 强, so the first one that contains it is taken.
        QTest::newRow("only a part") << "强"
                                     << "大王强";
    }
    void aWholeNameMeansItself()
    {
        QFETCH(QString, typed);
        // The same names serve as goods and as clients, so one case checks the goods chooser and
        // the client box of a sale by the same rule.
        for (const char *name : {"大王强", "王强", "A USB", "USB", "pad", "Pad"}) {
            addGoods(name);
            database().insert("clientml", {{"cac_name", gs_cac_name}, {"khmc", name}, {"flag", "客户"}});
        }
        const auto goods = chosen("w_ware_stock_spmc_find", {{"spmc", "%apple%"}}, [&](QWidget &window, Grid &) {
            auto *box = window.findChild<QLineEdit *>("sle_1");
            box->setFocus();
            box->insert(typed);
            // The first Return searches for the typed text, the second picks the line that the
            // search made current. The list opened on apple, so without the new search the pick
            // would be one of those.
            type("\r\r");
        });
        QTEST(goods->text("spmc"), "taken");

        const std::unique_ptr<Window> sale(openWindow("w_ware_sales"));
        sale->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(sale.get()));
        // Stands by in case the entry opens the client chooser, and takes the line that is current
        // there. It must exist before Return is pressed, because that call blocks while the
        // chooser is open.
        const Person person("w_gysml_find", [](QWidget &) { press(Qt::Key_Return); });
        auto *client = sale->findChild<ChoiceBox *>("ddlb_1");
        client->lineEdit()->insert(typed);
        press(Qt::Key_Return);
        QTEST(client->text(), "taken");
    }

    void enterAndDoubleClickPick()
    {
        // The list holds Apple 1 in row 0 and apple 2 in row 1. The word "nothing" stands for a
        // chooser left without a pick.
        const auto pick = [](const std::function<void(Grid & list)> &doing) {
            const auto goods =
                chosen("w_ware_stock_spmc_find", {{"spmc", "%apple%"}}, [&](QWidget &, Grid &list) { doing(list); });
            return goods ? goods->text("spmc") : "nothing";
        };
        QCOMPARE(pick([](Grid &) { press(Qt::Key_Return); }), "Apple 1");
        QCOMPARE(pick([](Grid &) {
                     press(Qt::Key_Down);
                     press(Qt::Key_Return);
                 }),
                 "apple 2");
        QCOMPARE(pick([](Grid &list) { doubleClick(list, 1, "spsj1"); }), "apple 2");
        // Neither the header nor the empty space below the two rows is a line, so double clicks
        // there must not pick the current one. The list stays open after them and is left without
        // a result.
        QCOMPARE(pick([](Grid &list) {
                     QTest::mouseDClick(list.horizontalHeader()->viewport(), Qt::LeftButton, {}, {20, 5});
                     QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, {20, list.viewport()->height() - 5});
                 }),
                 "nothing");
        QCOMPARE(pick([](Grid &) { press(Qt::Key_Escape); }), "nothing");
    }

    void theSearchBoxSearchesAgain()
    {
        gstr_right[rt_hide_cost] = "Y";
        const auto goods = chosen("w_ware_stock_spmc_find", {{"spmc", "%abc%"}}, [&](QWidget &window, Grid &list) {
            auto *box = window.findChild<QLineEdit *>("sle_1");
            box->setFocus();
            type("APPLE");
            // The search follows the typing after a delay, so this check waits. After Return, the
            // next check does not wait: Return has to search at once.
            QTRY_COMPARE(names(list), "Apple 1 apple 2"); // while typing
            // The box now holds "APPLE 2". Return in the box searches and leaves the window open,
            // with the focus still in the box for further typing.
            type(" 2\r");
            QCOMPARE(names(list), "apple 2");
            QVERIFY(box->hasFocus() && window.isVisible());
            QVERIFY(list.isColumnHidden(list.rows().column("spjj")));
            box->selectAll();
            press(Qt::Key_Delete);
            press(Qt::Key_Return);
            QCOMPARE(names(list), "apple 2"); // no text, no search
            type("apple");
            press(Qt::Key_Down); // before the list had time to follow
            press(Qt::Key_Return);
        });
        QVERIFY(goods);
        QCOMPARE(goods->text("spmc"), "apple 2");
        QCOMPARE(goods->number("spjj"), 7); // hidden, and yet the line's cost
    }

    void partiesOfAllKindsAreFound()
    {
        // A supplier, although the search below asks with the flag for clients: the flag must not
        // narrow the list. 零售客户 is not added here but comes with the books that init() sets up.
        database().insert("clientml",
                          {{"cac_name", gs_cac_name}, {"khmc", "零售甲"}, {"flag", "供货商"}, {"tax", "91"}});
        const auto party = chosen("w_gysml_find", {{"khmc", "%零售%"}, {"flag", "客户"}}, [&](QWidget &, Grid &list) {
            QCOMPARE(names(list, "khmc"), "零售甲 零售客户");
            press(Qt::Key_Return);
        });
        QCOMPARE(party->text("tax"), "91"); // the whole row
    }

    void typingInTheListStartsANewSearch()
    {
        for (const char *name : {"Acme", "零售甲"})
            database().insert("clientml", {{"cac_name", gs_cac_name}, {"khmc", name}, {"flag", "客户"}});
        const Record asked = {{"khmc", "%零售%"}, {"flag", "客户"}};
        // The keys go to the list, which has the focus when the chooser opens. They become a new
        // search for "cme", which finds Acme by a part of its name. The first Return searches, the
        // second picks.
        const auto typed = chosen("w_gysml_find", asked, [](QWidget &, Grid &) { type("cme\r\r"); });
        QVERIFY(typed);
        QCOMPARE(typed->text("khmc"), "Acme");

        const auto composed = chosen("w_gysml_find", asked, [](QWidget &window, Grid &list) {
            // The input method must be on while the list has the focus, or no Chinese name could
            // be begun there. It is asked again after a move to another row and after the focus
            // has left and come back, since either could switch it off.
            QVERIFY(inputMethodIsOn());
            press(Qt::Key_Down);
            QVERIFY(inputMethodIsOn());
            window.findChild<QLineEdit *>("sle_1")->setFocus();
            list.setFocus();
            QVERIFY(inputMethodIsOn());
            // The spelling is only a composition in progress, so the focus has to stay in the
            // list: moving it now would break the composition off. The committed word then starts
            // the search, and 甲 finds 零售甲.
            QInputMethodEvent spelling("jia", {}), word;
            word.setCommitString("甲");
            QApplication::sendEvent(&list, &spelling);
            QVERIFY(list.hasFocus());
            QApplication::sendEvent(&list, &word);
            type("\r\r");
        });
        QVERIFY(composed);
        QCOMPARE(composed->text("khmc"), "零售甲");
    }

    void aSellingPriceIsPickedByItsColumn()
    {
        const Record line = {{"spmc", "Apple 1"}};
        const auto price = [&](const QString &column) {
            // The column clicked decides which price is taken, and it comes back as spsj whichever
            // column that was. Return names no column, so it must leave the window open for the
            // double click.
            const auto goods = chosen("w_commod_lsjchoose", line, [&](QWidget &, Grid &list) {
                press(Qt::Key_Return); // picks no price
                doubleClick(list, 0, column);
            });
            return goods ? goods->number("spsj").text() : "nothing";
        };
        QCOMPARE(price("spsj1"), "12");
        QCOMPARE(price("spsj2"), "8");
        QCOMPARE(price("spsj3"), "0"); // it has none
        // ggxh holds no price, so a double click on it picks nothing.
        QCOMPARE(price("ggxh"), "nothing");

        PreparedAnswers answers;
        // This chooser wants the whole name. "Apple" is only a part of two names, so a message
        // appears and no record comes back.
        QVERIFY(!choose("w_commod_lsjchoose", {{"spmc", "Apple"}}));
        QCOMPARE(answers.said(), QStringList("商品目录中没有找到符合条件的商品信息！"));
    }

    void aPurchasePriceIsThatOfAStockIn()
    {
        // Only the first two movements are purchases of abc. The transfer, the sale and the
        // purchase of abcd each differ in one respect that must keep them off the list, and their
        // costs of 5, 6 and 7 would show up if they did not.
        struct {
            const char *spmc, *types, *rq;
            int jhsl, spjj;
        } const movements[] = {{"abc", "进货", "2026-01-01", 5, 3},
                               {"abc", "进货", "2026-02-01", 5, 4},
                               {"abc", "库存调拨", "2026-03-01", 5, 5},
                               {"abc", "销售", "2026-03-02", -5, 6},
                               {"abcd", "进货", "2026-03-03", 5, 7}};
        for (const auto &movement : movements)
            database().insert("stock_log", {{"cac_name", gs_cac_name},
                                            {"spmc", movement.spmc},
                                            {"types", movement.types},
                                            {"rq", movement.rq},
                                            {"jhsl", Decimal(movement.jhsl)},
                                            {"spjj", Decimal(movement.spjj)}});
        const auto record = chosen("w_commod_cbjchoose", {{"spmc", "abc"}}, [](QWidget &, Grid &list) {
            // The latest purchase comes first, so row 1 is the one of January with a cost of 3.
            // Here the column clicked does not matter: types picks the line as well.
            QCOMPARE(names(list, "spjj"), "4.00 3.00");
            doubleClick(list, 1, "types");
        });
        QCOMPARE(record->number("spjj"), 3);

        PreparedAnswers answers;
        QVERIFY(!choose("w_commod_cbjchoose", {{"spmc", "Apple 1"}}));
        QCOMPARE(answers.said(), QStringList("没有找到符合条件的进货记录！"));

        gstr_right[rt_hide_cost] = "Y";
        // abc does have purchases, so it is the hidden cost alone that keeps the list from
        // opening. No message may appear either, because opens() would count it.
        QVERIFY(!opens("w_commod_cbjchoose", {{"spmc", "abc"}}));
    }

    void barcodes()
    {
        // 101 is stored twice for the same goods, 102 belongs to two goods, and 103 names goods
        // that are not among those added in init().
        const std::pair<const char *, const char *> stored[] = {{"abc", "100"}, {"abc", "101"},     {"abc", "101"},
                                                                {"abc", "102"}, {"Apple 1", "102"}, {"gone", "103"}};
        for (const auto &[spmc, sptm] : stored)
            database().insert("commod_sptm", {{"cac_name", gs_cac_name}, {"spmc", spmc}, {"sptm", sptm}});
        // An empty sptm asks for all the barcodes of abc. The repeated 101 is listed twice, and
        // one step down from 100 reaches the first of them.
        const auto barcode =
            chosen("w_ware_stock_sptm_find", {{"spmc", "abc"}, {"sptm", ""}}, [](QWidget &, Grid &list) {
                QCOMPARE(names(list, "sptm"), "100 101 101 102");
                press(Qt::Key_Down);
                press(Qt::Key_Return);
            });
        QCOMPARE(barcode->text("sptm"), "101");

        // A line opens the list on the barcode that it has.
        const std::unique_ptr<Window> sale(openWindow("w_ware_sales"));
        auto *lines = sale->findChild<Grid *>("dw_1");
        lines->rows().add({{"spmc", "abc"}, {"sptm", "102"}});
        {
            // Return takes the current line without moving. 102 is the last of the four, so a list
            // that opened on its first line would write 100 into the sale.
            const Person person("w_ware_stock_sptm_find", [](QWidget &) { press(Qt::Key_Return); });
            emit lines->cellDoubleClicked(0, "sptm");
        }
        QCOMPARE(lines->rows().text(0, "sptm"), "102");
        lines->rows().clear();

        // The scan entry stays open while its opener takes one goods item after the other.
        PreparedAnswers answers;
        QStringList scanned;
        // Return and Tab both end a scan. The lone Return scans nothing and gives no message. 101
        // and 103 arrive together, so the second must be kept until the opener has taken the
        // first.
        const QStringList keys = {"100\r", "\r", "102\r", "999\t", "101\t103\r"}; // the last two in one breath
        int next = 0;
        QTimer hand;
        QPointer<QWidget> entry;
        connect(&hand, &QTimer::timeout, this, [&] {
            QWidget *shown = QApplication::activeModalWidget();
            // The window must be the very same one at every tick, even though choose() is called
            // anew for each goods item.
            QVERIFY(shown && shown->objectName() == "w_sptm_query" && (!entry || entry == shown));
            entry = shown;
            if (next == keys.size())
                return QTest::mouseClick(shown->findChild<QPushButton *>("cb_1"), Qt::LeftButton);
            auto *box = shown->findChild<QLineEdit *>("sle_1");
            QVERIFY(box->hasFocus());
            type(keys[next++]);
        });
        hand.start(20);
        while (const auto goods = choose("w_sptm_query"))
            scanned << goods->text("sptm") + goods->text("spmc");
        hand.stop();
        QCOMPARE(scanned.join(' '), "100abc 101abc 103gone");
        QCOMPARE(answers.said().size(), 2); // 102 stands for two goods, 999 for none
        // The QPointer turns null once the window is deleted, so this shows that the entry does
        // not linger after it is closed.
        QVERIFY(!entry);
    }

    void theMessageOfAnUnknownBarcodeOutlastsTheNextScans()
    {
        database().insert("commod_sptm", {{"cac_name", gs_cac_name}, {"spmc", "abc"}, {"sptm", "100"}});
        const auto message = [] { return qobject_cast<QMessageBox *>(QApplication::activeModalWidget()); };
        const auto scanOn = [&] {
            QTRY_VERIFY(message() && message()->isActiveWindow());
            QMessageBox *shown = message();
            // A failed check returns from the lambda early. Closing the message here lets the
            // blocked type() call below go on, so the test ends instead of hanging.
            const auto leave = qScopeGuard([shown] { shown->close(); });
            QCOMPARE(shown->text(), "没有找到符合条形码的商品信息！");
            QTest::qWait(1200);
            // A scanner goes on sending keys without looking at the screen. The Returns and the
            // space would normally press the message's button, yet none of them may close it.
            for (const char *scan : {"100\r", "1 00\r\r", "100\t"}) {
                type(scan);
                QVERIFY2(shown->isVisible(), scan);
            }
            // After a pause without keys, a single Return counts as a person's answer and closes
            // the message.
            QTest::qWait(1200);
            press(Qt::Key_Return);
            QVERIFY(!shown->isVisible());
        };
        // Starts as true so that the last check fails if the callback never ran.
        bool wasOn = true;
        const auto goods = answered("w_sptm_query", {}, [&](QWidget &window) {
            wasOn = inputMethodIsOn();
            // Queued before the scan because type() blocks while the message is open. The timer
            // fires in the message's event loop.
            QTimer::singleShot(0, this, scanOn);
            type("999\r");
            // The unknown code stays selected, so the next scan replaces it and is not appended to
            // it.
            QCOMPARE(window.findChild<QLineEdit *>("sle_1")->selectedText(), "999");
        });
        // 100 is a known barcode, so a result here would mean that a scan got through to the entry
        // behind the message.
        QVERIFY(!goods);
        QVERIFY(!wasOn);
    }

    void theFindPopupGoesToTheFirstMatch_data()
    {
        QTest::addColumn<QString>("column");
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("row");
        QTest::newRow("part of a name") << "spmc"
                                        << "PPLE" << 1;
        // Rows 1 and 2 contain the text too, but a name that equals it goes before names that
        // contain it.
        QTest::newRow("whole name") << "spmc"
                                    << "APPLE" << 3;
        QTest::newRow("wildcard") << "spmc"
                                  << "a%2" << 2;
        QTest::newRow("one letter") << "spmc"
                                    << "e_2" << 2;
        // Brackets are plain characters here. Read as a set of characters, they would find Apple 1
        // in row 1. Nothing matches, so the current row stays 0.
        QTest::newRow("no brackets") << "spmc"
                                     << "[1]" << 0;
        QTest::newRow("whole number") << "bh"
                                      << "20261226-0003" << 2;
        // A number has to be given whole, unlike a name: 0003 ends the number in row 2, yet the
        // current row does not move.
        QTest::newRow("part of a number") << "bh"
                                          << "0003" << 0;
    }
    void theFindPopupGoesToTheFirstMatch()
    {
        QFETCH(QString, column);
        QFETCH(QString, text);
        Grid grid(columns("spmc bh"));
        // Numbers start at 1 and rows at 0, so the number ending in 0003 is in row 2.
        int number = 0;
        for (const char *name : {"pear", "Apple 1", "apple 2", "apple"})
            grid.rows().add({{"spmc", name}, {"bh", QString("20261226-000%1").arg(++number)}});
        grid.show();
        grid.go(0);
        // findRow() blocks while its popup is open, so the person who types the text and Return
        // must be ready before the call.
        const Person person("w_query_khmc", [&](QWidget &) { type(text + '\r'); });
        findRow(grid, column);
        QTEST(grid.currentRow(), "row");
    }
};

QTEST_MAIN(FindersTest)
#include "test_finders.moc"
