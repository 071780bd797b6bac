/*
 * Shows a speech balloon whose tail points at a spot on the screen, without taking focus or
 * clicks. point() does the work in a fixed order: it stores text and look, measures, picks the
 * side, places the window and cuts its shape. Painting uses the same helpers for body and outline,
 * so drawing and mask agree. A passing balloon goes away after a timeout or at the next input,
 * which it notices through a filter on the application; hideEvent() takes both back.
 */
#include "runtime/controls/balloon.h"

#include <QApplication>
#include <QPainter>
#include <QScreen>
#include <QStyle>
#include <QWindow>

namespace {

constexpr int Tail = 10, IconSize = 16;
constexpr QMargins Padding(14, 9, 14, 9);

} // namespace

Balloon::Balloon(QWidget *over) : QWidget(over, Qt::ToolTip | Qt::BypassGraphicsProxyWidget)
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_TransparentForMouseEvents);
}

// The target is in screen coordinates. A balloon that is already visible can be pointed elsewhere,
// as everything is computed anew.
void Balloon::point(const QPoint &target, const QString &text, const Look &look, Stay stay)
{
    m_text = text;
    m_look = look;
    setAccessibleName(look.title);
    setAccessibleDescription(text);
    // Has to precede the measuring, since titleSize() and fontMetrics() read the widget's font.
    setFont(look.font.value_or(QApplication::font()));
    const QSize title = titleSize();
    const QSize words = fontMetrics().boundingRect(QRect(0, 0, look.maxWidth, 0), textFlags(), text).size();
    // A title of 80 by 18 over a text of 120 by 30 gives 120 by 58 with the tail, and 148 by 76
    // with the padding.
    resize(QSize(qMax(title.width(), words.width()), title.height() + words.height() + Tail).grownBy(Padding));

    // The tail points at the target from above or, at the top of the screen, from below.
    const QScreen *there = QGuiApplication::screenAt(target);
    // screenAt() returns null for a point outside all screens; the widget's own screen then
    // serves.
    const QRect room = (there ? there : screen())->availableGeometry();
    // Needs the new height. With a height of 76 and the screen starting at 0, a target at y 50
    // leaves no room above, so the balloon goes below and starts at 66.
    m_above = target.y() - height() >= room.top();
    // The left edge is applied last, so a balloon wider than the screen still shows its beginning.
    move(qMax(room.left(), qMin(target.x() - 24, room.right() - width())),
         m_above ? target.y() - height() : target.y() + 16);
    // Keeps the tail clear of the rounded corners. With a target at x 10 on a screen starting at
    // 0, the balloon sits at 0 and the tail at 16.
    m_tailX = qMax(16, qMin(target.x() - x(), width() - 16));
    // outline() reads m_above and m_tailX, so the mask comes after both.
    setMask(QRegion(outline().toFillPolygon().toPolygon()));

    // Calling this again restarts the six seconds, and Qt doesn't install the same filter twice. A
    // balloon that stays has no running timer, which also makes eventFilter() ignore input.
    if (stay == Passing) {
        qApp->installEventFilter(this);
        m_expiry.start(6000, this);
    } else {
        m_expiry.stop();
    }
    show();
    // windowHandle() is null until the native window exists, so this follows show().
    for (const bool takesNoClick : {false, true}) // On X11, it has to change each time that the window shows.
        windowHandle()->setFlag(Qt::WindowTransparentForInput, takesNoClick);
    update();
}

QFont Balloon::titleFont() const
{
    QFont bold = font();
    bold.setBold(true);
    return bold;
}

int Balloon::iconWidth() const
{
    return m_look.icon == NoIcon ? 0 : IconSize + 6;
}

// The size includes the icon and the gap below the title.
QSize Balloon::titleSize() const
{
    if (m_look.title.isEmpty())
        return {0, 0};
    return QFontMetrics(titleFont()).size(0, m_look.title).expandedTo({0, IconSize}) + QSize(iconWidth(), 2);
}

int Balloon::textFlags() const
{
    // Without a maximum width, the text breaks just at its own line ends.
    return Qt::TextDontClip | (m_look.maxWidth > 0 ? Qt::TextWordWrap : 0);
}

QRect Balloon::body() const
{
    return {0, m_above ? 0 : Tail, width(), height() - Tail};
}

QPainterPath Balloon::outline() const
{
    QPainterPath shape;
    // The half pixel keeps the border line within the widget.
    shape.addRoundedRect(QRectF(body()).adjusted(0.5, 0.5, -0.5, -0.5), 6, 6);
    QPainterPath tail;
    // The base of the tail reaches into the body, so that united() yields one outline without a
    // line between them. At a height of 76 with the tail below, the body ends at 65.5 and the base
    // lies at 65.
    const qreal base = m_above ? height() - Tail - 1 : Tail + 1;
    tail.addPolygon(
        QPolygonF({{m_tailX - 6.0, base}, {qreal(m_tailX), m_above ? height() - 0.5 : 0.5}, {m_tailX + 6.0, base}}));
    tail.closeSubpath();
    return shape.united(tail);
}

void Balloon::paintEvent(QPaintEvent *)
{
    const QColor border(0xc9, 0xb9, 0x8a);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // The mask has hard edges while the outline is smoothed; filling with the border colour first
    // leaves no unpainted pixels between the two.
    painter.fillRect(rect(), border);
    painter.setPen(QPen(border, 1.5));
    painter.setBrush(m_look.background);
    painter.drawPath(outline());

    const QRect inside = body().marginsRemoved(Padding);
    painter.setPen(m_look.text);
    // Without a title, titleSize() is zero and the text starts at the top.
    painter.drawText(inside.adjusted(0, titleSize().height(), 0, 0), textFlags(), m_text);
    if (m_look.title.isEmpty())
        return;
    painter.setFont(titleFont());
    painter.drawText(inside.adjusted(iconWidth(), 0, 0, 0), Qt::TextDontClip, m_look.title);
    if (m_look.icon == NoIcon)
        return;
    const auto picture = m_look.icon == Information ? QStyle::SP_MessageBoxInformation
                         : m_look.icon == Warning   ? QStyle::SP_MessageBoxWarning
                                                    : QStyle::SP_MessageBoxCritical;
    style()->standardIcon(picture).paint(&painter, QRect(inside.topLeft(), QSize(IconSize, titleSize().height())));
}

void Balloon::timerEvent(QTimerEvent *)
{
    // The timer would fire again and again; hiding stops it through hideEvent().
    hide();
}

void Balloon::hideEvent(QHideEvent *)
{
    m_expiry.stop();
    qApp->removeEventFilter(this);
}

bool Balloon::eventFilter(QObject *, QEvent *event)
{
    const QEvent::Type type = event->type();
    // Returning false lets the input reach its receiver, so the key or click that dismisses the
    // balloon still takes effect.
    if (m_expiry.isActive() && (type == QEvent::KeyPress || type == QEvent::MouseButtonPress || type == QEvent::Wheel ||
                                type == QEvent::WindowDeactivate))
        hide();
    return false;
}
