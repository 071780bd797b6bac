#pragma once

#include "books/period.h"

// These functions return the rows of the money reports for the current account set. The glossary explains their
// columns. Days, months and parties without business have no row.

Records dayBook(const Period &period);
Records monthBook(); // It covers all years. Its profit doesn't bear the parts of repairs, and that of a day does.
Records partyTotals(const Period &period);

// Returns the cost of what stocktakings found missing, less that of what was there in excess. The result of a day
// doesn't count it.
Decimal lostStock(const Period &period);
