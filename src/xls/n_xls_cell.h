#pragma once

#include "n_xls_format.h"

#include <variant>

class QDate;
class QDateTime;
class QTime;

// One cell: nothing, a number or a text, and how it looks.
struct n_xls_cell {
    using Value = std::variant<std::monostate, double, QString>;

    Value value;

    // Shared with all cells that look alike. Writing through it gives this cell a copy of its own, so
    // fill one format and hand it to many cells rather than filling the same one in each.
    QSharedDataPointer<n_xls_format> inv_format = n_xls_format::standard();

    // The last row and column, counted from 1, of the area that this cell fills with its format.
    quint32 ii_lastrow = 0;
    quint16 ii_lastcol = 0;

    bool ib_covered = false; // removed, or inside the area of another cell: not written
};

// Dates and times are numbers that their number format makes readable: days since 1899-12-30, and the
// time of day as a part of a day. An invalid one gives nothing.
n_xls_cell::Value cellValue(const QDate &date);
n_xls_cell::Value cellValue(const QTime &time);
n_xls_cell::Value cellValue(const QDateTime &moment);
