/*
 * Cleans the goods catalogue of the current gs_cac_name in a fixed order. Names that occur more
 * than once are merged first, then gaps in the attributes and amounts are filled, and the rows are
 * numbered last, so that the merged ones leave no holes. Each step writes straight to the
 * database.
 */
#include "system/duplicates.h"

#include "books/session.h"
#include "books/tables.h"

namespace {

// An integer 0 turns into the text "0" and so counts as missing, like null.
bool isMissing(const QVariant &value)
{
    return value.isNull() || QStringList{"", "--", "/", "0"}.contains(value.toString());
}

// The first row stays and takes what it lacks from the others.
void merge(const QString &spmc)
{
    const Records same =
        database().rows("select * from commod where cac_name=? and spmc=? order by id", {gs_cac_name, spmc});
    Record kept;
    for (const QString &column : table("commod").columns) {
        // Each column is settled by itself: the lowest id with a known value wins. If ids 3 and 7
        // have the units "--" and "kg", row 3 stays and gets "kg". If none knows it, the first
        // row's value stays.
        const auto known =
            std::find_if(same.begin(), same.end(), [&](const Record &row) { return !isMissing(row.value(column)); });
        const Record &source = known == same.end() ? same.first() : *known;
        kept.set(column, kindOfColumn(column) == Kind::Number ? QVariant(source.number(column)) : source.value(column));
    }
    const QVariant id = same.first().value("id");
    database().run("update commod set " + kept.columns().join("=?,") + "=? where id=?",
                   kept.values() + QVariantList{id});
    database().run("delete from commod where cac_name=? and spmc=? and id<>?", {gs_cac_name, spmc, id});
}

void fillAttributes(const Table &table)
{
    for (const QString column : {"splb", "spbh", "spys", "ggxh", "ggdw", "spdw"}) {
        // coalesce lets one comparison catch both null and "/". For splb only null is replaced.
        const QString missing = column == "splb" ? "splb is null" : "coalesce(" + column + ",'/')='/'";
        if (table.columns.contains(column))
            database().run("update " + table.name + " set " + column + "='--' where cac_name=? and " + missing,
                           {gs_cac_name});
    }
}

} // namespace

void mergeDuplicateGoods()
{
    for (const QString &spmc : database().texts(
             "select spmc from commod where cac_name=? and spmc<>'' group by spmc having count(*)>1", {gs_cac_name}))
        merge(spmc);
    for (const Table &table : tables()) {
        if (table.columnsOf(Role::Goods).contains("spmc"))
            fillAttributes(table);
    }
    for (const char *column : {"spsj1", "spsj2", "spsj3", "je_sl", "je_cha", "je_je", "spjj", "kcslmin", "hsjj"})
        database().run(QString("update commod set %1=0 where cac_name=? and %1 is null").arg(column), {gs_cac_name});
    database().run("update commod set cbjflag='加权平均' where cac_name=? and (cbjflag is null or cbjflag<>'加权平均')",
                   {gs_cac_name});
    // Ids 3, 7 and 9 get the places 1, 2 and 3.
    database().run("update commod set idbh=place from (select id, row_number() over (order by id) place from commod "
                   "where cac_name=?) places where places.id=commod.id",
                   {gs_cac_name});
}
