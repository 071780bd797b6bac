#pragma once

#include "runtime/paper/printer.h"

class Grid;

// Windows do all their printing and exporting through these functions.

// Opens the print preview of a list or report as it appears on screen, with its visible columns and its rows as
// filtered and sorted. The subtitle goes below the title and usually states the period and the criteria. If
// `group` names a column, the rows with the same text in it stand together and end with their sums. The note
// follows the sums of the whole list.
void printList(const Grid &grid, const QString &title, const QString &subtitle = {}, const QString &group = {},
               const QString &note = {});

// Prints a stored document of any kind, named by its text in the column "types", or shows it in the
// preview first.
void printDocument(const QString &types, const QString &number, bool preview = false);

// Asks for a file and exports the list to it as a workbook, with the columns and rows that printList would print.
void wf_output(const Grid &grid, const QString &title, const QString &subtitle = {});

// These return the same layouts without printing or exporting them. documentPages returns nothing if there is no such
// document.
PageLayout listSheet(const Grid &grid, const QString &title, const QString &subtitle = {});
Printable listPages(const Grid &grid, const QString &title, const QString &subtitle = {}, const QString &group = {},
                    const QString &note = {});
std::optional<Printable> documentPages(const QString &types, const QString &number);
