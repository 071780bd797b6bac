#pragma once

#include "books/kinds.h"
#include "runtime/data/database.h"

enum class Saving { New, Amended };

// The movements of the opening stock have this text in "types", and an empty document number.
inline const QString OpeningStockKind = QStringLiteral("期初库存");

// Call this first in a save's transaction. For a new document it checks that the number is free, and for an
// amended one it deletes everything that the earlier version wrote.
void makeRoom(const DocumentKind &kind, const QString &number, Saving saving);

// Stores a goods document in one transaction and posts it to the stock ledger, the money journal, the party's
// debt, the catalogue and the lists of names. No other code writes the ledger rows of such documents.
//
// The header holds the values of the window's boxes by column name, and the document number in "bh". Fields that
// the kind's table lacks are ignored. This function calculates the lines' amounts itself. An amended document
// replaces the stored one, which must still exist, and a new one needs an unused number.
//
// Returns the change in the party's balance, or 0 if the kind keeps no balance.
Decimal saveDocument(const DocumentKind &kind, Record header, Records lines, Saving saving);

// Writes the stock movements of the lines and updates the catalogue and the lists of names from them.
// saveDocument and the opening stock both use it.
void postLines(const DocumentKind &kind, const Record &document, const Records &lines, Saving saving);

// Puts "--" into a line's empty attributes. Otherwise the stock of one variant would be counted as that of two.
void completeAttributes(Record &line);

// Strips from a remark the client's balance that an earlier save appended.
QString withoutBalance(const QString &demo);
