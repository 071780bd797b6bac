/*
 * Paints a push button from a skin bitmap and turns mouse and key events into its look. of_setskin
 * loads the images, and painting works from what it leaves in the members. Mouse moves, leaving
 * and the release of a click set m_hot; cell() then turns the button's state into a cell number,
 * or into nothing for the flat look. paintEvent lays skin, picture, caption and focus frame over
 * one another in that order.
 */
#include "system/widgets/uo_xpbutton.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <qdrawutil.h>

namespace {

// The values go to drawCell as cell numbers, so reordering them would show the wrong cells. The
// toolbar skin counts its own from 0.
enum Cell { Normal, Pressed, Disabled, Hot, Fifth };
enum ToolbarCell { ToolbarHot, ToolbarPressed, ToolbarLatched };

constexpr int CaptionFlags = Qt::AlignCenter | Qt::TextSingleLine | Qt::TextShowMnemonic;

// Qt's buttons go down with Space and click when it is released, so Enter is passed on to them as Space.
QKeyEvent withEnterAsSpace(const QKeyEvent &event)
{
    const bool isEnter = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
    // The auto-repeat flag has to go along, because Qt's button ignores repeated keys by it.
    return {event.type(), isEnter ? Qt::Key_Space : event.key(), event.modifiers(), event.text(), event.isAutoRepeat()};
}

} // namespace

uo_xpbutton::uo_xpbutton(const QString &caption, const ButtonLook &look, QWidget *parent) : QAbstractButton(parent)
{
    setText(caption);
    // Without tracking, moves would arrive only while a mouse button is held, and hovering would
    // neither light the button nor show its tip.
    setMouseTracking(true);
    setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Fixed);
    connect(this, &QAbstractButton::released, this, [this] { setHot(false); });
    of_setskin(look);
}

void uo_xpbutton::of_setskin(const ButtonLook &look)
{
    m_look = look;
    if (!m_look.il_backcolor.isValid())
        m_look.il_backcolor = palette().button().color();
    m_skin = skinNumbered(look.ii_skin, m_skin);
    m_bitmap = of_loadskin(m_skin, look.skinFolder, m_look.il_backcolor, palette());
    m_picture = QPixmap::fromImage(of_loadpicture(look.is_picture, look.ii_picturesize));
    m_tip.reset();
    updateGeometry();
    update();
}

void uo_xpbutton::of_setdown(bool down)
{
    m_latched = down;
    update();
}

QSize uo_xpbutton::sizeHint() const
{
    // A 16 pixel picture and a caption of 40 by 15 give a width of 16 + 40 + 32 = 88 and a height
    // of 16 + 10 = 26, unless the skin's cell is higher.
    const int picture = m_picture.isNull() ? 0 : m_look.ii_picturesize;
    const QSize caption = fontMetrics().size(Qt::TextSingleLine | Qt::TextShowMnemonic, text());
    return {picture + caption.width() + 32, qMax(qMax(picture, caption.height()) + 10, m_skin.cell.height())};
}

void uo_xpbutton::mouseMoveEvent(QMouseEvent *event)
{
    // While a mouse button is held, moves from outside the button arrive too.
    setHot(rect().contains(event->pos()));
    relayToTip();
    QAbstractButton::mouseMoveEvent(event);
}

void uo_xpbutton::leaveEvent(QEvent *)
{
    setHot(false);
}

void uo_xpbutton::keyPressEvent(QKeyEvent *event)
{
    QKeyEvent key = withEnterAsSpace(*event);
    QAbstractButton::keyPressEvent(&key);
    // Qt's button ignores the keys it doesn't use, but it does so on the copy. Without this line
    // they would stop here instead of reaching the parent.
    event->setAccepted(key.isAccepted());
}

void uo_xpbutton::keyReleaseEvent(QKeyEvent *event)
{
    QKeyEvent key = withEnterAsSpace(*event);
    QAbstractButton::keyReleaseEvent(&key);
    event->setAccepted(key.isAccepted());
}

void uo_xpbutton::resizeEvent(QResizeEvent *)
{
    // The tool covers the size the button had when it was added.
    m_tip.reset();
}

void uo_xpbutton::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    of_drawskin(painter);
    drawPicture(painter);
    drawCaption(painter);
    if (hasFocus() && (m_look.ib_focusrect || m_look.ii_skin == 1))
        of_drawfocusrect(painter);
}

void uo_xpbutton::setHot(bool hot)
{
    if (hot == m_hot)
        return;
    m_hot = hot;
    update();
}

void uo_xpbutton::relayToTip()
{
    if (m_look.ii_tipstyle != 1 && m_look.ii_tipstyle != 2)
        return;
    if (!m_tip) {
        m_tip.emplace(m_look.ii_tipstyle == 2 ? uo_tooltip::BalloonTip : uo_tooltip::PlainTip);
        m_tip->of_addtool(this, m_look.tipText);
    }
    m_tip->of_relaymsg(this);
}

// The order of the tests is the precedence: disabled beats pressed, and pressed beats hot. With
// the toolbar skin, latched beats both pressed and hot.
std::optional<int> uo_xpbutton::cell() const
{
    if (m_bitmap.isNull())
        return std::nullopt;
    if (m_look.ii_skin == ToolbarSkin) {
        if (m_latched)
            return isEnabled() ? std::optional<int>(ToolbarLatched) : std::nullopt;
        if (isDown())
            return ToolbarPressed;
        return m_hot ? std::optional<int>(ToolbarHot) : std::nullopt;
    }
    if (!isEnabled())
        return Disabled;
    if (isDown())
        return Pressed;
    if (m_hot)
        return Hot;
    return m_look.fifthCell ? Fifth : Normal;
}

// The caption is white on the dark cells of three skins. It stays black on the flat look of a missing skin.
QColor uo_xpbutton::captionColour() const
{
    // With skin 10 the caption turns white under the mouse and black again while the button is
    // down.
    const int skin = m_look.ii_skin;
    const bool dark =
        (skin == 5 && (m_hot || m_look.fifthCell)) || (skin == 8 && m_hot) || (skin == 10 && m_hot && !isDown());
    return dark && cell() ? Qt::white : Qt::black;
}

void uo_xpbutton::of_drawskin(QPainter &painter) const
{
    painter.fillRect(rect(), m_look.il_backcolor);
    if (const std::optional<int> chosen = cell())
        drawCell(painter, size(), m_skin, m_bitmap, *chosen);
    else if (isDown() || m_hot)
        qDrawShadePanel(&painter, rect(), palette(), isDown());
}

void uo_xpbutton::drawPicture(QPainter &painter) const
{
    // A picture of 16 starts 22 - 16 = 6 pixels from the left beside a caption, one of 32 starts
    // at 4. In a button 26 high, the one of 16 has its top at (26 - 16 + 2) / 2 = 6.
    const int side = m_look.ii_picturesize;
    const int besideCaption = side < 20 ? 22 - side : 4;
    QPoint corner(text().isEmpty() ? (width() - side) / 2 : besideCaption, (height() - side + 2) / 2);
    if (isDown())
        corner += {1, 1};
    painter.drawPixmap(corner, m_picture.pixmap(side, isEnabled() || isDown() ? QIcon::Normal : QIcon::Disabled));
}

void uo_xpbutton::drawCaption(QPainter &painter) const
{
    const QRect area = rect().adjusted(m_picture.isNull() ? 0 : m_look.ii_picturesize + 3, 0, 0, 0);
    const auto draw = [&](const QColor &colour, int shift) {
        painter.setPen(colour);
        painter.drawText(area.translated(shift, shift), CaptionFlags, text());
    };
    if (isEnabled()) {
        draw(captionColour(), isDown() ? 1 : 0);
        return;
    }
    // The light copy has to come first, so that the dark one covers it and the text looks
    // engraved.
    draw(palette().light().color(), 1);
    draw(palette().dark().color(), 0);
}

void uo_xpbutton::of_drawfocusrect(QPainter &painter) const
{
    QPen dots(captionColour(), 0);
    dots.setDashPattern({1, 1});
    painter.setPen(dots);
    painter.drawRect(rect().adjusted(4, 4, -5, -5)); // The pen adds a pixel at the right and at the bottom.
}
