#pragma once

#include "runtime/data/database.h"

// Returns the materials needed for some units of a finished product, one line per entry in its bill of materials.
// The lines have the columns of document lines (splb spmc spbh ggdw spys sptm ggxh spjj) and the quantity in
// "jhsl". Their price is what one more piece costs, and the bill's only where that is 0, because a bill keeps the
// prices of its day. The chooser "w_query_struct" supplies the two arguments as "spmcfl" and "sl".
Records materialsFor(const QString &spmcfl, Decimal units);

// Returns what the materials of one unit cost at the prices in these lines. A cost that is too large throws.
Decimal costOf(const Records &materials);
