#pragma once

#include "runtime/data/rows.h"

// A role says what a column's text refers to. Renaming something updates the columns of its role in every table.
enum class Role { None, Goods, Party, Warehouse, Unit, Category, Specification, Colour, Account, Number };

// Looks a column up in the dictionary, which gives it the same kind, caption, decimal places and width throughout
// the program. docs/glossary.md explains the names in English.
Column column(const QString &name);
Role roleOf(const QString &column);
Kind kindOfColumn(const QString &column);

// Returns the fields of a record whose values the other record doesn't have.
Record differences(const Record &record, const Record &other);

// Makes the columns for a grid, in the order given: "spmc ggxh -idbh khmc=客户". Signs around a name
// change what the dictionary says, and they may be combined in this order, as in "-xscb.2+=销售成本":
//   -idbh       The column is hidden.
//   xscb.2      It shows two places.
//   xscb+ jhje! It is summed, or it is not.
//   khmc=客户   It has another caption.
QList<Column> columns(const QString &names);
