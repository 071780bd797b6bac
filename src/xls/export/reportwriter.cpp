/*
 * Writes the report from top to bottom by following the page steps of its layout and handing each
 * band to its writer. The number of rows used so far is the thread through it all: each band
 * begins below it and then moves it on. Nested reports have writers of their own, which share the
 * sheet and its blocks with the main one. The frame is drawn after the body, when the bounds of
 * the table are known, and before the footer, which stays outside it.
 */
#include "xls/export/reportwriter.h"

#include "xls/export/bandwriter.h"
#include "xls/n_xls_worksheet.h"

#include <map>

namespace xlsexport {
namespace {

// These sheet rows bound the table. They are found while the main report is written, and are 0 until then.
struct Table {
    int firstRow = 0;
    int firstDetailRow = 0;
    int lastRow = 0;
};

// Writes the bands of the main report, or those of a nested one each time that it occurs.
class ReportWriter
{
public:
    // The main report is recognised by its address, so it must be the very object in the plan and
    // not a copy.
    ReportWriter(Sheet &sheet, const Report &report)
        : m_sheet(sheet), m_options(sheet.plan.options), m_report(report), m_isMain(&report == &sheet.plan.main),
          m_runs(sheet.cells, sheet.blocks), m_table{.firstRow = sheet.plan.tableFirstRow}
    {
    }

    // Writes from the header to the summary, below the first `above` rows. Returns the last row written.
    int writeBody(const PageLayout &data, int above)
    {
        // Without rows this is -1, and the header is then written with row -1 as well.
        const int last = int(data.rows.size()) - 1;
        m_written = above;
        write(m_report.header, {&data, qMin(0, last), 0, last});
        for (const PageStep &step : sheetSteps(data)) {
            if (!m_sheet.cells.of_fits())
                break;
            writeStep(step, data);
        }
        return m_written;
    }

    // Must come after writeBody(), whose last row it continues from.
    void writeFooter(const PageLayout &data)
    {
        const int last = int(data.rows.size()) - 1;
        write(m_report.footer, {&data, last, 0, last});
    }

    const Table &table() const { return m_table; }

private:
    // Unlike a printout, a sheet without rows still shows its group trailers.
    static QList<PageStep> sheetSteps(const PageLayout &data)
    {
        // Each trailer is put in front of the one before, so with two groups trailer 1 comes
        // before trailer 0. Row -1 equals the index of the last row here, which lets writeStep()
        // accept them.
        QList<PageStep> all = steps(data);
        for (int group = 0; data.rows.isEmpty() && group < data.groups.size(); ++group)
            all.prepend({PageStep::GroupTrailer, group, -1});
        return all;
    }

    // A single group that asks for new pages is written as if the groups did not break.
    bool breaksGroups(const PageLayout &data) const
    {
        return !m_isMain || (m_options.groupBreaks && !(data.groups.size() == 1 && data.groups[0].newPage));
    }

    void writeStep(const PageStep &step, const PageLayout &data)
    {
        // Where several rows stand side by side, a group can only begin with the first of them.
        const auto beginsDetail = [&](int row) { return row % qMax(1, data.rowsPerDetail) == 0; };
        const PageRow row = {&data, step.row, step.first, step.last};
        switch (step.type) {
        case PageStep::GroupHeader:
            // Nested reports write no group headers, though they do write their trailers.
            if (m_isMain && beginsDetail(step.row))
                beginGroup(step.group, row);
            break;
        case PageStep::Detail:
            if (beginsDetail(step.row))
                write(m_report.detail, row);
            break;
        case PageStep::GroupTrailer:
            // A trailer waits until the rows side by side are complete. With three to a detail, it
            // can follow row 2, since row 3 begins the next one, but not row 1 unless that is the
            // last.
            if (step.row == data.rows.size() - 1 || (breaksGroups(data) && beginsDetail(step.row + 1)))
                writeGroupBand(m_report.groupTrailers[step.group], row);
            break;
        case PageStep::Summary:
            // The runs end before the summary is written, or their blocks could reach down into
            // it.
            m_runs.endAll(m_written);
            write(m_report.summary, row);
        }
    }

    void beginGroup(int group, const PageRow &row)
    {
        const bool breaks = breaksGroups(*row.layout);
        // The break is set before the header is written, so that the header opens the new page.
        if (breaks && row.layout->groups[group].newPage)
            m_sheet.cells.of_add_hpagebreak(m_written);
        // With titleRows at 1 the group headers belong to the repeated title rows, so only those
        // of the first row are written.
        if (row.row == 0 || (breaks && m_options.titleRows != 1))
            writeGroupBand(m_report.groupHeaders[group], row);
    }

    void writeGroupBand(const Band &band, const PageRow &row)
    {
        // A band without height is skipped before the runs are touched, so a run of repeated
        // values goes on across it.
        if (band.source->height <= 0)
            return;
        m_runs.endAll(m_written);
        write(band, row);
    }

    void write(const Band &band, const PageRow &row)
    {
        // Each band gets its writer at the first use and keeps it for all later rows.
        BandWriter &writer = m_bands.try_emplace(&band, m_sheet, m_report, band, m_runs).first->second;
        // Nested reports and the band's own objects start from the same row. So the count may move
        // on only at the end, to the lower of the two, and markTable() still needs the old one.
        const int nestedEnd = of_writenested(band, row);
        const int ownEnd = m_written + writer.of_writeband(row, m_written);
        if (m_isMain) {
            m_sheet.areas.make();
            markTable(band);
        }
        m_written = qMax(nestedEnd, ownEnd);
    }

    // Returns the last row of the longest nested report.
    int of_writenested(const Band &band, const PageRow &row)
    {
        // Suppose 10 rows are used. A first report with rowsAbove 3 starts below row 13. If it
        // ends in row 18, a follower starts below that, and one beside the follower, with
        // rowsAbove 0, keeps the same start.
        int above = m_written, end = m_written;
        for (const NestedReport &nested : band.nested) {
            if (nested.follows)
                above = end;
            else if (nested.rowsAbove > 0)
                above = m_written + nested.rowsAbove;
            // The layout is copied because its rows are replaced for this one row of the outer
            // report.
            PageLayout data = *nested.report->layout;
            if (nested.item->reportRows)
                data.rows = nested.item->reportRows(row);
            std::unique_ptr<ReportWriter> &writer = m_nested[&nested];
            if (!writer)
                writer = std::make_unique<ReportWriter>(m_sheet, *nested.report);
            end = qMax(end, writer->writeBody(data, above));
        }
        return end;
    }

    void markTable(const Band &band)
    {
        const auto rowOf = [&](const Object *object) { return m_written + object->startrow; };
        const auto named = [&](const QString &name) {
            return name.isEmpty() ? nullptr : lastOf(band.objects, [&](const Object &o) { return o.name == name; });
        };
        // The first caption is the leftmost, as the objects are in writing order. A row set by the
        // plan is kept.
        if (band.role == Band::Header && m_table.firstRow == 0) {
            if (const Object *caption = firstOf(band.objects, [](const Object &o) { return o.name.endsWith("_t"); }))
                m_table.firstRow = rowOf(caption);
        }
        if (band.role == Band::Detail && m_table.firstDetailRow == 0 && !band.objects.empty())
            m_table.firstDetailRow = rowOf(&band.objects.front());
        // Items named in the options override what was found above. They are looked up each time a
        // band is written, so of several occurrences the last one counts.
        if (const Object *first = named(m_options.firstFramed))
            m_table.firstRow = rowOf(first);
        if (const Object *last = named(m_options.lastFramed))
            m_table.lastRow = rowOf(last);
    }

    Sheet &m_sheet;
    const Options &m_options;
    const Report &m_report;
    const bool m_isMain;
    Runs m_runs;
    Table m_table;
    int m_written = 0; // This many rows of the sheet are used.
    // Both maps use addresses in the plan as keys, so its bands and nested reports must not move
    // during the export.
    std::map<const Band *, BandWriter> m_bands;
    std::map<const NestedReport *, std::unique_ptr<ReportWriter>> m_nested;
};

void drawBorder(Sheet &sheet, const Span &span, const Border &border, std::vector<Painter<Border>> &painters)
{
    for (int row = span.startrow; row <= span.endrow; ++row) {
        for (int column = span.startcol; column <= span.endcol; ++column)
            painters[column - 1].paint(sheet.cells.of_get_cell(row, column), border);
    }
}

// Every cell of the table gets thin lines, except between the rows of a run of repeated values.
void frameTable(Sheet &sheet, const Table &table, int lastWritten)
{
    // There is one painter for each possible column, and column 1 uses the painter at index 0.
    std::vector<Painter<Border>> painters(n_xls_worksheet::mostColumns);
    const int first = table.firstRow > 0 ? table.firstRow : table.firstDetailRow;
    const int last = table.lastRow > 0 ? table.lastRow : lastWritten;
    // A table of a single row gets no frame, nor does one whose beginning was never found.
    if (first > 0 && first < last)
        drawBorder(sheet, {first, last, sheet.plan.firstcol, sheet.plan.lastcol()}, {Border::AllSides}, painters);

    // An inner line belongs to the cells on both sides of it, so both edges are cleared. For a
    // block in rows 5 to 8, rows 5 to 7 lose the bottom edge and rows 6 to 8 the top edge. The
    // outer edges stay. This must follow the frame, which would draw the lines again.
    for (const Span &block : sheet.blocks) {
        const Span upper = {block.startrow, block.endrow - 1, block.startcol, block.endcol};
        drawBorder(sheet, upper, {Qt::BottomEdge, Border::None}, painters);
        drawBorder(sheet, upper.below(1), {Qt::TopEdge, Border::None}, painters);
    }
}

} // namespace

void writeReport(const Plan &plan, n_xls_worksheet &cells, n_dwr_colors &colours)
{
    Sheet sheet = {plan, cells, colours};
    ReportWriter writer(sheet, plan.main);
    const int written = writer.writeBody(*plan.main.layout, 0);
    // A full sheet gets neither frame nor footer.
    if (!cells.of_fits())
        return;
    if (plan.options.frame || plan.isGrid())
        frameTable(sheet, writer.table(), written);
    writer.writeFooter(*plan.main.layout);
}

} // namespace xlsexport
