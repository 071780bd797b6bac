#pragma once

#include "books/columns.h"

class ChoiceBox;
class Grid;
class TypedInto;

// A window registers each control in which somebody types names. Two things then keep one name from becoming two:
// - A typed name loses the blanks at its ends, as typedName says.
// - The control follows a renaming in the stored documents. Otherwise saving the window would bring the old name back.
//   The update does not count as a change by the user.

void holdNames(Grid &grid, const QString &table); // The grid edits rows of this table. Its drop-down lists follow too.
void holdNames(ChoiceBox &box, Role role);        // Its list follows too.

void followRenames(Rows &rows, const QString &table, QWidget *view); // The rows belong to this table.
void tidyNames(TypedInto &box, Role role); // Does only the first, for a box whose text isn't kept.
