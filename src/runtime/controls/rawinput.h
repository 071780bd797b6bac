#pragma once

#include <QObject>
#include <QPoint>
#include <QPointer>

class QEvent;
class QKeyEvent;
class QMouseEvent;

// Sees clicks and keys before any window does. Its rules are about hands, so they hold everywhere:
// - One click does one thing. If it closes its window, list or calendar, or opens another one, the rest of the same
//   double-click is dropped, since it would land where nobody has pointed.
// - A click that closes a list or a calendar also counts where it lands. On X11, Qt gives it to the list alone.
// - A held key presses its button once.
class RawInput
{
public:
    // Returns true if the event goes no further.
    bool takes(const QObject *receiver, const QEvent *event);

    // Is true while the program handles a key that is held and comes again.
    static bool isKeyHeld() { return s_isKeyHeld; }

private:
    bool takesPress(const QObject *window, const QMouseEvent &press);
    bool passesOn(const QMouseEvent &press);
    void noteKey(const QKeyEvent &key);

    QPointer<const QObject>
        m_window; // The click at hand began in this window, and was last seen at this place and time.
    QPoint m_place;
    quint64 m_time = 0;
    bool m_isDropping = false;
    quint64 m_releaseTime = 0; // The last key was released then.
    quint32 m_releasedKey = 0;
    inline static bool s_isKeyHeld = false;
};
