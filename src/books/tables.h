#pragma once

#include "books/columns.h"

// Describes a stored table. The register of all tables drives creating the schema, deleting or clearing an
// account set, renaming a name everywhere and checking whether a document number is taken.
struct Table {
    QString name;
    QStringList columns;    // The key "id" and the account set "cac_name" are implied.
    QStringList indexes;    // Each lists its columns. A leading "!" makes it unique within the set, "where" limits it.
    bool perSet = true;     // If false, all account sets share the table.
    QStringList otherNames; // These columns don't have the role that the dictionary gives them.

    QString numberColumn() const;             // Returns "bh" or "djbh", or "" if the table holds no documents.
    Role roleOf(const QString &column) const; // Returns None for a column that the table lacks.
    QStringList columnsOf(Role role) const;
};

const QList<Table> &tables();
const Table &table(const QString &name);

// Inserts a row for the current account set. Values that belong to other tables are left out.
void store(const QString &tableName, const Record &values);

// Creates missing tables, columns, indexes and views, which also upgrades the books of an earlier version. It
// returns quickly if nothing is missing.
void createTables();
