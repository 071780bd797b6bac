#pragma once

#include "xls/export/plan.h"

class n_xls_worksheet;

namespace xlsexport {

// Tells whether the sheet shows anything at this place. Mere blanks do not count.
bool holdsValue(n_xls_worksheet &sheet, int row, int column);

// Collects the areas that the items of a band ask for, and makes them once all values stand in their cells.
// Items that begin in one cell get one area. An area stops short of any other area and of any other value.
class Areas
{
public:
    explicit Areas(n_xls_worksheet &sheet) : m_sheet(sheet) {}

    struct Area : Span {
        bool merged = false; // Otherwise the cells only look alike.
        bool box = false;
    };
    void add(const Area &area) { m_wanted.push_back(area); }
    void make();

private:
    bool isTaken(int row, int column) const;
    bool isFree(const Span &span);
    Span freePartOf(const Span &wanted);

    n_xls_worksheet &m_sheet;
    std::vector<Area> m_wanted;
    QMultiHash<int, std::pair<int, int>> m_taken; // It maps a row to the first and last columns of its areas.
};

} // namespace xlsexport
