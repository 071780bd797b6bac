/*
 * Replaces a name throughout an account set and tells every living receiver about it.
 * renameEverywhere merges and rewrites the rows in one transaction and keeps the renaming as a row
 * of "renamings", whose key gives the order. After the commit, announce passes it to this
 * program's followers, while other programs find the row through catchUpWithRenamings. Both ways
 * end in announce, where the last key that a follower has seen keeps it from hearing a renaming
 * twice.
 */
#include "books/renaming.h"

#include "books/firstpurchase.h"
#include "books/names.h"
#include "books/session.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QPointer>
#include <algorithm>
#include <limits>

namespace {

// The list holds these by shared pointer, so that the copy of the list that announce walks through
// updates the same "seen".
struct Follower {
    QPointer<QObject> receiver;
    std::function<void(const Renaming &)> follow;
    qint64 seen; // This is the key of the last row of "renamings" that it knows.
};
QList<std::shared_ptr<Follower>> followers;

qint64 latestKey()
{
    return database().integer("select max(id) from renamings where cac_name=?", {gs_cac_name});
}

// Returns the key up to which all followers know the renamings.
qint64 seenByAll()
{
    // Without a living receiver this stays the maximum. No key is greater, so nothing counts as
    // missed.
    qint64 result = std::numeric_limits<qint64>::max();
    for (const auto &follower : std::as_const(followers)) {
        if (follower->receiver)
            result = std::min(result, follower->seen);
    }
    return result;
}

// Keeps the renaming in the books for other programs, and returns its key.
qint64 keep(const Renaming &renaming)
{
    QJsonObject attributes;
    for (const QString &column : renaming.attributes.columns())
        attributes.insert(column, renaming.attributes.text(column));
    return database().insert("renamings",
                             {{"cac_name", gs_cac_name},
                              {"name_column", listOf(renaming.role).column},
                              {"old_name", renaming.from},
                              {"new_name", renaming.to},
                              {"attributes", QString(QJsonDocument(attributes).toJson(QJsonDocument::Compact))}});
}

Renaming renamingIn(const Record &row)
{
    Renaming result = {roleOf(row.text("name_column")), row.text("old_name"), row.text("new_name")};
    const QJsonObject attributes = QJsonDocument::fromJson(row.text("attributes").toUtf8()).object();
    for (const QString &column : attributes.keys())
        result.attributes.set(column, attributes[column].toString());
    return result;
}

// Deletes the old name's rows if the new name already has some. When only attributes change, both
// names are equal, and without the first condition the goods' only entry would be deleted.
void dropMerged(const QString &table, const QString &column, const Renaming &renaming)
{
    const QString rows = " from " + table + " where cac_name=? and " + column + "=?";
    if (renaming.from != renaming.to && database().integer("select count(*)" + rows, {gs_cac_name, renaming.to}) > 0)
        database().run("delete" + rows, {gs_cac_name, renaming.from});
}

// The changes always include the name column, so the list is never empty. With a new unit it may
// read "set spmc=?,spdw=? where", and the values must follow in the order of the columns.
void rewrite(const Table &table, const QString &column, const Renaming &renaming)
{
    const Record changes = renaming.changes(table, column);
    database().run("update " + table.name + " set " + changes.columns().join("=?,") + "=? where cac_name=? and " +
                       column + "=?",
                   changes.values() + QVariantList{gs_cac_name, renaming.from});
}

// Keys must arrive in ascending order, because a follower that has seen a higher key skips the
// lower ones. The loop runs over a copy, since a called function may register another receiver.
void announce(qint64 key, const Renaming &renaming)
{
    for (const auto now = followers; const auto &follower : now) {
        if (!follower->receiver || follower->seen >= key)
            continue;
        // Set before the call, so that a catch-up started by the called function doesn't announce
        // the same renaming again.
        follower->seen = key;
        follower->follow(renaming);
    }
}

} // namespace

Record Renaming::changes(const Table &table, const QString &column) const
{
    Record result = {{column, to}};
    if (column != "spmc") // the attributes in a bill of materials are not the finished good's
        return result;
    for (const QString &attribute : attributes.columns()) {
        // A table with a column "ggdw" takes the unit there, and its own "spdw", if any, stays as
        // it is.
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
        // This must precede the rewriting, after which the rows of both names could no longer be
        // told apart.
        dropMerged(list.table, list.column, renaming);
        // A finished good keeps its own bill of materials; two in one would ask for everything twice.
        if (renaming.role == Role::Goods)
            dropMerged("commod_struct", "spmcfl", renaming);
        for (const Table &table : tables()) {
            for (const QString &column : table.columnsOf(renaming.role))
                rewrite(table, column, renaming);
        }
        if (renaming.role == Role::Goods) // One of the two may have been sold, and the other bought.
            renewWaitingCosts(renaming.to);
        // The capture calls keep at once, within the transaction, so a rollback also removes the
        // row. Only announce waits for the commit.
        database().afterCommit([key = keep(renaming), renaming] { announce(key, renaming); });
    });
}

void whenRenamed(QObject *receiver, const std::function<void(const Renaming &)> &follow)
{
    followers.removeIf([](const auto &follower) { return !follower->receiver; });
    followers << std::make_shared<Follower>(Follower{receiver, follow, latestKey()});
    database().setCatchingUp([] { return latestKey() > seenByAll(); }, catchUpWithRenamings);
}

void catchUpWithRenamings()
{
    // Starts after the follower that is furthest behind. If two have seen 5 and 8, rows from 6 on
    // are read, and announce spares the second 6 to 8.
    for (const Record &row :
         database().rows("select * from renamings where cac_name=? and id>? order by id", {gs_cac_name, seenByAll()}))
        announce(row.integer("id"), renamingIn(row));
}

QString mergeQuestion(const QString &from, const QString &to)
{
    return QStringLiteral("“%1”已经存在，是否将“%2”合并到“%1”?\r选‘是’合并并更新所有单据；选‘否’不作修改。")
        .arg(to, from);
}
