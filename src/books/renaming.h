#pragma once

#include "books/columns.h"

// Within the transaction under way, every stored row of the current account set that bears the old
// name in a column of this role bears the new one: documents, ledgers, catalogue and option lists.
// When the new name exists already the two are merged: its own entry stays as it is and the entry of
// the old name goes. Answers how many rows were touched.
int renameEverywhere(Role role, const QString &from, const QString &to);

// Asked before a name is changed into one that exists.
QString mergeQuestion(const QString &from, const QString &to);
