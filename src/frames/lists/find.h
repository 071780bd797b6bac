#pragma once

#include <QString>

class Grid;
class Rows;

// The find pop-up: asks for a text and goes to the first row that matches it. A goods name ("spmc")
// or a party's ("khmc") contains the text, a document number ("bh") equals it.
void findRow(Grid &grid, const QString &column);

// Offers the parties whose names contain what is typed in "khmc" of the row, when there are any, and
// puts the chosen name there.
void completeParty(Rows &rows, int row);
