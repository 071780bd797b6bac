#pragma once

#include "xls/export/plan.h"

namespace xlsexport {

// Gives every object and line its rows and columns. The plan must have its columns.
void of_buildcells(Plan &plan);

} // namespace xlsexport
