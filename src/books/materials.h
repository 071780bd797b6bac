#pragma once

#include "runtime/data/database.h"

// What so many units of a finished good are made of: a line for each material of its bill, with the
// columns that a document's lines have (splb spmc spbh ggdw spys sptm ggxh spjj) and the quantity in
// "jhsl". The finished good and the number of units are what the chooser "w_query_struct" answers, in
// "spmcfl" and "sl".
Records materialsFor(const QString &spmcfl, Decimal units);
