#pragma once

#include "runtime/paper/pages.h"
#include "xls/n_xls_cell.h"

namespace xlsexport {

// This is what an item puts into its cell. Numbers, dates and times are figures, which come with a number format.
struct Content {
    n_xls_cell::Value value = {};
    QString format = {};

    bool isEmpty() const { return std::holds_alternative<std::monostate>(value); }
    bool isFigure() const { return std::holds_alternative<double>(value); }
    QString shown() const;
};

// Reads the content of one item, row after row. It looks up the item's column and type only once.
class ContentReader
{
public:
    ContentReader(const PageItem &item, const PageLayout &layout);

    // The value comes from the row that the item shows, and the format from the first row of its band.
    Content read(const PageRow &shownRow, const PageRow &bandRow);

private:
    Content typed(const QVariant &value) const;

    const PageItem &m_item;
    int m_index = -1; // A Column item shows the layout's column at this position.
    Column m_column;
    PageItem::ValueType m_type;
    QString m_given; // This is the item's latest format, and m_converted is the workbook's form of it.
    QString m_converted;
};

} // namespace xlsexport
