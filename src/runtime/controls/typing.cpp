#include "runtime/controls/typing.h"

#include "runtime/controls/questions.h"
#include "runtime/controls/scanbarrier.h"
#include "runtime/controls/spelling.h"
#include "runtime/data/decimal.h"

#include <QApplication>
#include <QFocusEvent>
#include <QPointer>
#include <QWidget>
#include <QWindow>

namespace {

// Swallows the press of a mouse button that Qt is just delivering.
class PressStopper : public QObject
{
public:
    PressStopper()
    {
        qApp->installEventFilter(this);
        deleteLater();
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
        if (isPress)
            qApp->removeEventFilter(this);
        return isPress;
    }
};

void comeBackTo(QWidget *control, bool fromClick)
{
    if (fromClick)
        new PressStopper;
    control->setFocus(Qt::TabFocusReason); // This selects the text.
    // Qt is still on its way to another control, and then gives the input method that one.
    QMetaObject::invokeMethod(
        control,
        [control] {
            if (control->hasFocus())
                emit control->window()->windowHandle()->focusObjectChanged(control);
        },
        Qt::QueuedConnection);
}

// A scanner types into whatever has the focus. Nobody types a number or a date that is as long as a barcode.
void refuse(const QString &text, const QString &message)
{
    constexpr int BarcodeLength = 12;
    const ScanBarrier barrier(text.size() < BarcodeLength ? ScanBarrier::Person : ScanBarrier::Scan);
    warn(message, QStringLiteral("提示"));
}

} // namespace

bool takeTypingIn(const QWidget *window)
{
    QWidget *focused = window->focusWidget();
    auto *control = dynamic_cast<TypedInto *>(focused);
    if (!control)
        return true;
    if (focused->hasFocus())
        Spelling::finish();
    return control->takeTyping();
}

bool takeTypingOnLeaving(QWidget *control, const QFocusEvent *event)
{
    if (event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason)
        return false;
    const QPointer<QWidget> alive = control;
    if (dynamic_cast<TypedInto *>(control)->takeTyping())
        return alive;
    if (alive && control->isVisible())
        comeBackTo(control, event->reason() == Qt::MouseFocusReason);
    return false;
}

QModelIndex typedChoice(const QAbstractItemModel &list, const QString &typed)
{
    for (const Qt::MatchFlag flag : {Qt::MatchExactly, Qt::MatchFixedString}) {
        const QModelIndexList found = list.match(list.index(0, 0), Qt::DisplayRole, typed, 1, flag);
        if (!found.isEmpty())
            return found.first();
    }
    return {};
}

void refuseTyping(const QString &text, const QString &wanted)
{
    refuse(text, QStringLiteral("“%1”不是有效的%2，请重新输入!").arg(text, wanted));
}

void refuseNumber(const QString &text, const QString &tooLarge)
{
    // A number just below the bound is refused if its box rounds it up.
    if (!tooLarge.isEmpty() && Decimal::isNumber(text))
        refuse(text, tooLarge);
    else if (Decimal::isNumber(text) && !Decimal::parse(text).rounded(0).isInRange())
        refuse(text, QStringLiteral("“%1”太大，数字必须小于100亿，请重新输入!").arg(text));
    else
        refuseTyping(text, QStringLiteral("数字"));
}
