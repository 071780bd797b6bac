#pragma once

#include "books/kinds.h"

// Goods that are sold before they have a purchase price cost 0 at first. Such a sale, return or repair waits. Its row
// in the stock ledger has in "waits" the highest price that the client was to pay for one, which is the most that it
// may cost. From the moment when the goods' first purchase has a price up to that, it costs that price, also after the
// purchase is corrected, deleted or merged into another name.
//
// The first purchase is the one with the smallest number, and the opening stock comes before all numbers.

// This in "waits" says that somebody has typed the cost.
inline const Decimal TypedCost = -1;

// Returns what the ledger has in "waits" for a line, or null if the line doesn't wait. A line that was stored before
// brings its own, and a return that of the sale.
Decimal waitingLimit(const GoodsRules &rules, const Record &line);

// Gives all sales of these goods that wait the cost of the first purchase.
void renewWaitingCosts(const QString &spmc);
// Does so after a document was posted or deleted, if it is a purchase or has lines that wait.
void renewWaitingCosts(const DocumentKind &kind, const Records &lines);

// Marks what an earlier version has left unmarked, in all account sets.
void markWaiting();
