#pragma once

#include "runtime/data/rows.h"

#include <optional>

// Names a column that must be filled before a save, and the message to show if it isn't. A text must not be empty
// and a number must not be null; 0 counts as a value.
struct RequiredField {
    QString column;
    QString fault; // For rows it follows "第3" (row 3); for one record it is the whole message.
    bool notZero = false;
};

// Returns the message for the first required field that is empty, or nothing when all are filled.
// The rows shown are checked one by one, each in the order of the fields.
std::optional<QString> firstFault(const Rows &rows, const QList<RequiredField> &fields);
std::optional<QString> firstFault(const Record &record, const QList<RequiredField> &fields);
