#pragma once

#include "books/warehouses.h"

// These functions say what price and what cost the program proposes for a line of goods. warehouses.h says from where
// they come.

// Returns the proposals for a line that gets these goods from the catalogue, under the line's own column names. By the
// kind's GoodsRules::Price these are:
//   Catalogue     The catalogue's purchase price.
//   Material      What one more piece costs.
//   Supplier      The price that the supplier was paid last, or to which he cut it since, and his discount. If he
//                 never sold these goods, the catalogue's purchase price, with the discount if it is the opening
//                 stock's.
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
