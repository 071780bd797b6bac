#pragma once

#include <QString>
#include <QStringList>
#include <array>

// An operator has these 50 rights in each account set, and they are stored in this order. Three of them are
// restrictions: rt_hide_cost and rt_hide_tax_cost hide prices when they are "Y", and rt_print_note lets the
// client note be printed only when it is "N".
// clang-format off
#define RIGHTS(X) \
    X(rt_purchase) X(rt_sales) X(rt_cash_in) X(rt_cash_out) X(rt_purchase_return) X(rt_sales_return) \
    X(rt_production) X(rt_purchase_order) X(rt_quotation) X(rt_rpt_production) X(rt_rpt_purchase_order) \
    X(rt_rpt_quotation) X(rt_receivables) X(rt_payables) X(rt_stock_list) X(rt_stock_query) X(rt_rpt_purchase) \
    X(rt_rpt_sales) X(rt_sales_analysis) X(rt_goods_sales_summary) X(rt_goods_summary) X(rt_doc_modify) \
    X(rt_month_report) X(rt_cash_summary) X(rt_opening) X(rt_goods_catalog) X(rt_barcode) X(rt_system) \
    X(rt_operators) X(rt_hide_cost) X(rt_transfer) X(rt_rpt_transfer) X(rt_rpt_returns) X(rt_day_sales) \
    X(rt_day_report) X(rt_client_summary) X(rt_repair) X(rt_stock_adjust) X(rt_rpt_stock_adjust) X(rt_clients) \
    X(rt_price_adjust) X(rt_rpt_price_adjust) X(rt_account_sets) X(rt_account_transfer) X(rt_rpt_account_transfer) \
    X(rt_account_summary) X(rt_cash_docs) X(rt_print_note) X(rt_hide_tax_cost) X(rt_doc_query)
// clang-format on

#define RIGHT_ENTRY(name) name,
enum Right { RIGHTS(RIGHT_ENTRY) RightCount };
#undef RIGHT_ENTRY

using str_rights = std::array<QString, RightCount>;

struct str_user {
    QString empid;
    QString empname;
};

// These hold the logged-in operator, the current account set and the operator's rights in it.
extern str_user gstr_user;
extern QString gs_cac_name;
extern str_rights gstr_right;

inline bool may(Right right)
{
    return gstr_right[right] == QLatin1String("Y");
}
inline bool costsHidden()
{
    return may(rt_hide_cost);
}

QStringList rightColumns();

// These identify the built-in administrator.
inline const QString AdministratorId = QStringLiteral("0000");
inline const QString AdministratorName = QStringLiteral("系统管理员");
