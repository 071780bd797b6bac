#pragma once

#include "books/tables.h"

// Describes the change of one name into another.
struct Renaming {
    Role role;
    QString from, to;
    Record attributes = {}; // Renamed goods also take over these catalogue columns.

    // Returns the new values for a row of the table that holds the old name in this column.
    Record changes(const Table &table, const QString &column) const;
};

// Replaces the old name in every column of its role in the current account set, in one transaction. That covers
// documents, ledgers, the catalogue and the option lists. If the new name already exists, the two are merged: its
// entry stays unchanged and the entry of the old name is deleted.
void renameEverywhere(const Renaming &renaming);

// Calls the function after each renaming that this program commits, for as long as the receiver exists.
void whenRenamed(QObject *receiver, const std::function<void(const Renaming &)> &follow);

// Returns the question to ask before a name is merged into an existing one.
QString mergeQuestion(const QString &from, const QString &to);
