#pragma once

#include "xls/export/plan.h"

class n_xls_worksheet;

namespace xlsexport {

// Gives the sheet its column widths, title rows, paper, print scale and margins.
void setUpSheet(const Plan &plan, n_xls_worksheet &sheet);

} // namespace xlsexport
