#pragma once

#include "books/period.h"

// Selects rows of a debt ledger in the current account set.
struct DebtRows {
    QString ledger; // It is "report_cred" for the receivables or "report_debt" for the payables.
    Period period = {};
    QString employee = {}; // An empty name stands for all employees.
};

struct PartyBalance {
    QString party;
    Decimal own;   // The selected rows add up to this amount.
    Decimal other; // The same party's rows in the other ledger add up to this, for the same period and employee.
};

// Returns the balance of every party that has one of these rows, even if it is zero.
QList<PartyBalance> partyBalances(const DebtRows &asked);

// Is true if nothing older is left out, so that the amounts are what is owed at the end of the period's last day. If
// the debts are set off, this concerns both ledgers.
bool areBalances(const DebtRows &asked, bool isOffset);

// A statement of account shows a party how its balance came about.
struct Statement {
    Decimal opening, closing;
    // The lines are in the order of their dates. Each has rq, bh, types and empname. A line of a goods document also
    // has spmc, ggxh, ggdw, the quantity (xssl), the price (spsj), zk and the discounted amount (xsje). The last line
    // of a document has its total (compute_2), what was paid (ready_money) and the running balance (money_sum).
    Records lines;
};

// The statement also lists the goods documents that were paid in full, although they left no debt row.
Statement statementOf(const QString &party, const DebtRows &asked);

// Returns a subquery with the lines of all documents that change the payables. It has the columns of a purchase's
// lines, with the discounted amount as jhje. A price adjustment gives the change of its price and of its amount.
QString payableLines();
