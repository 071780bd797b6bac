#pragma once

#include "xls/export/plan.h"

namespace xlsexport {

// Collects the objects, lines and nested reports of the layout, and leaves out what the sheet will not show.
void of_scanlayout(Plan &plan);

} // namespace xlsexport
