#pragma once

#include "runtime/data/rows.h"

// Barcodes and bills of materials keep copies of what the catalogue says of their goods.

// Writes name, attributes and purchase price of the goods, a catalogue row, into a row.
void copyGoods(Rows &rows, int row, const Record &goods);

// Lets a person choose among the goods whose names contain the text.
std::optional<Record> findGoods(const QString &text);
