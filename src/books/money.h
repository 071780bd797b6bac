#pragma once

#include <QStringList>

// The kinds of documents by which money comes in, or goes out, in the order in which lists offer them.
const QStringList &moneyKinds(bool income);

// SQL for what an amount of the money journal means, given its "types": the journal keeps the refunds of
// returns negated. The view money_log has both for each row, as money_income and money_outlay.
QString moneyReceived(const QString &amount);
QString moneyPaid(const QString &amount);

// A select in brackets with a row for each account of :set and the period from :from to before :to: its
// balance at the start (money_account) and at the end (money_sum), money_income and money_outlay.
QString accountBalances();
