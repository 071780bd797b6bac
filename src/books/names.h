#pragma once

#include "books/columns.h"

// Names that people choose from: goods, parties, the option lists, operators.

// The table and column that list the names of a role.
struct NameList {
    Role role;
    const char *table;
    const char *column;
};
const NameList &listOf(Role role);

// All names of a role in the current set, sorted. Parties can be narrowed to "客户" or "供货商".
QStringList namesOf(Role role, const QString &flag = {});
QStringList operatorNames();

bool isName(Role role, const QString &text);
// Whether some name of the role contains the text, so that a finder has something to show.
bool isPartOfName(Role role, const QString &text);

// Adds a name to its option list when the list lacks it; "" and "--" are no names. A new party is
// a "客户" or "供货商", as the flag says.
void learnName(Role role, const QString &name, const QString &flag = {});
// The same for all categories, units and specifications in the goods catalogue.
void learnCatalogueNames();

QStringList goodsOfCategory(const QString &splb); // their names, sorted
QString firstBarcode(const QString &spmc);        // empty when it has none
Records barcodesOf(const QString &spmc);          // its rows of the barcode list

QString clientNote(const QString &khmc); // telephone and address, as the sales note shows them

std::optional<Record> goodsNamed(const QString &spmc);    // its catalogue row
std::optional<Record> goodsNumbered(const QString &spbh); // nothing when several bear the number

// The goods that a barcode stands for: its catalogue row with the barcode in "sptm". Nothing when no
// goods or several bear the barcode.
std::optional<Record> goodsWithBarcode(const QString &sptm);
