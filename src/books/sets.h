#pragma once

#include "books/session.h"

// An account set is an independent set of books within one database. These functions all work on the current one,
// gs_cac_name.

// Creates the tables, the fixed kinds and the administrator if they are missing. Every start calls it.
void prepareBooks();

bool isAdmitted(const QString &empname); // Is true if the operator may enter the current set.
str_rights loadRights(const QString &empname);
// Loads the operator's rights. It also makes every later save fail if another program deletes or initialises the
// set, because the data would be lost or end up in other books of the same name.
void enterAccountSet();
// Returns all rights without the restrictions. The built-in administrator has these, and a set's creator starts
// with them.
str_rights fullRights();
void saveRights(const QString &empname, const str_rights &rights);

// Creates a set in one transaction, with its creator and the administrator as operators and with default entries
// in its lists.
void createAccountSet(const QString &companyName);
// Deletes the set and all its data.
void deleteAccountSet();
// Deletes the set's documents and ledgers and leaves the administrator as its only operator. With alsoLists, it
// also resets goods, parties and the option lists to those of a new set. The emptied set counts as other books:
// a backup keeps the earlier ones, and only this program may go on saving without a new login.
void initialiseAccountSet(bool alsoLists);
