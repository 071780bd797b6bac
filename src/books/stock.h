#pragma once

#include "books/period.h"

// These functions give the figures of the stock reports, for the current account set and in no particular order.
// Only goods that have moved get a row. An item is one variant of a goods in one warehouse.

// These columns tell one item from another.
inline const QString ItemKeys = QStringLiteral("spmc,splb,spbh,ggxh,spys,mdmc");

// Returns a row for each goods name: spmc, the catalogue's category (splb), the quantity (sl), its value (je), the
// status (flag1) and the shortage mark (flag2). The status tells how long the stock has lain by the given day.
Records stockByName(QDate today);

// Says which items are wanted. An empty text narrows nothing, but an empty warehouse is the one without a name.
struct WantedItems {
    std::optional<QString> warehouse = {};
    QString category = {};
    QString partOfName = {}, partOfNumber = {};
};

// Returns a row for each item: its keys, sl, je, flag1 and the catalogue's purchase price (spjj). The quantity and
// the value also go by the names kcsl and kcje.
//
// Goods that a transfer brings into a warehouse are valued there at the transfer's price, so the values of the
// items need not add up to the value by name.
Records stockByItem(const WantedItems &wanted, QDate today);

// Values a quantity of the item whose keys the record holds, as stockByItem does.
Decimal itemValue(const Record &item, Decimal quantity);

// Returns a row for each spmc, splb, spbh and ggxh with the opening quantity (qcsl), what came in (insl) and went
// out (outsl), the closing quantity (qmsl) and its value (qmje). An empty warehouse or category narrows nothing.
// The prices are those of all warehouses, and a negative quantity is valued at the newest of them.
Records stockMovements(const Period &period, const QString &warehouse, const QString &category);

// Returns a row for each spmc and spbh that was bought, sold or returned in the period. It has the category (splb),
// the purchases (jhsl, jhje) and sales (xssl, xsje) after discounts and returns, and the closing quantity (qmsl).
Records goodsTraded(const Period &period);
