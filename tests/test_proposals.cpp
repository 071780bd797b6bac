// uses: docbench opsbench
// What the program proposes for a line of goods. The earlier documents are entered in the real windows too, and each
// price, warehouse and client is named once, so that nothing agrees by luck.
#include "books/names.h"
#include "books/posting.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "opsbench/register.h"
#include "runtime/controls/questions.h"

namespace {

// Opens a window and fills in a document such as "销售 老王 杯子 xssl=2 + 盘子 spsj=0". "-" stands for no party.
std::unique_ptr<Desk> fillIn(const QString &document)
{
    const QStringList words = document.split(' ');
    auto desk = std::make_unique<Desk>(documentKind(words[0]).window);
    const bool isRepair = words[0] == "维修";
    if (!isRepair)
        desk->party(words[1]);
    auto *grid = desk->find<Grid>(isRepair ? "dw_2" : "dw_1");
    for (const QString &line : words.mid(2).join(' ').split(" + ")) {
        desk->press(isRepair ? "cb_2" : "cb_1");
        for (const QString &cell : ("spmc=" + line).split(' '))
            desk->type(grid, grid->rows().count() - 1, cell.section('=', 0, 0), cell.section('=', 1));
    }
    return desk;
}

// Saves the documents, which are parted by "; ", and returns the number of the last one.
QString enter(const QString &documents)
{
    QString number;
    for (const QString &document : documents.split("; ", Qt::SkipEmptyParts)) {
        const PreparedAnswers person({Answer::Yes});
        const auto desk = fillIn(document);
        number = desk->number();
        desk->press("cb_3");
        if (liveWindow(documentKind(document.section(' ', 0, 0)).window))
            qFatal("%s", qPrintable(document));
    }
    return number;
}

// Returns cells of the last line, as "10 东库".
QString cells(const Desk &desk, const QString &columns)
{
    const Grid *parts = desk.find<Grid>("dw_2");
    const Rows &rows = parts ? parts->rows() : desk.rows();
    QStringList result;
    for (const QString &name : columns.split(' '))
        result << (column(name).kind == Kind::Number ? rows.number(rows.count() - 1, name).text()
                                                     : rows.text(rows.count() - 1, name));
    return result.join(' ');
}

// Types a name into the party's box and leaves it.
void correctParty(const Desk &desk, const QString &name)
{
    auto *box = desk.find<ChoiceBox>("ddlb_1");
    box->lineEdit()->selectAll();
    box->lineEdit()->insert(name);
    box->settle();
}

// The last warehouse to get some has the fewest.
const QString CupsInThreePlaces = "进货 厂家 杯子 jhsl=60 mdmc=东库; 库存调拨 - 杯子 dbsl=9 mdmc1=东库 mdmc2=西库; "
                                  "库存调拨 - 杯子 dbsl=5 mdmc1=东库 mdmc2=中库; ";

} // namespace

class ProposalsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerChooser("w_printchoose", [](const Record &) { return std::nullopt; });
    }
    void init()
    {
        openFreshSet();
        store("commod", {{"spmc", "杯子"}, {"spjj", Decimal(6)}, {"spsj1", Decimal(10)}});
        store("commod", {{"spmc", "盘子"}, {"spjj", Decimal(300)}, {"spsj1", Decimal(380)}});
    }
    void cleanup() { closeWindowsAndBooks(); }

    void theWarehouse_data()
    {
        QTest::addColumn<QString>("earlier");
        QTest::addColumn<QString>("document");
        QTest::addColumn<QString>("warehouse");
        const QString cups = CupsInThreePlaces, plates = "进货 厂家 盘子 jhsl=9 mdmc=南库; ";
        const QString fromWest = "销售 老王 杯子 mdmc=西库; ", fromEast = "销售 小李 杯子 mdmc=东库; ";
        const QString fromMiddle = "销售 小李 杯子 mdmc=中库; ", onlyPlates = "销售 老王 盘子 mdmc=南库; ";
        const std::array<QString, 4> cases[] = {
            {"most cups are there", cups, "销售 老王 杯子", "东库"},
            {"the client's last three sales", cups + "销售 老王 杯子 mdmc=东库; " + fromWest.repeated(3) + fromMiddle,
             "销售 老王 杯子", "西库"},
            {"one of the three was from elsewhere",
             cups + "销售 老王 杯子 mdmc=东库; " + fromWest.repeated(2) + fromMiddle, "销售 老王 杯子", "中库"},
            {"a new client is served like the last one", cups + plates + fromMiddle + "销售 小李 盘子 mdmc=西库",
             "销售 老王 杯子", "西库"},
            {"the client's warehouse has none", cups + plates + "销售 小李 杯子 mdmc=西库; " + onlyPlates,
             "销售 老王 杯子", "西库"},
            {"nor has that of the latest sale", cups + plates + "销售 小李 杯子 mdmc=北库; " + onlyPlates,
             "销售 老王 杯子", "东库"},
            {"none has any", fromWest + "销售 小李 盘子 mdmc=南库", "销售 小李 杯子", "西库"},
            {"a return", cups + fromWest + fromEast, "销售退货 老王 杯子", "西库"},
            {"a return of what was never sold", plates, "销售退货 老王 盘子", "南库"},
            {"bought where it always was", plates, "进货 厂家 盘子", "南库"},
            {"bought where it was of late", cups, "进货 厂家 杯子", "仓库"},
            {"typed in the line above", plates, "进货 厂家 杯子 mdmc=北库 + 杯子 + 盘子", "北库"},
            {"proposed in the line above", cups + plates, "进货 厂家 盘子 + 杯子", "仓库"},
            {"new goods after it", plates, "进货 厂家 盘子 + 碗", "仓库"},
            {"typed before the goods", plates, "进货 厂家 杯子 mdmc=北库 spmc=盘子", "北库"},
            {"sent back", plates, "库存退货 厂家 盘子", "南库"},
            {"counted", plates, "库存损益 - 盘子", "南库"},
            {"issued", plates, "领料出库 - 盘子", "南库"},
        };
        for (const auto &[name, earlier, document, warehouse] : cases)
            QTest::newRow(qPrintable(name)) << earlier << document << warehouse;
    }
    void theWarehouse()
    {
        QFETCH(QString, earlier);
        QFETCH(QString, document);
        enter(earlier);
        QTEST(cells(*fillIn(document), "mdmc"), "warehouse");
    }

    void scannedGoodsAreProposedLikeNamedOnes()
    {
        enter(CupsInThreePlaces + "销售 老王 杯子 spsj=12 zk=50 mdmc=西库");
        for (const auto &[types, expected] : {std::pair("销售", "12 西库"), {"销售退货", "6 西库"}}) {
            QList<std::optional<Record>> scans = {goodsNamed("杯子"), std::nullopt};
            registerChooser("w_sptm_query", [&](const Record &) { return scans.takeFirst(); });
            const Desk desk(documentKind(types).window);
            desk.party("老王");
            desk.press("cb_5");
            QCOMPARE(desk.cells(0, "spsj mdmc"), expected);
        }
    }

    void theSourceOfATransfer()
    {
        enter("进货 厂家 盘子 jhsl=9 mdmc=南库");
        QCOMPARE(cells(*fillIn("库存调拨 - 盘子 mdmc2=北库"), "mdmc1 mdmc2"), "南库 北库");
    }

    void aBillTakesItsMaterialsWhereTheyAre()
    {
        enter(CupsInThreePlaces + "进货 厂家 盘子 jhsl=9 mdmc=南库");
        for (const char *material : {"盘子", "杯子"})
            store("commod_struct", {{"spmcfl", "礼盒"}, {"spmc", material}, {"sl", Decimal(2)}, {"spjj", Decimal(3)}});
        registerChooser("w_query_struct", [](const Record &) {
            return Record{{"spmcfl", "礼盒"}, {"sl", Decimal(1)}};
        });
        const Desk issue("w_ware_stock_strcuct_ck");
        issue.press("cb_5");
        QCOMPARE(issue.cells(0, "spmc mdmc") + ' ' + issue.cells(1, "spmc mdmc"), "盘子 南库 杯子 仓库");
    }

    // The shop has renamed its warehouse, or has none of that name.
    void theDefaultWarehouseIsTheOldest()
    {
        learnName(Role::Warehouse, "北库");
        database().run("update mdmc_list set mdmc='店面' where mdmc='仓库'");
        for (const char *document : {"进货 厂家 碗", "销售 老王 碗", "销售退货 老王 碗", "库存损益 - 碗", "维修 - 碗"})
            QCOMPARE(cells(*fillIn(document), "mdmc"), "店面");
        QCOMPARE(cells(*fillIn("库存调拨 - 碗"), "mdmc1"), "店面");
        const Desk opening("w_ware_stock_setvalue");
        opening.press("cb_1");
        QCOMPARE(opening.cells(0, "mdmc"), "店面");
        learnName(Role::Warehouse, "仓库");
        QCOMPARE(cells(*fillIn("进货 厂家 碗"), "mdmc"), "仓库");
    }

    void thePrice_data()
    {
        QTest::addColumn<QString>("earlier");
        QTest::addColumn<QString>("document");
        QTest::addColumn<QString>("price");
        const QString paid = "销售 老王 盘子 spsj=570; ", free = "销售 老王 盘子 spsj=0; ";
        const QString discounted = "销售 老王 盘子 spsj=59 zk=80; ", markedDown = "销售 零售客户 盘子 spsj=1 zk=50; ";
        const std::array<QString, 4> cases[] = {
            {"after a free piece", paid + free, "销售 老王 盘子", "570"},
            {"after one at no price", paid + "销售 老王 盘子 spsj=560 zk=0", "销售 老王 盘子", "570"},
            {"a free piece beside it", "销售 老王 盘子 spsj=0 + 盘子 spsj=570", "销售 老王 盘子", "570"},
            {"a quotation", paid + free, "报价单 老王 盘子", "570"},
            {"a repair", paid + free, "维修 - 盘子", "570"},
            {"a return after a free piece", paid + free, "销售退货 老王 盘子", "570"},
            {"a return of free goods", free, "销售退货 老王 盘子", "0"},
            {"only free pieces so far", free, "销售 老王 盘子", "380"},
            {"another client", paid, "销售 小李 盘子", "380"},
            {"a discount", discounted, "销售 老王 盘子", "59"},
            {"a return pays back what was paid", discounted, "销售退货 老王 盘子", "47.2"},
            {"at the counter", markedDown, "销售 零售客户 盘子", "380"},
            {"a quotation at the counter", markedDown, "报价单 零售客户 盘子", "380"},
            {"a return at the counter", markedDown, "销售退货 零售客户 盘子", "380"},
            {"no retail price", "销售 零售客户 碗 spsj=4", "销售 零售客户 碗", "4"},
            {"a return without one", "销售 零售客户 碗 spsj=4 zk=50", "销售退货 零售客户 碗", "2"},
        };
        for (const auto &[name, earlier, document, price] : cases)
            QTest::newRow(qPrintable(name)) << earlier << document << price;
    }
    void thePrice()
    {
        QFETCH(QString, earlier);
        QFETCH(QString, document);
        enter(earlier);
        QTEST(cells(*fillIn(document), "spsj"), "price");
    }

    void aReturnAtTheCounterTakesCostAndWarehouseOfTheLastSale()
    {
        enter("进货 厂家 盘子 jhsl=9 mdmc=南库; 销售 零售客户 盘子 xscb=7 mdmc=西库; 销售 老王 盘子 xscb=8 mdmc=东库");
        QCOMPARE(cells(*fillIn("销售退货 零售客户 盘子"), "spsj xscb mdmc"), "380 -7 西库");
    }

    void anotherPartyGetsItsOwnProposals()
    {
        enter("进货 厂家 盘子 jhsl=9 mdmc=南库 + 盘子 jhsl=9 mdmc=西库; 销售 老王 盘子 spsj=220 xscb=7 mdmc=南库; "
              "销售 小李 盘子 spsj=260 xscb=8 mdmc=西库");
        for (const QString kind : {"销售", "销售退货"}) {
            const QString cost = kind == "销售" ? "300" : "-8";
            const auto desk = fillIn(kind + " 老王 盘子 + 盘子 spsj=230 mdmc=北库");
            QVERIFY(desk->cells(0, "spsj mdmc") == "220 南库");
            correctParty(*desk, "小李");
            QCOMPARE(desk->cells(0, "spsj mdmc xscb"), "260 西库 " + cost);
            QCOMPARE(desk->cells(1, "spsj mdmc xscb"), "230 北库 " + cost);
        }
    }

    void whatWasPickedOrStoredStaysWithAnotherParty()
    {
        enter("销售 小李 盘子 spsj=260");
        const QString number = enter("销售 老王 盘子 spsj=220");
        registerChooser("w_commod_lsjchoose", [](const Record &) { return Record{{"spsj", Decimal(240)}}; });
        const Desk desk("w_ware_sales_modify", number);
        desk.press("cb_1"); // a copy of the stored line
        desk.press("cb_1");
        emit desk.grid()->cellDoubleClicked(2, "spsj");
        desk.press("cb_1"); // a copy of what was picked
        correctParty(desk, "小李");
        QStringList prices;
        for (int row = 0; row < desk.rows().count(); ++row)
            prices << desk.cells(row, "spsj");
        QCOMPARE(prices.join(' '), "220 260 240 240");
        QCOMPARE(desk.text("st_10"), "960.00");
    }
};

QTEST_MAIN(ProposalsTest)
#include "test_proposals.moc"
