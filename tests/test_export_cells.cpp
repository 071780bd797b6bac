// uses: xls
// runs once: it opens no database.

// Checks what the cells of an exported layout hold and how they look. Every case runs twice: with the layout as the
// main report, and nested in another.

#include "exportedlayouts.h"
#include "wrongnames.h"
#include "xls/export/numberformats.h"

using ValueType = PageItem::ValueType;

// A nested report begins in the second row, so the main one gets an empty header to match.
static ExportedLayout sheetOf(PageLayout layout, const n_cst_xlsexport &exporter = {})
{
    QFETCH_GLOBAL(bool, nested);
    PageLayout outer = layoutOf();
    outer.header = bandOf({label("", spot(0, 100), "first_t"), nestedItem(layout, {0, 0, 9000, 90})});
    layout.header = bandOf({outer.header.items[0]});
    ExportedLayout sheet = exportOf(nested ? outer : layout, exporter);
    sheet.rows = sheet.rows.mid(1);
    return sheet;
}

static PageItem computed(const QVariant &value, Kind kind, const QRect &place = spot(0, 300))
{
    return {.type = PageItem::Computed, .place = place, .value = value, .kind = kind};
}

// Each word gives a row, and its two letters are the region and the client.
static PageLayout sparse(const QString &words)
{
    PageLayout layout = layoutOf({});
    for (const QString &word : words.split(' '))
        layout.rows << QVariantList{word.left(1), word.mid(1), Decimal(1)};
    layout.detail =
        bandOf({field("region", spot(0, 300)), field("client", spot(400, 300)), field("amount", spot(800, 300))});
    layout.sparse = {"region", "client", "unknown"};
    return layout;
}

class ExportCellsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase_data()
    {
        QTest::addColumn<bool>("nested");
        QTest::newRow("main") << false;
        QTest::newRow("nested") << true;
    }

    void valuesKeepTheirTypes()
    {
        QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China));
        const QString evening = "2026-03-01 18:00:00";
        const struct {
            QVariant value;
            Kind kind;
            ValueType type;
            QString given;
            QVariant stored;
            QString format;
        } cases[] = {
            {"?", Kind::Text, {}, "", "?", ""},
            {"!", Kind::Text, {}, "@@-@", "!", ""},
            {" \"甲\" ", Kind::Text, {}, "0.00", " \"甲\" ", ""},
            {"  ", Kind::Text, {}, "", {}, ""},
            {Decimal::parse("-0.125"), Kind::Number, {}, "", -0.125, ""},
            {Decimal(), Kind::Number, {}, "", {}, ""},
            {qint64(20260301001), Kind::Integer, {}, "", 20260301001.0, ""},
            {Decimal(5), Kind::Number, {}, "[Currency];-[currency];'零';0", 5.0, "¥#,##0.00;-¥#,##0.00;\"零\";0"},
            {Decimal(5), Kind::Number, {}, "[General]", 5.0, ""},
            {Decimal(7), Kind::Number, ValueType::Text, "", "7", ""},
            {"12.5", Kind::Text, ValueType::Number, "", 12.5, ""},
            {"面议", Kind::Text, ValueType::Number, "", "面议", ""},
            {evening, Kind::Moment, {}, "", 46082.75, "yyyy-mm-dd hh:mm"},
            {"2026-03-01 00:00:00", Kind::Moment, {}, "", 46082.0, "yyyy-mm-dd"},
            {QDate(2026, 3, 1), Kind::Moment, {}, "[date] [time]", 46082.0, "dd.mm.yyyy hh:mm"},
            {evening, Kind::Moment, {}, "[general]", 46082.75, "dd.mm.yyyy hh:mm"},
            {evening, Kind::Moment, ValueType::Date, "@", 46082.0, "dd.mm.yyyy"},
            {evening, Kind::Moment, ValueType::Time, "", 0.75, "hh:mm"},
            {QTime(6, 0), Kind::Text, ValueType::Time, "[general]", 0.25, "hh:mm"},
            {"2026-02-30 00:00:00", Kind::Moment, {}, "", "2026-02-30 00:00:00", ""},
            {"1899-01-01", Kind::Moment, {}, "", "1899-01-01", ""},
            {"", Kind::Moment, {}, "", {}, ""},
        };
        for (const auto &c : cases) {
            PageLayout layout = layoutOf();
            layout.detail = bandOf({computed(c.value, c.kind)});
            layout.detail.items[0].valueType = c.type;
            layout.detail.items[0].format = c.given;
            const ExportedSheet::Cell cell = sheetOf(layout).cells.value(1).value(0);
            QCOMPARE(cell.value.typeId(), c.stored.typeId());
            QCOMPARE(cell.value, c.stored);
            QCOMPARE(cell.format, c.format);
        }
    }

    void aCodeTableGivesTexts()
    {
        PageLayout layout = layoutOf({{"", "", Decimal(1)}, {"", "", Decimal(2)}, {"", "", Decimal(3)}});
        layout.detail = bandOf({field("amount", spot(0, 300))});
        layout.detail.items[0].codes = {{"1", "现金"}, {"2", "002"}};
        QCOMPARE(sheetOf(layout).rows, QStringList({"现金", "002", "#3"}));
    }

    void propertiesChangeByRow()
    {
        const auto either = [](auto first, auto second) {
            return [=](const PageRow &row) { return row.row == 0 ? first : second; };
        };
        PageLayout layout =
            layoutOf({{"东", "甲", Decimal(10)}, {"西", "乙", Decimal(-20)}, {"南", "丙", Decimal(30)}});
        layout.detail = bandOf({{.type = PageItem::Column,
                                 .name = "amount",
                                 .place = spot(0, 300),
                                 .visible = [](const PageRow &row) { return row.row < 2; },
                                 .colour = either(QColor(Qt::black), QColor("#c01020")),
                                 .background = either(QColor(Qt::black), QColor(Qt::white)),
                                 .size = either(0.0, 10.5),
                                 .bold = either(false, true),
                                 .italic = either(true, false),
                                 .align = either(int(Qt::AlignHCenter), int(Qt::AlignRight | Qt::AlignTop)),
                                 .format = either(QString(), QString("#,##0")),
                                 .face = either(QString(), QString("黑体")),
                                 .box = true},
                                field("client", spot(400, 300))});
        layout.detail.background = either(QColor("#eeeeee"), QColor());
        const ExportedLayout sheet = sheetOf(layout);
        QCOMPARE(sheet.rows, QStringList({"#10|甲", "#-20|乙", "|丙"}));
        const auto described = [&](int row) {
            const CellLook look = sheet.look('A' + QString::number(row));
            return QStringList{look.font, QString::number(look.align), look.colour, look.fill,
                               sheet.cells[row - 1][0].format}
                .join(',');
        };
        QCOMPARE(described(2), "宋体 9 italic,2,#000000,#eeeeee,0.00");
        QCOMPARE(described(3), "黑体 11 bold,3,#c01020,#ffffff,#,##0");
        QCOMPARE(sheet.look("B2").fill + sheet.look("B3").fill, "#eeeeee");
        QCOMPARE(sheet.lines("A2 A4 B4"), "1111 1111 0000"); // A hidden item keeps its box.
    }

    void aBoxAroundSeveralColouredCells()
    {
        PageLayout layout = layoutOf();
        layout.detail = bandOf({label("a", spot(0, 300)), label("b", spot(400, 300))});
        layout.summary = bandOf({label("合计", spot(0, 700))});
        layout.summary.items[0].box = true;
        layout.summary.background = QColor(Qt::yellow);
        QCOMPARE(sheetOf(layout).lines("A3 B3"), "1111 1111");
    }

    void heightsAndLines()
    {
        PageLayout layout = layoutOf();
        layout.detail = {400,
                         {label("一", {0, 0, 300, 80}), label("二", {0, 98, 300, 80}), label("三", {0, 245, 300, 80}),
                          rule(0, 390, 300, 390), rule(0, 0, 0, 390)}};
        const ExportedLayout sheet = sheetOf(layout);
        QCOMPARE(sheet.heights().mid(1), QList<double>({20, 30, 31.75}));
        QCOMPARE(sheet.lines("A2 A3 A4"), "1000 1000 1001");
    }

    void threeRowsSideBySide()
    {
        PageLayout layout = sparse("a1 b2 c3 d4 e5 f6 g7");
        layout.sparse.clear();
        layout.rowsPerDetail = 3;
        layout.detail.items.clear();
        for (int place = 0; place < 3; ++place) {
            layout.detail.items << field("region", spot(400 * place, 300));
            layout.detail.items.last().rowInDetail = place + 1;
        }
        QCOMPARE(sheetOf(layout).rows, QStringList({"a|b|c", "d|e|f", "g"}));
        layout.rowsPerDetail = 0;
        QCOMPARE(sheetOf(layout).rows.mid(5), QStringList({"f|f|f", "g|g|g"}));
    }

    void sparseColumns()
    {
        n_cst_xlsexport exporter;
        exporter.of_settableframe(true);
        const ExportedLayout sheet = sheetOf(sparse("Xa Xa Xa Xb Yb Yb Zb"), exporter);
        QCOMPARE(sheet.rows, QStringList({"X|a|#1", "||#1", "||#1", "|b|#1", "Y|b|#1", "||#1", "Z|b|#1"}));
        QCOMPARE(sheet.lines("A2 A3 A4 A5 A6 A7 A8"), "1110 1100 1100 1101 1110 1101 1111");
        QCOMPARE(sheet.lines("B2 B3 B4 B5 B6 B7 B8"), "1110 1100 1101 1111 1110 1101 1111");
        QCOMPARE(sheet.lines("C3"), "1111");
        QVERIFY(sheet.merged.isEmpty());
    }

    void sparseColumnsWithinGroups()
    {
        n_cst_xlsexport exporter;
        exporter.of_settableframe(true);
        PageLayout layout = sparse("Xa Xa Ya");
        layout.sparse = {"client"};
        layout.groups = {{.by = {"region"}, .trailer = bandOf({total("amount", spot(800, 300))})}};
        const ExportedLayout sheet = sheetOf(layout, exporter);
        QCOMPARE(sheet.rows, QStringList({"X|a|#1", "X||#1", "||#2", "Y|a|#1", "||#1"}));
        QCOMPARE(sheet.lines("B2 B3 B4 B5"), "1110 1101 1111 1111");
    }

    void theLastRunEndsWithItsBand()
    {
        n_cst_xlsexport exporter;
        exporter.of_settableframe(true);
        PageLayout layout = sparse("Xa Xa");
        layout.detail = bandOf({field("amount", spot(400, 300)), field("region", spot(0, 300, 1))}, 2);
        layout.summary = bandOf({label("完", spot(400, 300))});
        QCOMPARE(sheetOf(layout, exporter).lines("A2 A3 A4 A5 A6"), "1111 1110 1100 1101 1111");
    }

    void aFigureIsJoinedAsItIsShown()
    {
        PageLayout layout =
            layoutOf({{"元", "", Decimal::parse("1200.5")}, {"", "", Decimal(3)}, {"元", "", Decimal()}});
        layout.detail = bandOf({field("amount", spot(0, 300)), field("region", spot(20, 100))});
        layout.detail.items[0].bold = true;
        const ExportedLayout sheet = sheetOf(layout);
        QCOMPARE(sheet.rows, QStringList({"1200.50 元", "#3", "        元"})); // Alone, it stays a figure.
        QCOMPARE(sheet.cells[1][0].format + '|' + sheet.cells[2][0].format, "|0.00");
        QCOMPARE(sheet.look("A2").font, "宋体 9 bold");

        layout.detail =
            bandOf({label("日期", spot(0, 40)), computed("2026-03-01 09:05:00", Kind::Moment, spot(20, 400))});
        QCOMPARE(sheetOf(layout).rows.value(0), "日期2026-03-01 09:05");
    }

    void aFigureAloneGetsNoBlanks()
    {
        PageLayout layout = layoutOf();
        layout.detail = bandOf(
            {field("client", spot(90, 200)), field("amount", spot(90, 200, 1)), label("注", spot(0, 400, 2))}, 3);
        n_cst_xlsexport exporter;
        exporter.of_settolerance(200, 0);
        QCOMPARE(sheetOf(layout, exporter).rows, QStringList({"  甲", "#10", "注"}));
    }

    void formatsAsTexts()
    {
        const struct {
            double number;
            const char *format, *shown;
        } cases[] = {
            {-1234567.125, "", "-1234567.125"},
            {-1234567.125, "¥#,##0.00", "-¥1,234,567.13"},
            {-5, "0.0;[Red](0.0);\"零\"", "(5.0)"},
            {0, "0.0;[Red](0.0);\"零;\"", "零;"},
            {0.125, "0.0#%", "12.5%"},
            {7, "000\\#", "007#"},
            {123456789012.34, "0.00_)", "123456789012.34"},
            {46082.75, "yyyy\"年\"m\"月\"d\"日\" h:mm AM/PM", "2026年3月1日 6:00 PM"},
            {46082.5 + 125 / 86400.0, "dd.mm.yy mm:ss", "01.03.26 02:05"},
        };
        for (const auto &c : cases)
            QCOMPARE(xlsexport::shownInFormat(c.number, c.format), c.shown);
    }
};

QTEST_MAIN(ExportCellsTest)
#include "test_export_cells.moc"
