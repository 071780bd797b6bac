#pragma once

#include "runtime/data/database.h"

// The choosers of goods, parties, barcodes and prices. Each answers the chosen record.

// The goods and the parties whose names match a pattern such as "%text%"; a whole catalogue row.
std::optional<Record> w_ware_stock_spmc_find(const Record &arguments); // "spmc"
std::optional<Record> w_gysml_find(const Record &arguments);           // "khmc"

// For the goods named "spmc": one of its barcodes in "sptm" (the list opens on the line's present one), one of its
// three selling prices in "spsj", the price of one of its stock-ins in "spjj".
std::optional<Record> w_ware_stock_sptm_find(const Record &arguments);
std::optional<Record> w_commod_lsjchoose(const Record &arguments);
std::optional<Record> w_commod_cbjchoose(const Record &arguments);
