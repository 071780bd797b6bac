#pragma once

#include "runtime/data/database.h"

// Stock is taken to consist of the newest receipts, which are called its layers. This is the one walk over them.
// It works in memory, so that the cost of a sale and the stock reports get their values from the same code.

// A layer is a row of the stock ledger that brought the quantity jhsl in at the price spjj. One unit costs that price
// times the discount zk.
//
// A layer with a negative quantity stands for goods that went back to the supplier or lost their old price. It
// cancels that quantity of the older layers with its price and discount. If they are too few, it goes on with those
// that have only its price before the discount.
struct Layer {
    QString day = {}; // It has the form "2026-01-31".
    QString bh = {};  // The opening stock has an empty number, so it is the oldest document of its day.
    qint64 idbh = 0;
    Decimal jhsl, spjj;
    Decimal zk = 1;
};
using Layers = QList<Layer>;

// These conditions say which rows of the stock ledger are layers: all that come in, and the outgoing ones of a
// purchase, a purchase return and a re-pricing. A transfer brings an item into its warehouse, but over all warehouses
// it only moves goods that came in before.
inline const QString LayersOfAnItem = QStringLiteral("(jhsl>0 or types in ('进货','库存退货','库存调价'))");
inline const QString LayersOfAllWarehouses = LayersOfAnItem + QStringLiteral(" and types<>'库存调拨'");

// A query for layers begins its select list with these columns, and layerIn reads them from a row of its result.
inline const QString LayerColumns = QStringLiteral("rq, bh, idbh, jhsl, spjj, zk");
Layer layerIn(const QSqlQuery &row);

struct Valuation {
    Decimal value = 0;      // Any quantity beyond all layers adds nothing to it.
    Decimal lastPrice = {}; // This is the unit cost of the oldest layer reached, or null if there are no layers.
    bool hasSpare = false;  // The layers hold more than the quantity.
    bool isGuess = false;   // Goods with another discount were cancelled, so older layers may change the value.
};

// Values a quantity at the cost of the layers, which may come in any order. The walk goes from the newest to
// the oldest by day, then document number, then line. The time of day doesn't count, because an amendment
// changes it. The layers that cancel are the newest of their day, because a number is drawn when its window opens,
// which may be before the goods came. A quantity of 0 or less is worth 0 and reaches only the newest layer.
//
// Free goods lower the price of the paid ones beside them. If something free is left of a document's layers, all that
// is left of them is one layer at the average cost.
Valuation walkLayers(Layers layers, Decimal quantity);
