#pragma once

#include "books/session.h"

#include <QList>

// The table of document kinds. Entry, amendment, lists, reports and deletion read it.
struct DocumentKind {
    QString name;        // its text in the column "types"; of vouchers, the first of several
    QStringList types;   // all texts that stand for it
    QString window;      // enters a new one
    QString amendWindow; // opens a stored one, given its number
    QString header;      // tables; empty when it has none
    QString lines;
    QString party;       // "客户", "供货商" or none
    Right right;
    QString refusal;
    bool needsModifyRight = false; // to amend or delete: rt_doc_modify as well
    QStringList moreLines = {};

    QStringList tables() const; // its own, besides the ledgers
};

const QList<DocumentKind> &documentKinds();
const DocumentKind &documentKind(const QString &types); // by any of its texts

// Says the refusal and answers false unless the operator may amend and delete documents of the kind.
bool mayChange(const DocumentKind &kind);

// Removes a stored document with everything it wrote, as one transaction.
void deleteDocument(const DocumentKind &kind, const QString &number);
