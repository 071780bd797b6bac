/*
 * Registers the windows that list stored trade documents, in three shapes: one row per document,
 * one row per line of goods, and the drafts. Most are plain frames built by helper functions and
 * handed to a generic window. The list of sales has a class of its own because its printing first
 * leads to a choice of form.
 */
#include "report/queries.h"

#include "frames/reports/tradelists.h"
#include "runtime/controls/questions.h"

// Stored purchases, sales, quotations and orders.

namespace {

// A sale is printed on a form of the operator's choice.
class w_ware_sales_query_dj : public DocumentList
{
public:
    w_ware_sales_query_dj() : DocumentList(tradeDocuments("销售", "销售明细表（客户名称）")) {}

    // Without a selected document, number() is empty and no question appears. After consent, the
    // kind and the number go to "w_printchoose", which takes over from there.
    void print() override
    {
        if (!number().isEmpty() && ask(QStringLiteral("是否打印选中单据 %1 ？").arg(number())))
            choose("w_printchoose", {{"types", kind()->name}, {"bh", number()}});
    }
};

QueryFrame linesByGoodsAndParty(const QString &types, const QString &title)
{
    QueryFrame frame = tradeLines(types, title);
    // The second box takes its party from the document kind, so the same code serves purchases and
    // sales.
    frame.criteria << partyBox("ddlb_2", documentKind(types).party);
    return frame;
}

// The total is a piece of the column list, not a figure. For quotations, "xsje=合计金额" lands between
// the party and empname, giving "rq bh khmc=", the party, then " xsje=合计金额 empname demo".
DocumentListFrame drafts(const QString &types, const QString &title, const QString &total)
{
    const DocumentKind &kind = documentKind(types);
    return {.query = {.title = title,
                      .views = {{kind.header, "rq bh khmc=" + kind.party + ' ' + total + " empname demo"}},
                      .controls = {.query = "cb_3", .print = "", .close = "cb_2"}},
            .types = types,
            .refusesWithoutRow = DocumentListFrame::Always,
            .reopenTitle = "提示",
            .reopen = "cb_4",
            .remove = "cb_1"};
}

} // namespace

void registerReportQueries()
{
    DocumentListFrame purchases = tradeDocuments("进货", "进货明细表（供货商）");
    // The frame is changed before it is registered, so that this list refuses a deletion with its
    // own text.
    purchases.deleting = {{"进货", {"您没有进货管理操作权限!"}}};
    registerDocumentList("w_ware_stock_query_dj", purchases);
    registerWindow<w_ware_sales_query_dj>("w_ware_sales_query_dj");

    registerQuery("w_ware_stock_query", linesByGoodsAndParty("进货", "进货明细表（商品名称）"));
    registerQuery("w_ware_sales_query", linesByGoodsAndParty("销售", "销售明细表（商品名称）"));

    registerDocumentList("w_ware_sales_title_temp", drafts("报价单", "报价单明细表", "xsje=合计金额"));
    registerDocumentList("w_ware_stock_title_temp", drafts("采购订单", "采购订单明细表", "$je_sum"));
}
