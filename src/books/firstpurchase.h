#pragma once

#include "books/kinds.h"

// Goods that are sold before they have a purchase price cost 0 at first. Such a sale, return or repair waits: its row
// in the stock ledger has 1 in "waits". From the moment when the goods' first purchase has a price, what waits costs
// that, also after the purchase is corrected, deleted or merged into another name. It keeps 0 where the client paid
// less, unless the price of the sale was cut later.
//
// The first purchase is the one with the smallest number, and the opening stock comes before all numbers.

// Says whether a line that costs 0 waits for the price of its goods. If somebody typed that cost, the line has 0 in
// "waits".
bool waitsForPrice(const Record &line);

// Gives all sales of these goods that wait the cost of the first purchase.
void renewWaitingCosts(const QString &spmc);
// Does so after a document was posted or deleted, if it is a purchase or has lines that wait.
void renewWaitingCosts(const DocumentKind &kind, const Records &lines);

// Marks what waits in the books of an earlier version, in all account sets.
void markWaiting();
