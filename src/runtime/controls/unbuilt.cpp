#include "runtime/controls/unbuilt.h"

// clang-format off
const QStringList &unbuiltWindows()
{
    static const QStringList names = {
        // sales
        "w_stock_sales_query_gro",
        "w_ware_sales_date",

        // debts and money
    };
    return names;
}
// clang-format on
