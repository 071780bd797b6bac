#pragma once

#include "xls/export/options.h"

struct PageLayout;

// Exports a report as a workbook with one sheet that is laid out like the report. It never changes the layout.
//
//     n_cst_xlsexport exporter;
//     exporter.of_setoption1(2);
//     exporter.of_export(&layout, path);
//
// An export first makes a plan (plan.h) and then writes the rows. Each step has a file in this folder:
//
//     scan          collects the items that the sheet will show
//     grid          decides the columns, and later the heights of the rows
//     spans         gives each item and line its cells
//     placing       places the captions and the nested reports
//     reportwriter  goes through the bands in printing order and frames the table
//     bandwriter    writes the cells of one band, with contents, looks, runs and areas
//     pagesetup     sets the column widths and the page
class n_cst_xlsexport
{
public:
    // Asks before it replaces a file, and tells the user how the export went. Returns 1 if the file was stored.
    // Otherwise it returns -1, and an existing file is as it was.
    int of_export(const PageLayout *layout, const QString &path) const;

    // options.h explains the options.
    void of_setoption1(int titleRows) { m_options.titleRows = titleRows; }
    void of_setoption2(bool stretchCaptions, const QString &firstCaption);
    void of_setoption3(bool frame, const QString &firstFramed, const QString &lastFramed);
    void of_settableframe(bool frame) { m_options.frame = frame; }
    void of_setgroupbreaks(bool breaks) { m_options.groupBreaks = breaks; }
    void of_setlinecolumns(bool on) { m_options.lineColumns = on; }
    void of_setlinetag(const QString &tag) { m_options.lineTag = tag; }
    void of_settolerance(int x, int y); // A value below 1 leaves that tolerance as it is.
    void of_setprogress(const QString &window, const QString &text);
    void of_setopenafter(bool offer) { m_options.openAfter = offer; }
    void setFirstColumn(int column) { m_options.firstColumn = column; }

private:
    xlsexport::Options m_options;
};
