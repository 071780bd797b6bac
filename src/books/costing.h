#pragma once

#include "runtime/data/database.h"

// What the ledgers say of a goods item or a party of the current account set.

// The sum of a party's rows in "report_cred" (a client owes) or "report_debt" (a supplier is owed).
Decimal partyBalance(const QString &ledger, const QString &khmc);

// In all warehouses, or in one of them; 0 when it never moved.
Decimal stockOnHand(const QString &spmc, const QString &mdmc = {});

// The value of so much of the goods, priced by its newest stock-ins. What they don't cover has none.
Decimal stockValue(const QString &spmc, Decimal quantity);

// The unit cost of the stock on hand; without stock, the catalogue's purchase price.
Decimal f_cbj_info(const QString &spmc);

// The moving average cost after a receipt of so many at this price.
Decimal f_cbj_ydjqpj(const QString &spmc, Decimal jhsl, Decimal spjj);

// The price of the oldest receipt of which something is still on hand; 0 without stock.
Decimal f_cbj_jh(const QString &spmc);

// Price and cost (spsj, xscb) in the latest sale of the goods to the client.
std::optional<Record> lastSale(const QString &spmc, const QString &khmc);

// Where the goods moved last; "仓库" when it never did.
QString lastWarehouse(const QString &spmc);
