#include "kestrin/backup.h"

#include "books/tables.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/data/settings.h"

#include <QDir>

void askForBackup(const QString &question)
{
    if (!ask(question))
        return;
    const QString file = backupFile();
    QStringList names;
    for (const Table &table : tables())
        names << table.name;
    try {
        const WaitPopup wait(QStringLiteral("正在保存,请稍候....."));
        database().copyTo(file, names);
    } catch (const DatabaseError &error) {
        return warn(QStringLiteral("备份没有完成，上一次的备份仍然保留。\r%1").arg(error.text()),
                    QStringLiteral("错误信息"));
    }
    tell(QStringLiteral("备份完成，账簿已复制到：\r%1").arg(QDir::toNativeSeparators(file)));
}
