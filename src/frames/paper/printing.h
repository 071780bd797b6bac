#pragma once

#include "runtime/paper/printer.h"

class Grid;

// Paper: everything that a window prints goes through these.

// Prints a list or report as it shows: its visible columns and its rows as filtered and sorted,
// with the title and, below it, the subtitle (the period, what was chosen). Opens the preview,
// from which it is printed.
void printList(const Grid &grid, const QString &title, const QString &subtitle = {});

// Prints a stored document of any kind, named by its text in the column "types", or shows it in the
// preview first.
void printDocument(const QString &types, const QString &number, bool preview = false);

// The same as pages, for those who want them elsewhere; none when there is no such document.
Printable listPages(const Grid &grid, const QString &title, const QString &subtitle = {});
std::optional<Printable> documentPages(const QString &types, const QString &number);
