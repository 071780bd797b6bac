// uses: print system
#include "books.h"
#include "books/posting.h"
#include "books/tables.h"
#include "books/vouchers.h"
#include "frames/paper/printing.h"
#include "fulldisk.h"
#include "print/f_autosize.h"
#include "print/register.h"
#include "print/w_print_preview.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/data/gaps.h"
#include "runtime/data/settings.h"
#include "system/register.h"
#include "wrongnames.h"

#include <QApplication>
#include <QCheckBox>
#include <QDir>
#include <QPaintEngine>
#include <QPainter>
#include <QProcess>
#include <QRadioButton>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

// Where each text of a page came to stand, in hundredths of a millimetre.
struct Ink {
    // The string as the painter handed it over, or several such pieces joined when they follow
    // each other on one line.
    QString text;
    // The box in device units after every painter transform. InkDevice reports 2540 dots to the
    // inch, so one unit is a hundredth of a millimetre.
    QRectF place;
};

// A paint engine that keeps text and throws every other kind of drawing away. Claiming AllFeatures
// keeps QPainter from emulating transforms itself, so a text arrives in its own coordinates and
// drawTextItem has to map it to the device.
class InkEngine : public QPaintEngine
{
public:
    InkEngine() : QPaintEngine(AllFeatures) {}
    bool begin(QPaintDevice *) override { return true; }
    bool end() override { return true; }
    Type type() const override { return User; }
    // Nothing has to be tracked here, since the font comes with each text item and the transform
    // is read from the painter at the moment of drawing.
    void updateState(const QPaintEngineState &) override {}
    void drawPixmap(const QRectF &, const QPixmap &, const QRectF &) override {}
    void drawLines(const QLineF *, int) override {}
    void drawRects(const QRectF *, int) override {}
    void drawPolygon(const QPointF *, int, PolygonDrawMode) override {}
    // The point given is the start of the baseline, so the box is estimated from the font: 0.85 of
    // its size above the baseline and 0.10 below. A 400 unit font at y 1000 covers 660 to 1040. A
    // piece is joined to the previous one only if both tops are equal and the gap between them is
    // under 3 units; otherwise it becomes an entry of its own.
    void drawTextItem(const QPointF &at, const QTextItem &item) override
    {
        // QFont gives a pixel size of -1 for fonts sized in points, so the boxes are right only
        // for pages that set their fonts in pixels.
        const double size = item.font().pixelSize();
        const QRectF place =
            painter()->combinedTransform().mapRect(QRectF(at.x(), at.y() - size * 0.85, item.width(), size * 0.95));
        // A text comes in pieces where its letters change from Chinese to Latin.
        if (!ink.isEmpty() && ink.last().place.top() == place.top() &&
            qAbs(ink.last().place.right() - place.left()) < 3)
            ink.last() = {ink.last().text + item.text(), ink.last().place.united(place)};
        else
            ink << Ink{item.text(), place};
    }
    // In the order of painting. The joining above looks at the last entry alone, so pieces of one
    // text are recognised only when they are drawn directly after each other.
    QList<Ink> ink;
};

// A sheet without pixels that lets QPainter run against InkEngine. At 2540 dots to the inch there
// are 100 units to the millimetre, and 100000 units make it a metre wide and high.
class InkDevice : public QPaintDevice
{
public:
    QPaintEngine *paintEngine() const override { return &engine; }
    int metric(PaintDeviceMetric what) const override
    {
        switch (what) {
        case PdmDpiX:
        case PdmDpiY:
        case PdmPhysicalDpiX:
        case PdmPhysicalDpiY:
            return 2540;
        case PdmWidth:
        case PdmHeight:
            return 100000;
        case PdmDevicePixelRatio:
            return 1;
        default:
            return QPaintDevice::metric(what);
        }
    }
    // Mutable because paintEngine() is const in Qt's interface and yet must return a pointer
    // through which the engine can be changed.
    mutable InkEngine engine;
};

// Paints one page, counted from 1, onto a fresh device, so the result never holds ink of an
// earlier call. The painter is ended before the list is read, while the device still exists.
static QList<Ink> inkOf(const Pages &pages, int page)
{
    InkDevice device;
    QPainter painter(&device);
    pages.paint(painter, page);
    painter.end();
    return device.engine.ink;
}

// Each text is followed by a bar, so texts "a" and "b" give "a|b|". Looking for "|b|" therefore
// proves that b was drawn as one whole text, while a plain "b" would also be found inside a longer
// one.
static QString textOf(const Pages &pages, int page)
{
    QString all;
    for (const Ink &ink : inkOf(pages, page))
        all += ink.text + '|';
    return all;
}

// Every page ends with a line break, which lets a single comparison check both the texts and where
// the pages break.
static QString textOf(const Pages &pages)
{
    QString all;
    for (int page = 1; page <= pages.count(); ++page)
        all += textOf(pages, page) + '\n';
    return all;
}

// To look at them: PAGES=folder build/bin/test_printing
static void keep(const Pages &pages, const QString &name)
{
    // Without the variable the folder is empty and nothing is written, so an ordinary run leaves
    // no files here. The name becomes part of a path and must not contain a slash.
    if (const QString folder = qEnvironmentVariable("PAGES"); !folder.isEmpty())
        writePdf(pages, pages.all(), folder + '/' + name + ".pdf");
}

// Lays out for the stored default paper, turned if the printable asks for landscape. A paper
// brought along in apply_page is not looked at; only the tests that go through the preview cover
// that.
static Pages laidOut(const Printable &printable)
{
    return Pages(printable.layOut(defaultSetup(printable.landscape)));
}

// Nothing stands outside the margins or on something else.
static void verifyTidy(const Pages &pages)
{
    // The allowed area is the sheet less its margins, widened by one unit on each side so that
    // rounding to a hundredth of a millimetre is no failure.
    const PageSetup &setup = pages.layout().setup;
    const QRectF sheet = QRectF(QPointF(), setup.size()).marginsRemoved(setup.margins).adjusted(-1, -1, 1, 1);
    for (const int page : pages.all()) {
        const QList<Ink> all = inkOf(pages, page);
        for (int i = 0; i < all.size(); ++i) {
            // A failing QVERIFY2 returns from this helper only. The calling test is marked as
            // failed but runs on, so code after verifyTidy() cannot count on tidy pages.
            QVERIFY2(sheet.contains(all[i].place),
                     qPrintable(QStringLiteral("page %1: %2").arg(page).arg(all[i].text)));
            for (int j = 0; j < i; ++j) {
                // Each pair is compared once. Boxes may share a strip thinner than 5 units in
                // either direction: two lines that overlap by 3 units over their whole width pass,
                // while an overlap of 5 by 5 fails.
                const QRectF both = all[i].place.intersected(all[j].place);
                QVERIFY2(both.width() < 5 || both.height() < 5,
                         qPrintable(QStringLiteral("page %1: %2 and %3").arg(page).arg(all[i].text, all[j].text)));
            }
        }
    }
}

// What a reader of the file finds in it.
static QString textOfPdf(const QString &file)
{
    // The dash makes pdftotext write to standard output. If the program cannot be started the wait
    // returns false, and the sentence returned instead fails the callers' searches and shows up in
    // those messages that print the text.
    QProcess reader;
    reader.start("pdftotext", {"-layout", file, "-"});
    return reader.waitForFinished(-1) ? QString::fromUtf8(reader.readAllStandardOutput()) : "pdftotext is missing";
}

// Reads the page size that pdfinfo reports, in whole points. If the program does not start or the
// pattern does not match, both captures are empty and the result is 0 by 0, which matches no
// expected size.
static QSize pointsOfPdf(const QString &file)
{
    QProcess reader;
    reader.start("pdfinfo", {file});
    reader.waitForFinished(-1);
    const auto size =
        QRegularExpression("(\\d+) x (\\d+) pts").match(QString::fromUtf8(reader.readAllStandardOutput()));
    return {size.captured(1).toInt(), size.captured(2).toInt()};
}

// Clicks the middle of the control with this object name, wherever it is nested in the window. The
// name must exist, as findChild() gives null for an unknown one.
static void press(QWidget &window, const char *name)
{
    QTest::mouseClick(window.findChild<QWidget *>(name), Qt::LeftButton);
}

// Shows a preview and waits until its pages stand.
static bool open(w_print_preview &preview, const Printable &printable)
{
    // The label st_msg is on show while the pages are being laid out, so its hiding marks the end.
    // isHidden() asks whether the label itself was hidden, not whether its window is visible. The
    // wait keeps the event loop running and gives false after a minute, which is why callers wrap
    // this in QVERIFY.
    preview.ue_setup(printable);
    preview.show();
    return QTest::qWaitFor([&] { return preview.findChild<QLabel *>("st_msg")->isHidden(); }, 60000);
}

// Four pages of one line each, which note the set-up that they were last laid out for.
static Printable fourPages(PageSetup &used, const std::optional<str_printparm> &page = {})
{
    // The set-up is written through a reference on each layout, so the caller's PageSetup must
    // outlive the printable and any preview showing it. The tests declare it before the preview
    // for that reason. The rows a to d each form their own group with newPage set, which makes
    // exactly four pages on any paper that holds a row.
    const auto layOut = [&used](const PageSetup &setup) {
        used = setup;
        PageLayout layout = {"四页", setup, columns("spmc"), {{"a"}, {"b"}, {"c"}, {"d"}}};
        layout.detail = {500, {pageNumberItem({0, 0, 5000, 500})}};
        layout.groups = {{.by = {"spmc"}, .newPage = true}};
        return layout;
    };
    return {.title = "四页", .layOut = layOut, .apply_page = page};
}

// Runs act on the options dialog of the preview. The dialog is modal, so the click does not return
// until it is closed; the timer is therefore queued first and fires inside the dialog's own event
// loop. For the same reason act may be captured by reference. It must close the dialog, or the
// test hangs.
static void setUp(w_print_preview &preview, const std::function<void(QDialog &)> &act)
{
    QTimer::singleShot(0, &preview, [&] { act(*qobject_cast<QDialog *>(QApplication::activeModalWidget())); });
    press(preview, "cb_option");
}

// Each private slot is one test and runs against the fresh books that init() opens. The folder is
// shared by all tests of a run, while the database and the stored paper are set anew for every
// test and every data row.
class PrintingTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    // The number under which store() saves. It equals the number that sale(1) makes, and
    // theChooserPrintsOnce() relies on this when it replaces a sale by a purchase.
    static inline const QString Number = QStringLiteral("20261226-0001");

    // A stored sale of so many lines, every third of them with a discount.
    QString sale(int lines)
    {
        // The number is made from the count of lines: sale(12) is stored as 20261226-0012. Two
        // sales of the same length within one test would share a number.
        const QString number = QStringLiteral("20261226-%1").arg(lines, 4, 10, QChar('0'));
        Decimal sum = 0;
        for (int i = 1; i <= lines; ++i) {
            const Decimal price = Decimal(i * 7) / 4;
            const Decimal discount = i % 3 ? Decimal(1) : Decimal(95) / 100;
            // The lines carry values that later checks look for: a cost of 77777 that must not
            // reach the client, "--" as the size on even lines, and on every fourth line a name
            // long enough to need wrapping in a narrow column.
            database().insert("ware_sales_mx", {{"cac_name", gs_cac_name},
                                                {"bh", number},
                                                {"idbh", i},
                                                {"spmc", i % 4 ? QStringLiteral("红星牌不锈钢保温杯 %1 号").arg(i)
                                                               : "加厚防滑一次性丁腈橡胶手套（食品级·无粉·100只装）"},
                                                {"spbh", QStringLiteral("A%1").arg(i, 5, 10, QChar('0'))},
                                                {"ggdw", "只"},
                                                {"ggxh", i % 2 ? "500ml" : "--"},
                                                {"spys", "蓝"},
                                                {"xssl", Decimal(i)},
                                                {"spsj", price},
                                                {"xsje", price * i},
                                                {"zk", discount},
                                                {"zkje", price * i * discount},
                                                {"xscb", Decimal(77777)},
                                                {"spdemo", i == 2 ? "送赠品" : ""}});
            // Added up unrounded. Only the stored total is rounded to two places, so rounding
            // errors of single lines do not pile up.
            sum += price * i * discount;
        }
        // The remark begins with a comma on purpose: aSalesNoteTellsWhatAClientNeeds() expects it
        // on paper without that comma.
        database().insert("ware_sales_title", {{"cac_name", gs_cac_name},
                                               {"bh", number},
                                               {"rq", "2026-12-26 10:11:12"},
                                               {"khmc", "红星商店"},
                                               {"je_sum", sum.rounded(2)},
                                               {"ready_money", Decimal(10)},
                                               {"empname", "张三"},
                                               {"ywy", "李四"},
                                               {"demo", ",累计应收款：12345.67"}});
        return number;
    }

    static void fill(Grid &list, int count)
    {
        // The rows depend on their number alone, so each run prints the same. Every fifth client
        // and every seventh article have long names, and every ninth row has a remark, which mixes
        // high and low rows on a page. A count of 0 loads an empty list.
        Records rows;
        for (int i = 1; i <= count; ++i)
            rows << Record{{"idbh", i},
                           {"bh", QStringLiteral("20261226-%1").arg(i, 4, 10, QChar('0'))},
                           {"rq", "2026-12-26 10:11:12"},
                           {"khmc", i % 5 ? "红星商店" : "上海浦东新区张江高科技园区晨光文具用品有限公司"},
                           {"spmc", i % 7 ? "不锈钢保温杯" : "加厚防滑一次性丁腈橡胶手套（食品级·无粉·100只装）"},
                           {"spbh", "A00123"},
                           {"ggxh", "500ml"},
                           {"spys", "深蓝"},
                           {"ggdw", "只"},
                           {"mdmc", "一号仓库"},
                           {"xssl", Decimal(i * 13)},
                           {"spsj", Decimal(1234) / 100},
                           {"zkje", Decimal(1234 * i)},
                           {"spdemo", i % 9 ? "" : "送货上门，货到付款"}};
        list.rows().load(rows);
    }

    // Enough columns that the list is printed in landscape on A4, as
    // aWideListGoesOnASlipByKeyboard() checks.
    static QList<Column> fourteen()
    {
        return columns("idbh bh rq khmc spmc spbh ggxh spys ggdw mdmc xssl spsj zkje spdemo");
    }

    // A document as its window saves it: 7 cups at 30, bought for 21, and a pot at 50, bought for 43,
    // with a tenth off.
    static void store(const DocumentKind &kind, const QString &types)
    {
        // One header serves all kinds, so it holds the fields of notes, vouchers and transfers
        // together. The party's name is left empty for kinds that have none.
        Record header = {{"cac_name", gs_cac_name},
                         {"bh", Number},
                         {"rq", "2026-12-26 10:11:12"},
                         {"types", types},
                         {"khmc", kind.party.isEmpty() ? "" : "红星商店"},
                         {"empname", "张三"},
                         {"ywy", "李四"},
                         {"itemmc", "现金"},
                         {"bank", "现金"},
                         {"demo", "送货上门"},
                         {"ready_money", Decimal(100)},
                         {"account_rec", Decimal(120)},
                         {"account_out", "现金"},
                         {"account_in", "工行"},
                         {"money_je", Decimal(100)}};
        // There are three ways to save: income and outlay go through the voucher code, kinds
        // without lines consist of the header alone, and the rest are saved with their two lines.
        if (kind.header == "income_outlay")
            return saveVoucher(header, Saving::New);
        // The leading colons are needed because this member function hides the free function of
        // the same name.
        if (kind.lines.isEmpty())
            return ::store(kind.header, header);
        Records lines;
        // The tuple holds name, count, price, cost and percent off. At sales prices it gives 7 x
        // 30 + 50 x 0.9 = 255.00, at cost 7 x 21 + 43 x 0.9 = 185.70. These are the totals that
        // the expected texts contain.
        for (const auto &[name, count, price, cost, off] :
             {std::tuple("保温杯", 7, 30, 21, 0), {"汤锅", 1, 50, 43, 10}}) {
            // The quantity goes into whichever field the kind names for it. spjj2 is one above
            // spjj1, so that a change of prices has an old and a new value to print: 21 and 22 for
            // the cups.
            lines << Record{{"spmc", name},
                            {"spbh", "K00012"},
                            {"sptm", "6901234567892"},
                            {"splb", "厨房用品"},
                            {"ggxh", "500ml"},
                            {"spys", "--"},
                            {"ggdw", "只"},
                            {"mdmc", "总仓"},
                            {"mdmc1", "总仓"},
                            {"mdmc2", "门市"},
                            {"flag", "减少库存"},
                            {kind.goods.quantity, Decimal(count)},
                            {"spsj", Decimal(price)},
                            {"spjj", Decimal(cost)},
                            {"xscb", Decimal(cost)},
                            {"spjj1", Decimal(cost)},
                            {"spjj2", Decimal(cost + 1)},
                            {"zk", Decimal(100 - off) / 100}};
        }
        saveDocument(kind, header, lines, Saving::New);
    }

private slots:
    // Qt Test calls this before every test and again for each data row. The paper and the own
    // forms live in the settings and not in the books, so they must be reset separately or one
    // test's choice would change the next one's pages.
    void init()
    {
        openFreshSet("杭州红星日用百货批发有限公司");
        setSetting("print/paper", "A4");
        setSetting("print/forms", "");
    }
    void cleanup() { database().close(); }

    // Sixteen rows, from four papers and four lengths. A negative length chooses a list, so -500
    // means a list of 500 rows, and the sign also keeps the row names and kept files apart.
    void nothingIsCutAndNothingOverlaps_data()
    {
        QTest::addColumn<QString>("paper");
        QTest::addColumn<int>("lines");
        for (const QString paper : {"A4", "A5", "21x9.3", "7.6x200"}) {
            for (const int lines : {1, 12, 60, -500}) // below 0, rows of a list
                QTest::newRow(qPrintable(paper + ", " + QString::number(lines))) << paper << lines;
        }
    }
    void nothingIsCutAndNothingOverlaps()
    {
        QFETCH(QString, paper);
        QFETCH(int, lines);
        setSetting("print/paper", paper);
        // With "N" the client's phone and address are printed, as theClientsDetailsNeedTheRight()
        // shows. That fills the head of the note and makes the test harder to pass. The client's
        // name must equal the one that sale() stores.
        gstr_right[rt_print_note] = "N";
        database().insert("clientml", {{"cac_name", gs_cac_name},
                                       {"khmc", "红星商店"},
                                       {"tel", "0571-88881234"},
                                       {"address", "杭州市西湖区文三路 123 号"}});
        Grid list(fourteen());
        fill(list, qMax(0, -lines));
        // Only the chosen branch is evaluated, so a sale is stored just for positive lengths. For
        // those the list above stays empty, as qMax turns the negated length into 0.
        const Printable printable = lines > 0
                                        ? *documentPages("销售", sale(lines))
                                        : listPages(list, "销售明细表", "期间：2026-12-01 至 2026-12-31　客户：全部");
        const Pages pages = laidOut(printable);
        keep(pages, paper + '_' + QString::number(lines));
        verifyTidy(pages);
        for (const int page : pages.all()) {
            const QString text = textOf(pages, page);
            // The total belongs on the last page and nowhere else. The page number is required
            // only when there is more than one page, and the bars are removed before the search
            // because the number may have been drawn in several texts.
            QCOMPARE(text.contains("合计"), page == pages.count());
            QVERIFY(pages.count() == 1 || QString(text).remove('|').contains(pageOfPages(page, pages.count())));
        }
    }

    void aTotalNeverBreaks()
    {
        const QString number = sale(2);
        for (const QString paper : {"5.8x20", "7.6x20", "10x15", "11x20", "A5"}) {
            for (const QString total : {"5.00", "3,503.42", "123,456.78", "-9,999,999,999.99"}) {
                setSetting("print/paper", paper);
                // The total is overwritten without touching the lines, so its width can be tried
                // apart from them. There is no where clause, as the fresh books hold only this one
                // sale.
                database().run("update ware_sales_title set je_sum=?", {Decimal::parse(QString(total).remove(','))});
                const Pages pages = laidOut(*documentPages("销售", number));
                keep(pages, paper + '_' + total);
                // The bars on both sides prove that the sign and the whole amount were drawn as
                // one text. An amount wrapped on the 5.8 cm paper would show a bar within its
                // digits.
                QVERIFY2(textOf(pages).contains("|¥" + total + '|'), qPrintable(paper + ": " + textOf(pages)));
                verifyTidy(pages);
            }
        }
    }

    void aTurnedRollIsCutIntoPages()
    {
        Grid list(fourteen());
        fill(list, 30);
        // Paper, whether it is turned, and the page size expected. A turned roll of two metres is
        // cut into pages 297 mm wide, but upright it stays one page of 200000 units. The 20 cm
        // slip and the 42 cm sheet keep their full length when turned.
        const std::tuple<const char *, bool, QSize> cases[] = {{"7.6x200", true, {29700, 7600}},
                                                               {"7.6x200", false, {7600, 200000}},
                                                               {"7.6x20", true, {20000, 7600}},
                                                               {"29.7x42", true, {42000, 29700}}}; // This is no roll.
        for (const auto &[paper, turned, size] : cases) {
            setSetting("print/paper", paper);
            const Pages pages(listPages(list, "表").layOut(defaultSetup(turned)));
            QCOMPARE(pages.layout().setup.size(), size);
            QVERIFY(writePdf(pages, {1}, m_folder.filePath("roll.pdf")));
            // Converts hundredths of a millimetre to points, with QSize rounding to whole numbers:
            // 29700 x 72 / 2540 gives 842 and 7600 gives 215.
            QCOMPARE(pointsOfPdf(m_folder.filePath("roll.pdf")), size * 72 / 2540);
        }
    }

    void aLetterForARemarkIsNotCut()
    {
        setSetting("print/paper", "21x9.3");
        // The remark has 1200 characters and one closing mark, far more than a slip 9.3 cm high
        // can hold. sale(3) runs while the arguments are built, so the line exists before the
        // update reaches it.
        database().run("update ware_sales_mx set spdemo=? where bh=? and idbh=2",
                       {QString("很长的备注，").repeated(200) + "完", sale(3)});
        const Pages pages = laidOut(*documentPages("销售", "20261226-0003"));
        QList<Ink> all;
        for (int page = 1; page <= pages.count(); ++page)
            all += inkOf(pages, page);
        // Finding the closing mark proves that the text was carried on to its end. Its lower edge
        // must also lie above 9300, the bottom of the paper, on the page where it stands.
        const auto last = std::find_if(all.begin(), all.end(), [](const Ink &ink) { return ink.text.endsWith("完"); });
        QVERIFY(last != all.end() && last->place.bottom() < 9300);
    }

    void aSalesNoteTellsWhatAClientNeeds()
    {
        sale(12);
        const QString note = textOf(laidOut(*documentPages("销售", "20261226-0012")));
        for (const char *text : {"杭州红星日用百货批发有限公司", "销售单", "客户：红星商店", "2026-12-26",
                                 "20261226-0012", "0.95", "¥1,113.88", "壹仟壹佰壹拾叁元捌角捌分", "折扣优惠：23.62",
                                 "实收金额：10.00", "备注：累计应收款：12345.67", "经办人：张三"})
            QVERIFY2(note.contains(text), text);
        // Amounts are printed with commas between the thousands, so these are taken out first.
        // Otherwise 77,777 would slip past the search.
        QVERIFY(!QString(note).remove(',').contains("77777")); // what it cost the shop
        QVERIFY(!note.contains("--"));
    }

    void theClientsDetailsNeedTheRight()
    {
        const QString number = sale(1);
        database().insert("clientml",
                          {{"cac_name", gs_cac_name}, {"khmc", "红星商店"}, {"tel", "0571-1"}, {"address", "文三路"}});
        // Only "N" puts the phone and address on the note. An empty right counts like "Y" and
        // leaves them out.
        for (const char *right : {"N", "Y", ""}) {
            gstr_right[rt_print_note] = right;
            QCOMPARE(textOf(laidOut(*documentPages("销售", number))).contains("0571-1  文三路"), QString(right) == "N");
        }
    }

    void textCanBeSelected()
    {
        // Four lines bring in the long article name and a total of 51.71, whose amount in words
        // begins as sought below. Reading the file with pdftotext shows that the writing is kept
        // as text and not as a picture.
        const Pages pages = laidOut(*documentPages("销售", sale(4)));
        QVERIFY(writePdf(pages, pages.all(), m_folder.filePath("note.pdf")));
        const QString text = textOfPdf(m_folder.filePath("note.pdf"));
        for (const char *part : {"杭州红星日用百货批发有限公司", "客户：红星商店", "日期：2026-12-26",
                                 "丁腈橡胶手套（食品级", "合计金额（大写）：伍拾壹元"})
            QVERIFY2(text.contains(part), qPrintable(text));
    }

    void everyKindSaysWhatItsWindowSays_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("said");
        QTest::addColumn<QString>("costs"); // what those must not read who may not see costs
        // Kind, texts that must appear, and texts that appear only for those who may see costs.
        // Each space separates two independent searches, so a sought text cannot contain one. For
        // the change of prices, 193.60 is 7 x 22 + 44 x 0.9. The purchase order shows 190.00, the
        // costs without the discount.
        const std::tuple<QString, QString, QString> cases[] = {
            {"销售", "销售单 客户：红星商店 |7|30.00|210.00|1|210.00| ¥255.00 折扣优惠：5.00 实收金额：100.00", ""},
            {"销售退货", "销售退货单 |-7|30.00|-210.00| 负贰佰伍拾伍元整 实付金额：-100.00 帐户：现金", ""},
            {"进货", "采购进货单 供货商：红星商店 |总仓|7| ¥185.70 实付金额：100.00 备注：送货上门",
             "|21.00| |147.00| |38.70|"},
            {"库存退货", "进货退货单 |总仓|-7| ¥-185.70 实收金额：-100.00", "|21.00| |-147.00|"},
            {"库存调拨", "仓库调拨单 |总仓|门市|7|", "|21.00| |147.00| 185.70"},
            {"库存损益", "库存损益调整单 |减少库存|-7|", "|21.00| |-147.00| 185.70"},
            {"库存调价", "库存调价单 供货商：红星商店", "|21.00|22.00|147.00|154.00| 调价后金额（大写） 193.60"},
            {"领料出库", "领料出库单 |只|总仓|7|", "|21.00| 185.70"},
            {"成品入库", "成品入库单 |只|总仓|7|", "|21.00| 185.70"},
            {"报价单", "报价单 客户：红星商店 |7|30.00|210.00| ¥260.00", ""},
            {"采购订单", "采购订货单 供货商：红星商店", "|21.00| 190.00"},
            {"借入款项",
             "收款单 单位名称：红星商店 |借入款项|现金|120.00|100.00| 实收金额（大写）：壹佰元整 制单人：李四", ""},
            {"营业费用", "付款单 |应付金额|实付金额|营业费用| 实付金额（大写）：壹佰元整", ""},
            {"存款取款", "帐户转存单 |现金|工行|100.00| 转存金额（大写）：壹佰元整", ""}};
        for (const auto &[types, said, costs] : cases)
            QTest::newRow(qPrintable(types)) << types << said << costs;
        // A kind added to documentKinds() without a case here makes the numbers differ and fails
        // the test.
        QCOMPARE(qsizetype(std::size(cases)) + 1, documentKinds().size()); // and the repair
    }
    void everyKindSaysWhatItsWindowSays()
    {
        QFETCH(QString, types);
        QFETCH(QString, said);
        QFETCH(QString, costs);
        gstr_user.empname = "张三";
        store(documentKind(types), types);
        // The same document is printed twice, first with costs allowed and then hidden. The
        // general texts must be there both times, and the cost texts only the first time.
        for (const bool hidden : {false, true}) {
            gstr_right[rt_hide_cost] = hidden ? "Y" : "N";
            const QString text = textOf(laidOut(*documentPages(types, Number)));
            for (const QString &part : (said + " 日期：2026-12-26 经办人：张三 单据编号：" + Number).split(' '))
                QVERIFY2(text.contains(part), qPrintable(part + " in " + text));
            // Empty parts must be skipped: splitting an empty string gives one empty part, which
            // every text contains, and that would fail all kinds without costs once they are
            // hidden.
            for (const QString &part : costs.split(' ', Qt::SkipEmptyParts))
                QVERIFY2(text.contains(part) != hidden, qPrintable(part + " in " + text));
        }
        // The loop above ends with costs hidden. Full rights bring the cost columns back, so the
        // narrow papers are tried with everything that has to fit.
        gstr_right = fullRights();
        for (const QString paper : {"A4", "21x9.3", "7.6x20"}) {
            setSetting("print/paper", paper);
            const Pages pages = laidOut(*documentPages(types, Number));
            keep(pages, paper + '_' + types);
            verifyTidy(pages);
            // A transfer must name both stores next to each other in every width, as the goods'
            // way from one to the other cannot be read without them.
            QVERIFY(types != "库存调拨" || textOf(pages).contains("|总仓|门市|"));
        }
        // Documents are looked up under the current gs_cac_name, so the number that was just
        // printed finds nothing under another one.
        gs_cac_name = "another";
        QVERIFY(!documentPages(types, Number));
    }

    void aRepairNamesItsWork()
    {
        const QString number = "20261226-0007";
        database().insert("repair_title",
                          {{"cac_name", gs_cac_name}, {"djbh", number}, {"khmc", "红星商店"}, {"je_sum", Decimal(80)}});
        database().insert("repair_mx", {{"cac_name", gs_cac_name},
                                        {"djbh", number},
                                        {"idbh", 1},
                                        {"spmc", "电池"},
                                        {"sl", Decimal(1)},
                                        {"spsj", Decimal(30)},
                                        {"je", Decimal(30)},
                                        {"zk", Decimal(1)},
                                        {"zkje", Decimal(30)}});
        database().insert(
            "repair_man",
            {{"cac_name", gs_cac_name}, {"djbh", number}, {"idbh", 1}, {"spmc", "更换电池"}, {"je", Decimal(50)}});
        const QString text = textOf(laidOut(*documentPages("维修", number)));
        // Parts and work come from two tables but share one numbering: the battery is 1 and its
        // fitting 2, and 30 and 50 make the 80.00 of the total. Without parts the work starts at
        // 1, which the last check covers.
        QVERIFY2(text.contains("|1|电池|1|30.00|30.00|2|更换电池|50.00|合计|1|80.00|"), qPrintable(text));
        database().run("delete from repair_mx");
        QVERIFY(textOf(laidOut(*documentPages("维修", number))).contains("|1|更换电池|50.00|"));
    }

    void theLogoStandsBesideTheCompany()
    {
        QImage photograph(3000, 2000, QImage::Format_RGB32);
        photograph.fill(Qt::darkRed);
        QVERIFY(photograph.save(m_folder.filePath("logo.jpg")));
        const QString number = sale(2);
        // The second file does not exist. A missing logo must leave its place white and must not
        // keep the note from being printed.
        for (const QString file : {"logo.jpg", "lost.jpg"}) {
            database().run("update cac_set set logopath=?", {m_folder.filePath(file)});
            const Pages pages = laidOut(*documentPages("销售", number));
            keep(pages, file);
            // One pixel stands for one millimetre of an A4 sheet, and the scale of 0.01 brings the
            // page's units down to that. Pixel (20, 18) is therefore 20 mm from the left edge and
            // 18 mm from the top, where the logo is expected.
            QImage sheet(210, 297, QImage::Format_RGB32);
            sheet.fill(Qt::white);
            QPainter painter(&sheet);
            painter.scale(0.01, 0.01);
            pages.paint(painter, 1);
            QCOMPARE(sheet.pixelColor(20, 18) != Qt::white, file == "logo.jpg");
        }
    }

    void aListPrintsAsItShows()
    {
        Grid list(columns("bh khmc xssl spsj"));
        list.rows().load({{{"bh", "c"}, {"khmc", "红"}, {"xssl", Decimal(1)}, {"spsj", Decimal(5)}},
                          {{"bh", "a"}, {"khmc", "红"}, {"xssl", Decimal(2)}, {"spsj", Decimal(6)}},
                          {{"bh", "b"}, {"khmc", "蓝"}, {"xssl", Decimal(9)}, {"spsj", Decimal(7)}}});
        // The price column is hidden, the filter leaves rows c and a, and the sort turns them
        // round. The total must follow what is shown: 2 + 1 = 3, without the 9 of the filtered
        // row.
        list.setColumnsHidden({"spsj"});
        list.rows().setFilter({{"khmc", Condition::Equals, "红"}});
        list.rows().sortBy({"bh"});
        // The printable has to take its own copy of rows, order and columns at this moment,
        // because it is laid out only after the list has been emptied.
        const Printable printable = listPages(list, "表");
        list.rows().clear(); // what is on paper stays as it was
        QCOMPARE(textOf(laidOut(printable)), "表|单据编号|单位名称|数量|a|红|2|c|红|1|合计|3|\n");
    }

    // The sums of these groups are wider than any row and than the total.
    void theSumOfAGroupNeverBreaks()
    {
        setSetting("print/paper", "A5");
        Grid list(columns("khmc spmc xssl"));
        // Each group adds up to 120000 or -120000, while no row is wider than -60000 and the total
        // is 0. A column measured by its rows and the total alone would be too narrow for
        // "-120000".
        for (const int sign : {1, 1, -1, -1})
            list.rows().add(
                {{"khmc", sign > 0 ? "甲" : "乙"}, {"spmc", QString(60, u'杯')}, {"xssl", Decimal(sign * 60000)}});
        // Laid out upright on A5 whatever the printable itself asks for, to make the columns
        // compete for room with the names of 60 characters.
        const Pages pages(listPages(list, "表", {}, "khmc").layOut(defaultSetup()));
        QVERIFY2(textOf(pages).contains("|乙 小计|-120000|合计|0|"), qPrintable(textOf(pages)));
        verifyTidy(pages);
    }

    void aHeadingBreaksOnlyBetweenItsItems()
    {
        Grid list(columns("spmc"));
        QStringList items;
        // Twelve items are too long for one line. The whole heading must not be found as one text,
        // which proves that it was broken, while each item must still be found unbroken.
        for (int i = 1; i <= 12; ++i)
            items << QStringLiteral("第%1个月的销售金额 1,234.50").arg(i);
        const QString printed = textOf(laidOut(listPages(list, "汇总", items.join(Gap))));
        QVERIFY(!printed.contains(items.join(Gap)));
        for (const QString &item : std::as_const(items))
            QVERIFY2(printed.contains(item), qPrintable(printed));
    }

    void groupsKeepTogetherAndAddUp()
    {
        PageLayout layout;
        // A sheet 100 mm square without margins. With every band 1000 units high, the height of
        // the paper in thousands is the number of bands that fit.
        layout.setup = {{10000, 10000}, false, {0, 0, 0, 0}};
        layout.columns = columns("khmc splb xssl");
        for (const char *row : {"甲 x 1", "甲 x 2", "甲 y 3", "乙 y 4", "乙 y 5"}) {
            const QStringList parts = QString(row).split(' ');
            layout.rows << QVariantList{parts[0], parts[1], QVariant(Decimal(parts[2].toInt()))};
        }
        // Makes a band with one computed text: the value of the named column, or the sum of xssl
        // if no column is named. The inner function copies prefix and column, since it is called
        // during painting, long after this call has returned.
        const auto band = [](const QString &prefix, const QString &column) {
            return PageBand{1000,
                            {PageItem{.type = PageItem::Computed,
                                      .place = QRect(0, 0, 9000, 1000),
                                      .value = [=](const PageRow &row) {
                                          return QVariant(prefix + (column.isEmpty() ? row.sum("xssl").text()
                                                                                     : row.value(column).toString()));
                                      }}}};
        };
        // The outer group prints its name above and its sum below, the inner one only its name.
        // All the bands together are thirteen: two outer and three inner names, five rows, two
        // sums and the total.
        layout.groups = {{{"khmc"}, band("", "khmc"), band("=", "")}, {{"splb"}, band("", "splb"), {}}};
        layout.detail = {1000, {PageItem{.type = PageItem::Column, .name = "xssl", .place = QRect(0, 0, 9000, 1000)}}};
        layout.summary = band("==", "");
        // Ten bands to a page: the last group begins on the first page with its row or not at all.
        QCOMPARE(textOf(Pages(layout)), "甲|x|1|2|y|3|=6|乙|y|4|\n5|=9|==15|\n");
        // Nine bands fit. Group 甲 takes seven, and the two names of 乙 would fill the page without
        // a row beneath them, so the whole group moves on.
        layout.setup.paper.setHeight(9000);
        QCOMPARE(textOf(Pages(layout)), "甲|x|1|2|y|3|=6|\n乙|y|4|5|=9|==15|\n");
        // Twelve bands fit, which would leave the total alone on the second page. The last row
        // therefore moves over together with both sums.
        layout.setup.paper.setHeight(12000);
        QCOMPARE(textOf(Pages(layout)), "甲|x|1|2|y|3|=6|乙|y|4|\n5|=9|==15|\n"); // no sum without a row
        // All thirteen bands would fit on this height, so the break comes from newPage alone. The
        // first group must not cause one, or an empty page would come first.
        layout.groups[0].newPage = true;
        layout.setup.paper.setHeight(20000);
        QCOMPARE(textOf(Pages(layout)), "甲|x|1|2|y|3|=6|\n乙|y|4|5|=9|==15|\n");
    }

    void pageLists_data()
    {
        QTest::addColumn<QString>("list");
        QTest::addColumn<QList<int>>("pages");
        // A list is sorted and freed of duplicates, and ranges are cut at the last of the ten
        // pages. One faulty part, such as 5-3, 0-2 or x-4, gives no pages at all. Blanks and the
        // full-width comma and dash are accepted.
        const std::pair<const char *, QList<int>> cases[] = {
            {"2-5,8", {2, 3, 4, 5, 8}}, {"7,3,3", {3, 7}}, {"5-3", {}}, {"0-2", {}}, {"x-4", {}}, {"12", {}},
            {" 3 ，9－20", {3, 9, 10}}, {"abc", {}},       {",", {}}};
        for (const auto &[list, pages] : cases)
            QTest::newRow(list) << list << pages;
    }
    void pageLists()
    {
        QFETCH(QString, list);
        // The outer parentheses keep the commas inside the braces from being taken as separate
        // arguments of the macro.
        QTEST((PageChoice{PageChoice::Listed, list}.among({1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 1)), "pages");
    }

    void ownPaperHasItsBounds()
    {
        PreparedAnswers said;
        const uo_printer printer;
        // Sizes in hundredths of a centimetre. The width may go from 1.27 to 41.91 and the height
        // from 1.27 to 231.19, both ends included. If both are wrong, as with 126 by 1, the width
        // is named. The last case is accepted, so its 21 by 9.3 is the paper checked after the
        // loop.
        const std::tuple<int, int, const char *> cases[] = {
            {127, 127, ""},      {4191, 23119, ""},     {126, 1, "宽度"}, {4192, 2000, "宽度"},
            {2100, 126, "高度"}, {2100, 23120, "高度"}, {2100, 930, ""}};
        for (const auto &[width, height, fault] : cases) {
            QCOMPARE(printer.of_setdefaultform("", Decimal(width) / 100, Decimal(height) / 100), !*fault);
            // For accepted sizes the fault is an empty string, which every text contains, so this
            // line tests the refused sizes only.
            QVERIFY(said.said().join("").contains(fault));
        }
        QCOMPARE(defaultSetup().paper, QSize(21000, 9300));
        printer.of_setdefaultform("", Decimal(127) / 100, Decimal(127) / 100);
        QVERIFY(laidOut(*documentPages("销售", sale(2))).count() > 0); // of no use, but no harm either
        // A5 is stored upright as 14800 by 21000. Turning affects size(), which swaps the two.
        printer.of_setdefaultform("A5");
        QCOMPARE(defaultSetup(true).size(), QSize(21000, 14800));
    }

    void aLayoutKnowsItsColumns()
    {
        PageSetup used;
        const PageLayout layout = fourPages(used).layOut({});
        // Each copy gets a single wrong name, one in its grouping and one in an item, so that each
        // error can come only from the place meant. Both must be reported when Pages is built and
        // not later while painting.
        PageLayout grouped = layout, shown = layout;
        grouped.groups[0].by = {"spmx"};
        shown.detail.items << PageItem{.type = PageItem::Column, .name = "spmx"};
        const PageRow row = {&layout};
        const std::function<void()> cases[] = {[&] { row.value("spmx"); }, [&] { row.sum("spmx"); },
                                               [&] { Pages{grouped}; }, [&] { Pages{shown}; }};
        for (const auto &work : cases)
            QCOMPARE(wrongNameIn(work), "There is no column \"spmx\".");
    }

    void aFormIsStoredUnderItsName()
    {
        PreparedAnswers answers;
        const PrintedFiles printed(m_folder.path());
        const uo_printer printer;
        // A comma, quotes, something that looks like a size, and a Chinese letter: the name has to
        // come back from the settings unchanged.
        const QString name = "Box 10x15, \"大\"";
        QVERIFY(!printer.of_setdefaultform(name));
        // said() hands over the messages gathered since it was last read, so each comparison
        // covers only what happened in between.
        QCOMPARE(answers.said(), QStringList("配置打印机时出错，请手工将『" + name + "』设为打印机上的默认纸张！ "));
        QCOMPARE(printer.of_getdefaultform(), "A4");

        QVERIFY(printer.of_addform(name, 10, 15) && printer.of_addform("other", 5, 5));
        // Adding a form under a known name replaces its size and does not make a second entry.
        // That keeps the number of papers at five and gives 12 by 18 cm below.
        QVERIFY(printer.of_addform(name, 12, 18) && printer.of_setdefaultform(name));
        QCOMPARE(papers().size(), 5);
        QCOMPARE(printer.of_getdefaultform(), name);
        PageSetup used;
        w_print_preview preview;
        QVERIFY(open(preview, fourPages(used)));
        QCOMPARE(used.paper, QSize(12000, 18000));
        setUp(preview, [&](QDialog &dialog) {
            auto *paper = dialog.findChild<ChoiceBox *>("paper");
            // Read before the change but compared after the click. A failing QCOMPARE leaves the
            // function at once and would otherwise leave the modal dialog open.
            const QString shown = paper->text();
            paper->setText("other");
            press(dialog, "cb_1");
            QCOMPARE(shown, name);
        });
        QCOMPARE(used.paper, QSize(5000, 5000));
    }

    void aRefusedFormChangesNothing()
    {
        PreparedAnswers answers;
        const PrintedFiles printed(m_folder.path());
        const uo_printer printer;
        QVERIFY(printer.of_addform("slip", 21, 9) && printer.of_setdefaultform("slip"));
        // A width of 1.26 cm lies just below the limit. The refused call must leave the stored
        // slip at 21 by 9, as the check of the default paper further down confirms.
        QVERIFY(!printer.of_addform("slip", Decimal(126) / 100, 1));
        QCOMPARE(answers.said(), QStringList("自定义纸张的宽度尺寸不对，应在『1.27cm-41.91cm』之间！ "));
        {
            // An empty folder plays the part of a machine without a printer. The block ends this
            // state before the following checks.
            const PrintedFiles none("");
            QVERIFY(!printer.of_addform("slip", 10, 10));
            QCOMPARE(answers.said(), QStringList("未找到指定的打印机！ "));
        }
        QCOMPARE(defaultSetup().paper, QSize(21000, 9000));

        // Nobody can write the settings while a folder stands in their place.
        QVERIFY(QFile::remove(settingsFile()) && QDir().mkdir(settingsFile()));
        // Removes the folder even if a check below fails and returns early. Otherwise the settings
        // of all later tests could not be written either.
        const auto restore = qScopeGuard([] { QDir().rmdir(settingsFile()); });
        QVERIFY(!printer.of_addform("roll", 8, 200));
        QCOMPARE(answers.said(), QStringList("增加用户自定义纸张时出错！ "));
        QVERIFY(!printer.of_setdefaultform("roll"));
    }

    void aChoiceThatCannotBeStoredIsToldOnceAndHolds()
    {
        PreparedAnswers answers;
        const PrintedFiles printed(m_folder.path());
        PageSetup used;
        w_print_preview preview;
        QVERIFY(open(preview, fourPages(used)));
        // Reads the raw bytes of the file, so that even a partial write would be noticed.
        const auto stored = [] {
            QFile file(settingsFile());
            return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
        };
        const QByteArray before = stored();
        setUp(preview, [](QDialog &dialog) {
            dialog.findChild<ChoiceBox *>("paper")->setText("A5");
            // The disk is full only from here to the end of this function, which covers the moment
            // when the dialog stores its choice.
            const FullDisk full(0);
            press(dialog, "cb_1");
        });
        QCOMPARE(stored(), before);
        // One message that names the file is enough. The chosen A5 still holds for this preview
        // and its printing, and the empty list at the end shows that neither the print nor the
        // second confirmation complained again.
        const QStringList said = answers.said();
        QVERIFY(said.size() == 1 && said.first().contains(settingsFile()));
        QCOMPARE(used.paper, QSize(14800, 21000));
        press(preview, "cb_print");
        QCOMPARE(printed.files().size(), 1);

        // Once there is room, confirming the same choice stores it.
        setUp(preview, [](QDialog &dialog) { press(dialog, "cb_1"); });
        QVERIFY(stored().contains("paper=A5"));
        QCOMPARE(answers.said(), QStringList());
    }

    void aJobBringsItsPaper()
    {
        PreparedAnswers answers;
        const PrintedFiles printed(m_folder.path());
        const struct {
            str_printparm page;
            QSize paper;
            const char *form;
            int messages = 0;
        } cases[] = {{{.paper_size = 11}, {14800, 21000}, "B5"},
                     {{.paper_size = 8}, {29700, 42000}, "B5"},
                     {{.paper_size = 0}, {17600, 25000}, "B5"},
                     {{.paper_size = 9999}, {17600, 25000}, "B5"},
                     {{true, 11, 20, 10}, {20000, 10000}, "LAG_FORM"},
                     {{true, 11, Decimal(126) / 100, 10}, {17600, 25000}, "B5", 1}};
        for (const auto &[page, paper, form, messages] : cases) {
            // Set again for each case, because a job with its own size changes the default.
            uo_printer().of_setdefaultform("B5");
            PageSetup used;
            w_print_preview preview;
            QVERIFY(open(preview, fourPages(used, page)));
            QCOMPARE(used.paper, paper);
            // Confirming the dialog without a change must neither swap the job's paper for the
            // default nor store it as such.
            setUp(preview, [](QDialog &dialog) { press(dialog, "cb_1"); });
            QCOMPARE(used.paper, paper);
            QCOMPARE(uo_printer().of_getdefaultform(), form);
            QCOMPARE(answers.said().size(), messages);
        }
    }

    void aJobKeepsItsMargins()
    {
        const PrintedFiles printed(m_folder.path());
        PageSetup used;
        w_print_preview preview;
        QVERIFY(open(preview, fourPages(used, str_printparm{true, 0, 21, Decimal(93) / 10, 1, 1, 1, 1})));
        // A margin of 1 cm on each side takes 2000 units off both directions: 21000 becomes 19000
        // and 9300 becomes 7300.
        QCOMPARE(used.printable(), QSize(19000, 7300));
        QCOMPARE(uo_printer().of_getdefaultform(), "LAG_FORM");
        press(preview, "cb_print");
        QCOMPARE(pointsOfPdf(printed.files().value(0)), QSize(595, 264)); // That is 21 by 9.3 centimetres.

        QVERIFY(open(preview, fourPages(used, str_printparm{false, 9, {}, {}, 1, 2, 3, 8})));
        // The job asks for margins of 1, 2, 3 and 8 cm. On A5 they hold. On the form 9300 units
        // high, top and bottom alone would need 10000, so the usual margins take their place.
        const std::pair<const char *, QMargins> cases[] = {{"A5", {1000, 2000, 3000, 8000}},
                                                           {"LAG_FORM", {600, 500, 600, 500}}}; // It is too low.
        for (const auto &[form, margins] : cases) {
            setUp(preview, [form = form](QDialog &dialog) {
                dialog.findChild<ChoiceBox *>("paper")->setText(form);
                press(dialog, "cb_1");
            });
            QCOMPARE(used.paper, defaultSetup().paper);
            QCOMPARE(used.margins, margins);
        }
    }

    void thePreviewWaitsForItsPages()
    {
        w_print_preview preview;
        // Names every control that a user could use at this moment, sorted so that the order of
        // creation does not matter.
        const auto state = [&] {
            QStringList ready;
            for (const QWidget *control : preview.findChildren<QWidget *>(QRegularExpression("^(cb|sle|st)_"))) {
                if (control->isVisible() && control->isEnabled())
                    ready << control->objectName();
            }
            ready.sort();
            return ready.join(' ');
        };
        QString meanwhile;
        // The layout function is called while the preview is still at work, which makes it the
        // place to look at the window in that state. The End key sent here must do nothing harmful
        // though no pages exist yet. The empty layout returned also shows that the controls come
        // back without any rows.
        QVERIFY(open(preview, {"表", [&](const PageSetup &) {
                                   QTest::keyClick(&preview, Qt::Key_End);
                                   meanwhile = state();
                                   return PageLayout();
                               }}));
        QCOMPARE(meanwhile, "st_msg");
        QCOMPARE(state(), "cb_close cb_next cb_option cb_print cb_prior cb_rule sle_scale st_page");
        QCOMPARE(preview.focusWidget()->objectName(), "cb_print");
    }

    void aBrokenLayoutClosesThePreview()
    {
        PreparedAnswers answers;
        const PrintedFiles printed(m_folder.path());
        const Printable broken = {"表", [](const PageSetup &) -> PageLayout { throw std::runtime_error("why"); }, false,
                                  str_printparm{true, 0, 20, 10}};
        // choose() returns only when the window has closed, so getting past this line already
        // shows that the failed layout did not leave it open. The default stays A4 although the
        // job brought a size of its own.
        choose("w_print_preview", {{"pages", QVariant::fromValue(broken)}});
        QCOMPARE(answers.said(), QStringList("建立数据窗口时出错，详细信息如下：\n\nwhy"));
        QCOMPARE(uo_printer().of_getdefaultform(), "A4");
    }

    void pageByPageObeysParityAndPasses()
    {
        using enum Answer;
        // Page 3 of four is the current one. Yes prints the page asked for, No passes over it, and
        // Cancel ends the whole job including later passes. In the first case 2 and 4 are asked
        // twice and printed once each. A current page is announced without a choice, and one of
        // the wrong parity gives nothing.
        const struct {
            PageChoice choice;
            QList<Answer> answers;
            const char *asked;
            int jobs;
        } cases[] = {{{.parity = PageChoice::Even, .passes = 2}, {Yes, No, No, Yes}, "2424", 2},
                     {{.parity = PageChoice::Even, .passes = 2}, {Yes, Cancel}, "24", 1},
                     {{.scope = PageChoice::Listed, .list = "2-9", .parity = PageChoice::Odd}, {Yes}, "3", 1},
                     {{.scope = PageChoice::Current, .passes = 2}, {}, "33", 2},
                     {{.scope = PageChoice::Current, .parity = PageChoice::Even}, {}, "", 0},
                     {{.passes = 0}, {}, "", 0}};
        PageSetup used;
        const Pages pages = laidOut(fourPages(used));
        for (const auto &[choice, given, asked, jobs] : cases) {
            PreparedAnswers answers(given);
            const PrintedFiles printed(m_folder.path());
            printPageByPage(pages, choice, 3);
            // Only the digits of the messages are kept, so "2424" is the order in which the pages
            // were asked for.
            QCOMPARE(answers.said().join("").remove(QRegularExpression("[^0-9]")), asked);
            QCOMPARE(printed.files().size(), jobs);
        }
    }

    void thePreviewPrints()
    {
        PreparedAnswers answers;
        const Printable printable = *documentPages("销售", sale(150));
        // Unticking cbx_normal chooses printing page by page, which asks before each sheet and
        // makes a separate job of it.
        const auto choosePages = [&](QDialog &dialog, const char *which, const QString &list) {
            dialog.findChild<QRadioButton *>(which)->click();
            dialog.findChild<QLineEdit *>("sle_range")->setText(list);
            dialog.findChild<QCheckBox *>("cbx_normal")->setChecked(false);
        };

        w_print_preview preview;
        QVERIFY(open(preview, printable));
        const auto *page = preview.findChild<QLabel *>("st_page");
        // Both places are filled in one call, and the first is filled with "%1" itself, so the
        // result can take the page number later.
        const QString place = QStringLiteral("第%1页（共%2页）").arg("%1", QString::number(laidOut(printable).count()));
        QCOMPARE(page->text(), place.arg(1));
        press(preview, "cb_next");
        QCOMPARE(page->text(), place.arg(2));

        // Without a printer, or with one that fails, it says so and stays.
        for (const char *folder : {"", "/no/such/folder"}) {
            // An empty folder means no printer, and a folder that does not exist means one that
            // fails. Each gives one message per attempt.
            PrintedFiles failing(folder);
            press(preview, "cb_print");
            QCOMPARE(answers.said().size(), 1);
            QVERIFY(preview.isVisible());
        }

        PrintedFiles printed(m_folder.path());
        setUp(preview, [&](QDialog &dialog) {
            // A blank range is refused with a message and the dialog stays open, so the same visit
            // can go on to enter a proper one.
            choosePages(dialog, "rb_range", " ");
            press(dialog, "cb_1");
            QCOMPARE(answers.said(), QStringList("页码范围选择出错！ "));
            choosePages(dialog, "rb_range", "4,1-2");
            press(dialog, "cb_1");
            QVERIFY(!dialog.isVisible());
        });
        QCOMPARE(page->text(), place.arg(2));
        // The range 4,1-2 is asked for in the order 1, 2, 4. Yes, No, Yes prints 1 and 4, so the
        // second file holds page 4 alone.
        answers.next({Answer::Yes, Answer::No, Answer::Yes});
        press(preview, "cb_print");
        QCOMPARE(printed.files().size(), 2);
        QCOMPARE(textOfPdf(printed.files()[1]).count("页（共"), 1);
        QVERIFY(textOfPdf(printed.files()[1]).contains(place.arg(4)));
        QCOMPARE(answers.said().size(), 3);
        // The choice of pages still holds for a second round. Page 1 is printed, and the Cancel at
        // page 2 means that page 4 is not even asked for.
        answers.next({Answer::Yes, Answer::Cancel});
        press(preview, "cb_print");
        QCOMPARE(printed.files().size(), 3);
        QCOMPARE(answers.said().size(), 2);

        // Cancel changes nothing.
        setUp(preview, [&](QDialog &dialog) {
            choosePages(dialog, "rb_all", "");
            dialog.findChild<QRadioButton *>("rb_l")->click();
            dialog.findChild<ChoiceBox *>("paper")->setText("A5");
            press(dialog, "cb_2");
        });
        press(preview, "cb_print");
        // The first question is again about page 1, so the range survived the cancelled dialog. No
        // answer was prepared and no file comes of it, which is why the next one has index 3.
        QVERIFY(answers.said().value(0).startsWith("正准备打印第『1』页"));
        QCOMPARE(page->text(), place.arg(2));
        QCOMPARE(setting("print/paper"), "A4");

        setUp(preview, [&](QDialog &dialog) {
            choosePages(dialog, "rb_current", "");
            press(dialog, "cb_1");
        });
        press(preview, "cb_print");
        QCOMPARE(answers.said(), QStringList("打印第2页，请准备好打印纸张！ "));
        QVERIFY(textOfPdf(printed.files().value(3)).contains(place.arg(2)));

        setUp(preview, [&](QDialog &dialog) {
            choosePages(dialog, "rb_all", "");
            dialog.findChild<QCheckBox *>("cbx_normal")->setChecked(true);
            press(dialog, "cb_1");
        });
        // Printing normally puts all pages into a single job and closes the preview, unlike the
        // page by page printing above, which left it open.
        press(preview, "cb_print");
        QCOMPARE(printed.files().size(), 5);
        QCOMPARE(textOfPdf(printed.files().last()).count("页（共"), laidOut(printable).count());
        QVERIFY(!preview.isVisible());
    }

    void aWideListGoesOnASlipByKeyboard()
    {
        PrintedFiles printed(m_folder.path());
        Grid list(fourteen());
        fill(list, 60);
        Printable printable = listPages(list, "表");
        QSize size;
        // The original function is copied into the new one before it is replaced, so the list is
        // laid out as usual while the size of each set-up is noted.
        printable.layOut = [&size, layOut = printable.layOut](const PageSetup &setup) {
            size = setup.size();
            return layOut(setup);
        };
        w_print_preview preview;
        QVERIFY(open(preview, printable));
        QCOMPARE(size, QSize(29700, 21000));
        QTest::keyClick(preview.focusWidget(), Qt::Key_PageDown);
        QCOMPARE(preview.findChild<PageView *>()->page(), 2);
        setUp(preview, [](QDialog &dialog) {
            dialog.findChild<ChoiceBox *>("paper")->setText("自定义");
            auto *height = dialog.findChild<AmountBox *>("paperHeight");
            height->selectAll();
            // The return typed after the number confirms the dialog. Should it not, the dialog is
            // rejected below, so that the test fails on the size and does not hang in the modal
            // loop.
            QTest::keyClicks(height, "9.3\r");
            if (dialog.isVisible())
                dialog.reject();
        });
        QCOMPARE(size, QSize(21000, 9300));
        QCOMPARE(defaultSetup().size(), size);
    }

    void thePagesTurnBothWays()
    {
        PageSetup used;
        w_print_preview preview;
        QVERIFY(open(preview, fourPages(used)));
        // The button to press and the page expected after it. Going back from the first page and
        // on from the last must leave the page as it is.
        const std::pair<const char *, int> presses[] = {{"cb_prior", 1}, {"cb_next", 2}, {"cb_next", 3},
                                                        {"cb_prior", 2}, {"cb_next", 3}, {"cb_next", 4},
                                                        {"cb_next", 4},  {"cb_prior", 3}};
        for (const auto &[button, page] : presses) {
            press(preview, button);
            QCOMPARE(preview.findChild<QLabel *>("st_page")->text(), QStringLiteral("第%1页（共4页）").arg(page));
        }
    }

    void theRulersComeAndGo()
    {
        PageSetup used;
        w_print_preview preview;
        QVERIFY(open(preview, fourPages(used)));
        QWidget *view = preview.findChild<PageView *>()->viewport();
        // Only a ruler draws anything into the strips along the top and the left edge.
        const auto isMarked = [view](const QRect &strip) {
            const QImage shown = view->grab(strip).toImage();
            QImage plain = shown;
            plain.fill(shown.pixel(0, 0));
            return shown != plain;
        };
        // Both strips are 10 pixels thick and begin 30 pixels from the corner, so each shows the
        // marks of one ruler only.
        const QRect top(30, 0, view->width() - 30, 10), left(0, 30, 10, view->height() - 30);
        for (const bool shown : {false, true, false}) {
            QCOMPARE(isMarked(top), shown);
            QCOMPARE(isMarked(left), shown);
            press(preview, "cb_rule");
        }
    }

    void theZoomStaysWithinItsBounds()
    {
        w_print_preview preview;
        QVERIFY(open(preview, *documentPages("销售", sale(1))));
        auto *view = preview.findChild<PageView *>();
        auto *box = preview.findChild<EditBox *>("sle_scale");
        const auto scrolls = [view] {
            return view->verticalScrollBar()->maximum() + view->horizontalScrollBar()->maximum() > 0;
        };
        // Lets pending resizes take effect first, since the opening zoom and the scroll bars
        // depend on the final size of the view. The page then fits whole, and a single step up is
        // enough to make it scroll.
        QCoreApplication::processEvents();
        QCOMPARE(box->text().toInt(), view->zoom());
        QVERIFY(!scrolls());
        press(preview, "lineup");
        QVERIFY(scrolls());
        // Zooms from 10 to 400 are taken, both ends included. Anything else keeps the last valid
        // zoom, and the box is set back to show it.
        const std::pair<const char *, int> cases[] = {{"150", 150}, {"5", 150}, {"401", 150},
                                                      {"abc", 150}, {"10", 10}, {"400", 400}};
        for (const auto &[typed, zoom] : cases) {
            box->setFocus();
            box->selectAll();
            QTest::keyClicks(box, typed);
            QTest::keyClick(box, Qt::Key_Return);
            QCOMPARE(view->zoom(), zoom);
            QCOMPARE(box->text(), QString::number(zoom));
        }
        press(preview, "lineup");
        QCOMPARE(view->zoom(), 400);
        press(preview, "linedown");
        QCOMPARE(view->zoom(), 399);
    }

    void controlsKeepTheirProportions()
    {
        // Old size, new size, and the control before and after. Growing from 1000 to 1500 wide
        // turns x 100 into 150 and a width of 200 into 300. Halving x -3 gives -1.5, which is
        // expected to become -1. An old width of 0 allows no ratio, so the control stays as it
        // was.
        const std::tuple<QSize, QSize, QRect, QRect> cases[] = {
            {{1000, 800}, {1500, 800}, {100, 50, 200, 24}, {150, 50, 300, 24}},
            {{1000, 800}, {1500, 1200}, {100, 50, 200, 24}, {150, 75, 300, 36}},
            {{2, 2}, {1, 2}, {-3, 4, 10, 10}, {-1, 4, 5, 10}},
            {{0, 800}, {1500, 800}, {100, 50, 200, 24}, {100, 50, 200, 24}}};
        for (const auto &[before, now, control, expected] : cases) {
            QWidget window;
            window.resize(now);
            QWidget child(&window);
            child.setGeometry(control);
            f_autosize(&window, before.width(), before.height());
            QCOMPARE(child.geometry(), expected);
        }
    }

    void theChooserPrintsOnce()
    {
        PreparedAnswers answers;
        PrintedFiles printed(m_folder.path());
        const QString number = sale(1);
        // Opens the chooser, clicks the given boxes, prints and closes. The clicks are queued
        // first because choose() blocks until the window is gone. The result is the number of
        // files since the test began, not of this call.
        const auto answer = [&](const QString &types, const QList<int> &toggled) {
            QTimer::singleShot(0, this, [=] {
                const QWidget *window = QApplication::activeModalWidget();
                for (const int box : toggled)
                    window->findChild<QCheckBox *>(QStringLiteral("cbx_%1").arg(box))->click();
                window->findChild<QPushButton *>("cb_1")->click();
                window->findChild<QPushButton *>("cb_2")->click();
            });
            choose("w_printchoose", {{"types", types}, {"bh", number}});
            return int(printed.files().size());
        };
        // The first format is ticked when the window opens, so the numbers toggle: an empty list
        // prints the first format, and {1} leaves nothing ticked and brings the message.
        QCOMPARE(answer("销售", {}), 1);
        QCOMPARE(answer("销售", {2, 3}), 2);
        QCOMPARE(answer("销售", {1, 2}), 2); // the second format alone prints no sale
        QVERIFY(answers.said().isEmpty());
        QCOMPARE(answer("销售", {1}), 2);
        QCOMPARE(answers.said(), QStringList("请选择打印格式"));
        QCOMPARE(answer("进货", {}), 2); // no such document
        QCOMPARE(answers.said().size(), 1);

        // The purchase is saved under Number, which is the same as the number of the deleted sale,
        // so answer() can go on using it.
        deleteDocument(documentKind("销售"), number);
        store(documentKind("进货"), "进货");
        QCOMPARE(answer("进货", {1, 3}), 3);
        QVERIFY(textOfPdf(printed.files().last()).contains("采购进货单"));
        QString previewed;
        // Takes the place of the real preview, which would wait for a user, and notes only the
        // title it was handed. The real one is registered again before the title is compared, so a
        // wrong title does not leave this one in place for later tests.
        registerChooser("w_print_preview", [&](const Record &arguments) {
            previewed = arguments.value("pages").value<Printable>().title;
            return std::nullopt;
        });
        QCOMPARE(answer("进货", {4}), 3);
        registerPrintWindows();
        QCOMPARE(previewed, "采购进货单 " + number);
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir settings; // another run at the same time has its own paper
    // Set before the application and anything that reads settings, because the path has to be
    // known when they are first looked for.
    qputenv("XDG_CONFIG_HOME", settings.path().toUtf8());
    QApplication application(argc, argv);
    // choose() finds windows by name, so the windows must be registered before the first test
    // runs.
    registerPrintWindows();
    registerSystemWindows();
    PrintingTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "test_printing.moc"
