#include "system/queries.h"

#include "frames/query.h"
#include "runtime/database.h"
#include "system/w_report_in_out_query.h"

// Stored transfers and returns, and the money of the accounts.

namespace {

// A transfer has no header: its lines make one. It belongs to the period of any of them.
QString transfers()
{
    const auto shared = [](const QString &column) {
        return "case when min(" + column + ")=max(" + column + ") then min(" + column + ") else '多个仓库' end as " +
               column;
    };
    return "(select bh, min(rq) as rq, min(empname) as empname, " + total("dbsl") + " as dbsl, " + shared("mdmc1") +
           ", " + shared("mdmc2") +
           " from ware_stock_remove_mx where cac_name=:set and bh in (select bh from ware_stock_remove_mx"
           " where cac_name=:set and rq>=:from and rq<:to) group by bh)";
}

// Opening funds are dated before everything. A period that ends before it starts holds no movement.
QString balances()
{
    const auto within = [](const QString &amount) {
        return total("case when rq>=:from then " + amount + " else 0 end") + " as " + amount;
    };
    return "(select a.id, a.itemmc, coalesce(money_account,0) as money_account, coalesce(money_income,0) as money_income, "
           "coalesce(money_outlay,0) as money_outlay, coalesce(money_sum,0) as money_sum from itemmc_list a left join (select itemmc, " +
           total("case when rq<:from then money_income-money_outlay else 0 end") + " as money_account, " +
           within("money_income") + ", " + within("money_outlay") + ", " + total("money_income-money_outlay") +
           " as money_sum from account_log where cac_name=:set and (rq<:to or rq<:from) group by itemmc) m"
           " on m.itemmc=a.itemmc where a.cac_name=:set)";
}

} // namespace

void registerSystemQueries()
{
    registerQuery("w_ware_stock_remove_dj", {.title = "库存调拨明细表（单据编号）",
                                             .from = transfers(),
                                             .columns = "rq bh mdmc1 mdmc2 dbsl empname",
                                             .types = "库存调拨",
                                             .panes = {{"spmc ggxh ggdw mdmc1 mdmc2 dbsl spjj dbje spbh spys spdemo"}},
                                             .costs = "spjj dbje",
                                             .controls = {.hint = "st_1"}});
    registerQuery("w_ware_stock_reback_dj", {.title = "退货明细表（供货商）",
                                             .from = "ware_stock_reback_title",
                                             .columns = "rq bh khmc je_sum ready_money itemmc empname ywy demo",
                                             .criteria = {partyBox("ddlb_1", "供货商")},
                                             .types = "库存退货",
                                             .panes = {{"spmc ggxh ggdw mdmc jhsl spjj ysje zk zkje spbh spys spdemo"}},
                                             .costs = "spjj ysje zkje"});
    registerQuery("w_ware_sales_reback_dj",
                  {.title = "退货明细表（客户名称）",
                   .from = "ware_sales_reback_title",
                   .columns = "rq bh khmc je_sum ready_money itemmc empname ywy demo",
                   .criteria = {partyBox("ddlb_1", "客户")},
                   .types = "销售退货",
                   .panes = {{"spmc ggxh ggdw mdmc xssl spsj xsje zk zkje xscb spbh spys spdemo"}},
                   .costs = "xscb"});

    const QueryControls lines = {.query = "cb_4", .hint = ""};
    registerQuery("w_ware_stock_remove_h",
                  {.title = "库存调拨明细表（商品名称）",
                   .from = "ware_stock_remove_mx",
                   .columns = "rq bh spmc ggxh ggdw mdmc1 mdmc2 dbsl spjj dbje spbh spys spdemo empname",
                   .criteria = {goodsBox("ddlb_1", Condition::Equals)},
                   .costs = "spjj dbje",
                   .order = "rq,bh,idbh",
                   .controls = lines});
    registerQuery(
        "w_ware_stock_reback_h",
        {.title = "退货明细表（商品名称）",
         .from = "(select *, zkje as jhje from ware_stock_reback_log where cac_name=:set and rq>=:from and rq<:to)",
         .columns = "rq bh khmc spmc ggxh ggdw jhsl spjj zk jhje mdmc spbh spys spdemo empname",
         .criteria = {goodsBox("ddlb_1")},
         .costs = "spjj jhje",
         .order = "rq,bh,idbh",
         .controls = lines});
    registerQuery("w_ware_sales_reback_h",
                  {.title = "退货明细表（商品名称）",
                   .from = "ware_sales_reback_log",
                   .columns = "rq bh khmc spmc ggxh ggdw xssl spsj xsje zk zkje mdmc spbh spys spdemo empname",
                   .criteria = {goodsBox("ddlb_1")},
                   .order = "rq,bh,idbh",
                   .controls = lines});

    registerWindow<w_report_in_out_query>("w_report_in_out_query");
    registerQuery("w_account_inout_query", {.title = "帐户转存明细表",
                                            .from = "account_inout",
                                            .columns = "rq bh account_out account_in money_je empname",
                                            .types = "存款取款",
                                            .wait = "正在统计,请稍候.....",
                                            .refusesFirst = true,
                                            .controls = {.close = "cb_1"}});
    registerQuery("w_report_day_bank_query", {.title = "帐户资金汇总表",
                                              .from = balances(),
                                              .columns = "itemmc money_account money_income money_outlay money_sum",
                                              .order = "id",
                                              .wait = "正在统计,请稍候.....",
                                              .controls = {.query = "cb_4", .close = "cb_1", .hint = ""}});
}
