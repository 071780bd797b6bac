#pragma once

#include "books/documentmodel.h"
#include "runtime/controls/grid.h"

// Handles the entry of goods in a grid. A category narrows the list of names, a name or article number fills its
// line, and Enter after part of a name opens the finder. Enter on a name that is settled only moves on.
class GoodsLines : public QObject
{
public:
    // It calls `changed` after each change, so that the owner can recalculate the lines. `party` returns the
    // party whose earlier prices apply.
    GoodsLines(
        Grid &grid, DocumentModel &model, const std::function<void()> &changed,
        const std::function<QString()> &party = [] { return QString(); });

    void offerNames(); // Fills the columns' drop-down lists.

    static QString hint(const QString &column); // Returns "" if the column has no hint.

private:
    void follow(int row, const QString &column);
    void enter(int row, const QString &column, bool edited);

    Grid &m_grid;
    DocumentModel &m_model;
    std::function<void()> m_changed;
    std::function<QString()> m_party;
};
