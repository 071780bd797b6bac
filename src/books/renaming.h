#pragma once

#include "books/tables.h"

// A name that becomes another.
struct Renaming {
    Role role;
    QString from, to;
    Record attributes = {}; // of goods: the catalogue columns that its copies take over as well

    // What a row of the table becomes that has the old name in this column.
    Record changes(const Table &table, const QString &column) const;
};

// As one transaction, every stored row of the current account set that bears the old name in a column
// of the role bears the new one: documents, ledgers, catalogue and option lists. When the new name
// exists already the two are merged: its own entry stays as it is and the entry of the old name goes.
void renameEverywhere(const Renaming &renaming);

// As long as the receiver lives, it is told of each renaming of this program once that is stored.
void whenRenamed(QObject *receiver, const std::function<void(const Renaming &)> &follow);

// Asked before a name is changed into one that exists.
QString mergeQuestion(const QString &from, const QString &to);
