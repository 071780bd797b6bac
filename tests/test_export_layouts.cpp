// uses: xls
// runs once: it opens no database.

// Checks where the items of a layout land on the sheet.

#include "exportedlayouts.h"
#include "wrongnames.h"

using Style = PageLayout::Style;
using Units = PageLayout::Units;
using Numbers = QList<double>;

static PageLayout grid()
{
    PageLayout layout = layoutOf({{"东", "甲", Decimal(10)}, {"东", "乙", Decimal(20)}, {"西", "丙", Decimal(5)}});
    layout.style = Style::Grid;
    layout.header = bandOf({label("客户", spot(0, 600), "client_t"), label("金额", spot(610, 300), "amount_t")});
    layout.detail = bandOf({field("client", spot(0, 600)), field("amount", spot(610, 300))});
    layout.summary = bandOf({total("amount", spot(610, 300))});
    return layout;
}

static PageLayout grouped()
{
    PageLayout layout = grid();
    layout.detail = bandOf({label("", spot(0, 600)), field("amount", spot(610, 300))});
    for (const QString name : {"region", "client"})
        layout.groups << PageGroup{{name}, bandOf({field(name, spot(0, 600))}), layout.summary};
    return layout;
}

// A title and a date stand above captions in two rows, of which the first and the last take both.
static PageLayout ruledForm()
{
    PageLayout layout = layoutOf({{"东", "甲", Decimal(10)}, {"西", "乙", Decimal::parse("1234567.5")}});
    const auto centred = [](const QString &text, const QRect &place, const QString &name) {
        PageItem item = label(text, place, name);
        item.align = int(Qt::AlignHCenter);
        return item;
    };
    layout.header = {
        450,
        {centred("销售汇总表", {100, 10, 1200, 120}, "report_title"), centred("销售", {420, 160, 860, 78}, "sales_t"),
         centred("地区", {120, 160, 260, 78}, "region_t"), centred("客户", {420, 260, 360, 78}, "client_t"),
         centred("金额", {820, 260, 460, 78}, "amount_t"), label("备注", {1320, 260, 260, 78}, "note_t"),
         rule(100, 150, 1600, 150, 8), rule(400, 250, 1300, 250), rule(100, 446, 1600, 446), rule(800, 250, 800, 446)}};
    for (const int x : {100, 400, 1300, 1600})
        layout.header.items << rule(x, 446, x, 150); // It is drawn from the bottom up.
    layout.detail = bandOf({field("region", spot(120, 260)), field("client", spot(420, 360)),
                            field("amount", spot(820, 460)), rule(100, 96, 1600, 96)});
    layout.detail.items[2].align = int(Qt::AlignRight);
    layout.detail.items[3].penStyle = Qt::DotLine;
    layout.detail.items[3].colour = QColor(Qt::red);
    for (const int x : {100, 400, 800, 1300, 1600})
        layout.detail.items << rule(x, 0, x, 96);
    return layout;
}

static PageLayout listOf(const QStringList &clients)
{
    PageLayout layout = layoutOf({});
    for (const QString &client : clients)
        layout.rows << QVariantList{"", client, Decimal(1)};
    layout.detail = bandOf({field("client", spot(0, 300))});
    return layout;
}

static QList<int> pageBreaks(const ExportedLayout &sheet)
{
    QList<int> rows;
    for (const BiffRecord &breaks : sheet.file.all(0x001B)) {
        for (int i = 0; i < breaks.at<quint16>(0); ++i)
            rows << breaks.at<quint16>(2 + 6 * i);
    }
    return rows;
}

class ExportLayoutsTest : public QObject
{
    Q_OBJECT

private slots:
    void aGroupedGrid()
    {
        const ExportedLayout sheet = exportOf(grouped());
        QCOMPARE(sheet.rows, QStringList({"客户|金额", "东", "甲", "|#10", "|#10", "乙", "|#20", "|#20", "|#30", "西",
                                          "丙", "|#5", "|#5", "|#5", "|#35"}));
        QCOMPARE(sheet.widths(), Numbers({20, 10}));
        QCOMPARE(sheet.heights(), Numbers(15, 20));
        QCOMPARE(sheet.lines("A1 B2 A15 C1 A16"), "1111 1111 1111 0000 0000");
        QVERIFY(sheet.merged.isEmpty() && pageBreaks(sheet).isEmpty() && sheet.file.all(0x0041).isEmpty());
    }

    void aReportWithoutRowsKeepsItsTrailers()
    {
        PageLayout layout = grouped();
        layout.rows.clear();
        layout.footer = bandOf({label("制表", spot(0, 600))});
        const ExportedLayout sheet = exportOf(layout);
        QCOMPARE(sheet.rows, QStringList({"客户|金额", "|#0", "|#0", "|#0", "制表"}));
        QCOMPARE(sheet.lines("A4 A5"), "1111 0000");
    }

    void groupsThatDoNotBreak()
    {
        n_cst_xlsexport exporter;
        exporter.of_setgroupbreaks(false);
        QCOMPARE(exportOf(grouped(), exporter).rows,
                 QStringList({"客户|金额", "东", "甲", "|#10", "|#20", "|#5", "|#5", "|#5", "|#35"}));
    }

    void groupsOnNewPages()
    {
        PageLayout two = grouped();
        two.groups[0].newPage = true;
        PageLayout one = two;
        one.groups.removeLast();

        // The single level must leave nothing behind in the exporter.
        const n_cst_xlsexport exporter;
        const ExportedLayout single = exportOf(one, exporter);
        QCOMPARE(single.rows, QStringList({"客户|金额", "东", "|#10", "|#20", "|#5", "|#5", "|#35"}));
        QCOMPARE(pageBreaks(single), QList<int>());
        const ExportedLayout both = exportOf(two, exporter);
        QCOMPARE(pageBreaks(both), QList<int>({1, 9}));
        QCOMPARE(both.file.stream, exportOf(two).file.stream);
    }

    void titleRows()
    {
        for (const auto &[option, frozen, rows] : {std::tuple(2, 1, 15), std::tuple(1, 3, 12)}) {
            n_cst_xlsexport exporter;
            exporter.of_setoption1(option);
            const ExportedLayout sheet = exportOf(grouped(), exporter);
            QCOMPARE(sheet.rows.size(), rows);
            QCOMPARE(sheet.file.all(0x0041).value(0).at<quint16>(2), frozen);
            QCOMPARE(sheet.file.all(0x0018).value(0).at<quint16>(21), frozen - 1); // This is the last repeated row.
        }
    }

    void aHiddenColumnTakesItsCaptionAndSums()
    {
        PageLayout layout = grouped();
        layout.detail.items << field("region", spot(920, 300));
        layout.detail.items[1].visible = false;
        layout.header.items << label("地区", spot(920, 300), "region_t");
        QCOMPARE(exportOf(layout).rows, QStringList({"客户|地区", "东", "甲", "|东", "乙", "|东", "西", "丙", "|西"}));
        layout.style = Style::Plain;
        QCOMPARE(exportOf(layout).rows.value(0), "客户|金额|地区");
    }

    void whatIsLeftOut()
    {
        PageLayout layout = layoutOf();
        layout.header = bandOf({label("甲", spot(0, 200), "sys_lastcol"),
                                label("太低", {300, RowHeight + 1, 200, 50}),
                                {.type = PageItem::Picture, .place = spot(600, 200)}});
        layout.foreground = {label("底纹", spot(300, 200), "sys_back"), label("前景", spot(900, 200))};
        layout.detail = bandOf({field("client", spot(0, 200)), label("末列", spot(1200, 200), "sys_lastcol")});
        layout.summary = {10, {label("收起", {0, 0, 200, 8})}};
        layout.footer = {11, {field("client", {0, 0, 200, 8})}}; // The same column shows a second time.
        QCOMPARE(exportOf(layout).rows, QStringList({"甲|前景", "甲", "甲"}));
    }

    void aPlaceIsAskedOnceForTheCurrentRow()
    {
        PageLayout layout = listOf({"甲", "乙"});
        layout.currentRow = 1;
        QStringList asked;
        layout.detail.items << label("注", spot(900, 100));
        layout.detail.items[0].placeOf = [&](const PageRow &row) {
            asked << row.value("client").toString();
            return spot(1200, 300);
        };
        QCOMPARE(exportOf(layout).rows, QStringList({"注|甲", "注|乙"}));
        QCOMPARE(asked, QStringList("乙"));
    }

    void unitsAndPage()
    {
        const struct {
            Units units;
            int width, height, margin, pen;
            double inches;
        } cases[] = {{Units::Layout, 600, 147, 300, 6, 0.728},
                     {Units::Pixels, 140, 40, 96, 2, 0.9984},
                     {Units::ThousandthsOfInch, 1460, 417, 250, 21, 0.25},
                     {Units::HundredthsOfMillimetre, 3705, 1058, 2540, 53, 1}};
        for (const auto &c : cases) {
            PageLayout layout = layoutOf();
            layout.units = c.units;
            layout.detail = {c.height,
                             {field("client", {0, 0, c.width, c.height}), rule(0, c.height, c.width, c.height, c.pen)}};
            layout.setup = {{14800, 21000}, true, {c.margin, 2 * c.margin, 0, 0}};
            layout.zoom = 80;
            const ExportedLayout sheet = exportOf(layout);
            QCOMPARE(sheet.widths(), Numbers{20});
            QCOMPARE(sheet.heights(), Numbers{30});
            QCOMPARE(sheet.lines("A1"), "0002");
            QCOMPARE(sheet.file.all(0x0026).value(0).at<double>(0), c.inches);
            QCOMPARE(sheet.file.all(0x0028).value(0).at<double>(0), 2 * c.inches);
            const BiffRecord setup = sheet.file.all(0x00A1).value(0);
            QCOMPARE(QList<int>({setup.at<quint16>(0), setup.at<quint16>(2), setup.at<quint16>(10) & 2}),
                     QList<int>({11, 80, 0}));
            QCOMPARE(sheet.file.hex(0x0081), "81000200c104"); // Unlike a list, it isn't fitted to the page.
        }
    }

    void aZoomOutOfRangeIsRefusedButTheFileIsStored()
    {
        PageLayout layout = grid();
        layout.zoom = 5;
        layout.setup.paper = {24100, 14000};
        const BiffRecord setup =
            exportOf(layout, {}, {"Print scale scale outside range: 10-400"}).file.all(0x00A1).value(0);
        QCOMPARE(setup.at<quint16>(0), 0);
        QCOMPARE(setup.at<quint16>(2), 100);
    }

    void aRuledForm()
    {
        n_cst_xlsexport exporter;
        exporter.of_setlinecolumns(true);
        const ExportedLayout sheet = exportOf(ruledForm(), exporter);
        QCOMPARE(sheet.rows,
                 QStringList({"销售汇总表", "地区|销售||备注", "|客户|金额", "东|甲|#10", "西|乙|#1234567.5"}));
        QCOMPARE(sheet.merged, QStringList({"A1:E1", "A2:A3", "B2:C2", "D2:D3"}));
        QCOMPARE(sheet.widths(), Numbers({10, 13.3, 16.7, 10}));
        QCOMPARE(sheet.heights(), Numbers({32.75, 20.5, 40, 20, 20})); // A row between two lines is as high as the gap.
        QCOMPARE(sheet.lines("A1 A2 B2 B3 C3 D2"), "0002 1001 1001 1001 1001 1101");
        QCOMPARE(sheet.lines("A4 D4 E4"), "1004 1104 0000");
        QCOMPARE(sheet.look("A4").bottomColour, "#ff0000");
        QVERIFY(sheet.look("A2").wrap && !sheet.look("B2").wrap);
    }

    void twoItemsInOneRuledCell()
    {
        PageLayout layout = ruledForm();
        layout.summary = bandOf({label("合计", spot(120, 100)), total("amount", spot(820, 200)), rule(100, 0, 100, 96),
                                 rule(800, 0, 800, 96), rule(1600, 0, 1600, 96), rule(100, 96, 1600, 96)});
        n_cst_xlsexport exporter;
        exporter.of_setlinecolumns(true);
        QCOMPARE(exportOf(layout, exporter).merged.mid(4), QStringList({"A6:B6", "C6:D6"}));

        // Neither takes the whole cell now, and each keeps the columns that it touches.
        layout.summary.items << label("元", spot(1320, 100));
        const ExportedLayout sheet = exportOf(layout, exporter);
        QCOMPARE(sheet.rows.value(5), "合计||#1234577.5|元");
        QCOMPARE(sheet.merged.mid(4), QStringList("A6:B6"));
    }

    void aGroupBeginsOnlyWithADetailBand()
    {
        PageLayout layout = grouped();
        layout.rowsPerDetail = 2;
        layout.groups.removeFirst();
        layout.groups[0].trailer = {};
        layout.detail = bandOf({field("amount", spot(0, 600)), field("amount", spot(610, 300))});
        layout.detail.items[1].rowInDetail = 2;
        QCOMPARE(exportOf(layout).rows, QStringList({"客户|金额", "甲", "#10|#20", "丙", "#5", "|#35"}));
    }

    void withoutTheAnalysisColumnsFollowTheItems()
    {
        QCOMPARE(exportOf(ruledForm()).widths(), Numbers({10, 13.3, 16.7, 8.7}));
    }

    void linesAndTheirTags()
    {
        PageLayout layout = layoutOf();
        layout.detail = bandOf({rule(0, 2, 300, 2, 11), label("上", spot(0, 300)), rule(0, 98, 300, 98),
                                rule(0, 196, 300, 196), label("下", spot(0, 300, 2)), rule(0, 290, 300, 290)},
                               3);
        layout.detail.items[2].penStyle = Qt::DashLine;
        layout.detail.items[5].tag = "paper";
        const ExportedLayout sheet = exportOf(layout);
        QCOMPARE(sheet.rows, QStringList({"上", "", "下"})); // The empty gap between two lines keeps its row.
        QCOMPARE(sheet.lines("A1 A2 A3"), "0053 0001 0001");

        n_cst_xlsexport exporter;
        exporter.of_setlinetag(" paper ");
        QCOMPARE(exportOf(layout, exporter).lines("A1 A2 A3"), "0053 0001 0000");
    }

    void tolerances()
    {
        PageLayout layout = layoutOf();
        layout.header = bandOf({label("一", spot(0, 20)), rule(0, 68, 300, 68)});
        layout.detail = bandOf({label("二", spot(30, 300))});
        n_cst_xlsexport exporter;
        const ExportedLayout usual = exportOf(layout, exporter);
        QCOMPARE(usual.widths().size(), 1);
        QCOMPARE(usual.lines("A1"), "0001");

        exporter.of_settolerance(29, 0);
        QCOMPARE(exportOf(layout, exporter).rows, QStringList({"一", "|二"}));
        QCOMPARE(exportOf(layout, exporter).lines("A1"), "0001");
        exporter.of_settolerance(-1, 19);
        QCOMPARE(exportOf(layout, exporter).lines("A1 B1"), "0010 0010");
    }

    void theFrame()
    {
        PageLayout layout = grid();
        layout.style = Style::Plain;
        n_cst_xlsexport exporter;
        QCOMPARE(exportOf(layout, exporter).lines("A1 A2 B5"), "0000 0000 0000");
        exporter.of_settableframe(true);
        QCOMPARE(exportOf(layout, exporter).lines("A1 A2 B5"), "1111 1111 1111");

        layout.header.items[0].name = layout.header.items[1].name = "caption";
        QCOMPARE(exportOf(layout, exporter).lines("A1 A2 B5"), "0000 1111 1111");
        exporter.of_setoption3(true, "caption", "client");
        QCOMPARE(exportOf(layout, exporter).lines("A1 B4 B5"), "1111 1111 0000");
    }

    void anEmptyFirstColumn()
    {
        n_cst_xlsexport exporter;
        exporter.setFirstColumn(2);
        const ExportedLayout sheet = exportOf(grid(), exporter);
        QCOMPARE(sheet.rows.value(1), "|甲|#10");
        QCOMPARE(sheet.widths().mid(1), Numbers({20, 10}));
        QCOMPARE(sheet.lines("A1 B1 C1"), "0000 1111 1111");
    }

    void stretchedCaptions()
    {
        PageLayout layout = grid();
        layout.header =
            bandOf({label("汇总", spot(0, 910), "report_title"), label("本月", spot(610, 300, 1), "month_t"),
                    label("客户", spot(0, 600, 2), "client_t"), label("金额", spot(610, 300, 2), "amount_t")},
                   3);
        QCOMPARE(exportOf(layout).rows.mid(0, 3), QStringList({"汇总", "|本月", "客户|金额"}));

        n_cst_xlsexport exporter;
        exporter.of_setoption2(true, {});
        const ExportedLayout sheet = exportOf(layout, exporter);
        QCOMPARE(sheet.rows.mid(0, 3), QStringList({"汇总", "客户|本月", "|金额"}));
        QCOMPARE(sheet.merged, QStringList({"A1:B1", "A2:A3"}));
        QCOMPARE(sheet.lines("A1 B2"), "0000 1111");

        exporter.of_setoption2(true, " Amount_T ");
        QCOMPARE(exportOf(layout, exporter).lines("B2 B3"), "0000 1111");
        exporter.of_setoption2(true, "report_title");
        layout.header.items[2].place = spot(0, 600, 1);
        QCOMPARE(exportOf(layout, exporter).lines("A1 B2"), "0000 1111"); // The frame never takes in the title.
    }

    void aCrosstab()
    {
        PageLayout layout = layoutOf();
        layout.style = Style::Crosstab;
        layout.headerLevels = {
            bandOf({label("2026年", spot(310, 610))}),
            bandOf({label("地区", spot(0, 300)), label("一月", spot(310, 300)), label("合计", spot(620, 300))})};
        layout.headerLevels[1].background = QColor(Qt::yellow);
        layout.foreground = {label("销售", spot(0, 300))};
        layout.detail =
            bandOf({field("region", spot(0, 300)), field("amount", spot(310, 300)), total("amount", spot(620, 300))});
        const ExportedLayout sheet = exportOf(layout);
        QCOMPARE(sheet.rows, QStringList({"销售|2026年", "地区|一月|合计", "东|#10|#10"}));
        QCOMPARE(sheet.merged, QStringList("B1:C1"));
        QCOMPARE(sheet.heights(), Numbers({22, 20, 20}));
        QCOMPARE(sheet.lines("A1 C2 C3"), "1111 1111 1111");
        QCOMPARE(sheet.look("A1").fill + sheet.look("A2").fill, "#ffff00");

        PageLayout outer = layoutOf();
        outer.detail = bandOf({nestedItem(layout, {0, 0, 1000, 90})});
        QCOMPARE(exportOf(outer).rows.mid(1), sheet.rows);
    }

    // The detail band has columns at 0, 400 and 800, and two items of the header claim the same one.
    void neighboursThatClash()
    {
        const struct {
            QRect left, right;
            const char *row;
            QStringList merged;
        } cases[] = {
            {spot(0, 450), spot(800, 300), "左||右", {"A1:B1"}},               // They do not clash.
            {spot(0, 450), spot(400, 300), "左|右", {}},                       // The left one is cut back.
            {spot(0, 600), spot(400, 300), "左                右", {"A1:B1"}}, // They share a cell.
        };
        for (const auto &c : cases) {
            PageLayout layout = layoutOf();
            layout.header = bandOf({label("左", c.left), label("右", c.right)});
            layout.detail = bandOf({label("a", spot(0, 300)), label("b", spot(400, 300)), label("c", spot(800, 300))});
            const ExportedLayout sheet = exportOf(layout);
            QCOMPARE(sheet.rows.value(0), c.row);
            QCOMPARE(sheet.merged, c.merged);
        }
    }

    // Items of the footer open no columns, so they can begin in the middle of one.
    void neighboursWithinAColumn()
    {
        const struct {
            QRect left, right;
            const char *row;
            QStringList merged;
        } cases[] = {
            {spot(0, 200), spot(301, 400), "左|右", {}},             // The right one moves on.
            {spot(0, 99), spot(100, 400), "左  右", {}},             // The right one is shortened.
            {spot(0, 130), spot(260, 100), "左      右", {}},        // They share a cell and keep their gap.
            {spot(0, 130), spot(260, 300), "左      右", {"A2:B2"}}, // They share one area.
            {spot(0, 30), spot(530, 100), "左|    右", {}},          // The right one is only indented.
        };
        for (const auto &c : cases) {
            PageLayout layout = layoutOf();
            layout.detail = bandOf({label("a", spot(0, 300)), label("b", spot(400, 300)), label("c", spot(800, 300))});
            layout.footer = bandOf({label("左", c.left), label("右", c.right)});
            const ExportedLayout sheet = exportOf(layout);
            QCOMPARE(sheet.rows.value(1), c.row);
            QCOMPARE(sheet.merged, c.merged);
        }
    }

    void anAreaHidesNoValue()
    {
        PageLayout layout = layoutOf();
        layout.units = Units::Pixels;
        layout.detail = {60,
                         {label("高", {0, 0, 140, 50}), label("上", {70, 0, 100, 20}), label("下", {70, 30, 100, 20})}};
        const ExportedLayout sheet = exportOf(layout);
        QCOMPARE(sheet.rows, QStringList({"高" + QString(16, ' ') + "上", "下"}));
        QCOMPARE(sheet.merged, QStringList({"A1:B1", "A2:B2"}));
    }

    void nestedReportsBesideAndBelow()
    {
        PageLayout left = listOf({}), right = listOf({"右"}), below = listOf({"下"});
        left.detail.background = QColor(Qt::yellow);
        right.detail.height = 147;
        right.detail.items << label("界外", spot(401, 100)) << nestedItem(below, spot(0, 100));
        PageLayout layout = layoutOf({{"东", "甲", Decimal(3)}, {"西", "乙", Decimal(1)}});
        layout.detail = bandOf({field("region", spot(0, 300)), nestedItem(below, spot(0, 400, 2), "third"),
                                nestedItem(left, spot(0, 400, 1), "any name"), nestedItem(right, spot(500, 400, 1)),
                                nestedItem(right, spot(500, 400, 2))},
                               3);
        layout.detail.items[2].reportRows = [](const PageRow &row) {
            return QList<QVariantList>(row.number("amount").text().toInt(), {"", row.value("client"), {}});
        };
        layout.summary = bandOf({label("完", spot(0, 300, 3))}, 4);
        const ExportedLayout sheet = exportOf(layout);
        QCOMPARE(sheet.rows, QStringList({"东", "", "甲|右", "甲", "甲", "下|右", "西", "", "乙|右", "下|右", "完"}));
        QCOMPARE(sheet.look("A3").fill + sheet.look("A9").fill, "#ffff00#ffff00");
        QCOMPARE(sheet.look("B3").fill + sheet.look("A6").fill + sheet.look("A7").fill, "");
        QCOMPARE(sheet.heights().mid(2, 5), Numbers({30, 20, 20, 30, 60}));
    }

    void aNestedReportHasNoGroupHeadersFooterOrMerges()
    {
        PageLayout inner = grouped();
        inner.style = Style::Plain;
        inner.header = bandOf({label("标题", spot(0, 910))});
        inner.header.items[0].background = QColor(Qt::yellow);
        inner.detail.background = QColor(Qt::green);
        inner.footer = bandOf({label("制表", spot(0, 600))});
        PageLayout layout = layoutOf();
        layout.detail = bandOf({nestedItem(inner, {0, 0, 1000, 90})});
        const ExportedLayout sheet = exportOf(layout);
        QCOMPARE(sheet.rows,
                 QStringList({"", "标题", "|#10", "|#10", "|#20", "|#20", "|#30", "|#5", "|#5", "|#5", "|#35"}));
        QVERIFY(sheet.merged.isEmpty());
        QCOMPARE(sheet.look("B2").fill + sheet.look("A3").fill + sheet.look("B3").fill, "#ffff00#00ff00#00ff00");
    }

    void nestedReportsThatAreRefused()
    {
        PageLayout pixels = listOf({"像素"}), other = listOf({"图表"}), layout = listOf({"甲"});
        pixels.units = Units::Pixels;
        other.style = Style::Other;
        layout.detail.items << nestedItem(pixels, spot(400, 300), "dw_9") << nestedItem(other, spot(800, 300));
        const QString notice = "当前报表的子数据窗口或嵌套数据窗口的计量单位不一致!\r\n\r\n对象名称：:dw_9\r\n"
                               "报表的计量类型：0\r\n对象的计量类型：1";
        QCOMPARE(exportOf(layout, {}, {notice}).rows, QStringList("甲"));
    }
};

QTEST_MAIN(ExportLayoutsTest)
#include "test_export_layouts.moc"
