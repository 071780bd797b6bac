#pragma once

#include <QModelIndex>
#include <QString>
#include <functional>

class QFocusEvent;
class QWidget;

// A control implements this if it holds back typed text until it loses the focus.
class TypedInto
{
public:
    virtual bool takeTyping() = 0; // Accepts the text, or shows a message and returns false if it is invalid.

    // Gives the control a function that tidies a typed text before it is accepted.
    void setTidying(const std::function<QString(const QString &text)> &tidy) { m_tidy = tidy; }

protected:
    QString tidied(const QString &text) const { return m_tidy ? m_tidy(text) : text; }
    ~TypedInto() = default;

private:
    std::function<QString(const QString &text)> m_tidy;
};

// A shortcut or the close box doesn't move the focus, so call this first to accept the text still being typed.
bool takeTypingIn(const QWidget *window);

// A control that is a TypedInto calls this when it loses the focus, and the text is accepted, unless the focus only
// goes to a message box, another window or an open list. If the text is invalid, the focus comes back, and the click
// that took it away does nothing else. Returns true if the text was accepted and the control still exists.
bool takeTypingOnLeaving(QWidget *control, const QFocusEvent *event);

// Finds the typed name in a drop-down list, which opens there. Enter takes it, so one that differs in its capitals
// counts only if the name itself isn't listed.
QModelIndex typedChoice(const QAbstractItemModel &list, const QString &typed);

// Tells the user that the text is not what the box wants, such as a date (日期), so that the old value isn't kept
// unnoticed.
void refuseTyping(const QString &text, const QString &wanted);
// Does the same for a box that wants a number. If the number is too large, it shows that message, or the usual one.
void refuseNumber(const QString &text, const QString &tooLarge = {});
