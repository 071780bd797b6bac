/*
 * Times two windows about what clients owe, the list of all balances and the full statement of the
 * client with the most credit rows. Each is measured beside a bare window that shows the result of
 * one SQL statement.
 */
#include "measuring.h"

#include "books/session.h"
#include "frames/reports/query.h"
#include "runtime/controls/questions.h"

static const Subject subject("debts", [] {
    const PreparedAnswers noOffset;
    const QString client = busiest("khmc", "report_cred");

    measure({"all clients' balances", [] { openOurs("w_report_cred_group"); },
             [] {
                 // Each half puts 0 in the other half's column, so the outer sum joins both tables
                 // without losing a client who is in only one of them.
                 openBare({bareNames("empname", "emp_czy"), {}, {}}, 5,
                          "select khmc, sum(own), sum(other) from (select khmc, sum(ready_money) as own, 0 as other "
                          "from report_cred where cac_name=? group by khmc union all select khmc, 0, sum(ready_money) "
                          "from report_debt where cac_name=? group by khmc) group by khmc",
                          {gs_cac_name, gs_cac_name});
             }});

    // The cross join makes SQLite start with the headers.
    const QString lines =
        "select t.rq, t.bh, idbh, spmc, ggxh, ggdw, xssl, spsj, zk, zkje, je_sum, ready_money from "
        "%1_title t cross join %1_mx m on m.cac_name=t.cac_name and m.bh=t.bh where t.cac_name=? and khmc=? "
        "union all ";
    // Sales and returns come line by line from their own tables, so the last part leaves their
    // types out of report_cred. Otherwise they would appear twice.
    const QString statement = lines.arg("ware_sales") + lines.arg("ware_sales_reback") +
                              "select rq, bh, 0, types, '', '', 0, 0, 0, 0, 0, ready_money from report_cred where "
                              "cac_name=? and khmc=? and types not in ('销售','销售退货') order by 1, 2, 3";
    measure(
        {"the busiest client's statement",
         [&] {
             auto *ledger = static_cast<QueryWindow *>(openWindow("w_report_cred", client));
             ledger->findChild<CriteriaBar *>()->setPeriod({QDate(2000, 1, 1), QDate(2099, 12, 31)});
             ledger->run(ledger->grid("dw_3"));
             settle();
             delete ledger;
         },
         [&] {
             // The window opens with the client's debt rows.
             bareRun("select * from report_cred where cac_name=? and khmc=? order by rq, bh", {gs_cac_name, client});
             // Each of the three parts of the statement takes the set and the client, in this
             // order.
             openBare({bareNames("empname", "emp_czy"), {}, {}}, 6, statement,
                      {gs_cac_name, client, gs_cac_name, client, gs_cac_name, client});
         }});
});
