#include "books/names.h"

#include "books/session.h"

namespace {

const NameList lists[] = {
    {Role::Goods, "commod", "spmc"},
    {Role::Party, "clientml", "khmc"},
    {Role::Warehouse, "mdmc_list", "mdmc"},
    {Role::Unit, "ggdw_list", "ggdw"},
    {Role::Category, "splb_list", "splb"},
    {Role::Account, "itemmc_list", "itemmc"},
    {Role::Specification, "ggxh_list", "ggxh"},
};

std::optional<Record> onlyGoods(const QString &column, const QString &value)
{
    const Records found = database().rows(
        "select * from commod where cac_name=? and " + column + "=? order by id limit 2", {gs_cac_name, value});
    if (found.isEmpty() || (column == "spbh" && found.size() > 1))
        return {};
    return found.first();
}

} // namespace

const NameList &listOf(Role role)
{
    for (const NameList &list : lists) {
        if (list.role == role)
            return list;
    }
    throw DatabaseError("no list of these names");
}

QStringList namesOf(Role role, const QString &flag)
{
    const NameList &list = listOf(role);
    QString sql = QString("select distinct %2 from %1 where cac_name=? and %2<>''").arg(list.table, list.column);
    QVariantList values = {gs_cac_name};
    if (!flag.isEmpty()) {
        sql += " and flag=?";
        values << flag;
    }
    return database().texts(sql + " order by 1", values);
}

QStringList operatorNames()
{
    return database().texts("select empname from emp_czy where cac_name=? and idbh=100 order by empname",
                            {gs_cac_name});
}

bool isName(Role role, const QString &text)
{
    const NameList &list = listOf(role);
    return database().integer(QString("select count(*) from %1 where cac_name=? and %2=?").arg(list.table, list.column),
                              {gs_cac_name, text}) > 0;
}

bool isPartOfName(Role role, const QString &text)
{
    const NameList &list = listOf(role);
    return database().integer(QString("select count(*) from %1 where cac_name=? and ").arg(list.table) +
                                  database().contains(list.column),
                              {gs_cac_name, '%' + text + '%'}) > 0;
}

void learnName(Role role, const QString &name, const QString &flag)
{
    if (name.isEmpty() || name == "--" || isName(role, name))
        return;
    const NameList &list = listOf(role);
    Record entry = {{"cac_name", gs_cac_name}, {list.column, name}};
    if (!flag.isEmpty())
        entry.set("flag", flag);
    database().insert(list.table, entry);
}

void learnNames(Role role, const QString &table, const QString &column)
{
    const NameList &list = listOf(role);
    database().run(
        QString("insert into %1 (cac_name, %2) select distinct t.cac_name, t.%4 from %3 t where t.cac_name=? and "
                "t.%4 not in ('','--') and not exists (select 1 from %1 l where l.cac_name=t.cac_name and l.%2=t.%4)")
            .arg(list.table, list.column, table, column),
        {gs_cac_name});
}

std::optional<Record> goodsNamed(const QString &spmc)
{
    return onlyGoods("spmc", spmc);
}

std::optional<Record> goodsNumbered(const QString &spbh)
{
    return onlyGoods("spbh", spbh);
}

std::optional<Record> goodsWithBarcode(const QString &sptm)
{
    const QStringList names = database().texts(
        "select distinct spmc from commod_sptm where cac_name=? and sptm=? limit 2", {gs_cac_name, sptm});
    if (names.size() != 1)
        return {};
    std::optional<Record> goods = goodsNamed(names.first());
    if (!goods) // no longer in the catalogue; the barcode's own row knows all but the selling prices
        return database().row("select * from commod_sptm where cac_name=? and sptm=? limit 1", {gs_cac_name, sptm});
    goods->set("sptm", sptm);
    return goods;
}
