#include "runtime/controls/rawinput.h"

#include "runtime/controls/oneline.h"
#include "runtime/controls/questions.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QWindow>

static void passOn(const QMouseEvent &event, QWindow *window)
{
    QMouseEvent again(event.type(), window->mapFromGlobal(event.globalPosition()), event.globalPosition(),
                      event.button(), event.buttons(), event.modifiers());
    again.setTimestamp(event.timestamp());
    QApplication::sendEvent(window, &again);
}

bool RawInput::takes(QObject *receiver, const QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::ShortcutOverride || type == QEvent::KeyRelease) // Qt sends the first before every press.
        noteKey(*static_cast<const QKeyEvent *>(event));
    if (receiver->isWindowType()) {
        if (type == QEvent::MouseButtonPress)
            return takesPress(static_cast<QWindow *>(receiver), *static_cast<const QMouseEvent *>(event));
        if (type == QEvent::MouseButtonDblClick) // Qt sends this in addition to the second press.
            return m_isDropping || receiver != m_window;
        if (type == QEvent::KeyPress)
            return takesShortcut(*static_cast<const QKeyEvent *>(event));
        return type == QEvent::MouseButtonRelease && takesRelease(receiver, *static_cast<const QMouseEvent *>(event));
    }
    if (!s_isKeyHeld || !qobject_cast<QAbstractButton *>(receiver))
        return false;
    const int key = type == QEvent::KeyPress ? static_cast<const QKeyEvent *>(event)->key() : 0;
    return type == QEvent::Shortcut || key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space;
}

// A held key comes again a while after it was pressed, and each time it is released and pressed in the same moment. Qt
// misses some of that on a busy computer, and takes presses for it that a remote desktop has held up and sends at once.
void RawInput::noteKey(const QKeyEvent &key)
{
    // Under Wayland, Qt repeats a held key by itself, with the time of its first press. Its mark is always right there.
    if (QGuiApplication::platformName().startsWith("wayland")) {
        s_isKeyHeld = key.isAutoRepeat();
        return;
    }
    constexpr quint64 NoRepeatBefore = 100, SameMoment = 20; // in milliseconds
    // Fcitx passes keys on without their time. What came before tells whether such a key is held.
    const bool hasTime = key.timestamp() != 0;
    const quint64 time = hasTime ? key.timestamp() : quint64(QDeadlineTimer::current().deadline());
    const bool isSame = key.key() == m_key;
    const bool isRightAfter = time - m_releaseTime < SameMoment, isLate = time - m_pressTime >= NoRepeatBefore;
    if (key.type() == QEvent::KeyRelease) {
        if (isSame) // Quick fingers let one key go in the moment in which they press the next.
            m_releaseTime = time;
        return;
    }
    const bool isAtOnce = hasTime ? time == m_releaseTime : s_isKeyHeld && isRightAfter;
    s_isKeyHeld = isSame ? (key.isAutoRepeat() || isAtOnce) && isLate : key.isAutoRepeat();
    if (s_isKeyHeld)
        return;
    // Without a time, a held key may look like a new press when it comes again for the first time. That counts once.
    const bool mayBeHeld = !hasTime && isSame && isRightAfter && isLate;
    m_key = key.key();
    if (!mayBeHeld)
        m_pressTime = time;
}

// While the list of a cell is open, or that of the names that a report offers, Qt would type the letter. A ChoiceBox
// closes its own list, and the button hears of the key.
bool RawInput::takesShortcut(const QKeyEvent &key)
{
    auto *list = qobject_cast<QAbstractItemView *>(QApplication::activePopupWidget());
    const bool closesList = list && isLetterWithAlt(key);
    if (closesList)
        list->hide();
    return closesList;
}

// The clicks' own times tell what belongs together, since a busy computer delivers them late.
bool RawInput::takesPress(QWindow *window, const QMouseEvent &press)
{
    if (passesOn(press))
        return true;
    if (window != m_passedTo) // The release of that press was outside the program.
        m_passedTo = nullptr;
    const QPoint place = press.globalPosition().toPoint();
    const bool isGone = !m_widget || !m_widget->isVisible();
    // Nobody aims anew within such a time, unless a list has opened beside the click.
    const bool isFinger = press.pointerType() == QPointingDevice::PointerType::Finger; // It comes down less exactly.
    const int reach = QApplication::startDragDistance() * (isGone ? 2 : 1) * (isFinger ? 2 : 1);
    // Slow hands may have set a long time for double clicks, but two questions in a row are answered sooner.
    const int patience = qMin(QApplication::doubleClickInterval(), 400);
    m_isDropping = (isGone || m_window != window) && (place - m_place).manhattanLength() < reach &&
                   press.timestamp() - m_time < quint64(patience);
    if (m_isDropping)
        return true;
    QWidget *top = QWidget::find(window->winId());
    const bool hits = top && top->rect().contains(press.position().toPoint());
    QWidget *child = hits ? top->childAt(press.position().toPoint()) : nullptr;
    m_window = window;
    m_widget = child ? child : top;
    m_place = place;
    m_time = hits ? press.timestamp() : 0; // A click beside an open menu only closes that.
    return false;
}

// Where the press went, there goes the release. Some versions of Qt send it to the list that the press has closed.
bool RawInput::takesRelease(const QObject *receiver, const QMouseEvent &release)
{
    QWindow *window = std::exchange(m_passedTo, nullptr);
    if (!window || window == receiver)
        return m_isDropping;
    passOn(release, window);
    return true;
}

bool RawInput::passesOn(const QMouseEvent &press)
{
    QWidget *list = QApplication::activePopupWidget(), *modal = QApplication::activeModalWidget();
    const QPoint place = press.globalPosition().toPoint();
    if (!list || qobject_cast<QMenu *>(list) || list->geometry().contains(place) || press.button() != Qt::LeftButton)
        return false;
    QWidget *below = QApplication::widgetAt(place); // It is null if another program's window lies there.
    if (!below || (modal && modal != below->window()))
        return false;
    // The arrow that has opened the list only closes it.
    const QWidget *owner = list->parentWidget() ? list->parentWidget() : QApplication::focusWidget();
    if (owner && (owner == below || owner->isAncestorOf(below)) && !qobject_cast<QLineEdit *>(below))
        return false;
    list->hide();
    if (!below->isActiveWindow())
        bringForward(below->window());
    m_passedTo = below->window()->windowHandle();
    passOn(press, m_passedTo);
    return true;
}
