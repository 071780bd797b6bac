/*
 * Turns the areas wished for with add() into real ones on the sheet. make() unites wishes that
 * begin in the same cell, lets each grow from there as far as the cells are free, and records it
 * in m_taken, which holds back the areas after it. The values must be in their cells before make()
 * runs, because they are what limits the growth. Both lists are empty afterwards, so the object
 * can serve the next band.
 */
#include "xls/export/areas.h"

#include "xls/export/looks.h"
#include "xls/n_xls_worksheet.h"

namespace xlsexport {

bool holdsValue(n_xls_worksheet &sheet, int row, int column)
{
    // A missing cell and one with neither text nor number count as empty, but a number 0 is a
    // value.
    const n_xls_cell *cell = sheet.of_find_cell(row, column);
    if (!cell)
        return false;
    const QString *text = std::get_if<QString>(&cell->value);
    return text ? !QStringView(*text).trimmed().isEmpty() : std::holds_alternative<double>(cell->value);
}

bool Areas::isTaken(int row, int column) const
{
    // A row can have several areas. Both columns of a range belong to it.
    const auto [begin, end] = m_taken.equal_range(row);
    return std::any_of(begin, end, [column](auto area) { return area.first <= column && column <= area.second; });
}

bool Areas::isFree(const Span &span)
{
    for (int row = span.startrow; row <= span.endrow; ++row) {
        for (int column = span.startcol; column <= span.endcol; ++column) {
            if (isTaken(row, column) || holdsValue(m_sheet, row, column))
                return false;
        }
    }
    return true;
}

// The area grows from its first cell, to the right and then downwards, for as long as the cells are free.
Span Areas::freePartOf(const Span &wanted)
{
    // The first cell is not tested for a value, since it may hold the item's own. If another area
    // has it, the single cell goes back and make() skips it.
    Span area = {wanted.startrow, wanted.startrow, wanted.startcol, wanted.startcol};
    if (isTaken(area.startrow, area.startcol))
        return area;
    // Width is settled in the first row alone, and every further row must then be free over that
    // full width. With 4 columns and 3 rows wanted and a value in the last column of the second
    // row, the area is 4 columns wide but only one row high.
    while (area.endcol < wanted.endcol && isFree({area.startrow, area.endrow, area.endcol + 1, area.endcol + 1}))
        ++area.endcol;
    while (area.endrow < wanted.endrow && isFree({area.endrow + 1, area.endrow + 1, area.startcol, area.endcol}))
        ++area.endrow;
    return area;
}

// Replaces the areas that begin in the same cell by one that covers them all.
static std::vector<Areas::Area> united(std::vector<Areas::Area> areas)
{
    // Sorting brings equal beginnings together, so comparing with the last result is enough. It
    // also gives areas further up, then further left, the first claim on free cells.
    sortBy(areas, [](const Span &area) { return std::pair(area.startrow, area.startcol); });
    std::vector<Areas::Area> result;
    for (const Areas::Area &area : areas) {
        if (result.empty() || result.back().startrow != area.startrow || result.back().startcol != area.startcol)
            result.push_back(area);
        Areas::Area &both = result.back();
        both.endrow = qMax(both.endrow, area.endrow);
        both.endcol = qMax(both.endcol, area.endcol);
        both.merged |= area.merged;
        both.box |= area.box;
    }
    return result;
}

void Areas::make()
{
    if (m_wanted.empty())
        return;
    for (const Area &wanted : united(std::exchange(m_wanted, {}))) {
        const Span area = freePartOf(wanted);
        if (area.isOneCell())
            continue;
        // The first cell keeps the extent even if the area isn't merged.
        n_xls_cell &first = m_sheet.of_get_cell(area.startrow, area.startcol);
        first.ii_lastrow = area.endrow;
        first.ii_lastcol = area.endcol;
        if (wanted.merged)
            m_sheet.of_merge_cells(area.startrow, area.startcol, area.endrow, area.endcol);
        // Entered only now, so that the area did not get in its own way while growing.
        for (int row = area.startrow; row <= area.endrow; ++row)
            m_taken.insert(row, {area.startcol, area.endcol});

        // An area takes its right and bottom lines from its last cell, which must not undo a box.
        if (n_xls_cell *last = wanted.box ? m_sheet.of_find_cell(area.endrow, area.endcol) : nullptr) {
            // Raises the two lines to at least Thin and leaves a higher value alone.
            n_xls_format &format = *last->inv_format;
            format.ii_right = qMax<int>(format.ii_right, Border::Thin);
            format.ii_bottom = qMax<int>(format.ii_bottom, Border::Thin);
        }
    }
    // Row numbers of this round must not block areas of the next.
    m_taken.clear();
}

} // namespace xlsexport
