// uses: print
// runs once: it opens no database.

// Real jobs, for a print service of the test's own. Its printers are stopped, so a job stays in its folder.
#include "print/w_print_preview.h"
#include "runtime/controls/questions.h"
#include "runtime/data/settings.h"
#include "runtime/paper/printer.h"
#include "test_person.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QDir>
#include <QProcess>
#include <QRadioButton>
#include <QScrollArea>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTest>

// A4, A5 and Folio with edges of 12.7 mm that it doesn't reach, like most printers in an office.
static const QString Sheets = R"(*PPD-Adobe: "4.3"
*LanguageEncoding: ISOLatin1
*NickName: "Sheets"
*cupsFilter2: "application/pdf application/pdf 0 -"
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4: ""
*PageSize A5: ""
*PageSize Folio: ""
*CloseUI: *PageSize
*ImageableArea A4: "36 36 559 806"
*ImageableArea A5: "36 36 384 559"
*ImageableArea Folio: "36 36 559 900"
*PaperDimension A4: "595 842"
*PaperDimension A5: "420 595"
*PaperDimension Folio: "595 936"
*OpenUI *Duplex: PickOne
*DefaultDuplex: None
*Duplex None: ""
*Duplex DuplexNoTumble: ""
*CloseUI: *Duplex
*OpenUI *InputSlot: PickOne
*DefaultInputSlot: Upper
*InputSlot Upper: ""
*InputSlot Lower: ""
*CloseUI: *InputSlot
)";

static const QString AnySize = R"(*CustomPageSize True: ""
*HWMargins: 0 0 0 0
*MaxMediaWidth: "612"
*MaxMediaHeight: "3401.57"
*ParamCustomPageSize Width: 1 points 36 612
*ParamCustomPageSize Height: 2 points 36 3401.57
)";

// Drivers of receipt printers know their roll as sheets of a few lengths. The first one is the usual one.
static QString roll(int width, int edge, const QList<int> &lengths)
{
    QString text = QString(R"(*PPD-Adobe: "4.3"
*LanguageEncoding: ISOLatin1
*NickName: "Roll"
*cupsFilter2: "application/pdf application/pdf 0 -"
*OpenUI *PageSize: PickOne
*DefaultPageSize: L%1
)")
                       .arg(lengths.first());
    for (const int length : lengths)
        text += QString("*PageSize L%1: \"\"\n").arg(length);
    text += "*CloseUI: *PageSize\n";
    for (const int length : lengths) {
        text += QString("*ImageableArea L%1: \"0 %2 %3 %4\"\n").arg(length).arg(edge).arg(width).arg(length - edge);
        text += QString("*PaperDimension L%1: \"%2 %1\"\n").arg(length).arg(width);
    }
    return text;
}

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

    // The shell ends the service when its input ends, and that ends with this process.
    void startService()
    {
        m_service.start("sh",
                        {"-c", "/usr/sbin/cupsd -f -c $0/cupsd.conf -s $0/cups-files.conf & read _; kill $!; wait",
                         m_folder.path()});
        QTRY_VERIFY2_WITH_TIMEOUT(QFile::exists(m_folder.filePath("socket")), "needs cups-daemon", 60000);
    }

    void stopService()
    {
        m_service.closeWriteChannel();
        m_service.waitForFinished(-1);
    }

    // Opens the set-up dialog, acts in it and leaves it by the button.
    static void setUp(PageChoice &choice, const char *button, const std::function<void(QWidget &)> &act = {})
    {
        const Person person("w_print_setup", [&](QWidget &dialog) {
            if (act)
                act(dialog);
            dialog.findChild<QPushButton *>(button)->click();
        });
        PageSetup setup;
        w_print_setup(setup, choice);
    }

    // Opens a dialog by its button, acts in it and leaves it by one of its own.
    static void visit(const QWidget &opener, const char *button, QDialogButtonBox::StandardButton exit,
                      const std::function<void(const QWidget &)> &act)
    {
        QTimer::singleShot(1, &opener, [&] {
            const QWidget *dialog = QApplication::activeModalWidget();
            act(*dialog);
            dialog->findChild<QDialogButtonBox *>(QString(), Qt::FindDirectChildrenOnly)->button(exit)->click();
        });
        opener.findChild<QPushButton *>(button)->click();
    }

    // Returns the copies, sides, pages and tray that 高级 shows, and asks for so many copies of some pages on both
    // sides. The first visit also chooses the lower tray, and the later ones cancel the window that shows it.
    static QString askForCopies(const QWidget &setUpDialog, int count, QDialogButtonBox::StandardButton exit)
    {
        QString shown;
        visit(setUpDialog, "cb_advance", exit, [&](const QWidget &dialog) {
            auto *copies = dialog.findChild<QSpinBox *>("copies");
            auto *bothSides = dialog.findChild<QRadioButton *>("duplexLong");
            auto *somePages = dialog.findChild<QRadioButton *>("printRange");
            shown = copies->text() + (bothSides->isChecked() ? " both" : " one") +
                    (somePages->isChecked() ? " some " : " all ");
            const auto leave = copies->value() == 1 ? QDialogButtonBox::Ok : QDialogButtonBox::Cancel;
            copies->setValue(count);
            bothSides->setChecked(true);
            somePages->setChecked(true);
            visit(dialog, "properties", leave, [&](const QWidget &properties) {
                auto *tray = properties.findChild<QScrollArea *>()->findChild<QComboBox *>();
                shown += tray->currentText();
                tray->setCurrentText("Lower");
            });
        });
        return shown;
    }

    static constexpr int LineHeight = 400; // in hundredths of a millimetre

    // A word in the first corner of the page and one in the last.
    static bool printCorners(bool landscape)
    {
        PageLayout layout = {"corners", defaultSetup(landscape)};
        const QRect line(0, 0, layout.setup.printable().width(), LineHeight);
        layout.header = {LineHeight, {textItem(line, "first")}};
        layout.footer = {LineHeight, {textItem(line, "last", 9, Qt::AlignRight)}};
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
        write("ppd/driverless.ppd", QString(Sheets).replace("Sheets", "Office - IPP Everywhere") + AnySize);
        write("ppd/browsed.ppd",
              QString(Sheets).replace("Sheets", "Office, driverless, cups-filters 1.28.17") + AnySize);
        write("ppd/roll80.ppd", roll(204, 14, {298, 595, 842, 9286}));
        write("ppd/roll58.ppd", roll(136, 28, {595, 298, 842, 9286}));
        const QString queue = "<Printer %1>\nDeviceURI file:/dev/null\nState Stopped\nAccepting %2\n</Printer>\n";
        QString queues = queue.arg("closed", "No");
        for (const char *name : {"laser", "needles", "driverless", "browsed", "roll80", "roll58"})
            queues += queue.arg(name, "Yes");
        write("printers.conf", queues);
        qputenv("CUPS_SERVER", m_folder.filePath("socket").toUtf8());
        qputenv("XDG_CONFIG_HOME", home.toUtf8());
        startService();
    }
    void cleanupTestCase() { stopService(); }

    void theWholePageIsWithinReach_data()
    {
        QTest::addColumn<QString>("printer");
        QTest::addColumn<QString>("paper");
        QTest::addColumn<bool>("landscape");
        QTest::addColumn<QSize>("sheet");
        QTest::addColumn<int>("edge");
        QTest::addColumn<int>("letters"); // in per cent of their size
        const std::tuple<const char *, const char *, bool, QSize, int, int> cases[] = {
            {"laser", "A4", false, {595, 842}, 36, 98},
            {"laser", "A4", true, {842, 595}, 36, 97},
            {"laser", "A5", false, {420, 595}, 36, 97},
            {"laser", "24.1x14", false, {595, 842}, 36, 85}, // It can't take this paper.
            {"laser", "20x34", false, {595, 842}, 36, 85},   // Nobody has put the longer sheets in.
            {"needles", "21x9.3", false, {595, 264}, 14, 100},
            {"needles", "24.1x14", false, {683, 397}, 14, 100}, // Its driver names a limit that isn't one.
            {"driverless", "21x9.3", false, {595, 264}, 14, 100},
            {"driverless", "21x120", false, {595, 3402}, 28, 100}, // This is exactly its limit.
            {"browsed", "24.1x14", false, {595, 842}, 36, 85},
            {"driverless", "24.1x14", false, {595, 842}, 36, 85},
            {"roll80", "8x10", false, {204, 298}, 0, 100},
            {"roll80", "8x20", false, {204, 595}, 0, 100},
            {"roll80", "8x200", false, {204, 9286}, 0, 100},
            {"roll58", "5.8x8", false, {136, 595}, 0, 100}, // Its labels may have the usual length.
            {"roll58", "5.8x30", false, {136, 842}, 0, 96},
            {"roll58", "5.8x40", false, {136, 595}, 0, 49}, // The next length is three metres.
            {"roll80", "A4", false, {204, 298}, 0, 34},
            {"roll80", "8x20", true, {298, 204}, 0, 51},
        };
        for (const auto &[printer, paper, landscape, sheet, edge, letters] : cases)
            QTest::addRow("%s %s%s", printer, paper, landscape ? " across" : "")
                << printer << paper << landscape << sheet << edge << letters;
    }
    void theWholePageIsWithinReach()
    {
        QFETCH(QString, printer);
        QFETCH(QString, paper);
        QFETCH(bool, landscape);
        QFETCH(QSize, sheet);
        QFETCH(int, edge);
        QFETCH(int, letters);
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
        const bool isShrunkForLength = letters < 90 && words.height() > sheet.height() * 0.8;
        QVERIFY2(isShrunkForLength || words.width() > sheet.width() * 0.8, qPrintable(job));
        const double fromLineToLine = figure(job, "yMin=%1.*last") - figure(job, "yMin=%1.*first");
        QCOMPARE(qRound(fromLineToLine / 72 * 2540 / (defaultSetup(landscape).printable().height() - LineHeight) * 100),
                 letters);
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
        QCOMPARE(printers.of_getprinterlist(),
                 QStringList({"browsed", "closed", "driverless", "laser", "needles", "roll58", "roll80"}));
        QVERIFY(printers.of_getprinterlist().contains(printers.of_getdefaultprinter()));
    }

    void theAdvancedDialogShowsWhatItHolds()
    {
        using enum QDialogButtonBox::StandardButton;
        uo_printer().of_setdefaultprinter("laser");
        PageChoice choice;
        QStringList shown;
        setUp(choice, "cb_1", [&](QWidget &dialog) {
            shown << askForCopies(dialog, 2, Ok) << askForCopies(dialog, 3, Ok) << askForCopies(dialog, 5, Cancel);
        });
        setUp(choice, "cb_2",
              [&](QWidget &dialog) { shown << askForCopies(dialog, 7, Ok) << askForCopies(dialog, 9, Cancel); });
        QCOMPARE(shown, QStringList({"1 one all Upper", "2 both some Lower", "3 both some Lower", "3 both some Lower",
                                     "7 both some Lower"}));
        QCOMPARE(choice.options->printer.copyCount(), 3);
        QCOMPARE(choice.options->printer.duplex(), QPrinter::DuplexLongSide);

        // Another printer starts with its own defaults, because it won't get these options.
        setUp(choice, "cb_2", [&](QWidget &dialog) {
            dialog.findChild<ChoiceBox *>("ddlb_printername")->setText("needles");
            QCOMPARE(askForCopies(dialog, 2, Cancel), "1 one all Upper");
        });
    }

    // This test comes last, because it takes the printers away.
    void aStoppedServiceIsNoMissingPrinter()
    {
        PreparedAnswers answers;
        PageChoice choice;
        const PageLayout layout = {"empty"};
        const QString noPrinter = "没有找到打印机，请先在电脑上安装打印机。", noDefault = "取得默认打印机时出错！ ";
        const std::pair<std::function<void()>, QStringList> actions[] = {
            {[] { QVERIFY(!printCorners(false)); }, {noPrinter}},
            {[&] { printPageByPage(Pages(layout), {.passes = 2}, 1); }, {noPrinter}},
            {[&] { setUp(choice, "cb_1"); }, {noDefault}},
            {[] { QVERIFY(!uo_printer().of_addform("slip", 21, 9)); }, {"未找到指定的打印机！ "}},
            {[] { QCOMPARE(uo_printer().of_getprinterlist(), QStringList()); }, {}}};
        stopService();
        for (const auto &[act, withoutPrinters] : actions) {
            act();
            QCOMPARE(answers.said(), QStringList("取得打印机列表时出错！ "));
        }
        write("printers.conf", "");
        startService();
        for (const auto &[act, withoutPrinters] : actions) {
            act();
            QCOMPARE(answers.said(), withoutPrinters);
        }
    }
};

QTEST_MAIN(PrinterTest)
#include "test_printer.moc"
#include "wrongnames.h"
