// uses: kestrin
#include "books.h"
#include "books/tables.h"
#include "fulldisk.h"
#include "kestrin/backup.h"
#include "kestrin/kestrin.h"
#include "kestrin/register.h"
#include "runtime/controls/window.h"

#include <QDirIterator>
#include <QTest>

#include <sys/stat.h>

// Books go missing, are backed up and are restored, each time in a new home folder.
class BookFilesTest : public QObject
{
    Q_OBJECT

    kestrin &m_application;
    // Replacing the folder deletes the previous one with all it holds, so a test finds nothing of
    // the test before it.
    std::optional<QTemporaryDir> m_home;

    // Hidden entries count as well, so settings written to a dot folder would be noticed. The
    // iterator promises no order; without the sort, two lists of the same files could differ.
    QStringList everythingAtHome() const
    {
        QStringList paths;
        for (QDirIterator each(m_home->path(), QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot,
                               QDirIterator::Subdirectories);
             each.hasNext();)
            paths << each.next();
        paths.sort();
        return paths;
    }
    // Missing folders on the way are made first, and opening with WriteOnly empties a file that
    // exists, so afterwards the file holds these bytes and nothing else.
    static void put(const QString &path, const QByteArray &bytes)
    {
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        QVERIFY(file.open(QFile::WriteOnly));
        file.write(bytes);
    }
    // A file that is missing or can't be opened gives an empty array, just as an empty file does.
    static QByteArray bytesOf(const QString &path)
    {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    // The mask leaves the nine permission bits and drops the file type. A file that can't be
    // examined gives -1, which equals no mode.
    static int mode(const QString &path)
    {
        struct stat status;
        return stat(QFile::encodeName(path), &status) == 0 ? int(status.st_mode & 0777) : -1;
    }
    // Answers Yes if asked. Where a message ends with the path of a kept file, that path follows
    // the last '\r', and the tests cut it out there.
    static QString backUp() // Returns the message.
    {
        PreparedAnswers answers({Answer::Yes});
        askForBackup("?");
        return answers.said().last();
    }
    // The order by name lets a test compare the whole folder with a fixed list and so notice a
    // file too many.
    static QStringList backups() { return QFileInfo(backupFile()).dir().entryList(QDir::Files, QDir::Name); }
    // All rows go into one transaction, so a call counts as one save. The run of 500 x's is also
    // what damagedBooksReplaceNoBackup searches for to find a page with rows.
    static void writeNotes(int count)
    {
        database().transaction([count] {
            for (int note = 0; note < count; ++note)
                store("demolog", {{"demo", QString(500, 'x')}});
        });
    }
    // Asks the open database, so rows that are still in the log count too, unlike in
    // notesInACopyOf.
    static qint64 notes() { return database().integer("select count(*) from demolog"); }
    // Counts the notes in a copy of the file without its log. Another process copies it, because closing the file
    // in this one would drop the database's locks.
    qint64 notesInACopyOf(const QString &file) const
    {
        // Each call overwrites the same copy, so a QTRY macro can repeat the call until the count
        // is right.
        const QString copy = m_home->filePath("copy.db");
        QProcess::execute("cp", {file, copy});
        return Database::rowsIn(copy, "select id from demolog").size();
    }
    // Returns a file of open books that holds all their tables, on a run with a server too.
    QString openFileWithTables() const
    {
        const QString file = m_home->filePath("live.db");
        database().open({false, file});
        prepareBooks();
        // Opening again brings the tables out of the log into the file itself. notesInACopyOf
        // depends on it, because it reads the file without the log and must find demolog there
        // before any note has arrived.
        database().open({false, file});
        return file;
    }

private slots:
    void init()
    {
        m_home.emplace();
        qputenv("HOME", m_home->path().toUtf8());
    }
    // The books must be closed before the next init() deletes the folder they lie in.
    void cleanup() { closeWindowsAndBooks(); }

    // Except for "none", each row leaves one sign that books were here before, so that their
    // absence looks like a loss and not like a first start.
    void onlyAFirstStartCreatesBooksUnasked_data()
    {
        QTest::addColumn<QString>("trace");
        for (const QString trace : {"none", "a named file", "the data folder", "a backup", "an empty file"})
            QTest::newRow(qPrintable(trace)) << trace;
    }
    // With a trace, the first attempt is answered No and must leave the home folder exactly as it
    // was; the second is answered Yes and creates the books. Without a trace they are created with
    // no question.
    void onlyAFirstStartCreatesBooksUnasked()
    {
        QFETCH(QString, trace);
        if (trace == "a named file")
            setSetting("database/file", m_home->filePath("drive/shop/books.db"));
        // Asked after the setting is made, so in that case it is the file on the drive, whose
        // folder doesn't exist.
        const QString file = databaseSettings().file;
        if (trace == "the data folder")
            QDir().mkpath(dataFolder());
        if (trace == "a backup")
            put(backupFile(), "books");
        if (trace == "an empty file")
            put(file, {});

        PreparedAnswers answers({Answer::No, Answer::Yes});
        if (trace != "none") {
            const QStringList before = everythingAtHome();
            QVERIFY(!m_application.open() && !liveWindow("w_login"));
            QCOMPARE(everythingAtHome(), before);
            // said() hands over what was said since the last call. That is why one message is
            // expected here and one more after the second attempt, not two.
            const QStringList said = answers.said();
            QVERIFY(said.size() == 1 && said.first().contains(file));
        }
        QVERIFY(m_application.open());
        QCOMPARE(answers.said().size(), trace == "none" ? 0 : 1);
        // Now the books exist, so another start has nothing to ask, whatever the trace was.
        closeWindowsAndBooks();
        QVERIFY(m_application.open());
        QCOMPARE(answers.said(), QStringList());
    }

    // A backup replaces an earlier one of the same books, but one of other books is first put
    // aside under the time of its last change.
    void aBackupKeepsOtherBooks()
    {
        openFreshSet("老店");
        backUp();
        writeNotes(1);
        backUp();
        QCOMPARE(backups(), QStringList("books.db"));
        const QByteArray old = bytesOf(backupFile());
        {
            QFile copy(backupFile());
            QVERIFY(copy.open(QFile::ReadWrite));
            // A fixed time makes the name predictable: 2020-03-04 05:06:07 becomes
            // books-20200304-050607.db. Qt sets the time only on an open file.
            copy.setFileTime(QDateTime({2020, 3, 4}, {5, 6, 7}), QFile::FileModificationTime);
        }

        openFreshSet("新店"); // The set has the same name and another mark.
        const QString kept = QFileInfo(backupFile()).dir().filePath("books-20200304-050607.db");
        QVERIFY(backUp().contains(kept));
        QVERIFY(bytesOf(kept) == old);
        QCOMPARE(Database::rowsIn(backupFile(), "select dwmc from cac_set").value(0).text("dwmc"), "新店");
        // The new set now replaces its own backup, so the count stays at two.
        backUp();
        QCOMPARE(backups().size(), 2);

        // What can't be read is kept too, and never over a file kept earlier.
        for (const QByteArray unreadable : {"one", "two"}) {
            put(backupFile(), unreadable);
            QCOMPARE(bytesOf(backUp().section('\r', -1)), unreadable);
        }
        // The current backup, the dated one and the two unreadable ones make four.
        QCOMPARE(backups().size(), 4);
    }

    void aBackupKeepsTheBooksFromBeforeAnInitialisation()
    {
        openFreshSet();
        writeNotes(2);
        backUp();
        // The set stays the same but loses its notes. A backup that went by the set alone would
        // overwrite the last copy of them.
        initialiseAccountSet(false);
        const QString kept = backUp().section('\r', -1);
        QCOMPARE(Database::rowsIn(kept, "select id from demolog").size(), 2);
        QCOMPARE(Database::rowsIn(backupFile(), "select id from demolog").size(), 0);
        // Both backups are now from after the initialisation, so this one replaces books.db and no
        // third file appears.
        backUp();
        QCOMPARE(backups().size(), 2);
    }

    void theFileAloneSoonHoldsASave()
    {
        const QString file = openFileWithTables();
        writeNotes(2);
        QCOMPARE(notesInACopyOf(file), 0); // The save itself doesn't do this work.
        // The wait runs the event loop, which the delayed move from the log into the file needs.
        // The short timeout below then demands that the move is finished about two seconds after
        // the save.
        QTest::qWait(2000);
        QTRY_COMPARE_WITH_TIMEOUT(notesInACopyOf(file), 2, 100);

        // Nor does the next save have to begin the log anew, which would mean a second wait for the disk.
        const QByteArray logHeader = bytesOf(file + "-wal").left(32);
        writeNotes(1);
        QCOMPARE(bytesOf(file + "-wal").left(32), logHeader);

        // The moment may come in the middle of the next transaction, which must remain free to fail.
        const auto failing = [] {
            // These ten join the outer transaction. The wait lets a delayed move fall due inside
            // it, and the exception must still undo them: 2 + 1 notes remain, not 13.
            writeNotes(10);
            QTest::qWait(1500);
            throw DatabaseError("refused");
        };
        QVERIFY_THROWS_EXCEPTION(DatabaseError, database().transaction(failing));
        QTRY_COMPARE(notesInACopyOf(file), 3);
    }

    void aLogThatCannotBeMovedIsMovedLater_data()
    {
        QTest::addColumn<QString>("obstacle");
        for (const QString obstacle : {"a reader", "a full disk"})
            QTest::newRow(qPrintable(obstacle)) << obstacle;
    }
    void aLogThatCannotBeMovedIsMovedLater()
    {
        QFETCH(QString, obstacle);
        const QString file = openFileWithTables();
        PreparedAnswers answers;
        QProcess reader;
        if (obstacle == "a reader") {
            reader.start("sqlite3", {file});
            // "begin" alone holds nothing in SQLite; the first select fixes what the reader sees.
            // Waiting for its output makes sure that this has happened before the notes are
            // written.
            reader.write("begin; select count(*) from demolog;\n");
            QVERIFY(reader.waitForReadyRead());
        }
        const qint64 size = QFileInfo(file).size();
        // Thirty notes are at least 15,000 bytes, more than three pages of 4096, so moving them
        // must make the file grow. Its size therefore tells whether the move has happened.
        writeNotes(30);
        {
            // The disk is full only within this block. Leaving it removes the obstacle, as closing
            // the reader does in the other case.
            std::optional<FullDisk> full;
            if (obstacle == "a full disk")
                full.emplace(4096);
            // A checkpoint that waited for the reader would hold the program for five seconds.
            const QDeadlineTimer patience(5500);
            QTest::qWait(1500);
            QVERIFY(!patience.hasExpired());
        }
        QCOMPARE(QFileInfo(file).size(), size);
        reader.close();
        QTRY_VERIFY(QFileInfo(file).size() > size);
        QCOMPARE(notesInACopyOf(file), 30);
        // The user hears nothing of the delay, since the notes were in the log all the time.
        QCOMPARE(answers.said(), QStringList());
    }

    void onlyASaveWaitsForAnotherWriter()
    {
        const QString file = openFileWithTables();
        writeNotes(1);
        QProcess writer;
        writer.start("sqlite3", {file});
        // "begin immediate" takes SQLite's write lock at once, and the output of the select proves
        // that it is held. Moving the log doesn't need that lock, so the first note must reach the
        // file meanwhile.
        writer.write("begin immediate; select 1;\n");
        QVERIFY(writer.waitForReadyRead());
        const QDeadlineTimer patience(5500);
        QTest::qWait(1500);
        QVERIFY(!patience.hasExpired());
        QTRY_COMPARE(notesInACopyOf(file), 1);

        // The other program keeps its lock for another half second and then quits. The save must
        // wait for that moment and not fail.
        writer.write(".system sleep 0.5\n.quit\n");
        QVERIFY(writer.waitForBytesWritten());
        QVERIFY_THROWS_NO_EXCEPTION(writeNotes(1));
        QVERIFY(writer.waitForFinished());
    }

    // "from" is the first damaged byte. SQLite's header takes up bytes 0 to 99, the list of tables
    // begins behind it in the first page, and 40960 leaves ten pages of 4096.
    void damagedBooksAreNamedWithTheirBackup_data()
    {
        QTest::addColumn<int>("from");
        QTest::addColumn<bool>("isCutOff");
        QTest::newRow("the header") << 0 << false;
        QTest::newRow("the list of tables") << 100 << false;
        QTest::newRow("the tables") << 4096 << false;
        QTest::newRow("half a file") << 40960 << true;
    }
    void damagedBooksAreNamedWithTheirBackup()
    {
        QFETCH(int, from);
        QFETCH(bool, isCutOff);
        const QString file = openFileWithTables();
        database().close();
        const QByteArray whole = bytesOf(file);
        // With 4096, the first page stays and x's fill the rest up to the old length. A file that
        // is cut off gets no filling and ends at "from".
        const QByteArray damaged = whole.left(from) + QByteArray(isCutOff ? 0 : whole.size() - from, 'x');
        put(file, damaged);
        setSetting("database/file", file);

        PreparedAnswers answers;
        QVERIFY(!m_application.open());
        const QString said = answers.said().join('|');
        // The same error comes from a disk that was pulled out, so an old backup is the last resort.
        QVERIFY2(said.contains(file) && said.contains("检查账簿所在的磁盘") &&
                     said.indexOf("磁盘") < said.indexOf(backupFile()),
                 qPrintable(said));
        // A failed start must leave the damaged file alone, as it may be all that is left of the
        // books.
        QVERIFY(bytesOf(file) == damaged);
    }

    // A page of 4096 bytes has eight sectors of 512. Sector 0 holds the header of the page; sector
    // 4 begins at byte 2048, among the rows.
    void damagedBooksReplaceNoBackup_data()
    {
        QTest::addColumn<int>("sector"); // Of the eight in a page.
        QTest::newRow("rows that SQLite copies") << 4;
        QTest::newRow("a page that SQLite can't read") << 0;
    }
    void damagedBooksReplaceNoBackup()
    {
        QFETCH(int, sector);
        const QString file = openFileWithTables();
        const QString copy = QFileInfo(backupFile()).dir().filePath("books-已损坏.db");
        const auto damage = [&] { // Each call hits another page.
            // Closing first brings the log into the file; otherwise intact pages in the log could
            // hide the damage.
            database().close();
            QByteArray bytes = bytesOf(file);
            // The division finds the page of the last note. A run that begins at byte 45,000 lies
            // in page 10, and its sector 4 begins at 40,960 + 2,048 = 43,008.
            const qsizetype page = bytes.lastIndexOf(QByteArray(500, 'x')) / 4096;
            put(file, bytes.replace(page * 4096 + sector * 512, 512, QByteArray(512, 0)));
            database().open({false, file});
            return bytes;
        };
        writeNotes(40);
        QVERIFY(backUp().startsWith("备份完成"));
        const QByteArray good = bytesOf(backupFile());
        // The second round shows that a damaged copy replaces the earlier damaged copy, so the
        // folder stays at two files and the good backup is untouched.
        for (int time = 0; time < 2; ++time) {
            const QByteArray damaged = damage();
            const QString said = backUp();
            QVERIFY2(said.startsWith("账簿文件已损坏") && said.contains(copy) && said.contains(backupFile()),
                     qPrintable(said));
            QVERIFY(bytesOf(backupFile()) == good);
            QVERIFY(bytesOf(copy) == damaged);
            QCOMPARE(backups().size(), 2);
        }

        // With the good backup gone, the message must not offer the damaged copy in its place.
        QFile::remove(backupFile());
        QVERIFY(backUp().endsWith("没有找到完好的备份。"));
        QCOMPARE(backups(), QStringList("books-已损坏.db"));
    }

    void aLogIsPlayedOnlyIntoItsOwnBooks_data()
    {
        QTest::addColumn<int>("later");
        QTest::newRow("a few") << 30;
        QTest::newRow("many") << 400;
    }
    void aLogIsPlayedOnlyIntoItsOwnBooks()
    {
        QFETCH(int, later);
        openFreshSet();
        writeNotes(5);
        backUp();
        const QByteArray copy = bytesOf(backupFile());

        // A killed program leaves its files as they are while it runs.
        const QString live = m_home->filePath("live.db");
        put(live, copy);
        database().open({false, live});
        writeNotes(later);
        // Read while the books are open, because closing them would move the log into the file and
        // remove it.
        const QByteArray books = bytesOf(live), log = bytesOf(live + "-wal"), index = bytesOf(live + "-shm");
        const auto startOn = [&](const QString &folder, const QByteArray &bytes) {
            const QString file = m_home->filePath(folder + "/books.db");
            put(file, bytes);
            put(file + "-wal", log);
            put(file + "-shm", index);
            database().open({false, file});
        };

        // These books belong to the log, so opening plays it: 5 + 30 notes in the first case, and
        // the file alone holds them as well.
        startOn("killed", books);
        QCOMPARE(notes(), 5 + later);
        QCOMPARE(notesInACopyOf(m_home->filePath("killed/books.db")), 5 + later);
        // The older copy lies beside a log that was written for later books. Its pages would
        // corrupt the copy, so the log is put aside unchanged and the five notes remain.
        startOn("restored", copy);
        QCOMPARE(database().text("PRAGMA integrity_check"), "ok");
        QCOMPARE(notes(), 5);
        const QFileInfoList aside = QDir(m_home->filePath("restored")).entryInfoList({"books-*.db-wal"});
        QVERIFY(aside.size() == 1 && bytesOf(aside.first().filePath()) == log);
    }

    // A file mode of -1 means that no file is made. A writable file in a read-only folder counts
    // as well, because SQLite must create its log beside the file.
    void whatCannotBeWrittenIsNamed_data()
    {
        QTest::addColumn<int>("folderMode");
        QTest::addColumn<int>("fileMode");
        QTest::newRow("folder") << 0555 << 0666;
        QTest::newRow("folder without books") << 0555 << -1;
        QTest::newRow("file") << 0777 << 0444;
    }
    void whatCannotBeWrittenIsNamed()
    {
        QFETCH(int, folderMode);
        QFETCH(int, fileMode);
        const QString file = m_home->filePath("books.db");
        if (fileMode >= 0) {
            database().open({false, file});
            database().close();
            chmod(QFile::encodeName(file), fileMode);
        }
        chmod(QFile::encodeName(m_home->path()), folderMode);
        // Root may write anywhere, so it becomes nobody for a moment.
        const bool isRoot = getuid() == 0;
        // The third number keeps root as the saved id, without which the process couldn't return
        // to root afterwards.
        QVERIFY(!isRoot || setresuid(65534, 65534, 0) == 0);
        QString said;
        try {
            database().open({false, file});
        } catch (const DatabaseError &error) {
            said = error.text();
        }
        // Identity and folder mode are put back before the message is checked, because a failed
        // check leaves the function at once and later tests need both.
        QVERIFY(!isRoot || setresuid(0, 0, 0) == 0);
        chmod(QFile::encodeName(m_home->path()), 0700);
        QVERIFY2(said.startsWith("无法写入 " + file), qPrintable(said));
    }

    // With the umask set in main(), a plainly created file would get 0644, so 0600 must come from
    // the program. A mode that the owner has changed since then outlasts the next backup or
    // opening.
    void newFilesAreTheirOwnersAlone()
    {
        openFreshSet();
        backUp();
        QCOMPARE(mode(backupFile()), 0600);
        chmod(QFile::encodeName(backupFile()), 0640);
        QVERIFY(backUp().startsWith("备份完成"));
        QCOMPARE(mode(backupFile()), 0640);

        const QString file = m_home->filePath("books.db");
        database().open({false, file});
        prepareBooks();
        QCOMPARE(mode(file), 0600);
        QCOMPARE(mode(file + "-wal"), 0600);
        chmod(QFile::encodeName(file), 0660);
        database().open({false, file});
        QCOMPARE(mode(file), 0660);
    }

    void aPasswordReachesTheServerAsItIsWritten()
    {
        const DatabaseSettings server = freshBooks();
        if (!server.odbc)
            QSKIP("concerns a server");
        setSetting("database/kind", "ODBC");
        setSetting("database/source", server.source);
        setSetting("database/user", "clerk");
        // These characters separate, enclose or escape values in an ODBC connection string. A
        // password that isn't quoted correctly would be cut short or read as another setting.
        for (const QString password : {"a,b", "a;b", "{a}b;}", "a+b %41", "\"a", "'a;b\"", "\\a=b&ü库"}) {
            // The turn before left the connection with clerk, who couldn't drop his own role, so
            // each turn begins with the server's first user again.
            database().open(server);
            database().run("drop role if exists clerk");
            // Dollar quotes take the password literally, including its quotes and backslashes.
            database().run("create role clerk login password $$" + password + "$$");
            setSetting("database/password", password);
            QVERIFY_THROWS_NO_EXCEPTION(database().open(databaseSettings()));
            QCOMPARE(database().text("select current_user"), "clerk");
        }
    }

public:
    explicit BookFilesTest(kestrin &application) : m_application(application) {}
};

// QTEST_MAIN would create an application of its own, but the tests need the program's, which must
// be there before them and outlive them.
int main(int argc, char **argv)
{
    // Both variables take precedence over HOME. Left set, they would lead the tests to the real
    // settings and data of whoever runs them.
    qunsetenv("XDG_CONFIG_HOME");
    qunsetenv("XDG_DATA_HOME");
    umask(022);
    kestrin application(argc, argv);
    registerKestrinWindows();
    BookFilesTest test(application);
    return QTest::qExec(&test, argc, argv);
}
#include "test_bookfiles.moc"
