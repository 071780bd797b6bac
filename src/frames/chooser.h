#pragma once

#include "runtime/rows.h"

#include <functional>

// A modal list from which one record is chosen.
struct ChooserFrame {
    QString title;
    QList<Column> columns;
    std::function<Records(const QString &pattern)> find; // the rows for a search text, such as "%text%"
    QString pattern = {};            // the first search text
    bool searches = true;            // with a box to search in
    bool enterPicks = true;
    QStringList picking = {};        // columns whose double-click picks; empty: all of them
    QString whenEmpty = {};          // said under an empty list
    QStringList hidden = {};         // columns this operator doesn't see
};

// The chosen record, with the name of the column it was picked by in "column"; nothing when the
// list was left without a choice.
std::optional<Record> choose(const ChooserFrame &frame);
