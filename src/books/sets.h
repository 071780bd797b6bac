#pragma once

#include "books/session.h"

// Account sets: independent books in one database. All of these work on gs_cac_name.

// The tables, the fixed kinds and the administrator; called at every start.
void prepareBooks();

bool isAdmitted(const QString &empname); // to the current set
str_rights loadRights(const QString &empname);
// Loads the operator's rights. And should another program delete the set, nothing is stored from then
// on: it would be lost, or go into a new set of the same name.
void enterAccountSet();
// What the built-in administrator holds, and a set's creator at first: everything but the restrictions.
str_rights fullRights();
void saveRights(const QString &empname, const str_rights &rights);

// A new set with its creator, the administrator and the first names of its lists; one transaction.
void createAccountSet(const QString &companyName);
// Everything the set holds, and the set itself.
void deleteAccountSet();
// Begins the books of the set anew: without documents and ledgers, the administrator its only
// operator. Goods, parties and the option lists stay, or are as in a new set.
void initialiseAccountSet(bool alsoLists);
