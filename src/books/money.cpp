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
    return QStringLiteral("case when %1 then 0 when types='库存退货' then -%2 else %2 end").arg(isOutlay(), amount);
}

QString moneyPaid(const QString &amount)
{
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
    const QStringList movements = {
        "select bank as itemmc, " + moneyReceived("earlier") + "-" + moneyPaid("earlier") + " as earlier, " +
            moneyReceived("within") + " as received, " + moneyPaid("within") + " as paid from " +
            sums("in_ex_log", "ready_money", "bank, types"),
        "select account_in, earlier, within, 0 from " + sums("account_inout", "money_je", "account_in"),
        "select account_out, -earlier, 0, within from " + sums("account_inout", "money_je", "account_out"),
        // Opening funds come before every date.
        "select bank, ready_money, 0, 0 from income_outlay where cac_name=:set and bh='期初现金'",
    };
    return QStringLiteral("(select a.id, a.itemmc, %1 as money_account, %2 as money_income, %3 as money_outlay, "
                          "%4 as money_sum from itemmc_list a left join (%5) m on m.itemmc=a.itemmc "
                          "where a.cac_name=:set group by a.id, a.itemmc)")
        .arg(total("earlier"), total("received"), total("paid"), total("earlier+received-paid"),
             movements.join(" union all "));
}

OpeningFunds openingFunds()
{
    const Record row = *database().row("select min(rq) as rq, " + total("ready_money") +
                                           " as amount from income_outlay where cac_name=? and bh='期初现金'",
                                       {gs_cac_name});
    return {QDate::fromString(row.text("rq").left(10), Qt::ISODate), row.number("amount")};
}
