/*
 * Builds SQL text that decides from "types" whether a journal amount came in or went out, and
 * reads the opening funds. Both sign expressions test the outlay list of moneyKinds, so a kind
 * added there changes sides in both. accountBalances applies them to sums grouped by account and
 * kind, then merges these with transfers, opening funds and the list of accounts.
 */
#include "books/money.h"

#include "books/session.h"
#include "runtime/data/database.h"

const QStringList &moneyKinds(bool income)
{
    static const QStringList in = {"借入款项", "收回欠款", "其他收入", "营业收入", "销售", "库存退货", "预收货款"};
    static const QStringList out = {"营业费用", "其他费用", "支付欠款", "借出款项", "进货", "销售退货", "预付货款"};
    return income ? in : out;
}

static QString isOutlay()
{
    return "types in ('" + moneyKinds(false).join("','") + "')";
}

QString moneyReceived(const QString &amount)
{
    // A type in neither list counts as received, since only the outlay list is tested. A refund
    // stored as -50 becomes 50.
    return QStringLiteral("case when %1 then 0 when types='库存退货' then -%2 else %2 end").arg(isOutlay(), amount);
}

QString moneyPaid(const QString &amount)
{
    // The sales return is tested first because it is also in the outlay list, whose branch would
    // leave it negative.
    return QStringLiteral("case when types='销售退货' then -%2 when %1 then %2 else 0 end").arg(isOutlay(), amount);
}

// What the rows of a table come to, before the period and within it. One that ends before it starts holds none.
static QString sums(const QString &table, const QString &amount, const QString &groups)
{
    return QStringLiteral("(select %1, %2 as earlier, %3 as within from %4 where cac_name=:set group by %1) s")
        .arg(groups, total("case when rq<:from then " + amount + " end"),
             total("case when rq>=:from and rq<:to then " + amount + " end"), table);
}

QString accountBalances()
{
    // Years of the journal are added up in the order of an index, and only the few sums get their signs.
    const QStringList parts = {
        "select id, itemmc, 0 as earlier, 0 as received, 0 as paid from itemmc_list where cac_name=:set",
        "select null, bank, " + moneyReceived("earlier") + "-" + moneyPaid("earlier") + ", " + moneyReceived("within") +
            ", " + moneyPaid("within") + " from " + sums("in_ex_log", "ready_money", "bank, types"),
        "select null, account_in, earlier, within, 0 from " + sums("account_inout", "money_je", "account_in"),
        "select null, account_out, -earlier, 0, within from " + sums("account_inout", "money_je", "account_out"),
        // Opening funds come before every date.
        "select null, bank, ready_money, 0, 0 from income_outlay where cac_name=:set and bh='期初现金'",
    };
    // Only rows from the list of accounts bring an id, so count(id) tells them from other names,
    // which get the largest id and sort last. A plain union would merge equal rows and lose
    // amounts.
    return QStringLiteral("(select coalesce(min(id), %1) as id, itemmc, %2 as money_account, %3 as money_income, "
                          "%4 as money_outlay, %5 as money_sum from (%6) m group by itemmc "
                          "having count(id)>0 or %2<>0 or %3<>0 or %4<>0)")
        .arg(QString::number(std::numeric_limits<qint64>::max()), total("earlier"), total("received"), total("paid"),
             total("earlier+received-paid"), parts.join(" union all "));
}

OpeningFunds openingFunds()
{
    const Record row = *database().row("select min(rq) as rq, " + total("ready_money") +
                                           " as amount from income_outlay where cac_name=? and bh='期初现金'",
                                       {gs_cac_name});
    // An aggregate without grouping yields a row even if nothing matches. The day is then invalid,
    // and before() returns 0.
    return {QDate::fromString(row.text("rq").left(10), Qt::ISODate), row.number("amount")};
}
