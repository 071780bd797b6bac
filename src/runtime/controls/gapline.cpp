/*
 * Breaks the text the same way for measuring and for painting, so the height that a layout
 * reserves fits the lines drawn.
 */
#include "runtime/controls/gapline.h"

#include "runtime/data/gaps.h"

#include <QPainter>

static constexpr int Flags = Qt::AlignLeft | Qt::AlignVCenter | Qt::TextWordWrap;

GapLine::GapLine()
{
    setTextFormat(Qt::PlainText);
    // Word wrap also sets the height-for-width flag in QLabel's size policy, without which layouts
    // wouldn't ask heightForWidth().
    setWordWrap(true);
}

QStringList GapLine::lines(int width) const
{
    return brokenAtGaps(text(), [&](const QString &line) { return fontMetrics().horizontalAdvance(line) < width; });
}

int GapLine::heightForWidth(int width) const
{
    return fontMetrics().boundingRect(0, 0, width, 0, Flags, lines(width).join('\n')).height();
}

void GapLine::paintEvent(QPaintEvent *)
{
    QPainter(this).drawText(rect(), Flags, lines(width()).join('\n'));
}
