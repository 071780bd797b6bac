#pragma once

#include <QString>

class Grid;

// The find pop-up: asks for a text and goes to the first row that matches it. A goods name ("spmc")
// or a party's ("khmc") contains the text, a document number ("bh") equals it.
void findRow(Grid &grid, const QString &column);
