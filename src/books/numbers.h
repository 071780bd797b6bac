#pragma once

#include <QString>

// Draws the next document number of today, "20261226-0001", for the current account set and keeps
// the counter at once. A number that a stored document of any kind bears is passed over only by the
// caller's guard (isNumberTaken). "full", after a message, when the day has no number left.
QString f_fph();

bool isNumberTaken(const QString &number);

// The number for a new document, or empty (after a message) when none can be given.
QString newDocumentNumber();
