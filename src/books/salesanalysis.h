#pragma once

#include "books/sales.h"

// These functions judge goods by their sales. They work on the rows that loadGoodsSales gives.

// Loads the goods of the current account set with their margin "gro_rate" in per cent. The margin is the profit over
// the amount, but over the cost in a list with the stock. The column "spbh" is left empty for a class or a mark.
void loadGoodsSales(Rows &rows, GoodsSales which, const Period &period);

// Writes the class A, B, C or Z into "spbh", by the share of the total amount that the goods reach together with
// those above them. The rows must stand by falling amount. If the total is 0, no goods have a class.
void classifyGoods(Rows &rows);

// The turnover is judged by whole weeks, and it needs two of them.
int wholeWeeks(const Period &period);
inline constexpr int FewestWeeks = 2;

// Marks and keeps the goods whose stock lasts more than six weeks.
void keepSlowGoods(Rows &rows, const Period &period);

// Marks and keeps the goods whose stock lasts less than a week. The rows must stand by falling amount, because only
// the best sellers of a long list are examined. Returns true if that was so.
bool keepShortGoods(Rows &rows, const Period &period);
inline constexpr int BestSellers = 300;
