#pragma once

#include "runtime/controls/balloon.h"

#include <QPointer>

// Cuts a text after the last whole character that fits into so many bytes. A Chinese character takes two.
QString cutToBytes(const QString &text, int bytes);

// This service shows one balloon at a time for its tools. A tool is an area of a control with a text, and it ends
// with its control. A tip appears only through of_relaymsg or while it is tracked, and never for an empty text.
class nvo_tooltipbox
{
public:
    nvo_tooltipbox() = default;
    ~nvo_tooltipbox();
    Q_DISABLE_COPY_MOVE(nvo_tooltipbox)

    // Adds a tool that covers the control, and returns its id. The text is cut to 119 bytes, of which a Chinese
    // character takes two. A null control gets a message and the result -1.
    int of_addtool(QWidget *control, const QString &text);
    int of_removetool(const QWidget *control, int id); // Always returns 1.
    void of_settoolrect(const QWidget *control, int id, const QRect &area);
    void of_updatetiptext(const QWidget *control, int id, const QString &text);
    void of_settiptext(const QWidget *control, int id, const QString &text); // The text is cut to 254 bytes.

    // Shows the tip of the control's newest tool under the mouse pointer, unless a tip is being tracked.
    void of_relaymsg(const QWidget *control);
    // A tracked tip points at the track position, in screen pixels, until it is switched off.
    void of_trackactivate(const QWidget *control, int id, std::optional<bool> activate);
    void of_settrackposition(int x, int y);

    void of_settitle(Balloon::Icon icon, const QString &title);
    void of_setbkcolor(const QColor &color);
    void of_settextcolor(const QColor &color);
    void of_setmaxwidth(int pixels);
    void of_setfont(const QFont &font);
    QFont of_getfont() const;

private:
    struct Tool {
        QPointer<QWidget> control;
        int id;
        QRect area;
        QString text;
    };

    Tool *find(const QWidget *control, int id);
    const Tool *live(int id) const;
    void show(const Tool *tool, const QPoint &target, Balloon::Stay stay);
    void refresh();

    QList<Tool> m_tools;
    int m_nextId = 1;
    int m_trackedId = 0, m_relayedId = 0;
    QPoint m_trackPosition, m_relayPosition;
    Balloon::Look m_look;
    QPointer<Balloon> m_balloon; // It is a child of the control whose tip it shows.
};

// All document windows share this one.
extern nvo_tooltipbox gnv_tooltipbox;
