#pragma once

#include "runtime/data/database.h"

// The barcode scan entry. Each call answers the next scanned goods (a catalogue row with its barcode
// in "sptm"), or nothing once the window was closed. The window stays in front as long as its opener
// keeps asking:
//
//     while (const auto goods = choose("w_sptm_query"))
//         addLine(*goods);
std::optional<Record> w_sptm_query(const Record &arguments = {});
