#pragma once

#include "books/columns.h"

class ChoiceBox;
class Grid;

// These make an open window follow a renaming in the stored documents. Otherwise saving the window would bring
// the old name back. The update does not count as a change by the user.

void followRenames(Rows &rows, const QString &table, QWidget *view); // The rows belong to this table.
void followRenames(Grid &grid, const QString &table);                // Updates its rows and its drop-down lists.
void followRenames(ChoiceBox &box, Role role);                       // Updates its text and its list.
