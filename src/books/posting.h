#pragma once

#include "books/catalogue.h"
#include "books/names.h"

#include <QRegularExpression>

// Says whether a save makes a new document or replaces a stored one. The version of a stored document is the key
// "id" of its header row, or of its first line if it has no header, and it changes with every save.
struct Saving {
    qint64 version; // This is the version that the window loaded, or 0 for a new document.

    bool amends() const { return version != 0; }
    static const Saving New;
};
inline const Saving Saving::New = {0};

// Returns the saving that replaces whatever is stored now. A window passes the version that it loaded instead.
Saving overStored(const DocumentKind &kind, const QString &number);

// Call this first in a save's transaction. For a new document it checks that the number is free. For an amended
// one it checks that nobody else has changed or deleted it, and deletes everything that the earlier version wrote.
void makeRoom(const DocumentKind &kind, const QString &number, Saving saving);

// Deletes a stored document and all its ledger rows in one transaction, and takes its prices back from the catalogue.
// It refuses a document that is settled.
void deleteDocument(const DocumentKind &kind, const QString &number);
void deletePostings(const QString &number); // Deletes only the ledger rows. Call it within a transaction.

// These refuse a save by throwing DatabaseError. The first refuses a figure that is null or out of range, and the
// second also refuses money in an account that learnName would not list. A line number of 0 is not mentioned.
void checkFigure(Decimal figure, int line = 0);
void checkMoney(const QString &account, Decimal amount, int line = 0);

// Stores a goods document in one transaction and posts it to the stock ledger, the money journal, the party's
// debt, the catalogue and the lists of names. No other code writes the ledger rows of such documents.
//
// The header holds the values of the window's boxes by column name, and the document number in "bh". Fields that
// the kind's table lacks are ignored. This function calculates the lines' amounts itself. An amended document
// replaces the stored one, which must be unchanged, and a new one needs an unused number.
//
// A line that came from a stored one has that line's key in "id". An empty attribute is stored as "--".
//
// Returns the change in the party's balance, or 0 if the kind keeps no balance.
Decimal saveDocument(const DocumentKind &kind, Record header, Records lines, Saving saving);

// Writes the stock movements of the lines and updates the catalogue and the lists of names from them, as learnGoods
// describes. It refuses figures that are out of range. saveDocument and the opening stock both use it.
void postLines(const DocumentKind &kind, const Record &document, const Records &lines,
               const std::optional<Records> &replaced = {});

// Returns the names that postLines gives to the catalogue and the lists. Of the goods, it returns only new ones.
GivenNames namesInDocument(const DocumentKind &kind, const Record &document, const Records &lines,
                           const std::optional<Records> &replaced = {});

// A sale's remark may tell what the client owed before this document, and it ends with what he owes now. Each of these
// texts is followed by such a figure. A save renews both, so that they differ by what this document left unpaid.
inline const QString EarlierDebt = QStringLiteral("前期应收款金额：");
inline const QString BalanceNote = QStringLiteral(" , 累计应收款金额：");
QRegularExpression debtNote(const QString &text); // Matches one of them with its figure.
QString withoutBalance(const QString &demo);      // Strips the second from a remark.

// Returns what a remark tells of the party's debt. It is 0 for 零售客户, whose debts are those of many strangers.
Decimal toldDebt(const DocumentKind &kind, const QString &khmc);
