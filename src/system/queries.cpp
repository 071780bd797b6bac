/*
 * Describes the windows that list stored transfers, returns and account money, and registers them
 * by name. Most are plain descriptions, with a source, columns and texts, that are handed to the
 * shared document list and query windows. Account balances need a class of their own, since the
 * period is adjusted before they are queried.
 */
#include "system/queries.h"

#include "books/money.h"
#include "frames/reports/tradelists.h"
#include "system/w_report_in_out_query.h"

// Stored transfers and returns, and the money of the accounts.

namespace {

const QString Counting = QStringLiteral("正在统计,请稍候.....");

DocumentListFrame transfers()
{
    // The lines of one document can name different warehouses. If smallest and largest are equal,
    // all named ones are the same and that name is shown; lines with A and B give the text for
    // several warehouses.
    const auto warehouse = [](const QString &column) {
        return QStringLiteral("case when min(%1)=max(%1) then min(%1) else '多个仓库' end as %1").arg(column);
    };
    // A transfer has no header: its lines make one. It belongs to the period of any of them.
    const QString headers = "(select bh, min(rq) as rq, min(empname) as empname, " + total("dbsl") + " as dbsl, " +
                            warehouse("mdmc1") + ", " + warehouse("mdmc2") +
                            " from ware_stock_remove_mx where cac_name=:set and bh in"
                            " (select bh from ware_stock_remove_mx where " +
                            OfThePeriod + ") group by bh)";
    // The period is applied inside the subquery, so the outer condition is empty. Filtering the
    // lines themselves would cut the total: a document with 5 on the 31st and 3 on the 1st shows 8
    // in either month.
    return {.query = {.title = "库存调拨明细表（单据编号）",
                      .views = {{.from = headers, .columns = "rq bh mdmc1 mdmc2 dbsl empname", .where = ""}},
                      .hint = ReopenHint,
                      .controls = {.hint = "st_1"}},
            .types = "库存调拨",
            .panes = {{"spmc dbsl $spjj $dbje mdmc1 mdmc2 ggdw ggxh spbh spys"}},
            .refusesWithoutRow = DocumentListFrame::ToDelete,
            .queriesAfterDelete = false};
}

// Unlike transfers(), this shows the stored lines one by one, so no grouping is needed and lines
// of one document stay together by number within a day.
QueryFrame transferLines()
{
    return {.title = "库存调拨明细表（商品名称）",
            .views = {{.from = "ware_stock_remove_mx",
                       .columns = "rq bh -idbh spmc dbsl $spjj $dbje mdmc1 mdmc2 ggdw ggxh spbh spys empname",
                       .order = "rq,bh,idbh"}},
            .criteria = {goodsBox("ddlb_1", Condition::Equals)},
            .controls = {.query = "cb_4"}};
}

DocumentListFrame accountTransfers()
{
    return {.query = {.title = "帐户转存明细表",
                      .views = {{"account_inout", "rq bh account_out account_in money_je empname"}},
                      .hint = ReopenHint,
                      .wait = Counting,
                      .controls = {.close = "cb_1"}},
            .types = "存款取款",
            .refusesWithoutRow = DocumentListFrame::Always,
            .reopenTitle = "提示",
            .deleting = {{"存款取款", {.refusalTitle = "提示"}}},
            .queriesAfterDelete = false};
}

// The balances come from accountBalances() as a source of their own, so no further condition is
// added here.
QueryFrame accountSummary()
{
    return {.title = "帐户资金汇总表",
            .views = {{.from = accountBalances(),
                       .columns = "itemmc money_account money_income money_outlay money_sum -id",
                       .where = "",
                       .order = "id,itemmc"}},
            .wait = Counting,
            .controls = {.query = "cb_4", .close = "cb_1"}};
}

// Whoever wants the balances of a past day sets only the last day. The opening balances of a later first day would
// hold the money of the days between.
class AccountSummary : public QueryWindow
{
public:
    AccountSummary() : QueryWindow(accountSummary()) {}

protected:
    // Moves the first day back if it lies after the last one, and never refuses. From the 10th to
    // the 3rd becomes the 3rd alone, while from the 1st to the 3rd stays.
    bool mayQuery() override
    {
        const auto [first, last] = criteria().period();
        criteria().setPeriod({qMin(first, last), last});
        return true;
    }
};

} // namespace

// The first argument is the name under which a window is registered, so it must match what opens
// it. Returns to suppliers and from customers share the same builders and differ in the document
// type they pass.
void registerSystemQueries()
{
    registerDocumentList("w_ware_stock_remove_dj", transfers());
    registerDocumentList("w_ware_stock_reback_dj", tradeDocuments("库存退货", "退货明细表（供货商）"));
    registerDocumentList("w_ware_sales_reback_dj", tradeDocuments("销售退货", "退货明细表（客户名称）"));

    registerQuery("w_ware_stock_remove_h", transferLines());
    registerQuery("w_ware_stock_reback_h", tradeLines("库存退货", "退货明细表（商品名称）"));
    registerQuery("w_ware_sales_reback_h", tradeLines("销售退货", "退货明细表（商品名称）"));

    registerWindow<w_report_in_out_query>("w_report_in_out_query");
    registerDocumentList("w_account_inout_query", accountTransfers());
    registerWindow<AccountSummary>("w_report_day_bank_query");
}
