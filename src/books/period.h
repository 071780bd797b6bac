#pragma once

#include "runtime/data/database.h"

#include <QDate>

// A period is a span of whole days that includes its first and its last day. By default it is all time.
struct Period {
    QDate first = QDate(1, 1, 1), last = QDate(9999, 12, 30);

    bool operator==(const Period &) const = default;
    Record bounds() const; // Returns "from" and "to". A stored moment is in the period when from ≤ moment < to.
    QString text() const;  // Names the period for a heading. The text is empty for all time.
};

// This condition for a Select keeps the rows of the account set :set which lie within Period::bounds.
inline const QString OfThePeriod = QStringLiteral("cac_name=:set and rq>=:from and rq<:to");
