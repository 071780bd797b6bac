#pragma once

#include "xls/export/plan.h"

namespace xlsexport {

// Decides the sheet's columns from the left edges of the objects and from the lines.
void buildColumns(Plan &plan);

// Gives the rows of each band their heights and backgrounds. The objects and lines must have their spans.
void buildRows(Plan &plan);

} // namespace xlsexport
