#pragma once

#include "books/kinds.h"

// These functions say what the program proposes for a line of goods: its warehouse, its price and its cost.

// The customers at the counter share this client, so what one of them paid says nothing about the next.
inline const QString RetailClient = QStringLiteral("零售客户");

// Returns "仓库" if it is listed, or else the oldest warehouse in the list.
QString defaultWarehouse();

// Returns the warehouse of goods that have only ever been in one, or else the default one. A document that is no
// sale takes it.
QString usualWarehouse(const QString &spmc);

// Returns the proposals for a line that gets these goods from the catalogue, under the line's own column names.
//   Purchases and the like   The price is the catalogue's purchase price.
//   Sales and quotations     The client's last price counts, and else the catalogue's retail price. The goods leave
//                            the client's usual warehouse if that has them, or else another one that does.
//   Returns from clients     What the client paid, the cost and the warehouse are those of his last purchase.
//   Repairs                  The price is that of the latest sale to anybody.
// Free pieces set no price.
Record proposalFor(const GoodsRules &rules, const Record &goods, const QString &party);
