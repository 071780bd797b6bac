/*
 * Holds the entries of two menus as fixed lists and carries out the one that is chosen. m_main and
 * m_module_system return flat lists of rows, which give a depth, a name and a text and, where they
 * can be chosen, a right, the words of a refusal and a target. menu_open takes such a row through
 * its checks and then either runs the target's function or opens its window by name. Access hangs
 * on the right in the chosen row, so a window that is listed several times has its right repeated
 * there. of_openwindow opens a window without a row.
 */
#include "kestrin/menus.h"

#include "frames/reports/query.h"
#include "kestrin/backup.h"
#include "kestrin/help.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"

namespace {

// Second value of a target, which menu_open reads as needsSet. With it, w_emp_czy opens from m_业务员
// though no account set has been chosen, while rt_system is still asked for. In m_510 it has no
// effect, because a null window ends menu_open before the set is looked at.
constexpr bool WithoutSet = false;
// Fills the last place of a row. The values go by position, so m_510 and m_513 need two empty
// strings for the picture and the tip before they can reach it.
constexpr bool Hidden = false;

// A target's function is called without arguments, so this one supplies the question. The answer
// is dealt with in askForBackup, and nothing comes back to the menu.
void backUp()
{
    askForBackup(QStringLiteral("如果您重新安装过软件而且还没有恢复软件数据，请不要进行备份操作！！\r是否开始备份？"));
}

// Leaves by closing the main window instead of ending the application directly. Closing it is what
// closes the other windows and offers a backup, and a call to exit() here would go past both.
void leave()
{
    closeWindow("w_main");
}

} // namespace

// clang-format off
const QList<MenuItem> &m_main()
{
    // A row belongs under the nearest row above it that has a smaller first number: m_301 (3) goes
    // under m_期初建账 (2), which goes under m_300 (1). The indentation is for the reader alone, so a
    // row that moves needs the right number and the right place, and a heading must move together
    // with the rows below it. Headings and rows with the text - have neither right nor target. A
    // row with NoRight still writes {} for the refusal, since the target comes after it.
    static const QList<MenuItem> items = {
        {1, "m_300", "【系统设置】"},
            {2, "m_期初建账", "期初建账"},
                {3, "m_301", "期初库存", rt_opening, "期初建账操作权限", "w_ware_stock_setvalue"},
                {3, "m_309", "期初资金", rt_opening, "期初建账操作权限", "w_kestrin_income_setvalue"},
                {3, "m_305", "期初应收款", rt_opening, "期初建账操作权限", "w_report_cred_temp"},
                {3, "m_3030", "期初应付款", rt_opening, "期初建账操作权限", "w_report_debt_temp"},
            {2, "m_-0", "基本资料"},
                {3, "m_306", "客户资料", rt_clients, "客户资料操作权限", "w_gysml_modify"},
                {3, "m_302", "商品目录", rt_goods_catalog, "商品目录操作权限", "w_commod"},
                {3, "m_银行帐户", "银行帐户", rt_system, {"系统维护权限", "提示"}, "w_itemmode_modify"},
                {3, "m_303", "条形码", rt_barcode, "条形码操作权限", "w_spmc_modify"},
                {3, "m_310", "仓库", rt_system, {"系统维护权限", "提示"}, "w_mdmc_modify"},
                {3, "m_分类", "分类", rt_system, {"系统维护权限", "提示"}, "w_splb_modify"},
                {3, "m_311", "单位", rt_system, {"系统维护权限", "提示"}, "w_ggdw_modify"},
                {3, "m_规格", "规格", rt_system, {"系统维护权限", "提示"}, "w_ggxh_modify"},
            {2, "m_308", "系统维护"},
                {3, "m_编辑帐套资料", "帐套信息", rt_account_sets, {"帐套信息操作权限", "提示"}, "w_cac_set_dw"},
                {3, "m_304", "初始化数据库", rt_system, "系统维护权限", "w_system"},
                {3, "m_307", "数据备份", NoRight, {}, backUp},
            {2, "m_-", "-"},
            {2, "m_退出", "退出", NoRight, {}, leave},
        {1, "m_400", "【功能导航】"},
            {2, "m_413", "进货管理"},
                {3, "m_4131", "进货", rt_purchase, "采购进货操作权限", "w_ware_stock"},
                {3, "m_4132", "退货", rt_purchase_return, "库存退货操作权限", "w_ware_stock_reback"},
            {2, "m_414", "销售管理"},
                {3, "m_4141", "销售", rt_sales, "商品销售操作权限", "w_ware_sales"},
                {3, "m_4142", "退货", rt_sales_return, "顾客退货操作权限", "w_ware_sales_reback"},
            {2, "m_现金银行", "现金银行"},
                {3, "m_415", "现金收入", rt_cash_in, "现金收入操作权限", "w_kestrin_income"},
                {3, "m_416", "现金支出", rt_cash_out, "现金支出操作权限", "w_kestrin_outlay"},
                {3, "m_内部转账", "帐户转存", rt_account_transfer, {"帐户转存操作权限", "提示"}, "w_account_inout"},
            {2, "m_库存管理", "库存管理"},
                {3, "m_401", "库存调拨", rt_transfer, "库存调拨操作权限", "w_ware_stock_remove"},
                {3, "m_403", "库存调价", rt_price_adjust, "库存调价操作权限", "w_ware_stock_modifyvalue_temp"},
                {3, "m_402", "库存损益", rt_stock_adjust, "库存损益操作权限", "w_ware_stock_income_temp"},
            {2, "m_生产加工", "生产加工"},
                {3, "m_领料出库", "领料出库", rt_production, "生产加工操作权限", "w_ware_stock_strcuct_ck"},
                {3, "m_成品入库", "成品入库", rt_production, "生产加工操作权限", "w_ware_stock_strcuct_rk"},
                {3, "m_生产加工配料表", "生产加工配料表", rt_production, "生产加工操作权限", "w_commod_struct"},
            {2, "m_417", "单据查询", rt_doc_query, "单据查询操作权限", "w_report_in_ex"},
            {2, "m_418", "-"},
            {2, "m_419", "维修业务", rt_repair, "维修业务操作权限", "w_repair_find"},
            {2, "m_405", "采购订单", rt_purchase_order, "采购订单操作权限", "w_ware_stock_temp"},
            {2, "m_406", "报价单", rt_quotation, "报价单操作权限", "w_ware_sales_temp"},
            {2, "m_407", "-"},
            {2, "m_420", "进货明细表"},
                {3, "m_4201", "进货明细表（供货商）", rt_rpt_purchase, "进货明细表查询权限", "w_ware_stock_query_dj"},
                {3, "m_4202", "进货明细表（商品名称）", rt_rpt_purchase, "进货明细表查询权限", "w_ware_stock_query"},
                {3, "m_4203", "-"},
                {3, "m_4204", "退货明细表（供货商）", rt_rpt_returns, "退货明细表查询权限", "w_ware_stock_reback_dj"},
                {3, "m_4205", "退货明细表（商品名称）", rt_rpt_returns, "退货明细表查询权限", "w_ware_stock_reback_h"},
            {2, "m_421", "销售明细表"},
                {3, "m_4211", "销售明细表（客户名称）", rt_rpt_sales, "销售明细表查询权限", "w_ware_sales_query_dj"},
                {3, "m_4212", "销售明细表（商品名称）", rt_rpt_sales, "销售明细表查询权限", "w_ware_sales_query"},
                {3, "m_4213", "-"},
                {3, "m_4214", "退货明细表（客户名称）", rt_rpt_returns, "退货明细表查询权限", "w_ware_sales_reback_dj"},
                {3, "m_4215", "退货明细表（商品名称）", rt_rpt_returns, "退货明细表查询权限", "w_ware_sales_reback_h"},
            {2, "m_现金银行明细表", "现金银行明细表"},
                {3, "m_收支单据明细表", "收支单据明细表", rt_cash_docs, "收支单据明细表查询权限", "w_report_in_out_query"},
                {3, "m_账户转存明细表", "帐户转存明细表", rt_rpt_account_transfer, {"帐户转存明细表查询权限", "提示"}, "w_account_inout_query"},
            {2, "m_411", "库存调拨明细表"},
                {3, "m_4111", "库存调拨明细表（单据编号）", rt_rpt_transfer, "库存调拨明细表查询权限", "w_ware_stock_remove_dj"},
                {3, "m_4112", "库存调拨明细表（商品名称）", rt_rpt_transfer, "库存调拨明细表查询权限", "w_ware_stock_remove_h"},
            {2, "m_422", "库存调价明细表", rt_rpt_price_adjust, "库存调价明细表查询权限", "w_ware_stock_modifyvalue_dj"},
            {2, "m_412", "库存损益明细表", rt_rpt_stock_adjust, "库存损益明细表查询权限", "w_ware_stock_income_dj"},
            {2, "m_408", "生产加工明细表"},
                {3, "m_生产加工明细表（按批次）", "领料出库明细表", rt_rpt_production, "生产加工明细表查询权限", "w_ware_stock_struct_dj"},
                {3, "m_生产加工明细表（按时间）", "成品入库明细表", rt_rpt_production, "生产加工明细表查询权限", "w_ware_stock_struct_dj_rk"},
            {2, "m_409", "采购订单明细表", rt_rpt_purchase_order, "采购订单明细表查询权限", "w_ware_stock_title_temp"},
            {2, "m_410", "报价单明细表", rt_rpt_quotation, "报价单明细表查询权限", "w_ware_sales_title_temp"},
        {1, "m_500", "【报表中心】"},
            {2, "m_501", "应收款查询", rt_receivables, "应收款查询权限", "w_report_cred_group"},
            {2, "m_债务一览表（应付款）", "应付款查询", rt_payables, "应付款查询权限", "w_report_debt_group"},
            {2, "m_现金收支查询", "收支单据明细表", rt_cash_docs, "现金收支查询权限", "w_report_in_out_query"},
            {2, "m_帐户资金汇总表", "帐户资金汇总表", rt_account_summary, {"帐户资金汇总表查询权限", "提示"}, "w_report_day_bank_query"},
            {2, "m_504", "-"},
            {2, "m_503", "库存一览表", rt_stock_list, "库存一览表查询权限", "w_stock_sales_group"},
            {2, "m_505", "库存分类查询", rt_stock_query, "库存分类报表查询权限", "w_stock_sales_splb"},
            {2, "m_521", "库存汇总查询", rt_stock_query, "库存汇总报表查询权限", "w_stock_sales_group_count"},
            {2, "m_517", "库存查询"},
                {3, "m_5171", "商品查询", rt_stock_list, "库存一览表查询权限", "w_stock_sales_query_spmc"},
                {3, "m_5172", "仓库查询", rt_stock_list, "库存一览表查询权限", "w_stock_sales_query_mdmc"},
                {3, "m_分类查询", "分类查询", rt_stock_list, "库存一览表查询权限", "w_stock_sales_query_splb"},
            {2, "m_506", "-"},
            {2, "m_509", "销售统计分析", rt_sales_analysis, "销售统计分析查询权限", "w_stock_sales_query_gro"},
            {2, "m_518", "销售日报表", rt_day_sales, "销售日报表查询权限", "w_ware_sales_date"},
            {2, "m_515", "收支汇总一览表", rt_cash_summary, "收支汇总一览表查询权限", "w_account_sort"},
            {2, "m_519", "营业日报表", rt_day_report, "营业日报表查询权限", "w_report_day_query"},
            {2, "m_514", "营业月报表", rt_month_report, "营业月报表查询权限", "w_report_month_query"},
            {2, "m_510", "货品销售汇总表", rt_goods_sales_summary, "货品销售汇总查看权限", {nullptr, WithoutSet}, "", "", Hidden},
            {2, "m_511", "商品进销汇总表", rt_goods_summary, "商品进销汇总表查询权限", "w_stock_sales_query"},
            {2, "m_516", "客户进销汇总表", rt_client_summary, "客户进销汇总表查询权限", "w_report_in_ex_khmc"},
            {2, "m_513", "收支明细表", rt_doc_modify, "收支明细表查看权限", {"w_report_in_ex", WithoutSet}, "", "", Hidden},
        {1, "m_100", "【人员设置】"},
            {2, "m_102", "操作员设置", rt_operators, "操作员设置权限", "w_emp_user"},
            {2, "m_103", "密码设置", NoRight, {}, "w_password"},
            {2, "m_业务员", "业务员", rt_system, {"系统维护权限", "提示"}, {"w_emp_czy", WithoutSet}},
        {1, "m_200", "【帮助】"},
            {2, "m_203", "操作帮助", NoRight, {}, showHelp},
            {2, "m_201", "关于..", NoRight, {}, "w_about"},
    };
    // The list is built at the first call, and later calls return the same one. Since it is const
    // and lives until the program ends, a reference to a row stays valid after the menu that
    // showed it is gone.
    return items;
}

// Offers windows by task, with a picture and a tip. Many of them are in m_main too, and the two
// lists are written separately, so a changed right has to be entered in both. The words of a
// refusal may differ: rt_price_adjust is refused as 库存调价操作权限 in m_403 and as 存货调价操作权限 in m_25. The
// right decides; the words only go into the message.
const QList<MenuItem> &m_module_system()
{
    // Only levels 1 and 2 occur here, and the rows of level 2 name windows, not functions. A
    // window may stand in several groups, as w_ware_stock does in m_快捷桌面 and m_0, but its rows
    // then have names of their own: m_采购进货 and m_8. To find what a row does, go by its window and
    // not its name: m_成品入库 opens w_ware_stock_struct_dj here and w_ware_stock_strcuct_rk in
    // m_main.
    static const QList<MenuItem> items = {
        {1, "m_快捷桌面", "快捷菜单"},
            {2, "m_采购进货", "采购进货", rt_purchase, "采购进货操作权限", "w_ware_stock", "63.gif", "供货商进货、采购入库"},
            {2, "m_商品销售", "商品销售", rt_sales, "商品销售操作权限", "w_ware_sales", "84.gif", "日常销售、发货开票"},
            {2, "m_现金收入", "现金收入", rt_cash_in, "现金收入操作权限", "w_kestrin_income", "110.bmp", "收回销售款、借入信贷资金、其他营业收入......"},
            {2, "m_现金支出", "现金支出", rt_cash_out, "现金支出操作权限", "w_kestrin_outlay", "111.bmp", "支付进货款、归还信贷资金、其他营业费用......"},
            {2, "m_库存查询", "库存查询", rt_stock_list, "库存一览表查询权限", "w_stock_sales_group", "105.bmp", "库存分布查询......"},
            {2, "m_单据查询", "单据查询", rt_doc_query, "单据查询操作权限", "w_report_in_ex", "107.bmp", "进货、销售、现金收支等单据查询、修改、删除、打印......"},
            {2, "m_应收款查询", "应收款查询", rt_receivables, "应收款查询权限", "w_report_cred_group", "112.bmp", "应收款查询、打印、对账......"},
            {2, "m_应付款查询1", "应付款查询", rt_payables, "应付款查询权限", "w_report_debt_group", "113.bmp", "应付款查询、打印、对账......"},
        {1, "m_0", "进货管理"},
            {2, "m_8", "采购进货", rt_purchase, "采购进货操作权限", "w_ware_stock", "63.gif", "供货商进货、采购入库"},
            {2, "m_9", "库存退货", rt_purchase_return, "库存退货操作权限", "w_ware_stock_reback", "64.gif", "退货给供货商"},
            {2, "m_10", "采购进货查询", rt_rpt_purchase, "采购进货明细表查询权限", "w_ware_stock_query_dj", "125.bmp", "采购进货单据查询、修改、删除、打印......"},
            {2, "m_11", "库存退货查询", rt_rpt_returns, "库存退货明细表查询权限", "w_ware_stock_reback_dj", "124.bmp", "库存退货单据查询、修改、删除、打印......"},
            {2, "m_应付款查询", "应付款查询", rt_payables, "应付款查询权限", "w_report_debt_group", "107.bmp", "应付款查询、打印、对账......"},
            {2, "m_库存查询1", "库存查询", rt_stock_list, "库存一览表查询权限", "w_stock_sales_group", "105.bmp", "库存分布查询......"},
        {1, "m_1", "销售管理"},
            {2, "m_12", "商品销售", rt_sales, "商品销售操作权限", "w_ware_sales", "84.gif", "日常销售、发货开票"},
            {2, "m_13", "顾客退货", rt_sales_return, "顾客退货操作权限", "w_ware_sales_reback", "64.gif", "日常销售退货"},
            {2, "m_14", "商品销售查询", rt_rpt_sales, "商品销售明细表查询权限", "w_ware_sales_query_dj", "125.bmp", "销售单据查询、修改、删除、打印......"},
            {2, "m_15", "顾客退货查询", rt_rpt_returns, "顾客退货明细表查询权限", "w_ware_sales_reback_dj", "124.bmp", "销售单据查询、修改、删除、打印......"},
            {2, "m_16", "应收款查询", rt_receivables, "应收款查询权限", "w_report_cred_group", "107.bmp", "应收款查询、打印、对账......"},
            {2, "m_库存查询0", "库存查询", rt_stock_list, "库存一览表查询权限", "w_stock_sales_group", "105.bmp", "库存分布查询......"},
        {1, "m_2", "现金银行"},
            {2, "m_18", "现金收入", rt_cash_in, "现金收入操作权限", "w_kestrin_income", "110.bmp", "收回销售款、借入信贷资金、其他营业收入......"},
            {2, "m_19", "现金支出", rt_cash_out, "现金支出操作权限", "w_kestrin_outlay", "111.bmp", "支付进货款、归还信贷资金、其他营业费用......"},
            {2, "m_20", "应收款查询", rt_receivables, "应收款查询权限", "w_report_cred_group", "112.bmp", "应收款查询、打印、对账......"},
            {2, "m_应付款查询0", "应付款查询", rt_payables, "应付款查询权限", "w_report_debt_group", "113.bmp", "应付款查询、打印、对账......"},
            {2, "m_22", "帐户转存", rt_account_transfer, {"帐户转存操作权限", "提示"}, "w_account_inout", "67.gif", "各存款帐户之间资金转存......"},
            {2, "m_23", "帐户资金汇总表", rt_account_summary, {"帐户资金汇总表查询权限", "提示"}, "w_report_day_bank_query", "121.bmp", "帐户资金转存、支取、结存汇总查询...."},
            {2, "m_收支单据查询", "收支单据查询", rt_cash_docs, "现金收支查询权限", "w_report_in_out_query", "124.bmp", "收入支出单据查询、修改、删除、打印......"},
            {2, "m_收支汇总一览表", "收支汇总一览表", rt_cash_summary, "收支汇总一览表查询权限", "w_account_sort", "107.bmp", "现金收支情况汇总查询、打印......"},
        {1, "m_3", "库存管理"},
            {2, "m_24", "库存调拨", rt_transfer, "库存调拨操作权限", "w_ware_stock_remove", "63.gif", "库存商品分仓配货、调拨......"},
            {2, "m_库存调拨查询", "库存调拨查询", rt_rpt_transfer, "库存调拨明细表查询权限", "w_ware_stock_remove_dj", "125.bmp", "库存调拨单据查询、修改、删除、打印......"},
            {2, "m_25", "库存调价", rt_price_adjust, "存货调价操作权限", "w_ware_stock_modifyvalue_temp", "64.gif", "库存商品成本价调整、保价......"},
            {2, "m_库存调价查询", "库存调价查询", rt_rpt_price_adjust, "存货调价明细表查询权限", "w_ware_stock_modifyvalue_dj", "124.bmp", "库存调价单据查询、修改、删除、打印......"},
            {2, "m_26", "库存损益", rt_stock_adjust, "库存损益操作权限", "w_ware_stock_income_temp", "121.bmp", "盘点统计、调整库存损益......"},
            {2, "m_库存损益查询", "库存损益查询", rt_rpt_stock_adjust, "库存损益明细表查询权限", "w_ware_stock_income_dj", "107.bmp", "库存损益单据查询、修改、删除、打印......"},
            {2, "m_库存查询2", "库存查询", rt_stock_list, "库存一览表查询权限", "w_stock_sales_group", "105.bmp", "库存分布查询......"},
        {1, "m_5", "生产加工"},
            {2, "m_领料出库", "领料出库", rt_production, "生产加工操作权限", "w_ware_stock_strcuct_ck", "63.gif", "生产用原材料出库"},
            {2, "m_成品入库", "领料出库查询", rt_rpt_production, "生产加工明细表查询权限", "w_ware_stock_struct_dj", "125.bmp", "生产用原材料出库查询"},
            {2, "m_领料出库查询", "成品入库", rt_production, "生产加工操作权限", "w_ware_stock_strcuct_rk", "64.gif", "成品入库登记"},
            {2, "m_成品入库查询", "成品入库查询", rt_rpt_production, "生产加工明细表查询权限", "w_ware_stock_struct_dj_rk", "124.bmp", "成品入库查询"},
            {2, "m_生产配料表", "生产加工配料表", rt_production, "生产加工操作权限", "w_commod_struct", "117.bmp", "生产成品需要的原材料列表"},
            {2, "m_维修业务", "维修业务", rt_repair, "维修业务操作权限", "w_repair_find", "105.bmp", "维修登记、维修报价、取机结算、业务查询"},
        {1, "m_4", "报表统计"},
            {2, "m_27", "销售统计分析", rt_sales_analysis, "销售统计分析查询权限", "w_stock_sales_query_gro", "120.bmp", "销售数据统计、成本毛利分析报表查询、打印......"},
            {2, "m_28", "销售日报表", rt_day_sales, "销售日报表查询权限", "w_ware_sales_date", "121.bmp", "每日销售报表、每日销售明细查询、打印......"},
            {2, "m_29", "收支汇总一览表", rt_cash_summary, "收支汇总一览表查询权限", "w_account_sort", "123.bmp", "现金收支情况汇总查询、打印......"},
            {2, "m_44", "营业日报表", rt_day_report, "营业日报表查询权限", "w_report_day_query", "122.bmp", "每日营业情况汇总、明细查询、打印......"},
            {2, "m_在职个人帐户查询", "商品进销汇总表", rt_goods_summary, "商品进销汇总表查询权限", "w_stock_sales_query", "125.bmp", "商品进货、销售汇总查询、打印......"},
            {2, "m_客户进销汇总表", "客户进销汇总表", rt_client_summary, "客户进销汇总表查询权限", "w_report_in_ex_khmc", "124.bmp", "往来单位进货、销售情况查询、打印......"},
            {2, "m_库存品种查询", "库存品种查询", rt_stock_query, "库存品种查询权限", "w_stock_sales_splb", "105.bmp", "库存商品进出库情况汇总查询......"},
            {2, "m_库存汇总查询", "库存汇总查询", rt_stock_query, "库存汇总查询权限", "w_stock_sales_group_count", "107.bmp", "库存商品品种、库存分布查询......"},
        {1, "m_7", "系统设置"},
            {2, "m_期初库存", "期初库存", rt_opening, "期初建账操作权限", "w_ware_stock_setvalue", "105.bmp", "期初建账库存商品录入、查询......"},
            {2, "m_期初现金", "期初资金", rt_opening, "期初建账操作权限", "w_kestrin_income_setvalue", "110.bmp", "期初建账现金存款录入、查询......"},
            {2, "m_期初应收款", "期初应收款", rt_opening, "期初建账操作权限", "w_report_cred_temp", "112.bmp", "期初建账应收款录入、查询......"},
            {2, "m_期初应付款", "期初应付款", rt_opening, "期初建账操作权限", "w_report_debt_temp", "113.bmp", "期初建账应付款录入、查询......"},
            {2, "m_客户资料", "客户资料", rt_clients, "客户资料操作权限", "w_gysml_modify", "115.bmp", "供货商、客户资料录入、查询、修改......"},
            {2, "m_商品目录", "商品目录", rt_goods_catalog, "商品目录操作权限", "w_commod", "63.gif", "商品信息、销售价格等资料录入、查询、修改......"},
            {2, "m_帐套信息", "帐套信息", rt_account_sets, {"帐套信息操作权限", "提示"}, "w_cac_set_dw", "117.bmp", "帐套信息修改、编辑..."},
        {1, "m_6", "系统维护"},
            {2, "m_36", "操作员设置", rt_operators, "操作员设置权限", "w_emp_user", "115.bmp", "登录用户及用户操作权限......"},
            {2, "m_37", "密码设置", NoRight, {}, "w_password", "116.bmp", "登录用户口令、密码......"},
            {2, "m_38", "数据库维护", rt_system, "系统维护权限", "w_system", "117.bmp", "数据资料初始化、清除数据....."},
    };
    return items;
}
// clang-format on

void menu_open(const MenuItem &item)
{
    // A disabled row ends here without a message. This comes before the right, so nobody is told
    // of a lacking right for a row that can't be used anyway.
    if (!item.enabled)
        return;
    // The right is asked for at each choice and belongs to the row, not to the window:
    // w_report_in_ex needs rt_doc_query from m_417 but rt_doc_modify from m_513. A refusal uses
    // the row's own words, so m_310 gives 您没有系统维护权限! under the title 提示. NoRight skips the
    // question.
    if (item.right != NoRight && !may(item.right))
        return warn(QStringLiteral("您没有%1!").arg(item.refusal.permission), item.refusal.title);
    // A function takes precedence over a window and ends the matter, so backUp, leave and showHelp
    // run without the check for an account set below. It stands after the right, so a function in
    // a row with a right can be refused like a window.
    if (item.target.run)
        return item.target.run();
    // Headings, separators and m_510 with its nullptr have nothing to open. This also keeps a null
    // name from liveWindow and the calls below.
    if (!item.target.window)
        return;
    // An empty gs_cac_name means that no account set is chosen. Rows with NoRight pass whatever
    // needsSet says, so w_password and w_about open even then. The check comes after the right, so
    // a user who lacks the right isn't sent to choose a set in vain.
    if (item.right != NoRight && item.target.needsSet && gs_cac_name.isEmpty())
        return warn(QStringLiteral("请先确定帐套信息!"), QStringLiteral("提示"));
    // A report that merely came forward would pass its old figures off as new ones.
    if (dynamic_cast<QueryWindow *>(liveWindow(item.target.window)))
        closeWindow(item.target.window);
    // A null pointer from liveWindow stays null in the dynamic_cast, so with no such window open
    // nothing is closed first. A live window that isn't a QueryWindow isn't closed either, so what
    // was typed in an entry window survives a second choice of its row.
    openWindow(item.target.window);
}

// Opens a window by name alone. Unlike menu_open it looks at neither a right nor an account set,
// and it doesn't close a live report first. The second argument is the same whatever the name, and
// the result of openWindow is dropped, so the caller doesn't learn whether a window opened.
void of_openwindow(const QString &name)
{
    openWindow(name, QStringLiteral("窗口参数"));
}
