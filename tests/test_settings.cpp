// runs once: it opens no database.
#include "fulldisk.h"
#include "runtime/data/settings.h"
#include "wrongnames.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

#include <sys/stat.h>

// Tests that write the settings file as raw text, read it through databaseSettings() and
// setting(), and compare the raw text again after setSetting(). initTestCase() has to point the
// configuration folder at m_home before a test touches the file. Qt Test calls init() before each
// test and each data row, so none starts with the file of the one before.
class SettingsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_home;

    // QVERIFY leaves only this helper when the file can't be opened, and the calling test goes on.
    // The folder is made first because QFile creates no missing folders.
    static void write(const QString &text)
    {
        QDir().mkpath(QFileInfo(settingsFile()).path());
        QFile file(settingsFile());
        QVERIFY(file.open(QFile::WriteOnly));
        file.write(text.toUtf8());
    }
    static QString written()
    {
        QFile file(settingsFile());
        return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    }

private slots:
    void initTestCase()
    {
        qputenv("XDG_CONFIG_HOME", m_home.path().toUtf8());
        // With this mask a plainly created file would be 0644, readable by group and others, so
        // onlyItsOwnerReadsANewFile() can tell the difference.
        umask(022);
    }
    void init() { QFile::remove(settingsFile()); }

    void aValueIsTheRestOfItsLine_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("value");
        const char *const cases[][3] = {
            {"comma", "[database]\npassword=a,b\n", "a,b"},
            {"semicolon", "[database]\npassword=a;b", "a;b"},
            {"other signs", "[database]\npassword=@a\\n=\"b\" #册\n", "@a\\n=\"b\" #册"},
            {"quotes", "[database]\npassword=\" a,b \"\n", " a,b "},
            {"quotes in quotes", "[database]\npassword=\"\"a\"\"\n", "\"a\""},
            {"empty", "[database]\npassword=\n", ""},
            {"another editor", "\xef\xbb\xbf[database]\r\n password = a \r\n", "a"},
            {"whole key", "database/password=a\n", "a"},
            {"the last one holds", "[database]\npassword=a\npassword=b\n;password=c\n[help]\npassword=d\n", "b"},
        };
        for (const auto &[name, text, value] : cases)
            QTest::newRow(name) << text << value;
    }
    void aValueIsTheRestOfItsLine()
    {
        QFETCH(QString, text);
        QFETCH(QString, value);
        write(text);
        QCOMPARE(databaseSettings().password, value);
        // The value must also survive being written: " a,b " keeps its outer spaces only if they
        // are protected in the file.
        setSetting("print/printer", value);
        QCOMPARE(setting("print/printer"), value);
        QCOMPARE(databaseSettings().password, value);
    }

    void writingChangesOneLine()
    {
        write("; mine\n[print]\npaper=A5\n\n[database]\nfile=/a,b/books.db\n");
        setSetting("print/paper", "B5");
        // The line break has to become a space. Otherwise "[database]" would stand on a line of
        // its own and open a section.
        setSetting("print/printer", "x\n[database]");
        setSetting("help/web", "y");
        QCOMPARE(written(),
                 "; mine\n[print]\npaper=B5\nprinter=x [database]\n\n[database]\nfile=/a,b/books.db\n[help]\nweb=y\n");
        QCOMPARE(databaseSettings().file, "/a,b/books.db");
    }

    void doubtfulSettingsOpenNoOtherBooks()
    {
        write("[database]\nkind=ODBC\n");
        QVERIFY(databaseSettings().odbc);
        write("[database]\nkind=File\n");
        QVERIFY(!databaseSettings().odbc);
        // An unknown kind must throw, not fall back to one of the two known kinds.
        write("[database]\nkind=server\n");
        QVERIFY_THROWS_EXCEPTION(DatabaseError, databaseSettings());

        // Nobody can read or write a folder as a file. What is set meanwhile holds for this run.
        QVERIFY(QFile::remove(settingsFile()) && QDir().mkdir(settingsFile()));
        QVERIFY_THROWS_EXCEPTION(DatabaseError, databaseSettings());
        setSetting("desktop/sound", "bell");
        QCOMPARE(setting("desktop/sound"), "bell");
        // init() removes only files, so the folder has to go here.
        QDir().rmdir(settingsFile());
    }

    void aFullDiskLeavesTheFileAsItWas()
    {
        // Qt keeps a short text in its buffer and writes a long one at once.
        for (const int length : {1, 100000}) {
            const QString before = "[database]\nkind=odbc\n;" + QString(length, 'x') + '\n';
            write(before);
            // Held in an optional so that reset() ends the full disk before the checks.
            std::optional<FullDisk> full(10);
            const bool isWritten = setSetting("print/paper", "A5");
            full.reset();
            QCOMPARE(written(), before);
            QVERIFY(!isWritten && setting("print/paper") == "A5");
            // Hidden files are listed too, so a leftover temporary copy would show.
            QCOMPARE(QFileInfo(settingsFile()).dir().entryList(QDir::Files | QDir::Hidden),
                     QStringList("settings.ini"));
        }
    }

    void onlyItsOwnerReadsANewFile()
    {
        setSetting("print/paper", "A5");
        QVERIFY(!(QFile::permissions(settingsFile()) & (QFile::ReadGroup | QFile::ReadOther)));
        // A mode that the owner chose, 0640, has to outlast the next write.
        chmod(QFile::encodeName(settingsFile()), 0640);
        setSetting("print/paper", "B5");
        QVERIFY(QFile::permissions(settingsFile()) & QFile::ReadGroup);
    }
};

QTEST_GUILESS_MAIN(SettingsTest)
#include "test_settings.moc"
