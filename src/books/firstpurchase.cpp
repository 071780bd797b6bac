#include "books/firstpurchase.h"

#include "books/costing.h"
#include "books/session.h"
#include "books/tables.h"

#include <algorithm>

namespace {

// Returns a select that finds the lines of some sales, returns and repairs. The condition says which rows of the
// ledger.
QString selectSales(const QString &condition)
{
    QStringList parts;
    for (const DocumentKind &kind : documentKinds()) {
        if (!kind.goods.movements.isEmpty() && kind.goods.movements.first().cost == "xscb")
            parts << "select s.id, s.bh, s.types, s.khmc, s.jhsl, s.spjj, s.waits, m.id as line, m.spsj, m.zk "
                     "from s join " +
                         kind.lines + " m on m.cac_name=s.cac_name and m." + table(kind.lines).numberColumn() +
                         "=s.bh and m.idbh=s.idbh where s.types='" + kind.name + "'";
    }
    return "with s as (select * from stock_log where " + condition + ") " + parts.join(" union all ");
}

Decimal paidFor(const Record &line)
{
    return std::max(Decimal(0), line.number("spsj") * line.number("zk"));
}

// Returns the most that a line may cost. For a return, that is what its sale may cost by now: the client's last one at
// the same price, or else the last one that was paid. A return for nothing is of free pieces if the client got so many.
Decimal limitOf(const Record &line, const QString &spmc)
{
    const Decimal own = line.number("waits"), paid = paidFor(line);
    if (documentKind(line.text("types")).goods.sign != GoodsRules::Returned)
        return own;
    const QString sales =
        "select waits from stock_log where cac_name=? and spmc=? and khmc=? and types='销售' and bh<?";
    const auto last = [&](const QString &condition, const QVariantList &values) {
        return database().row(sales + condition + " order by bh desc, idbh limit 1",
                              QVariantList{gs_cac_name, spmc, line.value("khmc"), line.value("bh")} + values);
    };
    if (last(" and waits=? and (waits>0 or jhsl+?<=0)", {paid, line.value("jhsl")}))
        return paid;
    const auto sale = last(" and waits>0", {});
    return sale ? std::max(own, sale->number("waits")) : own;
}

} // namespace

Decimal waitingLimit(const GoodsRules &rules, const Record &line)
{
    const Decimal before = line.has("waits") ? line.number("waits") : Decimal();
    if (before.isNull())
        return line.number("xscb").isZero() && firstPurchasePrice(line.text("spmc")).isZero() ? paidFor(line) : before;
    return before == TypedCost || rules.sign == GoodsRules::Returned ? before : std::max(before, paidFor(line));
}

void renewWaitingCosts(const QString &spmc)
{
    static const QString sql = selectSales("cac_name=? and spmc=? and waits>=0 and spjj<>?");
    const Decimal price = firstPurchasePrice(spmc);
    QHash<QString, Records> changes;
    for (const Record &sale : database().rows(sql, {gs_cac_name, spmc, price})) {
        // Freight, for example, may be charged at less than it costs.
        const Decimal cost = price <= limitOf(sale, spmc) ? price : Decimal(0);
        if (cost == sale.number("spjj"))
            continue;
        const DocumentKind &kind = documentKind(sale.text("types"));
        changes[kind.lines] << Record{{"id", sale.value("line")},
                                      {"xscb", kind.goods.sign == GoodsRules::Returned ? -cost : cost}};
        changes["stock_log"] << Record{{"id", sale.value("id")}, {"spjj", cost}, {"jhje", sale.number("jhsl") * cost}};
    }
    for (const auto &[table, rows] : changes.asKeyValueRange())
        database().update(table, rows);
}

void renewWaitingCosts(const DocumentKind &kind, const Records &lines)
{
    const bool isPurchase = kind.name == "进货" || kind.name == "成品入库";
    QSet<QString> goods;
    for (const Record &line : lines) {
        if (isPurchase || (line.has("waits") && line.number("waits") >= 0))
            goods << line.text("spmc");
    }
    for (const QString &spmc : std::as_const(goods))
        renewWaitingCosts(spmc);
}

void markWaiting()
{
    const QString purchases = " from stock_log p where p.cac_name=stock_log.cac_name and p.spmc=stock_log.spmc and "
                              "types<>'库存调价' and " +
                              CostGivers;
    const QString waits = "spjj=0 and waits is null and not exists (select 1" + purchases +
                          " and jhje>0 and bh=(select min(bh)" + purchases + "))";
    Records marks;
    for (const Record &sale : database().rows(selectSales(waits)))
        marks << Record{{"id", sale.value("id")}, {"waits", paidFor(sale)}};
    database().update("stock_log", marks);
}
