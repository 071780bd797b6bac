#pragma once

#include <QString>

class QWidget;

// A control that keeps what is typed to itself until it is left.
class TypedInto
{
public:
    virtual bool takeTyping() = 0; // false, after a message, when the text is refused

protected:
    ~TypedInto() = default;
};

// A shortcut or a window's close box leaves no control, but means what was typed all the same.
bool takeTypingIn(const QWidget *window);

// Says that a text can't be taken for a 数字 or a 日期, so that nobody takes the old value for it.
void refuseTyping(const QString &text, const QString &wanted = QStringLiteral("数字"));
