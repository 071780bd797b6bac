#pragma once

#include "books/columns.h"

class ChoiceBox;
class Grid;

// What is open while a name is changed in all documents follows it like the stored ones; saving it
// would otherwise bring the old name back. Following is no change that a person made.

void followRenames(Rows &rows, const QString &table); // the table that the rows belong to
void followRenames(Grid &grid, const QString &table); // its rows and its drop-down lists
void followRenames(ChoiceBox &box, Role role);        // its text and its list
