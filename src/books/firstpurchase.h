#pragma once

#include "books/kinds.h"

// Goods that are sold before they are ever bought cost 0 until they first come in. Then their sales, returns and
// repairs with the cost 0 take the price that is paid, with its discount. If that first purchase is corrected or
// deleted, those with smaller numbers follow it. They keep 0 where the price is above what the client paid. If the
// opening stock gets its price later, all that still cost 0 take it.
//
// Call this in the transaction that saves or deletes a document, while the stock ledger has none of its movements.
// A new document replaces no lines, and a deletion has no new ones.
void costEarlierSales(const DocumentKind &kind, const QString &number, const Records &lines, const Records &replaced);

// Goods may also first come in under another name. Call this before the two names become one.
void costSalesOfMerged(const QString &from, const QString &to);

// Returns the cost of a stored line of a sale that is amended. If it kept 0 because the client paid less than that
// first price, it takes the price once he pays enough.
Decimal costOfAmendedSale(const DocumentKind &kind, const Record &stored, const Record &line);
