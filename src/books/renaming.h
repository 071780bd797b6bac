#pragma once

#include "books/tables.h"

// Describes the change of one name into another.
struct Renaming {
    Role role;
    QString from, to;
    Record attributes = {}; // Renamed goods also take over these text columns of the catalogue.

    // Returns the new values for a row of the table that holds the old name in this column.
    Record changes(const Table &table, const QString &column) const;
};

// Replaces the old name in every column of its role in the current account set, in one transaction. That covers
// documents, ledgers, the catalogue and the option lists. If the new name already exists, the two are merged: its
// entry stays unchanged and the entry of the old name is deleted.
void renameEverywhere(const Renaming &renaming);

// Calls the function once for each later renaming in the account set, in their order, for as long as the receiver
// exists. It hears of this program's renamings after their commit, and of other programs' renamings before the
// next transaction at the latest.
void whenRenamed(QObject *receiver, const std::function<void(const Renaming &)> &follow);

// Tells the receivers now of what other programs have renamed. A window calls this before it takes fresh names from
// the books, because an old name may have been given to something else meanwhile.
void catchUpWithRenamings();

// Returns the question to ask before a name is merged into an existing one.
QString mergeQuestion(const QString &from, const QString &to);
