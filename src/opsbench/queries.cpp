#include "opsbench/queries.h"

#include "frames/query.h"

// Stored adjustments and production documents.

void registerOpsbenchQueries()
{
    const QueryControls adjustments = {
        .query = "cb_3", .reopen = "cb_4", .remove = "cb_1", .print = "", .close = "cb_2", .hint = "st_1"};
    registerQuery("w_ware_stock_income_dj", {.title = "库存损益明细表",
                                             .from = "ware_stock_income_title",
                                             .columns = "rq djbh types empname",
                                             .types = "库存损益",
                                             .panes = {{"flag spmc ggxh ggdw mdmc tzsl spjj tzje zk zkje spbh spys"}},
                                             .costs = "spjj tzje zkje",
                                             .controls = adjustments});
    registerQuery("w_ware_stock_modifyvalue_dj",
                  {.title = "库存调价明细表",
                   .from = "ware_stock_modifyvalue_title",
                   .columns = "rq djbh khmc je_sum empname demo",
                   .types = "库存调价",
                   .panes = {{"spmc ggxh ggdw mdmc sl spjj1 spjj2 zk zkje1 zkje2 spbh spys"}},
                   .costs = "spjj1 spjj2 zkje1 zkje2",
                   .controls = adjustments});
    registerQuery(
        "w_ware_stock_struct_dj",
        {.title = "领料出库明细表",
         .from = "ware_stock_struct_ck_title",
         .columns = "rq djbh empname demo",
         .types = "领料出库",
         .panes = {{"spmc ggxh ggdw mdmc jhsl spjj ysje zk zkje spbh spys"}},
         .costs = "spjj ysje zkje",
         .controls = {
             .query = "cb_5", .reopen = "cb_4", .remove = "cb_3", .print = "cb_1", .close = "cb_2", .hint = ""}});
    registerQuery(
        "w_ware_stock_struct_dj_rk",
        {.title = "成品入库明细表",
         .from = "ware_stock_struct_rk_title",
         .columns = "rq djbh empname demo",
         .types = "成品入库",
         .panes = {{"spmc ggxh ggdw mdmc jhsl spjj ysje zk zkje spbh spys", "dw_3"}},
         .costs = "spjj ysje zkje",
         .controls = {
             .query = "cb_4", .reopen = "cb_5", .remove = "cb_3", .print = "cb_1", .close = "cb_2", .hint = ""}});
}
