#pragma once

#include "runtime/data/rows.h"

// What the text of a column names. A rename follows its role through every table.
enum class Role { None, Goods, Party, Warehouse, Unit, Category, Specification, Colour, Account, Number };

// The one dictionary of column names: kind, caption, places and width of a column are the same in
// the whole program.
Column column(const QString &name);
Role roleOf(const QString &column);

// Columns for a grid, in this order: "spmc ggxh -idbh khmc=客户". A minus hides one, and "="
// gives one another caption than the dictionary's.
QList<Column> columns(const QString &names);
