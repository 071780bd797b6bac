#include "books/cashsummary.h"

#include "books/money.h"
#include "books/period.h"
#include "books/session.h"

namespace {

// The summary gives every amount for three periods.
struct Amounts {
    Decimal current = 0, previous = 0, always = 0;
    Decimal later = 0; // This much is dated after the current month. It is a part of `always`.

    Amounts operator+(const Amounts &other) const
    {
        return {current + other.current, previous + other.previous, always + other.always, later + other.later};
    }
    Record row(const QString &caption) const
    {
        return {{"item", caption}, {"money_this", current}, {"money_prev", previous}, {"money_all", always}};
    }
};

// Sums the column "ready_money" of a ledger around the month that starts on the given day. The result is keyed by
// the expression `key`.
QHash<QString, Amounts> amountsOf(const QString &ledger, QDate month, const QString &key = "''",
                                  const QString &grouping = {})
{
    const auto start = [month](int offset) { return Period{.first = month.addMonths(offset)}.bounds().value("from"); };
    const QString since = total("case when rq>=? then ready_money end");
    QHash<QString, Amounts> result;
    for (const Record &sums : database().rows("select " + key + " as name, " + total("ready_money") + " as amount, " +
                                                  since + " as since_prev, " + since + " as since_this, " + since +
                                                  " as later from " + ledger + " where cac_name=?" + grouping,
                                              {start(-1), start(0), start(1), gs_cac_name})) {
        Amounts &amounts = result[sums.text("name")];
        amounts = amounts + Amounts{.current = sums.number("since_this") - sums.number("later"),
                                    .previous = sums.number("since_prev") - sums.number("since_this"),
                                    .always = sums.number("amount"),
                                    .later = sums.number("later")};
    }
    return result;
}

// A category is named after its first kind of document. The journal stores refunds negated, so they net themselves.
const QList<QStringList> IncomeCategories = {{"销售", "销售退货"}, {"营业收入"}, {"其他收入"},
                                             {"收回欠款"},         {"预收货款"}, {"借入款项"}};
const QList<QStringList> OutlayCategories = {{"进货", "库存退货"}, {"营业费用"}, {"其他费用"},
                                             {"支付欠款"},         {"预付货款"}, {"借出款项"}};

} // namespace

Records cashSummary(QDate today)
{
    const QDate month(today.year(), today.month(), 1);
    // This grouping follows an index that holds all it needs.
    const QHash<QString, Amounts> journal = amountsOf("in_ex_log", month, "types", " group by bank, types");
    Records rows;
    const auto addSide = [&](const QList<QStringList> &categories, const QString &caption) {
        Amounts side;
        for (const QStringList &kinds : categories) {
            Amounts category;
            for (const QString &types : kinds)
                category = category + journal.value(types);
            rows << category.row(kinds.first());
            side = side + category;
        }
        rows << side.row(caption);
        return side;
    };
    const Amounts income = addSide(IncomeCategories, QStringLiteral("收入合计"));
    const Amounts outlay = addSide(OutlayCategories, QStringLiteral("支出合计"));

    Amounts funds = {.always = openingFunds().amount + income.always - outlay.always};
    funds.current = funds.always - (income.later - outlay.later);
    funds.previous = funds.current - (income.current - outlay.current);
    rows << funds.row(QStringLiteral("资金余额"));
    rows << amountsOf("report_cred", month).value({}).row(QStringLiteral("应收款增减"));
    rows << amountsOf("report_debt", month).value({}).row(QStringLiteral("应付款增减"));
    return rows;
}
