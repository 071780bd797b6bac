#include "report/queries.h"

#include "frames/query.h"

// Stored purchases, sales, quotations and orders.

void registerReportQueries()
{
    registerQuery("w_ware_stock_query_dj", {.title = "进货明细表（供货商）",
                                            .from = "ware_stock_title",
                                            .columns = "rq bh khmc je_sum ready_money itemmc empname ywy demo",
                                            .criteria = {partyBox("ddlb_1", "供货商")},
                                            .types = "进货",
                                            .panes = {{"spmc ggxh ggdw mdmc jhsl spjj ysje zk zkje spbh spys spdemo"}},
                                            .costs = "spjj ysje zkje"});
    registerQuery("w_ware_sales_query_dj",
                  {.title = "销售明细表（客户名称）",
                   .from = "ware_sales_title",
                   .columns = "rq bh khmc je_sum ready_money itemmc empname ywy demo",
                   .criteria = {partyBox("ddlb_1", "客户")},
                   .types = "销售",
                   .panes = {{"spmc ggxh ggdw mdmc xssl spsj xsje zk zkje xscb spbh spys spdemo"}},
                   .costs = "xscb",
                   .printAsks = "是否打印选中单据 %1 ？"});

    const QueryControls lines = {.query = "cb_4", .hint = ""};
    registerQuery("w_ware_stock_query",
                  {.title = "进货明细表（商品名称）",
                   .from = "(select *, zkje as jhje from ware_stock_log where cac_name=:set and rq>=:from and rq<:to)",
                   .columns = "rq bh khmc spmc ggxh ggdw jhsl spjj zk jhje mdmc spbh spys spdemo empname",
                   .criteria = {goodsBox("ddlb_1"), partyBox("ddlb_2", "供货商")},
                   .costs = "spjj jhje",
                   .order = "rq,bh,idbh",
                   .controls = lines});
    registerQuery("w_ware_sales_query",
                  {.title = "销售明细表（商品名称）",
                   .from = "ware_sales_log",
                   .columns = "rq bh khmc spmc ggxh ggdw xssl spsj xsje zk zkje mdmc spbh spys spdemo empname",
                   .criteria = {goodsBox("ddlb_1"), partyBox("ddlb_2", "客户")},
                   .order = "rq,bh,idbh",
                   .controls = lines});

    const QueryControls drafts = {
        .query = "cb_3", .reopen = "cb_4", .remove = "cb_1", .print = "", .close = "cb_2", .hint = ""};
    registerQuery("w_ware_sales_title_temp", {.title = "报价单明细表",
                                              .from = "ware_sales_temp_title",
                                              .columns = "rq bh khmc xsje empname demo",
                                              .types = "报价单",
                                              .refusesFirst = true,
                                              .controls = drafts});
    registerQuery("w_ware_stock_title_temp", {.title = "采购订单明细表",
                                              .from = "ware_stock_temp_title",
                                              .columns = "rq bh khmc je_sum empname demo",
                                              .types = "采购订单",
                                              .refusesFirst = true,
                                              .controls = drafts});
}
