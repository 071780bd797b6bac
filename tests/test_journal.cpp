/*
 * Checks the two statements that list an account set's documents, one with the money that moved
 * and one with the debts that arose. The cup shop is booked afresh before each test, and listed()
 * turns a statement's rows into short texts in the order of their dates, which are compared as a
 * whole.
 */
#include "books.h"
#include "books/journal.h"
#include "cupshop.h"

#include <QTest>

namespace {

// Gives a line for each document: its kind and the named figures, with "-" for a null.
QStringList listed(const QString &documents, const QStringList &figures)
{
    QStringList lines;
    for (const Record &row :
         database().rows("select * from " + documents + " q where cac_name=? order by rq", {gs_cac_name})) {
        QStringList cells = {row.text("types")};
        for (const QString &figure : figures)
            cells << (row.number(figure).isNull() ? "-" : row.number(figure).text());
        lines << cells.join(' ');
    }
    return lines;
}

} // namespace

class TestJournal : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        openFreshSet();
        gstr_right[rt_hide_cost] = "N";
        // The shop is booked here and again below, so a statement that matched documents by number
        // alone would mix two sets and change the figures.
        bookCupShop();
        gs_cac_name = "另一套"; // It has the same document numbers.
        createAccountSet("另一家");
        bookCupShop();
    }
    void cleanup() { closeWindowsAndBooks(); }

    void documentsShowTheirAmountBesideTheMoney()
    {
        QCOMPARE(listed(journalDocuments(), {"money_sum", "money_income", "money_outlay"}),
                 QStringList({"进货 600 0 400", "销售 360 100 0", "销售退货 -45 0 15", "收回欠款 120 120 0",
                              "营业费用 70 0 30"}));
    }

    void debtsAreListedWithOrWithoutMoney()
    {
        // A debt is the amount less the money: the sale leaves 360 - 100 = 260, the purchase 600 -
        // 400 = 200.
        QCOMPARE(listed(documentsWithDebts(), {"money_sum", "cred_money", "debt_money"}),
                 QStringList({"期初应收款 0 50 0", "进货 600 0 200", "销售 360 260 0", "销售退货 -45 -30 0",
                              "收回欠款 120 -120 0", "营业费用 70 0 40", "库存调价 0 0 -10"}));
    }

    void hiddenCostsEmptyTheAmountsOfPurchases()
    {
        bookCups("库存退货", cashHeader(in2026(4, 2), "乙", 4), 1, 6);
        QCOMPARE(listed(journalDocuments(), {"money_sum", "money_income"}).last(), "库存退货 -6 4");
        gstr_right[rt_hide_cost] = "Y";
        QCOMPARE(listed(journalDocuments(), {"money_sum"}),
                 QStringList({"进货 -", "销售 360", "销售退货 -45", "收回欠款 120", "营业费用 70", "库存退货 -"}));
    }
};

QTEST_MAIN(TestJournal)
#include "test_journal.moc"
