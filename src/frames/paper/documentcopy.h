#pragma once

#include "runtime/data/rows.h"

#include <QImage>

// A stored document in the words of its paper. Texts bear their captions.
struct DocumentCopy {
    QString company;
    QImage logo;
    QString title;
    QString number;
    QString day;
    QString party;
    QString t_19;      // the client's telephone and address, for those who may print them
    QStringList boxes; // what else stands above the lines
    QList<Column> columns;
    QList<QVariantList> rows;
    QStringList summed;  // columns
    QStringList details; // columns that the narrowest paper does without
    QString totalCaption;
    Decimal total;     // null when it has none
    QStringList money; // what else is said about the total
    QString remark;
    QStringList people;
};

// Nothing when there is no such document.
std::optional<DocumentCopy> documentCopy(const QString &types, const QString &number);

// Quantities and amounts add up; prices, discounts and the like don't.
QStringList summedColumns(const QList<Column> &columns);
