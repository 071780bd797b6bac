#pragma once

#include "books/names.h"
#include "books/required.h"

// The functions of books/ return their faults and open no window. These call them and tell the user the fault.

// Draws the next document number of today. Returns "full", after a message, when the day has none left.
QString f_fph();
QString f_fph_rq(); // Draws from the same sequence as f_fph.

// Draws the next goods number. Returns "full", after a message, when none is left.
QString f_income_bh();

// Draws the number for a new document. Returns an empty text, after a message, when the day has none left
// or a stored document already has the number.
QString newDocumentNumber();

// Asks whether to save, and tells which of the names are new, because the save will add them to the lists. Below them
// stand the doubts, a line for each. A window that doesn't always ask does so if there is something to tell.
bool confirmSave(
    const std::function<GivenNames()> &names, bool alwaysAsks = true,
    const std::function<QStringList()> &doubts = [] { return QStringList(); });

// Returns false, after a message, when a required field is empty.
bool f_save_text(const Rows &rows, const QList<RequiredField> &fields);
bool f_save_text(const Record &record, const QList<RequiredField> &fields);

// Writes an amount in capital numerals. Returns an empty text, after a message, when it is too large.
QString f_numberchange(Decimal amount);
