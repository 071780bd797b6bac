// uses: docbench opsbench system
// A shop takes over its old books and enters one document of each kind, all through the windows. The
// figures at the end are a bookkeeper's, with a pencil.
#include "books/costing.h"
#include "books/money.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "opsbench/register.h"
#include "runtime/controls/questions.h"
#include "system/register.h"

// Lines such as "spmc=苹果 jhsl=10", typed into a window and saved.
static void enter(const char *window, const QStringList &lines, const char *party = "", int money = 0)
{
    const PreparedAnswers person({Answer::Yes});
    const Desk desk(window);
    desk.party(party);
    for (const QString &line : lines) {
        desk.press("cb_1");
        for (const QString &cell : line.split(' '))
            desk.type(desk.rows().count() - 1, cell.section('=', 0, 0), cell.section('=', 1));
    }
    if (auto *paid = desk.find<AmountBox>("sle_1"))
        paid->setAmount(money);
    desk.press("cb_3");
    QVERIFY2(!liveWindow(window), window);
}

static void fillIn(const char *window, const Record &values)
{
    const PreparedAnswers person({Answer::Yes});
    const Desk desk(window);
    desk.find<Form>("dw_1")->rows().set(0, values);
    desk.press("cb_1");
    QVERIFY2(!liveWindow(window), window);
}

static void voucher(const char *types, const char *khmc, const char *bank, int due, int paid)
{
    fillIn(qPrintable(documentKind(types).window), {{"types", types},
                                                    {"khmc", khmc},
                                                    {"bank", bank},
                                                    {"account_rec", Decimal(due)},
                                                    {"ready_money", Decimal(paid)}});
}

// "name=sum" for each name of a ledger.
static QString sums(const QString &ledger, const QString &name, const QString &amount)
{
    QStringList result;
    for (const Record &row :
         database().rows("select " + name + " as name, " + total(amount) + " as n from " + ledger + " group by 1"))
        result << row.text("name") + '=' + row.number("n").text();
    result.sort();
    return result.join(' ');
}

class BookkeeperTest : public QObject
{
    Q_OBJECT

private slots:
    void theFirstDay()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
        openFruitShop();

        enter("w_ware_stock_setvalue",
              {"spmc=苹果 jhsl=100 spjj=5", "spmc=苹果 jhsl=40 spjj=5 mdmc=北仓", "spmc=梨 jhsl=30 spjj=2"});
        enter("w_kestrin_income_setvalue", {"bank=现金 account_rec=1000", "bank=工行 account_rec=5000"});
        enter("w_report_cred_temp", {"khmc=老王 ready_money=300"});
        enter("w_report_debt_temp", {"khmc=果园 ready_money=200"});
        for (const char *opening : {"ware_stock_setvalue", "stock_log"}) // before the day's business
            database().run(QString("update %1 set rq='2026-01-01 08:00:00'").arg(opening));

        enter("w_ware_stock_temp", {"spmc=苹果 jhsl=60 spjj=7"}, "果园");
        enter("w_ware_stock", {"spmc=苹果 jhsl=60 spjj=7"}, "果园", 100);
        enter("w_ware_stock_modifyvalue_temp", {"spmc=苹果 sl=60 spjj2=6"}, "果园");
        QCOMPARE(f_cbj_info("苹果").text(), "5.3"); // (140 × 5 + 60 × 6) / 200
        enter("w_ware_stock_reback", {"spmc=梨 jhsl=5"}, "果园", 4);
        enter("w_ware_sales_temp", {"spmc=苹果 xssl=20"}, "老王");
        enter("w_ware_sales", {"spmc=苹果 xssl=20 zk=95 mdmc=仓库"}, "老王", 50);
        enter("w_ware_sales_reback", {"spmc=苹果 xssl=2"}, "老王", 5);
        enter("w_ware_stock_remove", {"spmc=苹果 dbsl=10 mdmc2=北仓"});
        enter("w_ware_stock_income_temp", {"spmc=苹果 flag=减少库存 tzsl=3 mdmc=北仓", "spmc=梨 tzsl=1"});
        enter("w_ware_stock_strcuct_ck", {"spmc=苹果 jhsl=12", "spmc=梨 jhsl=6"});
        enter("w_ware_stock_strcuct_rk", {"spmc=果篮 jhsl=3 spjj=28 mdmc=北仓"});

        voucher("营业收入", "老王", "现金", 60, 40);
        voucher("其他收入", "老张", "现金", 15, 15);
        voucher("收回欠款", "老王", "工行", 0, 100);
        voucher("预收货款", "老张", "现金", 0, 70);
        voucher("借入款项", "信用社", "工行", 0, 2000);
        voucher("营业费用", "房东", "工行", 800, 500);
        voucher("其他费用", "房东", "现金", 30, 30);
        voucher("支付欠款", "果园", "现金", 0, 150);
        voucher("预付货款", "纸箱厂", "工行", 0, 90);
        voucher("借出款项", "老张", "现金", 0, 200);
        fillIn("w_account_inout", {{"account_out", "工行"}, {"account_in", "现金"}, {"money_je", Decimal(1000)}});

        // 苹果 仓库: 100 + 60 − 20 + 2 − 10 − 12; 北仓: 40 + 10 − 3; 梨: 30 − 5 + 1 − 6
        QCOMPARE(sums("stock_log", "spmc || mdmc", "jhsl"), "果篮北仓=3 梨仓库=20 苹果仓库=120 苹果北仓=47");
        // 老张: −70 + 200; 老王: 300 + (190 − 50) − (20 − 5) + (60 − 40) − 100
        QCOMPARE(sums("report_cred", "khmc", "ready_money"), "老张=130 老王=345");
        // 果园: 200 + (420 − 100) − 60 − (10 − 4) − 150
        QCOMPARE(sums("report_debt", "khmc", "ready_money"), "信用社=2000 房东=300 果园=304 纸箱厂=-90");
        // 工行: 5000 + 100 + 2000 − 500 − 90 − 1000
        // 现金: 1000 − 100 + 4 + 50 − 5 + 40 + 15 + 70 − 30 − 150 − 200 + 1000
        const QString accounts = accountBalances().replace(":set", "'甲'").replace(":from", "''").replace(":to", "'9'");
        QCOMPARE(sums(accounts + " b", "itemmc", "money_sum"), "工行=5510 现金=1694");
        database().close();
    }
};

QTEST_MAIN(BookkeeperTest)
#include "test_bookkeeper.moc"
