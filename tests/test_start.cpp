// uses: kestrin system
#include "books.h"
#include "books/passwords.h"
#include "books/sets.h"
#include "books/tables.h"
#include "kestrin/backup.h"
#include "kestrin/kestrin.h"
#include "kestrin/register.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"

#include <QLineEdit>
#include <QTabWidget>
#include <QTest>

// From the first start to the desktop, with the keys a person presses.
class StartTest : public QObject
{
    Q_OBJECT

    kestrin &m_application;

    // Looks the window up at each call, so a test may close and reopen it without keeping stale
    // pointers. A missing control ends the program, since the callers use the result unchecked and
    // a failed QVERIFY in here could not stop the test.
    template<class W>
    static W *control(const QString &window, const QString &name)
    {
        W *found = liveWindow(window) ? liveWindow(window)->findChild<W *>(name) : nullptr;
        if (!found)
            qFatal("no control %s in %s", qPrintable(name), qPrintable(window));
        return found;
    }
    // Goes through the button itself, not the mouse, so it needs neither focus nor an active
    // window. Qt ignores it if the button is disabled.
    static void click(const QString &window, const QString &name) { control<QPushButton>(window, name)->click(); }
    static void write(const QString &window, const QString &name, const QString &text)
    {
        control<QLineEdit>(window, name)->setText(text);
    }
    // An operator takes two rows: one in emp_user to log in with, and one in emp_czy for the set
    // that gs_cac_name names at the moment. So makeSet() has to come first, and the last set made
    // is the one the operator belongs to.
    static void addOperator(const QString &name, const QString &stored, int mark = 100)
    {
        database().insert("emp_user", {{"empid", "01"}, {"empname", name}, {"emppass", stored}});
        database().insert("emp_czy", {{"empid", "01"}, {"empname", name}, {"idbh", mark}, {"cac_name", gs_cac_name}});
    }
    // Leaves the administrator logged in and the new set chosen. A test about somebody else must
    // set gstr_user after this call, not before.
    static void makeSet(const QString &name)
    {
        gstr_user = {AdministratorId, AdministratorName};
        gs_cac_name = name;
        createAccountSet({});
    }
    static int sets() { return int(database().integer("select count(*) from cac_set")); }

public:
    explicit StartTest(kestrin &application) : m_application(application) {}

private slots:
    // The user, the rights and the chosen set are globals that outlast a test, so they are emptied
    // before each one and before each data row. prepareBooks() needs the open database.
    void init()
    {
        gs_cac_name.clear();
        gstr_user = {};
        gstr_right = {};
        database().open(freshBooks());
        prepareBooks();
    }
    void cleanup()
    {
        // Stands ready for what the windows ask while they close, such as the question about a
        // backup when w_main goes.
        PreparedAnswers answers;
        for (const char *window : {"w_login", "w_main", "w_password", "w_cac_set_dw"})
            closeWindow(window);
        // Windows that are deleted later have to be gone before the database closes, and without a
        // running event loop nobody else would see to that here.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        database().close();
    }

    void fromTheFirstStartToTheDesktop()
    {
        PreparedAnswers answers({Answer::Yes});
        int keys = 0;
        // Pending events are handled first, because the last key may have moved the focus or
        // opened a window, and the next one must go to the widget that has the focus now.
        const auto enter = [&keys] {
            QCoreApplication::processEvents();
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
            ++keys;
        };
        const auto type = [](const QString &text) { QTest::keyClicks(QApplication::focusWidget(), text); };
        openWindow("w_login");
        QVERIFY(QTest::qWaitForWindowActive(liveWindow("w_login")));
        // Nothing is typed at the login: the name is already there and there is no password yet,
        // so Enter alone must lead through both boxes.
        enter();
        enter();
        QTRY_VERIFY(!liveWindow("w_login"));
        QVERIFY(QTest::qWaitForWindowActive(liveWindow("w_main")));
        type("shop");
        enter();
        type("Shop & Co.");
        enter();
        // Both conditions are needed: the desktop must have come and the window for the sets must
        // have gone.
        QTRY_VERIFY(liveWindow("w_main_choose") && !liveWindow("w_cac_set"));
        QCOMPARE(liveWindow("w_main_choose")->windowTitle(), "功能桌面_shop");
        QCOMPARE(gstr_user.empname, AdministratorName);
        QVERIFY(gstr_right == fullRights());
        QCOMPARE(database().text("select dwmc from cac_set"), "Shop & Co.");
        keys += int(answers.said().size()); // each message takes another key
        // Four times Enter leave room for at most five messages. The letters typed are not
        // counted.
        QVERIFY2(keys < 10, qPrintable(QString::number(keys)));
    }

    void login_data()
    {
        QTest::addColumn<QVariant>("stored");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("said");
        QTest::addColumn<bool>("enters");
        const QString secret = nvo_encrypt::of_encode("秘密 1"), refusal = "输入口令有误,不能进入系统!";
        // Each row holds what is stored, what is typed, the message and whether the person gets
        // in. An empty password that is stored lets an empty one in, with a reminder, but a
        // missing one (null) lets nobody in.
        QTest::newRow("right") << QVariant(secret) << "秘密 1"
                               << "" << true;
        QTest::newRow("wrong") << QVariant(secret) << "秘密 2" << refusal << false;
        QTest::newRow("none typed") << QVariant(secret) << "" << refusal << false;
        QTest::newRow("no password") << QVariant("") << ""
                                     << "您尚未设置用户登录口令，请尽快设置！" << true;
        QTest::newRow("one too many") << QVariant("") << "x" << refusal << false;
        QTest::newRow("never set up") << QVariant() << "" << refusal << false;
        QTest::newRow("old reversible form") << QVariant("MTIzNA==") << "1234" << refusal << false;
    }
    void login()
    {
        QFETCH(QVariant, stored);
        QFETCH(QString, typed);
        QFETCH(QString, said);
        QFETCH(bool, enters);
        // Without a condition this changes every user, which is fine while prepareBooks() has made
        // just the administrator. The empty QVariant of "never set up" is written as null.
        database().run("update emp_user set emppass=?", {stored});
        PreparedAnswers answers;
        openWindow("w_login");
        write("w_login", "sle_2", typed);
        click("w_login", "cb_3");
        QCOMPARE(answers.said().join('|'), said);
        QCOMPARE(liveWindow("w_main") != nullptr, enters);
        // A refused login must leave no user behind in the global, or later checks would take that
        // person for logged in.
        QCOMPARE(gstr_user.empname, enters ? AdministratorName : "");
        if (!enters)
            QCOMPARE(control<QLineEdit>("w_login", "sle_2")->text(), "");
    }

    // The mark goes into the operator's row for the set: 100 admits, 0 is a row that doesn't
    // admit. With -1 no row is written at all.
    void onlyTheAdmittedEnter_data()
    {
        QTest::addColumn<int>("mark");
        QTest::addColumn<bool>("enters");
        QTest::newRow("admitted") << 100 << true;
        QTest::newRow("not yet") << 0 << false;
        QTest::newRow("stranger") << -1 << false;
    }
    void onlyTheAdmittedEnter()
    {
        QFETCH(int, mark);
        QFETCH(bool, enters);
        makeSet("甲");
        if (mark >= 0)
            addOperator("小王", "", mark);
        gstr_user = {"01", "小王"};
        // Entering must replace these full rights. If they were merely kept, the operator could
        // still make sales in this set, and the check of rt_sales below would fail.
        gstr_right = fullRights(); // of the set he worked in before
        PreparedAnswers answers;
        openWindow("w_main");
        click("w_cac_set", "cb_1");
        QCOMPARE(answers.said(), enters ? QStringList() : QStringList("您没有使用该帐套的权限!"));
        QCOMPARE(liveWindow("w_main_choose") != nullptr, enters);
        if (enters)
            QVERIFY2(!may(rt_sales), "an operator without a row of rights has none");
    }

    void creatingASetIsAllOrNothing()
    {
        makeSet("甲");
        PreparedAnswers answers;
        openWindow("w_main");
        control<QTabWidget>("w_cac_set", "tab_1")->setCurrentIndex(1);
        // Gives the first line of the last message, which is enough to tell the outcomes apart.
        // The answers have to be laid ready before the click, since the questions come up while it
        // is handled.
        const auto create = [&](const QString &name, const QList<Answer> &next) {
            write("w_cac_set", "sle_2", name);
            answers.next(next);
            click("w_cac_set", "cb_4");
            return answers.said().last().section('\n', 0, 0);
        };
        QCOMPARE(create("", {}), "请输入帐套信息！");
        QCOMPARE(create("甲", {}), "已经存在同名帐套不能重复创建！");
        QCOMPARE(create("乙", {Answer::No}), "是否开始创建帐套?");
        // Makes the database fail partway, after the question has been answered with yes. The
        // count must still be 1, for 甲, and the same name must work at the next try, so nothing of
        // 乙 may be left over.
        database().failAfter(4);
        QCOMPARE(create("乙", {Answer::Yes}), "帐套没有创建!");
        QVERIFY(liveWindow("w_cac_set"));
        QCOMPARE(sets(), 1);
        QCOMPARE(create("乙", {Answer::Yes}), "帐套创建成功！");
        // A set that has been created is entered at once.
        QVERIFY(liveWindow("w_main_choose"));
    }

    void deletingASet()
    {
        makeSet("甲");
        makeSet("乙");
        // gs_cac_name is 乙 by now, so the clerk is admitted there and not in 甲. That is why the
        // two refusals below differ: no access to the one set, no right to delete the other.
        addOperator("小王", "");
        PreparedAnswers answers;
        openWindow("w_main");
        auto *list = control<Grid>("w_cac_set", "dw_1");
        // The user is exchanged under the open window, so the right must be checked at the click
        // and not just when the window opens. The row is found by name, as its place in the list
        // isn't given.
        const auto remove = [&](const QString &name, const str_user &user, Answer answer) {
            gstr_user = user;
            list->setCurrentIndex(list->rows().index(list->rows().find({{"cac_name", Condition::Equals, name}}), 0));
            answers.next({answer});
            click("w_cac_set", "cb_2");
            return answers.said().last().section('\n', 0, 0);
        };
        const str_user boss = {AdministratorId, AdministratorName}, clerk = {"01", "小王"};
        QCOMPARE(remove("甲", clerk, Answer::Yes), "您没有该帐套使用权限!");
        QCOMPARE(remove("乙", clerk, Answer::Yes), "您没有设置帐套操作权限!不能执行删除操作!");
        QCOMPARE(sets(), 2);
        // The deletion breaks off partway and must be undone as a whole, so both sets are still
        // there and 甲 can be deleted in the next step.
        database().failAfter(9);
        QCOMPARE(remove("甲", boss, Answer::Yes), "帐套没有删除!");
        QCOMPARE(sets(), 2);
        QCOMPARE(remove("甲", boss, Answer::Yes), "帐套删除成功!");
        QCOMPARE(sets(), 1);
        // Not even the administrator may delete the last set.
        QCOMPARE(remove("乙", boss, Answer::Yes), "不能删除唯一的帐套!您可以选择执行初始化操作。");
        QCOMPARE(sets(), 1);
    }

    void aTileRunsExceptByItsNote()
    {
        // Takes the place of the real sales window. It reports that it was started and returns
        // false from open(), so no window stays behind that would get in the way of the next
        // click.
        struct Sale : Window {
            bool open(const QString &) override
            {
                tell("opened");
                return false;
            }
        };
        registerWindow<Sale>("w_ware_sales");
        makeSet("甲");
        PreparedAnswers answers;
        openWindow("w_main");
        click("w_cac_set", "cb_1");
        QCoreApplication::processEvents();
        auto *tile = control<QAbstractButton>("w_main_choose", "m_商品销售");
        // This relies on said() handing out only what was said since it was last called. Otherwise
        // the messages of the three clicks that run would make the fourth look like one, too.
        const auto runs = [&](QPoint point) {
            QTest::mouseClick(tile, Qt::LeftButton, {}, point);
            return !answers.said().isEmpty();
        };
        // The points are near the left edge, on the upper line of text, near the right edge, and
        // on the line below. All but the last must start the window, and so must Enter.
        QVERIFY(runs({20, tile->height() / 2}));
        QVERIFY(runs({80, 18}));
        QVERIFY(runs({tile->width() - 20, tile->height() / 2}));
        QVERIFY2(!runs({80, tile->height() * 2 / 3}), "the line below only explains");
        QTest::keyClick(tile, Qt::Key_Return);
        QCOMPARE(answers.said().size(), 1);
    }

    void theProgramStaysForWhatCouldNotBeSaved()
    {
        // A local class can't reach the ordinary variables of the function around it, so this one
        // is static.
        static bool saved = false;
        struct Document : Window {
            bool mayClose() override { return saved; }
        };
        registerWindow<Document>("document");
        makeSet("甲");
        PreparedAnswers answers;
        openWindow("w_main");
        click("w_cac_set", "cb_1");
        openWindow("document");
        // The document refuses, so w_main and the desktop have to stay. The question about the
        // backup mustn't have been asked either: it comes only when it is certain that everything
        // can close.
        closeWindow("w_main");
        QVERIFY(liveWindow("w_main") && liveWindow("w_main_choose"));
        QCOMPARE(answers.said(), QStringList());
        saved = true;
        closeWindow("w_main");
        QVERIFY(!liveWindow("w_main") && !liveWindow("document"));
        QVERIFY(answers.said().value(0).endsWith("是否开始备份？"));
    }

    void changingAPassword_data()
    {
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("old");
        QTest::addColumn<QString>("fresh");
        QTest::addColumn<QString>("again");
        QTest::addColumn<QString>("said");
        QTest::addColumn<QString>("after");
        // In order: the row's name, the stored password, the three boxes, the message and the
        // password that must be valid afterwards. "wrong old one" also has two new ones that
        // differ, b and c, which settles that the old one is checked first. An empty new password
        // is allowed and takes the password away.
        const char *const cases[][7] = {
            {"first", "", "", "b", "b", "密码修改成功!", "b"},
            {"another", "a", "a", "b", "b", "密码修改成功!", "b"},
            {"taken away", "a", "a", "", "", "密码修改成功!", ""},
            {"wrong old one", "a", "x", "b", "c", "原有密码不正确!", "a"},
            {"old one where none is", "", "x", "b", "b", "原有密码不正确!", ""},
            {"mistyped", "a", "a", "b", "c", "新密码检验不匹配!", "a"},
        };
        for (const auto &[name, before, old, fresh, again, said, after] : cases)
            QTest::newRow(name) << before << old << fresh << again << said << after;
    }
    void changingAPassword()
    {
        QFETCH(QString, before);
        QFETCH(QString, old);
        QFETCH(QString, fresh);
        QFETCH(QString, again);
        QFETCH(QString, after);
        makeSet("甲");
        const QString stored = nvo_encrypt::of_encode(before);
        database().run("update emp_user set emppass=?", {stored});
        PreparedAnswers answers;
        openWindow("w_password");
        write("w_password", "sle_1", old);
        write("w_password", "sle_2", fresh);
        write("w_password", "sle_3", again);
        click("w_password", "cb_1");
        // QTEST fetches the column "said" by itself, so it has no QFETCH above.
        QTEST(answers.said().join('|'), "said");
        const QString now = database().text("select emppass from emp_user");
        // The stored text can't be compared with a fresh encoding, since encoding the same word
        // twice gives different texts.
        QVERIFY(nvo_encrypt::of_verify(after, now));
        // The window must close exactly when the password was changed. In the refused cases before
        // equals after, so there it has to stay open with the stored text untouched: text that was
        // written anew would make the right side true and fail the comparison.
        QCOMPARE(liveWindow("w_password") == nullptr, before != after || now != stored);
    }

    void detailsAreNeverLostSilently()
    {
        makeSet("甲");
        PreparedAnswers answers;
        // Closes the window with a changed name and returns what the database holds then. A
        // failure of 0 means that none is wanted. The window is opened only if it isn't there,
        // because after a failed save it is still open from the call before.
        const auto edited = [&](const QString &name, Answer answer, int failure = 0) {
            if (!liveWindow("w_cac_set_dw"))
                openWindow("w_cac_set_dw");
            write("w_cac_set_dw", "dwmc", name);
            answers.next({answer});
            database().failAfter(failure);
            closeWindow("w_cac_set_dw");
            return database().text("select dwmc from cac_set");
        };
        // No throws the change away. Yes with a failing database saves nothing but keeps the
        // window, so what was typed isn't lost. Yes without a failure saves and closes.
        QCOMPARE(edited("一", Answer::No), "");
        QCOMPARE(edited("二", Answer::Yes, 1), "");
        QVERIFY(liveWindow("w_cac_set_dw"));
        QCOMPARE(edited("二", Answer::Yes), "二");
        QVERIFY(!liveWindow("w_cac_set_dw"));
    }

    void aBackupIsARealCopy()
    {
        const QTemporaryDir folder;
        // The folder "copies" doesn't exist yet, so the backup has to make it.
        const QString file = folder.filePath("copies/books.db");
        setSetting("backup/file", file);
        PreparedAnswers answers({Answer::No, Answer::Yes});
        askForBackup("?");
        QVERIFY(!QFile::exists(file) && answers.said() == QStringList("?"));
        makeSet("甲");
        // Values that a careless copy would spoil: a number with 16 digits, one more than a double
        // is sure to keep, a text that looks like the number 7, and further down a price that was
        // left out and must stay null instead of turning into 0.
        const Decimal price = Decimal::parse("-9876543210.000001");
        store("commod", {{"spmc", "007"}, {"spjj", price}});
        askForBackup("?");
        QCOMPARE(answers.said().last(), "备份完成，账簿已复制到：\r" + file);
        // Comes after the backup, so it must be missing from the copy. The list read from the copy
        // further down holds 甲 alone, which also shows that the failed second backup left the
        // first one as it was.
        makeSet("乙");
        // A copy that can't be finished leaves the last one alone.
        QDir().mkpath(file + ".new/full");
        answers.next({Answer::Yes});
        askForBackup("?");
        QVERIFY(answers.said().last().startsWith("备份没有完成"));

        // Work goes on in the copy, also in that of a server.
        database().open({false, file});
        // The copy is already filled. Preparing it again must keep its rows and add no second
        // administrator, as the count at the end confirms.
        prepareBooks();
        QCOMPARE(database().texts("select cac_name from cac_set"), QStringList("甲"));
        const auto goods = database().row("select spmc, spjj, spsj1 from commod");
        QVERIFY(goods->text("spmc") == "007" && goods->number("spjj") == price && goods->number("spsj1").isNull());
        // Clears the obstacle away, so that the next refusal can only be due to the target being
        // the open database itself.
        QDir(file + ".new").removeRecursively();
        answers.next({Answer::Yes});
        askForBackup("?"); // not over the books in use
        QVERIFY(answers.said().last().startsWith("备份没有完成"));
        makeSet("丙");
        QCOMPARE(database().integer("select count(*) from emp_user"), 1);
    }

    void nothingIsSavedIntoASetThatAnotherProgramDeleted()
    {
        makeSet("甲");
        PreparedAnswers answers;
        openWindow("w_main");
        click("w_cac_set", "cb_1");
        openWindow("w_cac_set_dw");
        write("w_cac_set_dw", "dwmc", "旧店");
        // First the set is gone, then there is one of the same name but with another idbh. Neither
        // may take the details: going by the name alone would write 旧店 into a stranger's set.
        for (const char *meanwhile :
             {"delete from cac_set", "insert into cac_set (cac_name, idbh) values ('甲', -1)"}) {
            database().run(meanwhile);
            click("w_cac_set_dw", "cb_1");
            // The window stays open, so the second round can click the same button and the typed
            // text is kept.
            QVERIFY(answers.said().value(0).contains("帐套已被删除") && liveWindow("w_cac_set_dw"));
            QCOMPARE(database().text("select dwmc from cac_set"), "");
        }
    }

    // Each row spoils one setting. An empty value spoils nothing and stands for the case that must
    // succeed. The last row names a file that exists but isn't a database: this source.
    void aConnectionThatFailsIsTold_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("value");
        QTest::newRow("nothing wrong") << "database/kind"
                                       << "";
        QTest::newRow("kind") << "database/kind"
                              << "server";
        QTest::newRow("source") << "database/source"
                                << "nowhere";
        QTest::newRow("user") << "database/user"
                              << "stranger";
        QTest::newRow("password") << "database/password"
                                  << "guess";
        QTest::newRow("not our file") << "database/file" << QFINDTESTDATA("test_start.cpp");
    }
    void aConnectionThatFailsIsTold()
    {
        QFETCH(QString, key);
        QFETCH(QString, value);
        const bool isFile = database().isFile();
        // With books in a file, the rows for source, user and password are skipped; with a server,
        // the one for the file. The kind of database concerns both. For example, with a file and
        // "database/user" the first part is true and the key isn't the kind, so the row is
        // skipped.
        if (isFile != (key == "database/file") && key != "database/kind")
            QSKIP("concerns the other engine");
        database().close();
        const DatabaseSettings way = freshBooks();
        // Opened and closed once, so that the right settings lead to a database that exists and
        // just the spoiled one can be the cause of a failure.
        database().open(way);
        database().close();
        const QHash<QString, QString> settings = {{"database/kind", way.odbc ? "odbc" : "file"},
                                                  {"database/file", way.file},
                                                  {"database/source", way.source},
                                                  {"database/user", way.user},
                                                  {"database/password", way.password}};
        // All five settings are written in each row, as those of the row before would otherwise
        // still be in force.
        for (auto each = settings.begin(); each != settings.end(); ++each)
            setSetting(each.key(), each.key() == key && !value.isEmpty() ? value : each.value());
        PreparedAnswers answers;
        QCOMPARE(m_application.open(), value.isEmpty());
        QCOMPARE(liveWindow("w_login") != nullptr, value.isEmpty());
        const QString said = answers.said().join('|');
        QCOMPARE(said.isEmpty(), value.isEmpty());
        // The message must not give the password away. An empty one is left out because every text
        // contains the empty text.
        QVERIFY(!said.contains(way.password) || way.password.isEmpty());
        // A wrong kind has to be named in the message. In the row without a fault, value is empty
        // and this holds by itself.
        QVERIFY(key != "database/kind" || said.contains(value));
    }

    void passwordsAsStored()
    {
        // The same password encoded twice must give two different texts, or equal passwords could
        // be recognised in the table.
        const QString stored = nvo_encrypt::of_encode("abc");
        QVERIFY(stored != nvo_encrypt::of_encode("abc"));
        QVERIFY(nvo_encrypt::of_verify("abc", stored) && !nvo_encrypt::of_verify("abd", stored));
        // None of these may be accepted, though the password is right. The two replacements also
        // pin down the form: if "210000" or "sha512" weren't in the stored text, it would stay
        // whole, be accepted and fail the test.
        for (const QString &damaged : {stored.chopped(5), stored + "$", QString(stored).replace("210000", "0"),
                                       QString(stored).replace("sha512", "sha1"), QString("$$"), QString("abc")})
            QVERIFY2(!nvo_encrypt::of_verify("abc", damaged), qPrintable(damaged));
        // Zero to three bytes go through every length of padding in base64: one byte takes two
        // signs, two bytes take one, three take none. The last text isn't valid UTF-8, so bytes
        // have to pass without being read as characters.
        for (const QByteArray text : {"", "a", "ab", "abc", "\xc4\xe3\xff"})
            QCOMPARE(nvo_encrypt::of_decode(nvo_encrypt::of_base64_encode(text)), text);
        // Made elsewhere, with a salt of zero bytes.
        QVERIFY(nvo_encrypt::of_verify(
            "秘密", "pbkdf2-sha512-2$AAAAAAAAAAAAAAAAAAAAAA==$hl0thxNLbQGs0fRtlPhh2Tczb/hhyjGeGXyPkQL/ytw="));
        // Too many padding signs do no harm, and padding alone gives an empty result.
        QCOMPARE(nvo_encrypt::of_decode("YWJj==="), "abc");
        QCOMPARE(nvo_encrypt::of_decode("===="), "");
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    // Must come before the application is made, so that the settings these tests write go into the
    // temporary folder and not among those of the person who runs them. Since home is declared
    // first, the folder is removed last.
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    kestrin application(argc, argv);
    registerKestrinWindows();
    // The test gets the application itself because one test has to call its open() with spoiled
    // settings.
    StartTest test(application);
    return QTest::qExec(&test, argc, argv);
}
#include "test_start.moc"
