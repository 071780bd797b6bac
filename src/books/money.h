#pragma once

#include "runtime/data/decimal.h"

#include <QDate>
#include <QStringList>

// Returns the document kinds that bring money in, or those that pay it out, in the order that lists offer them.
const QStringList &moneyKinds(bool income);

// These return SQL that reads an amount of the money journal as received or paid, depending on its "types". The
// journal stores the refunds of returns negated. The view money_log offers both for each row, as money_income and
// money_outlay.
QString moneyReceived(const QString &amount);
QString moneyPaid(const QString &amount);

// Returns a subquery with the money accounts (itemmc) of the account set :set, for the period from :from up to but
// excluding :to. Its figures are the opening balance (money_account), money_income, money_outlay and the closing
// balance (money_sum). A name has one row if it is in the list of accounts or has a figure other than 0. Sorting by
// "id" gives the order of the list, and the other names after it.
QString accountBalances();

// These are the funds with which the books open. They count from their day on.
struct OpeningFunds {
    QDate day;
    Decimal amount;

    Decimal before(QDate other) const { return day.isValid() && day < other ? amount : 0; }
};
OpeningFunds openingFunds();
