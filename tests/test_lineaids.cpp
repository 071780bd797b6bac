// uses: docbench opsbench temp
// runs once: test_finders.cpp and test_documententry.cpp run the same statements on a server.
// What the mouse finds in the lines of every goods document: a hint for a column, a picker and the stock.
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "opsbench/register.h"
#include "temp/register.h"

#include <QHeaderView>
#include <QTimer>

namespace {

using Hints = QHash<QString, QString>;

const Hints UsualHints = {
    {"splb", "选择分类可以筛选商品名称，新分类名称直接填写保存后更新下拉选项表。"},
    {"spmc", "建议商品名称由 品名+规格或货号 组成，规格、进货价、销售价有差异的同名商品应区分开商品名称。\n"
             "输入商品名称关键字可快速查询，新商品名称直接填写，保存后更新下拉选项表。"},
    {"spbh", "如果使用货号开单功能，请保持货号唯一，一个货号只对应一个商品名称。"},
    {"ggdw", "此栏填写计量单位，新计量单位直接填写保存后更新下拉选项表。"},
    {"spys", "此栏填写外观颜色，新颜色名称直接填写。"},
    {"mdmc", "此栏填写仓库，新仓库名称直接填写保存后更新下拉选项表。"},
    {"ggxh", "此栏填写规格，新规格名称直接填写。"}};
const QString ByRight = "，可以通过用户操作权限设置是否允许查询成本价。";
const QString ByTyping = "，新仓库名称直接填写，保存后更新下拉选项表。";
const Hints Selling = {{"xscb", "双击成本价栏选择进货价格" + ByRight},
                       {"spsj", "双击单价栏选择销售价格，可以在商品目录预先设置销售价格。"}};
const Hints Buying = {{"spjj", "此栏填写商品进货价格" + ByRight}};

// The pickers offer the barcode 691, the selling price 8 and the purchase price 7.
const struct Aids {
    QString types;
    const char *hintLine;
    Hints hints;         // These add to the usual ones or replace them.
    QString picked;      // A double-click on each column puts these values into the line.
    QString tipEnd = {}; // This follows the stock in the tip.
} AllAids[] = {
    {"销售", "st_2", Selling, "sptm=691 spsj=8 xscb=7"},
    {"销售退货", "st_2", Selling, "sptm=691 spsj=8 xscb=-7"},
    {"进货", "st_2", Buying, ""},
    {"库存退货", "st_2", {{"spjj", "双击单价栏选择进货价格" + ByRight}}, "spjj=7"},
    {"库存调拨",
     "st_2",
     {{"mdmc1", "此栏填写出货仓库" + ByTyping},
      {"mdmc2", "此栏填写收货仓库" + ByTyping},
      {"spjj", "此栏填写商品进货价格（双击单价栏可以选择进货价格）" + ByRight}},
     "spjj=7"},
    {"库存损益", "st_1", {{"flag", "选择库存调整方式。"}, {"spjj", Buying["spjj"]}}, "spjj=7"},
    {"库存调价",
     "st_1",
     {{"spjj1", "此栏填写库存商品原进货价格" + ByRight},
      {"spjj2", "此栏填写库存商品新进货价格" + ByRight},
      {"sl", "此栏填写调价库存商品数量。"}},
     "spjj1=7"},
    {"报价单", "st_1", {}, "sptm=691 spsj=8", "最新进货价格：\n6.13"},
    {"采购订单", "st_1", Buying, ""},
    {"领料出库", "st_1", {{"mdmc", "此栏填写领料仓库" + ByTyping}}, "spjj=7"},
    {"成品入库", "st_1", {{"mdmc", "此栏填写成品入库仓库" + ByTyping}}, "spjj=7"},
};

void addApples(const Desk &desk)
{
    desk.party("张三");
    desk.press("cb_1");
    desk.type(0, "spmc", "苹果");
    desk.rows().setShared(0, {{"spjj2", Decimal(5)}, {"mdmc2", "门店"}});
}

QString storedApples(const DocumentKind &kind)
{
    const PreparedAnswers yes({Answer::Yes});
    const Desk desk(kind.window);
    const QString number = desk.number();
    addApples(desk);
    desk.press("cb_3");
    return number;
}

// Scrolls to the cell and returns a point of it in the grid's window, away from the arrow that drops its list.
QPoint placeOf(Grid &grid, int row, const QString &column)
{
    const QModelIndex cell = grid.rows().index(row, grid.rows().column(column));
    grid.scrollTo(cell);
    return grid.viewport()->mapTo(grid.window(), grid.visualRect(cell).topLeft() + QPoint(8, 8));
}

QPoint captionAbove(const Grid &grid, QPoint place)
{
    return {place.x(), grid.horizontalHeader()->mapTo(grid.window(), QPoint(0, 5)).y()};
}

void verifyHints(const Desk &desk, const char *hintLine, const Hints &own)
{
    QVERIFY(desk.find<QLabel>(hintLine));
    QStringList unseen = own.keys();
    for (const Column &column : desk.grid()->visibleColumns()) {
        const QPoint cell = placeOf(*desk.grid(), 0, column.name);
        desk.find<QLabel>(hintLine)->setText("earlier");
        QTest::mouseMove(desk.window->windowHandle(), captionAbove(*desk.grid(), cell));
        QCOMPARE(desk.text(hintLine), "earlier");
        QTest::mouseMove(desk.window->windowHandle(), cell);
        const QString hint = own.value(column.name, UsualHints.value(column.name));
        QCOMPARE(column.name + desk.text(hintLine), column.name + (hint.isEmpty() ? "earlier" : "提示：" + hint));
        unseen.removeOne(column.name);
    }
    QCOMPARE(unseen, QStringList());
}

// Double-clicks the cell and then the last row of any picker that opens. Returns whether one did.
bool pickAt(const Desk &desk, QPoint place)
{
    bool opened = false;
    QTimer person;
    person.callOnTimeout([&] {
        QWidget *picker = QApplication::activeModalWidget();
        if (!picker || !picker->isActiveWindow())
            return;
        person.stop();
        opened = true;
        Grid &list = *picker->findChild<Grid *>();
        const QString column = list.rows().has("spsj2") ? "spsj2" : list.visibleColumns().first().name;
        QTest::mouseDClick(picker->windowHandle(), Qt::LeftButton, {}, placeOf(list, list.rows().count() - 1, column));
        picker->close();
    });
    person.start(1);
    desk.window->activateWindow();
    if (QTest::qWaitForWindowActive(desk.window))
        QTest::mouseDClick(desk.window->windowHandle(), Qt::LeftButton, {}, place);
    return opened;
}

// Clicks there and returns what the balloon says.
QString tipAt(const Desk &desk, QPoint place)
{
    QCursor::setPos(desk.window->mapToGlobal(place));
    QTest::mouseClick(desk.window->windowHandle(), Qt::LeftButton, {}, place);
    const auto *balloon = desk.find<QWidget>("gnv_tooltipbox");
    if (!balloon || !balloon->isVisible())
        return {};
    return balloon->accessibleName() + balloon->accessibleDescription().remove('\r').trimmed();
}

} // namespace

class LineAidsTest : public QObject
{
    Q_OBJECT

    static void addWindows()
    {
        QTest::addColumn<int>("index");
        QTest::addColumn<bool>("amends");
        for (int index = 0; index < int(std::size(AllAids)); ++index) {
            QTest::newRow(qPrintable(AllAids[index].types)) << index << false;
            QTest::newRow(qPrintable(AllAids[index].types + " amended")) << index << true;
        }
    }
    static const Aids &aids()
    {
        QFETCH(int, index);
        return AllAids[index];
    }

    // Opens the window of the current row with a line of apples, of which there have been no movements.
    static std::unique_ptr<Desk> sitDown()
    {
        QFETCH(bool, amends);
        const DocumentKind &kind = documentKind(aids().types);
        auto desk =
            amends ? std::make_unique<Desk>(kind.amendWindow, storedApples(kind)) : std::make_unique<Desk>(kind.window);
        if (!amends)
            addApples(*desk);
        if (!QTest::qWaitForWindowActive(desk->window))
            qFatal("the window stays inactive");
        database().run("delete from stock_log");
        return desk;
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerTempWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    void aColumnExplainsItself_data() { addWindows(); }
    void aColumnExplainsItself() { verifyHints(*sitDown(), aids().hintLine, aids().hints); }

    void theOpeningStockHasTheUsualHints()
    {
        const Desk desk("w_ware_stock_setvalue");
        addApples(desk);
        verifyHints(desk, "st_2", {});
    }

    void aDoubleClickPicks_data() { addWindows(); }
    void aDoubleClickPicks()
    {
        const auto desk = sitDown();
        store("commod_sptm", {{"spmc", "苹果"}, {"sptm", "691"}});
        store("stock_log", {{"spmc", "苹果"}, {"types", "进货"}, {"jhsl", Decimal(1)}, {"spjj", Decimal(7)}});
        database().run("update commod set spsj2=?", {Decimal(8)});
        QStringList picked;
        for (const Column &column : desk->grid()->visibleColumns()) {
            desk->grid()->go(0); // The box of a narrow cell with a list would reach over this one.
            const QPoint cell = placeOf(*desk->grid(), 0, column.name);
            if (!pickAt(*desk, cell))
                continue;
            picked << column.name + '=' + desk->cells(0, column.name);
            QVERIFY(!pickAt(*desk, cell + QPoint(0, desk->grid()->rowHeight(0) * 2))); // There is no line.
        }
        QStringList expected = aids().picked.split(' ', Qt::SkipEmptyParts);
        expected.sort();
        picked.sort();
        QCOMPARE(picked.join(' '), expected.join(' '));
    }

    void aClickTellsTheStock_data() { addWindows(); }
    void aClickTellsTheStock()
    {
        const auto desk = sitDown();
        database().run("update commod set spjj=?", {Decimal::parse("6.125")});
        const auto receive = [](const char *warehouse, const char *quantity) {
            store("stock_log", {{"spmc", "苹果"}, {"mdmc", warehouse}, {"jhsl", Decimal::parse(quantity)}});
        };
        const QPoint cell = placeOf(*desk->grid(), 0, "ggdw");
        QCOMPARE(tipAt(*desk, cell + QPoint(0, desk->grid()->rowHeight(0) * 2)), "");

        receive("仓库", "2"); // This is the least that the shop wants to have.
        QCOMPARE(tipAt(*desk, cell), ("库存合计：2\n库存不足\n" + aids().tipEnd).trimmed());
        receive("门店", "0.346");
        QCOMPARE(tipAt(*desk, cell), ("库存合计：2.35\n\n" + aids().tipEnd).trimmed());
        gstr_right[rt_hide_cost] = "Y";
        QCOMPARE(tipAt(*desk, cell), "库存合计：2.35");
    }
};

QTEST_MAIN(LineAidsTest)
#include "test_lineaids.moc"
