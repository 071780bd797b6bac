#include "system/goodscopies.h"

#include "runtime/controls/window.h"

void copyGoods(Rows &rows, int row, const Record &goods)
{
    rows.set(row, "spmc", goods.text("spmc"));
    for (const char *attribute : {"spbh", "spdw", "spys", "ggxh", "splb"})
        rows.set(row, attribute, goods.text(attribute).isEmpty() ? QStringLiteral("--") : goods.text(attribute));
    rows.set(row, "spjj", goods.number("spjj").orZero());
}

std::optional<Record> findGoods(const QString &text)
{
    return choose("w_ware_stock_spmc_find", {{"spmc", '%' + text + '%'}});
}
