#include "books/firstpurchase.h"

#include "books/layers.h"
#include "books/tables.h"

namespace {

// This is behind every document number, because they begin with the year.
const QString BehindAllNumbers = QStringLiteral("9");

// Returns what the lines bring in of each goods.
QHash<QString, Layers> layersIn(const Records &lines)
{
    QHash<QString, Layers> result;
    for (const Record &line : lines) {
        if (const Decimal jhsl = line.number("jhsl"); jhsl > 0)
            result[line.text("spmc")] << Layer{.jhsl = jhsl, .spjj = line.number("spjj"), .zk = line.number("zk")};
    }
    return result;
}

// Reads what the document with the smallest number has brought in. Returns nothing for goods that never came in.
// The subqueries need only the index on goods and number. Asked in one step, SQLite would read all movements.
Layers firstPurchaseOf(const QString &spmc)
{
    static const QString comesIn = "jhsl>0 and types in ('进货','成品入库','" + OpeningStockKind + "')";
    static const QString ofGoods = QStringLiteral(" from stock_log where cac_name=? and spmc=? and ");
    static const QString sql = "select " + LayerColumns + " from stock_log where id in (select id" + ofGoods +
                               "bh=(select bh" + ofGoods + comesIn + " order by bh limit 1)) and " + comesIn;
    Layers layers;
    database().read(sql, {gs_cac_name, spmc, gs_cac_name, spmc},
                    [&](const QStringList &, const QSqlQuery &row) { layers << layerIn(row); });
    return layers;
}

Decimal unitCostOf(const Layers &layers)
{
    Decimal quantity = 0;
    for (const Layer &layer : layers)
        quantity += layer.jhsl;
    return quantity > 0 ? walkLayers(layers, quantity).value / quantity : Decimal(0);
}

Decimal paidFor(const Record &line)
{
    return line.number("spsj") * line.number("zk");
}

// Freight, for example, may be charged at less than it costs.
Decimal costGiven(Decimal price, Decimal paid)
{
    return price <= paid ? price : Decimal(0);
}

// Gives the sales before a number the cost "now", if they have the one that was given before.
void replaceCost(const QString &spmc, const QString &number, Decimal before, Decimal now)
{
    if (now == before)
        return;
    const Records movements = database().rows("select id, bh, idbh, types, jhsl, spjj from stock_log where cac_name=? "
                                              "and spmc=? and bh<? and types in ('销售','销售退货','维修')",
                                              {gs_cac_name, spmc, number});
    for (const Record &movement : movements) {
        const DocumentKind &kind = documentKind(movement.text("types"));
        const auto line = database().row("select id, spsj, zk from " + kind.lines + " where cac_name=? and " +
                                             table(kind.lines).numberColumn() + "=? and idbh=?",
                                         {gs_cac_name, movement.value("bh"), movement.value("idbh")});
        if (!line || movement.number("spjj") != costGiven(before, paidFor(*line)))
            continue;
        const Decimal cost = costGiven(now, paidFor(*line));
        database().run("update " + kind.lines + " set xscb=? where id=?",
                       {kind.goods.sign == GoodsRules::Returned ? -cost : cost, line->value("id")});
        database().run("update stock_log set spjj=?, jhje=? where id=?",
                       {cost, movement.number("jhsl") * cost, movement.value("id")});
    }
}

} // namespace

void costEarlierSales(const DocumentKind &kind, const QString &number, const Records &lines, const Records &replaced)
{
    if (kind.name != "进货" && kind.name != "成品入库")
        return;
    const auto before = layersIn(replaced), now = layersIn(lines);
    for (const QString &spmc :
         QSet<QString>(before.keyBegin(), before.keyEnd()) + QSet<QString>(now.keyBegin(), now.keyEnd())) {
        const bool wasIn = before.contains(spmc), isIn = now.contains(spmc);
        const Decimal old = unitCostOf(before.value(spmc)), fresh = unitCostOf(now.value(spmc));
        if (wasIn && isIn && fresh == old)
            continue;
        const Layers others = firstPurchaseOf(spmc);
        if (!others.isEmpty() && others.first().bh < number)
            continue;
        // The opening stock has no number to compare, and often gets its prices later.
        const bool reachesAll = wasIn ? number.isEmpty() && old.isZero() : others.isEmpty();
        const Decimal elsewhere = unitCostOf(others);
        replaceCost(spmc, reachesAll ? BehindAllNumbers : number, wasIn ? old : elsewhere, isIn ? fresh : elsewhere);
    }
}

void costSalesOfMerged(const QString &from, const QString &to)
{
    for (const auto &[sold, bought] : {std::pair(from, to), std::pair(to, from)}) {
        if (firstPurchaseOf(sold).isEmpty())
            replaceCost(sold, BehindAllNumbers, 0, unitCostOf(firstPurchaseOf(bought)));
    }
}

Decimal costOfAmendedSale(const DocumentKind &kind, const Record &stored, const Record &line)
{
    const Decimal cost = stored.number("xscb");
    if (!cost.isZero() || paidFor(line) <= paidFor(stored))
        return cost;
    const Layers first = firstPurchaseOf(stored.text("spmc"));
    if (first.isEmpty() || first.first().bh < stored.text(table(kind.lines).numberColumn()))
        return cost;
    const Decimal price = unitCostOf(first);
    return price > paidFor(stored) ? costGiven(price, paidFor(line)) : cost;
}
