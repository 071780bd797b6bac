#pragma once

#include <QString>
#include <optional>

// Draws the next document number of today, such as "20261226-0001", for the current account set, and stores
// the counter at once. Returns nothing when the day has no number left. If the clock was set back, a stored
// document may already have the number, so ask isNumberTaken before using it.
std::optional<QString> drawNumber();

// Draws the next goods number of the current account set, which has ten digits. Returns nothing when the last one
// has been drawn. If the caller's transaction rolls back, the same number is drawn again.
std::optional<QString> drawGoodsNumber();

// Tells whether a stored document of any kind has this number.
bool isNumberTaken(const QString &number);

// Moves the counter on to the highest stored number of the day of this taken one, so that the next number is free.
// A computer with a wrong date makes the count start again, for all who share the books.
void skipStoredNumbers(const QString &taken);
