#pragma once

#include <QHash>

class n_xls_workbook;

// Gives the colours of a report their places in a workbook's palette.
// A report's colour is 0xBBGGRR, transparent, or names a colour of the system.
class n_dwr_colors
{
public:
    static constexpr qint32 transparent = 0x20000000;

    explicit n_dwr_colors(n_xls_workbook &workbook) : inv_workbook(workbook) {}

    // The colour itself, when the report names one of the system.
    static qint32 of_getrgb(qint32 color);

    // The palette index. A new colour gets a place of its own; when all are taken, the most similar one.
    int of_getcolorindex(qint32 color);

private:
    n_xls_workbook &inv_workbook;
    QHash<qint32, int> indexes;
};
