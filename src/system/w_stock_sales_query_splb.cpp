/*
 * Registers a stock query by goods category. The category alone goes into WantedItems, while the
 * second box is a row filter that tests how spbh ends.
 */
#include "system/w_stock_sales_query_splb.h"

#include "frames/reports/stocklist.h"

void registerCategoryStock()
{
    const Criterion number = {.control = "sle_1",
                              .caption = QStringLiteral("货号尾数"),
                              .column = "spbh",
                              .test = Condition::EndsWith,
                              .filter = RowFilter()};
    registerStockQuery("w_stock_sales_query_splb", QStringLiteral("分类库存查询"), {categoryBox("ddlb_1"), number},
                       [](const Record &boxes) { return WantedItems{.category = boxes.text("ddlb_1")}; });
}
