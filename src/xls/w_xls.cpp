/*
 * Describes a query on mdmc_list that shows its names in order as soon as it opens.
 */
#include "xls/w_xls.h"

QueryFrame w_xls()
{
    return {.title = QStringLiteral("仓库列表"),
            .views = {{.from = "mdmc_list", .columns = "mdmc", .where = "cac_name=:set", .order = "mdmc"}},
            .hasPeriod = false,
            .showsAllAtOpen = true,
            .controls = {.query = {}, .print = {}, .workbook = "cb_1", .close = "cb_2"}};
}
