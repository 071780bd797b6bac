/*
 * Keeps a list of tools and works out whose tip belongs on the screen. A change goes into the list
 * or the look first, and then refresh decides again: a tracked tip comes before a passing one, and
 * show creates, moves or deletes the single balloon. Passing tips start in of_relaymsg, which does
 * nothing while a live tool is tracked. Controls may die at any time, so the service remembers ids
 * and looks the tools up anew.
 */
#include "runtime/controls/tooltipbox.h"

#include "runtime/controls/questions.h"

#include <QApplication>
#include <QCursor>
#include <algorithm>

nvo_tooltipbox gnv_tooltipbox;

QString cutToBytes(const QString &text, int bytes)
{
    qsizetype length = 0;
    // A UTF-16 unit below 0x80 costs one byte, any other two. With 3 bytes, "ab牛" leaves 2, 1 and
    // then -1, so the result is "ab".
    while (length < text.size() && (bytes -= text[length].unicode() < 0x80 ? 1 : 2) >= 0)
        ++length;
    // A surrogate pair costs four bytes. If only its first half has fitted, that half goes too.
    const bool splitsPair = length > 0 && text[length - 1].isHighSurrogate();
    return text.left(splitsPair ? length - 1 : length);
}

nvo_tooltipbox::~nvo_tooltipbox()
{
    if (qApp) // The global one outlives the application, and no widget may be touched then.
        delete m_balloon;
}

int nvo_tooltipbox::of_addtool(QWidget *control, const QString &text)
{
    const int id = m_nextId++;
    if (!control) {
        warn(QStringLiteral("Cannot register object in the toolwindow control!"), QStringLiteral("Error"));
        return -1;
    }
    // Tools of dead controls stay in the list until the next one is added; find and live pass over
    // them.
    m_tools.removeIf([](const Tool &tool) { return !tool.control; });
    m_tools << Tool{.control = control, .id = id, .area = control->rect(), .text = cutToBytes(text, 119)};
    return id;
}

int nvo_tooltipbox::of_removetool(const QWidget *control, int id)
{
    m_tools.removeIf([&](const Tool &tool) { return tool.control == control && tool.id == id; });
    refresh();
    return 1;
}

void nvo_tooltipbox::of_settoolrect(const QWidget *control, int id, const QRect &area)
{
    if (Tool *tool = find(control, id))
        tool->area = area;
    refresh();
}

void nvo_tooltipbox::of_updatetiptext(const QWidget *control, int id, const QString &text)
{
    if (Tool *tool = find(control, id))
        tool->text = text;
    refresh();
}

void nvo_tooltipbox::of_settiptext(const QWidget *control, int id, const QString &text)
{
    of_updatetiptext(control, id, cutToBytes(text, 254));
}

void nvo_tooltipbox::of_relaymsg(const QWidget *control)
{
    if (!control || live(m_trackedId))
        return;
    m_relayPosition = QCursor::pos();
    const QPoint pointer = control->mapFromGlobal(m_relayPosition);
    // The search runs from the back, so where areas overlap, the tool added last wins.
    const auto newest = std::find_if(m_tools.crbegin(), m_tools.crend(), [&](const Tool &tool) {
        return tool.control == control && tool.area.contains(pointer);
    });
    m_relayedId = newest == m_tools.crend() ? 0 : newest->id;
    show(live(m_relayedId), m_relayPosition, Balloon::Passing);
}

void nvo_tooltipbox::of_trackactivate(const QWidget *control, int id, std::optional<bool> activate)
{
    const bool on = activate.value_or(false);
    // Tracking is switched off only through the tool that is tracked, and a missing value counts
    // as off.
    if (!find(control, id) || (!on && id != m_trackedId))
        return;
    m_trackedId = on ? id : 0;
    // Without this, switching off could turn the tracked balloon into the passing tip of an
    // earlier tool.
    m_relayedId = 0;
    refresh();
}

void nvo_tooltipbox::of_settrackposition(int x, int y)
{
    m_trackPosition = {x, y};
    refresh();
}

void nvo_tooltipbox::of_settitle(Balloon::Icon icon, const QString &title)
{
    m_look.icon = icon;
    m_look.title = title;
    refresh();
}

void nvo_tooltipbox::of_setbkcolor(const QColor &color)
{
    m_look.background = color;
    refresh();
}

void nvo_tooltipbox::of_settextcolor(const QColor &color)
{
    m_look.text = color;
    refresh();
}

void nvo_tooltipbox::of_setmaxwidth(int pixels)
{
    m_look.maxWidth = pixels;
    refresh();
}

void nvo_tooltipbox::of_setfont(const QFont &font)
{
    m_look.font = font;
    refresh();
}

QFont nvo_tooltipbox::of_getfont() const
{
    return m_look.font.value_or(QApplication::font());
}

nvo_tooltipbox::Tool *nvo_tooltipbox::find(const QWidget *control, int id)
{
    const auto found = std::find_if(m_tools.begin(), m_tools.end(), [&](const Tool &tool) { return tool.id == id; });
    return control && found != m_tools.end() && found->control == control ? &*found : nullptr;
}

const nvo_tooltipbox::Tool *nvo_tooltipbox::live(int id) const
{
    const auto found = std::find_if(m_tools.begin(), m_tools.end(), [&](const Tool &tool) { return tool.id == id; });
    return found != m_tools.end() && found->control ? &*found : nullptr;
}

// Hides the balloon if there is no tool or no text.
void nvo_tooltipbox::show(const Tool *tool, const QPoint &target, Balloon::Stay stay)
{
    const QString text = tool ? tool->text.trimmed() : QString();
    // Without a tool the text is empty, so the null pointer isn't read here. Deleting clears the
    // QPointer, and a balloon with the right parent is made below.
    if (m_balloon && (text.isEmpty() || m_balloon->parentWidget() != tool->control))
        delete m_balloon;
    if (text.isEmpty())
        return;
    if (!m_balloon) {
        m_balloon = new Balloon(tool->control);
        m_balloon->setObjectName("gnv_tooltipbox");
    }
    m_balloon->point(target, text, m_look, stay);
}

// Brings the tip on the screen up to date. A passing tip that has gone doesn't come back.
void nvo_tooltipbox::refresh()
{
    if (const Tool *tracked = live(m_trackedId))
        return show(tracked, m_trackPosition, Balloon::Lasting);
    const Tool *tool = m_balloon && m_balloon->isVisible() ? live(m_relayedId) : nullptr;
    // This takes the place of the last relay, not the pointer's present one, so a tip ends when
    // its area is moved away from there.
    const bool pointedAt = tool && tool->area.contains(tool->control->mapFromGlobal(m_relayPosition));
    show(pointedAt ? tool : nullptr, m_relayPosition, Balloon::Passing);
}
