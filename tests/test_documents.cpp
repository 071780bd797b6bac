// uses: docbench opsbench
#include "books.h"
#include "books/costing.h"
#include "books/names.h"
#include "books/posting.h"
#include "books/sets.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/documents/document.h"
#include "opsbench/register.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"

#include <QRandomGenerator>
#include <QTest>

// What a save writes, one line per row: "ware_sales_title: khmc=张三 je_sum=28.5 …". Times, keys and
// what is empty are left out.
static QStringList written(const QStringList &tableNames, const QString &number = {})
{
    QStringList result;
    for (const QString &name : tableNames) {
        const Table &source = table(name);
        // The column with the document number differs between the tables; it selects the rows and
        // is then left out of the text.
        const QString key = source.numberColumn();
        for (const Record &row :
             database().rows("select * from " + name + (number.isEmpty() ? "" : " where " + key + "=?"),
                             number.isEmpty() ? QVariantList() : QVariantList{number})) {
            QStringList cells;
            for (const QString &column : source.columns) {
                // The leading colons reach the function, which the loop variable of the same name
                // hides.
                const bool isNumber = ::column(column).kind == Kind::Number;
                const QString text = isNumber ? row.number(column).text() : row.text(column);
                // NULL is dropped but a stored zero is kept, so spsj1=0 does appear. "--" is what
                // an emptied name is stored as and counts as empty.
                if (column != "rq" && column != key && !row.value(column).isNull() && !text.isEmpty() && text != "--")
                    cells << column + '=' + text;
            }
            result << name + ": " + cells.join(' ');
        }
    }
    // The order in which the database returns rows must not matter, so lists compared with this
    // one are sorted too.
    result.sort();
    return result;
}

// Picks the kinds whose lines have a quantity. Tests that go through these names also take in a
// kind that is added later.
static QStringList goodsKinds()
{
    QStringList result;
    for (const DocumentKind &kind : documentKinds()) {
        if (!kind.goods.quantity.isEmpty() && kind.name != "维修") // Repairs have a window and a test of their own.
            result << kind.name;
    }
    return result;
}

// A snapshot of the books as text. Tests take one before and one after an action and compare them.
static QStringList everything()
{
    QStringList names;
    for (const Table &table : tables()) {
        if (table.name != "fph_counter")
            names << table.name;
    }
    return written(names);
}

// Looks at the books after a save, a change, a deletion or a failed attempt. Some tests fill in a
// window through Desk, others call saveDocument directly, and most of them judge the result by the
// rows in the tables. Each starts with a freshly opened fruit shop, so the expected rows and
// balances can be written out in full.
class DocumentsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { database().close(); }

    // One line of ten times three, a discount of 5 %, and 20 in money: all that it adds to the books.
    void everyRow_data()
    {
        // APPLES, STAFF and STAFF2 in the rows are abbreviations that everyRow writes out before
        // it compares.
        QTest::addColumn<QString>("rows");
        QTest::addColumn<QString>("said"); // after the confirmation
        QTest::addColumn<QString>("amendmentAsks");
        const auto add = [](const char *types, const char *rows, const char *said, const char *amendmentAsks) {
            QTest::newRow(types) << rows << said << amendmentAsks;
        };
        // 10 × 3 × 0.95 = 28.5 less 20 paid leaves a debt of 8.5. The stock goes down by 3 at the
        // cost of 6, not at the selling price, which gives -18.
        add("销售", R"(
clientml: khmc=张三 flag=客户
in_ex_log: types=销售 khmc=张三 STAFF2 bank=银行 bz=急 , 累计应收款金额：8.5 in_ex_flag=销 account_rec=20 ready_money=20
itemmc_list: itemmc=银行
report_cred: types=销售 khmc=张三 STAFF bz=急 ready_money=8.5
stock_log: idbh=1 types=销售 khmc=张三 APPLES mdmc=仓库 jhsl=-3 spjj=6 jhje=-18 empname=系统管理员 bz=急
ware_sales_mx: idbh=1 APPLES mdmc=仓库 spsj=10 xssl=3 xsje=30 zk=0.95 zkje=28.5 xscb=6
ware_sales_title: khmc=张三 empname=小李 demo=急 , 累计应收款金额：8.5 ywy=系统管理员 money_char=贰拾捌元伍角整 itemmc=银行 je_sum=28.5 ready_money=20)",
            "销售款未收取，已计入应收帐款! 是否打印销售单? 是否继续录入新单据?", "是否重新打印销售单");
        // The mirror image of the sale: quantity, amounts, money and debt change their sign, and
        // the goods come back into stock at their cost of 6.
        add("销售退货", R"(
clientml: khmc=张三 flag=客户
in_ex_log: types=销售退货 khmc=张三 STAFF2 bank=银行 bz=急 account_rec=-20 ready_money=-20
itemmc_list: itemmc=银行
report_cred: types=销售退货 khmc=张三 STAFF bz=急 ready_money=-8.5
stock_log: idbh=1 types=销售退货 khmc=张三 APPLES mdmc=仓库 jhsl=3 spjj=6 jhje=18 empname=系统管理员 bz=急
ware_sales_reback_mx: idbh=1 APPLES mdmc=仓库 spsj=10 xssl=-3 xsje=-30 zk=0.95 zkje=-28.5 xscb=-6
ware_sales_reback_title: khmc=张三 empname=小李 demo=急 ywy=系统管理员 money_char=负贰拾捌元伍角整 itemmc=银行 je_sum=-28.5 ready_money=-20)",
            "退货款未支付，已冲减应收帐款! 是否打印退货单? 是否继续录入新单据?", "是否打印退货单?");
        // A purchase also writes its price into the catalogue, so the row of the apples appears
        // again with spjj=10. The stock is valued after the discount: 28.5.
        add("进货", R"(
clientml: khmc=张三 flag=供货商
commod: spmc=苹果 splb=水果 spbh=A1 ggxh=大 spys=红 spdw=箱 spjj=10 spsj1=10 kcslmin=2
in_ex_log: types=进货 khmc=张三 STAFF2 bank=银行 bz=急 in_ex_flag=购 account_rec=20 ready_money=20
itemmc_list: itemmc=银行
report_debt: types=进货 khmc=张三 STAFF bz=急 ready_money=8.5
stock_log: idbh=1 types=进货 khmc=张三 APPLES mdmc=仓库 jhsl=3 spjj=10 zk=0.95 jhje=28.5 empname=系统管理员 bz=急
ware_stock_mx: idbh=1 APPLES mdmc=仓库 spjj=10 jhsl=3 ysje=30 zk=0.95 zkje=28.5
ware_stock_title: khmc=张三 empname=小李 demo=急 ywy=系统管理员 money_char=贰拾捌元伍角整 itemmc=银行 je_sum=28.5 ready_money=20)",
            "进货款未支付，已计入应付帐款! 是否打印采购进货单? 是否继续录入新单据?", "是否重新打印采购进货单?");
        // Goes against the debt to the supplier and takes 3 out of stock at the discounted value.
        // The catalogue keeps its old price, so no commod row is expected.
        add("库存退货", R"(
clientml: khmc=张三 flag=供货商
in_ex_log: types=库存退货 khmc=张三 STAFF2 bank=银行 bz=急 account_rec=-20 ready_money=-20
itemmc_list: itemmc=银行
report_debt: types=库存退货 khmc=张三 STAFF bz=急 ready_money=-8.5
stock_log: idbh=1 types=库存退货 khmc=张三 APPLES mdmc=仓库 jhsl=-3 spjj=10 zk=0.95 jhje=-28.5 empname=系统管理员 bz=急
ware_stock_reback_mx: idbh=1 APPLES mdmc=仓库 spjj=10 jhsl=-3 ysje=-30 zk=0.95 zkje=-28.5
ware_stock_reback_title: khmc=张三 empname=小李 demo=急 ywy=系统管理员 money_char=负贰拾捌元伍角整 itemmc=银行 je_sum=-28.5 ready_money=-20)",
            "退货款未收取，已冲减应付帐款! 是否打印退货单? 是否继续录入新单据?", "是否打印进货退货单?");
        // One line makes two movements, -3 in 仓库 and 3 in 分店, at the same value, so the total
        // stock is unchanged. The discount shows in the line but not in the movements.
        add("库存调拨", R"(
commod: spmc=苹果 splb=水果 spbh=A1 ggxh=大 spys=红 spdw=箱 spjj=10 spsj1=10 kcslmin=2
mdmc_list: mdmc=分店
stock_log: idbh=1 types=库存调拨 APPLES mdmc=仓库 jhsl=-3 spjj=10 jhje=-30 empname=系统管理员
stock_log: idbh=1 types=库存调拨 APPLES mdmc=分店 jhsl=3 spjj=10 jhje=30 empname=系统管理员
ware_stock_remove_mx: idbh=1 types=库存调拨 empname=系统管理员 APPLES mdmc1=仓库 mdmc2=分店 spjj=10 dbsl=3 dbje=30 zk=0.95 zkje=28.5)",
            "是否打印仓库调拨单", "是否重新打印仓库调拨单");
        // The flag 减少库存 turns the typed 3 into -3. No message follows the confirmation, so the
        // confirmation itself is the last thing said when the document is changed.
        add("库存损益", R"(
stock_log: idbh=1 types=库存损益 APPLES mdmc=仓库 jhsl=-3 spjj=10 jhje=-30 empname=系统管理员
ware_stock_income_mx: idbh=1 types=库存损益 flag=减少库存 APPLES mdmc=仓库 spjj=10 tzsl=-3 tzje=-30 zk=0.95 zkje=-28.5
ware_stock_income_title: empname=系统管理员 types=库存损益)",
            "", "是否确认保存单据?");
        // The goods leave at the old price of 10 and return at 8, so the quantity stays and the
        // value drops from 28.5 to 22.8. The difference of -5.7 goes to the supplier's ledger, and
        // the catalogue takes the new price.
        add("库存调价", R"(
clientml: khmc=张三 flag=供货商
commod: spmc=苹果 splb=水果 spbh=A1 ggxh=大 spys=红 spdw=箱 spjj=8 spsj1=10 kcslmin=2
report_debt: types=库存调价 khmc=张三 empname=小李 ywy=小李 bz=急 ready_money=-5.7
stock_log: idbh=1 types=库存调价 khmc=张三 APPLES mdmc=仓库 jhsl=-3 spjj=10 zk=0.95 jhje=-28.5 empname=系统管理员 bz=急
stock_log: idbh=1 types=库存调价 khmc=张三 APPLES mdmc=仓库 jhsl=3 spjj=8 zk=0.95 jhje=22.8 empname=系统管理员 bz=急
ware_stock_modifyvalue_mx: idbh=1 types=库存调价 APPLES mdmc=仓库 spjj1=10 spjj2=8 sl=3 je1=30 je2=24 zk=0.95 zkje1=28.5 zkje2=22.8
ware_stock_modifyvalue_title: khmc=张三 empname=小李 demo=急 je_sum=22.8)",
            "库存进价已更新，差价金额冲减应付帐款!", "库存进价已更新，差价金额冲减应付帐款!");
        // A quotation touches nothing but its own two tables: no stock, no debt and no learned
        // names. Its total is 30, without the discount.
        add("报价单", R"(
ware_sales_temp_mx: idbh=1 APPLES spsj=10 xssl=3 xsje=30
ware_sales_temp_title: khmc=张三 empname=小李 demo=急 xsje=30)",
            "是否打印报价单?", "是否打印报价单?");
        add("采购订单", R"(
ware_stock_temp_mx: idbh=1 APPLES spjj=10 jhsl=3 ysje=30
ware_stock_temp_title: khmc=张三 empname=小李 demo=急 je_sum=30)",
            "是否打印采购订货单?", "是否打印采购订货单?");
        // The line keeps the 3 positive, and the movement carries the sign. There is no party and
        // no ledger row.
        add("领料出库", R"(
stock_log: idbh=1 types=领料出库 APPLES mdmc=仓库 jhsl=-3 spjj=10 jhje=-30 empname=系统管理员 bz=急
ware_stock_struct_ck_mx: idbh=1 flag=领料出库 empname=系统管理员 APPLES mdmc=仓库 spjj=10 jhsl=3 ysje=30 zk=0.95 zkje=28.5
ware_stock_struct_ck_title: empname=小李 demo=急)",
            "是否打印领料出库单", "是否重新打印领料出库单");
        // Goods from one's own production come in at the typed price, which becomes the cost in
        // the catalogue as well.
        add("成品入库", R"(
commod: spmc=苹果 splb=水果 spbh=A1 ggxh=大 spys=红 spdw=箱 spjj=10 spsj1=10 kcslmin=2
stock_log: idbh=1 types=成品入库 APPLES mdmc=仓库 jhsl=3 spjj=10 jhje=30 empname=系统管理员 bz=急
ware_stock_struct_rk_mx: idbh=1 flag=成品入库 empname=系统管理员 APPLES mdmc=仓库 spjj=10 jhsl=3 ysje=30 zk=0.95 zkje=28.5
ware_stock_struct_rk_title: empname=小李 demo=急)",
            "是否打印成品入库单", "是否重新打印成品入库单");
    }
    void everyRow()
    {
        QFETCH(QString, rows);
        // STAFF2 has to be replaced before STAFF, which is its beginning; the other way round a
        // stray 2 would be left behind.
        rows.replace("APPLES", "spmc=苹果 spbh=A1 sptm=690 splb=水果 ggxh=大 ggdw=箱 spys=红")
            .replace("STAFF2", "ywy=系统管理员 empname=小李")
            .replace("STAFF", "empname=小李 ywy=系统管理员");
        // The raw strings start with a line break, which trimmed removes so that no empty row is
        // expected.
        QStringList expected = rows.trimmed().split('\n');
        const DocumentKind &kind = documentKind(QTest::currentDataTag());
        // Saving these goods also teaches the lists of units, sizes and categories; quotations and
        // orders leave them alone.
        if (kind.name != "报价单" && kind.name != "采购订单")
            expected += {"ggdw_list: ggdw=箱", "ggxh_list: ggxh=大", "splb_list: splb=水果"};
        expected.sort();
        const QStringList before = everything();
        // What is in the books now and was not there before. A changed row counts as added in its
        // new form. removeOne takes away a single copy, so a second identical row would still be
        // noticed.
        const auto added = [&] {
            QStringList result = everything();
            for (const QString &row : before)
                result.removeOne(row);
            return result;
        };

        PreparedAnswers person({Answer::Yes});
        Desk desk(kind.window);
        const QString number = desk.number();
        // A day other than today shows that the date in the box is stored and not the time of
        // saving.
        const QDate day = QDate::currentDate().addDays(-3);
        desk.find<DateBox>("uo_1")->setDate(day);
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        desk.type(0, kind.goods.amounts.first().price, "10");
        desk.type(0, kind.goods.quantity, "3");
        // Types into whichever of these columns the kind has. The discount is entered as 95 where
        // the kind works with percentages and as 0.95 where it does not.
        for (const auto &[column, text] : {std::pair("zk", kind.goods.percentages ? "95" : "0.95"),
                                           {"mdmc2", "分店"},
                                           {"flag", "减少库存"},
                                           {"spjj2", "8"}}) {
            if (desk.rows().has(column))
                desk.type(0, column, text);
        }
        if (kind.headerHas("demo")) {
            desk.find<ChoiceBox>("ddlb_2")->setText("小李");
            desk.find<EditBox>("sle_2")->setText("急");
        }
        if (kind.isPaid()) {
            desk.find<ChoiceBox>("ddlb_4")->setText("银行");
            desk.find<AmountBox>("sle_1")->setAmount(20);
        }
        desk.press("cb_3");
        // The first message is the request to confirm and is left out here.
        QTEST(person.said().mid(1).join(' '), "said");
        QVERIFY(!desk.window || !desk.window->isVisible());
        QCOMPARE(added(), expected);

        // A change must replace the old rows, not add to them. The second round starts from rows
        // that were themselves written by a change.
        for (int time = 0; time < 2; ++time) {
            Desk again(kind.amendWindow, number);
            // Both figures are shown without a sign, also for returns, where -28.5 and -20 are
            // stored.
            if (kind.isPaid())
                QCOMPARE(again.text("st_10") + ' ' + again.find<AmountBox>("sle_1")->text(), "28.50 20.00");
            else if (kind.headerHas("demo"))
                again.find<ChoiceBox>("ddlb_2")->setText("小李"); // they offer whoever amends
            // Typing 4 and then 3 edits the document but ends with the same contents, so the books
            // must match the first save exactly.
            again.type(0, kind.goods.quantity, "4");
            again.type(0, kind.goods.quantity, "3");
            person.next({Answer::Yes});
            again.press("cb_3");
            QTEST(person.said().last(), "amendmentAsks");
            QCOMPARE(added(), expected);
        }
        for (const Table &table : tables()) {
            // Takes in each table that has both a date and a number, so a ledger that kept today's
            // date would be found.
            if (kind.goods.timed && table.columns.contains("rq") && table.columns.contains("bh")) {
                // No other document is in these books, so the rows are read without a condition.
                // The first ten characters are the date without the time.
                for (const Record &row : database().rows("select bh, rq from " + table.name))
                    QCOMPARE(row.text("bh") + row.text("rq").left(10), number + day.toString(Qt::ISODate));
            }
        }
    }

    // Goods worth 10, and so much money.
    void moreOrJustEnoughMoney_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<int>("money");
        QTest::addColumn<QString>("debt"); // and the notice
        // The debt is 10 less the money: 12 leaves -2, and -2 on a purchase leaves 12. In returns
        // the sign of the money does not matter: 12 and -12 both end at 2. Goods paid for exactly
        // leave neither a figure nor a notice.
        const std::tuple<const char *, int, const char *> cases[] = {
            {"销售", 10, ""},
            {"销售", 12, "-2收款有结余，结余金额冲减应收帐款!"},
            {"进货", 12, "-2支付款有结余，结余金额冲减应付帐款!"},
            {"进货", -2, "12进货款未支付，已计入应付帐款!"},
            {"销售退货", -10, ""},
            {"销售退货", 12, "2退货款有结余，结余金额计入应收帐款!"},
            {"库存退货", -12, "2退货款有结余，结余金额计入应付帐款!"},
        };
        for (const auto &[types, money, debt] : cases)
            QTest::addRow("%s %d", types, money) << types << money << debt;
    }
    void moreOrJustEnoughMoney()
    {
        QFETCH(QString, types);
        QFETCH(int, money);
        const DocumentKind &kind = documentKind(types);
        PreparedAnswers person({Answer::Yes});
        Desk desk(kind.window);
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        desk.type(0, kind.goods.amounts.first().price, "10.004"); // the total is rounded before the debt is found
        desk.find<AmountBox>("sle_1")->setAmount(money);
        desk.press("cb_3");
        // Joins the ledger figure and the notices that mention accounts, so one expected text
        // covers both. The questions about printing are filtered out.
        QTEST(database().number("select ready_money from " + kind.goods.ledger).text() +
                  person.said().filter("帐款").join(""),
              "debt");
    }

    void newGoodsEnterTheCatalogue()
    {
        PreparedAnswers person({Answer::Yes});
        Desk desk("w_ware_stock");
        desk.party("农场");
        desk.press("cb_1");
        desk.type(0, "spmc", "梨");
        desk.type(0, "spjj", "2.5");
        desk.type(0, "spys", "黄");
        desk.type(0, "splb", "");
        desk.press("cb_3");
        // Whatever was not entered gets its default: unit 个 and zero for the selling prices and
        // the least stock. The emptied category is missing here and was not learned as a name
        // either.
        QCOMPARE(written({"commod"}).filter("梨"),
                 QStringList("commod: spmc=梨 spys=黄 spdw=个 spjj=2.5 spsj1=0 spsj2=0 spsj3=0 kcslmin=0 idbh=1"));
        QCOMPARE(database().text("select splb from stock_log"), "--"); // what was emptied, too
        QCOMPARE(namesOf(Role::Category), QStringList());
    }

    void aDeletedDocumentStaysDeleted()
    {
        PreparedAnswers person({Answer::Yes});
        const DocumentKind &kind = documentKind("销售");
        Desk desk(kind.window);
        const QString number = desk.number();
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        desk.press("cb_3");
        // Opened and edited before the deletion, so this window still believes that its document
        // exists.
        Desk again(kind.amendWindow, number);
        again.type(0, "xssl", "2");
        deleteDocument(kind, number);
        // Taken after the deletion. The refused save must not bring the sale, its stock or its
        // debt back.
        const QStringList before = everything();
        person.next({Answer::Yes});
        again.press("cb_3");
        QCOMPARE(person.said().last(), "保存失败!\n单据 " + number + " 已经删除");
        QCOMPARE(everything(), before);
        // The window keeps what was typed, although it could not be stored.
        QCOMPARE(again.cells(0, "xssl"), "2");
    }

    void aNumberTakenMeanwhileErasesNothing()
    {
        PreparedAnswers person({Answer::Yes});
        Desk desk("w_ware_sales");
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        // A document of another kind takes the number while the sale is being entered. The save
        // has to fail, because clearing the old rows of that number first would erase the other
        // document.
        store("account_inout", {{"bh", desk.number()}});
        const QStringList before = everything();
        desk.press("cb_3");
        QVERIFY(person.said().last().startsWith("保存失败!"));
        QCOMPARE(everything(), before);
    }

    void aTransferMovesOnlyWhereGoodsStand()
    {
        // The first Yes goes to the save that is refused because no target is named, the second to
        // the one that succeeds, and No declines printing.
        PreparedAnswers person({Answer::Yes, Answer::Yes, Answer::No});
        Desk desk("w_ware_stock_remove");
        const QString number = desk.number();
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        desk.type(0, "dbsl", "5");
        desk.press("cb_3");
        QCOMPARE(person.said().last(), "第1行调入仓库不能空缺!");
        desk.type(0, "mdmc2", "分店");
        desk.press("cb_3");
        // The books open without any apples in stock, so a transfer may take a store below zero.
        QCOMPARE(stockOnHand("苹果", "仓库"), Decimal(-5));
        QCOMPARE(stockOnHand("苹果", "分店"), Decimal(5));
        // The window for new transfers also opens a stored one when it is given the number.
        Desk again("w_ware_stock_remove", number);
        again.type(0, "dbsl", "2");
        person.next({Answer::Yes, Answer::No});
        again.press("cb_3");
        // The change replaces the earlier movement: -2, not -5 - 2 = -7. Over both stores the sum
        // stays 0.
        QCOMPARE(stockOnHand("苹果", "仓库"), Decimal(-2));
        QCOMPARE(stockOnHand("苹果"), Decimal(0));
    }

    // Whatever statement fails: nothing is stored, the lines stay, and saving again stores once.
    void aFailureLosesNothing_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<bool>("amends");
        for (const QString &types : goodsKinds()) {
            QTest::newRow(qPrintable(types)) << types << false;
            QTest::newRow(qPrintable(types + " amended")) << types << true;
        }
    }
    void aFailureLosesNothing()
    {
        QFETCH(QString, types);
        QFETCH(bool, amends);
        const DocumentKind &kind = documentKind(types);
        // One record for all kinds: the two stores matter to transfers, the flag to stock
        // corrections, and so on. The unit is a new one, so saving also has a name to learn.
        Record line = {{"spmc", "苹果"},    {"mdmc", "仓库"},     {"mdmc1", "仓库"},  {"mdmc2", "分店"},
                       {"ggdw", "新单位"},  {"flag", "减少库存"}, {"zk", Decimal(1)}, {kind.goods.quantity, Decimal(2)},
                       {"xscb", Decimal(3)}};
        for (const LineAmount &amount : kind.goods.amounts)
            line.set(amount.price, Decimal(4));
        PreparedAnswers person;
        // A stored document is needed before the window opens. It is written directly, so it takes
        // no answers.
        if (amends) {
            saveDocument(kind, {{"bh", "20260101-0001"}, {"rq", QDateTime::currentDateTime()}, {"khmc", "老客户"}},
                         {line}, Saving::New);
        }
        Desk desk(amends ? kind.amendWindow : kind.window, amends ? "20260101-0001" : "");
        desk.party("张三");
        desk.press("cb_1");
        // Fills the new last line from the record in one step. A changed document now has two
        // lines, a new one has one.
        desk.rows().setShared(desk.rows().count() - 1, line);
        const int lines = desk.rows().count();
        const QStringList before = everything();
        int failures = 0;
        // Lets the first statement fail, then the second, and so on, until a save gets through.
        // The counter also rises after the success, so it ends one above the number of failures.
        for (bool failed = true; failed; ++failures) {
            // Stops the loop if the save should go on failing for a reason of its own.
            QVERIFY(failures < 200);
            database().failAfter(failures + 1);
            person.next({Answer::Yes});
            desk.press("cb_3");
            // Switched off again before the checks, which use the same database and would
            // otherwise hit the failure themselves.
            database().failAfter(0);
            failed = person.said().filter("保存失败!").size() == 1;
            if (failed) {
                // Even a failure halfway through must leave the books as they were, so the
                // statements of a save have to stand or fall together.
                QCOMPARE(everything(), before);
                QVERIFY(desk.window->isVisible());
                QCOMPARE(desk.rows().count(), lines);
            }
        }
        // Proves that the failures really struck; if the first save had got through, the loop
        // would have tested nothing.
        QVERIFY(failures > 2);
        QCOMPARE(database().integer("select count(*) from " + kind.lines), lines);
        // Counts what all the attempts together have left. A transfer makes two movements for each
        // line, a quotation none.
        QCOMPARE(database().integer("select count(*) from stock_log"), lines * kind.goods.movements.size());
    }

    void anotherDocumentFollowsInTheSameWindow()
    {
        PreparedAnswers person;
        Desk desk("w_ware_stock");
        const QString first = desk.number();
        desk.press("cb_1");
        QCOMPARE(person.said(), QStringList("先选择供货商!"));
        desk.party("农场");
        // Confirmation is asked before the lines are checked, and it names a supplier who is not
        // known yet. Without a prepared answer the save is declined, and the same step is repeated
        // below with a Yes.
        desk.press("cb_3");
        QCOMPARE(person.said(), QStringList("是否确认保存单据?\n新供货商：农场")); // declined
        person.next({Answer::Yes});
        desk.press("cb_3");
        QCOMPARE(person.said().last(), "请添加商品信息!");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        desk.press("cb_1"); // a copy of the line above
        QCOMPARE(desk.rows().text(1, "spmc"), "苹果");
        // Two lines at a cost of 6 make 12, so the purchase is paid and no debt remains.
        desk.find<AmountBox>("sle_1")->setAmount(12);
        person.next({Answer::Yes, Answer::No, Answer::Yes});
        desk.press("cb_3");
        QVERIFY(!person.said().filter("是否继续录入新单据?").isEmpty());
        QVERIFY(desk.window && desk.window->isVisible());
        // Going on means a new number, no lines and an empty supplier, while the means of payment
        // returns to cash.
        QVERIFY(desk.number() != first);
        QCOMPARE(desk.rows().count(), 0);
        QCOMPARE(desk.find<QLabel>("st_10")->text(), "0.00");
        QCOMPARE(desk.find<ChoiceBox>("ddlb_1")->text(), "");
        QCOMPARE(desk.find<ChoiceBox>("ddlb_4")->text(), "现金");
        QVERIFY(desk.window->close());
        QVERIFY(person.said().isEmpty()); // nothing was left to ask about
    }

    void pricesComeFromTheClientsLastPurchase()
    {
        PreparedAnswers person({Answer::Yes, Answer::No, Answer::No});
        // A purchase at 7 into 冷库, while the fruit shop started with a cost of 6. Later sales
        // should take over both this store and this cost.
        saveDocument(
            documentKind("进货"), {{"bh", "20260101-0001"}, {"rq", "2026-01-01 10:00:00"}, {"khmc", "农场"}},
            {{{"spmc", "苹果"}, {"mdmc", "冷库"}, {"jhsl", Decimal(9)}, {"spjj", Decimal(7)}, {"zk", Decimal(1)}}},
            Saving::New);
        // Enters a sale by the number of the goods and returns what the window filled in. The
        // result is taken before the price is changed to 8.8, so that price shows up in the
        // client's next document.
        const auto sold = [](const QString &khmc) {
            Desk desk("w_ware_sales");
            desk.party(khmc);
            desk.press("cb_1");
            desk.type(0, "spbh", "A1");
            const Rows &rows = desk.rows();
            const QString result = rows.text(0, "spmc") + ' ' + rows.text(0, "mdmc") + ' ' +
                                   rows.number(0, "spsj").text() + ' ' + rows.number(0, "xscb").text();
            desk.type(0, "spsj", "8.8");
            desk.press("cb_3");
            return result;
        };
        // The first sale finds no earlier price for 张三 and takes 10 from the catalogue; the second
        // finds the 8.8. 李四 has bought nothing and gets 10 again.
        QCOMPARE(sold("张三"), "苹果 冷库 10 7");
        QCOMPARE(sold("张三"), "苹果 冷库 8.8 7");
        person.next({Answer::No, Answer::No});
        QCOMPARE(sold("李四"), "苹果 冷库 10 7");
        Desk back("w_ware_sales_reback");
        back.party("张三");
        back.press("cb_1");
        back.type(0, "spmc", "苹果");
        // A return starts from what this client last paid, and the cost turns negative along with
        // the quantity.
        QCOMPARE(back.rows().number(0, "spsj").text() + ' ' + back.rows().number(0, "xscb").text(), "8.8 -7");
    }

    // Client and goods typed in part, a discount, a scanned barcode, the money: no mouse.
    void aSaleByKeyboard()
    {
        QStringList asked;
        QList<std::optional<Record>> scans = {goodsNamed("苹果"), std::nullopt};
        // The first call returns nothing, as if the finder had been closed, and the second returns
        // the client. The search texts are kept to be compared at the end.
        registerChooser("w_gysml_find", [&](const Record &arguments) {
            asked << arguments.text("khmc");
            return asked.size() == 1 ? std::nullopt : std::optional(Record{{"khmc", "abc shop"}});
        });
        registerChooser("w_ware_stock_spmc_find", [&](const Record &arguments) {
            asked << arguments.text("spmc");
            return goodsNamed("apple pie");
        });
        registerChooser("w_sptm_query", [&](const Record &) { return scans.takeFirst(); });
        learnName(Role::Party, "abc shop", "客户");
        database().insert(
            "commod", {{"cac_name", gs_cac_name}, {"spmc", "apple pie"}, {"spsj1", Decimal(20)}, {"spjj", Decimal(9)}});

        PreparedAnswers person({Answer::Yes, Answer::No, Answer::No});
        Desk desk("w_ware_sales");
        QVERIFY(QTest::qWaitForWindowActive(desk.window));
        // Hides the function of the same name. It sends the characters and then one key to
        // whatever has the focus, so each call relies on the one before having moved the focus on.
        const auto type = [&](const char *text, Qt::Key key = Qt::Key_Return) {
            QTest::keyClicks(QApplication::focusWidget(), text);
            QTest::keyClick(QApplication::focusWidget(), key);
        };
        type("bc");
        QCOMPARE(desk.rows().count(), 0); // the finder was left without a choice: the name is still to be typed
        // Continues the text already in the box, so the second search is for "bc s".
        type(" s");
        QCOMPARE(desk.find<ChoiceBox>("ddlb_1")->text(), "abc shop");
        QCOMPARE(desk.rows().count(), 1);
        type("pie");
        type("3");
        // Enter with nothing typed accepts the price of 20 that came with the goods.
        type("");
        type("95");
        QCOMPARE(asked, QStringList({"%bc%", "%bc s%", "%pie%"}));
        type("", Qt::Key_Tab);
        QCOMPARE(desk.rows().text(1, "spmc"), "apple pie"); // a copy
        // Starts typing over the copied name and gives up with Escape; cb_2 then takes the copied
        // line away.
        type("A", Qt::Key_Escape);
        desk.press("cb_2");
        // The scan adds the apples, which makes two lines again, and the empty second scan ends
        // it.
        desk.press("cb_5");
        QCOMPARE(desk.rows().count(), 2);
        QCOMPARE(desk.find<QLabel>("st_10")->text(), "67.00"); // 20 × 3 × 0.95 + 10
        desk.find<AmountBox>("sle_1")->setFocus(Qt::TabFocusReason);
        QTest::qWait(1); // the box selects its text for typing over
        // The money covers the whole total, and Enter in this box also saves. The client is left
        // with no debt.
        type("67");
        QVERIFY(!desk.window || !desk.window->isVisible());
        QCOMPARE(partyBalance("report_cred", "abc shop"), Decimal(0));
        QCOMPARE(stockOnHand("apple pie"), Decimal(-3));
    }

    void closingLosesNothingUnasked()
    {
        PreparedAnswers person;
        {
            Desk desk("w_ware_sales");
            desk.party("张三");
            QVERIFY(desk.window->close()); // a header alone is no document yet
            QVERIFY(person.said().isEmpty());
        }
        Desk desk("w_ware_sales");
        const QString number = desk.number();
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        // The first answer agrees to save on closing, the second refuses the confirmation. Nothing
        // has been stored then, so the window must stay open.
        person.next({Answer::Yes, Answer::No}); // save it; no, not yet
        QVERIFY(!desk.window->close());
        const QStringList said = person.said();
        QCOMPARE(said.first(), "正在编辑的单据尚未保存，是否保存?");
        QVERIFY(said.last().startsWith("是否确认保存单据?\n新客户：张三"));
        person.next({Answer::Yes, Answer::Yes, Answer::No});
        QVERIFY(desk.window->close());
        QCOMPARE(person.said().last(), "是否打印销售单?");
        // -1 shows that the sale was stored once, although saving was begun twice.
        QCOMPARE(stockOnHand("苹果"), Decimal(-1));

        Desk again("w_ware_sales_modify", number);
        again.find<ChoiceBox>("ddlb_1")->setText("李四");
        person.next({Answer::Yes, Answer::Yes, Answer::No});
        QVERIFY(again.window->close());
        // The change of client takes the debt of 10 off one account and puts it on the other.
        QCOMPARE(partyBalance("report_cred", "张三"), Decimal(0));
        QCOMPARE(partyBalance("report_cred", "李四"), Decimal(10));
        // Throws away the messages so far, so that the last check sees just those of the unchanged
        // document.
        person.said();
        Desk unchanged("w_ware_sales_modify", number);
        QVERIFY(unchanged.window->close());
        QVERIFY(person.said().isEmpty());
    }

    // Five hundred documents of one day, amended and deleted at random, add up to what the documents
    // that are left say.
    void aRandomDay()
    {
        // The test's own copy of a document as it was handed to the save. The expected sums are
        // worked out from these copies and not from the database.
        struct Paper {
            const DocumentKind *kind;
            Record header;
            Records lines;
        };
        PreparedAnswers person;
        // A fixed seed makes each run the same day, so a failure can be repeated.
        QRandomGenerator dice(20261226);
        const auto roll = [&](int sides) { return int(dice.bounded(sides)); };
        const QStringList kinds = goodsKinds();
        // The map keeps its numbers in order, so the same roll picks the same document in each
        // run.
        QMap<QString, Paper> drawer;
        const auto write = [&](const QString &number, const DocumentKind &kind) {
            Paper paper{&kind, {{"bh", number}, {"rq", QDateTime::currentDateTime()}}, {}};
            paper.header.set("khmc", QString("户%1").arg(roll(5)));
            paper.header.set("itemmc", roll(2) ? "现金" : "银行");
            paper.header.set("ready_money", Decimal(roll(3) * 10));
            // The limit is rolled anew on each pass, which gives one to four lines, short
            // documents being more frequent.
            for (int i = 0; i <= roll(4); ++i) {
                // Holds the columns of all the kinds at once. The units are millionths: 950000 is
                // a discount of 0.95.
                Record line = {{"spmc", QString("货%1").arg(roll(6))},
                               {"mdmc", roll(2) ? "仓库" : "分店"},
                               {"mdmc1", "仓库"},
                               {"mdmc2", "分店"},
                               {"zk", Decimal::fromUnits(roll(2) ? 950000 : 1000000)},
                               {"xscb", Decimal(3)},
                               {"flag", roll(2) ? "增加库存" : "减少库存"}};
                line.set(kind.goods.quantity, Decimal(1 + roll(9)));
                // 10000 units are 0.01, so prices run from 0.01 to 20.00. Together with the
                // discount they give totals that need rounding.
                for (const LineAmount &amount : kind.goods.amounts)
                    line.set(amount.price, Decimal::fromUnits(10000 * (1 + roll(2000))));
                paper.lines << line;
            }
            return paper;
        };
        for (int i = 1; i <= 500; ++i) {
            const QString number = QString("20260101-%1").arg(i, 4, 10, QChar('0'));
            const Paper paper = write(number, documentKind(kinds[roll(int(kinds.size()))]));
            saveDocument(*paper.kind, paper.header, paper.lines, Saving::New);
            drawer.insert(number, paper);
            // Picks from all that are left, which includes the document stored a moment ago.
            const QString other = drawer.keys().at(roll(int(drawer.size())));
            // One round in four changes a document. Of the other rounds one in eight deletes one,
            // which is about 9 in 100. The copy in the drawer is changed or removed in step.
            if (roll(4) == 0) {
                const Paper changed = write(other, *drawer[other].kind);
                saveDocument(*changed.kind, changed.header, changed.lines, overStored(*changed.kind, other));
                drawer[other] = changed;
            } else if (roll(8) == 0) {
                deleteDocument(*drawer[other].kind, other);
                drawer.remove(other);
            }
        }

        QMap<QString, Decimal> expected, found;
        // Creates the entry even when the amount is 0, which matters because the names are
        // compared as well as the sums.
        const auto count = [](QMap<QString, Decimal> &sums, const QString &name, Decimal amount) {
            sums[name] = sums.value(name, 0) + amount;
        };
        // The sign that a quantity has in stock. Transfers, corrections and price changes are
        // missing because they are handled on their own; quotations and orders are missing because
        // they move nothing.
        const QMap<QString, int> direction = {{"进货", 1},  {"销售退货", 1},  {"成品入库", 1},
                                              {"销售", -1}, {"库存退货", -1}, {"领料出库", -1}};
        for (const Paper &paper : std::as_const(drawer)) {
            const QString types = paper.kind->name;
            Decimal total = 0;
            for (const Record &line : paper.lines) {
                const QString goods = line.text("spmc");
                const Decimal quantity = line.number(paper.kind->goods.quantity), zk = line.number("zk");
                if (types == "库存调拨") {
                    count(expected, goods + "仓库", -quantity);
                    count(expected, goods + "分店", quantity);
                } else if (types == "库存损益") {
                    count(expected, goods + line.text("mdmc"), line.text("flag") == "增加库存" ? quantity : -quantity);
                } else if (types == "库存调价") {
                    // A price change books the goods out and in again. The sum is 0, but the goods
                    // and the store do appear in the stock log, so they must be expected too.
                    count(expected, goods + line.text("mdmc"), 0);
                    // Just the difference counts: 3 × (8 - 10) × 0.95 = -5.7.
                    total += quantity * (line.number("spjj2") - line.number("spjj1")) * zk;
                } else if (direction.contains(types)) {
                    count(expected, goods + line.text("mdmc"), quantity * direction[types]);
                    total += quantity * line.number(paper.kind->goods.amounts.first().price) * zk;
                }
            }
            const QString debt = paper.kind->goods.ledger + paper.header.text("khmc");
            if (types == "库存调价") {
                // Rounded per document, as the save does it. Rounding the sum of the day instead
                // could differ by some hundredths.
                count(expected, debt, total.rounded(2));
            } else if (!paper.kind->goods.ledger.isEmpty()) {
                const int sign = types.endsWith("退货") ? -1 : 1;
                const Decimal money = paper.header.number("ready_money");
                // What is left to pay, with the sign turned for returns: 28.5 with 20 paid gives
                // 8.5 in a sale and -8.5 in a return.
                count(expected, debt, (total.rounded(2) - money) * sign);
                // Money comes in with a sale and with goods sent back to a supplier, and goes out
                // with a purchase and with goods taken back from a client.
                count(expected, paper.header.text("itemmc"), types == "销售" || types == "库存退货" ? money : -money);
            }
        }
        for (const Record &row :
             database().rows("select spmc, mdmc, " + total("jhsl") + " n from stock_log group by spmc, mdmc"))
            found[row.text("spmc") + row.text("mdmc")] = row.number("n");
        for (const char *ledger : {"report_cred", "report_debt"}) {
            // Asks for all five clients in both ledgers, so the day must have touched each of
            // these ten accounts for the names to agree.
            for (int i = 0; i < 5; ++i)
                found[ledger + QString("户%1").arg(i)] = partyBalance(ledger, QString("户%1").arg(i));
        }
        for (const Record &row : database().rows("select bank as itemmc, " + total("money_income - money_outlay") +
                                                 " n from money_log group by bank"))
            found[row.text("itemmc")] = row.number("n");
        // Guards against a comparison of next to nothing, which would pass without showing
        // anything.
        QVERIFY(expected.size() > 20);
        // Compares the names first: a row left behind by a deleted document may add a name that is
        // not expected, and the loop below goes through the expected ones alone.
        QCOMPARE(found.keys(), expected.keys());
        for (const QString &name : expected.keys())
            QVERIFY2(found[name] == expected[name],
                     qPrintable(name + ' ' + found[name].text() + ' ' + expected[name].text()));
    }
};

QTEST_MAIN(DocumentsTest)
#include "test_documents.moc"
