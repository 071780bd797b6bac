/*
 * Stores repair orders and takes the money when the goods are picked up. saveRepair counts the
 * totals and then, in one transaction, saves the order with its parts through saveDocument, adds
 * the labour lines and, for an order that is picked up, writes the voucher. The labour lines also
 * teach the price list from which labourItems and labourPrice read. undoPickUp puts a settled
 * order back into repair and removes its ledger rows.
 */
#include "books/repairs.h"

#include "books/costing.h"
#include "books/tables.h"
#include "books/vouchers.h"
#include "books/words.h"
#include "runtime/data/pinyin.h"

namespace {

// Stores the labour lines, numbered from 1, and learns their prices. An unchanged line teaches
// nothing, so saving an old order again doesn't bring back an old price.
void storeLabour(const QString &number, const Records &labour, const Records &replaced, bool settles)
{
    int position = 0;
    for (Record line : labour) {
        checkFigure(line.number("je"), ++position);
        line.set("djbh", number);
        line.set("idbh", position);
        store("repair_man", line);
        const auto earlier = earlierVersion(line, replaced);
        const bool isUnchanged = earlier && earlier->number("je") == line.number("je");
        // A final or zero amount doesn't replace a known price. If the list says 80, a line of 0
        // or a line of 60 at the pick-up leaves it at 80, but 100 during the repair makes it 100.
        // An item without a price learns even from the pick-up.
        const bool isFavour = (settles || line.number("je").isZero()) && labourPrice(line.text("spmc")) > 0;
        if (isUnchanged || isFavour)
            continue;
        line.set("spsj", line.number("je"));
        // No updated row means that the item is new to the list.
        if (database().run("update repair_man_list set spsj=? where cac_name=? and spmc=?",
                           {line.number("je"), gs_cac_name, line.text("spmc")}) == 0)
            store("repair_man_list", line);
    }
}

// The voucher names the order in place of the client, whose debt it doesn't touch.
void receiveMoney(const Record &order)
{
    // Needs the remark, the sum and its words, which saveRepair sets in the order beforehand. The
    // words go only into the voucher, and the journal's stay empty.
    Record journal = {{"rq", order.value("rq")},
                      {"bh", order.value("bh")},
                      {"types", QStringLiteral("营业收入")},
                      {"khmc", order.value("demo")},
                      {"bank", QStringLiteral("现金")},
                      {"account_rec", order.number("je_sum")},
                      {"ready_money", order.number("je_sum")},
                      {"empname", order.value("emp2")},
                      {"ywy", order.value("emp2")},
                      {"money_char", ""}};
    Record voucher = journal;
    voucher.set("money_char", order.value("money_char"));
    storeVoucherRows(voucher, journal);
    learnName(Role::Account, voucher.text("bank"));
}

} // namespace

RepairTotals repairTotals(const Records &parts, const Records &labour)
{
    RepairTotals totals = {.parts = totalOf(documentKind(RepairKind).goods, parts), .labour = 0, .sum = 0};
    for (const Record &line : labour)
        totals.labour += line.number("je");
    totals.sum = (totals.parts + totals.labour).rounded(2);
    return totals;
}

QStringList labourItems()
{
    return sortedByPinyin(
        database().texts("select distinct spmc from repair_man_list where cac_name=? and spmc<>''", {gs_cac_name}));
}

// An unknown item costs 0, which lets storeLabour learn its first price.
Decimal labourPrice(const QString &spmc)
{
    const auto item = database().row("select spsj from repair_man_list where cac_name=? and spmc=? order by id limit 1",
                                     {gs_cac_name, spmc});
    return item ? item->number("spsj") : Decimal(0);
}

QStringList repairStatuses()
{
    QStringList result = {InRepair, PickedUp};
    result.removeIf([](const QString &status) {
        return !database().row("select 1 from repair_title where cac_name=? and djflag=? limit 1",
                               {gs_cac_name, status});
    });
    return result;
}

// The statement jumps from one name to the next in the index, so the number of orders doesn't matter.
QStringList repairedGoods(const QString &status)
{
    // This text stands twice in the statement, so its two values are bound twice. For the names A,
    // B, B and C the steps give A, B, C and then null, because the minimum of no rows is null.
    // That ends the recursion, and the last condition drops it.
    const QString least = "select min(t.spmc) from repair_title t where t.cac_name=? and t.djflag=?";
    return sortedByPinyin(database().texts("with recursive machines(spmc) as (" + least + " union all select (" +
                                               least +
                                               " and t.spmc>m.spmc) from machines m where m.spmc is not null) "
                                               "select spmc from machines where spmc is not null",
                                           {gs_cac_name, status, gs_cac_name, status}));
}

void saveRepair(Record order, Records parts, const Records &labour, Saving saving)
{
    const DocumentKind &kind = documentKind(RepairKind);
    const QString number = order.text("bh");
    // saveDocument calculates the amounts in its own copy of the lines, so they are counted here
    // too, before the totals are taken.
    for (Record &part : parts)
        countLine(kind.goods, part);
    const RepairTotals totals = repairTotals(parts, labour);
    order.setDefaults(
        {{"spflag", RepairKind}, {"djflag", InRepair}, {"je_dep", Decimal(0)}, {"je_fc", Decimal(0)}, {"idbh", 1}});
    const bool settles = order.text("djflag") == PickedUp;
    order.set("je_man", totals.labour);
    order.set("je_sum", totals.sum);
    order.set("money_char", settles ? amountInWords(totals.sum).value_or("") : "");
    order.set("demo", QStringLiteral("维修单") + number);
    database().transaction([&] {
        // Must be read before saveDocument, which deletes what the earlier version wrote.
        // storeLabour compares the new lines with these.
        const Records replaced = storedRows("repair_man", number);
        saveDocument(kind, order, parts, saving);
        storeLabour(number, labour, replaced, settles);
        // Lines that are each in range may still add up to a sum that isn't.
        checkFigure(totals.labour);
        checkFigure(totals.sum);
        if (settles)
            receiveMoney(order);
    });
}

void renewPartCosts(Records &parts)
{
    for (Record &part : parts) {
        const QString spmc = part.text("spmc");
        // A cost of 0 counts only for goods that are in the list of names. A part with an unlisted
        // name and no known cost keeps the cost that its line has.
        if (const Decimal cost = f_cbj_info(spmc); !cost.isZero() || isName(Role::Goods, spmc))
            part.set("xscb", cost);
    }
}

bool isPickedUp(const QString &number)
{
    return isSettled(documentKind(RepairKind), number);
}

void undoPickUp(const QString &number)
{
    database().transaction([&] {
        // Checked within the transaction, so that the check and the change belong together.
        if (!isPickedUp(number)) // Somebody else was quicker.
            throw DatabaseError(QStringLiteral("维修单 %1 的取机已经撤销").arg(number));
        database().run("update repair_title set djflag=?, rq_out=null, money_char='' where cac_name=? and djbh=?",
                       {InRepair, gs_cac_name, number});
        // Removes only the ledger rows. The order stays stored with its parts and labour, and can
        // be picked up again.
        deletePostings(number);
    });
}
