/*
 * Describes the lists of documents, of their lines and of money entries as data for the query
 * windows. documentKind gives both trade lists the party, the tables and, through isSelling, the
 * choice between sale and purchase columns; moneySide makes its choice from income.
 */
#include "frames/reports/tradelists.h"

#include "books/journal.h"
#include "books/money.h"

static bool isSelling(const DocumentKind &kind)
{
    return kind.party == QStringLiteral("客户");
}

DocumentListFrame tradeDocuments(const QString &types, const QString &title)
{
    const DocumentKind &kind = documentKind(types);
    // What was paid for a single line tells its price.
    const QString money = isSelling(kind) ? "je_sum ready_money=实收金额" : "$je_sum $ready_money=实付金额";
    const QString figures = isSelling(kind) ? "xssl spsj xsje zk zkje $xscb" : "jhsl $spjj $ysje zk $zkje";
    return {.query = {.title = title,
                      .views = {{kind.header, "rq bh khmc=" + kind.party + ' ' + money + " itemmc empname ywy demo"}},
                      .criteria = {partyBox("ddlb_1", kind.party)},
                      .hint = ReopenHint},
            .types = types,
            .panes = {{"spmc " + figures + " ggdw ggxh mdmc spbh spys spdemo"}}};
}

QueryFrame tradeLines(const QString &types, const QString &title)
{
    const DocumentKind &kind = documentKind(types);
    // Works on a copy, because replace changes the string itself. A table x_mx becomes x_log, and
    // a name without _mx stays as it is.
    const QString journal = QString(kind.lines).replace("_mx", "_log");
    const QString figures = isSelling(kind) ? "xssl spsj zk zkje" : "jhsl $spjj zk $jhje=折后金额";
    // Only the purchase columns ask for jhje, so the subquery gives zkje that second name.
    return {.title = title,
            .views = {{.from = isSelling(kind) ? journal : "(select *, zkje as jhje from " + journal + ")",
                       .columns = "rq bh -idbh khmc=" + kind.party + " spmc " + figures +
                                  " ggdw ggxh mdmc spbh spys empname spdemo",
                       .order = "rq,bh,idbh"}},
            .criteria = {goodsBox("ddlb_1")},
            .controls = {.query = "cb_4"}};
}

QueryView moneySide(bool income, const QString &mode)
{
    // Both amounts get their new names for either side, while %1 puts just one of them among the
    // columns: compute_2 for income, compute_3 otherwise.
    return {.from = "(select *, money_income as compute_2, money_outlay as compute_3 from money_log)",
            .columns = QString("rq bh types khmc %1 bank empname ywy bz").arg(income ? "compute_2" : "compute_3"),
            .where = OfThePeriod + " and " + typesIn(moneyKinds(income)),
            .mode = mode};
}
