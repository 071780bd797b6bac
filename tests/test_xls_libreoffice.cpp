// uses: xls
// runs once: it opens no database.

// What a spreadsheet program makes of a workbook that uses everything.
// With WORKBOOKS=/some/folder the workbooks stay there, to be looked at.

#include "xls/n_dwr_colors.h"
#include "xls/n_xls_workbook.h"

#include <QDateTime>
#include <QFileInfo>
#include <QImage>
#include <QPainter>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>
#include <QXmlStreamReader>

// Writes workbooks with n_xls_workbook, has LibreOffice convert them and checks what comes out.
// initTestCase() fills three sheets, converts them to one flat XML file and reads that into a tree
// of Node, which values(), cellLooks(), layout() and pictures() then search. Each Node owns its
// children, so pointers and references into the tree hold only while document stays unchanged.
// windows() converts the same workbook again to xlsx, and smallAndBigFiles() writes workbooks of
// its own. The filling functions and the checks share row and column positions, so a change to one
// needs the same change in the other.
struct Node {
    QString name; // without its prefix
    // Prefixes are dropped here too, so of two attributes that differ only in their prefix the
    // later one stays.
    QHash<QString, QString> attributes;
    QString text; // of everything inside
    QList<Node> children;

    // The reader must stand on a start element. Each child is built by this same constructor,
    // which reads up to and including the child's end tag, so the next end tag this loop meets is
    // its own. A reading error also ends the loop, through atEnd().
    explicit Node(QXmlStreamReader &xml) : name(xml.name().toString())
    {
        for (const QXmlStreamAttribute &attribute : xml.attributes())
            attributes.insert(attribute.name().toString(), attribute.value().toString());
        while (!xml.atEnd() && xml.readNext() != QXmlStreamReader::EndElement) {
            // The child adds its text as soon as it is read, which keeps the text of mixed content
            // in document order. Stretches of mere white space, such as the indentation between
            // elements, are left out.
            if (xml.isStartElement())
                text += children.emplace_back(xml).text;
            else if (xml.isCharacters() && !xml.isWhitespace())
                text += xml.text();
        }
    }

    // Searches depth first, so the result is in document order and an element comes before those
    // inside it. The node itself is not among them. Elements in wrappers such as table-header-rows
    // are found as well, which lets row() count repeated rows like the others.
    QList<const Node *> all(const QString &wanted) const
    {
        QList<const Node *> found;
        for (const Node &child : children) {
            if (child.name == wanted)
                found += &child;
            found += child.all(wanted);
        }
        return found;
    }

    // The first of these that has this name
    const Node &named(const QString &kind, const QString &wanted) const
    {
        for (const Node *node : all(kind)) {
            if (node->attributes["name"] == wanted)
                return *node;
        }
        // qFatal() does not come back, so callers may use the reference without a check.
        qFatal("There is no %s %s", qPrintable(kind), qPrintable(wanted));
    }

    // What the style of this name says, for instance about "font-size"
    QString style(const QString &styleName, const QString &attribute) const
    {
        // Cells, rows and columns refer to a "style", pages to a "page-layout". The attribute sits
        // in one of the properties elements below it, and which one does not matter here. Parent
        // styles are not followed: what a style merely inherits gives an empty string, which is
        // why layout() asks "Default" itself for the usual font.
        for (const char *kind : {"style", "page-layout"}) {
            for (const Node *style : all(kind)) {
                if (style->attributes["name"] != styleName)
                    continue;
                for (const Node &properties : style->children) {
                    if (properties.attributes.contains(attribute))
                        return properties.attributes[attribute];
                }
            }
        }
        return {};
    }
};

// One look a row, and what LibreOffice must say about it.
static const struct {
    const char *name;
    // A plain function pointer, which works because the lambdas below capture nothing.
    void (*set)(n_xls_format &);
    // Looked up by Node::style(), so written without its prefix.
    const char *attribute;
    const char *expected;
} looks[] = {
    {"斜体", [](n_xls_format &f) { f.of_setitalic(true); }, "font-style", "italic"},
    {"下划线", [](n_xls_format &f) { f.of_setunderline(1); }, "text-underline-style", "solid"},
    {"删除线", [](n_xls_format &f) { f.of_setstrikeout(true); }, "text-line-through-style", "solid"},
    {"空心", [](n_xls_format &f) { f.of_setoutline(true); }, "text-outline", "true"},
    {"橙色", [](n_xls_format &f) { f.of_setcolor("orange"); }, "color", "#ff6600"},
    {"黄底", [](n_xls_format &f) { f.of_setfgcolor("yellow"); }, "background-color", "#ffff00"},
    {"靠右", [](n_xls_format &f) { f.of_setalign("right"); }, "text-align", "end"},
    {"靠上", [](n_xls_format &f) { f.of_setalign("top"); }, "vertical-align", "top"},
    {"自动换行，自动换行", [](n_xls_format &f) { f.of_setwrap(true); }, "wrap-option", "wrap"},
    {"竖排", [](n_xls_format &f) { f.of_setrotation(1); }, "direction", "ttb"},
    {"向上", [](n_xls_format &f) { f.of_setrotation(2); }, "rotation-angle", "90"},
    {"向下", [](n_xls_format &f) { f.of_setrotation(3); }, "rotation-angle", "270"},
    {"红左线", [](n_xls_format &f) { f.of_setleft(5), f.of_setleftcolor("red"); }, "border-left",
     "2.49pt solid #ff0000"},
    {"蓝底线", [](n_xls_format &f) { f.of_setbottom(3), f.of_setbottomcolor("blue"); }, "border-bottom",
     "0.74pt fine-dashed #0000ff"},
    {"不锁定", [](n_xls_format &f) { f.of_setlocked(false); }, "cell-protect", "none"},
};

// Long enough to go on over several records of the table of texts, also in the middle of a rare character.
static QStringList longTexts()
{
    QStringList texts;
    // The number makes every text different, and the lengths run from no repeats to 39, then start
    // again.
    for (int i = 0; i < 400; ++i)
        texts += QString("第%1行").arg(i) + QString("进销存账簿").repeated(i % 40);
    // This character takes two UTF-16 units, so the text is 20,000 units long, more than the 8,224
    // bytes a BIFF8 record can hold.
    return texts << QString("𠮷").repeated(10000);
}

// Cells and merged ranges count from 1 here, but of_set_row() counts from 0, so row 0 there is the
// title's row 1. Its 36 points are the 0.5in that layout() expects.
static void fillHeading(n_xls_worksheet &sheet, n_dwr_colors &colors)
{
    n_xls_cell &title = sheet.of_get_cell(1, 1);
    title.value = QString("销售明细表");
    title.inv_format->of_setfontname("黑体");
    title.inv_format->of_setsize(18);
    title.inv_format->of_setbold(true);
    // The lowest byte is red: 0x3060C0 comes back as #c06030 in layout(), and 0xE0F0D0 below as
    // #d0f0e0.
    title.inv_format->of_setcolor(colors.of_getcolorindex(0x3060C0));
    title.inv_format->of_setalign("center");
    // The last row and column repeat the range given to of_merge_cells(), so they have to change
    // together.
    title.ii_lastrow = 1;
    title.ii_lastcol = 5;
    sheet.of_merge_cells(1, 1, 1, 5);
    sheet.of_set_row(0, {.size = 36});

    int column = 0;
    for (const char *name : {"货品", "数量", "金额", "日期", "时间"}) {
        n_xls_cell &cell = sheet.of_get_cell(2, ++column);
        cell.value = QString(name);
        cell.inv_format->of_setborder(1);
        cell.inv_format->of_setbgcolor(colors.of_getcolorindex(0xE0F0D0));
    }
}

static void fillValues(n_xls_worksheet &sheet)
{
    // Each value with its number format; values() compares the outcome as shown text. The second
    // section of "#,##0.00_);(#,##0.00)" is for negative numbers, so -12.5 appears as (12.50).
    const std::pair<n_xls_cell::Value, QString> values[] = {
        {QString("苹果\r\n红富士"), ""},
        {-12.5, "#,##0.00_);(#,##0.00)"},
        {1234567.891, "¥#,##0.000"},
        {cellValue(QDate(2009, 1, 31)), "yyyy-mm-dd"},
        {cellValue(QDateTime({2009, 1, 31}, {13, 30, 5})), "yyyy-mm-dd hh:mm:ss"},
    };
    int column = 0;
    for (const auto &[value, format] : values) {
        n_xls_cell &cell = sheet.of_get_cell(3, ++column);
        cell.value = value;
        cell.inv_format->of_setnumformat(format);
    }
    sheet.of_set_row(2, {.size = 30});

    // Rows 0 to 2 are taken, so the looks begin at index 3, where cellLooks() starts too.
    // of_set_row() gets the index from 0, then ++row turns it into the number from 1 that
    // of_get_cell() wants for the same row.
    int row = 3;
    for (const auto &look : looks) {
        sheet.of_set_row(row, {.size = 30});
        n_xls_cell &cell = sheet.of_get_cell(++row, 1);
        cell.value = QString(look.name);
        look.set(*cell.inv_format);
    }
    // After the 15 looks row is 18, the index of the next free row, which layout() finds as 3 +
    // std::size(looks). Its cell is number 19.
    sheet.of_set_row(row, {.hidden = true});
    sheet.of_get_cell(row + 1, 1).value = QString("隐藏");

    sheet.of_set_column(0, 4, {.size = 20});
    // Must come after the call for columns 0 to 4, since it replaces the width of the first one.
    // layout() compares columns 4 and 0 to see both widths.
    sheet.of_set_column(0, {.size = 12.5});
    sheet.of_set_column(6, {.hidden = true});
}

// Positions count from 0 here, and ranges include their end: the print area 0, 0, 19, 4 is A1:E20,
// and rows 0 to 1 are two repeated rows. The breaks come before row 12 and column 5.
static void setUpPage(n_xls_worksheet &sheet)
{
    sheet.of_set_paper(9); // A4
    sheet.of_set_landscape();
    sheet.of_set_print_scale(85);
    sheet.of_set_margins_lr(0.5);
    sheet.of_set_header("&C公司名称", 0.25);
    sheet.of_set_footer("&C完", 0.75);
    sheet.of_center_horizontally();
    sheet.of_hide_gridlines(0);
    sheet.of_set_print_headings(true);
    sheet.of_add_hpagebreak(12);
    sheet.of_add_vpagebreak(5);
    sheet.of_set_repeat_rows(0, 1);
    sheet.of_set_repeat_columns(0, 0);
    sheet.of_set_print_area(0, 0, 19, 4);
    sheet.of_protect("abcdefghij");
}

// Red above, blue below, and too big for one record
static QImage picture()
{
    QImage image(101, 80, QImage::Format_RGB32);
    image.fill(Qt::blue);
    // The painter is a temporary that ends with this statement, so nothing is still painting on
    // the image when it is returned. Two different halves would show a picture turned upside down.
    QPainter(&image).fillRect(0, 0, 101, 40, Qt::red);
    return image;
}

class TestXlsLibreOffice : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs this first and skips the other tests if it fails, so they can use document
    // without checking that it is filled.
    void initTestCase();
    void values();
    void cellLooks();
    void layout();
    void windows();
    void pictures();
    void smallAndBigFiles();

private:
    // Only the workbooks go to WORKBOOKS; the picture, the converted files and LibreOffice's
    // profile stay in the temporary folder.
    QString path(const QString &name) const { return qEnvironmentVariable("WORKBOOKS", dir.path()) + '/' + name; }
    void write(const QString &name, const std::function<void(n_xls_workbook &)> &fill) const;
    QByteArray converted(const QString &name, const QString &kind) const;

    const Node &sheet() const { return document->named("table", "销售明细"); }
    // Counts elements and ignores number-rows-repeated, so an index fits the sheet only as long as
    // every row before it has an element of its own.
    const Node &row(int index) const { return *sheet().all("table-row").at(index); }
    const Node &firstCell(int index) const { return row(index).children.first(); }
    const Node &column(int index) const;
    QString look(const Node &node, const QString &attribute) const
    {
        return document->style(node.attributes["style-name"], attribute);
    }

    QTemporaryDir dir;
    std::optional<Node> document;
};

// QVERIFY and QFAIL only leave the function or lambda they stand in. After a failure here the test
// is marked as failed, but the caller goes on.
void TestXlsLibreOffice::write(const QString &name, const std::function<void(n_xls_workbook &)> &fill) const
{
    n_xls_workbook book([](const QString &text, const QString &) { QFAIL(qPrintable(text)); });
    QVERIFY(book.of_openfile(path(name + ".xls")));
    fill(book);
    QVERIFY(book.of_close());
}

// Waits for LibreOffice to end and ignores its exit code: a missing output file gives an empty
// array, which callers must take as failure. The profile of its own keeps the user's settings and
// a running LibreOffice out of the test.
QByteArray TestXlsLibreOffice::converted(const QString &name, const QString &kind) const
{
    // Lengths are told in the unit of the country, so the country is given.
    QProcess::execute("env", {"LC_ALL=C.UTF-8", "LANGUAGE=en_US", "soffice", "--headless",
                              "-env:UserInstallation=file://" + dir.filePath("profile"), "--convert-to", kind,
                              "--outdir", dir.path(), path(name + ".xls")});
    QFile file(dir.filePath(name + '.' + kind));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

const Node &TestXlsLibreOffice::column(int index) const
{
    // One element can stand for several equal columns. With elements for 1 and 4 columns, index 4
    // becomes 3, then -1, so the second element is the answer.
    for (const Node *columns : sheet().all("table-column")) {
        index -= columns->attributes.value("number-columns-repeated", "1").toInt();
        if (index < 0)
            return *columns;
    }
    qFatal("The sheet has too few columns");
}

void TestXlsLibreOffice::initTestCase()
{
    // The picture has to be on disk before the workbook is filled, because of_insert_bitmap() is
    // given its path.
    QVERIFY(picture().save(dir.filePath("picture.bmp")));
    write("all", [this](n_xls_workbook &book) {
        n_xls_worksheet &first = *book.of_addworksheet("销售明细");
        n_dwr_colors colors(book);
        fillHeading(first, colors);
        fillValues(first);
        setUpPage(first);
        // Scaled, the 101 by 80 pixels become about 73 by 96, the sizes pictures() checks.
        first.of_insert_bitmap(4, 2, dir.filePath("picture.bmp"), 10, 8, 0.72, 1.2);

        n_xls_worksheet &second = *book.of_addworksheet();
        int row = 0;
        for (const QString &text : longTexts())
            second.of_get_cell(++row, 1).value = text;
        second.of_fit_to_pages(1, 3);
        second.of_split_panes(45, 10);
        second.of_insert_bitmap(0, 3, dir.filePath("picture.bmp"));

        n_xls_worksheet &third = *book.of_addworksheet();
        third.of_freeze_panes(2, 0);
        third.of_set_selection(4, 1, 6, 2);
        third.of_set_zoom(120);
    });
    QXmlStreamReader xml(converted("all", "fods"));
    QVERIFY2(xml.readNextStartElement(), "LibreOffice Calc is missing (./test installs it) or refused the workbook");
    document.emplace(xml);
}

void TestXlsLibreOffice::values()
{
    QStringList shown;
    for (const Node &cell : row(2).children.first(5)) {
        QStringList lines; // Some versions of LibreOffice make each line a paragraph, others keep the line break.
        for (const Node *paragraph : cell.all("p"))
            lines += paragraph->text;
        shown += lines.join('\n');
    }
    QCOMPARE(shown, QStringList({"苹果\n红富士", "(12.50)", "¥1,234,567.891", "2009-01-31", "2009-01-31 13:30:05"}));
    // The stored number, apart from the format that made the shown text.
    QCOMPARE(row(2).children[2].attributes["value"], "1234567.891");

    QStringList texts;
    // Cut to the number of texts, so that any further rows of the sheet do not count.
    for (const Node *row : document->named("table", "Sheet2").all("table-row").mid(0, longTexts().size()))
        texts += row->children.first().text;
    QCOMPARE(texts, longTexts());
}

void TestXlsLibreOffice::cellLooks()
{
    int index = 3;
    // Text and look are compared as one string, so a failure also tells which look it was.
    for (const auto &[name, set, attribute, expected] : looks) {
        const Node &cell = firstCell(index++);
        QCOMPARE(cell.text + ' ' + look(cell, attribute), QString(name) + ' ' + expected);
    }
}

void TestXlsLibreOffice::layout()
{
    const auto inches = [&](int index) { return look(column(index), "column-width").remove("in").toDouble(); };
    const auto master = [&](const char *name) {
        // LibreOffice names the page style after the sheet, and _5f_ is the underscore in encoded
        // form.
        return &document->named("master-page", QString("PageStyle_5f_") + name);
    };
    const auto page = [&](const char *attribute, const char *name = "销售明细") {
        // The master page only names its page layout; the settings are found there by a second
        // lookup.
        return document->style(master(name)->attributes["page-layout-name"], attribute);
    };
    const Node &title = firstCell(0), &caption = firstCell(1);

    const struct {
        const char *what;
        QString found;
        QString expected;
    } cases[] = {
        {"merged", title.attributes["number-columns-spanned"], "5"},
        {"font", look(title, "font-name"), "黑体"},
        {"font size", look(title, "font-size"), "18pt"},
        {"weight", look(title, "font-weight"), "bold"},
        {"colour", look(title, "color"), "#c06030"},
        {"alignment", look(title, "text-align"), "center"},
        {"background", look(caption, "background-color"), "#d0f0e0"},
        {"border", look(caption, "border"), "0.74pt solid #000000"},
        {"usual font", document->style("Default", "font-name"), "宋体"},
        {"usual font size", look(caption, "font-size"), "10pt"},
        {"widths", QString::number(inches(4) / inches(0), 'f', 2), "1.57"}, // 20.72 and 13.22 digits
        {"hidden column", column(6).attributes["visibility"], "collapse"},
        {"hidden row", row(3 + std::size(looks)).attributes["visibility"], "collapse"},
        {"height", look(row(0), "row-height"), "0.5in"},
        {"row break", look(row(12), "break-before"), "page"},
        {"column break", look(column(5), "break-before"), "page"},
        {"repeated rows", QString::number(sheet().all("table-header-rows").first()->children.size()), "2"},
        {"repeated columns", QString::number(sheet().all("table-header-columns").first()->children.size()), "1"},
        {"print area", sheet().attributes["print-ranges"], "销售明细.A1:销售明细.E20"},
        {"protected", sheet().attributes["protected"], "true"},
        {"orientation", page("print-orientation"), "landscape"},
        {"paper", page("page-width"), "11.6929in"},
        {"scale", page("scale-to"), "85%"},
        {"fitted", page("scale-to-X", "Sheet2") + ' ' + page("scale-to-Y", "Sheet2"), "1 3"},
        {"left margin", page("margin-left"), "0.5in"},
        {"header's margin", page("margin-top"), "0.25in"},
        {"footer's margin", page("margin-bottom"), "0.75in"},
        {"centred", page("table-centering"), "horizontal"},
        {"printed", page("print"), "charts drawings grid headers objects zero-values"},
        {"header", master("销售明细")->all("header").first()->text, "公司名称"},
        {"footer", master("销售明细")->all("footer").first()->text, "完"},
    };
    // Collects every mismatch before failing, where a QCOMPARE for each would stop at the first.
    QStringList wrong;
    for (const auto &[what, found, expected] : cases) {
        if (found != expected)
            wrong += QString("%1: %2 instead of %3").arg(what, found, expected);
    }
    QVERIFY2(wrong.isEmpty(), qPrintable(wrong.join('\n')));
}

// Without a window of its own LibreOffice hands these on only to another workbook, and new versions lose the zoom and
// the panes of its first sheet.
void TestXlsLibreOffice::windows()
{
    QVERIFY(!converted("all", "xlsx").isEmpty());
    // An xlsx file is a zip archive, which cmake unpacks in the temporary folder because env -C
    // changes to it first.
    QCOMPARE(QProcess::execute("env", {"-C", dir.path(), "cmake", "-E", "tar", "xf", "all.xlsx"}), 0);
    const std::pair<int, const char *> cases[] = {
        {1, "password='fef1'"},
        {2, "xSplit='1528' ySplit='1155' topLeftCell='A1' activePane='bottomRight' state='split'"},
        {3, "zoomScale='120'"},
        {3, "xSplit='0' ySplit='2' topLeftCell='A3' activePane='bottomLeft' state='frozen'"},
        {3, "activeCell='B5' activeCellId='0' sqref='B5:C7'"},
    };
    // The number is the sheet's place in the workbook. Quotes are turned into single ones to match
    // the cases, and each case must appear as one unbroken piece, attributes in this order.
    for (const auto &[number, expected] : cases) {
        QFile file(dir.filePath(QString("xl/worksheets/sheet%1.xml").arg(number)));
        QVERIFY2(file.open(QIODevice::ReadOnly) && file.readAll().replace('"', '\'').contains(expected), expected);
    }
}

void TestXlsLibreOffice::pictures()
{
    const QList<const Node *> frames = document->all("frame");
    QCOMPARE(frames.size(), 2);
    // The only text in a frame is expected to be the picture in Base64. Both sides need the same
    // pixel format to compare equal.
    for (const Node *frame : frames)
        QCOMPARE(QImage::fromData(QByteArray::fromBase64(frame->text.toLatin1())).convertedTo(QImage::Format_RGB32),
                 picture());

    // In its row, 8 pixels down, 96 pixels high, and half as wide as its column of 145 pixels
    QCOMPARE(row(4).all("frame").size(), 1);
    const auto inches = [](QString length) { return length.remove("in").toDouble(); };
    // At 96 pixels an inch. The first frame is the scaled one, because the sheets come in order.
    QCOMPARE(qRound(96 * inches(frames[0]->attributes["y"])), 8);
    QCOMPARE(qRound(96 * inches(frames[0]->attributes["height"])), 96);
    QCOMPARE(qRound(100 * inches(frames[0]->attributes["width"]) / inches(look(column(2), "column-width"))), 50);
}

// The file around the workbook is built differently below 4,096 bytes and above some 7 MB.
void TestXlsLibreOffice::smallAndBigFiles()
{
    // 65,536 is the most rows an xls sheet can have.
    for (const int rows : {1, 65536}) {
        const QString name = QString("rows%1").arg(rows);
        QByteArray expected;
        write(name, [&](n_xls_workbook &book) {
            n_xls_worksheet &sheet = *book.of_addworksheet();
            for (int row = 1; row <= rows; ++row) {
                const QByteArray text = QByteArray(60, 'x') + QByteArray::number(row);
                sheet.of_get_cell(row, 1).value = QString(text);
                // Gathered while the cells are filled. The texts hold no comma, quote or line
                // break, so the CSV has them unquoted, one to a line.
                expected += text + '\n';
            }
        });
        const qint64 size = QFileInfo(path(name + ".xls")).size();
        // Makes sure that the files really fall on either side of those limits; otherwise the
        // comparison below would prove little.
        QVERIFY(rows == 1 ? size <= 4096 : size > 8'000'000);
        QVERIFY(converted(name, "csv") == expected);
    }
}

// No GUI application is needed, since picture() only fills areas of a QImage; drawing text would
// need one.
QTEST_GUILESS_MAIN(TestXlsLibreOffice)
#include "test_xls_libreoffice.moc"
