#include "kestrin/backup.h"

#include "books/tables.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/data/bookfiles.h"
#include "runtime/data/settings.h"

#include <QDir>

namespace {

// Is true if the file holds an account set that the open books lack. A file that can't be read may hold anything,
// so it counts too.
bool holdsOtherBooks(const QString &file)
{
    if (QFileInfo(file).size() == 0 || database().uses(file))
        return false;
    const QString sql = "select cac_name, idbh from cac_set";
    const Records ours = database().rows(sql);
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

} // namespace

void askForBackup(const QString &question)
{
    if (!ask(question))
        return;
    const QString file = backupFile();
    QString kept;
    QStringList names;
    for (const Table &table : tables())
        names << table.name;
    try {
        const WaitPopup wait(QStringLiteral("正在保存,请稍候....."));
        if (holdsOtherBooks(file))
            kept = datedName(file);
        database().copyTo(file, names, kept);
    } catch (const DatabaseError &error) {
        return warn(QStringLiteral("备份没有完成，上一次的备份仍然保留。\r%1").arg(error.text()),
                    QStringLiteral("错误信息"));
    }
    QString message = QStringLiteral("备份完成，账簿已复制到：\r%1").arg(QDir::toNativeSeparators(file));
    if (!kept.isEmpty())
        message += QStringLiteral("\r\r原来的备份含有当前账簿里没有的帐套或数据，已改名保留为：\r%1")
                       .arg(QDir::toNativeSeparators(kept));
    tell(message);
}
