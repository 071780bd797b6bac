#include "runtime/controls/unbuilt.h"

// clang-format off
const QStringList &unbuiltWindows()
{
    static const QStringList names = {
        // repairs
        "w_repair_find",
        "w_repair_temp",

        // stock
        "w_stock_sales_group",
        "w_stock_sales_group_count",
        "w_stock_sales_query",
        "w_stock_sales_query_mdmc",
        "w_stock_sales_query_splb",
        "w_stock_sales_query_spmc",
        "w_stock_sales_splb",

        // sales
        "w_stock_sales_query_gro",
        "w_ware_sales_date",

        // debts and money
    };
    return names;
}
// clang-format on
