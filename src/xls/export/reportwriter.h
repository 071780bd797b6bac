#pragma once

#include "xls/export/plan.h"

class n_dwr_colors;
class n_xls_worksheet;

namespace xlsexport {

// Writes all bands of the report in printing order, and frames its table. It stops as soon as the sheet is full.
void writeReport(const Plan &plan, n_xls_worksheet &cells, n_dwr_colors &colours);

} // namespace xlsexport
