#pragma once

#include <functional>

class QWidget;

// Escape also leaves finders, cells and the input method, so one press too many comes naturally. It therefore
// closes no window that holds unsaved work. These functions find that work in the controls themselves, so a new
// window needs no code for it.

// Returns true if a grid has pending changes, or if a box holds anything else than it did at markStored().
// Text that is still being typed counts.
bool holdsUnsavedWork(const QWidget *widget);

// Notes that the boxes in the widget hold nothing unsaved now. Opening a window does this. A window does it again
// when it stays open after a save, or when it fills its boxes with another stored row.
void markStored(QWidget *widget);

// Runs a change that nobody made in the window, such as a renaming elsewhere. A box that held nothing unsaved before
// holds nothing unsaved afterwards.
void changeStored(QWidget *widget, const std::function<void()> &change);

// Marks a box or a whole window in which the user only chooses what to see. It never holds unsaved work.
void markStoresNothing(QWidget *widget);
