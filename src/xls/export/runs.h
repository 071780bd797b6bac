#pragma once

#include "xls/export/plan.h"
#include "xls/n_xls_cell.h"

class n_xls_worksheet;

namespace xlsexport {

// Follows the sparse columns of a report, which show a value only in the first of the rows that repeat it.
// When such a run ends, its cells are added to the blocks, inside which the frame has no horizontal lines.
class Runs
{
public:
    Runs(n_xls_worksheet &sheet, std::vector<Span> &blocks) : m_sheet(sheet), m_blocks(blocks) {}

    // Returns true if the value continues the object's run. Otherwise it begins a new run, and the runs further
    // right end as well. `above` is the number of sheet rows above the band.
    bool repeats(const Object &object, const n_xls_cell::Value &value, int above);
    void endAll(int above) { endFrom(1, above); }

private:
    struct Run {
        const Object *object;
        n_xls_cell::Value value;
        int beginrow;
    };
    void end(const Run &run, int above);
    void endFrom(int column, int above);

    n_xls_worksheet &m_sheet;
    std::vector<Span> &m_blocks;
    std::vector<Run> m_open;
};

} // namespace xlsexport
