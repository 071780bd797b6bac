/*
 * Fills a row's copies of goods data from a catalogue record, with 0 for a missing purchase price,
 * and finds such a record by part of its name.
 */
#include "system/goodscopies.h"

#include "books/catalogue.h"
#include "runtime/controls/window.h"

void copyGoods(Rows &rows, int row, const Record &goods)
{
    const Record described = withAttributes(goods);
    rows.set(row, "spmc", goods.text("spmc"));
    for (const QString &column : Description)
        rows.set(row, column, described.value(column));
    rows.set(row, "spjj", goods.number("spjj").orZero());
}

std::optional<Record> findGoods(const QString &text)
{
    return choose("w_ware_stock_spmc_find", {{"spmc", '%' + text + '%'}});
}
