#include "books/renaming.h"

#include "books/names.h"
#include "books/session.h"

#include <QPointer>

namespace {

struct Follower {
    QPointer<QObject> receiver;
    std::function<void(const Renaming &)> follow;
};
QList<Follower> followers;

void dropMerged(const QString &table, const QString &column, const Renaming &renaming)
{
    const QString rows = " from " + table + " where cac_name=? and " + column + "=?";
    if (renaming.from != renaming.to && database().integer("select count(*)" + rows, {gs_cac_name, renaming.to}) > 0)
        database().run("delete" + rows, {gs_cac_name, renaming.from});
}

void rewrite(const Table &table, const QString &column, const Renaming &renaming)
{
    const Record changes = renaming.changes(table, column);
    database().run("update " + table.name + " set " + changes.columns().join("=?,") + "=? where cac_name=? and " +
                       column + "=?",
                   changes.values() + QVariantList{gs_cac_name, renaming.from});
}

void announce(const Renaming &renaming)
{
    for (const auto now = followers; const Follower &follower : now) {
        if (follower.receiver)
            follower.follow(renaming);
    }
}

} // namespace

Record Renaming::changes(const Table &table, const QString &column) const
{
    Record result = {{column, to}};
    if (column != "spmc") // the attributes in a bill of materials are not the finished good's
        return result;
    for (const QString &attribute : attributes.columns()) {
        const QString copy = attribute == "spdw" && table.columns.contains("ggdw") ? "ggdw" : attribute;
        if (table.columns.contains(copy))
            result.set(copy, attributes.value(attribute));
    }
    return result;
}

void renameEverywhere(const Renaming &renaming)
{
    database().transaction([&] {
        const NameList &list = listOf(renaming.role);
        dropMerged(list.table, list.column, renaming);
        // A finished good keeps its own bill of materials; two in one would ask for everything twice.
        if (renaming.role == Role::Goods)
            dropMerged("commod_struct", "spmcfl", renaming);
        for (const Table &table : tables()) {
            for (const QString &column : table.columnsOf(renaming.role))
                rewrite(table, column, renaming);
        }
        database().afterCommit([renaming] { announce(renaming); });
    });
}

void whenRenamed(QObject *receiver, const std::function<void(const Renaming &)> &follow)
{
    followers.removeIf([](const Follower &follower) { return !follower.receiver; });
    followers.append({receiver, follow});
}

QString mergeQuestion(const QString &from, const QString &to)
{
    return QStringLiteral("“%1”已经存在，是否将“%2”合并到“%1”?\r选‘是’合并并更新所有单据；选‘否’不作修改。")
        .arg(to, from);
}
