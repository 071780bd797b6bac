// runs once: it opens no database.

// Real jobs, for a print service of the test's own. Its printers are stopped, so a job stays in its folder.
#include "runtime/controls/questions.h"
#include "runtime/data/settings.h"
#include "runtime/paper/printer.h"

#include <QApplication>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

// A4 and A5 with edges of 12.7 mm that it doesn't reach, like most printers in an office.
static const QString Sheets = R"(*PPD-Adobe: "4.3"
*NickName: "Sheets"
*cupsFilter2: "application/pdf application/pdf 0 -"
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4: ""
*PageSize A5: ""
*CloseUI: *PageSize
*ImageableArea A4: "36 36 559 806"
*ImageableArea A5: "36 36 384 559"
*PaperDimension A4: "595 842"
*PaperDimension A5: "420 595"
)";

static const QString AnySize = R"(*CustomPageSize True: ""
*HWMargins: 0 0 0 0
*MaxMediaWidth: "1200"
*MaxMediaHeight: "7000"
*ParamCustomPageSize Width: 1 points 36 1200
*ParamCustomPageSize Height: 2 points 36 7000
)";

class PrinterTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QProcess m_service;

    void write(const QString &name, const QString &text) const
    {
        QFile file(m_folder.filePath(name));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(text.toUtf8());
    }

    // A word in the first corner of the page and one in the last.
    static bool printCorners(bool landscape)
    {
        PageLayout layout = {"corners", defaultSetup(landscape)};
        const QRect line(0, 0, layout.setup.printable().width(), 400);
        layout.header = {400, {textItem(line, "first")}};
        layout.footer = {400, {textItem(line, "last", 9, Qt::AlignRight)}};
        return printPages(Pages(layout), {1});
    }

    // The sheet of the last job and the words on it, with their places in points.
    QString lastJob() const
    {
        const QDir jobs(m_folder.filePath("jobs"), "d*");
        QProcess reader;
        reader.start("pdftotext", {"-bbox", jobs.filePath(jobs.entryList().value(jobs.count() - 1)), "-"});
        reader.waitForFinished(-1);
        return QString::fromUtf8(reader.readAllStandardOutput());
    }

    static double figure(const QString &job, const QString &pattern)
    {
        return QRegularExpression(pattern.arg("\"([0-9.]+)\"")).match(job).captured(1).toDouble();
    }

private slots:
    void initTestCase()
    {
        const QString home = m_folder.path();
        QDir(home).mkdir("ppd");
        write("cups-files.conf", QString("ServerRoot %1\nRequestRoot %1/jobs\nCacheDir %1/cache\nStateDir %1/state\n"
                                         "ErrorLog %1/log\nAccessLog %1/log\nPageLog %1/log\nPrintcap %1/printcap\n")
                                     .arg(home));
        write("cupsd.conf", "Listen " + home + "/socket\nBrowsing No\n");
        write("ppd/laser.ppd", Sheets);
        write("ppd/needles.ppd", Sheets + AnySize);
        const QString queue = "<Printer %1>\nDeviceURI file:/dev/null\nState Stopped\nAccepting %2\n</Printer>\n";
        write("printers.conf", queue.arg("laser", "Yes") + queue.arg("needles", "Yes") + queue.arg("closed", "No"));
        qputenv("CUPS_SERVER", m_folder.filePath("socket").toUtf8());
        qputenv("XDG_CONFIG_HOME", home.toUtf8());
        // The shell ends the service when its input ends, and that ends with this process.
        m_service.start(
            "sh", {"-c", "/usr/sbin/cupsd -f -c $0/cupsd.conf -s $0/cups-files.conf & read _; kill $!; wait", home});
        QTRY_VERIFY2_WITH_TIMEOUT(QFile::exists(m_folder.filePath("socket")), "needs cups-daemon", 60000);
    }
    void cleanupTestCase()
    {
        m_service.closeWriteChannel();
        m_service.waitForFinished();
    }

    void theWholePageIsWithinReach_data()
    {
        QTest::addColumn<QString>("printer");
        QTest::addColumn<QString>("paper");
        QTest::addColumn<bool>("landscape");
        QTest::addColumn<QSize>("sheet");
        QTest::addColumn<int>("edge");
        QTest::newRow("upright") << "laser"
                                 << "A4" << false << QSize(595, 842) << 36;
        QTest::newRow("across") << "laser"
                                << "A4" << true << QSize(842, 595) << 36;
        QTest::newRow("small") << "laser"
                               << "A5" << false << QSize(420, 595) << 36;
        QTest::newRow("a paper that it can't take") << "laser"
                                                    << "24.1x14" << false << QSize(595, 842) << 36;
        QTest::newRow("slip") << "needles"
                              << "21x9.3" << false << QSize(595, 264) << 14;
    }
    void theWholePageIsWithinReach()
    {
        QFETCH(QString, printer);
        QFETCH(QString, paper);
        QFETCH(bool, landscape);
        QFETCH(QSize, sheet);
        QFETCH(int, edge);
        PreparedAnswers answers;
        uo_printer().of_setdefaultprinter(printer);
        setSetting("print/paper", paper);
        QVERIFY2(printCorners(landscape), qPrintable(answers.said().join(' ')));
        const QString job = lastJob();
        QCOMPARE(QSize(figure(job, "width=%1"), figure(job, "height=%1")), sheet);
        const QRectF words(QPointF(figure(job, "xMin=%1.*first"), figure(job, "yMin=%1.*first")),
                           QPointF(figure(job, "xMax=%1.*last"), figure(job, "yMax=%1.*last")));
        edge -= 2; // a word's box is larger than its ink
        QVERIFY2(QRectF(QPointF(), sheet).adjusted(edge, edge, -edge, -edge).contains(words), qPrintable(job));
        QVERIFY2(words.width() > sheet.width() * 0.8, qPrintable(job));
    }

    void aRefusedJobIsAFailure()
    {
        PreparedAnswers answers;
        uo_printer().of_setdefaultprinter("closed");
        QVERIFY(!printCorners(false));
        QCOMPARE(answers.said(), QStringList("打印失败！请检查打印机后再试。"));
        uo_printer().of_setdefaultprinter("laser");
        QVERIFY(printCorners(false));
    }

    void aPrinterThatIsGoneGivesWay()
    {
        const uo_printer printers;
        printers.of_setdefaultprinter("sold");
        QCOMPARE(printers.of_getprinterlist(), QStringList({"closed", "laser", "needles"}));
        QVERIFY(printers.of_getprinterlist().contains(printers.of_getdefaultprinter()));
    }
};

QTEST_MAIN(PrinterTest)
#include "test_printer.moc"
#include "wrongnames.h"
