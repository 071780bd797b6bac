#pragma once

#include "xls/export/plan.h"

namespace xlsexport {

// Gives every object and line its rows and columns. The plan must have its columns.
void buildSpans(Plan &plan);

} // namespace xlsexport
