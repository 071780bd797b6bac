/*
 * Compares each value with the open run of its object and turns finished runs into blocks of
 * cells.
 */
#include "xls/export/runs.h"

#include "xls/export/areas.h"

namespace xlsexport {

bool Runs::repeats(const Object &object, const n_xls_cell::Value &value, int above)
{
    const Run begun = {&object, value, above + object.startrow};
    Run *run = firstOf(m_open, [&](const Run &open) { return open.object == &object; });
    if (!run) {
        m_open.push_back(begun);
        return false;
    }
    if (run->value == value)
        return true;
    // The new run takes the old one's place before anything is erased, since endFrom() may move
    // the runs that the pointer leads to. Starting one column further right keeps the new run
    // open.
    end(std::exchange(*run, begun), above);
    endFrom(object.startcol + 1, above);
    return false;
}

// A block reaches down to the last row written, unless another item stands in its column.
void Runs::end(const Run &run, int above)
{
    // A run begun in row 5 with 8 rows written becomes rows 5 to 8, if no value stands below it. A
    // single row makes no block.
    Span block = {run.beginrow, run.beginrow, run.object->startcol, run.object->endcol};
    while (block.endrow < above && !holdsValue(m_sheet, block.endrow + 1, block.startcol))
        ++block.endrow;
    if (block.endrow > block.startrow)
        m_blocks.push_back(block);
}

void Runs::endFrom(int column, int above)
{
    const auto ends = [column](const Run &run) { return run.object->startcol >= column; };
    for (const Run &run : m_open) {
        if (ends(run))
            end(run, above);
    }
    std::erase_if(m_open, ends);
}

} // namespace xlsexport
