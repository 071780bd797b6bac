#pragma once

#include "runtime/data/rows.h"

// Describes a modal list from which the user picks one record with Enter or a double-click.
struct ChooserFrame {
    QString name; // This becomes the window's object name.
    QString title;
    QString hint; // This line tells the user what to do.
    QList<Column> columns;
    QString query;             // It binds the account set and a search pattern such as "%text%".
    QStringList sortedBy = {}; // Without these columns the rows stay in the order of the query.
    QString pattern;           // The list opens with this search pattern.
    QString current = {};      // A list without a search box opens on the row with this text.
    bool searches = true;      // The window has a search box.
    bool enterPicks = true;
    QStringList picking = {}; // A double-click picks only in these columns, or in all if empty.
    bool opensEmpty = false;  // If false, the window doesn't open when the first search finds nothing.
    QString whenEmpty = {};   // This message, if any, is shown instead.
    QStringList hidden = {};  // The current operator may not see these columns.
};

// Returns the chosen row with its "id", and in "column" the name of the column that it was picked in. Returns
// nothing if the user cancels.
std::optional<Record> choose(const ChooserFrame &frame);
