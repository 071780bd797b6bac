/*
 * Copies the open books to the backup file once the user agrees, and says what came of it.
 * askForBackup first has the books checked: whole ones go to copyBooks, which may keep the
 * previous backup under another name, and damaged ones to copyDamagedBooks, which writes beside
 * the backup. Both return the message to show, and a DatabaseError that gets out of either ends in
 * one warning.
 */
#include "kestrin/backup.h"

#include "books/tables.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/data/bookfiles.h"
#include "runtime/data/settings.h"

#include <QDir>
#include <functional>

namespace {

// Is true if the engine can read the books throughout.
bool isWhole(const std::function<Records(const QString &sql)> &rowsOf)
{
    try {
        // A sound file answers with the single row ok, and the limit of 1 stops the check at the
        // first fault. Any other answer counts as damage.
        return rowsOf("pragma quick_check(1)").value(0).values().value(0) == "ok";
    } catch (const DatabaseError &) {
        return false;
    }
}

// Damaged books never replace a backup, which may be the last good one.
QString copyDamagedBooks(const QString &backup)
{
    const QString copy = nameBeside(backup, QStringLiteral("-已损坏"));
    database().copyDamagedTo(copy);
    const QString message = QStringLiteral("账簿文件已损坏：\r%1\r\r它没有替换原来的备份，而是另外复制到了：\r%2\r\r")
                                .arg(databaseSettings().file, QDir::toNativeSeparators(copy));
    // The size is 0 for a missing file as well as for an empty one, so neither gets as far as the
    // check.
    const QFileInfo last(backup);
    if (last.size() == 0 || !isWhole([&](const QString &sql) { return Database::rowsIn(backup, sql); }))
        return message + QStringLiteral("没有找到完好的备份。");
    return message + QStringLiteral("最近一次完好的备份（%1）在：\r%2\r\r"
                                    "请关闭软件，把账簿文件移到别的文件夹留底，再把这个备份复制到它的位置。")
                         .arg(last.lastModified().toString("yyyy-MM-dd hh:mm"), QDir::toNativeSeparators(backup));
}

// Is true if the file holds an account set that the open books lack. A file that can't be read may hold anything,
// so it counts too.
bool holdsOtherBooks(const QString &file)
{
    if (QFileInfo(file).size() == 0 || database().uses(file))
        return false;
    const QString sql = "select cac_name, idbh from cac_set";
    const Records ours = database().rows(sql);
    // Name and number must both match: a set A with idbh 2 is another one if ours has only A with
    // idbh 1.
    const auto isOurs = [&](const Record &set) {
        return std::ranges::any_of(ours, [&](const Record &our) {
            return our.text("cac_name") == set.text("cac_name") && our.integer("idbh") == set.integer("idbh");
        });
    };
    try {
        return !std::ranges::all_of(Database::rowsIn(file, sql), isOurs);
    } catch (const DatabaseError &) {
        return true;
    }
}

QString copyBooks(const QString &file)
{
    // The old file has to be compared before copyTo writes to its place.
    const QString kept = holdsOtherBooks(file) ? datedName(file) : QString();
    QStringList names;
    for (const Table &table : tables())
        names << table.name;
    database().copyTo(file, names, kept);
    const QString message = QStringLiteral("备份完成，账簿已复制到：\r%1").arg(QDir::toNativeSeparators(file));
    return kept.isEmpty() ? message
                          : message + QStringLiteral("\r\r原来的备份含有当前账簿里没有的帐套或数据，已改名保留为：\r%1")
                                          .arg(QDir::toNativeSeparators(kept));
}

} // namespace

void askForBackup(const QString &question)
{
    if (!ask(question))
        return;
    const QString file = backupFile(), error = QStringLiteral("错误信息");
    bool isDamaged = false;
    QString message;
    try {
        // The popup lives in this block, so it is gone before a message appears, also when an
        // error is thrown.
        const WaitPopup wait(QStringLiteral("正在保存,请稍候....."));
        // Only a database kept in a file gets the check; others go straight to copyBooks.
        isDamaged = database().isFile() && !isWhole([](const QString &sql) { return database().rows(sql); });
        message = isDamaged ? copyDamagedBooks(file) : copyBooks(file);
    } catch (const DatabaseError &fault) {
        return warn(QStringLiteral("备份没有完成，上一次的备份仍然保留。\r%1").arg(fault.text()), error);
    }
    if (isDamaged)
        warn(message, error);
    else
        tell(message);
}
