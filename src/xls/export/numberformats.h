#pragma once

#include "runtime/paper/pages.h"

namespace xlsexport {

// Turns the format of an item into a number format of the workbook. It replaces the placeholders [general],
// [currency], [shortdate], [date] and [time].
QString of_convertformat(QString format, PageItem::ValueType type);

// Writes a cell's number as a spreadsheet shows it in this format. A cell that two items share needs it as a text.
QString shownInFormat(double number, const QString &format);

} // namespace xlsexport
