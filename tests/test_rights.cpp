// uses: kestrin system
#include "books.h"
#include "books/sets.h"
#include "kestrin/menus.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "system/w_emp_czy.h"
#include "system/w_emp_user.h"

#include <QCheckBox>
#include <QTest>

// Each test gets fresh books, the administrator as user and the set 甲. The window classes are
// registered once for the whole run, so a test that registers stubs under these names has to call
// initTestCase() again before it ends.
class RightsTest : public QObject
{
    Q_OBJECT

    static QString storedRights(const QString &name) // those that are granted
    {
        // Only an exact "Y" counts as granted. The same index is used for the right and its column
        // name, so both lists must keep the same order. A single granted right gives a text
        // without blanks, which everyBoxIsOneRight() relies on.
        const str_rights rights = loadRights(name);
        QStringList granted;
        for (int right = 0; right < RightCount; ++right) {
            if (rights[right] == "Y")
                granted << rightColumns()[right];
        }
        return granted.join(' ');
    }

    // An operator window with its controls at hand.
    struct Page {
        // Not owned: the window stays open when the Page goes out of scope, until closeWindow() or
        // cleanup() closes it.
        Window *window;
        explicit Page(const QString &name) : window(openWindow(name)) {}
        void click(const QString &button) { window->findChild<QPushButton *>(button)->click(); }
        void choose(const QString &name) { window->findChild<ChoiceBox *>("ddlb_1")->setText(name); }
        // The boxes are numbered from 1, while the rights are indexed from 0.
        QCheckBox *box(int number) { return window->findChild<QCheckBox *>(QString("cbx_%1").arg(number)); }
        Grid *grid() { return window->findChild<Grid *>("dw_1"); }
        void add(const QString &id, const QString &name)
        {
            // Puts the row only into the grid. Nothing reaches the database before the window's
            // save button is clicked.
            const int row = grid()->rows().add({{"idbh", 100}, {"cac_name", gs_cac_name}});
            grid()->rows().set(row, {{"empid", id}, {"empname", name}});
        }
    };

private slots:
    void initTestCase()
    {
        registerWindow<w_emp_user>("w_emp_user");
        registerWindow<w_emp_czy>("w_emp_czy");
    }
    void init()
    {
        database().open(freshBooks());
        prepareBooks();
        // User and set are global state that earlier tests change, so they are set anew before the
        // account set is created.
        gstr_user = {AdministratorId, AdministratorName};
        gs_cac_name = "甲";
        createAccountSet({});
    }
    void cleanup()
    {
        // Answers whatever a window with unsaved rows may ask when it is closed.
        PreparedAnswers answers;
        closeWindow("w_emp_user");
        closeWindow("w_emp_czy");
        // Runs pending deleteLater() calls now, so that the windows are gone before their database
        // is closed.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        database().close();
    }

    void theMenusAreWhole()
    {
        int leaves = 0, separators = 0, hidden = 0, tiles = 0;
        for (const MenuItem &item : m_main()) {
            // Each condition adds 0 or 1, so an item with both a right and a target counts once.
            // The totals below are fixed numbers and must be changed together with the menus.
            leaves += item.right != NoRight || item.target.window || item.target.run;
            separators += qstrcmp(item.text, "-") == 0;
            hidden += !item.visible;
        }
        QCOMPARE((QList<int>{leaves, separators, hidden}), (QList<int>{75, 7, 2}));
        for (const MenuItem &item : m_module_system())
            tiles += item.level == 2;
        QCOMPARE(tiles, 59);
    }

    // Every item of both menus opens its window exactly when its right is "Y" and a set is chosen.
    void anItemAsksForItsRightAndThenForTheSet()
    {
        // Stands in for the real windows, so that only the menu's own checks decide whether
        // something opens.
        struct Stub : Window {
        };
        PreparedAnswers answers;
        for (const MenuItem &item : m_main() + m_module_system()) {
            if (item.right == NoRight)
                continue;
            // A null name becomes an empty string. Such an item opens no window, but its right and
            // its set are checked all the same.
            const QString window = item.target.window;
            if (!window.isEmpty())
                registerWindow(window, [] { return new Stub; });
            const auto opens = [&](const char *flag, const QString &set) {
                // Gives every other right the opposite value before the item's own is set. An item
                // that looks at the wrong right would then open when it must not, or stay shut
                // when it must open.
                gstr_right.fill(qstrcmp(flag, "Y") == 0 ? "N" : "Y");
                gstr_right[item.right] = flag;
                gs_cac_name = set;
                menu_open(item);
                const bool open = liveWindow(window);
                closeWindow(window);
                return open;
            };
            // Neither an empty value nor a small "y" grants anything. The refusal comes twice,
            // also without a set, so the right is asked for before the set. said() returns only
            // what is new since its last call, or the second round would find four messages.
            for (const char *flag : {"N", "", "y"}) {
                QVERIFY2(!opens(flag, "甲") && !opens(flag, ""), item.name);
                QCOMPARE(answers.said(), QStringList(2, QStringLiteral("您没有%1!").arg(item.refusal.permission)));
            }
            QCOMPARE(opens("Y", "甲"), !window.isEmpty());
            QCOMPARE(opens("Y", ""), !window.isEmpty() && !item.target.needsSet);
            QCOMPARE(answers.said(), item.target.needsSet ? QStringList("请先确定帐套信息!") : QStringList());
        }
        // Registers the real window classes again over the stubs.
        initTestCase();
    }

    void aWindowOpensByItsNameWithoutRightOrSet()
    {
        // Static because a local class cannot use the automatic variables of the function around
        // it.
        static QString given;
        struct Stub : Window {
            bool open(const QString &parameter) override
            {
                given = parameter;
                return true;
            }
        };
        registerWindow<Stub>("w_emp_user");
        PreparedAnswers answers;
        gstr_right.fill("N");
        gs_cac_name.clear();
        of_openwindow("w_emp_user");
        // Affects later openings only; the stub that is already open stays and is examined next.
        initTestCase();
        const Window *window = liveWindow("w_emp_user");
        QVERIFY(window && window->isWindow() && window->isVisible());
        QCOMPARE(given, "窗口参数");
        QCOMPARE(answers.said(), QStringList());
    }

    void everyBoxIsOneRight()
    {
        PreparedAnswers answers;
        QStringList seen;
        // Each round ticks one box, saves and notes what was stored. Names without a blank show
        // that cb_3 begins with empty boxes, as ticks kept from earlier rounds would store two or
        // more rights.
        for (int number = 1; number <= RightCount; ++number) {
            Page page("w_emp_user");
            if (number == 1) {
                page.add("01", "小王");
                page.click("cb_4");
            }
            page.choose("小王");
            page.click("cb_3");
            page.box(number)->click();
            page.click("cb_2");
            seen << storedRights("小王");
            Page again("w_emp_user");
            again.choose("小王");
            QVERIFY(again.box(number)->isChecked());
        }
        // As many different names as rights means that no two boxes share one. None is empty and
        // none holds a blank, so each box stands for exactly one right.
        QCOMPARE(QSet<QString>(seen.begin(), seen.end()).size(), RightCount);
        QVERIFY(!seen.contains("") && !seen.join("").contains(' '));
        QCOMPARE(seen[9 - 1], "rt_purchase");
        QCOMPARE(seen[14 - 1], "rt_purchase_order");
        QCOMPARE(seen[49 - 1], "rt_print_note");
        // Repeated saving replaces the operator's row and does not add another.
        QCOMPARE(database().integer("select count(*) from emp_right where empname='小王'"), 1);
    }

    void theAdministratorsRightsAreFixed()
    {
        PreparedAnswers answers;
        Page page("w_emp_user");
        page.choose(AdministratorName);
        int ticked = 0, enabled = 0;
        for (int number = 1; number <= RightCount; ++number) {
            ticked += page.box(number)->isChecked();
            enabled += page.box(number)->isEnabled();
        }
        QCOMPARE(ticked, 47);
        QCOMPARE(enabled, 0);
        // Both buttons are refused with the same message, and the stored rights stay complete.
        page.click("cb_3");
        page.click("cb_2");
        QCOMPARE(answers.said(), QStringList(2, "请先选择操作员!"));
        QVERIFY(loadRights(AdministratorName) == fullRights());
    }

    void savingTheOperatorsKeepsTheirLoginsInStep()
    {
        const auto logins = [] { return database().texts("select empname from emp_user order by empid").join(' '); };
        PreparedAnswers answers;
        Page page("w_emp_user");
        page.add("01", "小王");
        page.add("02", "老李");
        // Makes the database fail partway through the save. Neither operator may then have a
        // login, so the save takes effect as a whole or not at all; failAfter(0) ends the
        // failures.
        database().failAfter(4);
        page.click("cb_4");
        QVERIFY(answers.said().last().startsWith("保存失败!"));
        QCOMPARE(logins(), AdministratorName);
        database().failAfter(0);
        page.click("cb_4");
        QCOMPARE(answers.said(), QStringList("接下来请设置操作员权限。"));
        QCOMPARE(logins(), AdministratorName + " 小王 老李");
        QVERIFY(isAdmitted("老李"));
        // Marks this login, so that the end of the test can tell whether it was kept or created
        // anew.
        database().run("update emp_user set emppass='x' where empname='老李'");
        saveRights("小王", fullRights());

        Page plain("w_emp_czy"); // leaves the logins alone
        plain.grid()->setCurrentIndex(plain.grid()->rows().index(1, 0));
        plain.click("cb_2");
        plain.click("cb_3");
        QVERIFY(!isAdmitted("小王"));
        QCOMPARE(logins(), AdministratorName + " 小王 老李");

        page.grid()->rows().set(0, "empid", ""); // any row without a number or a name stops the save
        page.click("cb_4");
        QCOMPARE(answers.said(), QStringList("操作员编号、操作员姓名不能空缺!"));
        // Prepares a No for the question on closing. The unsaved edit is dropped, yet closing
        // still removes the login and rights of 小王, who is no longer a stored operator, and keeps
        // 老李 with the marked password.
        answers.next({Answer::No});
        closeWindow("w_emp_user");
        QCOMPARE(logins(), AdministratorName + " 老李");
        QCOMPARE(storedRights("小王"), "");
        QCOMPARE(database().text("select emppass from emp_user where empname='老李'"), "x");
    }

    void aLoginCannotBeTakenOverFromAnotherSet()
    {
        PreparedAnswers answers;
        // Closes the window each time, so that the next call opens it for the set that is current
        // by then.
        const auto admit = [](const QString &name) {
            Page page("w_emp_user");
            page.add("01", name);
            page.click("cb_4");
            closeWindow("w_emp_user");
        };
        admit("会计");
        database().run("update emp_user set emppass='x' where empname='会计'");
        saveRights("会计", fullRights());
        // Removes 会计 from the set 甲 without touching the login, which leaves a login that no set
        // admits.
        Page plain("w_emp_czy");
        plain.grid()->go(1);
        plain.click("cb_2");
        plain.click("cb_3");
        QVERIFY(!isAdmitted("会计"));

        gs_cac_name = "乙";
        createAccountSet({});
        admit("小王"); // This save tidies up.
        admit("会计");
        // One row with the old password: admitting the same name in 乙 finds the existing login and
        // does not start a new one without it.
        QCOMPARE(database().texts("select emppass from emp_user where empname='会计'"), QStringList("x"));
    }

    void theAdministratorsNumberOrNameProtectsNobodyElse()
    {
        PreparedAnswers answers;
        Page page("w_emp_user");
        // One row borrows the administrator's number, the next the name. Return on the name then
        // brings the number too, so row 2 matches the administrator in both, and still it can be
        // removed like any other.
        page.add(AdministratorId, "小王");
        page.add("02", AdministratorName);
        page.grid()->go(2, "empname");
        QTest::keyClick(page.grid(), Qt::Key_Return); // a known name brings its number
        QCOMPARE(page.grid()->rows().text(2, "empid"), AdministratorId);
        page.click("cb_8");
        page.click("cb_4");
        QCOMPARE(page.grid()->rows().count(), 2);
        page.grid()->go(page.grid()->rows().find({{"empname", Condition::Equals, "小王"}}));
        page.click("cb_8");
        page.click("cb_4");
        QCOMPARE(database().texts("select empname from emp_user"), QStringList(AdministratorName));
    }

    void nobodyIsLockedOutOfTheBooks_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("removes");
        // The delete button differs between the windows; in w_emp_user cb_2 saves the rights
        // instead.
        QTest::newRow("操作员设置") << "w_emp_user"
                                    << "cb_8";
        QTest::newRow("业务员") << "w_emp_czy"
                                << "cb_2";
    }
    void nobodyIsLockedOutOfTheBooks()
    {
        QFETCH(QString, window);
        QFETCH(QString, removes);
        PreparedAnswers answers;
        Page page(window);
        // Before the window is active, focusWidget() may be null and the keys below would have no
        // receiver.
        QVERIFY(QTest::qWaitForWindowActive(page.window));
        page.grid()->go(0, "empname");
        page.click(removes);
        // The focus is asked for again before Return, because typing may open an editor that takes
        // it over.
        QTest::keyClicks(QApplication::focusWidget(), "nobody");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        // One refusal for the deletion and one for the change, in that order, with the name left
        // as it was.
        QCOMPARE(answers.said(), (QStringList{"系统管理员不能被删除!", "系统管理员不能被修改!"}));
        QCOMPARE(page.grid()->rows().text(0, "empname"), AdministratorName);
    }
};

QTEST_MAIN(RightsTest)
#include "test_rights.moc"
