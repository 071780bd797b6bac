#include "runtime/controls/typing.h"

#include "runtime/controls/questions.h"
#include "runtime/data/decimal.h"

#include <QFocusEvent>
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

bool leavesBox(const QFocusEvent *event)
{
    return event->reason() != Qt::ActiveWindowFocusReason && event->reason() != Qt::PopupFocusReason;
}

void refuseTyping(const QString &text, const QString &wanted)
{
    warn(QStringLiteral("“%1”不是有效的%2，请重新输入!").arg(text, wanted), QStringLiteral("提示"));
}

void refuseNumber(const QString &text)
{
    // A number just below the bound is refused if its box rounds it up.
    if (Decimal::isNumber(text) && !Decimal::parse(text).rounded(0).isInRange())
        warn(QStringLiteral("“%1”太大，数字必须小于100亿，请重新输入!").arg(text), QStringLiteral("提示"));
    else
        refuseTyping(text, QStringLiteral("数字"));
}
