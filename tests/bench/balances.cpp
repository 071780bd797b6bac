#include "measuring.h"

#include "books/costing.h"
#include "books/session.h"

static const Subject subject("balances", [] {
    // A balance is summed from its rows, so those with the most rows wait longest.
    const QString goods = busiest("spmc", "stock_log"), client = busiest("khmc", "report_cred");

    measure({"the busiest client's balance", [&] { partyBalance("report_cred", client); },
             [&] {
                 bareRun("select sum(ready_money) from report_cred where cac_name=? and khmc=?", {gs_cac_name, client});
             }});
    measure({"stock of the busiest article", [&] { stockOnHand(goods); },
             [&] {
                 bareRun("select sum(jhsl) from stock_log where cac_name=? and spmc=?", {gs_cac_name, goods});
             }});
});
