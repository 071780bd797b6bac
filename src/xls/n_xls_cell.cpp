/*
 * Turns dates and times into the numbers that a cell stores, and invalid ones into an empty value.
 */
#include "n_xls_cell.h"

#include <QDateTime>

static double days(const QDate &date)
{
    return QDate(1899, 12, 30).daysTo(date);
}

static double partOfDay(const QTime &time)
{
    // The integer division drops the milliseconds. Noon is 43200 seconds, which gives 0.5.
    return time.msecsSinceStartOfDay() / 1000 / 86400.0;
}

n_xls_cell::Value cellValue(const QDate &date)
{
    return date.isValid() ? n_xls_cell::Value(days(date)) : n_xls_cell::Value();
}

n_xls_cell::Value cellValue(const QTime &time)
{
    return time.isValid() ? n_xls_cell::Value(partOfDay(time)) : n_xls_cell::Value();
}

n_xls_cell::Value cellValue(const QDateTime &moment)
{
    return moment.isValid() ? n_xls_cell::Value(days(moment.date()) + partOfDay(moment.time())) : n_xls_cell::Value();
}
