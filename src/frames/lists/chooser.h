#pragma once

#include "runtime/data/rows.h"

// A modal list from which one record is chosen, with Enter or a double-click.
struct ChooserFrame {
    QString name; // the window's own name
    QString title;
    QString hint; // the line that tells what to do
    QList<Column> columns;
    QString query;             // its two values are the account set and a search text, such as "%text%"
    QStringList sortedBy = {}; // Without these columns the rows stay in the order of the query.
    QString pattern;           // the first search text
    bool searches = true;      // with a box to search in
    bool enterPicks = true;
    QStringList picking = {}; // columns whose double-click picks; empty: all of them
    bool opensEmpty = false;  // otherwise nothing is shown when the first search finds nothing
    QString whenEmpty = {};   // but this is said, if it is a text
    QStringList hidden = {};  // columns this operator doesn't see
};

// The chosen row, with its "id" and the name of the column it was picked by in "column"; nothing
// when the list was left without a choice.
std::optional<Record> choose(const ChooserFrame &frame);
