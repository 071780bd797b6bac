// uses: docbench
// Goods that are sold before they are first bought cost what is paid then.
#include "books/firstpurchase.h"
#include "books/renaming.h"
#include "books/repairs.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"

namespace {

// Pads to four digits, so "2" becomes "20260101-0002" and numbers sort as text in their numeric
// order. costs() turns the last four digits back into 2.
QString numbered(const QString &number)
{
    return "20260101-" + number.rightJustified(4, '0');
}

// Types the prices of a sale's lines in its window and saves it.
void correctPrices(const QString &number, const QStringList &prices)
{
    const PreparedAnswers person({Answer::Yes});
    const Desk sale("w_ware_sales_modify", numbered(number));
    // Prices go to the lines from the top, and lines beyond the last given price keep theirs.
    for (int row = 0; row < prices.size(); ++row)
        sale.type(row, "spsj", prices[row]);
    sale.press("cb_3");
}

// Saves a document of tables, given as "KIND NUMBER QUANTITY@PRICE*DISCOUNT/COST...", where a discount of 1 and a cost
// of 0 may be left out. A known number is amended, "改价 NUMBER PRICE..." corrects a sale's prices in its window, and
// "删除 KIND NUMBER" deletes one.
void save(const QString &document)
{
    const QStringList words = document.split(' ');
    if (words[0] == "删除")
        return deleteDocument(documentKind(words[1]), numbered(words[2]));
    if (words[0] == "改价")
        return correctPrices(words[1], words.mid(2));
    // Opening stock borrows the tables and fields of a purchase, but its header keeps its own kind
    // and an empty number. The word in the number's place, "-", is only skipped.
    const bool opens = words[0] == OpeningStockKind;
    const DocumentKind &kind = documentKind(opens ? "进货" : words[0]);
    const QString bh = opens ? "" : numbered(words[1]);
    Records lines;
    for (const QString &figures : words.mid(2)) {
        // "5@100*0.9" gives quantity 5, price 100 and discount 0.9, with the cost left at 0.
        // "1@150/60" gives cost 60 at discount 1.
        static const QRegularExpression parts("^([^@]+)@([^*/]+)(?:\\*([^/]+))?(?:/(.+))?$");
        const QRegularExpressionMatch found = parts.match(figures);
        const auto figure = [&](int part, const char *missing) {
            return Decimal::parse(found.hasCaptured(part) ? found.captured(part) : missing);
        };
        // idbh counts from 1 in the order of the lines. costs() relies on that when it finds a
        // ledger row's line by its position.
        Record line = {{"spmc", "桌子"}, {"mdmc", "仓库"}, {"flag", "增加库存"}, {"idbh", int(lines.size()) + 1}};
        line.set(kind.goods.quantity, figure(1, ""));
        // The one price goes into whichever price columns the kind's lines have. The old price of
        // a re-pricing, spjj1, is 0 instead, so "库存调价 3 5@80" re-prices five free goods from 0 to
        // 80.
        for (const QString price : {"spjj", "spsj", "spjj1", "spjj2"}) {
            if (table(kind.lines).columns.contains(price))
                line.set(price, price == "spjj1" ? Decimal(0) : figure(2, ""));
        }
        line.set("zk", figure(3, "1"));
        line.set("xscb", figure(4, "0"));
        countLine(kind.goods, line);
        lines << line;
    }
    const Record header = {
        {"bh", bh}, {"rq", "2026-01-01 10:00:00"}, {"types", words[0]}, {"khmc", "张三"}, {"bz", ""}};
    // Opening stock is posted directly, with no earlier lines to replace. Repairs and the other
    // documents are saved over what is stored under their number, which is how a second save with
    // the same number amends the first.
    if (opens) {
        postLines(kind, header, lines, Records());
    } else if (kind.name == RepairKind) {
        Record order = header;
        order.setDefaults({{"djflag", PickedUp}, {"emp1", ""}, {"emp2", ""}});
        saveRepair(order, lines, {}, overStored(kind, bh));
    } else {
        saveDocument(kind, header, lines, overStored(kind, bh));
    }
}

// Gives the cost of everything sold or returned, as in "1:90 2:90", and "?" where the ledger has another.
QString costs()
{
    // Compares two records of each cost: xscb in the document's own line and spjj and jhje in the
    // ledger. A change that reaches only one of them shows as "?".
    QStringList result;
    for (const Record &sale : database().rows("select * from stock_log where types in ('销售','销售退货','维修') "
                                              "order by bh, idbh")) {
        const DocumentKind &kind = documentKind(sale.text("types"));
        // The position idbh - 1 is right only while storedRows() returns the lines in the order of
        // idbh, without gaps.
        const Decimal cost = storedRows(kind.lines, sale.text("bh"))[sale.integer("idbh") - 1].number("xscb");
        // The ledger holds the cost without its sign and the amount as quantity times that cost. A
        // return's own line must hold its cost as 0 or below, hence the abs() and the last
        // condition.
        const bool agrees = cost.abs() == sale.number("spjj") &&
                            sale.number("jhje") == sale.number("jhsl") * cost.abs() &&
                            (kind.name != "销售退货" || !(cost > 0));
        result << QString::number(sale.text("bh").right(4).toInt()) + ':' + (agrees ? cost.abs().text() : "?");
    }
    return result.join(' ');
}

} // namespace

// Tests which cost a sale, return or repair gets when its goods are bought only afterwards. Most
// tests post documents with save() and compare the result of costs(), where "1:90 2:90" means that
// the lines of documents 1 and 2 cost 90 each. Where it matters what a window held while another
// document was saved, the test drives the window through Desk and calls save() in between.
class SoldFirstTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { registerDocbenchWindows(); }
    // Runs before each data row too, so each case of aSaleCosts() numbers its documents from 1 in
    // books of its own.
    void init() { openFreshSet(); }
    void cleanup() { closeWindowsAndBooks(); }

    void aSaleCosts_data()
    {
        QTest::addColumn<QString>("documents");
        QTest::addColumn<QString>("expected");
        // Each text builds on the one before and ends with a separator, so that a case can add
        // more documents or use it alone.
        const QString sold = "销售 1 1@150; ", bought = sold + "进货 2 5@100; ",
                      boughtAgain = bought + "进货 3 5@120; ";
        // The expected figures follow from the first purchase by number. 5@100*0.9 costs 90, and
        // 10@110 with one free costs 1100 / 11 = 100. With a rebate, 10@8 and 1@-15 make 65 / 11 =
        // 5.909091. A line sold for less than the cost stays at 0: against 200, 250*0.7 = 175 is
        // too little, while 250*0.8 = 200 is just enough. A typed cost stays, and a return follows
        // its sale even if its own price would be too low.
        const std::array<QString, 3> cases[] = {
            {"what is paid then", "销售 1 1@150; 销售 2 3@140; 进货 3 5@100*0.9", "1:90 2:90"},
            {"the average with free ones", sold + "进货 2 10@110 1@0", "1:100"},
            {"the average with ones free by discount", sold + "进货 2 10@110 1@110*0", "1:100"},
            {"what was made", sold + "成品入库 2 5@80", "1:80"},
            {"what the books open with", sold + "期初库存 - 5@70", "1:70"},
            {"nothing yet, if some were found", sold + "库存损益 2 5@30; 进货 3 5@100", "1:100"},
            {"also what came back or was built in", "销售 1 2@150; 销售退货 2 1@150; 维修 3 1@130; 进货 4 5@100",
             "1:100 2:100 3:100"},
            {"what was typed", "销售 1 1@150/60; 进货 2 5@100", "1:60"},
            {"nothing, if the client paid less", "销售 1 1@20; 销售 2 1@250*0.7; 销售 3 1@250*0.8; 进货 4 1@200",
             "1:0 2:0 3:200"},
            {"nothing, if they first came for nothing", sold + "进货 2 5@0; 进货 3 5@100", "1:0"},
            {"the same after a later purchase", boughtAgain, "1:100"},
            {"the corrected price", boughtAgain + "进货 2 5@110*0.9", "1:99"},
            {"the same if a later one is corrected", bought + "进货 3 5@100; 进货 3 5@90", "1:100"},
            {"the price of the next, if the first is deleted", boughtAgain + "删除 进货 2", "1:120"},
            {"nothing again, if the only one is deleted", bought + "删除 进货 2", "1:0"},
            {"what is paid after that", bought + "删除 进货 2; 进货 4 5@130", "1:130"},
            {"the same if a later one is deleted", boughtAgain + "删除 进货 3", "1:100"},
            {"the corrected price, also with a greater number",
             "销售 1 1@150; 销售 3 1@150; 进货 2 5@100; 进货 2 5@110", "1:110 3:110"},
            {"what it cost before, if the only purchase at that price is deleted",
             "销售 1 3@9/6; 进货 2 24@6; 删除 进货 2", "1:6"},
            {"what was found cost, if a first purchase at that price is corrected",
             "库存损益 1 50@3; 销售 2 5@9/3; 进货 3 10@3; 进货 3 10@4", "2:3"},
            {"a price that comes after the goods", "进货 1 50@0; 销售 2 10@98; 销售 3 20@98; 进货 1 50@80",
             "2:80 3:80"},
            {"nothing, if the first price is a rebate", "销售 1 10@8; 进货 2 10@-4", "1:0"},
            {"the price that corrects a rebate", "销售 1 10@8; 进货 2 10@-4; 进货 2 10@4", "1:4"},
            {"nothing, if free goods are only re-priced", "进货 1 5@0; 销售 2 1@98; 库存调价 3 5@80", "2:0"},
            {"what was typed, after a correction", bought + "销售 1 1@150/60; 进货 2 5@110", "1:60"},
            {"a typed 0, after a correction", bought + "销售 1 1@150/0; 进货 2 5@110", "1:0"},
            {"the corrected price, once it is low enough", "销售 1 1@20; 进货 2 1@200; 进货 2 1@15", "1:15"},
            {"nothing, once it is too high", "销售 1 1@20; 进货 2 1@15; 进货 2 1@200", "1:0"},
            {"the same once a correction is taken back", boughtAgain + "进货 2 0@100; 进货 2 5@100", "1:100"},
            {"the price of the smaller number, if that is saved later", sold + "进货 3 5@120; 进货 2 5@100", "1:100"},
            {"the corrected price of a delivery with a rebate", "进货 1 10@0 1@-15; 销售 2 5@20; 进货 1 10@8 1@-15",
             "2:5.909091"},
            {"what is paid, though its own price was cut", bought + "改价 1 80; 删除 进货 2; 改价 1 80; 进货 2 5@100",
             "1:100"},
            {"the same as its return, though the slip in its price was corrected later",
             "销售 1 2@80; 销售退货 2 1@80; 改价 1 150; 销售 3 1@20; 进货 4 5@100", "1:100 2:100 3:0"},
            {"the same as its return, with a free one beside it", "销售 1 1@0 5@10; 销售退货 2 2@10; 进货 3 20@6",
             "1:0 1:6 2:6"},
            {"the same as its return, with a later one free by discount",
             "销售 1 5@10; 销售 2 1@10*0; 销售退货 3 6@10; 进货 4 20@6", "1:6 2:0 3:6"},
            {"the same as its return, though the price was agreed later",
             "销售 1 1@0 5@0; 销售退货 2 2@0; 改价 1 0 10; 进货 3 20@6", "1:0 1:6 2:6"},
            {"the same as its return, though a free one was charged by mistake",
             "销售 1 5@10; 销售 2 1@5; 改价 2 0; 销售退货 3 2@10; 进货 4 20@6", "1:6 2:0 3:6"},
            {"the same as its return, if that is of free ones", "销售 1 5@10; 销售 2 2@0; 销售退货 3 2@0; 进货 4 20@6",
             "1:6 2:0 3:0"},
            {"the same as its return, if that is of cheap ones", "销售 1 1@5; 销售 2 5@10; 销售退货 3 1@5; 进货 4 20@6",
             "1:0 2:6 3:0"},
            {"what is paid, after a slip below 0", "销售 1 1@-150; 改价 1 150; 进货 2 5@100", "1:100"},
            {"the corrected price of free ones", sold + "进货 2 5@0; 进货 3 5@100; 进货 2 5@90", "1:90"},
        };
        for (const auto &[name, documents, expected] : cases)
            QTest::newRow(qPrintable(name)) << documents << expected;
    }
    void aSaleCosts()
    {
        QFETCH(QString, documents);
        // Empty parts are skipped because texts such as boughtAgain end with the separator, and
        // save() can't take an empty document.
        for (const QString &document : documents.split("; ", Qt::SkipEmptyParts))
            save(document);
        QTEST(costs(), "expected");
    }

    // The counter and the buyer gave the goods two names.
    void mergedGoodsCostWhatWasPaidUnderTheOtherName()
    {
        // The names are merged in both directions, because the waiting sale may stand under the
        // name that goes or under the one that stays.
        for (const auto &[from, to] : {std::pair("桌子", "书桌"), std::pair("书桌", "桌子")}) {
            // init() ran only once for both passes, so the second needs its own empty books.
            openFreshSet();
            save("销售 1 1@150 1@140/60");
            renameEverywhere({Role::Goods, "桌子", "书桌"});
            // save() enters the goods as 桌子, while the sale now stands under 书桌. The purchase
            // therefore leaves the sale at 0 until the names are merged.
            save("进货 2 5@100");
            QCOMPARE(costs(), "1:0 1:60");
            renameEverywhere({Role::Goods, from, to});
            QCOMPARE(costs(), "1:100 1:60");
        }
    }

    // The price was agreed after the goods had been bought.
    void aSaleThatGetsItsPriceLaterTakesThatCost()
    {
        save("销售 1 1@0 1@0 1@150/60 1@150");
        save("进货 2 5@100");
        save("销售 3 1@0/0");
        QCOMPARE(costs(), "1:0 1:0 1:60 1:100 3:0");
        // Against a cost of 100, the new price of 140 lets the first line take it and 30 doesn't.
        // The third keeps its typed 60, and the fourth keeps the 100 it already has although its
        // price falls to 90.
        save("改价 1 140 30 160 90");
        // Sale 3 was saved after the purchase with a cost of 0, so a later price doesn't change
        // that cost.
        save("改价 3 150");
        QCOMPARE(costs(), "1:100 1:0 1:60 1:100 3:0");
        // Without this check the 0 above would also pass if the new price had not been saved at
        // all.
        QCOMPARE(storedRows("ware_sales_mx", numbered("3"))[0].number("spsj"), Decimal(150));
        save("删除 进货 2"); // It is entered again.
        save("进货 2 5@100");
        QCOMPARE(costs(), "1:100 1:0 1:60 1:100 3:0");
    }

    void theOpeningStockGetsItsPriceLater()
    {
        PreparedAnswers person;
        // Opens the opening stock's window anew for each price, with one answer queued for each
        // time. The first call adds the line, and later calls find it and type over it.
        const auto open = [&](const char *price) {
            person.next({Answer::Yes});
            const Desk opening("w_ware_stock_setvalue");
            if (opening.rows().count() == 0)
                opening.press("cb_1");
            for (const auto &[column, text] : {std::pair("spmc", "桌子"), {"jhsl", "5"}, {"spjj", price}})
                opening.type(0, column, text);
            opening.press("cb_3");
        };
        open("0");
        // One line waits for a cost, one has a typed cost, and one is sold too cheaply for either
        // of the later prices, 100 and 90.
        save("销售 1 1@150 1@140/60 1@20");
        QCOMPARE(costs(), "1:0 1:60 1:0");
        open("100");
        QCOMPARE(costs(), "1:100 1:60 1:0");
        open("90");
        QCOMPARE(costs(), "1:90 1:60 1:0");
    }

    // Meanwhile the goods are bought on another computer.
    void aReturnTakesTheCostThatItsSaleHasByThen()
    {
        const PreparedAnswers person({Answer::Yes, Answer::No});
        save("销售 1 1@150");
        const Desk back("w_ware_sales_reback");
        back.party("张三");
        back.press("cb_1");
        back.type(0, "spmc", "桌子");
        // The goods are already chosen in the open return, at a time when their sale still cost 0.
        // Saving the return has to use the sale's cost of 100 instead.
        save("进货 2 5@100");
        back.type(0, "spsj", "80"); // He gets less than he paid.
        back.press("cb_3");
        // The return's price of 80 is below both costs, so 90 for both lines shows that it follows
        // its sale and isn't judged by its own price.
        save("进货 2 5@90");
        QCOMPARE(costs(), "1:90 1:90");
    }

    // The line above was a free sample, and its cost was confirmed.
    void aCopiedCostOfOtherGoodsDecidesNothing()
    {
        const PreparedAnswers person({Answer::Yes});
        const Desk sale("w_ware_sales");
        sale.party("张三");
        sale.press("cb_1");
        sale.type(0, "spmc", "样品");
        // This 0 is typed for the sample and counts as confirmed there. The line added next may
        // start with it, but once its goods are 桌子 it must still wait for a cost.
        sale.type(0, "xscb", "0");
        sale.press("cb_1");
        sale.type(1, "spmc", "桌子");
        sale.type(1, "spsj", "150");
        sale.press("cb_3");
        save("进货 2 5@100");
        QCOMPARE(costs(), "1:0 1:100");
    }

    // One statement changes some hundred sales.
    void allOfManySalesTakeTheCost()
    {
        // Each repeated part begins with the space that separates lines, which makes 700 lines in
        // one document.
        save("销售 1" + QString(" 1@150").repeated(700));
        save("进货 2 900@100");
        QCOMPARE(costs(), QString("1:100 ").repeated(700).trimmed());
    }

    void whatWaitsInOldBooksIsMarkedAtTheStart()
    {
        save("销售 1 1@150 1@140/60");
        // The index goes before the column, because a database such as SQLite refuses to drop a
        // column that an index still uses.
        database().run("drop index stock_log_cac_name_spmc_spjj_partial");
        database().run("alter table stock_log drop column waits");
        // Without a stamp the books count as not yet brought up to date, so createTables() has to
        // mark the waiting lines again. It must tell the line without a cost from the one at 60.
        database().run("delete from books_stamp");
        createTables();
        QCOMPARE(costs(), "1:0 1:60");
        // A first purchase for nothing leaves the cost at 0, and the line must still take 100 when
        // that purchase is corrected.
        save("进货 2 5@0");
        QCOMPARE(costs(), "1:0 1:60");
        save("进货 2 5@100");
        QCOMPARE(costs(), "1:100 1:60");
    }

    // Another computer still has an earlier version, which marks nothing.
    void whatAnEarlierVersionSoldSinceIsMarkedToo()
    {
        save("销售 1 1@150 1@140 1@130");
        for (const auto &[idbh, waits] : {std::pair(1, Decimal()), {2, TypedCost}})
            database().run("update stock_log set waits=? where idbh=?", {waits, idbh});
        database().run("update books_stamp set stamp='earlier'");
        createTables();
        QCOMPARE(costs(), "1:0 1:0 1:0");
        save("进货 2 5@100");
        QCOMPARE(costs(), "1:100 1:0 1:100");
    }

    // The window shows the costs of the moment when it opened.
    void aSaleThatWasOpenMeanwhileBringsNoOldCostBack()
    {
        const PreparedAnswers person({Answer::Yes, Answer::No, Answer::Yes});
        save("销售 1 1@150 2@140");
        {
            const Desk sale("w_ware_sales_modify", numbered("1"));
            sale.press("cb_1");
            sale.type(2, "spmc", "桌子");
            // The window still shows 0 for the first two lines. Saving it must not put that over
            // the 100 they have just been given, and the added line has to get 100 as well.
            save("进货 2 5@100");
            sale.press("cb_3");
            QCOMPARE(costs(), "1:100 1:100 1:100");
        }
        const Desk sale("w_ware_sales_modify", numbered("1"));
        save("进货 2 5@90");
        // Only this cost is typed. The second line still shows 100 in the window but must keep the
        // 90 that the corrected purchase gave it.
        sale.type(0, "xscb", "80");
        sale.press("cb_3");
        QCOMPARE(costs(), "1:80 1:90 1:100"); // The third line was added when the goods had a price.
    }
};

// The tests open real windows, so they need the full application object and not the one without a
// display.
QTEST_MAIN(SoldFirstTest)
#include "test_soldfirst.moc"
