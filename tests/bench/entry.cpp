/*
 * Times the opening of the sales window and a search for goods by part of their name. The bare
 * sides read similar lists and rows and show them in plain boxes and tables.
 */
#include "measuring.h"

#include "books/session.h"
#include "runtime/controls/window.h"

#include <QApplication>
#include <QStringListModel>
#include <QTimer>

static const Subject subject("entry", [] {
    measure({"open the sales window", [] { openOurs("w_ware_sales"); },
             [] {
                 bareRun("update fph_counter set fph_seq=fph_seq where cac_name=?", {gs_cac_name}); // it draws a number
                 // These models belong to no box. They add the cost of loading the lists, and are
                 // gone when the pass ends.
                 QStringListModel goods(bareNames("spmc", "commod")), warehouses(bareNames("mdmc", "mdmc_list")),
                     units(bareNames("ggdw", "ggdw_list")), categories(bareNames("splb", "splb_list"));
                 openBare({bareNames("khmc", "clientml", " and flag='客户'"),
                           bareNames("empname", "emp_czy"),
                           bareNames("empname", "emp_czy"),
                           bareNames("itemmc", "itemmc_list"),
                           {},
                           {},
                           {}},
                          6);
             }});
    measure(
        {"find goods",
         [] {
             // The timer must be set before choose, which does not return until its window closes.
             // It fires while that window is open, lets it paint and closes it.
             QTimer::singleShot(0, [] {
                 settle();
                 QApplication::activeModalWidget()->close();
             });
             choose("w_ware_stock_spmc_find", {{"spmc", "%水杯%"}});
         },
         [] {
             openBare(
                 {{}}, 2,
                 "select spmc,spbh,ggxh,spdw,spys,splb,spsj1,spsj2,spsj3,spjj,demo,id from commod where cac_name=? and "
                 "spmc like ? order by spmc",
                 {gs_cac_name, "%水杯%"});
         }});
});
