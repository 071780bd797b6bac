#include "books/layers.h"

#include <algorithm>
#include <tuple>

namespace {

// Remembers, for each price, the quantity that is still to be cancelled.
class Cancelled
{
public:
    void add(Decimal quantity, Decimal spjj)
    {
        m_quantities[spjj.units()] = m_quantities.value(spjj.units(), 0) + quantity;
    }

    // Returns how much of an older layer is left.
    Decimal rest(const Layer &layer)
    {
        const auto cancelled = m_quantities.find(layer.spjj.units());
        if (cancelled == m_quantities.end())
            return layer.jhsl;
        const Decimal taken = std::min(*cancelled, layer.jhsl);
        *cancelled -= taken;
        return layer.jhsl - taken;
    }

private:
    QHash<qint64, Decimal> m_quantities;
};

// Quantity and price only make the order certain where two rows share a line.
bool isNewer(const Layer &a, const Layer &b)
{
    if (const int order = a.day.compare(b.day))
        return order > 0;
    if (const bool cancels = a.jhsl < 0; cancels != (b.jhsl < 0))
        return cancels;
    if (const int order = a.bh.compare(b.bh))
        return order > 0;
    return std::tuple(a.idbh, a.jhsl.units(), a.spjj.units()) > std::tuple(b.idbh, b.jhsl.units(), b.spjj.units());
}

} // namespace

Layer layerIn(const QSqlQuery &row)
{
    return {.day = row.value(0).toString().left(10),
            .bh = row.value(1).toString(),
            .idbh = row.value(2).toLongLong(),
            .jhsl = Decimal::fromUnits(row.value(3).toLongLong()),
            .spjj = Decimal::fromUnits(row.value(4).toLongLong())};
}

Valuation walkLayers(Layers layers, Decimal quantity)
{
    std::sort(layers.begin(), layers.end(), isNewer);
    Valuation result;
    Cancelled cancelled;
    Decimal left = quantity > 0 ? quantity : Decimal(0);
    for (const Layer &layer : std::as_const(layers)) {
        if (layer.jhsl < 0) {
            cancelled.add(-layer.jhsl, layer.spjj);
            continue;
        }
        const Decimal rest = cancelled.rest(layer);
        if (rest.isZero())
            continue;
        if (left > 0 || result.lastPrice.isNull())
            result.lastPrice = layer.spjj;
        result.value += std::min(rest, left) * layer.spjj;
        left -= rest;
        result.hasSpare = left < 0;
        if (result.hasSpare)
            break;
    }
    return result;
}
