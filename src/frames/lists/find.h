#pragma once

#include <QString>

class Grid;
class Rows;

// Returns the row with this name, in small or capital letters, or -1 if there is none. An empty name finds none.
int rowNamed(const Rows &rows, const QString &column, const QString &name);

// Asks for a text in the find pop-up and moves to the row that has it in the column. If there is none, the first goods
// name ("spmc") or party's name ("khmc") that contains the text is taken, but no part of a document number ("bh").
void findRow(Grid &grid, const QString &column);

// Offers the parties whose names contain what is typed in "khmc" of the row, when there are any. Puts the chosen name
// there and returns true, or returns false if nobody chose one.
bool completeParty(Rows &rows, int row);
