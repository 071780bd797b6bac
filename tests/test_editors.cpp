// uses: temp system
#include "books.h"
#include "books/names.h"
#include "books/sets.h"
#include "books/tables.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "system/register.h"
#include "temp/register.h"
#include "test_person.h"

// The goods editor and the party editor.
class EditorsTest : public QObject
{
    Q_OBJECT

    // Every stored row of the set that has the text somewhere, as "table.column".
    static QStringList placesOf(const QString &text)
    {
        // The result holds one entry for each column, however many rows match, and follows the
        // order of tables(). Two lists taken at different times can therefore be compared
        // directly.
        QStringList result;
        for (const Table &table : tables()) {
            for (const QString &column : table.columns) {
                // The checks run from left to right, so the count is made only for tables kept per
                // set, as the query filters on cac_name. The whole value must equal the text; a
                // part of it does not count. The leading :: is needed because the loop variable
                // hides the function of the same name.
                if (table.perSet && table.name != "renamings" && ::column(column).kind == Kind::Text &&
                    database().integer("select count(*) from " + table.name + " where cac_name=? and " + column + "=?",
                                       {gs_cac_name, text}))
                    result << table.name + '.' + column;
            }
        }
        return result;
    }

    // A row in every table that names goods or parties.
    static void fillTables()
    {
        for (const Table &table : tables()) {
            const QStringList goods = table.columnsOf(Role::Goods), parties = table.columnsOf(Role::Party);
            // Only tables that belong to a set and have a goods or party column get a row, so the
            // test data follows the schema when a table is added.
            if (!table.perSet || (goods + parties).isEmpty())
                continue;
            Record row = {{"cac_name", gs_cac_name}};
            for (const QString &column : goods)
                row.set(column, "旧货");
            for (const QString &column : parties)
                row.set(column, "旧客");
            // The specification goes in only next to a goods name, which lets a rename be checked
            // for carrying the specification along with the name.
            if (goods.contains("spmc") && table.columns.contains("ggxh"))
                row.set("ggxh", "旧规格");
            database().insert(table.name, row);
        }
        learnName(Role::Specification, "旧规格");
        database().run("update clientml set flag='客户', bank='工行' where khmc='旧客'");
    }

    // The result is dereferenced unchecked, so the name must be stored. A record with an id opens
    // an editor on that row, while an empty record opens it for a new one.
    static Record goodsId(const QString &spmc) { return {{"id", goodsNamed(spmc)->value("id")}}; }
    static Record partyId(const QString &khmc)
    {
        return {{"id", database().integer("select id from clientml where cac_name=? and khmc=?", {gs_cac_name, khmc})}};
    }
    static void set(QWidget &window, const char *box, const QString &text)
    {
        // Boxes are found by object name. Whatever is not a ChoiceBox is taken to be an EditBox
        // without a check, so a wrong name here ends in a null pointer and not in a failed
        // comparison.
        auto *widget = window.findChild<QWidget *>(box);
        if (auto *choice = qobject_cast<ChoiceBox *>(widget))
            return choice->setText(text);
        static_cast<EditBox *>(widget)->setText(text);
        // The flag is set after the text because Qt's own setText clears it. The box then looks as
        // if the user had edited it.
        static_cast<EditBox *>(widget)->setModified(true);
    }
    static QString text(QWidget &window, const char *box)
    {
        auto *widget = window.findChild<QWidget *>(box);
        auto *choice = qobject_cast<ChoiceBox *>(widget);
        return choice ? choice->text() : static_cast<EditBox *>(widget)->text();
    }
    // click() runs the handlers before it returns, so the caller can check at once whether the
    // editor closed.
    static void save(QWidget &window) { window.findChild<QPushButton *>("cb_1")->click(); }

private slots:
    void initTestCase()
    {
        // The tests open windows by their names, so the names have to be registered before the
        // first test runs.
        registerTempWindows();
        registerSystemWindows();
    }
    void init()
    {
        openFreshBooks();
        database().transaction([] {
            // Both sets get the same rows. The order matters: 甲 comes last and so remains the
            // current set for the tests, while 乙 is the one cleanup() inspects.
            for (const char *set : {"乙", "甲"}) {
                gs_cac_name = set;
                createAccountSet(gs_cac_name);
                fillTables();
            }
        });
        // Rights are a global that a test may change, so each test starts again with all of them.
        gstr_right = fullRights();
    }
    void cleanup()
    {
        // A statement that lacked the cac_name condition would rename or delete here as well, and
        // the counts would fall or “新” would turn up.
        gs_cac_name = "乙"; // whatever was done, the other books are as they were
        QVERIFY(placesOf("旧货").size() > 15 && placesOf("旧客").size() > 10 && placesOf("新").isEmpty());
        database().close();
    }

    void newGoodsByKeyboardAlone()
    {
        PreparedAnswers refusals;
        const auto goods = answered("w_spmc_temp", {}, [](QWidget &window) {
            QCOMPARE(text(window, "ddlb_1") + text(window, "sle_7") + text(window, "ddlb_6"), "----加权平均");
            // name, category, and on past number, specification, unit, colour, costing, cost, remark
            type("pear \r fruit\r\r5kg  \rbox\r\r\r\r\r"); // Nobody sees the blanks at the ends.
            type("2.125\r3.5\r\rabc\r\r5\t");              // no number, no price
            type("6901\r6902\r");
            QVERIFY(window.findChild<QLabel *>("st_14")->text().contains("当前共  2  行条形码"));
            // Tab leaves the barcode grid, where Return only moves on to the next entry, and the
            // Return that follows then saves.
            type("\t");
            press(Qt::Key_Return);
        });
        QVERIFY(goods);
        // The number was passed with Return alone and keeps its “--”, which gives fruit, --, 5kg,
        // box.
        QCOMPARE(goods->text("splb") + goods->text("spbh") + goods->text("ggxh") + goods->text("spdw"),
                 "fruit--5kgbox");
        QCOMPARE(goods->number("spjj").text() + ' ' + goods->number("spsj1").text() + ' ' +
                     goods->number("spsj3").text() + ' ' + goods->number("kcslmin").text(),
                 "2.125 3.5 0 5");
        // This equals the highest idbh among the goods' barcode rows, which are numbered 1 and 2
        // below.
        QCOMPARE(goods->integer("idbh"), 2);
        // The query names no set, so it would also show a row that went to the other books.
        // “6901pear5kg1” is barcode 6901, name pear, specification 5kg and idbh 1.
        QCOMPARE(database().texts("select sptm || spmc || ggxh || idbh from commod_sptm where spmc='pear' order by id"),
                 (QStringList{"6901pear5kg1", "6902pear5kg2"}));
        // Words typed for new goods join the lists of names, without the blanks that were typed
        // around them.
        QVERIFY(namesOf(Role::Category).contains("fruit") && namesOf(Role::Unit).contains("box") &&
                namesOf(Role::Specification).contains("5kg"));
    }

    void newClientByKeyboardAlone()
    {
        const auto party = answered("w_khmc_temp", {}, [](QWidget &window) {
            QCOMPARE(text(window, "ddlb_1"), "供货商");
            QVERIFY(window.findChild<QLabel *>("st_10")->text().endsWith("客户请把“类别”改为“客户”。"));
            type("Smith \t");
            press(Qt::Key_Up); // 客户
            type("\tJohn\t1234\t\r\r\r\r\r");
            // Space presses the focused button, where the goods test uses Return, so both keys are
            // covered.
            press(Qt::Key_Space);
        });
        QVERIFY(party);
        QCOMPARE(party->text("khmc") + party->text("flag") + party->text("linkman") + party->text("tel"),
                 "Smith客户John1234");
    }

    void refusedNamesKeepTheEditorOpen_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("box");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("said");
        QTest::newRow("goods") << "w_spmc_temp"
                               << "ddlb_3"
                               << "旧货"
                               << "商品目录已经存在相同商品名称，请勿重复添加！";
        QTest::newRow("no goods") << "w_spmc_temp"
                                  << "ddlb_3"
                                  << " "
                                  << "商品名称不能空缺!";
        QTest::newRow("party") << "w_khmc_temp"
                               << "ddlb_2"
                               << "旧客"
                               << "客户资料目录已经存在相同单位名称，请勿重复添加！";
        QTest::newRow("no party") << "w_khmc_temp"
                                  << "ddlb_2"
                                  << ""
                                  << "单位名称不能空缺!";
    }
    void refusedNamesKeepTheEditorOpen()
    {
        QFETCH(QString, window);
        QFETCH(QString, box);
        QFETCH(QString, name);
        PreparedAnswers answers;
        // A name that is already stored has places of its own, so the number is compared with
        // itself and not with zero.
        const int before = placesOf(name).size();
        const auto answer = answered(window, {}, [&](QWidget &editor) {
            set(editor, qPrintable(box), name);
            save(editor);
            QVERIFY(editor.isVisible());
            // The refused text stays exactly as typed, even the single blank, so the user can
            // correct it.
            QCOMPARE(text(editor, qPrintable(box)), name);
        });
        // The function ends with the editor still open and nothing saved, so there is no record to
        // return.
        QVERIFY(!answer);
        // Joining all messages makes a second, unexpected one show up as a difference.
        QTEST(answers.said().join('|'), "said");
        QCOMPARE(placesOf(name).size(), before);
    }

    void aChangedNameIsCarriedIntoDocuments_data()
    {
        QTest::addColumn<bool>("goods");
        QTest::addColumn<bool>("everywhere");
        QTest::newRow("goods, all documents") << true << true;
        QTest::newRow("goods, catalogue only") << true << false;
        QTest::newRow("party, all documents") << false << true;
        QTest::newRow("party, list only") << false << false;
    }
    void aChangedNameIsCarriedIntoDocuments()
    {
        QFETCH(bool, goods);
        QFETCH(bool, everywhere);
        const QString old = goods ? "旧货" : "旧客";
        // These columns belong to the catalogue itself and change whichever answer is given. All
        // other places change only after Yes.
        const QStringList places = placesOf(old),
                          own = goods ? QStringList{"commod.spmc", "commod_sptm.spmc"} : QStringList("clientml.khmc");
        const QStringList described = placesOf("旧规格"); // also the list of specifications
        PreparedAnswers answers;
        int statement = 0;
        const auto answer =
            answered(goods ? "w_spmc_temp" : "w_khmc_temp", goods ? goodsId(old) : partyId(old), [&](QWidget &editor) {
                set(editor, goods ? "ddlb_3" : "ddlb_2", "新");
                set(editor, goods ? "sle_8" : "sle_1", "新规格");
                // A changed barcode gives the save a further row to store, so that part is exposed
                // to the failures as well.
                if (goods)
                    editor.findChild<Grid *>("dw_1")->rows().set(0, "sptm", "6901");
                // Whichever statement fails: nothing has changed, and what was typed
                // can be saved again.
                while (editor.isVisible() && statement < 200) {
                    // Nothing has been said before the first attempt. After that, each failed save
                    // must have produced exactly two messages.
                    QVERIFY(statement == 0 || answers.said().size() == 2);
                    QCOMPARE(placesOf(old), places);
                    QCOMPARE(placesOf("新"), QStringList());
                    QCOMPARE(placesOf("新规格"), QStringList());
                    answers.next({everywhere ? Answer::Yes : Answer::No});
                    // Each round lets the save get one statement further: it fails at the first,
                    // then at the second, and so on. Once the count exceeds what the save needs,
                    // it succeeds, the editor closes and the loop ends. The limit of 200 stops a
                    // save that never succeeds.
                    database().failAfter(++statement);
                    save(editor);
                    // The failure is switched off again, or the queries at the top of the next
                    // round could run into it.
                    database().failAfter(0);
                }
            });
        QVERIFY(answer);
        // This shows that failures really took place: a save that succeeded in the first round
        // would leave the count at 1 and prove nothing about rollback.
        QVERIFY(statement > (everywhere ? 10 : 1));

        // After Yes the old name is gone everywhere. After No it stays in all its places but the
        // catalogue's own; for a party only clientml.khmc drops out.
        QStringList left = everywhere ? QStringList() : places;
        for (const QString &place : own)
            left.removeAll(place);
        QCOMPARE(placesOf(old), left);
        QCOMPARE(placesOf("新"), everywhere ? places : own);
        if (goods && everywhere)
            QCOMPARE(placesOf("新规格"), described);
    }

    void anExistingNameIsMergedOrLeft()
    {
        database().insert("commod", {{"cac_name", gs_cac_name}, {"spmc", "另一"}, {"spjj", Decimal(9)}});
        database().run("update commod_sptm set sptm='6901'");
        const QStringList places = placesOf("旧货");
        // The first save is answered No and must change nothing; the second is answered Yes and
        // merges the two goods.
        PreparedAnswers answers({Answer::No, Answer::Yes});
        const auto goods = answered("w_spmc_temp", goodsId("旧货"), [&](QWidget &editor) {
            set(editor, "ddlb_3", "另一");
            set(editor, "sle_2", "5");
            save(editor);
            QVERIFY(editor.isVisible());
            QCOMPARE(placesOf("旧货"), places);
            save(editor);
        });
        QVERIFY(answers.said().value(0).startsWith("“另一”已经存在"));
        // The 5 typed into the editor is dropped, and the price of 9 inserted above survives.
        QCOMPARE(goods->number("spjj"), 9); // the catalogue's own row stays as it is
        QCOMPARE(placesOf("旧货"), QStringList());
        // Each column that held the old name now holds the other one, so documents follow the
        // merge.
        QCOMPARE(placesOf("另一"), places);
        // The barcode moves to the surviving goods and is not lost with the old row.
        QCOMPARE(goodsWithBarcode("6901")->text("spmc"), "另一");
    }

    void theLastBarcodeCanBeDeleted()
    {
        database().run("update commod_sptm set sptm='6901'");
        PreparedAnswers answers;
        answered("w_spmc_temp", goodsId("旧货"), [](QWidget &editor) {
            auto *barcodes = editor.findChild<Grid *>("dw_1");
            // One barcode is stored for these goods; the grid shows one row more than that.
            QCOMPARE(barcodes->rows().count(), 2);
            barcodes->go(0);
            press(Qt::Key_Delete);
            save(editor); // with the edit still under way
        });
        // The update above gave the other set the same barcode, so this also needs the lookup to
        // keep to the current set.
        QVERIFY(!goodsWithBarcode("6901"));
    }

    void aStoredNameFillsTheBoxes()
    {
        database().insert(
            "commod",
            {{"cac_name", gs_cac_name}, {"spmc", "apple"}, {"ggxh", "5kg"}, {"spjj", Decimal(9)}, {"demo", "good"}});
        PreparedAnswers answers;
        answered("w_spmc_temp", {}, [&](QWidget &editor) {
            // Found by a part of the name: it describes the new goods, whose name stays.
            const Person finder("w_ware_stock_spmc_find", [](QWidget &) { type("\r"); });
            // “ppl” is only a part of “apple”, so Return brings up the finder, and the person
            // declared above accepts its hit. That person must exist before the key is typed.
            type("ppl\r");
            QCOMPARE(text(editor, "ddlb_3") + text(editor, "sle_8") + text(editor, "sle_2") + text(editor, "sle_1"),
                     "ppl5kg9.00good");
            QCOMPARE(editor.focusWidget()->objectName(), "cb_1");
            // Chosen from the list.
            set(editor, "sle_1", "mine");
            auto *name = editor.findChild<ChoiceBox *>("ddlb_3");
            name->setCurrentIndex(name->findText("旧货"));
            // Qt emits activated only when a user picks an entry, not on setCurrentIndex, so the
            // signal is sent by hand.
            emit name->activated(name->currentIndex());
            // Specification and price give way to those of the chosen goods, 5kg to 旧规格 and 9.00
            // to 0.00, while the remark typed before stays.
            QCOMPARE(text(editor, "sle_8") + text(editor, "sle_2") + text(editor, "sle_1"), "旧规格0.00mine");
            QCOMPARE(editor.focusWidget()->objectName(), "sle_8");
        });
        answered("w_khmc_temp", {}, [&](QWidget &editor) {
            const Person finder("w_gysml_find", [](QWidget &) { type("\r"); });
            type("%\r");
            // Unlike with goods, the name found replaces what was typed. Type and bank are the
            // values fillTables() gave this party.
            QCOMPARE(text(editor, "ddlb_2") + text(editor, "ddlb_1") + text(editor, "sle_6"), "旧客客户工行");
            // The finder had been the active window, and typed keys reach the editor only once it
            // is active again.
            editor.activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(&editor));
            type("Smith"); // It replaces the name.
            QCOMPARE(text(editor, "ddlb_2"), "Smith");
        });
    }

    void aTypedNameThatIsStoredFillsNothing()
    {
        database().insert("commod", {{"cac_name", gs_cac_name}, {"spmc", "apple"}, {"ggxh", "5kg"}});
        answered("w_spmc_temp", goodsId("旧货"), [&](QWidget &editor) {
            editor.findChild<ChoiceBox *>("ddlb_3")->setCurrentIndex(1);
            // With the old text selected, typing replaces it instead of adding to it.
            editor.findChild<ChoiceBox *>("ddlb_3")->lineEdit()->selectAll();
            type("apple\t");
            // Leaving the box with Tab is not a choice from the list, so the specification stays
            // and does not become apple's 5kg.
            QCOMPARE(text(editor, "sle_8"), "旧规格");
        });
    }

    void whatTheListHasPendingIsStoredWithTheRecord()
    {
        PreparedAnswers answers;
        Window *window = openWindow("w_gysml_modify");
        auto *list = window->findChild<Grid *>("dw_1");
        const auto change = [&](const std::function<void(QWidget &)> &doing) {
            // The person has to be in place before the double click, since the editor is opened
            // and dealt with during it.
            const Person person("w_khmc_temp", doing);
            QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, {20, list->viewport()->height() - 5});
        };
        const auto parties = [] {
            return database()
                .texts("select khmc || coalesce(tel,'') from clientml where cac_name='甲' order by id")
                .join(' ');
        };
        // This takes the row of 零售客户 out of the list only. The database still has it, and row 0 is
        // now 旧客, whose new telephone is pending too.
        window->findChild<QPushButton *>("cb_2")->click(); // 零售客户
        list->rows().set(0, "tel", "123");

        change([](QWidget &) {}); // left without saving
        QCOMPARE(parties(), "零售客户 旧客");
        change([&](QWidget &editor) {
            QCOMPARE(text(editor, "sle_3"), "123");
            set(editor, "sle_3", "456");
            // The first save fails partway, so neither the pending deletion nor the telephone may
            // be stored. The second save then stores both together.
            database().failAfter(3);
            save(editor);
            QCOMPARE(parties(), "零售客户 旧客");
            save(editor);
        });
        QCOMPARE(parties(), "旧客456");
        // The list shows the editor's value, which replaced its own pending 123.
        QCOMPARE(list->rows().text(list->currentRow(), "tel"), "456");
        // Nothing is pending any more, so closing asks no question; one would raise the number of
        // messages below to 2.
        QVERIFY(window->close());
        QCOMPARE(answers.said().size(), 1); // the failure
    }

    void whatWasDeletedMeanwhileIsNotWrittenAgain()
    {
        PreparedAnswers answers;
        // The id is read first because it can no longer be looked up once the row is deleted.
        const Record party = partyId("旧客");
        answered("w_khmc_temp", party, [](QWidget &editor) {
            database().run("delete from clientml where khmc='旧客' and cac_name='甲'");
            save(editor);
            QVERIFY(editor.isVisible());
        });
        QVERIFY(!choose("w_khmc_temp", party));
        // One message comes from the refused save and one from the attempt to open the deleted
        // row.
        QCOMPARE(answers.said().filter("已被删除").size(), 2);
        // Only the list of parties is checked, as documents still hold the name.
        QVERIFY(!placesOf("旧客").contains("clientml.khmc"));
    }

    void hiddenPricesStayAsTheyAre()
    {
        // Values other than zero are needed, so that a hidden box saved as empty or zero would be
        // noticed.
        database().run("update commod set spjj=?, hsjj=?", {Decimal(7), Decimal(8)});
        gstr_right[rt_hide_cost] = "Y";
        PreparedAnswers answers;
        const auto goods = answered("w_spmc_temp", goodsId("旧货"), [](QWidget &editor) {
            for (const char *hidden : {"sle_2", "st_9"})
                QVERIFY(!editor.findChild<QWidget *>(hidden)->isVisible());
            QVERIFY(editor.findChild<QWidget *>("sle_10")->isVisible());
            save(editor);
        });
        QCOMPARE(goods->number("spjj"), 7);
        // This price must survive the save as well, not only the one whose box was checked above.
        QCOMPARE(goods->number("hsjj"), 8);
    }
};

// The class with Q_OBJECT is defined in this source file, so the moc output has to be included
// after it.
QTEST_MAIN(EditorsTest)
#include "test_editors.moc"
