#pragma once

#include "runtime/data/database.h"

// Returns the money that came in and went out by category, the totals, the funds and the growth of the debts.
// Each row has a caption (item) and amounts for the month of this day (money_this), for the month before
// (money_prev) and for all time (money_all).
Records cashSummary(QDate today);
