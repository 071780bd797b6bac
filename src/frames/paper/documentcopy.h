#pragma once

#include "runtime/data/rows.h"

#include <QImage>

// Holds a stored document as the texts to print. Each text already includes its caption.
struct DocumentCopy {
    QString company;
    QImage logo;
    QString title;
    QString number;
    QString day;
    QString party;
    QString t_19;      // It holds the client's telephone and address, if the operator may print them.
    QStringList boxes; // These further fields are printed above the lines.
    QList<Column> columns;
    QList<QVariantList> rows;
    QStringList summed;  // These columns get a sum.
    QStringList details; // The narrowest paper leaves these columns out.
    QString totalCaption;
    Decimal total;     // It is null if the document has no total.
    QStringList money; // These further texts accompany the total.
    QString remark;
    QStringList people;
};

// Returns nothing if there is no such document.
std::optional<DocumentCopy> documentCopy(const QString &types, const QString &number);

// Quantities and amounts add up; prices, discounts and the like don't.
QStringList summedColumns(const QList<Column> &columns);
