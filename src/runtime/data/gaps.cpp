/*
 * Fills lines greedily: the caller's test decides whether an item joins the last line, and one
 * that doesn't starts a new line without its gap.
 */
#include "runtime/data/gaps.h"

QStringList brokenAtGaps(const QString &text, const std::function<bool(const QString &line)> &fits)
{
    QStringList lines;
    for (const QString &paragraph : text.split('\n')) {
        QStringList items = paragraph.split(Gap);
        lines << items.takeFirst();
        for (const QString &item : std::as_const(items)) {
            if (fits(lines.last() + Gap + item))
                lines.last() += Gap + item;
            else
                lines << item;
        }
    }
    return lines;
}
