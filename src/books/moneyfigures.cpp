/*
 * Adds up the amounts of a period by day, month or party with separate grouped queries and merges
 * them in one map under the text that keyOf selects. The journal gives the cash and the vouchers,
 * the terms give the document totals, debts and revenue, and the stock ledger gives the costs. The
 * steps create the entry of a key on first use, so a key found in a single table appears too.
 */
#include "books/moneyfigures.h"

#include "books/journal.h"
#include "books/kinds.h"
#include "books/money.h"
#include "books/repairs.h"
#include "runtime/data/select.h"
#include "runtime/data/values.h"

#include <QMap>

namespace {

const QStringList Sales = {"销售", "销售退货"};
const QStringList Purchases = {"进货", "库存退货"};

// Says which column of which rows adds up to a figure.
struct Term {
    Decimal MoneyFigures::*figure;
    const char *table;
    const char *column;
};

// Terms with the same figure are summed, so a return lowers it by being stored with a minus. The
// gross profit gets just its revenue here and is a profit only once addCosts has added the
// negative costs.
const Term terms[] = {
    {&MoneyFigures::sales, "ware_sales_title", "je_sum"},
    {&MoneyFigures::sales, "ware_sales_reback_title", "je_sum"},
    {&MoneyFigures::purchases, "ware_stock_title", "je_sum"},
    {&MoneyFigures::purchases, "ware_stock_reback_title", "je_sum"},
    {&MoneyFigures::receivables, "report_cred", "ready_money"},
    {&MoneyFigures::payables, "report_debt", "ready_money"},
    {&MoneyFigures::grossProfit, "ware_sales_log", "zkje"},
    {&MoneyFigures::grossProfit, "ware_sales_reback_log", "zkje"},
};

// Appending '' leaves a name as it is but turns it into an expression, which an index on the
// column doesn't serve.
QString keyOf(FiguresBy by)
{
    // Grouping by the plain name would make SQLite walk the index of parties through all years.
    if (by == FiguresBy::Party)
        return "khmc||''";
    // A moment such as "2026-03-02 10:15:00" gives "2026-03-02" for a day and "2026-03" for a
    // month.
    return by == FiguresBy::Day ? "substr(rq,1,10)" : "substr(rq,1,7)";
}

Select selectFrom(const QString &sql, const Period &period)
{
    // The brackets make the query a table of the outer select, which can then compute with its
    // aliases, as journalSums does with "cash".
    Select select('(' + sql + ')');
    select.let(period.bounds());
    select.let({{"set", gs_cac_name}});
    return select;
}

void addTerm(QMap<QString, MoneyFigures> &figures, const Term &term, FiguresBy by, const Period &period)
{
    const QString sql = "select " + keyOf(by) + " as name, " + total(term.column) + " as amount from " + term.table +
                        " where " + OfThePeriod + " group by 1";
    selectFrom(sql, period).read("name, amount", [&](const QSqlQuery &row) {
        figures[row.value(0).toString()].*term.figure += numberIn(fromDatabase(row.value(1)), {});
    });
}

// The stock ledger holds the cost of what went out as a negative value. It is the longest table, so one pass finds
// both what was sold and what was built into repairs.
void addCosts(QMap<QString, MoneyFigures> &figures, FiguresBy by, const Period &period)
{
    const bool withParts = by != FiguresBy::Party;
    const QString parts = withParts ? total("case when " + typesIn({RepairKind}) + " then jhje end") : "0";
    const QString sql = "select " + keyOf(by) + " as name, " + total("jhje") + " as amount, " + parts +
                        " as parts from stock_log where " + OfThePeriod + " and " +
                        typesIn(withParts ? Sales + QStringList(RepairKind) : Sales) + " group by 1";
    for (const Record &sums : selectFrom(sql, period).rows()) {
        MoneyFigures &ofKey = figures[sums.text("name")];
        // The amount includes the parts. With -1000 in all and -300 of it for parts, the profit of
        // the sales falls by 700 and the parts cost 300.
        ofKey.grossProfit += sums.number("amount") - sums.number("parts");
        ofKey.repairParts = -sums.number("parts");
    }
}

// Returns a row for each key and kind of document.
Records journalSums(FiguresBy by, const Period &period)
{
    const QString sql = "select " + keyOf(by) + " as name, types, " + total("account_rec") + " as billed, " +
                        total("ready_money") + " as cash from in_ex_log where " + OfThePeriod + " group by 1, 2";
    return selectFrom(sql, period)
        .rows("name, types, billed, cash, " + moneyReceived("cash") + " as received, " + moneyPaid("cash") +
              " as paid");
}

void addJournal(MoneyFigures &figures, const Record &sums)
{
    const QString types = sums.text("types");
    const Decimal money = sums.number("cash"), billed = sums.number("billed");
    figures.received += sums.number("received");
    figures.paid += sums.number("paid");
    if (Sales.contains(types)) {
        figures.salesMoney += money;
    } else if (Purchases.contains(types)) {
        figures.purchasesMoney += money;
    } else if (moneyKinds(true).contains(types)) {
        // A billed voucher over 500 with 200 in cash adds 500 to the receipts and to the other
        // income, but 200 to the money. An unbilled one adds its cash to both receipts and money,
        // and is no income.
        const bool isBilled = BilledIncome.contains(types);
        figures.receipts += isBilled ? billed : money;
        figures.receiptsMoney += money;
        figures.otherIncome += isBilled ? billed : 0;
    } else {
        // Whatever kind the tests above don't know ends up here and counts as a payment.
        const bool isBilled = BilledExpenses.contains(types);
        figures.payments += isBilled ? billed : money;
        figures.paymentsMoney += money;
        figures.expenses += isBilled ? billed : 0;
    }
}

} // namespace

QList<MoneyFigures> moneyFigures(FiguresBy by, const Period &period)
{
    // Each table is grouped on its own, which is much quicker than grouping their union.
    QMap<QString, MoneyFigures> figures;
    for (const Record &sums : journalSums(by, period))
        addJournal(figures[sums.text("name")], sums);
    for (const Term &term : terms)
        addTerm(figures, term, by, period);
    addCosts(figures, by, period);
    // The map sorts "2026-03" before "2026-04", which gives the order of time. The hyphen goes
    // from the field alone, which then holds "202603".
    for (auto entry = figures.begin(); entry != figures.end(); ++entry)
        entry->key = by == FiguresBy::Month ? QString(entry.key()).remove('-') : entry.key();
    return figures.values();
}
