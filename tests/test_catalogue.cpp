// uses: docbench opsbench system temp
// These tests check what documents and the catalogue give one another when they are written at different times.
#include "books/costing.h"
#include "books/stock.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "opsbench/register.h"
#include "shop.h"
#include "system/register.h"
#include "temp/register.h"
#include "test_person.h"

namespace {

// Returns the rows of a select, as "梨 2|桃 3.5".
QString selected(const QString &sql)
{
    // The rows come in the order of the statement and are compared as one string, so a select here
    // needs an "order by" as soon as it can give more than one row.
    QStringList result;
    for (const Record &row : database().rows(sql)) {
        QStringList cells;
        // A column's kind is looked up by its name. Numbers go through Decimal before they become
        // text, so expectations are written as "3.5" or "42", whatever form the database gives
        // back.
        for (const QString &name : row.columns())
            cells << (column(name).kind == Kind::Number ? row.number(name).text() : row.text(name));
        result << cells.join(' ');
    }
    return result.join('|');
}

// Sorting by id puts goods in the order in which they came into the catalogue, so expectations
// list them in the order a test first entered them. A blank attribute reads "--", as in "梨 L1 --
// -- 6": name, number, category, colour, purchase price.
QString catalogue()
{
    return selected("select spmc, spbh, splb, spys, spjj from commod order by id");
}

// Returns each item with its article number, colour, quantity and value.
QString items()
{
    QStringList result;
    for (const Record &item : stockByItem({}, QDate::currentDate())) {
        result << item.text("spbh") + ' ' + item.text("spys") + ' ' + item.number("sl").text() + ' ' +
                      item.number("je").text();
    }
    // Sorting makes the result independent of the order in which stockByItem gives the items.
    // Expectations must follow text order, so an item without a number ("-- -- -2 0") comes before
    // "C1 -- 7 42". The goods' name is not shown.
    result.sort();
    return result.join('|');
}

// A window in which somebody works.
struct Clerk : Desk {
    using Desk::Desk;

    // Types into a line. The cells are written as "spmc=梨 jhsl=10".
    void change(int row, const QString &cells, const char *gridName = "dw_1") const
    {
        // Cells are typed from left to right, and the same column may come twice: "xscb=1 xscb=0"
        // types a 1 and then a 0 over it. "splb=" empties the cell, and an empty string types
        // nothing. A value cannot hold a space, since spaces part the cells.
        for (const QString &cell : cells.split(' ', Qt::SkipEmptyParts))
            type(find<Grid>(gridName), row, cell.section('=', 0, 0), cell.section('=', 1));
    }
    // Adds lines, which are parted by "|".
    void add(const QString &lines, const char *buttonName = "cb_1", const char *gridName = "dw_1") const
    {
        PreparedAnswers quiet;
        for (const QString &cells : lines.split('|')) {
            // A client that a test chose beforehand is kept; 老王 is filled in just where the box
            // exists and is still empty. Sales entered without a choice therefore all count as
            // his.
            if (find<ChoiceBox>("ddlb_1") && find<ChoiceBox>("ddlb_1")->text().isEmpty())
                party("老王");
            // The button must put the new line at the end, because the cells are typed into the
            // last row. An empty part still presses the button: "spmc=梨|" gives a second line in
            // which nothing is typed, which the tests use to see what a new line copies from the
            // one above.
            press(buttonName);
            change(find<Grid>(gridName)->rows().count() - 1, cells, gridName);
        }
    }
    void pay(int amount) const { find<AmountBox>("sle_1")->setAmount(amount); }
    // Returns the document's number.
    QString save(const char *buttonName = "cb_3", int confirmations = 1) const
    {
        // The number is read before the button is pressed, so the result names the document being
        // saved, whatever the window shows afterwards.
        const QString saved = number();
        // One Yes is prepared for each question that the save is expected to ask.
        PreparedAnswers yes(QList<Answer>(confirmations, Answer::Yes));
        press(buttonName);
        // A message about a failure (失败) or a missing entry (空缺) fails the test. qFail is called
        // as a function here, so it records the failure but does not leave the test; the number is
        // still returned.
        if (const QString said = yes.said().join('|'); said.contains("失败") || said.contains("空缺"))
            QTest::qFail(qPrintable(said), __FILE__, __LINE__);
        return saved;
    }
};

QString enter(const QString &types, const QString &lines)
{
    const Clerk clerk(documentKind(types).window);
    clerk.add(lines);
    // Re-pricing goods to nothing asks one question more than other saves, hence the second Yes.
    // The check is a plain text match on the lines.
    return clerk.save("cb_3", lines.contains("spjj2=0") ? 2 : 1);
}

// An existing document opens in the amendWindow of its kind, whereas enter() uses the window for
// new ones. The caller has to keep the returned Clerk for as long as it works in the window.
Clerk reopen(const QString &types, const QString &number)
{
    return Clerk(documentKind(types).amendWindow, number);
}

// Changes goods in the catalogue's grid.
void describe(const QString &spmc, const QString &cells)
{
    // The change goes through the grid and its save button, so it counts as typed by a person,
    // unlike an update statement. The goods must already be in the catalogue for their row to be
    // found.
    const Clerk clerk("w_commod");
    clerk.change(clerk.rows().find({{"spmc", Condition::Equals, spmc}}), cells);
    clerk.save();
}

// Fills boxes of the goods editor, which are written as "sle_7=A1", and saves it.
void editGoods(QWidget &editor, const QString &boxes)
{
    // With empty boxes nothing is typed and the editor is just saved, which is a case of its own
    // in whatTheEditorGivesTheDocuments.
    for (const QString &entry : boxes.split(' ', Qt::SkipEmptyParts)) {
        auto *box = editor.findChild<QWidget *>(entry.section('=', 0, 0));
        // A name may stand for a plain line edit or for a composite box that holds one, so both
        // are brought down to the inner QLineEdit.
        auto *edit = box->inherits("QLineEdit") ? static_cast<QLineEdit *>(box) : box->findChild<QLineEdit *>();
        // Selecting first makes insert replace the old text. With an empty value, as in "sle_9=",
        // the insert deletes the selection and so empties the box.
        edit->selectAll();
        edit->insert(entry.section('=', 1));
    }
    editor.findChild<QPushButton *>("cb_1")->click();
}

// Does the same with this answer to the editor's question.
std::function<void(QWidget &)> editing(const QString &boxes, Answer everywhere)
{
    // The boxes and the answer are captured by value, because the function is called after
    // editing() has returned. The answer is prepared inside it, so it is in force just while the
    // editor is being saved.
    return [=](QWidget &editor) {
        const PreparedAnswers answer({everywhere});
        editGoods(editor, boxes);
    };
}

void edit(const QString &spmc, const QString &boxes, Answer everywhere)
{
    // The goods must be in the catalogue, as the result of goodsNamed is used unchecked. QVERIFY
    // in this helper leaves the helper, not the test that called it, so a failing test goes on to
    // its next line.
    QVERIFY(answered("w_spmc_temp", {{"id", goodsNamed(spmc)->value("id")}}, editing(boxes, everywhere)));
}

// Writes the bill of materials of a gift box.
void writeBill(const QString &materials)
{
    const Clerk bill("w_commod_struct");
    // The name is typed straight into the box's line edit, as the gift box need not be in the
    // catalogue yet.
    bill.find<ChoiceBox>("ddlb_2")->lineEdit()->insert("礼盒");
    bill.add(materials, "cb_2");
    bill.save("cb_1");
}

// Issues the materials of one gift box.
void takeByBill(const Clerk &issue)
{
    // The Person must stand ready before the button is pressed, because the picker is answered
    // while press() is still running. It takes the first bill of the list, so a test should write
    // one bill only.
    const Person person("w_query_struct", [](QWidget &picker) {
        picker.findChild<ChoiceBox *>("ddlb_1")->setCurrentIndex(0);
        picker.findChild<QPushButton *>("cb_1")->click();
    });
    issue.press("cb_5");
}

// Takes a machine in for repair.
QString takeIn(const QString &parts, const QString &labour)
{
    // Parts and labour lie in two grids of one window, each with its own button for a new line.
    // Parts may be empty; they are then skipped, since add() would put in a blank line even for an
    // empty string.
    const Clerk clerk("w_repair_temp");
    if (!parts.isEmpty())
        clerk.add(parts, "cb_2", "dw_2");
    clerk.add(labour, "cb_4", "dw_3");
    return clerk.save("cb_6");
}

void pickUp(const QString &number)
{
    // The window gets the document's number and the state PickedUp in one argument, parted by a
    // space. Saving it without any typing is the whole act of picking up.
    Clerk("w_repair_temp", number + ' ' + PickedUp).save("cb_6");
}

} // namespace

// A typical test enters a document, changes the catalogue or the stock behind it, saves the
// document again or a later one, and compares the catalogue, the items or the stored lines as
// text. The tests work through the windows, so they cover what a window fills in by itself as well
// as what the save writes.
class CatalogueTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
        registerTempWindows();
        // The print choice is answered with nothing chosen, so a save does not wait for somebody
        // to pick a printout.
        registerChooser("w_printchoose", [](const Record &) { return std::nullopt; });
    }
    // Qt Test calls this before every data row as well as every plain test, and cleanup after it,
    // so no row sees the goods of another.
    void init() { openFreshSet(); }
    void cleanup() { closeWindowsAndBooks(); }

    // ---- Saving an old thing again changes only what the person changed.

    void savingAgainChangesNothingElse()
    {
        const Shop shop = {.goods = 6, .parties = 10, .warehouses = 2, .documentsADay = 7, .changes = 0};
        shop.open();
        const QStringList openings = {"w_ware_stock_setvalue", "w_kestrin_income_setvalue", "w_report_cred_temp",
                                      "w_report_debt_temp"};
        // The rows belong to the openings of the same index. The first gives stock to one of the
        // shop's goods and to 梨, which the shop does not deal in and which is deleted from the
        // catalogue below.
        const QStringList openingRows = {"spmc=" + shop.goodsName(0) + " jhsl=900 spjj=1|spmc=梨 jhsl=5 spjj=2",
                                         "bank=现金 account_rec=9", "khmc=甲 ready_money=8", "khmc=乙 ready_money=7"};
        for (int i = 0; i < openings.size(); ++i) {
            const Clerk clerk(openings[i]);
            clerk.find<DateBox>("uo_1")->setDate({2022, 12, 31});
            clerk.add(openingRows[i]);
            clerk.save();
        }
        // The run has to go 30 steps beyond the first document of whichever kind comes last, so
        // that each kind has at least one document to reopen.
        int steps = 0;
        for (const DocumentKind &kind : documentKinds())
            steps = qMax(steps, Shop::firstStep(kind) + 30);
        database().transaction([&] {
            for (int step = 0; step < steps; ++step)
                shop.work(step);
            // The catalogue now disagrees with every document about number, category,
            // specification, colour and price. A save that wrote a document's old description back
            // would show at once; so would one that brought back the goods deleted next or the old
            // labour prices.
            database().run("update commod set spbh='N' || spbh, splb='新类', ggxh='新规格', spys='蓝', spjj=spjj*3");
            database().run("delete from commod where spmc in ('梨',?)", {shop.goodsName(1)});
            database().run("update repair_man_list set spsj=spsj*10");
        });

        // This is what saving again must leave alone: the catalogue, the labour prices, the stock
        // by item, the clerk named on sales and stock documents, and the value of the stock on
        // hand.
        const auto standing = [&] {
            QStringList result = {selected("select * from commod order by id"),
                                  selected("select * from repair_man_list order by id"), items()};
            for (const QString stem : {"ware_sales", "ware_sales_reback", "ware_stock", "ware_stock_reback"})
                result << selected("select bh, ywy from " + stem + "_title order by bh");
            for (int i = 0; i < shop.goods; ++i)
                result << stockValue(shop.goodsName(i), stockOnHand(shop.goodsName(i))).text();
            return result;
        };
        const QStringList before = standing();
        // Somebody else is at work from here on. If a save put the current user into ywy of an old
        // document, standing() would differ.
        gstr_user = {"0007", "老板"};
        for (const DocumentKind &kind : documentKinds()) {
            const QString number = shop.number(Shop::firstStep(kind));
            const qint64 version = storedVersion(kind, number);
            const Clerk clerk = reopen(kind.name, number);
            // One harmless thing is changed in each document: the sum in a form, else the sum
            // paid, else the remark. None of them is part of standing(), so the comparison below
            // must still hold.
            if (auto *form = clerk.find<Form>("dw_1"); form && form->rows().has("ready_money"))
                form->rows().set(0, "ready_money", Decimal(77));
            else if (kind.isPaid())
                clerk.pay(77);
            else if (auto *remark = clerk.find<EditBox>("sle_2"))
                remark->setText("已核对");
            clerk.save(kind.name == RepairKind ? "cb_6" : clerk.grid() ? "cb_3" : "cb_1");
            // These two kinds write just what was changed, so their version need not rise. For the
            // others a higher version proves that the save really took place and the comparison
            // means something.
            const bool writesOnlyChanges = kind.name == "库存损益" || kind.name == "存款取款";
            QVERIFY2(storedVersion(kind, number) > version || writesOnlyChanges, qPrintable(kind.name));
            QVERIFY2(standing() == before, qPrintable(kind.name));
        }
        // The openings are saved with nothing typed at all, which must not carry their old lines
        // into the catalogue either.
        for (const QString &opening : openings) {
            Clerk(opening).save();
            QVERIFY2(standing() == before, qPrintable(opening));
        }
    }

    void aCatalogueThatIsFilledInLaterStays()
    {
        {
            const Clerk opening("w_ware_stock_setvalue");
            opening.add("spmc=梨 jhsl=5 spjj=2|spmc=桃 jhsl=5 spjj=3");
            opening.save();
        }
        const QString sale = enter("销售", "spmc=梨 spsj=4");
        describe("梨", "spbh=L01 splb=鲜果");
        describe("桃", "spbh=T01 splb=鲜果 spjj=3.5");
        const Clerk payment = reopen("销售", sale);
        payment.pay(4);
        payment.save();
        const Clerk opening("w_ware_stock_setvalue");
        opening.add("spmc=杏 jhsl=1 spjj=6 spbh=X01");
        // Row 0 is 梨. What is typed now, the colour and 2.2, reaches the catalogue, while L01 and
        // 鲜果 stay although the opening line lacks them. The line of 桃 still says 3, but it was not
        // touched, so the catalogue keeps 3.5.
        opening.change(0, "spys=黄 spjj=2.2");
        opening.save();
        QCOMPARE(catalogue(), "梨 L01 鲜果 黄 2.2|桃 T01 鲜果 -- 3.5|杏 X01 -- -- 6");
    }

    void anAmendedLine_data()
    {
        QTest::addColumn<bool>("firstDeleted");
        QTest::addColumn<QString>("changed"); // in the last line
        QTest::addColumn<QString>("added");
        QTest::addColumn<QString>("expected");
        // These are the two goods as the catalogue describes them after the purchase, and what
        // must remain unless the amendment itself says something new.
        const QString pear = "梨 L2 鲜果 -- 9", peach = "|桃 T2 鲜果 -- 8";
        QTest::newRow("another quantity") << false << "jhsl=7" << QString() << pear + peach;
        QTest::newRow("moved up") << true << QString() << QString() << pear + peach;
        QTest::newRow("another price") << true << "spjj=4" << QString() << pear + peach;
        QTest::newRow("another colour") << true << "spys=红" << QString() << pear + "|桃 T2 鲜果 红 8";
        QTest::newRow("emptied") << false << "splb=" << QString() << pear + "|桃 T2 -- -- 8";
        // The line of 桃 becomes 杏. It keeps the category 果, which it had copied from the line of
        // 梨, and its price 3, and both go into the catalogue with the new goods; the number T1
        // belonged to 桃 and is dropped.
        QTest::newRow("new goods") << false << "spmc=杏" << QString() << pear + peach + "|杏 -- 果 -- 3";
        // Of the new line just the typed number L3 is taken. The category 果 is old and loses to
        // 鲜果, and the price 5 belongs to a purchase older than the 9 typed in the catalogue.
        QTest::newRow("a new line") << false << QString() << "spmc=梨 spjj=5 spbh=L3"
                                    << "梨 L3 鲜果 -- 9" + peach;
    }
    void anAmendedLine()
    {
        QFETCH(bool, firstDeleted);
        QFETCH(QString, changed);
        QFETCH(QString, added);
        const QString number = enter("进货", "spmc=梨 spbh=L1 splb=果 spjj=2|spmc=桃 spbh=T1 spjj=3");
        describe("梨", "spbh=L2 splb=鲜果 spjj=9");
        describe("桃", "spbh=T2 splb=鲜果 spjj=8");
        const Clerk clerk = reopen("进货", number);
        if (firstDeleted) {
            // The delete button works on the current line, so the cursor goes to the first one
            // before it is pressed. The line of 桃 then moves up, and its row no longer tells which
            // stored line it was.
            clerk.grid()->go(0);
            clerk.press("cb_2");
        }
        clerk.change(clerk.rows().count() - 1, changed);
        // add() would press the button even for an empty string and so put in a line that the case
        // does not want.
        if (!added.isEmpty())
            clerk.add(added);
        clerk.save();
        QTEST(catalogue(), "expected");
    }

    void anOldNameDoesNotComeBack()
    {
        const QString sale = enter("销售", "spmc=苹果 spbh=A1 spsj=4");
        // With No the documents keep the old name, so the sale still says 苹果 while the catalogue
        // knows 红富士 alone.
        edit("苹果", "ddlb_3=红富士", Answer::No);
        const Clerk clerk = reopen("销售", sale);
        clerk.change(0, "spsj=5 spys=红");
        clerk.save();
        // The amended line still names 苹果. It must neither put that name back into the catalogue
        // nor give its colour 红 to 红富士.
        QCOMPARE(catalogue(), "红富士 A1 -- -- 0");
    }

    void aTypoInAPrice_data()
    {
        QTest::addColumn<QString>("amended");
        QTest::addColumn<QString>("later");
        QTest::addColumn<QString>("line");
        QTest::addColumn<int>("price");
        // The purchase says 50 and the transfer, which has no price typed, merely repeats it. When
        // the purchase is corrected to 5, the catalogue follows to 5.
        QTest::newRow("a transfer repeats it") << "进货" << QString("库存调拨") << "dbsl=3 mdmc2=门店" << 5;
        QTest::newRow("a return repeats it") << "进货" << QString("库存退货") << "jhsl=3" << 5;
        QTest::newRow("finished goods") << "成品入库" << QString("库存调拨") << "dbsl=3 mdmc2=门店" << 5;
        // A transfer with a price typed in it sets the catalogue's price, so 7 outlasts the
        // correction of the older purchase.
        QTest::newRow("a transfer with its own") << "进货" << QString("库存调拨") << "dbsl=3 mdmc2=门店 spjj=7" << 7;
        // A return does not set the purchase price even if one is typed in it, so the corrected 5
        // stands and not the 7.
        QTest::newRow("a return with its own") << "进货" << QString("库存退货") << "jhsl=3 spjj=7" << 5;
        // A second purchase counts as a source of its own although its 50 was filled in and not
        // typed. Correcting the first one therefore leaves 50.
        QTest::newRow("bought again at it") << "进货" << QString("进货") << "jhsl=3" << 50;
        QTest::newRow("made again at it") << "成品入库" << QString("成品入库") << "jhsl=3" << 50;
    }
    void aTypoInAPrice()
    {
        QFETCH(QString, amended);
        QFETCH(QString, later);
        QFETCH(QString, line);
        QFETCH(int, price);
        const QString number = enter(amended, "spmc=梨 jhsl=10 spjj=50");
        enter(later, "spmc=梨 " + line);
        const Clerk clerk = reopen(amended, number);
        clerk.change(0, "spjj=5");
        clerk.save();
        QCOMPARE(goodsNamed("梨")->number("spjj"), Decimal(price));
    }

    // The documents are entered in their order. The one behind "*" is then corrected, or deleted if no cells are given.
    void thePurchasePrice_data()
    {
        QTest::addColumn<QString>("documents");
        QTest::addColumn<QString>("correction");
        QTest::addColumn<QString>("price"); // of 普洱
        // Both texts end in "; ", so that further documents can be put behind them. The star in
        // the second marks the document that is corrected or deleted later.
        const QString bought = "进货 spmc=普洱 jhsl=9 spjj=30; ", typo = "*进货 spmc=普洱 jhsl=5 spjj=400; ", none;
        // Each case holds a name, the documents, the correction and the expected price. In "other
        // goods were meant", 30 is followed by a faulty 400; once that line is turned into 毛峰, the
        // price of 普洱 falls back to 30. With "商品目录 spjj=35" typed afterwards, it stays at 35
        // instead.
        const std::array<QString, 4> cases[] = {
            {"free goods", bought + "进货 spmc=普洱 spjj=31|spjj=0; 进货 spmc=普洱 spjj=0", none, "31"},
            {"a rebate", bought + "进货 spmc=普洱 spjj=-20", none, "30"},
            {"goods that are a rebate", "进货 spmc=普洱 spjj=-20; 进货 spmc=普洱 spjj=-25", none, "-25"},
            {"re-priced to nothing", bought + "库存调价 spmc=普洱 sl=9 spjj2=0", none, "0"},
            {"other goods were meant", bought + typo, "spmc=毛峰", "30"},
            {"deleted", bought + typo, none, "30"},
            {"nobody else gave one", typo, none, "400"},
            {"typed in the catalogue since", bought + typo + "商品目录 spjj=35", none, "35"},
            {"typed there, and the price corrected", bought + typo + "商品目录 spjj=35", "spjj=40", "35"},
            {"repeated since", bought + typo + "库存调拨 spmc=普洱 dbsl=1 mdmc2=门店; 库存退货 spmc=普洱 jhsl=1", none,
             "30"},
            {"a transfer corrected", bought + "*库存调拨 spmc=普洱 dbsl=1 mdmc2=门店 spjj=300", "spjj=32", "32"},
            {"a transfer deleted", bought + "商品目录 spjj=35; *库存调拨 spmc=普洱 dbsl=1 mdmc2=门店", none, "35"},
            {"sent back", bought + "库存退货 spmc=普洱 jhsl=1 spjj=33", none, "30"},
            {"sorted out of what was bought", bought + "成品入库 spmc=普洱 jhsl=4 spjj=24", none, "30"},
            {"such a receipt corrected", bought + "*成品入库 spmc=普洱 jhsl=4 spjj=24", "spjj=25", "30"},
            {"made before it was bought", "成品入库 spmc=普洱 jhsl=4 spjj=24; " + typo, none, "24"},
            {"the latest receipt is no purchase", bought + "成品入库 spmc=普洱 spjj=24; " + typo, none, "30"},
            {"free goods and a rebate since", bought + typo + "进货 spmc=普洱 spjj=0|spjj=-20", "spmc=毛峰", "30"},
            {"bought since", bought + typo + "进货 spmc=普洱 spjj=36", none, "36"},
            {"a re-pricing deleted", bought + "*库存调价 spmc=普洱 sl=9 spjj2=25", none, "30"},
            {"re-priced to nothing before", bought + "库存调价 spmc=普洱 sl=9 spjj2=0; " + typo, none, "0"},
            {"the opening stock gave one", "期初库存 spmc=普洱 jhsl=2 spjj=28; " + typo, none, "28"},
            {"a rebate corrected", "进货 spmc=普洱 spjj=-20; *进货 spmc=普洱 spjj=-200", "spjj=-21", "-21"},
            {"the invoice came later", bought + "*进货 spmc=普洱 spjj=0", "spjj=37", "37"},
            {"and after another purchase", bought + "*进货 spmc=普洱 spjj=0; 进货 spmc=普洱 spjj=38", "spjj=37", "38"},
            {"a minus was typed by mistake", bought + "*进货 spmc=普洱 spjj=-29", "spjj=29", "29"},
        };
        for (const auto &[name, documents, correction, price] : cases)
            QTest::newRow(qPrintable(name)) << documents << correction << price;
    }
    void thePurchasePrice()
    {
        QFETCH(QString, documents);
        QFETCH(QString, correction);
        QString types, number;
        for (QString document : documents.split("; ", Qt::SkipEmptyParts)) {
            const bool isFaulty = document.startsWith('*');
            // The first word is the kind and the rest are the cells. 商品目录 and the opening stock
            // are no documents for enter(), so they take their own ways below.
            const QString kind = document.remove('*').section(' ', 0, 0), cells = document.section(' ', 1);
            if (kind == "商品目录") {
                describe("普洱", cells);
            } else if (kind == OpeningStockKind) {
                const Clerk opening("w_ware_stock_setvalue");
                opening.add(cells);
                opening.save();
            } else if (const QString entered = enter(kind, cells); isFaulty) {
                // Just the starred document is remembered; without one, number stays empty.
                types = kind;
                number = entered;
            }
        }
        // A correction is typed into the first line. Without a correction the starred document is
        // deleted, and if no document was starred nothing more happens: the price is then simply
        // what the entries left behind.
        if (!correction.isEmpty()) {
            const Clerk clerk = reopen(types, number);
            clerk.change(0, correction);
            clerk.save();
        } else if (!number.isEmpty()) {
            deleteDocument(documentKind(types), number);
        }
        QTEST(goodsNamed("普洱")->number("spjj").text(), "price");
    }

    void theNewLineOfAnOldPurchaseHoldsItsPriceBack()
    {
        const QString number = enter("进货", "spmc=桃 spjj=3");
        enter("进货", "spmc=梨 spjj=6");
        const Clerk clerk = reopen("进货", number);
        // The line is new, but its document is older than the purchase at 6. Its number L1 fills a
        // gap in the catalogue, while its price 2 must not replace the later 6.
        clerk.add("spmc=梨 spjj=2 spbh=L1");
        clerk.save();
        QCOMPARE(catalogue(), "桃 -- -- -- 3|梨 L1 -- -- 6");
    }

    void labourIsPricedByItsLatestChange()
    {
        // The first repair says 50 for 检测 and the second raises it to 80. Saving the first again
        // with that line untouched must not bring 50 back, whereas 焊接, new in it, enters the list
        // at 30.
        const QString first = takeIn({}, "spmc=检测 je=50|spmc=清洗 je=10");
        takeIn({}, "spmc=检测 je=80");
        const Clerk clerk("w_repair_temp", first + ' ' + PickedUp);
        clerk.change(1, "je=15", "dw_3");
        clerk.add("spmc=焊接 je=30", "cb_4", "dw_3");
        clerk.save("cb_6");
        QCOMPARE(selected("select spmc, spsj from repair_man_list order by id"), "检测 80|清洗 10|焊接 30");
    }

    void theEditorStartsFromTheStoredRow()
    {
        enter("进货", "spmc=梨 spjj=2");
        const Clerk list("w_commod");
        // This is typed but not saved. The list was also loaded before the next purchase, so it
        // still holds the price 2 when the editor is opened from it.
        list.change(0, "splb=鲜果");
        enter("进货", "spmc=梨 spjj=3");
        // The editor has to show the stored price 3 and not the list's 2, together with the
        // category typed in the list. Its save then writes the number and the emptied category but
        // leaves the price alone, so the 4 set in the meantime survives.
        const Person person("w_spmc_temp", [](QWidget &editor) {
            QCOMPARE(editor.findChild<AmountBox *>("sle_2")->amount(), Decimal(3));
            QCOMPARE(editor.findChild<ChoiceBox *>("ddlb_1")->text(), "鲜果");
            database().run("update commod set spjj=?", {Decimal(4)}); // Another computer buys meanwhile.
            editing("sle_7=L1 ddlb_1=--", Answer::No)(editor);
        });
        list.press("cb_7");
        QCOMPARE(catalogue(), "梨 L1 -- -- 4");
    }

    void digitsBehindABalanceAreKept_data()
    {
        QTest::addColumn<QString>("client");
        QTest::addColumn<QString>("first");  // Typed at the end of the new sale's remark.
        QTest::addColumn<QString>("second"); // Typed at the end of the amendment's.
        QTest::addColumn<QString>("newClient");
        QTest::addColumn<QString>("stored");
        // This is the text that a save puts behind the remark, followed by what the client owes.
        const QString day = "12月30日送货", none, note = " , 累计应收款金额：";
        // The day begins with digits and is typed right behind a balance: "4" and "12月30日" run
        // together as "412月30日". The save has to tell the old balance from the typed digits, keep
        // the day and put the balance behind it anew.
        QTest::newRow("no remark") << "小李" << none << day << none << day + note + "4";
        QTest::newRow("a remark") << "小李" << QString("急，") << day << none << "急，" + day + note + "4";
        QTest::newRow("another client") << "小李" << none << day << "小张" << day + note + "4";
        // 老王 already owes 30 from the sale at the start of the test, so his note begins with the
        // earlier debt and the total is 30 + 4 = 34. The other clients owe just the 4.
        QTest::newRow("an earlier debt") << "老王" << none << day << none << "前期应收款金额：30 " + day + note + "34";
        QTest::newRow("in a new sale") << "老王" << day << none << "小张" << day + note + "4";
    }
    void digitsBehindABalanceAreKept()
    {
        QFETCH(QString, client);
        QFETCH(QString, first);
        QFETCH(QString, second);
        QFETCH(QString, newClient);
        // No client is chosen here, so add() fills in 老王, and the 30 becomes his debt.
        enter("销售", "spmc=梨 spsj=30");
        const auto choose = [](const Clerk &clerk, const QString &name) {
            auto *box = clerk.find<ChoiceBox>("ddlb_1");
            box->lineEdit()->selectAll();
            box->lineEdit()->insert(name);
            box->settle();
        };
        const auto append = [](const Clerk &clerk, const QString &text) {
            // The cursor goes to the end without selecting anything, so the text is put behind
            // what the window has written there itself. An empty text changes nothing.
            clerk.find<EditBox>("sle_2")->end(false);
            clerk.find<EditBox>("sle_2")->insert(text);
        };
        QString number;
        {
            const Clerk clerk("w_ware_sales");
            // The client is chosen before the first line is added, as add() would otherwise fill
            // in 老王. It also lets the remark receive his earlier debt before anything is typed
            // behind it.
            choose(clerk, client);
            append(clerk, first);
            clerk.add("spmc=梨 spsj=4");
            number = clerk.save();
        }
        const Clerk clerk = reopen("销售", number);
        append(clerk, second);
        if (!newClient.isEmpty())
            choose(clerk, newClient);
        clerk.save();
        QTEST(database().text("select demo from ware_sales_title where bh=?", {number}), "stored");
    }

    // ---- One goods stays one item.

    void anEmptiedAttributeIsNoVariant()
    {
        enter("进货", "spmc=梨 spbh=L1 spys=黄 jhsl=10 spjj=6");
        // The colour is emptied and the documents are changed with it. Otherwise the 10 bought
        // would stay under 黄 and the 3 sold would form an item of their own at -3; together they
        // make 7, worth 7 * 6 = 42.
        edit("梨", "sle_9=", Answer::Yes);
        enter("销售", "spmc=梨 xssl=3");
        QCOMPARE(catalogue(), "梨 L1 -- -- 6");
        QCOMPARE(items(), "L1 -- 7 42");
    }

    // Two colours lie in stock, and the catalogue describes the goods by the second.
    void whatTheEditorGivesTheDocuments_data()
    {
        QTest::addColumn<QString>("inTheList"); // This was typed in the catalogue's grid before.
        QTest::addColumn<QString>("boxes");
        QTest::addColumn<bool>("asks");
        QTest::addColumn<QString>("expected"); // after 是
        // 4 red ones at 22 make 88 and 3 blue ones at 20 make 60. Most cases must keep the two
        // colours apart, even where the number changes.
        const QString none, both = "T1 红 4 88|T1 蓝 3 60", renumbered = "T2 红 4 88|T2 蓝 3 60";
        QTest::newRow("a price") << none << "sle_3=59" << false << both;
        QTest::newRow("a price typed in the list") << "spsj1=59" << none << false << both;
        QTest::newRow("a new name") << none << "ddlb_3=短袖" << true << both;
        QTest::newRow("a number") << none << "sle_7=T2" << true << renumbered;
        QTest::newRow("a number and a price") << none << "sle_7=T2 sle_3=59" << true << renumbered;
        QTest::newRow("a number typed in the list") << "spbh=T2" << none << true << renumbered;
        QTest::newRow("a barcode") << none << "690" << false << both;
        // Saving without any change asks whether the documents should follow the catalogue. After
        // 是 both colours become 红: 4 + 3 = 7, worth 88 + 60 = 148.
        QTest::newRow("nothing") << none << none << true << "T1 红 7 148";
    }
    void whatTheEditorGivesTheDocuments()
    {
        QFETCH(QString, inTheList);
        QFETCH(QString, boxes);
        QFETCH(bool, asks);
        enter("进货", "spmc=T恤 spbh=T1 spys=蓝 jhsl=3 spjj=20|spys=红 jhsl=4 spjj=22");
        const Clerk list("w_commod");
        list.change(0, inTheList);
        // These answers stand for the whole test, so that said() can tell afterwards whether the
        // editor asked. A price or a barcode does not concern the documents and must raise no
        // question.
        PreparedAnswers person({Answer::Yes});
        const Person editor("w_spmc_temp", [&](QWidget &window) {
            if (boxes == "690")
                window.findChild<Grid *>("dw_1")->rows().set(0, "sptm", boxes);
            // "690" is a barcode for the editor's grid and names no box, so it is kept from
            // editGoods, which would look for a box of that name.
            editGoods(window, boxes.contains('=') ? boxes : QString());
        });
        list.press("cb_7");
        QCOMPARE(person.said().size(), asks ? 1 : 0);
        QTEST(items(), "expected");
    }

    void aMerge_data()
    {
        QTest::addColumn<QString>("described");
        QTest::addColumn<QString>("expected");
        QTest::newRow("not described") << QString() << "L1 黄 7 42";
        QTest::newRow("another number and category") << "spbh=Z9 splb=杂" << QString("L1 黄 7 42");
        // The colour 青 was given to 犁 itself, so it remains a separate item after the merge: -3
        // without value beside the full 10, worth 60. In the other cases 10 - 3 leaves 7, worth
        // 42.
        QTest::newRow("a colour of its own") << "spys=青" << QString("L1 青 -3 0|L1 黄 10 60");
    }
    void aMerge()
    {
        QFETCH(QString, described);
        enter("进货", "spmc=梨 spbh=L1 splb=果 spys=黄 ggxh=大 jhsl=10 spjj=6");
        enter("销售", "spmc=犁 xssl=3 " + described);
        store("commod_sptm", {{"spmc", "犁"}, {"sptm", "690"}});
        // The new name already belongs to other goods, so the renaming merges the two. 梨 keeps its
        // description, and the barcode of 犁 passes to it and takes that description over.
        edit("犁", "ddlb_3=梨", Answer::Yes);
        QCOMPARE(catalogue(), "梨 L1 果 黄 6");
        QTEST(items(), "expected");
        QCOMPARE(selected("select spmc, spbh, splb, ggxh from commod_sptm"), "梨 L1 果 大");
    }

    void aDocumentLeftOpen_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("lines");     // They are typed before the delivery is entered.
        QTest::addColumn<QString>("meanwhile"); // This is the delivery.
        QTest::addColumn<QString>("stored");    // These are the lines' article number, colour, price and cost.
        QTest::addColumn<QString>("described"); // These are the catalogue's article number and colour.
        const QString sale = "销售", line = "spmc=梨 xssl=10 spsj=9",
                      delivery = "spmc=梨 spbh=X1 spys=黄 jhsl=20 spjj=5";
        // A zero cost and a blank colour are typed over other values here, so that they count as
        // typed. The delivery must not fill them, although it fills cells that look the same but
        // were left alone.
        const QString ownZero = line + " xscb=1 xscb=0 spys=青 spys=--";
        // In "nothing typed" the line has no number, colour or cost until the delivery comes, and
        // the save fills in X1, 黄 and 5. In "stock of its own" the delivery also brings 梨 without
        // a number or colour, so the line stays with that item and is not moved to X1.
        const std::array<QString, 6> cases[] = {
            {"nothing typed", sale, line, delivery, "X1 黄 9 5", "X1 黄"},
            {"values typed", sale, line + " spys=青 xscb=4", delivery, "X1 青 9 4", "X1 青"},
            {"blanks typed", sale, ownZero, delivery, "X1 -- 9 0", "X1 --"},
            {"a colour emptied", sale, line + " spys=", delivery, "X1 -- 9 5", "X1 --"},
            {"a copy of typed blanks", sale, ownZero + '|', delivery, "X1 -- 9 0|X1 -- 9 0", "X1 --"},
            {"a copy of nothing typed", sale, line + '|', delivery, "X1 黄 9 5|X1 黄 9 5", "X1 黄"},
            {"stock of its own", sale, line, "spmc=梨 jhsl=20 spjj=5|spbh=X1 spys=黄", "-- -- 9 5", "X1 黄"},
            {"a return of what was never sold", "销售退货", line, delivery, "X1 黄 9 -5", "X1 黄"},
            {"no line describes the next", sale, "spmc=梨 spbh=X9|spmc=桃|spmc=梨", "spmc=梨 spjj=5 jhsl=0",
             "X9 -- 0 5|-- -- 0 0|-- -- 0 5", "X9 --"},
        };
        for (const auto &[name, types, lines, meanwhile, stored, described] : cases)
            QTest::newRow(qPrintable(name)) << types << lines << meanwhile << stored << described;
    }
    void aDocumentLeftOpen()
    {
        QFETCH(QString, types);
        QFETCH(QString, lines);
        QFETCH(QString, meanwhile);
        // The window stays open while the delivery is entered through another one. What it knows
        // about the goods is out of date by the time it is saved.
        const Clerk clerk(documentKind(types).window);
        clerk.add(lines);
        enter("进货", meanwhile);
        clerk.save();
        QTEST(selected("select spbh, spys, spsj, xscb from " + documentKind(types).lines + " order by id"), "stored");
        QTEST(selected("select spbh, spys from commod where spmc='梨'"), "described");
    }

    void anOldDescriptionDoesNotComeBack_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<bool>("byBill");
        QTest::newRow("a sale") << "销售" << false;
        QTest::newRow("a purchase") << "进货" << false;
        QTest::newRow("an issue by a bill") << "领料出库" << true;
    }
    void anOldDescriptionDoesNotComeBack()
    {
        QFETCH(QString, types);
        QFETCH(bool, byBill);
        enter("进货", "spmc=梨 spbh=L1 splb=果 spys=黄 spjj=6");
        // One gift box takes 3 梨 at 6, which gives it the price 18 seen in the expected catalogue.
        // It is written for each kind so that the catalogue looks the same in all of them.
        writeBill("spmc=梨 sl=3");
        const Clerk clerk(documentKind(types).window);
        if (byBill)
            takeByBill(clerk);
        else
            clerk.add("spmc=梨");
        clerk.change(0, "spys=青");
        // The open line still holds L1 and 果 from before this change. Saving may hand on just the
        // colour 青, which was typed, while the line itself is stored with the description it had.
        describe("梨", "spbh=L2 splb=鲜果");
        clerk.save();
        QCOMPARE(catalogue(), "梨 L2 鲜果 青 6|礼盒 -- -- -- 18");
        // The purchases table also holds the delivery from the start of the test, so the last line
        // by id is the one saved here.
        QCOMPARE(selected("select spbh, splb, spys from " + documentKind(types).lines + " order by id desc limit 1"),
                 "L1 果 青");
    }

    void anAmendmentKeepsItsItemsAndCosts()
    {
        const QString sale = enter("销售", "spmc=梨 xssl=3 spsj=9");
        enter("进货", "spmc=梨 spbh=X1 jhsl=10 spjj=6");
        const Clerk clerk = reopen("销售", sale);
        // Just the quantity is typed; the name 梨 is copied from the line above. Both lines must
        // stay with the item without a number that the sale began with, although the catalogue has
        // X1 by now.
        clerk.add("xssl=1");
        clerk.save();
        QCOMPARE(selected("select spbh, xscb from ware_sales_mx order by id"), "-- 6|-- 6");
        QCOMPARE(catalogue(), "梨 X1 -- -- 6");
    }

    void aBillIsOlderThanItsMaterial()
    {
        enter("进货", "spmc=纸盒 jhsl=10 spjj=2");
        writeBill("spmc=彩带 sl=3|spmc=纸盒 sl=1|spmc=贴纸 sl=2 spjj=0.5");
        describe("彩带", "spdw=卷");
        // The catalogue's price is set to nothing, so the issue has to fall back on the 0.5
        // written in the bill. For 彩带 and 纸盒 it takes the catalogue's present 6 and 4.
        describe("贴纸", "spjj=0");
        enter("进货", "spmc=彩带 spbh=C1 splb=包装 jhsl=10 spjj=6");
        enter("进货", "spmc=纸盒 jhsl=10 spjj=4");
        const Clerk issue("w_ware_stock_strcuct_ck");
        takeByBill(issue);
        issue.save();
        // 贴纸 was never bought and goes to -2 without value. Of 纸盒, 10 at 2 and 10 at 4 are worth
        // 60; one leaves at the older 2, so 19 remain, worth 58. 彩带 goes from 10 to 7, worth 42.
        QCOMPARE(items(), "-- -- -2 0|-- -- 19 58|C1 -- 7 42");
        QCOMPARE(selected("select spmc, ggdw, spjj from ware_stock_struct_ck_mx order by id"),
                 "彩带 卷 6|纸盒 个 4|贴纸 -- 0.5");
        QCOMPARE(goodsNamed("彩带")->text("spbh"), "C1");
    }

    void aPartIsQuotedBeforeItIsOrdered()
    {
        // The parts are quoted at 9 while none are in stock and the goods have no number. At the
        // pick-up they have to find the delivery D1: 3 of its 10 leave at cost 6, so 7 remain,
        // worth 42, and the quoted price stays.
        const QString number = takeIn("spmc=电池 sl=3 spsj=9", "spmc=检测");
        enter("进货", "spmc=电池 spbh=D1 jhsl=10 spjj=6");
        pickUp(number);
        QCOMPARE(items(), "D1 -- 7 42");
        QCOMPARE(selected("select spbh, spsj, xscb from repair_mx"), "D1 9 6");
    }

    void anUnknownNameDropsTheNumbersOfOtherGoods_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("expected");
        // 梨 brings its number, barcode and category into the line. When an unknown name is typed
        // over it, the number and barcode that came along are dropped, since they belong to 梨, but
        // the category stays. A number or barcode that the person typed, as C1 or 691, is kept.
        const std::array<QString, 4> cases[] = {
            {"a bill", "w_commod_struct", "spmc=梨 spmc=彩带", "-- -- 果"},
            {"its number typed first", "w_commod_struct", "spmc=梨 spbh=C1 spmc=彩带", "C1 -- 果"},
            {"found by its number", "w_commod_struct", "spbh=L1 spmc=彩带", "-- -- 果"},
            {"a barcode", "w_spmc_modify", "spmc=梨 sptm=691 spmc=彩带", "-- 691 果"},
            {"a document's copy", "w_ware_sales", "spmc=桃 spbh=T1 sptm=692|spmc=彩带", "-- -- --"},
        };
        for (const auto &[name, window, typed, expected] : cases)
            QTest::newRow(qPrintable(name)) << window << typed << expected;
    }
    void anUnknownNameDropsTheNumbersOfOtherGoods()
    {
        QFETCH(QString, window);
        QFETCH(QString, typed);
        enter("进货", "spmc=梨 spbh=L1 splb=果");
        store("commod_sptm", {{"spmc", "梨"}, {"sptm", "690"}});
        const Clerk clerk(window);
        const bool isBill = window == "w_commod_struct";
        if (isBill)
            clerk.find<ChoiceBox>("ddlb_2")->lineEdit()->insert("礼盒");
        clerk.add(typed, isBill ? "cb_2" : "cb_1");
        // The last line is the one under test: in the document's case it is the copy of the line
        // of 桃, whose T1 and 692 must not go over to 彩带.
        QTEST(clerk.cells(clerk.rows().count() - 1, "spbh sptm splb"), "expected");
    }

    // The name is followed by the first material, as the party of a document is by its first line.
    void aBillIsTypedInOneGo()
    {
        const Clerk bill("w_commod_struct");
        // The keys go to whatever has the focus, so the window has to be active before any are
        // sent.
        QVERIFY(QTest::qWaitForWindowActive(bill.window));
        // Each return has to move the focus on: from the gift box's name to the first material
        // without pressing a button for a new line, and from there to its quantity.
        type("torch\rcell\r2\r");
        QCOMPARE(bill.cells(0, "spmc sl"), "cell 2");
    }
};

QTEST_MAIN(CatalogueTest)
#include "test_catalogue.moc"
