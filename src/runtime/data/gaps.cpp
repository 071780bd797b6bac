#include "runtime/data/gaps.h"

QStringList brokenAtGaps(const QString &text, const std::function<bool(const QString &line)> &fits)
{
    QStringList lines;
    for (const QString &item : text.split(Gap)) {
        if (!lines.isEmpty() && fits(lines.last() + Gap + item))
            lines.last() += Gap + item;
        else
            lines << item;
    }
    return lines;
}
