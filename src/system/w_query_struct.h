#pragma once

#include "runtime/data/database.h"

// Asks what is to be made, and how many: a finished good with a bill of materials in "spmcfl" and
// the number of units in "sl".
std::optional<Record> w_query_struct(const Record &arguments);
