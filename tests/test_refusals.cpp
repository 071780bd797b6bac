// uses: docbench opsbench system
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "opsbench/register.h"
#include "shop.h"
#include "system/register.h"

// What the boxes and the poster refuse: figures out of range, money in no account, and an outdated amendment.
class RefusalsTest : public QObject
{
    Q_OBJECT

    static QStringList wholeBooks()
    {
        // Each record becomes one string, the table's name and its cells joined by bars, so
        // comparing two snapshots covers every table. Without "order by id", SQL promises no row
        // order, and equal books could differ.
        QStringList result;
        for (const Table &table : tables()) {
            for (const Record &row : database().rows("select * from " + table.name + " order by id")) {
                QStringList cells = {table.name};
                for (const QString &column : row.columns())
                    cells << row.text(column);
                result << cells.join('|');
            }
        }
        return result;
    }

    static Rows &rowsOf(const Desk &desk)
    {
        // A dw_2 grid goes first, even if the desk has a grid of its own; a window with no grid
        // falls back to the form dw_1. Callers get a reference and write straight into the
        // window's rows.
        if (Grid *parts = desk.find<Grid>("dw_2"))
            return parts->rows();
        return desk.grid() ? desk.rows() : desk.find<Form>("dw_1")->rows();
    }

    // Enters cells such as "spsj=3 xssl=2", and adds a line at each "+". The name of a box stands for that box.
    static void enter(const Desk &desk, const QString &entries)
    {
        // The party is set first, so a khmc entry can still replace it. The last line is looked up
        // afresh for each cell: it is the one the latest "+" added or, without a "+", the last
        // stored line. Entries are split at spaces, so no value may hold one.
        Rows &rows = rowsOf(desk);
        desk.party("张三");
        for (const QString &entry : entries.split(' ')) {
            const QString name = entry.section('=', 0, 0), text = entry.section('=', 1);
            if (entry == "+")
                desk.press("cb_1");
            else if (name == "sle_1")
                desk.find<AmountBox>(name)->setAmount(Decimal::parse(text));
            else if (name == "ddlb_4")
                desk.find<ChoiceBox>(name)->setText(text);
            else if (desk.grid())
                desk.type(rows.count() - 1, name, text);
            else
                rows.set(0, name, Rows::typed(column(name), text));
        }
    }

    // Saves and returns the reason for a failure, or an empty text.
    static QString save(const Desk &desk)
    {
        const bool isRepair = desk.window->name() == "w_repair_temp"; // Its only question is whether to print.
        PreparedAnswers person({isRepair ? Answer::No : Answer::Yes});
        desk.press(isRepair ? "cb_6" : desk.grid() ? "cb_3" : "cb_1");
        // The reason begins after the first line break: "保存失败!\n帐户不能空缺!" gives "帐户不能空缺!".
        return person.said().filter("保存失败!").join("").section('\n', 1);
    }

    // The snapshot and the line count are taken before the save. Afterwards the window must still
    // be visible, with as many lines and its changes still pending, so that the user can correct
    // the entry and save again; aStoredFigureOutOfRangeCanBeCorrected goes on typing in the same
    // desk.
    static void verifyRefused(const Desk &desk, const QString &reason)
    {
        const QStringList before = wholeBooks();
        const int count = rowsOf(desk).count();
        QCOMPARE(save(desk), reason);
        QCOMPARE(wholeBooks(), before);
        QVERIFY(desk.window && desk.window->isVisible());
        QVERIFY(rowsOf(desk).count() == count && rowsOf(desk).hasChanges());
    }

private slots:
    void initTestCase()
    {
        // Qt Test runs this once, before the first init(), because the tests open windows by name.
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
    }
    // Qt Test calls init() and cleanup() around each data row, not once per function.
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    void aTypedFigureHasABound_data()
    {
        // The bound itself is excluded: 10000000000 is refused and 9999999999.99 is taken. It
        // applies to negative figures and to figures with separators too. The row's name is the
        // text to type, which the test reads back with currentDataTag().
        QTest::addColumn<bool>("isTaken");
        for (const char *text : {"6901234567892", "10000000000", "-10,000,000,000", "9223372036854.775",
                                 "690123456789269012345678926901234567892690123"})
            QTest::newRow(text) << false;
        QTest::newRow("9999999999.99") << true;
    }
    void aTypedFigureHasABound()
    {
        QFETCH(bool, isTaken);
        const QString text = QTest::currentDataTag();
        const QStringList said =
            isTaken ? QStringList() : QStringList("“" + text + "”太大，数字必须小于100亿，请重新输入!");
        PreparedAnswers person;
        const Desk desk("w_ware_sales");
        enter(desk, "+ spmc=苹果 xssl=" + text);
        QCOMPARE(person.said(), said);
        // A refused figure leaves the old one in place: 1 for the quantity here, and 0 for the
        // amount paid below.
        QCOMPARE(desk.cells(0, "xssl"), isTaken ? text : "1");

        auto *paid = desk.find<AmountBox>("sle_1");
        paid->setFocus(Qt::TabFocusReason);
        QTest::keyClicks(paid, text);
        QCOMPARE(paid->settle(), isTaken);
        QCOMPARE(person.said(), said);
        QCOMPARE(paid->amount().text(), isTaken ? text : "0");
    }

    void saving_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("entries");
        QTest::addColumn<QString>("reason"); // It is empty if the save succeeds.
        const char *noAccount = "帐户不能空缺!", *first = "第1行金额超出范围", *second = "第2行金额超出范围";
        // Each figure here is small enough to be typed; the results are what is refused. A price
        // of 6000000000 with -6000000000 paid leaves 12000000000 owing, which belongs to no line,
        // so that reason names none. An account is needed only when money moves: "--" counts as no
        // account, yet it passes if nothing is paid or only account_rec is filled.
        const std::array<const char *, 3> cases[] = {
            {"w_ware_sales", "+ spmc=苹果 + xssl=1000000000", second},
            {"w_ware_sales", "+ spmc=苹果 xssl=999999999", ""},
            {"w_ware_sales", "+ spmc=苹果 spsj=1 xssl=2000000000", first},          // Only the cost is too large.
            {"w_ware_sales", "+ spmc=苹果 spsj=9000000000 xssl=9000000000", first}, // The amount is null.
            {"w_ware_sales", "+ spmc=苹果 spsj=6000000000 +", second},              // Only the total is too large.
            {"w_ware_sales", "+ spmc=苹果 spsj=6000000000 sle_1=-6000000000", "金额超出范围"},
            {"w_ware_sales_reback", "+ spmc=苹果 xssl=1000000000", first},
            {"w_ware_sales_temp", "+ spmc=苹果 xssl=1000000000", first},
            {"w_ware_stock_modifyvalue_temp", "+ spmc=苹果 spjj2=1 spjj1=9000000000 sl=9000", first},
            {"w_ware_stock_setvalue", "+ spmc=苹果 jhsl=1 + spmc=苹果 jhsl=2000000000", second},
            {"w_ware_stock_setvalue", "+ spmc=苹果 spjj=9000000000 jhsl=9000000000", first},
            {"w_ware_sales", "+ spmc=苹果 ddlb_4= sle_1=10", noAccount},
            {"w_ware_sales", "+ spmc=苹果 ddlb_4=-- sle_1=10", noAccount},
            {"w_ware_sales", "+ spmc=苹果 ddlb_4=", ""},
            {"w_ware_stock_reback", "+ spmc=苹果 ddlb_4=-- sle_1=6", noAccount},
            {"w_kestrin_income", "khmc=张三 ready_money=10 bank=--", noAccount},
            {"w_kestrin_income", "khmc=张三 account_rec=10 bank=--", ""},
            {"w_account_inout", "account_out=现金 account_in=-- money_je=10", noAccount},
            {"w_account_inout", "account_out=-- account_in=现金 money_je=10", noAccount},
            {"w_kestrin_income_setvalue", "+ bank=-- account_rec=10", "第1行帐户不能空缺!"},
            {"w_kestrin_income_setvalue", "+ bank=--", ""},
        };
        for (const auto &[window, entries, reason] : cases)
            QTest::addRow("%s %s", window, entries) << window << entries << reason;
    }
    void saving()
    {
        QFETCH(QString, window);
        QFETCH(QString, entries);
        QFETCH(QString, reason);
        // Declared before the desk, the answers are in place while the window opens and are
        // destroyed after it.
        const PreparedAnswers person;
        const Desk desk(window);
        enter(desk, entries);
        if (!reason.isEmpty())
            return verifyRefused(desk, reason);
        // An empty reason alone would not prove that anything was stored, so the books must also
        // have changed.
        const QStringList before = wholeBooks();
        QCOMPARE(save(desk), "");
        QVERIFY(wholeBooks() != before);
    }

    // Earlier versions of the program stored such figures.
    void aStoredFigureOutOfRangeCanBeCorrected()
    {
        const PreparedAnswers person;
        const Desk sale("w_ware_sales");
        const QString number = sale.number();
        enter(sale, "+ spmc=苹果");
        QCOMPARE(save(sale), "");
        // The windows refuse to take such a figure, so SQL writes it straight into the saved sale.
        const Decimal barcode = Decimal::parse("6901234567892");
        database().run("update ware_sales_title set ready_money=?", {barcode});
        database().run("update ware_sales_mx set xssl=?, xsje=null, zkje=null", {barcode});

        const Desk desk("w_ware_sales_modify", number);
        QCOMPARE(desk.cells(0, "xssl"), barcode.text());
        // 6901234567892 × 0.001 = 6901234567.892 is below the bound, yet the line is still
        // refused: a small amount does not excuse its other figures. Next, 10 × 2 = 20 clears the
        // line, but the stored ready_money is still too large, so the reason names no line. Paying
        // 15 leaves the debt of 20 - 15 = 5 in report_cred.
        enter(desk, "spsj=0.001");
        verifyRefused(desk, "第1行金额超出范围");
        enter(desk, "spsj=10 xssl=2");
        verifyRefused(desk, "金额超出范围");
        enter(desk, "sle_1=15");
        QCOMPARE(save(desk), "");
        QCOMPARE(database().number("select ready_money from report_cred"), Decimal(5));
    }

    void theSecondAmendmentErasesNothing_data()
    {
        QTest::addColumn<QString>("types");
        for (const DocumentKind &kind : documentKinds())
            QTest::newRow(qPrintable(kind.name)) << kind.name;
    }
    void theSecondAmendmentErasesNothing()
    {
        QFETCH(QString, types);
        const DocumentKind &kind = documentKind(types);
        const Shop shop = {.goods = 3, .parties = 5};
        const int step = Shop::firstStep(kind);
        const QString number = shop.number(step);
        QRandomGenerator dice(1);
        shop.save(step, Saving::New, dice);
        // The edit needs a field that this kind of document has: the price where goods have a
        // quantity, otherwise a sum of money.
        const QString figure = !kind.goods.quantity.isEmpty()   ? kind.goods.amounts.first().price
                               : kind.header == "account_inout" ? "money_je"
                                                                : "account_rec";
        const PreparedAnswers person;
        {
            // The order matters: this desk opens on the first saving and holds an unsaved 4321
            // while shop.save() stores the document again. Opened after that, it would start from
            // the newest version and have nothing to be refused for.
            const Desk outdated(kind.amendWindow, number);
            rowsOf(outdated).set(0, figure, 4321);
            shop.save(step, overStored(kind, number), dice);
            verifyRefused(outdated, "单据 " + number + " 已被其他人修改，请关闭后重新打开。");
            QVERIFY(outdated.window->close());
        }
        const Desk reopened(kind.amendWindow, number);
        rowsOf(reopened).set(0, figure, 4321);
        // Read after the second saving, so that the rise can only come from the save that follows.
        const qint64 version = storedVersion(kind, number);
        QCOMPARE(save(reopened), "");
        QVERIFY(storedVersion(kind, number) > version);
    }
};

QTEST_MAIN(RefusalsTest)
#include "test_refusals.moc"
