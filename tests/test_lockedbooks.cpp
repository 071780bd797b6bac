// uses: docbench
#include "books.h"

#include "books/costing.h"
#include "books/posting.h"
#include "books/sets.h"
#include "docbench/register.h"
#include "frames/checks.h"
#include "fulldisk.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/window.h"

#include <QApplication>
#include <QRegularExpression>
#include <QSet>
#include <QTest>

#include <netinet/in.h>
#include <sys/socket.h>

// Books that can't be written at the moment: a full disk, another program, a connection that breaks.

static const int Documents = 25; // of each program that writes beside others
// The trigger ends the very connection that fires it, so the program loses the server in the
// middle of its own insert.
static const char CutFunction[] = "create function cut() returns trigger language plpgsql as "
                                  "'begin perform pg_terminate_backend(pg_backend_pid()); return new; end'";
// The server reports a full disk by its proper error code without having one. The doubled dollar
// signs enclose the body because the message itself contains quotes.
static const char FullFunction[] =
    "create function full() returns trigger language plpgsql as $$begin raise exception "
    "'could not extend file \"base/5/1259\": No space left on device' using errcode = 'disk_full'; end$$";

// These globals are what a login would set. The second program calls this too, so both work as the
// administrator on the same set.
static void enter()
{
    gstr_user = {AdministratorId, AdministratorName};
    gstr_right = fullRights();
    gs_cac_name = "甲";
}

// A server that waits for a standby has stored a transaction and not yet answered: the moment for a cut.
static void cutBeforeTheAnswer()
{
    // No standby has this name, so a commit is written locally and then waits for a confirmation
    // that can't come. The reload makes the setting count without a restart.
    database().run("alter system set synchronous_standby_names='nobody'");
    database().text("select pg_reload_conf()");
    // The query ends the connections that wait at that point and counts them. Zero means that no
    // commit has got there yet, so it is asked again shortly.
    while (database().integer("select count(pg_terminate_backend(pid)) from pg_stat_activity "
                              "where wait_event='SyncRep'") == 0)
        QThread::msleep(5);
    // Without the reset, later commits would go on waiting for the missing standby.
    database().run("alter system reset synchronous_standby_names");
    database().text("select pg_reload_conf()");
}

// A second program on the books. "hold" keeps them in a transaction until it is told to end; "cut" breaks
// the connection of a program that saves; "initialise" empties the set; "write" saves sales under numbers it draws, and
// says which.
static int secondProgram(const QStringList &arguments)
{
    DatabaseSettings settings = databaseSettings();
    settings.odbc = arguments[1] == "odbc";
    (settings.odbc ? settings.source : settings.file) = arguments[2];
    try {
        database().open(settings);
        prepareBooks();
        enter();
        // Output to a pipe is buffered, so without the flush the test would wait in vain for the
        // word. getchar() returns on a line as well as on the end of input, which is how the tests
        // let it go on.
        const auto wait = [] {
            puts("ready");
            fflush(stdout);
            getchar();
        };
        if (arguments[0] == "hold") {
            // The waiting is itself the work of the transaction, so "ready" is said once the books
            // are held, and they stay held until the input ends.
            database().transaction(wait);
            return 0;
        }
        if (arguments[0] == "initialise") {
            initialiseAccountSet(false);
            return 0;
        }
        if (arguments[0] == "cut") {
            cutBeforeTheAnswer();
            return 0;
        }
        // The books are prepared before this point, and the set has to exist after it. The test
        // creates the set in between.
        wait();
        for (int i = 0; i < Documents; ++i) {
            const QString number = newDocumentNumber();
            saveDocument(documentKind("销售"), {{"bh", number}, {"rq", QDateTime::currentDateTime()}, {"khmc", "张三"}},
                         {{{"spmc", "苹果"},
                           {"mdmc", "仓库"},
                           {"xssl", Decimal(1)},
                           {"spsj", Decimal(3)},
                           {"zk", Decimal(1)},
                           {"xscb", Decimal(2)}}},
                         Saving::New);
            // The number is told after the save has returned, so what the test counts is stored
            // documents, not merely drawn numbers.
            puts(number.toUtf8());
        }
        return 0;
    } catch (const DatabaseError &error) {
        // The fault goes to standard output as the last line, where the test picks it up as the
        // reason for the exit code 1.
        puts(error.what());
        return 1;
    }
}

class LockedBooksTest : public QObject
{
    Q_OBJECT

    DatabaseSettings m_books;

    std::unique_ptr<QProcess> start(const QString &task) const
    {
        // Destroying a QProcess kills a program that still runs, so a check that fails early
        // leaves no holder of the books behind.
        auto program = std::make_unique<QProcess>();
        QProcessEnvironment person = QProcessEnvironment::systemEnvironment();
        person.insert("HOME", "/tmp/" + QStringLiteral("老王").repeated(20)); // A server keeps only part of this name.
        program->setProcessEnvironment(person);
        // These three arguments are how main() recognises the second program.
        program->start(QCoreApplication::applicationFilePath(),
                       {task, m_books.odbc ? "odbc" : "file", m_books.odbc ? m_books.source : m_books.file});
        return program;
    }
    static QByteArray firstWord(QProcess &program)
    {
        // If nothing comes within a minute the result is empty, and the caller's comparison fails
        // instead of hanging.
        program.waitForReadyRead(60000);
        return program.readAllStandardOutput().trimmed();
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        // The data functions run before init() and ask whether the books are on a server, so this
        // has to be known already here.
        m_books = freshBooks();
    }
    void init()
    {
        m_books = freshBooks();
        enter();
    }
    void cleanup() { database().close(); }

    void aSaveIsRepeated_data()
    {
        QTest::addColumn<QString>("obstacle");
        QTest::addColumn<QString>("message");
        // The user's name may be cut after either character of the repeated pair, hence the
        // optional last one. The second program's machine is this one, so its name is known.
        const QString holder = "正由 (老王)+老?（电脑 %1，[0-9]{2}-[0-9]{2} [0-9]{2}:[0-9]{2} 启动） 使用";
        QTest::newRow("another program") << "program" << holder.arg(QSysInfo::machineHostName());
        QTest::newRow("set initialised") << "initialise"
                                         << "已被删除或初始化";
        if (m_books.odbc) {
            QTest::newRow("connection cut") << "cut"
                                            << "连接已中断";
            QTest::newRow("server stopped") << "stop"
                                            << "连接已中断";
            QTest::newRow("server's disk full") << "full"
                                                << "服务器的磁盘已满";
        } else {
            QTest::newRow("full disk") << "disk"
                                       << "磁盘可能已满";
        }
    }
    void aSaveIsRepeated()
    {
        QFETCH(QString, obstacle);
        QFETCH(QString, message);
        database().open(m_books);
        prepareBooks();
        createAccountSet("甲公司");
        enterAccountSet();
        PreparedAnswers person;

        // Somebody has typed a sale.
        const QPointer<Window> window = openWindow("w_ware_sales");
        auto *client = window->findChild<ChoiceBox *>("ddlb_1");
        client->setEditText("张三");
        // Setting the text alone isn't the whole of what a person does; settle() completes the
        // entry before the sale goes on.
        client->settle();
        window->findChild<QPushButton *>("cb_1")->click();
        Rows &rows = window->findChild<Grid *>("dw_1")->rows();
        // Three pieces at 10 give the 30 that the customer owes in the end, and the stock falls to
        // -3 because nothing was bought before.
        rows.set(0, {{"spmc", "苹果"}, {"xssl", Decimal(3)}, {"spsj", Decimal(10)}, {"xscb", Decimal(6)}});

        std::unique_ptr<QProcess> other;
        std::optional<FullDisk> full;
        if (obstacle == "disk") {
            // The disk stays full as long as this object lives, which is why it is reset right
            // after the failed save.
            full.emplace(4096);
        } else if (obstacle == "stop") {
            testServer().stop();
        } else if (obstacle == "initialise") {
            QVERIFY(start("initialise")->waitForFinished(60000));
        } else if (obstacle == "cut" || obstacle == "full") {
            // Function and obstacle share their name, so the trigger below can be put together
            // from it. It fires on stock_log, after the save has begun.
            database().run(obstacle == "cut" ? CutFunction : FullFunction);
            database().run("create trigger obstacle before insert on stock_log for each row execute function " +
                           obstacle + "()");
        } else {
            other = start("hold");
            // Waiting for the word makes sure that the transaction is open before the save is
            // tried.
            QCOMPARE(firstWord(*other), "ready");
        }

        if (obstacle != "stop") // Without a server, the save can't even ask, because it looks for new names first.
            person.next({Answer::Yes});
        // What was said so far is thrown away, so the message checked below comes from this save.
        person.said();
        window->findChild<QPushButton *>("cb_3")->click();
        full.reset();
        // The server has to be back before the checks, because the stock is read from it.
        if (obstacle == "stop")
            testServer().start();
        const QString said = person.said().join('\n');
        QVERIFY2(said.contains("保存失败") && said.contains(QRegularExpression(message)), qPrintable(said));
        // The failed save must leave the window and its typed row in place and book nothing, so
        // that the same button can be pressed again.
        QVERIFY(window && window->isVisible());
        QCOMPARE(rows.text(0, "spmc"), "苹果");
        QCOMPARE(stockOnHand("苹果"), Decimal(0));

        if (other) {
            // The end of input lets getchar() return, and with it the transaction of the holder
            // ends.
            other->closeWriteChannel();
            QVERIFY(other->waitForFinished());
        }
        if (obstacle == "cut" || obstacle == "full")
            database().run("drop trigger obstacle on stock_log");
        if (obstacle == "initialise")
            enterAccountSet(); // This is what a new login does.
        person.next({Answer::Yes});
        window->findChild<QPushButton *>("cb_3")->click();
        QVERIFY2(!window || !window->isVisible(), qPrintable(person.said().join('\n')));
        QCOMPARE(stockOnHand("苹果"), Decimal(-3));
        QCOMPARE(partyBalance("report_cred", "张三"), Decimal(30));
    }

    void onlyALostServerIsCalledLost()
    {
        if (!m_books.odbc)
            QSKIP("concerns a server");
        const auto faultOf = [](const std::function<void()> &work) {
            PreparedAnswers person;
            attempt(work);
            return person.said().join('|');
        };
        const auto wrong = [] { database().text("select nothing from demolog"); };
        database().open(m_books);
        // The same faulty query runs outside and inside a transaction. Both messages have to name
        // the unknown column and say nothing of a connection, as the server is still there.
        for (const QString &said : {faultOf(wrong), faultOf([&] { database().transaction(wrong); })})
            QVERIFY2(said.contains("nothing") && !said.contains("连接"), qPrintable(said));

        testServer().stop();
        const auto read = [] { database().text("select demo from demolog"); };
        // The second read meets a connection already known to be broken, and the person has to be
        // told the same as at the first.
        const QStringList reading = {faultOf(read), faultOf(read)};
        const QString starting = faultOf([&] { database().open(m_books); });
        // The server is started before anything is checked, so a failing check can't leave the
        // following tests without one.
        testServer().start();
        for (const QString &said : reading)
            QVERIFY2(said.startsWith("与数据库服务器的连接已中断"), qPrintable(said));
        QVERIFY2(starting.startsWith("无法连接数据库服务器") && starting.contains(m_books.source),
                 qPrintable(starting));
    }

    // It accepts the connection and never says a word, like one behind a network that was cut.
    void aSilentServerIsGivenUp_data()
    {
        QTest::addColumn<QString>("options");
        QTest::addColumn<QString>("compiles");
        QTest::newRow("plain") << ""
                               << "off";
        // The program switches jit off for itself, but an option given in the source has to win
        // over that.
        QTest::newRow("with options of its own") << ";PQopt={options=-cjit=on}"
                                                 << "on";
    }
    void aSilentServerIsGivenUp()
    {
        if (!m_books.odbc)
            QSKIP("concerns a server");
        QFETCH(QString, options);
        DatabaseSettings settings = m_books;
        settings.source += options;
        database().open(settings);
        QTEST(database().text("show jit"), "compiles");

        const int silent = socket(AF_INET, SOCK_STREAM, 0);
        const auto end = qScopeGuard([&] { ::close(silent); });
        // Port 0 lets the system pick a free one, which getsockname() then fills in.
        sockaddr_in address = {
            .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        auto *name = reinterpret_cast<sockaddr *>(&address);
        // Nothing here calls accept(). The system completes the connection for a listening socket,
        // and the client then waits for an answer that doesn't come.
        QVERIFY(bind(silent, name, size) == 0 && listen(silent, 5) == 0 && getsockname(silent, name, &size) == 0);
        settings.source += ";Servername=127.0.0.1;Port=" + QString::number(ntohs(address.sin_port));
        // Opening must fail by a time limit of its own, and well within these 20 seconds.
        const QDeadlineTimer patience(20000);
        QVERIFY_THROWS_EXCEPTION(DatabaseError, database().open(settings));
        QVERIFY(!patience.hasExpired());
    }

    void onlyAWriterMustNotFallSilent()
    {
        if (!m_books.odbc)
            QSKIP("concerns a server");
        database().open(m_books);
        const auto limit = [] { return database().text("show idle_in_transaction_session_timeout"); };
        // The limit is read inside a transaction and again after it. A writer that falls silent
        // would hold up others, so the server drops it after a minute; a 0 means that an idle
        // reader may wait as long as it likes.
        database().transaction([&] { QCOMPARE(limit(), "1min"); });
        QCOMPARE(limit(), "0");
    }

    void aCutDuringTheCommitIsToldAsItWent()
    {
        if (!m_books.odbc)
            QSKIP("concerns a server");
        database().open(m_books);
        const auto note = [] { database().transaction([] { database().insert("demolog", {{"demo", "备忘"}}); }); };

        int saved = 0;
        const auto cutter = start("cut");
        // Notes are saved one after another until the other program has cut one between storing
        // and answering. That one is stored, so it must not be reported as failed.
        for (; !cutter->waitForFinished(10); ++saved)
            QVERIFY_THROWS_NO_EXCEPTION(note());
        QVERIFY2(cutter->exitCode() == 0, cutter->readAllStandardOutput());
        // A note saved twice after the cut would make the count greater than the number of calls,
        // and a lost one would make it smaller.
        QCOMPARE(database().integer("select count(*) from demolog"), saved);

        // And a moment earlier, when nothing is stored yet.
        database().run(CutFunction);
        // A deferred trigger runs at the commit, before the transaction is stored. The cut looks
        // much the same to the program, but here it has to report a failure, and the count stays.
        database().run("create constraint trigger cut after insert on demolog initially deferred for each row "
                       "execute function cut()");
        QVERIFY_THROWS_EXCEPTION(DatabaseError, note());
        QCOMPARE(database().integer("select count(*) from demolog"), saved);
    }

    void writersShareNoNumber()
    {
        // All of them start on books that don't exist yet.
        std::vector<std::unique_ptr<QProcess>> programs;
        for (int i = 0; i < 4; ++i)
            programs.push_back(start("write"));
        for (const auto &program : programs)
            QCOMPARE(firstWord(*program), "ready");
        database().open(m_books);
        // Four programs prepared the same new books at once, yet the first user was entered a
        // single time.
        QCOMPARE(database().integer("select count(*) from emp_user"), 1);
        createAccountSet("甲公司");
        for (const auto &program : programs)
            program->write("\n");

        QSet<QByteArray> numbers;
        for (const auto &program : programs) {
            QVERIFY(program->waitForFinished(60000));
            const QList<QByteArray> saved = program->readAllStandardOutput().trimmed().split('\n');
            QVERIFY2(program->exitCode() == 0, saved.last());
            // The set swallows equal numbers, so one number drawn twice would make its size fall
            // short of 4 × 25 = 100.
            numbers += QSet(saved.begin(), saved.end());
        }
        QCOMPARE(numbers.size(), 4 * Documents);
        QCOMPARE(database().integer("select count(*) from ware_sales_title"), 4 * Documents);
        // Each document sells one piece, so a lost or repeated booking would show as a stock other
        // than -100.
        QCOMPARE(stockOnHand("苹果"), Decimal(-4 * Documents));
        // The writers all sell goods that the catalogue didn't know, and together they may enter
        // them just once.
        QCOMPARE(database().integer("select count(*) from commod"), 1);
    }
};

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    // The program's own name and three arguments make four. A test run with exactly three
    // arguments would therefore be taken for the second program.
    if (arguments.size() == 4)
        return secondProgram(arguments.mid(1));
    LockedBooksTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "test_lockedbooks.moc"
