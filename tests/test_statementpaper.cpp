// uses: report xls
// runs once: the pages don't depend on the database.

// A client's statement reaches paper only through its workbook, so a spreadsheet program prints it here.
// With WORKBOOKS=/some/folder the workbooks and their PDF files stay there, to be looked at.

#include "books.h"
#include "cupshop.h"
#include "exported.h"
#include "frames/reports/query.h"
#include "report/register.h"
#include "runtime/data/settings.h"
#include "xls/register.h"

#include <QProcess>

class StatementPaperTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

    // Returns the text of each page.
    QStringList printed(const QString &workbook) const
    {
        QProcess::execute("soffice", {"--headless", "-env:UserInstallation=file://" + m_folder.filePath("profile"),
                                      "--convert-to", "pdf", "--outdir", QFileInfo(workbook).path(), workbook});
        QProcess reader;
        reader.start("pdftotext", {"-layout", workbook.chopped(3) + "pdf", "-"});
        reader.waitForFinished(-1);
        return QString::fromUtf8(reader.readAllStandardOutput()).split('\f', Qt::SkipEmptyParts);
    }

private slots:
    void initTestCase()
    {
        qputenv("XDG_CONFIG_HOME", m_folder.path().toUtf8());
        registerReportWindows();
        registerXlsWindows();
    }
    void cleanup() { closeWindowsAndBooks(); }

    void everyPageHasAllColumns_data()
    {
        QTest::addColumn<QString>("paper");
        QTest::addColumn<int>("lines");
        for (const auto &[paper, lines] : {std::pair("A4", 3), {"24.1x14", 3}, {"A4", 44}, {"A5", 44}})
            QTest::addRow("%s_%d", paper, lines) << paper << lines;
    }
    void everyPageHasAllColumns()
    {
        QFETCH(QString, paper);
        QFETCH(int, lines);
        openFreshSet();
        bookCupShop();
        for (int i = 3; i < lines; ++i)
            bookCups("销售", cashHeader(in2026(3, 4 + i / 2, 10 + i % 2), "甲", 4), 1, 10);
        setSetting("print/paper", paper);
        const Window *ledger = openWindow("w_report_cred", "甲");
        ledger->findChild<CriteriaBar *>()->setPeriod({QDate(2026, 3, 1), QDate(2026, 3, 31)});
        ledger->findChild<QPushButton *>("cb_1")->click();
        const QString path =
            qEnvironmentVariable("WORKBOOKS", m_folder.path()) + '/' + QTest::currentDataTag() + ".XLS";
        pressExport(ledger, "cb_2", path, {Answer::Yes});

        const QStringList pages = printed(path);
        QVERIFY2(lines > 3 || pages.size() == 1, qPrintable(pages.join("\n-----\n")));
        // A whole line begins with its day and ends with the balance.
        const QString text = pages.join('\n');
        QCOMPARE(text.count(QRegularExpression("2026-03-\\d\\d.* 202603\\d\\d-00.* [1-4]\\d\\d\\.00\n")), lines);
        QVERIFY2(text.contains(QRegularExpression("日期.*应收金额.*已收金额.*结余\n")), qPrintable(text));
    }
};

QTEST_MAIN(StatementPaperTest)
#include "test_statementpaper.moc"
