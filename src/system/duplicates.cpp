#include "system/duplicates.h"

#include "books/session.h"
#include "books/tables.h"

namespace {

bool isMissing(const QVariant &value)
{
    return value.isNull() || QStringList{"", "--", "/", "0"}.contains(value.toString());
}

// The first row stays and takes what it lacks from the others.
void merge(const QString &spmc)
{
    const Records same = database().rows(
        "select * from commod where cac_name=? and spmc=? order by coalesce(idbh,2147483647), id", {gs_cac_name, spmc});
    const qint64 kept = same.first().integer("id");
    QStringList assignments;
    QVariantList values;
    for (const QString &column : table("commod").columns) {
        QVariant value = same.first().value(column);
        for (const Record &other : same) {
            if (isMissing(value) && !isMissing(other.value(column)))
                value = other.value(column);
        }
        assignments << column + "=?";
        values << value;
    }
    database().run("update commod set " + assignments.join(',') + " where id=?", values << kept);
    database().run("delete from commod where cac_name=? and spmc=? and id<>?", {gs_cac_name, spmc, kept});
}

void fillAttributes(const Table &table)
{
    for (const char *column : {"splb", "spbh", "spys", "ggxh", "ggdw", "spdw"}) {
        if (!table.columns.contains(column))
            continue;
        const QString name = column;
        database().run("update " + table.name + " set " + name + "='--' where cac_name=? and coalesce(" + name +
                           ",'') in (''" + (name == "splb" ? ")" : ",'/')"),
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
        if (table.perSet && table.columnsOf(Role::Goods).contains("spmc"))
            fillAttributes(table);
    }
    for (const char *column : {"spsj1", "spsj2", "spsj3", "je_sl", "je_cha", "je_je", "spjj", "kcslmin", "hsjj"})
        database().run(QString("update commod set %1=0 where cac_name=? and %1 is null").arg(column), {gs_cac_name});
    database().run("update commod set cbjflag='加权平均' where cac_name=? and (cbjflag is null or cbjflag<>'加权平均')",
                   {gs_cac_name});
}
