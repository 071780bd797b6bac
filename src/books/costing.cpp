#include "books/costing.h"

#include "books/layers.h"
#include "books/names.h"
#include "books/session.h"

#include <algorithm>

namespace {

// Appends the goods' newest layers up to the end of a day, and returns how many it read.
// The order is that of the index on goods and date. With any other, SQLite goes through the movements of all goods.
int readReceipts(const QString &spmc, const QString &lastDay, int limit, Layers &layers)
{
    static const QString sql = "select " + LayerColumns + " from stock_log where cac_name=? and spmc=? and rq<=? and " +
                               LayersOfAllWarehouses + " order by rq desc limit ?";
    const qsizetype before = layers.size();
    database().read(sql, {gs_cac_name, spmc, lastDay + " 23:59:59", limit},
                    [&](const QStringList &, const QSqlQuery &row) { layers << layerIn(row); });
    return int(layers.size() - before);
}

// Reads ever older receipts until they cover the quantity. Most walks end within the first batch.
Valuation walkReceipts(const QString &spmc, Decimal quantity)
{
    Layers layers;
    QString lastDay = QStringLiteral("9999-12-31");
    for (int limit = 32; readReceipts(spmc, lastDay, limit, layers) == limit; limit *= 2) {
        // The limit may have cut the oldest day short, so that day is left to the next batch.
        lastDay = layers.last().day;
        layers.removeIf([&](const Layer &layer) { return layer.day == lastDay; });
        if (const Valuation valuation = walkLayers(layers, quantity); valuation.hasSpare && !valuation.isGuess)
            return valuation;
    }
    return walkLayers(layers, quantity);
}

Decimal cataloguePrice(const QString &spmc)
{
    const auto goods = goodsNamed(spmc);
    return goods ? goods->number("spjj").orZero() : 0;
}

// Reads the rows of one document that gives the goods a cost. The order by number, which follows a condition, says
// which.
Records rowsGivingCost(const QString &spmc, const QString &order)
{
    static const QString ofGoods = " from stock_log where cac_name=? and spmc=? and " + CostGivers;
    return database().rows("select spjj, jhsl, jhje" + ofGoods + " and bh=(select bh" + ofGoods + order + " limit 1)",
                           {gs_cac_name, spmc, gs_cac_name, spmc});
}

// A rebate may be greater than the price of the goods beside it. They cost nothing then.
Decimal averageCost(const Records &receipt)
{
    Decimal quantity = 0, value = 0;
    for (const Record &line : receipt) {
        quantity += line.number("jhsl");
        value += line.number("jhje");
    }
    return value > 0 ? value / quantity : Decimal(0);
}

} // namespace

Decimal partyBalance(const QString &ledger, const QString &khmc)
{
    return database().number("select " + total("ready_money") + " from " + ledger + " where cac_name=? and khmc=?",
                             {gs_cac_name, khmc});
}

Decimal stockOnHand(const QString &spmc, const QString &mdmc)
{
    QString sql = "select " + total("jhsl") + " from stock_log where cac_name=? and spmc=?";
    QVariantList values = {gs_cac_name, spmc};
    if (!mdmc.isEmpty()) {
        sql += " and mdmc=?";
        values << mdmc;
    }
    return database().number(sql, values);
}

Decimal stockValue(const QString &spmc, Decimal quantity)
{
    return quantity > 0 ? walkReceipts(spmc, quantity).value : Decimal(0);
}

Decimal firstPurchasePrice(const QString &spmc)
{
    return averageCost(rowsGivingCost(spmc, QStringLiteral(" and types<>'库存调价' order by bh")));
}

Decimal costOfOneMore(const QString &spmc)
{
    const Decimal price = cataloguePrice(spmc);
    const QString latest = QStringLiteral(" and spjj>0 and coalesce(zk,1)<>0 order by bh desc");
    const Records receipt = rowsGivingCost(spmc, latest);
    const bool hasItsPrice = std::ranges::any_of(receipt + rowsGivingCost(spmc, " and types<>'成品入库'" + latest),
                                                 [&](const Record &line) { return line.number("spjj") == price; });
    return hasItsPrice ? averageCost(receipt) : std::max(price, Decimal(0));
}

Decimal f_cbj_info(const QString &spmc)
{
    return unitCost(spmc, stockOnHand(spmc));
}

Decimal unitCost(const QString &spmc, Decimal stock)
{
    const Decimal value = stockValue(spmc, stock);
    return value > 0 ? value / stock : costOfOneMore(spmc);
}

Decimal f_cbj_ydjqpj(const QString &spmc, Decimal jhsl, Decimal spjj)
{
    const Decimal onHand = stockOnHand(spmc);
    const Decimal stock = onHand > 0 ? onHand : Decimal(0);
    const Decimal divisor = stock + jhsl;
    return divisor.isNull() || divisor.isZero() ? Decimal(0) : (stockValue(spmc, stock) + jhsl * spjj) / divisor;
}

Decimal f_cbj_jh(const QString &spmc)
{
    const Decimal stock = stockOnHand(spmc);
    if (!(stock > 0))
        return 0;
    const Valuation valuation = walkReceipts(spmc, stock);
    return valuation.hasSpare ? valuation.lastPrice : cataloguePrice(spmc);
}
