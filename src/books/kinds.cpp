#include "books/kinds.h"

#include "books/tables.h"

// clang-format off
static QHash<QString, GoodsRules> goodsRules()
{
    const QList<LineAmount> selling = {{"xsje", "spsj"}, {"zkje", "spsj", true}};
    const QList<LineAmount> buying = {{"ysje", "spjj"}, {"zkje", "spjj", true}};
    return {
        {"进货", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj"}}, .ledger = "report_debt",
                  .learntPrice = "spjj", .repeatsLine = true}},
        {"库存退货", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj"}}, .ledger = "report_debt",
                      .learntPrice = "spjj", .sign = GoodsRules::Returned, .firstQuantity = -1}},
        {"销售", {.quantity = "xssl", .amounts = selling, .movements = {{"mdmc", "xscb", -1}}, .ledger = "report_cred",
                  .price = GoodsRules::Client, .repeatsLine = true, .notesBalance = true}},
        {"销售退货", {.quantity = "xssl", .amounts = selling, .movements = {{"mdmc", "xscb", -1}}, .ledger = "report_cred",
                      .sign = GoodsRules::Returned, .price = GoodsRules::EarlierSale, .firstQuantity = -1}},
        {"库存调拨", {.quantity = "dbsl", .amounts = {{"dbje", "spjj"}, {"zkje", "spjj", true}},
                      .movements = {{"mdmc1", "spjj", -1}, {"mdmc2", "spjj"}}, .learntPrice = "spjj", .firstQuantity = 0}},
        {"库存损益", {.quantity = "tzsl", .amounts = {{"tzje", "spjj"}, {"zkje", "spjj", true}},
                      .movements = {{"mdmc", "spjj"}}, .sign = GoodsRules::ByFlag, .percentages = false, .timed = false}},
        {"库存调价", {.quantity = "sl",
                      .amounts = {{"je1", "spjj1"}, {"je2", "spjj2"}, {"zkje1", "spjj1", true}, {"zkje2", "spjj2", true}},
                      .movements = {{"mdmc", "spjj1", -1}, {"mdmc", "spjj2"}}, .ledger = "report_debt",
                      .learntPrice = "spjj2", .percentages = false}},
        {"领料出库", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj", -1}}}},
        {"成品入库", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj"}}, .learntPrice = "spjj"}},
        {"报价单", {.quantity = "xssl", .amounts = {{"xsje", "spsj"}}, .price = GoodsRules::Client, .learnsNames = false}},
        {"采购订单", {.quantity = "jhsl", .amounts = {{"ysje", "spjj"}}, .learnsNames = false}},
    };
}

static QList<DocumentKind> makeKinds()
{
    QList<DocumentKind> kinds = {
        {"进货", {"进货"}, "w_ware_stock", "w_ware_stock_modify", "ware_stock_title", "ware_stock_mx", "供货商", rt_purchase,
         "您没有采购进货操作权限!", "进货单", true},
        {"库存退货", {"库存退货"}, "w_ware_stock_reback", "w_ware_stock_reback_modify", "ware_stock_reback_title",
         "ware_stock_reback_mx", "供货商", rt_purchase_return, "您没有库存退货操作权限!", "退货单", true},
        {"销售", {"销售"}, "w_ware_sales", "w_ware_sales_modify", "ware_sales_title", "ware_sales_mx", "客户", rt_sales,
         "您没有商品销售操作权限!", "销售单", true},
        {"销售退货", {"销售退货"}, "w_ware_sales_reback", "w_ware_sales_reback_modify", "ware_sales_reback_title",
         "ware_sales_reback_mx", "客户", rt_sales_return, "您没有顾客退货操作权限!", "退货单", true},
        {"库存调拨", {"库存调拨"}, "w_ware_stock_remove", "w_ware_stock_remove", "", "ware_stock_remove_mx", "", rt_transfer,
         "您没有库存调拨操作权限!", "调拨单"},
        {"库存损益", {"库存损益"}, "w_ware_stock_income_temp", "w_ware_stock_income_temp", "ware_stock_income_title",
         "ware_stock_income_mx", "", rt_stock_adjust, "您没有库存损益调整操作权限!", "库存损益调整单", false, {}, "单据删除成功!"},
        {"库存调价", {"库存调价"}, "w_ware_stock_modifyvalue_temp", "w_ware_stock_modifyvalue_temp",
         "ware_stock_modifyvalue_title", "ware_stock_modifyvalue_mx", "供货商", rt_price_adjust, "您没有库存调价操作权限!",
         "库存调价单", false, {}, "单据删除成功!"},
        {"领料出库", {"领料出库"}, "w_ware_stock_strcuct_ck", "w_ware_stock_strcuct_ck", "ware_stock_struct_ck_title",
         "ware_stock_struct_ck_mx", "", rt_production, "您没有领料加工操作权限!", "领料出库单", false, {}, "单据删除成功!"},
        {"成品入库", {"成品入库"}, "w_ware_stock_strcuct_rk", "w_ware_stock_strcuct_rk", "ware_stock_struct_rk_title",
         "ware_stock_struct_rk_mx", "", rt_production, "您没有领料加工操作权限!", "成品入库单", false, {}, "单据删除成功!"},
        {"报价单", {"报价单"}, "w_ware_sales_temp", "w_ware_sales_temp_modify", "ware_sales_temp_title", "ware_sales_temp_mx",
         "客户", rt_quotation, "您没有报价单操作权限!", "报价单", false, {}, "删除成功!"},
        {"采购订单", {"采购订单"}, "w_ware_stock_temp", "w_ware_stock_temp_modify", "ware_stock_temp_title",
         "ware_stock_temp_mx", "供货商", rt_purchase_order, "您没有采购订单操作权限!", "采购订单", false, {}, "删除成功!"},
        {"营业收入", {"营业收入", "其他收入", "收回欠款", "预收货款", "借入款项"}, "w_kestrin_income", "w_kestrin_income",
         "income_outlay", "", "客户", rt_cash_in, "您没有现金收入操作权限!", "单据"},
        {"营业费用", {"营业费用", "其他费用", "支付欠款", "预付货款", "借出款项"}, "w_kestrin_outlay", "w_kestrin_outlay",
         "income_outlay", "", "供货商", rt_cash_out, "您没有现金支出操作权限!", "单据"},
        {"存款取款", {"存款取款"}, "w_account_inout", "w_account_inout", "account_inout", "", "", rt_account_transfer,
         "您没有账户转存操作权限!", "转存单"},
        {"维修", {"维修"}, "w_repair_temp", "w_repair_temp", "repair_title", "repair_mx", "客户", rt_repair,
         "您没有维修业务操作权限!", "维修单", false, {"repair_man"}},
    };
    const QHash<QString, GoodsRules> rules = goodsRules();
    for (DocumentKind &kind : kinds)
        kind.goods = rules.value(kind.name);
    return kinds;
}
// clang-format on

const QList<DocumentKind> &documentKinds()
{
    static const QList<DocumentKind> kinds = makeKinds();
    return kinds;
}

QStringList DocumentKind::tables() const
{
    QStringList result = moreLines;
    for (const QString &table : {header, lines}) {
        if (!table.isEmpty())
            result << table;
    }
    return result;
}

bool DocumentKind::headerHas(const QString &column) const
{
    return !header.isEmpty() && table(header).columns.contains(column);
}

const DocumentKind &documentKind(const QString &types)
{
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.types.contains(types))
            return kind;
    }
    throw DatabaseError("no document kind " + types);
}

bool isStored(const DocumentKind &kind, const QString &number)
{
    const Table &rows = table(kind.header.isEmpty() ? kind.lines : kind.header);
    return database().integer("select count(*) from " + rows.name + " where cac_name=? and " + rows.numberColumn() +
                                  "=?",
                              {gs_cac_name, number}) > 0;
}

void deleteDocument(const DocumentKind &kind, const QString &number)
{
    // A number is unique across kinds, so its ledger rows are this document's alone.
    const QStringList all =
        kind.tables() + QStringList{"stock_log", "in_ex_log", "report_cred", "report_debt", "income_outlay"};
    database().transaction([&] {
        for (const QString &name : all) {
            database().run("delete from " + name + " where cac_name=? and " + table(name).numberColumn() + "=?",
                           {gs_cac_name, number});
        }
    });
}
