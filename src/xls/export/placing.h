#pragma once

#include "xls/export/plan.h"

namespace xlsexport {

// Finds the row in which the captions begin, and stretches them if the options ask for it.
void placeCaptions(Plan &plan);

// Puts the objects of each band into the order in which they are written, which is from left to right.
void orderObjects(Plan &plan);

// Decides where in its band each nested report begins.
void placeNestedReports(Plan &plan);

} // namespace xlsexport
