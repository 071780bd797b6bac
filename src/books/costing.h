#pragma once

#include "books/kinds.h"

// These functions compute balances, stock and costs from the ledgers of the current account set.

// Returns what a client owes us (ledger "report_cred") or what we owe a supplier (ledger "report_debt").
Decimal partyBalance(const QString &ledger, const QString &khmc);

// Returns the quantity on hand in one warehouse, or in all if none is named. Goods that never moved have 0.
Decimal stockOnHand(const QString &spmc, const QString &mdmc = {});

// Values a quantity at the prices of the goods' receipts, newest first, as layers.h describes. Any quantity beyond
// all receipts is valued at 0.
Decimal stockValue(const QString &spmc, Decimal quantity);

// These conditions say which rows of the stock ledger give goods a cost. An index holds them alone.
inline const QString CostGivers = "jhsl>0 and types in ('进货','成品入库','库存调价','" + OpeningStockKind + "')";

// Returns what one piece cost in the purchase with the smallest number, with its discount and spread over its free
// pieces. Returns 0 if the goods were never bought, or only for a rebate.
Decimal firstPurchasePrice(const QString &spmc);

// Returns what one more piece costs. That is what one cost in the latest receipt that wasn't all free, bought, made or
// re-priced, as long as the catalogue has the price of the latest purchase. Otherwise it is the catalogue's price.
Decimal costOfOneMore(const QString &spmc);

// Returns the unit cost of the stock on hand, or what one more piece costs if that is worth nothing.
Decimal f_cbj_info(const QString &spmc);
Decimal unitCost(const QString &spmc, Decimal stock); // Does the same for a stock that is known.

// Returns the moving average cost after receiving the quantity jhsl at the price spjj.
Decimal f_cbj_ydjqpj(const QString &spmc, Decimal jhsl, Decimal spjj);

// Returns the price of the oldest receipt that is still partly on hand, or 0 if there is no stock. If the
// stock is as large as all receipts together, or larger, it returns the catalogue's purchase price.
Decimal f_cbj_jh(const QString &spmc);
