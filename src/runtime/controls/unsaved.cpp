/*
 * Tells whether boxes hold unsaved work by comparing what each one shows with a copy kept in a
 * dynamic property on that same widget. Marking and checking walk the child widgets in the same
 * way, and both stop at a widget marked as storing nothing. A text box that was never marked has
 * no copy, so it counts as unsaved even when empty.
 */
#include "runtime/controls/unsaved.h"

#include "runtime/controls/grid.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <algorithm>

namespace {

// These name properties of the widgets.
const char *const StoredContents = "storedContents";
const char *const StoresNothing = "storesNothing";

// A date box counts by the line edit inside it, which also shows a date that is only half typed.
QVariant contentsOf(const QWidget *widget)
{
    if (const auto *line = qobject_cast<const QLineEdit *>(widget))
        return line->text();
    if (const auto *choice = qobject_cast<const QComboBox *>(widget))
        return choice->currentText();
    if (const auto *text = qobject_cast<const QPlainTextEdit *>(widget))
        return text->toPlainText();
    if (const auto *tick = qobject_cast<const QAbstractButton *>(widget); tick && tick->isCheckable())
        return tick->isChecked();
    // Plain containers end up here. The invalid value equals a property that was never set, so
    // only their children decide.
    return {};
}

// Leaves out the pop-up lists, calendars and dialogs that belong to the widget.
QWidgetList partsOf(const QWidget *widget)
{
    QWidgetList parts = widget->findChildren<QWidget *>(Qt::FindDirectChildrenOnly);
    parts.removeIf([](const QWidget *part) { return part->isWindow(); });
    return parts;
}

} // namespace

bool holdsUnsavedWork(const QWidget *widget)
{
    if (widget->property(StoresNothing).toBool())
        return false;
    // A grid answers from its own state, so stored copies inside it play no part.
    if (const auto *grid = qobject_cast<const Grid *>(widget))
        return grid->isTyping() || grid->rows().hasChanges();
    return contentsOf(widget) != widget->property(StoredContents) ||
           std::ranges::any_of(partsOf(widget), holdsUnsavedWork);
}

void markStored(QWidget *widget)
{
    if (widget->property(StoresNothing).toBool())
        return;
    widget->setProperty(StoredContents, contentsOf(widget));
    std::ranges::for_each(partsOf(widget), markStored);
}

void changeStored(QWidget *widget, const std::function<void()> &change)
{
    QWidgetList untouched = widget->findChildren<QWidget *>() << widget;
    // This must run before the change. If "A" was stored and is shown, a renaming to "B" stores
    // "B", but a typed "C" keeps "A" and stays unsaved.
    untouched.removeIf([](const QWidget *box) { return contentsOf(box) != box->property(StoredContents); });
    change();
    // The list holds plain pointers, so the change must not delete these boxes.
    for (QWidget *box : std::as_const(untouched))
        box->setProperty(StoredContents, contentsOf(box));
}

void markStoresNothing(QWidget *widget)
{
    widget->setProperty(StoresNothing, true);
}
