#pragma once

#include "xls/export/plan.h"

namespace xlsexport {

// Decides the sheet's columns from the left edges of the objects and from the lines.
void of_buildcolumns(Plan &plan);

// Gives the rows of each band their heights and backgrounds. The objects and lines must have their spans.
void of_buildrows(Plan &plan);

} // namespace xlsexport
