#pragma once

#include "runtime/data/rows.h"

#include <optional>

// A column that a save needs filled, and what is said when it isn't. Texts must not be empty,
// numbers not null (0 is a value).
struct RequiredField {
    QString column;
    QString fault; // such as "行单位不能空缺!", after "第3"; of a single record the whole sentence
    bool notZero = false;
};

// Returns the message for the first required field that is empty, or nothing when all are filled.
// The rows shown are checked one by one, each in the order of the fields.
std::optional<QString> firstFault(const Rows &rows, const QList<RequiredField> &fields);
std::optional<QString> firstFault(const Record &record, const QList<RequiredField> &fields);
