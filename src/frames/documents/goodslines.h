#pragma once

#include "books/documentmodel.h"
#include "runtime/controls/grid.h"

// Typing goods into the lines of a grid: a category narrows the names, a name or article number
// fills its line, a part of a name opens the finder.
class GoodsLines : public QObject
{
public:
    // After each change the lines are the owner's to recompute. The party's earlier prices count.
    GoodsLines(
        Grid &grid, DocumentModel &model, const std::function<void()> &changed,
        const std::function<QString()> &party = [] { return QString(); });

    void offerNames(); // the drop-down lists

    static QString hint(const QString &column); // empty when there is none

private:
    void follow(int row, const QString &column);
    void enter(int row, const QString &column, bool edited);

    Grid &m_grid;
    DocumentModel &m_model;
    std::function<void()> m_changed;
    std::function<QString()> m_party;
};
