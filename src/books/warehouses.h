#pragma once

#include "books/kinds.h"

// These functions say which warehouse the program proposes for a line of goods.

// Returns "仓库" if it is listed, or else the oldest warehouse in the list.
QString defaultWarehouse();

// What a proposal depends on besides the goods.
struct LineContext {
    QString party = {};
    Decimal quantity = 1;
    QString warehouseAbove = {}; // This is the warehouse of the line above. In a purchase it is that of the first line.
    QString target = {};         // A transfer brings the goods here, and therefore takes them from elsewhere.
};

// Returns the warehouse from which a line's goods are taken, or into which they go.
//   In a sale it is the client's usual one if that has any, or else another one that does. If that has less than the
//   line's quantity, the one that has most is taken, if it has enough. What the client gives back goes into the
//   warehouse above.
//   In a document of stock it is the first of these in which the goods have ever been: the warehouse above, that of
//   their latest document of the kind (in a transfer, the one that has most), and the default one. Otherwise it is the
//   one that has most. Goods that never moved go into the default one.
QString warehouseFor(const DocumentKind &kind, const QString &spmc, const LineContext &line);

// Returns the only warehouse in which the goods have ever been, or else the default one.
QString onlyWarehouse(const QString &spmc);

// Says where a sale takes its goods, and how many there are in all warehouses.
struct Source {
    QString mdmc;
    Decimal kcsl;
};
Source sourceFor(const QString &spmc, const LineContext &line);
