/*
 * Turns the grouped sums of moneyFigures into the rows of a day book, a month book and a list of
 * parties. The two books carry a running balance from row to row, so they need the figures in
 * ascending order of time. The opening funds stay out of that balance and are added by date, so
 * that they count only from their day on. lostStock stands apart and totals one column of document
 * lines.
 */
#include "books/moneybooks.h"

#include "books/money.h"
#include "books/moneyfigures.h"
#include "books/session.h"
#include "runtime/data/select.h"

namespace {

// Returns what was received less what was paid before the period. The grouping follows an index that holds all it
// needs.
Decimal movedBefore(const Period &period)
{
    // The sign depends only on the type, so it can be applied to the sum of a group instead of
    // each row. The values are bound in the order of the question marks, the date first.
    return database().number("select " + total(moneyReceived("cash") + "-" + moneyPaid("cash")) +
                                 " from (select types, " + total("case when rq<? then ready_money end") +
                                 " as cash from in_ex_log where cac_name=? group by bank, types) s",
                             {period.bounds().value("from"), gs_cac_name});
}

} // namespace

Records dayBook(const Period &period)
{
    const OpeningFunds funds = openingFunds();
    Decimal moved = movedBefore(period);
    Records rows;
    for (const MoneyFigures &day : moneyFigures(FiguresBy::Day, period)) {
        // The funds count on their own day already, since before() excludes the day it is given:
        // funds dated 2026-01-05 are missing on the 4th and present on the 5th.
        const Decimal opening = funds.before(QDate::fromString(day.key, Qt::ISODate).addDays(1));
        // All that a repair brings in counts as other income, so its parts must be paid for somewhere.
        const Decimal profit = day.grossProfit - day.repairParts;
        // This comes before the row is built, so je_cha is the closing balance: 200 moved so far,
        // 500 received and 300 paid make 400, plus the opening funds.
        moved += day.received - day.paid;
        rows << Record{{"rq", day.key},
                       {"je_qc", opening},
                       {"je_cha", opening + moved},
                       {"xsje", day.sales},
                       {"income", day.receipts},
                       {"je_sumin", day.sales + day.receipts},
                       {"xsje_ys", day.sales - day.salesMoney},
                       {"income_ys", day.receipts - day.receiptsMoney},
                       {"djsl", profit},
                       {"xscb", day.repairParts},
                       {"je_qtsr", day.otherIncome},
                       {"je_cred", day.receivables},
                       {"jhje", day.purchases},
                       {"outlay", day.payments},
                       {"je_sumout", day.purchases + day.payments},
                       {"jhje_yf", day.purchases - day.purchasesMoney},
                       {"outlay_yf", day.payments - day.paymentsMoney},
                       {"je_fy", day.expenses},
                       {"je_debt", day.payables},
                       {"je_day", profit + day.otherIncome - day.expenses}};
    }
    return rows;
}

Decimal lostStock(const Period &period)
{
    Select lines("ware_stock_income_mx");
    lines.let(period.bounds());
    lines.let({{"set", gs_cac_name}});
    lines.where("cac_name=:set and djbh in (select djbh from ware_stock_income_title where " + OfThePeriod + ")");
    // The sign is turned, so a net loss is positive: lines of -30 and 10 give 20. A net gain comes
    // out negative.
    return -lines.rows(total("tzje") + " as found").first().number("found");
}

Records monthBook()
{
    const OpeningFunds funds = openingFunds();
    Decimal moved = 0;
    Records rows;
    for (const MoneyFigures &month : moneyFigures(FiguresBy::Month, Period())) {
        const QDate first = QDate::fromString(month.key, "yyyyMM");
        // This must be read before moved takes in the month. Funds dated within the month are left
        // out here but included in money_sum: with 1000 dated 2026-01-05, 500 received and 300
        // paid, January opens at 0 and closes at 1200, where February opens.
        const Decimal atStart = funds.before(first) + moved;
        moved += month.received - month.paid;
        rows << Record{{"rq", month.key},
                       {"money_account", atStart},
                       {"money_sum", funds.before(first.addMonths(1)) + moved},
                       {"money_income", month.sales + month.otherIncome},
                       {"money_xsje", month.sales},
                       {"money_qtsr", month.otherIncome},
                       {"money_cred", month.receivables},
                       {"money_outlay", month.purchases + month.expenses},
                       {"money_jhje", month.purchases},
                       {"money_qtzc", month.expenses},
                       {"money_debt", month.payables},
                       {"money_ml", month.grossProfit},
                       {"xscb", month.repairParts}};
    }
    return rows;
}

Records partyTotals(const Period &period)
{
    // A party that isn't in clientml gets an empty flag, and of two entries with the same name the
    // last one read wins.
    QHash<QString, QString> kinds;
    database().read("select khmc, flag from clientml where cac_name=?", {gs_cac_name},
                    [&](const QStringList &, const QSqlQuery &party) {
                        kinds.insert(party.value(0).toString(), party.value(1).toString());
                    });
    Records rows;
    for (const MoneyFigures &party : moneyFigures(FiguresBy::Party, period)) {
        rows << Record{{"khmc", party.key},
                       {"flag", kinds.value(party.key)},
                       {"je_sales", party.sales},
                       {"je_stock", party.purchases},
                       {"money_income", party.received},
                       {"money_outlay", party.paid},
                       {"cred_money", party.receivables},
                       {"debt_money", party.payables},
                       {"money_cha", party.grossProfit}};
    }
    return rows;
}
