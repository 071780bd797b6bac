// uses: xls

// What a spreadsheet program makes of a workbook that uses everything. Skipped where LibreOffice is missing.

#include "xls/n_dwr_colors.h"
#include "xls/n_xls_workbook.h"

#include <QDateTime>
#include <QFile>
#include <QImage>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>
#include <QXmlStreamReader>

struct Node {
    QString name; // without its prefix
    QHash<QString, QString> attributes;
    QString text; // of everything inside
    QList<Node> children;

    explicit Node(QXmlStreamReader &xml) : name(xml.name().toString())
    {
        for (const QXmlStreamAttribute &attribute : xml.attributes())
            attributes.insert(attribute.name().toString(), attribute.value().toString());
        while (!xml.atEnd() && xml.readNext() != QXmlStreamReader::EndElement) {
            if (xml.isStartElement())
                text += children.emplace_back(xml).text;
            else if (xml.isCharacters() && !xml.isWhitespace())
                text += xml.text();
        }
    }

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

    // What the style of this name says, for instance about "font-size"
    QString style(const QString &styleName, const QString &attribute) const
    {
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

class TestXlsLibreOffice : public QObject
{
    Q_OBJECT

private slots:
    void opensEverything();

private:
    static QStringList longTexts();
    static bool writeEverything(const QTemporaryDir &dir);
};

// Long enough to go on over several records of the table of texts
QStringList TestXlsLibreOffice::longTexts()
{
    QStringList texts;
    for (int i = 0; i < 400; ++i)
        texts += QString("第%1行").arg(i) + QString("进销存账簿").repeated(i % 40);
    texts += QString("长").repeated(20000);
    return texts;
}

bool TestXlsLibreOffice::writeEverything(const QTemporaryDir &dir)
{
    QStringList messages;
    n_xls_workbook book([&](const QString &text, const QString &) { messages += text; });
    if (!book.of_openfile(dir.filePath("all.xls")))
        return false;
    n_xls_worksheet &sheet = *book.of_addworksheet("销售明细");
    n_dwr_colors colors(book);

    n_xls_cell &title = sheet.of_get_cell(1, 1);
    title.value = QString("销售明细表");
    title.inv_format->of_setfontname("黑体");
    title.inv_format->of_setsize(18);
    title.inv_format->of_setbold(true);
    title.inv_format->of_setcolor(colors.of_getcolorindex(0x3060C0));
    title.inv_format->of_setalign("center");
    title.ii_lastrow = 1;
    title.ii_lastcol = 5;
    sheet.of_merge_cells(1, 1, 1, 5);

    const QSharedDataPointer<n_xls_format> caption = [&] {
        auto *format = new n_xls_format;
        format->of_setborder(1);
        format->of_setbgcolor(colors.of_getcolorindex(0xE0F0D0));
        return QSharedDataPointer(format);
    }();
    const QStringList names = {"货品", "数量", "金额", "日期", "时间"};
    for (int i = 0; i < names.size(); ++i) {
        n_xls_cell &cell = sheet.of_get_cell(2, 1 + i);
        cell.value = names[i];
        cell.inv_format = caption;
    }

    const std::pair<n_xls_cell::Value, QString> values[] = {
        {QString("苹果\r\n红富士"), ""},
        {-12.5, "#,##0.00"},
        {1234567.891, "¥#,##0.000"},
        {cellValue(QDate(2009, 1, 31)), "yyyy-mm-dd"},
        {cellValue(QDateTime({2009, 1, 31}, {13, 30, 5})), "yyyy-mm-dd hh:mm:ss"},
    };
    for (int i = 0; i < 5; ++i) {
        n_xls_cell &cell = sheet.of_get_cell(3, 1 + i);
        cell.value = values[i].first;
        cell.inv_format->of_setnumformat(values[i].second);
    }
    int row = 3;
    for (const QString &text : longTexts())
        sheet.of_get_cell(++row, 1).value = text;

    sheet.of_set_column(0, {.size = 30});
    sheet.of_set_column(1, 2, {.size = 12.5});
    sheet.of_set_column(6, {.hidden = true});
    sheet.of_set_row(0, {.size = 36});
    sheet.of_set_paper(9); // A4
    sheet.of_set_landscape();
    sheet.of_set_print_scale(85);
    sheet.of_set_margins_lr(0.5);
    sheet.of_set_header("&C公司名称");
    sheet.of_set_footer("&C第&P页");
    sheet.of_center_horizontally();
    sheet.of_add_hpagebreak(20);
    sheet.of_add_vpagebreak(3);
    sheet.of_set_repeat_rows(0, 1);
    sheet.of_set_repeat_columns(0, 0);
    sheet.of_set_print_area(0, 0, 402, 4);
    sheet.of_freeze_panes(2, 0);
    sheet.of_set_selection(4, 1, 6, 2);
    sheet.of_set_zoom(120);
    sheet.of_protect("secret");
    const QString picture = dir.filePath("picture.bmp");
    if (!QImage(100, 100, QImage::Format_RGB888).save(picture) || !sheet.of_insert_bitmap(4, 1, picture, 10, 5, 0.5, 2))
        return false;

    book.of_addworksheet()->of_get_cell(1, 1).value = QString("另一张");
    return book.of_close() && messages.isEmpty();
}

void TestXlsLibreOffice::opensEverything()
{
    const QString program = QStandardPaths::findExecutable("soffice");
    if (program.isEmpty())
        QSKIP("LibreOffice is not installed");
    QTemporaryDir dir;
    QVERIFY(writeEverything(dir));

    QProcess office;
    office.start(program, {"--headless", "-env:UserInstallation=file://" + dir.filePath("profile"), "--convert-to",
                           "fods", "--outdir", dir.path(), dir.filePath("all.xls")});
    QVERIFY(office.waitForFinished(120000));
    QFile file(dir.filePath("all.fods"));
    QVERIFY2(file.open(QIODevice::ReadOnly), office.readAll());
    QXmlStreamReader xml(&file);
    QVERIFY(xml.readNextStartElement());
    const Node document(xml);

    const QList<const Node *> tables = document.all("table");
    QCOMPARE(tables.size(), 2);
    QCOMPARE(tables[0]->attributes["name"], "销售明细");
    QCOMPARE(tables[1]->attributes["name"], "Sheet2");
    QCOMPARE(tables[1]->all("table-cell").first()->text, "另一张");

    // Values as they are shown
    const QList<const Node *> rows = tables[0]->all("table-row");
    QStringList shown;
    for (const Node *cell : rows[2]->all("table-cell").first(5))
        shown += cell->text;
    QCOMPARE(shown, QStringList({"苹果红富士", "-12.50", "¥1,234,567.891", "2009-01-31", "2009-01-31 13:30:05"}));
    QCOMPARE(rows[2]->all("table-cell").first()->all("p").size(), 2);
    QCOMPARE(rows[2]->all("table-cell")[2]->attributes["value"], "1234567.891");
    QStringList texts;
    for (const Node *row : rows.mid(3, longTexts().size()))
        texts += row->all("table-cell").first()->text;
    QCOMPARE(texts, longTexts());

    const Node &title = *rows[0]->all("table-cell").first();
    const Node &caption = *rows[1]->all("table-cell").first();
    const Node &plain = *tables[0]->all("table-column").first();
    const auto width = [&](int column) {
        const QString style = tables[0]->all("table-column")[column]->attributes["style-name"];
        return document.style(style, "column-width").remove("in").toDouble();
    };
    const auto look = [&](const Node &node, const char *attribute) {
        const QString own = node.attributes["style-name"];
        return document.style(own.isEmpty() || own.startsWith("co") ? node.attributes["default-cell-style-name"] : own,
                              attribute);
    };
    QString hidden;
    int column = 0;
    for (const Node *columns : tables[0]->all("table-column")) {
        if (columns->attributes["visibility"] == "collapse")
            hidden += QString::number(column) + ' ';
        column += columns->attributes.value("number-columns-repeated", "1").toInt();
    }
    const QHash<QString, QString> picture = [&] {
        const QList<const Node *> frames = rows[4]->all("frame");
        return frames.size() == 1 ? frames[0]->attributes : QHash<QString, QString>();
    }();
    const double pictureWidth = QString(picture["width"]).remove("in").toDouble();
    const QString page = [&] {
        const Node *master = document.all("master-page").at(document.all("master-page").size() - 2);
        return master->attributes["page-layout-name"];
    }();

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
        {"usual font", look(plain, "font-name"), "宋体"},
        {"usual font size", look(plain, "font-size"), "10pt"},
        {"widths", QString::number(width(0) / width(1), 'f', 2), QString::number(30.72 / 13.22, 'f', 2)},
        {"hidden columns", hidden, "6 "},
        {"height", document.style(rows[0]->attributes["style-name"], "row-height"), "0.5in"},
        {"page break", document.style(rows[20]->attributes["style-name"], "break-before"), "page"},
        {"repeated rows", QString::number(tables[0]->all("table-header-rows").first()->children.size()), "2"},
        {"repeated columns", QString::number(tables[0]->all("table-header-columns").first()->children.size()), "1"},
        {"print area", tables[0]->attributes["print-ranges"], "销售明细.A1:销售明细.E403"},
        {"protected", tables[0]->attributes["protected"], "true"},
        {"orientation", document.style(page, "print-orientation"), "landscape"},
        {"paper", document.style(page, "page-width"), "11.6929in"},
        {"scale", document.style(page, "scale-to"), "85%"},
        {"left margin", document.style(page, "margin-left"), "0.5in"},
        {"centred", document.style(page, "table-centering"), "horizontal"},
        {"picture's offset", picture["y"].left(5), "0.052"}, // 5 pixels
        {"picture's height", picture["height"].left(4), "2.09"},
        {"picture's width", QString::number(pictureWidth / width(1), 'f', 1), "0.5"}, // 50 of 92 pixels
        {"header", document.all("header").at(document.all("header").size() - 2)->text, "公司名称"},
    };
    for (const auto &[what, found, expected] : cases)
        QVERIFY2(found == expected, qPrintable(QString("%1: %2 instead of %3").arg(what, found, expected)));
}

QTEST_GUILESS_MAIN(TestXlsLibreOffice)
#include "test_xls_libreoffice.moc"
