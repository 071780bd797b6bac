#pragma once

#include "runtime/data/database.h"

// Stock is taken to consist of the newest receipts, which are called its layers. This is the one walk over them.
// It works in memory, so that the cost of a sale and the stock reports get their values from the same code.

// A layer is a row of the stock ledger that brought the quantity jhsl in at the unit cost spjj.
//
// The outgoing row of a re-pricing is passed as a layer too, with its negative quantity and the old price. It
// cancels that quantity of the older layers at that price. No other outgoing row may be passed.
struct Layer {
    QString day; // It has the form "2026-01-31".
    QString bh;  // The opening stock has an empty number, so it is the oldest document of its day.
    qint64 idbh = 0;
    Decimal jhsl, spjj;
};
using Layers = QList<Layer>;

// A query for layers begins its select list with these columns, and layerIn reads them from a row of its result.
inline const QString LayerColumns = QStringLiteral("rq, bh, idbh, jhsl, spjj");
Layer layerIn(const QSqlQuery &row);

struct Valuation {
    Decimal value = 0;      // Any quantity beyond all layers adds nothing to it.
    Decimal lastPrice = {}; // This is the price of the oldest layer reached, or null if there are no layers.
    bool hasSpare = false;  // The layers hold more than the quantity, so older ones would change nothing.
};

// Values a quantity at the prices of the layers, which may come in any order. The walk goes from the newest to
// the oldest by day, then document number, then line. The time of day doesn't count, because an amendment
// changes it. A quantity of 0 or less is worth 0 and reaches only the newest layer.
Valuation walkLayers(Layers layers, Decimal quantity);
