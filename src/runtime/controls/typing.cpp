#include "runtime/controls/typing.h"

#include "runtime/controls/questions.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QWidget>

bool takeTypingIn(const QWidget *window)
{
    QWidget *focused = window->focusWidget();
    auto *control = dynamic_cast<TypedInto *>(focused);
    if (!control)
        return true;
    if (focused->hasFocus())
        QGuiApplication::inputMethod()->commit();
    return control->takeTyping();
}

void refuseTyping(const QString &text, const QString &wanted)
{
    warn(QStringLiteral("“%1”不是有效的%2，请重新输入!").arg(text, wanted), QStringLiteral("提示"));
}
