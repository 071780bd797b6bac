#include "books/layers.h"

#include <algorithm>
#include <tuple>

namespace {

// Remembers, for each old price, the quantity that re-pricings have taken away from it.
class Repriced
{
public:
    void add(Decimal quantity, Decimal spjj)
    {
        m_quantities[spjj.units()] = m_quantities.value(spjj.units(), 0) + quantity;
    }

    // Returns how much of an older layer still has its price.
    Decimal rest(const Layer &layer)
    {
        const auto repriced = m_quantities.find(layer.spjj.units());
        if (repriced == m_quantities.end())
            return layer.jhsl;
        const Decimal taken = std::min(*repriced, layer.jhsl);
        *repriced -= taken;
        return layer.jhsl - taken;
    }

private:
    QHash<qint64, Decimal> m_quantities;
};

// The quantity puts a re-pricing's incoming row before its outgoing one, which must cancel only older layers.
bool isNewer(const Layer &a, const Layer &b)
{
    if (const int order = a.day.compare(b.day))
        return order > 0;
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
    Repriced repriced;
    Decimal left = quantity > 0 ? quantity : Decimal(0);
    for (const Layer &layer : std::as_const(layers)) {
        if (layer.jhsl < 0) {
            repriced.add(-layer.jhsl, layer.spjj);
            continue;
        }
        const Decimal rest = repriced.rest(layer);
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
