#pragma once

#include <QPoint>
#include <QPointer>
#include <QWidget>

class QKeyEvent;
class QMouseEvent;
class QWindow;

// Sees clicks and keys before any window does. Its rules are about hands, so they hold everywhere:
// - One click does one thing. If it closes its window, list or calendar, or opens another one, the rest of the same
//   double-click is dropped, since it would land where nobody has pointed.
// - A click that closes a list or a calendar also counts where it lands. On X11, Qt gives it to the list alone.
// - A held key presses its button once.
// - Alt and a letter type nothing into a cell or a box whose list is open.
class RawInput
{
public:
    // Returns true if the event goes no further.
    bool takes(QObject *receiver, const QEvent *event);

    // Is true while the program handles a key that is held and comes again.
    static bool isKeyHeld() { return s_isKeyHeld; }

private:
    bool takesPress(QWindow *window, const QMouseEvent &press);
    bool takesRelease(const QObject *receiver, const QMouseEvent &release);
    bool passesOn(const QMouseEvent &press);
    void noteKey(const QKeyEvent &key);
    static bool takesShortcut(const QKeyEvent &key);

    // The last click that wasn't dropped.
    QPointer<QWindow> m_window;
    QPointer<QWidget> m_widget;
    QPoint m_place;
    quint64 m_time = 0;
    bool m_isDropping = false;
    QPointer<QWindow> m_passedTo; // It got the press that has closed a list.
    // The last press that wasn't that of a held key, and the latest release of its key. A held key has many of these.
    int m_key = 0;
    quint64 m_pressTime = 0;
    quint64 m_releaseTime = 0;
    inline static bool s_isKeyHeld = false;
};
