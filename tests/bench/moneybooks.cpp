/*
 * Times five money reports against bare statements that add up the books' own tables. Three of
 * them go through query(), which opens a window, sets its period, runs it and waits for the
 * painting, while the other two just open their window. The bare sides draw on bareFigures(), on
 * the opening sums in `funds` or on both. The period is worked out once, from the newest journal
 * entry, before the first measurement.
 */
#include "measuring.h"

#include "books/session.h"
#include "frames/reports/query.h"

namespace {

// Groups every table that the figures come from by the key, and shows the journal's sums in a bare window.
void bareFigures(const QString &key, const Period &period, const QString &costed = "'销售','销售退货'")
{
    const QVariantList values = {gs_cac_name, period.bounds().value("from"), period.bounds().value("to")};
    // The three placeholders stand in the order of `values`, so one list serves each statement
    // built on this text. The upper bound is exclusive.
    const QString within = " where cac_name=? and rq>=? and rq<?";
    const std::pair<QString, QString> sums[] = {
        {"je_sum", "ware_sales_title" + within},
        {"je_sum", "ware_sales_reback_title" + within},
        {"je_sum", "ware_stock_title" + within},
        {"je_sum", "ware_stock_reback_title" + within},
        {"ready_money", "report_cred" + within},
        {"ready_money", "report_debt" + within},
        {"zkje", "ware_sales_log" + within},
        {"zkje", "ware_sales_reback_log" + within},
        {"jhje", "stock_log" + within + " and types in (" + costed + ")"},
    };
    // Grouping by the first selected expression lets the key be computed: substr(rq,1,7) puts
    // 2026-03-02 and 2026-03-30 together under 2026-03.
    for (const auto &[column, rows] : sums)
        bareRun("select " + key + ", sum(" + column + ") from " + rows + " group by 1", values);
    openBare({{}, {}}, 4,
             "select " + key + ", types, sum(account_rec), sum(ready_money) from in_ex_log" + within + " group by 1, 2",
             values);
}

void query(const QString &name, const Period &period)
{
    // The cast is unchecked, so the name must belong to a QueryWindow.
    auto *report = static_cast<QueryWindow *>(openWindow(name));
    report->findChild<CriteriaBar *>()->setPeriod(period);
    report->query();
    settle();
    delete report;
}

const Subject subject("moneybooks", [] {
    const QString lastDay = database().text("select max(rq) from in_ex_log where cac_name=?", {gs_cac_name}).left(10);
    const QDate last = QDate::fromString(lastDay, Qt::ISODate);
    // An entry of 2026-03-31 gives a period that starts on 2026-03-01.
    const Period month = {last.addDays(-30), last};
    const QVariant start = month.bounds().value("from");
    // Here the date comes before the account set, so callers pass {start, gs_cac_name}. Rows from
    // the start date onwards become null, which sum() skips, and what remains is the sum before
    // the period.
    const QString funds = "select types, sum(case when rq<? then ready_money end) from in_ex_log where cac_name=? "
                          "group by bank, types";

    measure({"a month's day book", [&] { query("w_report_day_query", month); },
             [&] {
                 bareRun(funds, {start, gs_cac_name});
                 bareFigures("substr(rq,1,10)", month, "'销售','销售退货','维修'");
             }});
    measure({"a month's totals per party", [&] { query("w_report_in_ex_khmc", month); },
             [&] {
                 bareRun("select khmc, flag from clientml where cac_name=?", {gs_cac_name});
                 bareFigures("khmc||''", month);
             }});
    measure({"a month's summary of accounts", [&] { query("w_report_day_bank_query", month); },
             [&] {
                 // A column name cannot be a bound value, so it is joined into the text.
                 for (const QString account : {"account_in", "account_out"})
                     bareRun("select sum(money_je) from account_inout where cac_name=? group by " + account,
                             {gs_cac_name});
                 openBare({{}, {}}, 3, funds, {start, gs_cac_name});
             }});
    measure({"the month book", [] { openOurs("w_report_month_query"); }, [] { bareFigures("substr(rq,1,7)", {}); }});
    measure({"the summary of income and outlay", [] { openOurs("w_account_sort"); },
             [&] {
                 for (const QString ledger : {"report_cred", "report_debt"})
                     bareRun("select sum(case when rq<? then ready_money end) from " + ledger + " where cac_name=?",
                             {start, gs_cac_name});
                 openBare({}, 3, funds, {start, gs_cac_name});
             }});
});

} // namespace
