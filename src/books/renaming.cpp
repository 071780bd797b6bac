#include "books/renaming.h"

#include "books/names.h"
#include "books/session.h"
#include "books/tables.h"

namespace {

bool isNamed(const QString &table, const QString &column, const QString &name)
{
    return database().integer("select count(*) from " + table + " where cac_name=? and " + column + "=?",
                              {gs_cac_name, name}) > 0;
}

int dropMerged(const QString &table, const QString &column, const QString &from, const QString &to)
{
    if (!isNamed(table, column, to))
        return 0;
    return database().run("delete from " + table + " where cac_name=? and " + column + "=?", {gs_cac_name, from});
}

} // namespace

int renameEverywhere(Role role, const QString &from, const QString &to)
{
    if (from == to)
        return 0;
    int touched = 0;
    database().transaction([&] {
        const NameList &list = listOf(role);
        touched += dropMerged(list.table, list.column, from, to);
        // A finished good keeps its own bill of materials; two in one would ask for everything twice.
        if (role == Role::Goods)
            touched += dropMerged("commod_struct", "spmcfl", from, to);
        for (const Table &table : tables()) {
            if (!table.perSet)
                continue;
            for (const QString &column : table.columnsOf(role)) {
                touched += database().run("update " + table.name + " set " + column + "=? where cac_name=? and " +
                                              column + "=?",
                                          {to, gs_cac_name, from});
            }
        }
    });
    return touched;
}

QString mergeQuestion(const QString &from, const QString &to)
{
    return QStringLiteral("“%1”已经存在，是否将“%2”合并到“%1”?\r选‘是’合并并更新所有单据；选‘否’不作修改。")
        .arg(to, from);
}
