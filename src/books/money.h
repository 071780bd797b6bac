#pragma once

#include <QStringList>

// The kinds of documents by which money comes in, or goes out, in the order in which lists offer
// them. What was received and paid stands in the views money_log (by document) and account_log (by
// account, with transfers and opening funds).
const QStringList &moneyKinds(bool income);
