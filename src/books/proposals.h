#pragma once

#include "books/kinds.h"

// These functions say what the program proposes for a line of goods: its warehouse, its price and its cost.

// The customers at the counter share this client, so what one of them paid says nothing about the next.
inline const QString RetailClient = QStringLiteral("零售客户");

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

// Returns the proposals for a line that gets these goods from the catalogue, under the line's own column names. By the
// kind's GoodsRules::Price these are:
//   Catalogue     The catalogue's purchase price.
//   Material      What one more piece costs.
//   Supplier      The price that the supplier was paid last, or to which he cut it since, and his discount. If he
//                 never sold these goods, the catalogue's purchase price and the discount of the opening stock.
//   Production    What the materials in the goods' bill cost today. Without a bill the price of the latest receipt, and
//                 the first time what one more piece costs.
//   Client        The client's last price. If he never had the goods, the retail price, and without one what somebody
//                 paid last. A sale also gets its cost and its warehouse.
//   ClientReturn  What the client paid, the cost and the warehouse are those of his last purchase.
//   Repair        The price that a new client would pay, and the cost.
// Free pieces set no price, and a sale below cost sets none for others.
Record proposalFor(const GoodsRules &rules, const Record &goods, const LineContext &line);

// Returns at what cost ("xscb") the goods left that a client gives back, and whether that sale waits for the price of
// the first purchase ("waits"). Returns nothing if he never had them.
std::optional<Record> costOfReturn(const QString &spmc, const QString &party);
