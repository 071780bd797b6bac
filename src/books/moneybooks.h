#pragma once

#include "books/period.h"

// These functions return the rows of the money reports for the current account set. The glossary explains their
// columns. Days, months and parties without business have no row.

Records dayBook(const Period &period);
Decimal lostStock(const Period &period); // The stocktakings lost this at cost, which no day's result counts.
Records monthBook(); // It covers all years.
Records partyTotals(const Period &period);
