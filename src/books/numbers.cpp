/*
 * Draws document and goods numbers from one counter row per account set, reading and writing it
 * within a transaction. Document numbers start again each day, while goods numbers run on.
 * drawNumber looks at its counter alone. When isNumberTaken reports its number as used,
 * skipStoredNumbers lifts the counter past the stored ones and the next draw goes on from there.
 */
#include "books/numbers.h"

#include "books/session.h"
#include "books/tables.h"

#include <QDate>

std::optional<QString> drawNumber()
{
    const QString today = QDate::currentDate().toString("yyyyMMdd");
    int next = 0;
    // The lock of the transaction keeps two programs from drawing the same number.
    database().transaction([&] {
        const auto counter =
            database().row("select fph_date, fph_seq from fph_counter where cac_name=?", {gs_cac_name});
        // After "0041" the same day gives 42, while another day or a missing counter gives 1.
        next = counter && counter->text("fph_date") == today ? counter->text("fph_seq").toInt() + 1 : 1;
        // The counter stays at 9999, so further draws on this day return nothing either.
        if (next > 9999)
            return;
        // The update and the insert name their columns in this order, so one list serves both.
        const QVariantList values = {QString::number(next).rightJustified(4, '0'), today, gs_cac_name};
        if (counter)
            database().run("update fph_counter set fph_seq=?, fph_date=? where cac_name=?", values);
        else
            database().run("insert into fph_counter (fph_seq, fph_date, cac_name) values (?,?,?)", values);
    });
    if (next > 9999)
        return std::nullopt;
    return today + '-' + QString::number(next).rightJustified(4, '0');
}

std::optional<QString> drawGoodsNumber()
{
    std::optional<QString> number;
    database().transaction([&] {
        const auto counter = database().row("select last_bh from income_bh_counter where cac_name=?", {gs_cac_name});
        const qint64 last = counter ? counter->text("last_bh").toLongLong() : 0;
        // This is the highest number with ten digits. A missing counter counts as 0, so the first
        // number is "0000000001".
        if (last >= 9'999'999'999)
            return;
        number = QString::number(last + 1).rightJustified(10, '0');
        if (counter)
            database().run("update income_bh_counter set last_bh=? where cac_name=?", {*number, gs_cac_name});
        else
            database().insert("income_bh_counter", {{"last_bh", *number}, {"cac_name", gs_cac_name}});
    });
    return number;
}

bool isNumberTaken(const QString &number)
{
    // One statement for all tables: a server is asked once.
    static const QString sql = [] {
        QStringList places;
        for (const Table &table : tables()) {
            if (!table.numberColumn().isEmpty())
                places << "exists (select 1 from " + table.name + " t where t.cac_name=n.cac_name and t." +
                              table.numberColumn() + "=n.bh)";
        }
        // The inner select names the two values, so they are bound once however many tables refer
        // to them. It has one row, which makes the count 0 or 1.
        return "select count(*) from (select cast(? as text) as cac_name, cast(? as text) as bh) n where " +
               places.join(" or ");
    }();
    return database().integer(sql, {gs_cac_name, number}) > 0;
}

void skipStoredNumbers(const QString &taken)
{
    const QString day = taken.section('-', 0, 0);
    database().transaction([&] {
        QString highest = taken;
        for (const Table &table : tables()) {
            if (table.numberColumn().isEmpty())
                continue;
            const QString sql = "select max(%1) from " + table.name + " where cac_name=? and %1 between ? and ?";
            // Numbers are compared as texts, which agrees with their order because the sequence is
            // padded to four digits. Those below the taken one don't matter.
            const QString stored = database().text(sql.arg(table.numberColumn()), {gs_cac_name, taken, day + "-9999"});
            highest = std::max(highest, stored);
        }
        // Another program may have drawn further meanwhile.
        const QString sequence = highest.section('-', 1);
        // The counter never goes back within a day: at "0012" it stays when the highest stored
        // number is "0009". A counter of another day is set to this one.
        database().run("update fph_counter set fph_seq=?, fph_date=? where cac_name=? and (fph_seq<? or fph_date<>?)",
                       {sequence, day, gs_cac_name, sequence, day});
    });
}
