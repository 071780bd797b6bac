#pragma once

#include "books/posting.h"

// A cash voucher is a row of "income_outlay". Each one also writes a row to the money journal and may change its
// party's debt.

struct DebtChange {
    QString ledger = {}; // It is "report_cred" or "report_debt", or empty if no debt changes.
    Decimal amount = {};
    QString notice = {}, title = {}; // The operator sees this message after the save.
};
DebtChange debtChange(const Record &voucher);

// Returns what the client owes, or what we owe the supplier, if this payment leaves it as it is. It is 0 for 零售客户,
// who stands for many strangers.
Decimal debtLeftAlone(const Record &voucher);

// Is true for a kind that changes the debt by the paid amount, such as 收回欠款 (collect a debt). A voucher of
// another kind is a bill, and what isn't paid of it becomes a debt.
bool isPaymentOnly(const QString &types);

// These return the names that a save gives to the lists of parties and accounts.
GivenNames namesInVoucher(const Record &voucher);
GivenNames namesInTransfer(const Record &transfer);

// Stores and posts the voucher in one transaction. An amended voucher replaces everything that it wrote before,
// and a new one needs an unused number.
void saveVoucher(const Record &voucher, Saving saving);

// Writes the voucher's row and its row in the money journal, within the caller's transaction. A repair's settlement
// is a voucher that consists of nothing else.
void storeVoucherRows(const Record &voucher, Record journal);

// Does what saveVoucher does for a transfer between two accounts, which is one row of "account_inout".
void saveAccountTransfer(const Record &transfer, Saving saving);
