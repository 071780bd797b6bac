/*
 * Times the sales list over the last month in which the books have sales, beside one query for the
 * same period. The period hangs on the newest document, not on today, so old books give rows too.
 */
#include "measuring.h"

#include "books/session.h"
#include "frames/reports/query.h"
#include "runtime/controls/datebox.h"

static const Subject subject("lists", [] {
    // The first ten characters are the date without the time.
    const QString lastDay =
        database().text("select max(rq) from ware_sales_title where cac_name=?", {gs_cac_name}).left(10);
    const QDate month = QDate::fromString(lastDay, Qt::ISODate).addDays(-30);

    measure(
        {"a month's sales",
         [&] {
             auto *list = static_cast<QueryWindow *>(openWindow("w_ware_sales_query_dj"));
             f_setdate(list->findChild<DateBox *>("uo_1"), month.toString(Qt::ISODate));
             f_setdate(list->findChild<DateBox *>("uo_2"), lastDay);
             list->query();
             settle();
             delete list;
         },
         [&] {
             // "~" sorts after digits, blanks and colons, so the upper bound takes in every time
             // on the last day.
             openBare(
                 {bareNames("khmc", "clientml", " and flag='客户'"), {}, {}, {}}, 7,
                 "select rq,bh,khmc,je_sum,ready_money,itemmc,empname,ywy,demo,id from ware_sales_title where cac_name=? "
                 "and rq>=? and rq<? order by rq,bh",
                 {gs_cac_name, month.toString(Qt::ISODate), lastDay + '~'});
         }});
});
