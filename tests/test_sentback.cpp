// uses: docbench opsbench report
// Goods that were sent back no longer price the stock. These tests enter a day's documents in the real windows and
// read the stock's value from the reports.
#include "desk.h"
#include "docbench/register.h"
#include "frames/reports/query.h"
#include "opsbench/register.h"
#include "report/register.h"

namespace {

// Enters a document such as "进货 jhsl=10 spjj=5 + jhsl=1 spjj=-20", whose lines are of apples unless they say
// otherwise. A kind alone only opens its window, which draws the number.
void enter(const QString &document)
{
    const PreparedAnswers person({Answer::Yes});
    const DocumentKind &kind = documentKind(document.section(' ', 0, 0));
    if (document == kind.name)
        return void(openWindow(kind.window));
    const Desk desk(kind.window);
    desk.party(kind.party);
    for (const QString &line : document.section(' ', 1).split(" + ")) {
        desk.press("cb_1");
        for (const QString &cell : ("spmc=苹果 " + line).split(' '))
            desk.type(desk.rows().count() - 1, cell.section('=', 0, 0), cell.section('=', 1));
    }
    desk.press("cb_3");
    QVERIFY2(!liveWindow(kind.window), qPrintable(document));
}

void enterAll(const QString &documents)
{
    for (const QString &document : documents.split("; "))
        enter(document);
}

// Runs a view of a report for today and returns the sum of a column.
QString reported(const QString &name, const QString &column, int view = 0)
{
    const PreparedAnswers no;
    const std::unique_ptr<QueryWindow> report(static_cast<QueryWindow *>(openWindow(name)));
    report->run(report->grids()[view]);
    return report->grid()->rows().sum(column).text();
}

const QString TwoBatches = "进货 jhsl=10 spjj=10; 进货 jhsl=10 spjj=20; ";
const QString RepricedEarly = "库存调价; 进货 jhsl=10 spjj=7; 库存调价 sl=10 spjj1=7 spjj2=6";
const QString ReturnedEarly = "库存退货; " + TwoBatches + "库存退货 jhsl=10 spjj=20";
const QString SoldAndBought = "; 销售 xssl=10; 进货 jhsl=10 spjj=8";

} // namespace

class SentBackTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerReportWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    void theStockIsWorth_data()
    {
        QTest::addColumn<QString>("documents");
        QTest::addColumn<QString>("byName");
        QTest::addColumn<QString>("byItem");
        const std::array<QString, 4> cases[] = {
            {"a return", TwoBatches + "库存退货 jhsl=10 spjj=20", "100", "100"},
            {"a negative purchase", TwoBatches + "进货 jhsl=-10 spjj=20", "100", "100"},
            {"a return at a price never paid", TwoBatches + "库存退货 jhsl=10 spjj=15", "200", "200"},
            {"more than was bought at the price", TwoBatches + "库存退货 jhsl=14 spjj=20", "60", "60"},
            // The branch's 5 at 20 stay, because only the main warehouse has sent some back.
            {"a return from another warehouse",
             "进货 jhsl=10 spjj=10; 进货 jhsl=5 spjj=20 mdmc=分店; 库存退货 jhsl=5 spjj=20", "100", "150"},
            {"a return of another colour",
             "进货 jhsl=10 spjj=10; 进货 jhsl=5 spjj=20 spys=青; 库存退货 jhsl=5 spjj=20 spys=红", "100", "150"},
            {"a sale", TwoBatches + "销售 xssl=10 xscb=20", "200", "200"},
            {"a loss", TwoBatches + "库存损益 flag=减少库存 tzsl=10 spjj=20", "200", "200"},
            {"an issue", TwoBatches + "领料出库 jhsl=10 spjj=20", "200", "200"},
            {"a transfer", TwoBatches + "库存调拨 dbsl=10 spjj=20 mdmc2=分店", "300", "400"},
            {"a re-pricing that opened first", RepricedEarly, "60", "60"},
            {"and a later purchase after it", RepricedEarly + SoldAndBought, "80", "80"},
            {"a return that opened first", ReturnedEarly, "100", "100"},
            {"and a later purchase after that", ReturnedEarly + SoldAndBought, "80", "80"},
            {"a discount", "进货 jhsl=100 spjj=2.1 zk=95", "199.5", "199.5"},
            {"a return of discounted goods",
             "进货 jhsl=100 spjj=2.1 zk=95; 进货 jhsl=50 spjj=3 zk=9; 库存退货 jhsl=40 spjj=2.1", "254.7", "254.7"},
            {"a re-pricing of discounted goods", "进货 jhsl=100 spjj=2.1 zk=95; 库存调价 sl=40 spjj1=2.1 spjj2=2",
             "195.7", "195.7"},
            {"a price cut for some of them", "进货 jhsl=10 spjj=90 zk=95; 库存调价 sl=8 spjj2=88", "839.8", "839.8"},
            {"a return of goods at one of two discounts",
             "进货 jhsl=5 spjj=50 zk=60; 进货 jhsl=5 spjj=50 zk=80; 库存退货 jhsl=5 spjj=50 zk=60", "200", "200"},
            {"and a price cut",
             "进货 jhsl=10 spjj=50 zk=60; 进货 jhsl=10 spjj=50 zk=100; 库存调价 sl=10 spjj1=50 spjj2=40 zk=0.6", "740",
             "740"},
            {"free goods beside paid ones", "进货 jhsl=10 spjj=5 + jhsl=2 spjj=0; 领料出库 jhsl=3", "37.5", "37.5"},
            {"and free by their discount", "进货 jhsl=2 spjj=5 zk=0 + jhsl=10 spjj=5 zk=1; 领料出库 jhsl=3", "37.5",
             "37.5"},
            {"free goods of another document", "进货 jhsl=10 spjj=5; 进货 jhsl=2 spjj=0; 领料出库 jhsl=3", "35", "35"},
            {"paid ones sent back", "进货 jhsl=12 spjj=5 + jhsl=4 spjj=5 zk=0; 库存退货 jhsl=4 spjj=5; 领料出库 jhsl=3",
             "30", "30"},
            {"free ones sent back",
             "进货 jhsl=6 spjj=5 + jhsl=6 spjj=7 + jhsl=4 spjj=0; 库存退货 jhsl=4 spjj=0; 领料出库 jhsl=6", "42", "42"},
            // A transfer moves them at 5, so the branch has 6 at 5 and the main warehouse half of 50.
            {"free goods transferred", "进货 jhsl=10 spjj=5 + jhsl=2 spjj=0; 库存调拨 dbsl=6 spjj=5 mdmc2=分店", "50",
             "55"},
            {"a rebate", "进货 jhsl=10 spjj=10 + jhsl=1 spjj=-20", "80", "80"},
            {"a rebate taken back", "进货 jhsl=10 spjj=10 + jhsl=1 spjj=-20; 进货 jhsl=-1 spjj=-20", "100", "100"},
            {"a rebate re-priced", "进货 jhsl=10 spjj=10 + jhsl=1 spjj=-20; 库存调价 sl=1 spjj1=-20 spjj2=-25", "75",
             "75"},
            {"a rebate transferred", "进货 jhsl=1 spjj=-20; 库存调拨 dbsl=1 spjj=-20 mdmc2=分店", "-20", "-20"},
        };
        for (const auto &[name, documents, byName, byItem] : cases)
            QTest::newRow(qPrintable(name)) << documents << byName << byItem;
    }
    void theStockIsWorth()
    {
        QFETCH(QString, documents);
        enterAll(documents);
        QTEST(reported("w_stock_sales_group", "je"), "byName");
        QTEST(reported("w_stock_sales_group_count", "qmje"), "byName");
        QTEST(reported("w_stock_sales_group", "je", 1), "byItem");
    }

    void aSaleCostsWhatWasKept()
    {
        enterAll(TwoBatches + "库存退货 jhsl=10 spjj=20; 销售 xssl=10 spsj=15");
        QCOMPARE(reported("w_stock_sales_query_gro", "gro_pro"), "50");
    }

    // Hundred cost 10,800 and ten came free.
    void freeGoodsLowerTheCostOfAllThatAreSold()
    {
        enter("进货 jhsl=100 spjj=108 + jhsl=10 spjj=0");
        for (int sale = 0; sale < 11; ++sale)
            enter("销售 xssl=10 spsj=120");
        QCOMPARE(Decimal::parse(reported("w_stock_sales_query_gro", "gro_pro")).text(2), "2400.00");
    }

    // The line of a return holds its cost with a minus. A rebate alone is no cost, so the catalogue's price of 6 is.
    void aCostIsPostedWithoutItsSign()
    {
        enterAll("进货 jhsl=1 spjj=-20; 销售 xssl=1; 销售退货 xssl=1");
        QStringList posted;
        for (const Record &row : database().rows("select spjj, jhje from stock_log order by bh"))
            posted << row.number("spjj").text() + ' ' + row.number("jhje").text();
        QCOMPARE(posted, QStringList({"-20 -20", "6 -6", "6 6"}));
    }
};

QTEST_MAIN(SentBackTest)
#include "test_sentback.moc"
