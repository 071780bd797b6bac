#pragma once

#include "books/columns.h"

// The register of tables: everything that is stored. Creating the tables, deleting or clearing an
// account set, renaming a name everywhere and looking whether a number is taken follow from it.
struct Table {
    QString name;
    QStringList columns;    // besides the hidden key "id" and the account set "cac_name"
    QStringList indexes;    // each a list of columns; "!" in front makes it unique within the set
    bool perSet = true;     // false: common to all account sets
    QStringList otherNames; // columns whose text names something else than their dictionary entry says

    QString numberColumn() const; // "bh" or "djbh"; empty when it holds no documents
    QStringList columnsOf(Role role) const;
};

const QList<Table> &tables();
const Table &table(const QString &name);

// Inserts a row into a table of the current account set: those of the values that are its columns.
void store(const QString &tableName, const Record &values);

// Creates what is missing; quick when nothing is. Books of an earlier version get their new columns.
void createTables();
