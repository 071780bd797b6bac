// uses: docbench opsbench
// What the program proposes for a line of goods. The earlier documents are entered in the real windows too, and each
// price, warehouse and client is named once, so that nothing agrees by luck.
#include "books/costing.h"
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
    // The words are parted by single spaces, so the first names the kind of document, the second
    // the party, and the rest are the lines. A name or value with a space in it would fall apart
    // here.
    const QStringList words = document.split(' ');
    auto desk = std::make_unique<Desk>(documentKind(words[0]).window);
    const bool isRepair = words[0] == "维修";
    if (!isRepair)
        desk->party(words[1]);
    // A repair keeps its goods in a second grid with an add button of its own, so both names have
    // to change together. It also gets no party, whatever the second word says.
    auto *grid = desk->find<Grid>(isRepair ? "dw_2" : "dw_1");
    // The remaining words are joined again and cut at the plus signs. Two spaces after "-", as in
    // "库存损益 -  + 杯子", leave an empty word, which becomes a first line without goods.
    for (const QString &line : words.mid(2).join(' ').split(" + ")) {
        desk->press(isRepair ? "cb_2" : "cb_1");
        // The first word of a line has no "=", so it is given the goods column here. Cells are
        // typed from left to right, and that order matters: "mdmc=北库 spmc=盘子" changes the goods
        // after the warehouse was typed, while the reverse would test something else.
        for (const QString &cell : ("spmc=" + line).split(' '))
            desk->type(grid, grid->rows().count() - 1, cell.section('=', 0, 0), cell.section('=', 1));
    }
    // The document is filled in but not saved, so a test can look at proposals without adding to
    // the books. Saving is left to enter().
    return desk;
}

// Saves the documents, which are parted by "; ", and returns the number of the last one.
QString enter(const QString &documents)
{
    // Stays null when there is nothing to enter, as for the cases whose earlier documents are an
    // empty string. The fixtures end in "; " so that they can be strung together, and the empty
    // part this leaves at the end is skipped.
    QString number;
    for (const QString &document : documents.split("; ", Qt::SkipEmptyParts)) {
        // Each document gets a fresh Yes, which is in place while the window is filled in as well
        // as when it is saved.
        const PreparedAnswers person({Answer::Yes});
        const auto desk = fillIn(document);
        // The number has to be read before saving, because a saved document is expected to leave
        // no window behind.
        number = desk->number();
        const QString types = document.section(' ', 0, 0);
        desk->press(types == "维修" ? "cb_6" : "cb_3");
        // A window that is still there means that the document was not saved. The expectations
        // would then rest on books that lack it, so the whole run ends and prints the document
        // concerned.
        if (liveWindow(documentKind(types).window))
            qFatal("%s", qPrintable(document));
    }
    return number;
}

// Returns cells of the last line, as "10 东库".
QString cells(const Desk &desk, const QString &columns)
{
    // Where there is a second grid, as in a repair, the goods are there; other windows fall back
    // on their main rows.
    const Grid *parts = desk.find<Grid>("dw_2");
    const Rows &rows = parts ? parts->rows() : desk.rows();
    QStringList result;
    // Numbers are read from the rows as decimals and not as the grid shows them, so a discount
    // typed as 95 comes back as 0.95, and the expected strings have to be written that way.
    for (const QString &name : columns.split(' '))
        result << (column(name).kind == Kind::Number ? rows.number(rows.count() - 1, name).text()
                                                     : rows.text(rows.count() - 1, name));
    return result.join(' ');
}

// Types a name into the party's box and leaves it.
void correctParty(const Desk &desk, const QString &name)
{
    // Inserting replaces the selected text, so the old name goes completely. The name counts as
    // entered when the box settles, and that is when the proposals for another party can be made.
    auto *box = desk.find<ChoiceBox>("ddlb_1");
    box->lineEdit()->selectAll();
    box->lineEdit()->insert(name);
    box->settle();
}

// The last warehouse to get some has the fewest.
const QString CupsInThreePlaces = "进货 厂家 杯子 jhsl=60 mdmc=东库; 库存调拨 - 杯子 dbsl=9 mdmc1=东库 mdmc2=西库; "
                                  "库存调拨 - 杯子 dbsl=5 mdmc1=东库 mdmc2=中库; ";

} // namespace

// Qt Test runs each private slot as a test and feeds it the rows of the slot with the same name
// and "_data". init() and cleanup() run around each of those rows, so no case sees the documents
// of another.
class ProposalsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The windows are opened by name, so they have to be registered before the first Desk is
        // made. Once is enough for the whole run.
        registerDocbenchWindows();
        registerOpsbenchWindows();
        // Whoever asks through this chooser gets no choice back, so that saving a document goes on
        // without a person.
        registerChooser("w_printchoose", [](const Record &) { return std::nullopt; });
    }
    void init()
    {
        // The fresh set has to be open before goods can be stored in it. Only these two goods get
        // a retail price here; 碗, for instance, has none, and several price cases depend on that.
        openFreshSet();
        store("commod", {{"spmc", "杯子"}, {"spjj", Decimal(6)}, {"spsj1", Decimal(10)}});
        store("commod", {{"spmc", "盘子"}, {"spjj", Decimal(300)}, {"spsj1", Decimal(380)}});
    }
    void cleanup() { closeWindowsAndBooks(); }

    // The cases follow a chain. The client's last three sales decide if they agree, then the
    // latest sale to anybody, then the latest sale of these goods, and then the place with the
    // most. A warehouse that has too few is passed over, unless none has enough. Purchases, counts
    // and returns have habits of their own, shown further down.
    void theWarehouse_data()
    {
        QTest::addColumn<QString>("earlier");
        QTest::addColumn<QString>("document");
        QTest::addColumn<QString>("warehouse");
        // After the cups are entered 东库 holds 60 - 9 - 5 = 46, 西库 9 and 中库 5. The cases on
        // quantities depend on these figures, so a change to them shifts the limits 8, 9 and 47
        // below.
        const QString cups = CupsInThreePlaces, plates = "进货 厂家 盘子 jhsl=9 mdmc=南库; ";
        // One piece is sold when no number is given, which leaves 8 cups in 西库. So a sale of 8 can
        // still come from there, 9 has to come from 东库, and 47 is more than any place has, so that
        // the client's own warehouse is proposed again. The "; " at the end lets the text be
        // repeated as several documents.
        const QString fromWest = "销售 老王 杯子 mdmc=西库; ", fromEast = "销售 小李 杯子 mdmc=东库; ";
        const QString fromMiddle = "销售 小李 杯子 mdmc=中库; ", onlyPlates = "销售 老王 盘子 mdmc=南库; ";
        // Each entry holds the case's name, the earlier documents, the document under test and the
        // expected warehouse of its last line. With "盘子 + 杯子 xssl=-3" it is therefore the cups
        // that are looked at.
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
            {"what a client gives back", cups + plates + fromWest, "销售 老王 盘子 + 杯子 xssl=-3", "南库"},
            {"given back before it has a name", cups + plates, "销售 老王 盘子 + 碗 xssl=-3 spmc=杯子", "南库"},
            {"given back alone", cups + plates + fromWest, "销售 老王 杯子 xssl=-3", "西库"},
            {"more than the client's warehouse has", cups + fromWest, "销售 老王 杯子 xssl=9", "东库"},
            {"all that it has", cups + fromWest, "销售 老王 杯子 xssl=8", "西库"},
            {"less again", cups + fromWest, "销售 老王 杯子 xssl=9 xssl=2", "西库"},
            {"after more than the client's warehouse had", cups + fromWest + "销售 老王 杯子 xssl=20", "销售 老王 杯子",
             "西库"},
            {"more than any has", cups + fromWest, "销售 老王 杯子 xssl=47", "西库"},
            {"more of what was typed", cups + fromWest, "销售 老王 杯子 mdmc=中库 xssl=9", "中库"},
            {"more of what was confirmed", cups + fromWest, "销售 老王 杯子 mdmc=西库 xssl=9", "西库"},
            {"other goods than were typed", cups + plates, "销售 老王 杯子 mdmc=中库 spmc=盘子", "中库"},
            {"other goods than were confirmed", cups + plates, "销售 老王 杯子 mdmc=东库 spmc=盘子", "东库"},
            {"many of unknown goods", cups + fromWest, "销售 老王 杯子 + 碗 xssl=9", "西库"},
            {"bought where it always was", plates, "进货 厂家 盘子", "南库"},
            {"bought where it was bought of late", cups + "进货 厂家 杯子 mdmc=北库; 销售 老王 杯子 mdmc=东库",
             "进货 厂家 杯子", "北库"},
            {"after some were lent", plates + "库存调拨 - 盘子 dbsl=2 mdmc1=南库 mdmc2=西库", "进货 厂家 盘子", "南库"},
            {"typed in the line above", plates, "进货 厂家 杯子 mdmc=北库 + 杯子 + 盘子", "北库"},
            {"proposed in the first line", plates + "进货 厂家 杯子 mdmc=南库; 进货 厂家 杯子 mdmc=东库",
             "进货 厂家 盘子 + 碗 + 杯子", "南库"},
            {"never there", cups + plates, "进货 厂家 盘子 + 杯子", "东库"},
            {"new goods after it", plates, "进货 厂家 盘子 + 碗", "仓库"},
            {"typed before the goods", plates, "进货 厂家 杯子 mdmc=北库 spmc=盘子", "北库"},
            {"sent back", plates, "库存退货 厂家 盘子", "南库"},
            {"counted", plates, "库存损益 - 盘子", "南库"},
            {"counted like the line above", cups + plates, "库存损益 - 盘子 mdmc=中库 + 杯子", "中库"},
            {"counted where it was counted last", cups + "库存损益 - 杯子 mdmc=西库; 进货 厂家 杯子 mdmc=北库",
             "库存损益 - 杯子", "西库"},
            {"counted for the first time", cups + "库存调拨 - 杯子 dbsl=2 mdmc1=东库 mdmc2=仓库", "库存损益 - 杯子",
             "仓库"},
            {"an empty line above", cups + "库存调拨 - 杯子 dbsl=2 mdmc1=东库 mdmc2=仓库; 库存损益 - 杯子 mdmc=西库",
             "库存损益 -  + 杯子", "西库"},
            {"never in the default one", cups, "库存损益 - 杯子", "东库"},
            {"issued", plates, "领料出库 - 盘子", "南库"},
        };
        // The values have to be streamed in the order in which the columns were added above.
        for (const auto &[name, earlier, document, warehouse] : cases)
            QTest::newRow(qPrintable(name)) << earlier << document << warehouse;
    }
    void theWarehouse()
    {
        QFETCH(QString, earlier);
        QFETCH(QString, document);
        // These have to be saved before the document is opened, as its proposals are drawn from
        // them while it is filled in.
        enter(earlier);
        QTEST(cells(*fillIn(document), "mdmc"), "warehouse");
    }

    void scannedGoodsAreProposedLikeNamedOnes()
    {
        // The two kinds must differ in price: a sale proposes 12 again, with the discount kept
        // apart, while a return proposes what was really paid, 12 × 50% = 6.
        enter(CupsInThreePlaces + "销售 老王 杯子 spsj=12 zk=50 mdmc=西库");
        for (const auto &[types, expected] : {std::pair("销售", "12 西库"), {"销售退货", "6 西库"}}) {
            // The first scan finds the cups and the second, being empty, ends the scanning. A
            // third would take from an empty list. The chooser refers to this local list, so it is
            // registered anew on each pass.
            QList<std::optional<Record>> scans = {goodsNamed("杯子"), std::nullopt};
            registerChooser("w_sptm_query", [&](const Record &) { return scans.takeFirst(); });
            const Desk desk(documentKind(types).window);
            // The party comes before the scan, because price and warehouse are proposed from what
            // this client had before.
            desk.party("老王");
            desk.press("cb_5");
            QCOMPARE(desk.cells(0, "spsj mdmc"), expected);
        }
    }

    void theSourceOfATransfer()
    {
        // This leaves 46 cups in 东库, 6 in 西库, 5 in 中库 and 3 in 北库, and 9 plates in 南库 alone.
        enter(CupsInThreePlaces + "进货 厂家 盘子 jhsl=9 mdmc=南库; 库存调拨 - 杯子 dbsl=3 mdmc1=西库 mdmc2=北库");
        QCOMPARE(cells(*fillIn("库存调拨 - 盘子 mdmc2=北库"), "mdmc1 mdmc2"), "南库 北库");
        QCOMPARE(cells(*fillIn("库存调拨 - 杯子"), "mdmc1"), "东库");
        // A warehouse typed in the line above goes before the one with the most cups.
        QCOMPARE(cells(*fillIn("库存调拨 - 盘子 mdmc1=中库 + 杯子"), "mdmc1"), "中库");
        // Goods cannot come from where they are going, so the fullest of the others is proposed:
        // 西库 with 6 against 中库 with 5.
        QCOMPARE(cells(*fillIn("库存调拨 - 杯子 mdmc2=东库"), "mdmc1"), "西库");
        // The source is proposed again when the target changes. Once 东库 is no longer the target,
        // its 46 cups count again.
        QCOMPARE(cells(*fillIn("库存调拨 - 杯子 mdmc2=东库 mdmc2=中库"), "mdmc1"), "东库");
        // Here the line above would give 中库, but that is the target, so the stock decides instead.
        QCOMPARE(cells(*fillIn("库存调拨 - 盘子 mdmc1=中库 + 杯子 mdmc2=中库"), "mdmc1"), "东库");
        // No other place has plates, so the source stays 南库 although it is the target as well.
        QCOMPARE(cells(*fillIn("库存调拨 - 盘子 mdmc2=南库"), "mdmc1"), "南库");
    }

    void aBillTakesItsMaterialsWhereTheyAre()
    {
        enter(CupsInThreePlaces + "进货 厂家 盘子 jhsl=9 mdmc=南库");
        // The bill lists the plates first, and the lines are expected in that order. The two
        // materials lie in different places, so the second line must not simply take over the
        // warehouse of the first.
        for (const char *material : {"盘子", "杯子"})
            store("commod_struct", {{"spmcfl", "礼盒"}, {"spmc", material}, {"sl", Decimal(2)}, {"spjj", Decimal(3)}});
        registerChooser("w_query_struct", [](const Record &) {
            return Record{{"spmcfl", "礼盒"}, {"sl", Decimal(1)}};
        });
        const Desk issue("w_ware_stock_strcuct_ck");
        issue.press("cb_5");
        QCOMPARE(issue.cells(0, "spmc mdmc") + ' ' + issue.cells(1, "spmc mdmc"), "盘子 南库 杯子 东库");
    }

    // The shop has renamed its warehouse, or has none of that name.
    void theDefaultWarehouseIsTheOldest()
    {
        // There has to be a second warehouse, younger than the default one, or the choice of the
        // oldest would prove nothing.
        learnName(Role::Warehouse, "北库");
        database().run("update mdmc_list set mdmc='店面' where mdmc='仓库'");
        // Nobody has bought, sold or stored 碗, and these documents are not saved, so neither stock
        // nor habit can suggest a place and the default is all that is left.
        for (const char *document : {"进货 厂家 碗", "销售 老王 碗", "销售退货 老王 碗", "库存损益 - 碗", "维修 - 碗"})
            QCOMPARE(cells(*fillIn(document), "mdmc"), "店面");
        QCOMPARE(cells(*fillIn("库存调拨 - 碗"), "mdmc1"), "店面");
        // The opening stock is not reached through a kind of document, so its window is opened by
        // name and gets an empty line.
        const Desk opening("w_ware_stock_setvalue");
        opening.press("cb_1");
        QCOMPARE(opening.cells(0, "mdmc"), "店面");
        // A warehouse with the usual name is preferred to the oldest one, even though it was added
        // last.
        learnName(Role::Warehouse, "仓库");
        QCOMPARE(cells(*fillIn("进货 厂家 碗"), "mdmc"), "仓库");
    }

    void thePrice_data()
    {
        QTest::addColumn<QString>("earlier");
        QTest::addColumn<QString>("document");
        QTest::addColumn<QString>("price");
        const QString paid = "销售 老王 盘子 spsj=570; ", free = "销售 老王 盘子 spsj=0; ";
        // Bowls have no retail price. They cost 1.5 and were sold at 2.6, which is the price that
        // other clients should be offered.
        const QString bowls = "进货 厂家 碗 jhsl=50 spjj=1.5; 销售 小李 碗 spsj=2.6; ";
        // None of these three may become the proposal, as each brings less than the cost of 1.5:
        // 1.4 as it stands, 2.8 × 50% = 1.4, and nothing at all.
        const QString belowCost = "销售 小张 碗 spsj=1.4; 销售 小张 碗 spsj=2.8 zk=50; 销售 小张 碗 spsj=0; ";
        // A later sale offers 59 and leaves the discount apart, but a return pays back 59 × 80% =
        // 47.2. What the counter once charged is not a price for the next customer there, so
        // plates go back to 380.
        const QString discounted = "销售 老王 盘子 spsj=59 zk=80; ", markedDown = "销售 零售客户 盘子 spsj=1 zk=50; ";
        // Free pieces are passed over as long as there is another price. For plates that can be
        // the retail price of 380, but bowls have none, so a client who always had them for
        // nothing is offered 0 again.
        const std::array<QString, 4> cases[] = {
            {"after a free piece", paid + free, "销售 老王 盘子", "570"},
            {"after one at no price", paid + "销售 老王 盘子 spsj=560 zk=0", "销售 老王 盘子", "570"},
            {"a free piece beside it", "销售 老王 盘子 spsj=0 + 盘子 spsj=570", "销售 老王 盘子", "570"},
            {"a quotation", paid + free, "报价单 老王 盘子", "570"},
            {"a repair asks the retail price", paid, "维修 - 盘子", "380"},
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
            {"what others pay", bowls + belowCost, "销售 老王 碗", "2.6"},
            {"a quotation of it", bowls + belowCost, "报价单 老王 碗", "2.6"},
            {"a free one before they were first bought",
             "销售 小李 碗 spsj=2.6; 销售 小张 碗 spsj=0; 进货 厂家 碗 jhsl=50 spjj=1.5", "销售 老王 碗", "2.6"},
            {"a repair with it", bowls + belowCost, "维修 - 碗", "2.6"},
            {"what the client pays himself", bowls + "销售 老王 碗 spsj=2.4; 销售 小张 碗 spsj=2.5", "销售 老王 碗",
             "2.4"},
            {"what the client always had for nothing", bowls + "销售 老王 碗 spsj=0; 销售 小李 碗", "销售 老王 碗",
             "0"},
            {"goods that cost nothing", "进货 厂家 空桶 jhsl=9; 销售 小李 空桶 spsj=30; 销售 小张 空桶 spsj=0",
             "销售 老王 空桶", "0"},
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

    // One more piece costs what the last ones cost, and not the price before the discount.
    void theCost_data()
    {
        QTest::addColumn<QString>("earlier");
        QTest::addColumn<QString>("document");
        QTest::addColumn<QString>("cost");
        // The books cost 50 × 60% = 30 each. The flour costs 40 for 20 pieces, so 2 each, free
        // ones included. The tins were first bought at 58 and then made at 47.17, and the later
        // figure is the one that counts.
        const QString books = "进货 书商 书 jhsl=5 spjj=50 zk=60; ", soldOut = books + "销售 老王 书 xssl=5; ",
                      flour = "进货 磨坊 黑麦粉 jhsl=10 spjj=4 + 黑麦粉 jhsl=10 spjj=0; ",
                      tins = "进货 罐厂 茶罐 jhsl=10 spjj=58; 成品入库 - 茶罐 jhsl=20 spjj=47.17; ";
        // A price cut keeps the old discount, so 44 × 60% = 26.4, but a price changed in the
        // catalogue counts in full, as 44. Returns carry their cost with a minus sign. Purchases,
        // orders and counts ask the price before the discount, hence 50 and not 30.
        const std::array<QString, 4> cases[] = {
            {"with its discount", soldOut, "销售 小李 书", "30"},
            {"of the latest purchase", soldOut + "进货 书商 书 spjj=52 zk=50; 销售 老王 书", "销售 小李 书", "26"},
            {"not of one that was all free", soldOut + "进货 书商 书 spjj=0", "销售 小李 书", "30"},
            {"after a price cut", soldOut + "库存调价 书商 书 spjj2=44", "销售 小李 书", "26.4"},
            {"after a rebate", soldOut + "进货 书商 书 spjj=-4; 销售 老王 书", "销售 小李 书", "30"},
            {"the catalogue's price, if that has changed since", soldOut + "库存调拨 - 书 dbsl=1 spjj=44 mdmc2=南库",
             "销售 小李 书", "44"},
            {"spread over free pieces", flour + "销售 老王 黑麦粉 xssl=20", "销售 小李 黑麦粉", "2"},
            {"in a repair", soldOut, "维修 - 书", "30"},
            {"of what a client never had", soldOut, "销售退货 小李 书", "-30"},
            {"of a material that is issued", flour, "领料出库 - 黑麦粉", "2"},
            {"of what is made of it", flour, "成品入库 - 黑面包", "2"},
            {"of goods made for the first time", soldOut, "成品入库 - 书", "30"},
            {"of what was made since", tins + "销售 老王 茶罐 xssl=30", "销售 小李 茶罐", "47.17"},
            {"of what was made after a free sample", "进货 罐厂 茶罐 spjj=0; 成品入库 - 茶罐 spjj=47.17",
             "领料出库 - 茶罐", "47.17"},
            {"of that as a material", tins, "领料出库 - 茶罐", "47.17"},
            {"of what is made of that", tins, "成品入库 - 茶礼盒", "94.34"},
            {"of that in a repair", tins + "销售 老王 茶罐 xssl=30", "维修 - 茶罐", "47.17"},
            {"of what was bought again", tins + "进货 罐厂 茶罐 spjj=59", "领料出库 - 茶罐", "59"},
            {"the catalogue's price, if that has changed since it was made",
             tins + "库存调拨 - 茶罐 dbsl=1 spjj=61 mdmc2=南库", "领料出库 - 茶罐", "61"},
            {"a purchase of what was made asks the price of the last one", tins, "进货 罐厂 茶罐", "58"},
            {"nothing, if it came for a rebate alone", "进货 厂家 灯 jhsl=10 spjj=0 + 灯 jhsl=1 spjj=-15",
             "销售 老王 灯", "0"},
            {"nor as a material", "进货 厂家 灯 jhsl=10 spjj=0 + 灯 jhsl=1 spjj=-15", "领料出库 - 灯", "0"},
            {"a purchase asks the price before it", soldOut, "进货 书商 书", "50"},
            {"so does an order", soldOut, "采购订单 书商 书", "50"},
            {"a count stays as it is", soldOut, "库存损益 - 书", "50"},
        };
        for (const auto &[name, earlier, document, cost] : cases)
            QTest::newRow(qPrintable(name)) << earlier << document << cost;
    }
    void theCost()
    {
        QFETCH(QString, earlier);
        QFETCH(QString, document);
        // The bill and the catalogue both say 4 for the flour, while the cases expect 2. So a
        // proposal taken from either of these stored prices would be noticed.
        store("commod_struct", {{"spmcfl", "黑面包"}, {"spmc", "黑麦粉"}, {"sl", Decimal(1)}, {"spjj", Decimal(4)}});
        store("commod", {{"spmc", "黑面包"}, {"spjj", Decimal(4)}});
        // The box takes two tins, so 2 × 47.17 = 94.34 is expected and not the stored 116.
        store("commod_struct", {{"spmcfl", "茶礼盒"}, {"spmc", "茶罐"}, {"sl", Decimal(2)}, {"spjj", Decimal(58)}});
        store("commod", {{"spmc", "茶礼盒"}, {"spjj", Decimal(116)}});
        enter(earlier);
        const auto desk = fillIn(document);
        // Documents that sell keep the cost in a column beside the selling price; in the others
        // the purchase price is the cost.
        const bool hasCost = documentKind(document.section(' ', 0, 0)).goods.sells();
        QTEST(cells(*desk, hasCost ? "xscb" : "spjj"), "cost");
    }

    void theSuppliersPrice_data()
    {
        QTest::addColumn<QString>("earlier");
        QTest::addColumn<QString>("document");
        QTest::addColumn<QString>("proposed");
        // The other supplier's price is mostly the later one, so a proposal that ignored the
        // supplier would give 2.9. That is right only for somebody who never sold these cups.
        const QString ofHim = "进货 老厂 杯子 jhsl=200 spjj=3.2 zk=95; ",
                      ofAnother = "进货 新厂 杯子 jhsl=9 spjj=2.9; ";
        // The cut replaces the price of 3.2 by 3 and leaves the discount of 0.95 alone. A purchase
        // after it counts again, with its own price and discount.
        const QString cut = "库存调价 老厂 杯子 sl=99 spjj2=3; ";
        const std::array<QString, 4> cases[] = {
            {"a return", ofHim + ofAnother, "库存退货 老厂 杯子", "3.2 0.95"},
            {"after free pieces", ofHim + "进货 老厂 杯子 spjj=0; 进货 老厂 杯子 spjj=8 zk=0; " + ofAnother,
             "库存退货 老厂 杯子", "3.2 0.95"},
            {"after goods went back in a purchase", ofHim + "进货 老厂 杯子 jhsl=-2 spjj=3.1; " + ofAnother,
             "库存退货 老厂 杯子", "3.2 0.95"},
            {"after a price cut", ofHim + cut + ofAnother, "库存退货 老厂 杯子", "3 0.95"},
            {"bought since the cut", ofHim + cut + "进货 老厂 杯子 spjj=3.3; " + ofAnother, "库存退货 老厂 杯子",
             "3.3 1"},
            {"of what he never sold", ofHim + ofAnother, "库存退货 别厂 杯子", "2.9 1"},
            {"a price cut", ofHim + ofAnother, "库存调价 老厂 杯子", "3.2 0.95"},
            {"a second cut", ofHim + cut + ofAnother, "库存调价 老厂 杯子", "3 0.95"},
            {"a return of the opening stock", "", "库存退货 老厂 旧书", "50 0.6"},
            {"a price cut of it", "", "库存调价 老厂 旧书", "50 0.6"},
        };
        for (const auto &[name, earlier, document, proposed] : cases)
            QTest::newRow(qPrintable(name)) << earlier << document << proposed;
    }
    void theSuppliersPrice()
    {
        QFETCH(QString, earlier);
        // The block closes the opening window and drops its prepared answer before enter() lays
        // out answers of its own.
        QFETCH(QString, document);
        {
            const PreparedAnswers person({Answer::Yes});
            const Desk opening("w_ware_stock_setvalue");
            opening.press("cb_1");
            for (const auto &[column, text] : {std::pair("spmc", "旧书"), {"jhsl", "10"}, {"spjj", "50"}, {"zk", "60"}})
                opening.type(0, column, text);
            opening.press("cb_3");
        }
        // Ten books at 50 with 60% are worth 300. This makes sure that the opening stock was
        // really saved, as the cases about 旧书 have no other source for a price.
        QCOMPARE(stockValue("旧书", 10), Decimal(300));
        enter(earlier);
        // A price cut shows the old price in a column of its own, beside the new one that the user
        // types.
        QTEST(cells(*fillIn(document), document.startsWith("库存调价") ? "spjj1 zk" : "spjj zk"), "proposed");
    }

    void anotherSupplierBringsHisOwnPrice()
    {
        enter("进货 老厂 杯子 jhsl=200 spjj=3.2 zk=95 mdmc=东库; 进货 新厂 杯子 jhsl=9 spjj=2.9 mdmc=西库");
        // The first line lives on proposals alone, while the second has a typed price and
        // discount. That tells apart what may change with the supplier and what may not.
        const auto sentBack = fillIn("库存退货 新厂 杯子 + 杯子 spjj=2 zk=80");
        correctParty(*sentBack, "老厂");
        QCOMPARE(sentBack->cells(0, "spjj zk mdmc"), "3.2 0.95 东库");
        // The typed figures stay, but the warehouse was only proposed and so follows the new
        // supplier.
        QCOMPARE(sentBack->cells(1, "spjj zk mdmc"), "2 0.8 东库");
        const auto repriced = fillIn("库存调价 新厂 杯子 spjj2=3");
        correctParty(*repriced, "老厂");
        // The new price was typed and stays at 3. The old price comes from the other supplier, and
        // the amount worked out from it has to follow.
        QCOMPARE(repriced->cells(0, "spjj1 spjj2 je1"), "3.2 3 3.2");
    }

    void finishedGoodsComeInAtTheirCost()
    {
        enter("进货 花圃 玫瑰 jhsl=90 spjj=1 + 包装纸 jhsl=90 spjj=2; 成品入库 - 花篮 spjj=33; 进货 花圃 花篮 spjj=50");
        store("commod_struct", {{"spmcfl", "花束"}, {"spmc", "玫瑰"}, {"sl", Decimal(10)}, {"spjj", Decimal(1)}});
        store("commod_struct", {{"spmcfl", "花束"}, {"spmc", "包装纸"}, {"sl", Decimal(2)}, {"spjj", Decimal(2)}});
        store("commod", {{"spmc", "花束"}, {"spjj", Decimal(14)}});
        // Ten roses at 1 and two sheets at 2 make 14.
        QCOMPARE(cells(*fillIn("成品入库 - 花束"), "spjj"), "14");
        enter("成品入库 - 花束; 进货 花圃 玫瑰 jhsl=90 spjj=2");
        // The materials are priced anew at their latest purchase: 10 × 2 + 2 × 2 = 24. Neither the
        // 14 of the last bouquet nor an average of both rose prices, which would give 19, is
        // right.
        QCOMPARE(cells(*fillIn("成品入库 - 花束"), "spjj"), "24");
        // The 50 paid for a bought basket does not count here, although that purchase came later.
        QCOMPARE(cells(*fillIn("成品入库 - 花篮"), "spjj"), "33");  // without a bill
        QCOMPARE(cells(*fillIn("成品入库 - 盘子"), "spjj"), "300"); // for the first time
    }

    void aReturnAtTheCounterTakesCostAndWarehouseOfTheLastSale()
    {
        enter("进货 厂家 盘子 jhsl=9 mdmc=南库; 销售 零售客户 盘子 xscb=7 mdmc=西库; 销售 老王 盘子 xscb=8 mdmc=东库");
        // The sale to 老王 is the later one, but cost and warehouse come from the counter's own
        // sale. The price alone is the retail price.
        QCOMPARE(cells(*fillIn("销售退货 零售客户 盘子"), "spsj xscb mdmc"), "380 -7 西库");
    }

    void anotherPartyGetsItsOwnProposals()
    {
        enter("进货 厂家 盘子 jhsl=9 mdmc=南库 + 盘子 jhsl=9 mdmc=西库; 销售 老王 盘子 spsj=220 xscb=7 mdmc=南库; "
              "销售 小李 盘子 spsj=260 xscb=8 mdmc=西库");
        for (const QString kind : {"销售", "销售退货"}) {
            // A new sale costs what the plates cost now, whoever buys them. A return takes back
            // the cost of that client's own sale, so it has to change from -7 to -8 along with the
            // party.
            const QString cost = kind == "销售" ? "300" : "-8";
            const auto desk = fillIn(kind + " 老王 盘子 + 盘子 spsj=230 mdmc=北库");
            // Without this check the test could pass even if the first client had never got
            // proposals of his own.
            QVERIFY(desk->cells(0, "spsj mdmc") == "220 南库");
            correctParty(*desk, "小李");
            QCOMPARE(desk->cells(0, "spsj mdmc xscb"), "260 西库 " + cost);
            // Typed price and warehouse outlast the change of client, but the cost beside them was
            // not typed and is still worked out again.
            QCOMPARE(desk->cells(1, "spsj mdmc xscb"), "230 北库 " + cost);
        }
    }

    void anotherClientDoesNotUndoWhatAStoreHasTooFewOf()
    {
        // These sales leave 8 cups in 西库 and 4 in 中库, so neither client's usual warehouse can
        // supply 20.
        enter(CupsInThreePlaces + "销售 老王 杯子 mdmc=西库; 销售 小李 杯子 mdmc=中库");
        const auto desk = fillIn("销售 老王 杯子 xssl=20 + 盘子 mdmc=南库 + 杯子 xssl=-3");
        correctParty(*desk, "小李");
        // The first line stays with 东库, the one place that has 20. The cups given back stay where
        // the line above them is, in 南库, and do not move to the new client's warehouse.
        QCOMPARE(desk->cells(0, "mdmc") + desk->cells(2, "mdmc"), "东库南库");
    }

    void aStoredLineKeepsItsWarehouse()
    {
        const Desk desk("w_ware_sales_modify", enter(CupsInThreePlaces + "销售 老王 杯子 mdmc=西库"));
        // 西库 has 8 cups left, so a new line would move to 东库 at this number. A stored one must
        // not, since its goods were already taken from there.
        desk.type(0, "xssl", "20");
        QCOMPARE(desk.cells(0, "xssl mdmc"), "20 西库");
    }

    void otherGoodsDropACopiedRemark()
    {
        // The number lets a line change its goods without the name being typed, which has to drop
        // a copied remark just the same.
        store("commod", {{"spmc", "茶壶"}, {"spbh", "C8"}});
        for (const QString document : {"销售 老王 杯子 spdemo=SN1", "进货 厂家 杯子 spdemo=SN1"}) {
            const auto remarks = [](const Desk &desk) {
                QStringList result;
                for (int row = 0; row < desk.rows().count(); ++row)
                    result << desk.cells(row, "spdemo");
                return result.join('|');
            };
            // A new line copies the remark of the one above. It stays with the same goods and goes
            // with others, whether these are given by name or by number. SN2 was typed in its own
            // line, so it outlasts the change to plates and back.
            const QString copy = " + 杯子 + 盘子 + 杯子 spdemo=SN2 spmc=盘子 spmc=杯子 + 杯子 spbh=C8";
            QCOMPARE(remarks(*fillIn(document + copy)), "SN1|SN1||SN2|");
            const QString types = document.section(' ', 0, 0);
            const Desk desk(documentKind(types).amendWindow, enter(document));
            // Both new lines are copies of the stored one, so three lines now carry SN1.
            desk.press("cb_1");
            desk.press("cb_1");
            desk.type(1, "spmc", "盘子");
            // The remark of the stored line is its own and stays with other goods, unlike the copy
            // changed just before. The third line is left alone and keeps its copy.
            desk.type(0, "spmc", "盘子");
            QCOMPARE(remarks(desk), "SN1||SN1");
        }
    }

    // Somebody typed the wrong name first, and the right goods were never bought.
    void goodsWithoutAPriceKeepTheOneThatWasTyped()
    {
        store("commod", {{"spmc", "桌子"}, {"spjj", Decimal(0)}});
        // The order of the cells makes the case: 100 is typed while the line still says plates,
        // and the table that replaces them has no price to put in its place.
        const auto desk = fillIn("进货 厂家 盘子 spjj=100 spmc=桌子 + 杯子 + 桌子");
        QCOMPARE(desk->cells(0, "spmc spjj ysje"), "桌子 100 100");
        QCOMPARE(desk->cells(1, "spmc spjj"), "杯子 6");
        QCOMPARE(desk->cells(2, "spmc spjj"), "桌子 0"); // A price that was copied belongs to the cups.

        enter("销售 小李 盘子 spsj=260");
        // The second line is the counterpart: plates do have a price, so the 8 typed for the cups
        // gives way, and after the change of client it is 260.
        const auto sale = fillIn("销售 老王 盘子 spsj=100 spmc=桌子 + 杯子 spsj=8 spmc=盘子");
        correctParty(*sale, "小李"); // The client was the wrong one, too.
        QCOMPARE(sale->cells(0, "spmc spsj xsje") + ", " + sale->cells(1, "spmc spsj"), "桌子 100 100, 盘子 260");
    }

    // What was agreed or worked out stays, but what the other goods cost says nothing of these.
    void aStoredPriceStaysWithGoodsThatHaveNone()
    {
        // Each kind of document is saved and then changed to goods without a price. Agreed prices
        // stay, even one that was merely proposed, such as 380, whereas the cost in issues, counts
        // and transfers falls to 0.
        const std::pair<QString, QString> cases[] = {{"销售 老王 盘子 spsj=23 zk=90", "23 0.9"},
                                                     {"销售 老王 盘子 spsj=23 zk=0", "23 0"},
                                                     {"销售 小李 盘子", "380 1"},
                                                     {"销售退货 老王 盘子 spsj=23 zk=90", "23 0.9"},
                                                     {"进货 厂家 盘子 spjj=23 zk=90", "23 0.9"},
                                                     {"库存退货 厂家 盘子 spjj=23 zk=80", "23 0.8"},
                                                     {"维修 - 盘子 spsj=23", "23 1"},
                                                     {"报价单 老王 盘子 spsj=23", "23"},
                                                     {"采购订单 厂家 盘子 spjj=23", "23"},
                                                     {"成品入库 - 盘子 spjj=23", "23 1"},
                                                     {"领料出库 - 盘子", "0 1"},
                                                     {"库存损益 - 盘子", "0 1"},
                                                     {"库存调拨 - 盘子 dbsl=1 mdmc2=南库", "0 1"}};
        store("commod", {{"spmc", "桌子"}, {"spjj", Decimal(0)}});
        for (const auto &[document, expected] : cases) {
            const DocumentKind &kind = documentKind(document.section(' ', 0, 0));
            const Desk desk(kind.amendWindow, enter(document));
            auto *lines = desk.find<Grid>(kind.name == "维修" ? "dw_2" : "dw_1");
            desk.type(lines, 0, "spmc", "桌子");
            // The price column differs from kind to kind, so it is taken from the kind itself.
            // Quotations and orders have no discount, which is why a single figure is expected for
            // them.
            const QString figures = kind.goods.amounts.first().price + (lines->rows().has("zk") ? " zk" : "");
            // The document stands on both sides so that a failure tells which case it was.
            QCOMPARE(document + ": " + cells(desk, figures), document + ": " + expected);
            // Going by way of the cups replaces the stored price with theirs, and after that there
            // is nothing left worth keeping for the table.
            desk.type(lines, 0, "spmc", "杯子");
            desk.type(lines, 0, "spmc", "桌子");
            QCOMPARE(cells(desk, figures).section(' ', 0, 0), "0"); // Nobody has agreed to the price of the cups.
        }
    }

    void whatWasPickedOrStoredStaysWithAnotherParty()
    {
        // This gives 小李 a price of his own, so that a line which does follow the new client can be
        // told from one that stays.
        enter("销售 小李 盘子 spsj=260");
        const QString number = enter("销售 老王 盘子 spsj=220");
        registerChooser("w_commod_lsjchoose", [](const Record &) { return Record{{"spsj", Decimal(240)}}; });
        const Desk desk("w_ware_sales_modify", number);
        desk.press("cb_1"); // a copy of the stored line
        desk.press("cb_1");
        // The third line gets its price from the chooser, which makes it a decision and no longer
        // a proposal.
        emit desk.grid()->cellDoubleClicked(2, "spsj");
        desk.press("cb_1"); // a copy of what was picked
        correctParty(desk, "小李");
        QStringList prices;
        for (int row = 0; row < desk.rows().count(); ++row)
            prices << desk.cells(row, "spsj");
        // The stored 220 stays, the plain copy follows the client to 260, and the picked 240 stays
        // together with its copy.
        QCOMPARE(prices.join(' '), "220 260 240 240");
        // The total has to follow the changed line: 220 + 260 + 240 + 240 = 960.
        QCOMPARE(desk.text("st_10"), "960.00");
    }
};

QTEST_MAIN(ProposalsTest)
#include "test_proposals.moc"
