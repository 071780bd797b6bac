#pragma once

#include "runtime/data/database.h"

// Cash vouchers: rows of "income_outlay", each with its row in the money journal and with what it
// changes of its party's debts.

struct DebtChange {
    QString ledger = {}; // "report_cred" or "report_debt"; empty when no debt changes
    Decimal amount = {};
    QString notice = {}, title = {}; // what the operator is told about it once it is stored
};
DebtChange debtChange(const Record &voucher);

// Stores the voucher with all that follows from it, as one transaction. What an amended one wrote
// before goes; a new one needs a number that nothing bears yet.
void saveVoucher(const Record &voucher, bool isNew);
