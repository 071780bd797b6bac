/*
 * Times opening the repair hub and settling one repair order. For the second, it stores an order
 * under a number of its own, settles it once to capture the resulting rows for bareStore(), and
 * takes the settlement back. Each try then starts from the same unsettled order, and the order is
 * deleted at the end.
 */
#include "measuring.h"

#include "../shop.h"

static const Subject subject("repairs", [] {
    const QString inRepair = " and djflag='" + InRepair + "'";
    // With nothing in repair, value(0) gives an empty text instead of reading past the end of the
    // list.
    const QString first =
        bareRun("select min(djbh) from repair_title where cac_name=?" + inRepair, {gs_cac_name}).value(0);
    const auto bareHub = [&] {
        // Beside the orders, the hub lists their statuses and machines, and the parts and labour of the first.
        const QList<QStringList> lists = {
            bareRun("select min(djflag) from repair_title where cac_name=?", {gs_cac_name}) +
                bareRun("select max(djflag) from repair_title where cac_name=?", {gs_cac_name}),
            bareNames("spmc", "repair_title", inRepair),
            bareRun("select * from repair_mx where cac_name=? and djbh=?", {gs_cac_name, first}),
            bareRun("select * from repair_man where cac_name=? and djbh=?", {gs_cac_name, first})};
        openBare({}, 8,
                 "select rq_in,djbh,khmc,spmc,je_stuff,je_man,je_sum,linkman,emp1 from repair_title where cac_name=?" +
                     inRepair + " order by rq_in",
                 {gs_cac_name}, lists);
    };
    measure({"open the repair hub", [] { openOurs("w_repair_find"); }, bareHub});

    const Shop shop;
    const QString number = "99991231-0001";
    const DocumentKind &kind = documentKind(RepairKind);
    // The check lets this run in either state, both before the first save and after a settlement.
    const auto undo = [&] {
        if (isPickedUp(number))
            undoPickUp(number);
    };
    undo(); // An interrupted run may have left it.
    deleteDocument(kind, number);

    QRandomGenerator dice(7);
    // Eight parts and the two lines of labour make the ten lines.
    const Records parts = shop.lines(kind, 8, dice);
    const Records labour(2, {{"spmc", "检修"}, {"je", Decimal(50)}});
    Record order = shop.header(kind, 0, dice);
    order.set("bh", number);
    order.setDefaults({{"emp1", gstr_user.empname}, {"emp2", gstr_user.empname}});
    saveRepair(order, parts, labour, Saving::New);
    order.set("djflag", PickedUp);
    // The stored order changes with each settlement and undoing, so overStored() is called anew in
    // each try.
    const auto settleOrder = [&] { saveRepair(order, parts, labour, overStored(kind, number)); };
    settleOrder();
    // The rows must be read while the order is still settled.
    const auto rows = rowsOfDocument(number);
    undo();

    measure({"settle a repair of ten lines", settleOrder, [&] { bareStore(rows, true); }, undo});
    deleteDocument(kind, number);
});
