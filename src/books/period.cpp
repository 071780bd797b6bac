#include "books/period.h"

Record Period::bounds() const
{
    const auto midnight = [](QDate day) { return day.toString(Qt::ISODate) + " 00:00:00"; };
    // The day after 9999-12-31 can't be written as a text, but the end of that day can.
    const QDate after = last.addDays(1);
    return {{"from", midnight(first)}, {"to", after.year() > 9999 ? "9999-12-31 24:00:00" : midnight(after)}};
}

QString Period::text() const
{
    if (*this == Period())
        return {};
    return QStringLiteral("%1 至 %2").arg(first.toString(Qt::ISODate), last.toString(Qt::ISODate));
}
