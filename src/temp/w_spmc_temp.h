#pragma once

#include "runtime/data/database.h"

// The goods editor: enters a new goods item with its barcodes, or changes the stored one whose "id"
// is given. Answers its catalogue row as it is stored now.
std::optional<Record> w_spmc_temp(const Record &arguments);
