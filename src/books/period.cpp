#include "books/period.h"

Record Period::bounds() const
{
    const auto midnight = [](QDate day) { return day.toString(Qt::ISODate) + " 00:00:00"; };
    return {{"from", midnight(first)}, {"to", midnight(last.addDays(1))}};
}

QString Period::text() const
{
    if (*this == Period())
        return {};
    return QStringLiteral("%1 至 %2").arg(first.toString(Qt::ISODate), last.toString(Qt::ISODate));
}
