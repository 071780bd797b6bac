#pragma once

#include "xls/export/areas.h"
#include "xls/export/contents.h"
#include "xls/export/looks.h"
#include "xls/export/runs.h"

namespace xlsexport {

// Holds what all the bands of an export write to.
struct Sheet {
    const Plan &plan;
    n_xls_worksheet &cells;
    n_dwr_colors &colours;
    Areas areas{cells};
    std::vector<Span> blocks = {}; // These are the runs of repeated values that have ended.
};

// Writes one band, of the main report or a nested one, each time that the band occurs.
class BandWriter
{
public:
    BandWriter(Sheet &sheet, const Report &report, const Band &band, Runs &runs);

    // Writes the band below the first `above` rows of the sheet, and returns the number of rows that it takes.
    int of_writeband(const PageRow &row, int above);

private:
    // Keeps what writing an object finds out once and needs in every row.
    struct Writable {
        const Object &object;
        std::optional<ContentReader> reader = {};
        std::optional<Lettering> fixedLettering = {};
        Painter<ItemLook> painter = {};
    };

    void layGround(const PageRow &row, int above);
    void writeObject(Writable &writable, const PageRow &row, int above);
    void join(n_xls_cell &cell, const Object &object, const Content &content, bool occupied);
    void drawLines(int above);

    Sheet &m_sheet;
    const Report &m_report;
    const Band &m_band;
    Runs &m_runs;
    std::vector<Writable> m_objects;
    Painter<Fill> m_groundPainter;
    QHash<int, Painter<Border>> m_linePainters;  // Each column has its own.
    QHash<const n_xls_cell *, QString> m_joined; // These are the texts so far of the cells that items share.
};

} // namespace xlsexport
