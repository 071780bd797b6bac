#pragma once

#include "runtime/paper/printer.h"

class Grid;

// Windows do all their printing through these functions.

// Opens the print preview of a list or report as it appears on screen, with its visible columns and its rows as
// filtered and sorted. The subtitle goes below the title and usually states the period and the criteria.
void printList(const Grid &grid, const QString &title, const QString &subtitle = {});

// Prints a stored document of any kind, named by its text in the column "types", or shows it in the
// preview first.
void printDocument(const QString &types, const QString &number, bool preview = false);

// These return the same printouts without printing them. documentPages returns nothing if there is no such
// document.
Printable listPages(const Grid &grid, const QString &title, const QString &subtitle = {});
std::optional<Printable> documentPages(const QString &types, const QString &number);
