#pragma once

#include "runtime/paper/pages.h"

// Lays out the columns as a table across the page. The captions go at the bottom of the header band, a row in the
// detail band and the sums in the summary and in the trailer of each group. Each column is as wide as its content
// needs. If the paper is too narrow, texts wrap first and then the font shrinks.
void addTable(PageLayout &layout, const QStringList &summed);

// Lays out the same table for a workbook, where there is room to spare and the sheet draws the lines. Each column is as
// wide as its content needs at the normal font size, and they grow alike until the table has the least width. Returns
// the table's width.
int addSheetTable(PageLayout &layout, const QStringList &summed, int leastWidth);

// Returns the width that the table needs at the normal font size.
int wishedWidth(const PageLayout &layout);
