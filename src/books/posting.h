#pragma once

#include "books/kinds.h"
#include "runtime/data/database.h"

enum class Saving { New, Amended };

// The first step of a save, within its transaction: the number of a new document must be free, and what
// an amended one wrote before goes.
void makeRoom(const DocumentKind &kind, const QString &number, Saving saving);

// Stores a goods document as one transaction, with everything that follows from it: stock movements,
// money journal, the party's debt, the catalogue and the lists of names. Nothing else writes the
// ledgers of such documents.
//
// The header holds what stands in the window's boxes, by column name, and the number in "bh"; what
// the kind's table lacks is left out. The lines need not be counted. An amended document replaces
// the stored one, which must still be there; the number of a new one must be free.
//
// The answer is the change of the party's balance (0 when the kind keeps none).
Decimal saveDocument(const DocumentKind &kind, Record header, Records lines, Saving saving);

// What lines of goods bring about besides being stored: stock movements, and what the catalogue and
// the lists of names learn from them. For saveDocument and the opening stock.
void postLines(const DocumentKind &kind, const Record &document, const Records &lines);

// A remark without the client's balance that an earlier save appended.
QString withoutBalance(const QString &demo);
