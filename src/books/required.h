#pragma once

#include "runtime/data/rows.h"

// A column that a save needs filled, and what is said when it isn't. Texts must not be empty,
// numbers not null (0 is a value).
struct RequiredField {
    QString column;
    QString fault; // such as "行单位不能空缺!", after "第3"; of a single record the whole sentence
    bool notZero = false;
};

// Looks through the rows shown, row by row and in this order; the first fault is told and ends it.
bool f_save_text(const Rows &rows, const QList<RequiredField> &fields);
bool f_save_text(const Record &record, const QList<RequiredField> &fields);
