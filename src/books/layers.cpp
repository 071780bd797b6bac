#include "books/layers.h"

#include <QVarLengthArray>
#include <algorithm>
#include <span>
#include <tuple>

namespace {

// Goods are looked for at the price before the discount, and free ones at 0.
qint64 priceSought(const Layer &layer)
{
    return layer.zk.isZero() ? 0 : layer.spjj.units();
}

// Lets the layers that cancel take their quantity from older ones. They look for the same price and discount first, and
// then for the same price. Returns true if it came to that, since still older layers may have had the discount.
bool cancel(Layers &layers)
{
    bool isGuess = false;
    for (const bool sameDiscount : {true, false}) {
        QVarLengthArray<Layer *, 16> cancelling;
        for (Layer &layer : layers) {
            if (layer.jhsl < 0)
                cancelling << &layer;
            for (qsizetype i = cancelling.size(); i-- > 0 && layer.jhsl > 0;) {
                Layer &newer = *cancelling[i];
                if (priceSought(newer) != priceSought(layer) || (sameDiscount && newer.zk != layer.zk))
                    continue;
                const Decimal taken = std::min(layer.jhsl, -newer.jhsl);
                layer.jhsl -= taken;
                newer.jhsl += taken;
                isGuess |= !sameDiscount;
                if (newer.jhsl.isZero())
                    cancelling.remove(i);
            }
        }
        if (cancelling.isEmpty())
            break;
    }
    return isGuess;
}

// Most goods have no discount, and the reports value many layers.
Decimal discounted(Decimal amount, const Layer &layer)
{
    return layer.zk == 1 ? amount : amount * layer.zk;
}

// This is what is left of a layer, or of several that count as one.
struct Lot {
    Decimal quantity = 0, value = 0, unitCost = {};

    Decimal valueOf(Decimal part) const
    {
        if (part == quantity)
            return value;
        // What the rounding of the unit cost has left over is shared out, too.
        return part * unitCost + (value - quantity * unitCost) * part / quantity;
    }
};
using Lots = QVarLengthArray<Lot, 4>;

// Returns what a document's layers are worth.
Lots lotsOf(std::span<const Layer> document)
{
    Lots lots;
    Lot all;
    bool isSomeFree = false;
    for (const Layer &layer : document) {
        lots << Lot{layer.jhsl, discounted(layer.jhsl * layer.spjj, layer), discounted(layer.spjj, layer)};
        all.quantity += layer.jhsl;
        all.value += lots.last().value;
        isSomeFree |= lots.last().unitCost.isZero();
    }
    if (!isSomeFree)
        return lots;
    all.unitCost = all.value / all.quantity;
    return {all};
}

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
    const QVariant zk = row.value(5);
    return {.day = row.value(0).toString().left(10),
            .bh = row.value(1).toString(),
            .idbh = row.value(2).toLongLong(),
            .jhsl = Decimal::fromUnits(row.value(3).toLongLong()),
            .spjj = Decimal::fromUnits(row.value(4).toLongLong()),
            .zk = zk.isNull() ? Decimal(1) : Decimal::fromUnits(zk.toLongLong())};
}

Valuation walkLayers(Layers layers, Decimal quantity)
{
    std::sort(layers.begin(), layers.end(), isNewer);
    Valuation result;
    result.isGuess = cancel(layers);
    layers.removeIf([](const Layer &layer) { return !(layer.jhsl > 0); });
    Decimal left = quantity > 0 ? quantity : Decimal(0);
    for (auto next = layers.cbegin(); next != layers.cend() && !result.hasSpare;) {
        const auto end = std::find_if(
            next, layers.cend(), [next](const Layer &layer) { return layer.bh != next->bh || layer.day != next->day; });
        for (const Lot &lot : lotsOf({next, end})) {
            if (left > 0 || result.lastPrice.isNull())
                result.lastPrice = lot.unitCost;
            result.hasSpare = left < lot.quantity;
            const Decimal part = std::min(left, lot.quantity);
            result.value += lot.valueOf(part);
            left -= part;
        }
        next = end;
    }
    return result;
}
