#pragma once

#include "distinct.h"

#include <QString>

// The texts of a workbook. Cells name a text by its index; each different one is stored once.
class n_cst_sst
{
public:
    // Counts one more use of the text and gives its index.
    quint32 of_addstring(const QString &text);

    // The table's records, as they are written at this position of the workbook stream.
    QByteArray of_getsst(quint32 position);

    // The record that tells where in the table every few texts begin, as of the last of_getsst().
    QByteArray of_getextsst() const;

private:
    struct Bucket {
        quint32 position; // in the stream
        quint16 offset;   // in its record
    };

    Distinct<QString> texts;
    quint32 total = 0;
    qsizetype bucketSize = 8;
    QList<Bucket> buckets;
};
