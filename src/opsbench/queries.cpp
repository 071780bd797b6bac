/*
 * Registers four lists of stored documents, two for stock adjustments and two for production. Each
 * pair shares a function that fills in a DocumentListFrame, and headers() supplies the query on
 * the header table of the kind, sorted by date and number.
 */
#include "opsbench/queries.h"

#include "frames/reports/documentlist.h"

// Stored adjustments and production documents.

namespace {

// The date and number always come first: "types empname" becomes "rq djbh types empname".
QueryView headers(const QString &types, const QString &columns)
{
    return {.from = documentKind(types).header, .columns = "rq djbh " + columns, .order = "rq,djbh"};
}

DocumentListFrame adjustments(const QString &types, const QString &columns, const QString &figures)
{
    return {.query = {.title = types + "明细表",
                      .views = {headers(types, columns)},
                      .hint = ReopenHint,
                      .controls = {.query = "cb_3", .print = "", .close = "cb_2", .hint = "st_1"}},
            .types = types,
            .panes = {{"spmc " + figures + " ggdw ggxh mdmc spbh spys"}},
            .refusesWithoutRow = DocumentListFrame::ToDelete,
            .reopen = "cb_4",
            .remove = "cb_1"};
}

// The control names are parameters because the two windows number them differently: cb_5 queries
// and cb_4 reopens for 领料出库, and the other way round for 成品入库. The kind's name also builds the
// title and the refusal, such as 领料出库明细表.
DocumentListFrame production(const QString &types, const QString &query, const QString &reopen, const QString &pane)
{
    return {.query = {.title = types + "明细表",
                      .views = {headers(types, "empname demo")},
                      .controls = {.query = query, .print = "cb_1", .close = "cb_2"}},
            .types = types,
            .panes = {{"spmc jhsl $spjj $ysje zk $zkje ggdw ggxh mdmc spbh spys", pane}},
            .refusesWithoutRow = DocumentListFrame::ToDelete,
            .deleting = {{types, {"您没有" + types + "操作权限!"}}},
            .reopen = reopen,
            .remove = "cb_3"};
}

} // namespace

void registerOpsbenchQueries()
{
    registerDocumentList("w_ware_stock_income_dj",
                         adjustments("库存损益", "types empname", "flag tzsl $spjj $tzje zk $zkje"));
    registerDocumentList("w_ware_stock_modifyvalue_dj", adjustments("库存调价", "khmc=供货商 $je_sum empname demo",
                                                                    "sl $spjj1 $spjj2 zk $zkje1 $zkje2"));
    registerDocumentList("w_ware_stock_struct_dj", production("领料出库", "cb_5", "cb_4", "dw_2"));
    registerDocumentList("w_ware_stock_struct_dj_rk", production("成品入库", "cb_4", "cb_5", "dw_3"));
}
