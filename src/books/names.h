#pragma once

#include "books/columns.h"

// These functions read and extend the lists that users choose from: goods, parties, options and operators.

// The customers at the counter share this client, so what one of them paid says nothing about the next.
inline const QString RetailClient = QStringLiteral("零售客户");

// Says which table and column list the names of a role.
struct NameList {
    Role role;
    const char *table;
    const char *column;
};
const NameList &listOf(Role role);

// Returns the sorted names of a role in the current account set. The flag limits parties to clients ("客户") or
// suppliers ("供货商").
QStringList namesOf(Role role, const QString &flag = {});
QStringList operatorNames();

bool isName(Role role, const QString &text);
QSet<QString> listedNames(Role role, QStringList names); // Returns those that the role's list has.

// Is true if some name of the role contains the text, so that a finder would have something to show.
bool isPartOfName(Role role, const QString &text);

// Returns a name as somebody means it who has typed this text. It loses the blanks at its ends, since nobody sees
// them, unless it is stored with them or consists of nothing else.
QString typedName(Role role, const QString &text);

bool isNoName(const QString &text); // Is true for "" and "--".

// This is a name that a save gives to the list of its role. The flag makes a new party a client ("客户") or a supplier
// ("供货商").
struct GivenName {
    Role role;
    QString name;
    QString flag = {};
};
using GivenNames = QList<GivenName>;
GivenNames newNames(const GivenNames &names); // Returns each that its list lacks, but not "" and "--".
void learnNames(const GivenNames &names);     // Adds those to their lists.
void learnName(Role role, const QString &name, const QString &flag = {});
// Calls learnName for every category, unit and specification in the goods catalogue.
void learnCatalogueNames();

QStringList goodsOfCategory(const QString &splb); // Returns their names, sorted.
QString firstBarcode(const QString &spmc);        // Returns "" if the goods have no barcode.
Records barcodesOf(const QString &spmc);          // Returns the goods' rows in the barcode list.

QString clientNote(const QString &khmc); // Returns the telephone and address for the sales note.

std::optional<Record> goodsNamed(const QString &spmc);    // Returns the catalogue row.
std::optional<Record> goodsNumbered(const QString &spbh); // Returns nothing if several goods share the number.

// Returns the catalogue row of the goods with this barcode, with the barcode in "sptm". Returns nothing unless
// exactly one article has the barcode.
std::optional<Record> goodsWithBarcode(const QString &sptm);
