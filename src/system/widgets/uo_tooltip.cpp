/*
 * Shows a tip once the pointer has rested on a control. of_relaymsg notes the control and starts
 * the timer, and timerEvent finds its text and shows Qt's plain tip or a Balloon. of_addtool
 * installs the event filter that withdraws the balloon when the pointer leaves, a button is
 * pressed or the control is hidden.
 */
#include "system/widgets/uo_tooltip.h"

#include "runtime/controls/balloon.h"
#include "runtime/controls/tooltipbox.h"

#include <QCursor>
#include <QEvent>
#include <QStyle>
#include <QToolTip>
#include <algorithm>

uo_tooltip::~uo_tooltip()
{
    withdraw();
}

int uo_tooltip::of_addtool(QWidget *control, const QString &text)
{
    const int id = m_nextId++;
    if (!control)
        return -1;
    m_tools.removeIf([](const Tool &tool) { return !tool.control; });
    // The newest tool goes to the front, so timerEvent finds it before an older one for the same
    // control.
    m_tools.prepend({.control = control, .area = control->rect(), .text = cutToBytes(text, 79)});
    control->installEventFilter(this);
    return id;
}

void uo_tooltip::of_relaymsg(QWidget *control)
{
    // With a null control a timer already running still fires, but timerEvent then finds nothing
    // to show.
    m_pointedAt = control;
    if (control)
        m_rest.start(control->style()->styleHint(QStyle::SH_ToolTip_WakeUpDelay), this);
}

void uo_tooltip::timerEvent(QTimerEvent *)
{
    // This also stops the timer, which would otherwise fire again after each interval.
    withdraw();
    if (!m_pointedAt)
        return;
    const QPoint pointer = QCursor::pos();
    const auto tool = std::find_if(m_tools.cbegin(), m_tools.cend(), [&](const Tool &each) {
        return each.control == m_pointedAt && each.area.contains(m_pointedAt->mapFromGlobal(pointer));
    });
    if (tool == m_tools.cend() || tool->text.isEmpty())
        return;
    if (m_style == PlainTip) {
        // Qt would take a text that looks like HTML for HTML.
        const QString text = "<p style='white-space:pre'>" + tool->text.toHtmlEscaped() + "</p>";
        QToolTip::showText(pointer, text, m_pointedAt, tool->area);
        return;
    }
    m_balloon = new Balloon(m_pointedAt);
    m_balloon->setObjectName("uo_tooltip");
    m_balloon->point(pointer, tool->text, {});
}

bool uo_tooltip::eventFilter(QObject *watched, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (watched == m_pointedAt && (type == QEvent::Leave || type == QEvent::MouseButtonPress || type == QEvent::Hide))
        withdraw();
    // False passes the event on, so the control still handles it.
    return false;
}

// Qt's plain tip goes away by itself.
void uo_tooltip::withdraw()
{
    m_rest.stop();
    delete m_balloon;
}
