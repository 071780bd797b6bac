#pragma once

#include "books/period.h"

// Holds what a day, a month or a party came to in a period. Returns are netted in all amounts except the last two.
struct MoneyFigures {
    QString key; // It is a day ("2026-03-02"), a month ("202603") or a party's name.

    // Each pair holds what the documents of a sort amount to, and how much of that was paid at once.
    Decimal sales = 0, salesMoney = 0;
    Decimal purchases = 0, purchasesMoney = 0;
    Decimal receipts = 0, receiptsMoney = 0;
    Decimal payments = 0, paymentsMoney = 0;

    Decimal otherIncome = 0, expenses = 0; // These parts of the receipt and payment vouchers are earned or spent.
    Decimal receivables = 0, payables = 0; // The debts grew by so much.
    Decimal grossProfit = 0;               // This is the profit of the sales alone.
    Decimal repairParts = 0;               // The parts of the repairs that were picked up cost this. No party has it.
    Decimal received = 0, paid = 0;        // This money moved. A refund that we gave counts as paid.
};

enum class FiguresBy { Day, Month, Party };

// Returns the figures of the current account set for every key that has a row in the money journal or in a debt
// ledger. Days and months come in the order of time.
QList<MoneyFigures> moneyFigures(FiguresBy by, const Period &period);
