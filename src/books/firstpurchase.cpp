#include "books/firstpurchase.h"

#include "books/costing.h"
#include "books/session.h"
#include "books/tables.h"

namespace {

// Returns a select for the waiting sales of some goods that have another cost than the price, each with the key of its
// line and what the client paid.
QString selectWaitingSales()
{
    QStringList parts;
    for (const DocumentKind &kind : documentKinds()) {
        if (!kind.goods.movements.isEmpty() && kind.goods.movements.first().cost == "xscb")
            parts << "select s.id, s.types, s.jhsl, s.spjj, m.id as line, m.spsj, m.zk from s join " + kind.lines +
                         " m on m.cac_name=s.cac_name and m." + table(kind.lines).numberColumn() +
                         "=s.bh and m.idbh=s.idbh where s.types='" + kind.name + "'";
    }
    return "with s as (select * from stock_log where cac_name=? and spmc=? and waits=1 and spjj<>?) " +
           parts.join(" union all ");
}

} // namespace

bool waitsForPrice(const Record &line)
{
    const bool isDecided = line.has("waits") && !line.value("waits").isNull();
    return isDecided ? line.integer("waits") == 1 : firstPurchasePrice(line.text("spmc")).isZero();
}

void renewWaitingCosts(const QString &spmc)
{
    static const QString sql = selectWaitingSales();
    const Decimal price = firstPurchasePrice(spmc);
    QHash<QString, Records> changes;
    for (const Record &sale : database().rows(sql, {gs_cac_name, spmc, price})) {
        const Decimal paid = sale.number("spsj") * sale.number("zk"), before = sale.number("spjj");
        // Freight, for example, may be charged at less than it costs. But a sale whose price was cut later is a loss.
        const bool isLoss = before > 0 && before > paid;
        const Decimal cost = price <= paid || isLoss ? price : Decimal(0);
        if (cost == before)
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
        if (isPurchase || (line.has("waits") && line.integer("waits") == 1))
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
    database().run(
        "update stock_log set waits=1 where spjj=0 and types in ('销售','销售退货','维修') and not exists (select 1" +
        purchases + " and jhje>0 and bh=(select min(bh)" + purchases + "))");
}
