#include "runtime/controls/rawinput.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QWindow>

bool RawInput::takes(const QObject *receiver, const QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::ShortcutOverride || type == QEvent::KeyRelease) // Qt sends the first before every press.
        noteKey(*static_cast<const QKeyEvent *>(event));
    if (receiver->isWindowType()) {
        if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick)
            return takesPress(receiver, *static_cast<const QMouseEvent *>(event));
        return type == QEvent::MouseButtonRelease && m_isDropping;
    }
    if (!s_isKeyHeld || !qobject_cast<const QAbstractButton *>(receiver))
        return false;
    const auto *key = type == QEvent::KeyPress ? static_cast<const QKeyEvent *>(event) : nullptr;
    return type == QEvent::Shortcut || (key && (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter));
}

// A held key is released and pressed in the same moment. On a busy computer, Qt may not recognise it.
void RawInput::noteKey(const QKeyEvent &key)
{
    if (key.type() == QEvent::KeyRelease) {
        m_releaseTime = key.timestamp();
        m_releasedKey = key.nativeScanCode();
    } else {
        const bool isSame = m_releasedKey && key.nativeScanCode() == m_releasedKey;
        s_isKeyHeld = key.isAutoRepeat() || (isSame && key.timestamp() == m_releaseTime);
    }
}

// The clicks' own times tell what belongs together, since a busy computer delivers them late.
bool RawInput::takesPress(const QObject *window, const QMouseEvent &press)
{
    if (passesOn(press))
        return true;
    const QPoint place = press.globalPosition().toPoint();
    const bool goesOn = press.timestamp() - m_time < quint64(QApplication::doubleClickInterval()) &&
                        (place - m_place).manhattanLength() < QApplication::startDragDistance();
    if (!goesOn)
        m_window = window;
    m_place = place;
    m_time = press.timestamp();
    m_isDropping = m_window != window;
    return m_isDropping;
}

bool RawInput::passesOn(const QMouseEvent &press)
{
    QWidget *list = QApplication::activePopupWidget(), *window = QApplication::activeWindow();
    if (!list || !window || qobject_cast<QMenu *>(list) || press.button() != Qt::LeftButton)
        return false;
    const QPoint place = window->mapFromGlobal(press.globalPosition().toPoint());
    if (!window->rect().contains(place) || list->rect().contains(list->mapFromGlobal(press.globalPosition().toPoint())))
        return false;
    // A click on the arrow that has opened the list only closes it.
    const QWidget *owner = list->parentWidget() ? list->parentWidget() : list->focusProxy();
    const QWidget *below = window->childAt(place);
    if (owner && (owner == below || owner->isAncestorOf(below)))
        return false;
    list->close();
    QMouseEvent again(press.type(), place, press.globalPosition(), press.button(), press.buttons(), press.modifiers());
    again.setTimestamp(press.timestamp());
    QApplication::sendEvent(window->windowHandle(), &again);
    return true;
}
