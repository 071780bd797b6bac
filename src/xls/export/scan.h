#pragma once

#include "xls/export/plan.h"

namespace xlsexport {

// Collects the objects, lines and nested reports of the layout, and leaves out what the sheet will not show.
void scanLayout(Plan &plan);

} // namespace xlsexport
