/*
 * Draws one page of a Pages object, zoomed and scrolled, with optional rulers. Paper is measured
 * in hundredths of a millimetre; scale() and the zoom turn that into pixels, and room() adds the
 * edge and the rulers. New pages, zoom, rulers or window size all pass through arrange(), which
 * sets the scroll ranges that paintEvent() takes the page's position from. setPage() and
 * fittingZoom() need pages, so setPages() comes first.
 */
#include "print/pageview.h"

#include <QPainter>
#include <QScrollBar>
#include <QWheelEvent>

static constexpr int Edge = 12;  // around the page
static constexpr int Ruler = 20; // its thickness

PageView::PageView(QWidget *parent) : QAbstractScrollArea(parent)
{
    setObjectName("dw_print");
    setFocusPolicy(Qt::StrongFocus);
    setFrameShape(NoFrame);
    horizontalScrollBar()->setSingleStep(30);
    verticalScrollBar()->setSingleStep(30);
}

void PageView::setPages(const std::shared_ptr<const Pages> &pages)
{
    m_pages = pages;
    arrange();
    // The new document may be shorter: page 7 becomes page 3 if only three are left. The signal
    // goes out even for the same number, so that listeners can show the new count.
    setPage(m_page);
}

void PageView::setPage(int page)
{
    page = qBound(1, page, m_pages->count());
    // Only a real change of page scrolls to the top; a new layout of the same page keeps the
    // place.
    if (std::exchange(m_page, page) != page)
        verticalScrollBar()->setValue(0);
    viewport()->update();
    emit pageChanged();
}

void PageView::setZoom(int percent)
{
    // The value is clamped, so a caller that shows the zoom should read it back with zoom().
    m_zoom = qBound(SmallestZoom, percent, LargestZoom);
    arrange();
}

void PageView::setRulers(bool shown)
{
    m_rulers = shown;
    arrange();
}

double PageView::scale() const
{
    // An inch has 2540 hundredths of a millimetre. At 96 dots per inch a sheet 21000 wide comes to
    // about 794 pixels.
    return logicalDpiX() / 2540.0;
}

QSize PageView::room(int zoom) const
{
    // The edge counts on both sides but a ruler on one only, so this is 24, or 44 with rulers.
    const int around = 2 * Edge + (m_rulers ? Ruler : 0);
    return (QSizeF(m_pages->layout().setup.size()) * scale() * zoom / 100).toSize() + QSize(around, around);
}

int PageView::fittingZoom() const
{
    // This is the size without scroll bars, so the result doesn't depend on whether they show now.
    // If not even the smallest zoom fits, that zoom is returned.
    const QSize all = maximumViewportSize();
    int zoom = SmallestZoom;
    while (zoom < LargestZoom && room(zoom + 1).width() <= all.width() && room(zoom + 1).height() <= all.height())
        ++zoom;
    return zoom;
}

void PageView::arrange()
{
    if (!m_pages)
        return;
    const QSize wanted = room(m_zoom);
    QSize shown = maximumViewportSize();
    // Each bar takes room that may make the other necessary. In a view of 500 by 400 with bars of
    // 16, a page of 510 by 390 needs the level bar; that leaves a height of 384, so the upright
    // bar is needed too, and the ranges become 26 and 6.
    const bool tall = wanted.height() > shown.height();
    const int bar = verticalScrollBar()->sizeHint().width();
    if (wanted.width() > shown.width() - (tall ? bar : 0))
        shown.rheight() -= bar;
    if (wanted.height() > shown.height())
        shown.rwidth() -= bar;
    horizontalScrollBar()->setRange(0, qMax(0, wanted.width() - shown.width()));
    horizontalScrollBar()->setPageStep(shown.width());
    verticalScrollBar()->setRange(0, qMax(0, wanted.height() - shown.height()));
    verticalScrollBar()->setPageStep(shown.height());
    viewport()->update();
}

void PageView::paintEvent(QPaintEvent *)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), QColor(0xd5, 0xda, 0xdf));
    if (!m_pages)
        return;
    // A page smaller than the view is centred; for a larger one the spare room is 0 and the scroll
    // bars alone move it.
    const QSize spare = (viewport()->size() - room(m_zoom)).expandedTo({0, 0}) / 2;
    const int inset = Edge + (m_rulers ? Ruler : 0);
    const QPoint corner(inset + spare.width() - horizontalScrollBar()->value(),
                        inset + spare.height() - verticalScrollBar()->value());
    const double unit = scale() * m_zoom / 100;
    const QRectF sheet(corner, QSizeF(m_pages->layout().setup.size()) * unit);
    painter.fillRect(sheet.translated(2, 2), QColor(0xa5, 0xac, 0xb3));
    painter.fillRect(sheet, Qt::white);
    painter.save();
    painter.setRenderHints(QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    painter.setClipRect(sheet);
    painter.translate(corner);
    // From here one painter unit is a hundredth of a millimetre, as Pages measures. The rulers
    // need plain pixels again, hence the restore() before them.
    painter.scale(unit, unit);
    m_pages->paint(painter, m_page);
    painter.restore();
    // The rulers come last so that a scrolled page passes beneath them.
    if (m_rulers) {
        drawRuler(painter, Qt::Horizontal, corner);
        drawRuler(painter, Qt::Vertical, corner);
    }
}

// In centimetres. The upright ruler is the level one with x and y exchanged.
void PageView::drawRuler(QPainter &painter, Qt::Orientation along, const QPoint &corner) const
{
    const bool level = along == Qt::Horizontal;
    const auto place = [level](int x, int y, int width, int height) {
        return level ? QRect(x, y, width, height) : QRect(y, x, height, width);
    };
    const double centimetre = 1000 * scale() * m_zoom / 100;
    // At 96 dots per inch a centimetre is about 38 pixels at 100 %, so each one is numbered; at 40
    // % it is 15 and every fifth is.
    const int every = centimetre >= 18 ? 1 : centimetre >= 6 ? 5 : 10; // numbers that don't touch
    const QSize sheet = m_pages->layout().setup.size();
    QFont small = font();
    small.setPixelSize(9);
    painter.setFont(small);
    painter.setPen(palette().color(QPalette::WindowText));
    painter.fillRect(place(0, 0, qMax(width(), height()), Ruler), palette().window());
    for (int i = 0; i * 1000 <= (level ? sheet.width() : sheet.height()); ++i) {
        // Each mark is computed from the corner, so rounding errors don't add up along the ruler.
        const int at = (level ? corner.x() : corner.y()) + qRound(i * centimetre);
        const int mark = i % every ? 3 : 6;
        if (at < Ruler)
            continue;
        painter.fillRect(place(at, Ruler - mark, 1, mark), palette().windowText());
        if (i % every == 0)
            painter.drawText(place(at - 15, 0, 30, Ruler - mark), Qt::AlignCenter, QString::number(i));
    }
}

void PageView::resizeEvent(QResizeEvent *)
{
    arrange();
    emit resized();
}

// Past the end of a page comes the next one.
void PageView::wheelEvent(QWheelEvent *event)
{
    if (!m_pages)
        return;
    QScrollBar *bar = verticalScrollBar();
    const int turn = event->angleDelta().y();
    const bool forward = turn < 0 && bar->value() == bar->maximum() && m_page < m_pages->count();
    const bool back = turn > 0 && bar->value() == 0 && m_page > 1;
    if (!forward && !back)
        return QAbstractScrollArea::wheelEvent(event);
    // With steps of -30 the page turns at the fourth, when the sum reaches 120.
    m_turned += turn; // a touchpad comes in many small steps
    if (qAbs(m_turned) < QWheelEvent::DefaultDeltasPerStep)
        return;
    m_turned = 0;
    setPage(m_page + (forward ? 1 : -1));
    // Going back shows the foot of the previous page, so that reading continues where it left off.
    // This must follow setPage(), which scrolls to the top.
    bar->setValue(forward ? 0 : bar->maximum());
}
