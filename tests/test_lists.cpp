// uses: system
#include "books.h"
#include "books/materials.h"
#include "books/names.h"
#include "books/sets.h"
#include "books/tables.h"
#include "frames/lists/listeditor.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"
#include "system/register.h"

#include <QPlainTextEdit>
#include <QScopeGuard>
#include <QScreen>
#include <QTest>

// The windows over the lists, worked as a person works them: keys, buttons and answers.
class ListsTest : public QObject
{
    Q_OBJECT

    static ListEditor *opened(const QString &name, const QString &parameter = {})
    {
        // The cast is unchecked, so the name has to be that of a window built on ListEditor.
        auto *window = static_cast<ListEditor *>(openWindow(name, parameter));
        // press(), type() and key() reach their target through the active window or the focused
        // widget, and both can be null until the window is active. A window that stays inactive
        // therefore ends the whole run here instead of crashing later.
        window->activateWindow();
        if (!QTest::qWaitForWindowActive(window))
            qFatal("the window stays inactive");
        return window;
    }
    // The button is looked up by object name in whichever window is active now. A name that isn't
    // there gives a null pointer and a crash, not a failed check.
    static void press(const QString &button) { activeWindow()->findChild<QPushButton *>(button)->click(); }
    static void type(const QString &text)
    {
        // The text goes in as one key event without a real key code. That way Chinese words can be
        // typed, though no single key stands for them.
        QTest::sendKeyEvent(QTest::Click, QApplication::focusWidget(), Qt::Key_unknown, text, Qt::NoModifier);
    }
    static void key(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); }
    static QWidget *activeWindow() { return QApplication::activeWindow(); }
    static void add(const QString &table, Record row)
    {
        // The row is a copy, so the caller's record stays as it was. The set is the current one,
        // so a test that changes gs_cac_name has to do so before adding.
        row.set("cac_name", gs_cac_name);
        database().insert(table, row);
    }
    static void addGoods(const QString &spmc, int spjj)
    {
        // The number is the name with an A in front, so a test can tell whose number a line
        // received: 红苹果 has A红苹果. The zero in spsj1 counts as a missing price when duplicates are
        // merged.
        add("commod",
            {{"spmc", spmc}, {"spbh", "A" + spmc}, {"spdw", "个"}, {"spjj", Decimal(spjj)}, {"spsj1", Decimal(0)}});
    }
    static QString names(const QString &table, const QString &column)
    {
        // Values come in the order of insertion, separated by spaces. Tests often join two results
        // without a separator, so "6901" can be the barcode 690 followed by the line number 1.
        // Table and column go into the statement as they are.
        return database()
            .texts("select " + column + " from " + table + " where cac_name=? order by id", {gs_cac_name})
            .join(' ');
    }

private slots:
    void initTestCase()
    {
        registerSystemWindows();
        // Whoever looks for goods takes the first.
        registerChooser("w_ware_stock_spmc_find", [](const Record &arguments) {
            // The condition from contains() takes the second parameter, the typed text. A part of
            // a name is enough: 苹果 finds 红苹果, and 面 finds 面粉.
            return database().row("select * from commod where cac_name=? and " + database().contains("spmc") +
                                      " order by spmc",
                                  {gs_cac_name, arguments.value("spmc")});
        });
    }
    // A fresh set isn't empty: its list mdmc_list already holds 仓库, which is why the first name a
    // test adds there stands in row 2.
    void init() { openFreshSet(); }
    void cleanup() { closeWindowsAndBooks(); }

    void aNarrowScreenDoesNotSqueezeAList()
    {
        // The font belongs to the whole application. The guard puts it back even when a failing
        // check leaves the function early, so that later tests keep their usual sizes.
        const auto restore = qScopeGuard([font = QApplication::font()] { QApplication::setFont(font); });
        QApplication::setFont(QFont(QApplication::font().family(), 24));
        const ListEditor *window = opened("w_commod");
        const int least = window->minimumSizeHint().width();
        // If the window needed less than nine tenths of the screen, the comparison below would
        // pass without proving that the window may outgrow that share.
        QVERIFY2(least > window->screen()->availableSize().width() * 9 / 10, "the test's screen is too wide");
        QCOMPARE(window->width(), least);
    }

    void newNamesAreStoredTogether()
    {
        PreparedAnswers answers;
        QPointer<ListEditor> window = opened("w_mdmc_modify");
        press("cb_1");
        // The new second row is still empty, so the save is refused and the message names that
        // row. The cursor is in the cell afterwards, because the next text is typed without a
        // click.
        press("cb_3");
        QCOMPARE(answers.said(), QStringList("第2行仓库不能空缺!"));
        type("北仓");
        press("cb_1");
        type("南仓"); // still in the cell
        // The failure strikes during the coming save. Neither new name may be left in the table,
        // and the window has to keep both, since the save on closing stores them without more
        // typing.
        database().failAfter(2);
        press("cb_3");
        QCOMPARE(names("mdmc_list", "mdmc"), "仓库");
        QVERIFY(window && answers.said().value(0).startsWith("保存失败!"));
        answers.next({Answer::Yes});
        window->close();
        // said() hands over what was said since the last call and forgets it, so this list holds
        // the question on closing and nothing of the earlier failure.
        QCOMPARE(answers.said(), QStringList("您所修改的信息尚未保存数据，是否保存?"));
        QCOMPARE(names("mdmc_list", "mdmc"), "仓库 北仓 南仓");
        QVERIFY(!liveWindow("w_mdmc_modify"));
    }

    // The four rows cross two choices: whether the new name is already in the list, and whether
    // the question is answered with yes. A no with an unused name changes the list alone, and a no
    // with a used name changes nothing.
    void aStoredNameIsRenamed_data()
    {
        QTest::addColumn<QString>("to");
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<QString>("list");
        QTest::addColumn<QString>("documents");
        QTest::newRow("everywhere") << "总仓" << Answer::Yes << "总仓 北仓"
                                    << "总仓";
        QTest::newRow("only in the list") << "总仓" << Answer::No << "总仓 北仓"
                                          << "仓库";
        // Renaming 仓库 to the existing 北仓 leaves one entry, not two, and the document that said 仓库
        // now says 北仓.
        QTest::newRow("merged") << "北仓" << Answer::Yes << "北仓"
                                << "北仓";
        QTest::newRow("not merged") << "北仓" << Answer::No << "仓库 北仓"
                                    << "仓库";
    }
    void aStoredNameIsRenamed()
    {
        QFETCH(QString, to);
        QFETCH(Answer, answer);
        add("mdmc_list", {{"mdmc", "北仓"}});
        add("stock_log", {{"mdmc", "仓库"}});
        PreparedAnswers answers;
        QPointer<ListEditor> window = opened("w_mdmc_modify");
        // The signal stands for a mouse click on the first row, 仓库. From then on the window is
        // changing a name, and the ordinary save button points to the update button instead.
        emit window->grid().cellClicked(0, "mdmc");
        press("cb_3");
        QCOMPARE(answers.said(), QStringList("请点击修改更新按钮保存更新！"));
        auto *name = window->findChild<EditBox *>("sle_1");
        name->setText(to);
        // A yes touches both the list and the documents, so here a failure in between has to undo
        // both. The expected text is the old list, 仓库 北仓, followed directly by the document's 仓库.
        if (answer == Answer::Yes) {
            database().failAfter(4);
            answers.next({answer});
            press("cb_4");
            QCOMPARE(names("mdmc_list", "mdmc") + names("stock_log", "mdmc"), "仓库 北仓仓库");
            QVERIFY(liveWindow("w_mdmc_modify"));
            // Zero takes the failure back, so the same button can now succeed with the name still
            // in the edit box.
            database().failAfter(0);
        }
        answers.next({answer});
        press("cb_4");
        QTEST(names("mdmc_list", "mdmc"), "list");
        QTEST(names("stock_log", "mdmc"), "documents");
    }

    void namesAreAddedAndChangedByKeyboard()
    {
        add("stock_log", {{"mdmc", "仓库"}});
        PreparedAnswers answers;
        opened("w_mdmc_modify");
        press("cb_1");
        type("北仓");
        key(Qt::Key_Up); // a look at the others is in the way of no save
        press("cb_3");
        QVERIFY(!liveWindow("w_mdmc_modify") && answers.said().isEmpty());

        // The answer is prepared before the keys, because the question comes up while the second
        // Return is being handled. The first Return takes the current name for renaming, and the
        // typed text replaces it.
        answers.next({Answer::Yes});
        opened("w_mdmc_modify");
        key(Qt::Key_Return);
        type("总仓");
        key(Qt::Key_Return);
        QVERIFY(!liveWindow("w_mdmc_modify"));
        QCOMPARE(names("mdmc_list", "mdmc") + names("stock_log", "mdmc"), "总仓 北仓总仓");
    }

    void goodsAreTypedIntoBarcodes()
    {
        addGoods("红苹果", 3);
        PreparedAnswers answers;
        ListEditor *window = opened("w_spmc_modify");
        // Both rows get the same goods and the same barcode, which is the duplicate that cb_5 has
        // to find below.
        for (int i = 0; i < 2; ++i) {
            press("cb_1");
            type("苹果");
            key(Qt::Key_Return);
            // After the goods are found the cursor moves on by itself, so the next text lands in
            // the barcode cell. If it stayed, 690 would be typed over the name.
            QCOMPARE(window->grid().currentColumn(), "sptm");
            type("690");
        }
        QCOMPARE(window->rows().record(1).text("spmc") + window->rows().text(1, "spbh"), "红苹果A红苹果");
        press("cb_5");
        QCOMPARE(answers.said(), QStringList("条形码目录中  690  存在重复条形码信息，请手工删除。"));
        // The check puts the cursor on the first of the two duplicates, so the next press of cb_2
        // deletes that row and leaves the second.
        QCOMPARE(window->grid().currentRow(), 0);
        press("cb_2");
        press("cb_1");
        press("cb_3");
        QCOMPARE(answers.said(), QStringList("第2行商品名称不能空缺!"));
        press("cb_2");
        press("cb_3");
        // The remaining line was the second one, and the save numbers it 1: barcode 690 and number
        // 1 read together as 6901.
        QCOMPARE(names("commod_sptm", "sptm") + names("commod_sptm", "idbh"), "6901");
        QVERIFY(window->close() && answers.said().isEmpty());
    }

    void aBillOfThreeMaterialsByKeyboard()
    {
        addGoods("面粉", 3);
        addGoods("白糖", 10);
        add("commod_sptm", {{"spmc", "白糖"}, {"sptm", "690"}});
        PreparedAnswers answers;
        ListEditor *window = opened("w_commod_struct");
        type("蛋糕");
        key(Qt::Key_Return);
        // 面 is completed to 面粉 by the chooser, 白糖 is found as it stands, and 彩带 is in no
        // catalogue, so it stays as typed and becomes new goods on saving.
        const std::pair<const char *, const char *> materials[] = {{"面", "4"}, {"白糖", "0.5"}, {"彩带", "1"}};
        for (const auto &[spmc, sl] : materials) {
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_A, Qt::AltModifier);
            type(spmc);
            key(Qt::Key_Return);
            window->grid().go(window->grid().currentRow(), "sl");
            type(sl);
        }
        // The save writes new goods as well as the bill. After the failure the catalogue has its
        // two old names and the bill has no lines, so the second result adds nothing to the text.
        database().failAfter(5);
        press("cb_1");
        QVERIFY(answers.said().value(0).startsWith("保存失败!"));
        QCOMPARE(names("commod", "spmc") + names("commod_struct", "spmc"), "面粉 白糖");
        press("cb_1");
        QVERIFY(!liveWindow("w_commod_struct"));
        // The new material is entered before the finished good.
        QCOMPARE(names("commod", "spmc"), "面粉 白糖 彩带 蛋糕");
        QCOMPARE(goodsNamed("蛋糕")->number("spjj"), Decimal(17)); // 4 × 3 + 0.5 × 10, and the ribbon has no price

        // The quantities are for 2.5 cakes: 4 × 2.5 = 10 of flour and 0.5 × 2.5 = 1.25 of sugar.
        // Barcode and unit of the sugar come from its own entries, not from the bill.
        const Records lines = materialsFor("蛋糕", Decimal::parse("2.5"));
        QCOMPARE(lines.size(), 3);
        QCOMPARE(lines[0].text("spmc") + lines[0].number("jhsl").text(), "面粉10");
        QCOMPARE(lines[1].text("sptm") + ' ' + lines[1].text("ggdw") + lines[1].number("jhsl").text(), "690 个1.25");
    }

    // The quantities in the expected texts are the stored form, a whole number of millionths, so 5
    // reads 5000000.
    void anotherFinishedGoodIsNamed_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("said");
        QTest::addColumn<QString>("bills");
        QTest::newRow("one of the catalogue: the unsaved bill is asked about")
            << "面包"
            << "您所修改的信息尚未保存数据，是否保存?"
            << "蛋糕 5000000";
        // The old bill keeps its 4 and the new name takes the changed 5. Nothing is asked, since
        // the change goes along to the copy and isn't lost.
        QTest::newRow("a new one: it gets a copy") << "馒头"
                                                   << ""
                                                   << "蛋糕 馒头 4000000 5000000";
    }
    void anotherFinishedGoodIsNamed()
    {
        QFETCH(QString, name);
        addGoods("面包", 2);
        add("commod_struct", {{"spmcfl", "蛋糕"}, {"spmc", "面粉"}, {"sl", Decimal(4)}, {"idbh", 1}});
        PreparedAnswers answers({Answer::Yes});
        ListEditor *window = opened("w_commod_struct");
        auto *finished = window->findChild<ChoiceBox *>("ddlb_2");
        type("蛋糕");
        key(Qt::Key_Return);
        window->rows().set(0, "sl", Decimal(5));
        finished->setFocus();
        // The old name has to be selected first, or the typed one would be added to it.
        finished->lineEdit()->selectAll();
        type(name);
        key(Qt::Key_Return);
        QTEST(answers.said().join('|'), "said"); // and nothing of an empty bill
        QVERIFY(liveWindow("w_commod_struct"));
        press("cb_1");
        QTEST(names("commod_struct", "spmcfl") + ' ' + names("commod_struct", "sl"), "bills");
    }

    void duplicateGoodsBecomeOne()
    {
        addGoods("苹果", 3);
        // This twin of the first row decides how they merge: its 9 loses to the 3 already there,
        // while its 8 and its 甜 fill what the first row lacks.
        add("commod", {{"spmc", "苹果"}, {"spjj", Decimal(9)}, {"spsj1", Decimal(8)}, {"demo", "甜"}});
        add("commod", {{"spmc", "梨"}, {"spbh", "/"}, {"splb", "/"}, {"demo", "/"}});
        add("ware_sales_mx", {{"spmc", "梨"}, {"spbh", "/"}, {"ggdw", ""}}); // an empty text stays
        add("repair_man", {{"spmc", "梨"}});
        // The other set has duplicates of the same name and the same slashes. They have to
        // survive, which the count at the end confirms.
        database().run("insert into commod (cac_name, spmc, spbh) values ('乙','苹果','/'), ('乙','苹果','/')");
        PreparedAnswers answers;
        ListEditor *window = opened("w_commod");
        // The change has to be stored along with the merging. After the failure it must be missing
        // from the database but still in the window, because the second press brings the 7 into
        // the merged row.
        window->rows().set(0, "spsj2", Decimal(7)); // not saved yet
        database().failAfter(7);
        press("cb_5");
        QCOMPARE(answers.said().value(1), "商品目录中  苹果  存在同名的重复信息，请手工删除重复信息。");
        QCOMPARE(names("commod", "spmc"), "苹果 苹果 梨");
        QVERIFY(goodsNamed("苹果")->number("spsj2").isNull());
        press("cb_5");
        QVERIFY(answers.said().isEmpty() && !window->rows().hasChanges());
        QCOMPARE(names("commod", "spmc") + names("commod", "idbh"), "苹果 梨1 2");
        const Record apple = *goodsNamed("苹果"), pear = *goodsNamed("梨");
        QCOMPARE(apple.number("spjj").text() + apple.number("spsj1").text() + apple.number("spsj2").text() +
                     apple.text("demo"),
                 "387甜");
        // A slash or nothing at all becomes "--" in spbh and spys, while the slashes in splb and
        // demo stay. The missing price reads 0.
        QCOMPARE(pear.text("spbh") + pear.text("splb") + pear.text("spys") + pear.text("demo") + pear.text("cbjflag") +
                     pear.number("spjj").text(),
                 "--/--/加权平均0");
        QCOMPARE(apple.number("spsj3").text(), "0"); // neither row had one
        QCOMPARE(names("ware_sales_mx", "spbh") + names("ware_sales_mx", "spys") + names("ware_sales_mx", "ggdw"),
                 "----");
        QCOMPARE(database().integer("select count(*) from commod where cac_name='乙' and spbh='/'"), 2);
    }

    void theCatalogueKeepsItsOrderAndFeedsTheLists()
    {
        // The numbers contradict the order of insertion. Saving numbers the lines anew in the
        // order shown, so 苹果 changes from 2 to 1.
        add("commod", {{"spmc", "苹果"}, {"idbh", 2}, {"splb", "水果"}, {"spdw", "个"}});
        add("commod", {{"spmc", "梨"}, {"idbh", 1}, {"splb", "--"}}); // numbered as the line that brought it
        ListEditor *window = opened("w_commod");
        window->grid().go(1, "spdw");
        type("箱");
        press("cb_3");
        // The save also fills the lists of classes and units. The "--" of the second row isn't
        // taken for a class, and the newly typed 箱 joins 个.
        QCOMPARE(names("commod", "idbh") + names("splb_list", "splb") + names("ggdw_list", "ggdw"), "1 2水果个 箱");
    }

    void purchasePricesAreKeptFromWhoMayNotSeeThem_data()
    {
        QTest::addColumn<QString>("name");
        for (const char *name : {"w_commod", "w_spmc_modify", "w_commod_struct", "w_sptm_temp"})
            QTest::newRow(name) << name;
    }
    void purchasePricesAreKeptFromWhoMayNotSeeThem()
    {
        QFETCH(QString, name);
        addGoods("苹果", 3);
        for (const char *hidden : {"N", "Y"}) {
            gstr_right[rt_hide_cost] = hidden;
            ListEditor *window = opened(name, "苹果");
            // A window shows the price either in a grid column or through the label st_13. The
            // expectation is taken from costsHidden(), so the test doesn't depend on which letter
            // hides it.
            const bool shown =
                !window->grid().isColumnHidden(window->rows().column("spjj")) || window->findChild<QLabel *>("st_13");
            QCOMPARE(shown, !costsHidden());
            window->close();
        }
    }

    void memosAreListedByWholeDays()
    {
        // The memos lie on both sides of the limits by a minute or less, and each has its day as
        // its text. From the 1st to the 2nd, the one at 23:59 belongs and the one at the following
        // midnight doesn't.
        for (const char *rq :
             {"2026-03-03 00:00:00", "2026-03-02 23:59:00", "2026-03-01 00:00:00", "2026-02-28 23:59:00"})
            add("demolog", {{"rq", rq}, {"demo", QString(rq).mid(8, 2)}});
        ListEditor *window = opened("w_demolog");
        f_setdate(window->findChild<DateBox *>("uo_2"), "2026/03/01");
        f_setdate(window->findChild<DateBox *>("uo_3"), "2026/03/02");
        press("cb_5");
        QCOMPARE(window->rows().count(), 2);
        press("cb_2");
        QCOMPARE(window->findChild<QPlainTextEdit *>("mle_1")->toPlainText(), "02");
        press("cb_3");
        // The deleted memo is gone, while the two outside the chosen days are untouched, although
        // the window didn't list them when it saved.
        QCOMPARE(names("demolog", "demo"), "03 02 28");

        window = opened("w_demolog");
        f_setdate(window->findChild<DateBox *>("uo_2"), "2026/03/01");
        // The last day of the calendar's four-digit years has no following day that could be
        // written as a limit, yet the two memos from March on have to be found.
        f_setdate(window->findChild<DateBox *>("uo_3"), "9999/12/31");
        press("cb_5");
        QCOMPARE(window->rows().count(), 2);
    }

    void aMemoIsNotForgotten()
    {
        PreparedAnswers answers({Answer::Yes});
        ListEditor *window = opened("w_demolog");
        press("cb_1");
        type("进货");
        // A second new memo is begun before the first is saved, so the window has to keep the
        // first text by itself.
        press("cb_1");
        type("盘点");
        QVERIFY(window->close());
        QCOMPARE(answers.said(), QStringList("您所修改的信息尚未保存数据，是否保存?"));
        QCOMPARE(names("demolog", "demo") + names("demolog", "idbh"), "进货 盘点1 2");
        window = opened("w_demolog");
        window->grid().go(0);
        key(Qt::Key_Return);
        QCOMPARE(QApplication::focusWidget()->objectName(), "mle_1");
        auto *text = window->findChild<QPlainTextEdit *>("mle_1");
        QCOMPARE(text->toPlainText(), "进货");
        text->selectAll();
        text->insertPlainText("出货");
        // Leaving the row before saving checks that the changed text goes to the memo it was typed
        // for and not to the one selected now.
        window->grid().go(1);
        press("cb_3");
        QCOMPARE(names("demolog", "demo"), "出货 盘点");
    }

    void barcodesAreScannedOneAfterAnother()
    {
        addGoods("苹果", 3);
        for (const char *sptm : {"1", "2"})
            add("commod_sptm", {{"spmc", "苹果"}, {"sptm", sptm}, {"idbh", sptm}});
        ListEditor *window = opened("w_sptm_temp", "苹果");
        type("3");
        key(Qt::Key_Return);
        QCOMPARE(window->findChild<QLabel *>("st_14")->text(), "当前共  3  行条形码");
        // The last barcode isn't confirmed with Return, and the first is emptied. The save takes
        // the text still in the cell and drops the empty line, which leaves 2, 3 and 4.
        type("4");
        window->rows().set(0, "sptm", "");
        press("cb_1");
        QCOMPARE(names("commod_sptm", "sptm") + names("commod_sptm", "spbh"), "2 3 4A苹果 A苹果 A苹果");
    }

    void initialisationSparesTheRest_data()
    {
        QTest::addColumn<Answer>("everything");
        QTest::addColumn<QString>("left"); // tables that hold rows of the set
        const QString always = "cac_set emp_czy emp_right clientml mdmc_list ggdw_list itemmc_list "
                               "fph_counter income_bh_counter";
        QTest::newRow("everything") << Answer::Yes << always;
        QTest::newRow("documents") << Answer::No
                                   << always + " commod commod_sptm commod_struct splb_list ggxh_list repair_man_list";
    }
    void initialisationSparesTheRest()
    {
        QFETCH(Answer, everything);
        QFETCH(QString, left);
        gstr_user = {"0007", "小王"};
        gs_cac_name = "乙";
        createAccountSet("乙公司");
        // One row in nearly each table of the set, with just its first column filled, makes it
        // visible afterwards which tables were emptied. A new table is covered without a change
        // here, but one that should keep its rows has to be named in the data above.
        for (const Table &table : tables()) {
            if (table.perSet && table.name != "cac_set" && !table.name.endsWith("_counter"))
                add(table.name, {{table.columns.first(), 1}});
        }
        const qint64 goods = database().integer("select count(*) from commod");
        PreparedAnswers answers;
        // No answer is prepared, so the first question isn't agreed to, and the goods have to be
        // as many as before.
        openWindow("w_system")->findChild<QPushButton *>("cb_2")->click();
        QCOMPARE(answers.said().size(), 1);
        QCOMPARE(database().integer("select count(*) from commod"), goods);
        // The first answer confirms the initialisation, the second says whether the catalogues go
        // too.
        answers.next({Answer::Yes, everything});
        liveWindow("w_system")->findChild<QPushButton *>("cb_2")->click();
        QCOMPARE(answers.said().value(2), "请关闭软件重新登录！");
        QStringList found, expected = left.split(' ');
        for (const Table &table : tables()) {
            if (table.perSet && database().integer("select count(*) from " + table.name + " where cac_name='乙'") > 0)
                found << table.name;
        }
        // tables() has its own order, so both lists are sorted before they are compared.
        found.sort();
        expected.sort();
        QCOMPARE(found, expected);
        QVERIFY(isAdmitted(AdministratorName) && !isAdmitted("小王") && loadRights(AdministratorName) == fullRights());
        // The neighbouring set must still have its customer after the other one was initialised.
        gs_cac_name = "甲";
        QCOMPARE(names("clientml", "khmc"), "零售客户");
    }
};

QTEST_MAIN(ListsTest)
#include "test_lists.moc"
