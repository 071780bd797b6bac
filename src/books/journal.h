#pragma once

#include <QStringList>

// These functions return SQL for the lists that show the documents of the money journal, one to a row.

QString typesIn(const QStringList &kinds); // Returns the condition that a row's "types" is one of these kinds.

// The vouchers of these kinds bill an amount, of which only a part may be paid. The others just move money.
inline const QStringList BilledIncome = {"营业收入", "其他收入"};
inline const QStringList BilledExpenses = {"营业费用", "其他费用"};

// Returns a subquery with the rows of the journal, of all account sets and all time. Its columns are
// id, cac_name, rq, bh, types, khmc, empname, ywy, bank and bz, the document's amount (money_sum), and what was
// received (money_income) and paid (money_outlay). The amount of a return is negative. That of a purchase or its
// return is null if the operator may not see costs.
QString journalDocuments();

// Returns the same with the change that each document made to the receivables (cred_money) and to the payables
// (debt_money). It also has the debts that never touched the journal, which are the price adjustments and the
// opening debts. Their amount is 0.
QString documentsWithDebts();
