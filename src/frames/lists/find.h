#pragma once

#include <QString>

class Grid;
class Rows;

// Asks for a text in the find pop-up and moves to the first matching row. A goods name ("spmc") or a party's name
// ("khmc") must contain the text, and a document number ("bh") must equal it.
void findRow(Grid &grid, const QString &column);

// Offers the parties whose names contain what is typed in "khmc" of the row, when there are any, and
// puts the chosen name there.
void completeParty(Rows &rows, int row);
