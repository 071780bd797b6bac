#include "kestrin/backup.h"

#include "runtime/questions.h"
#include "runtime/settings.h"

#include <QDir>

void askForBackup(const QString &question)
{
    if (!ask(question))
        return;
    if (!database().isFile())
        return tell(QStringLiteral("账簿保存在数据库服务器上，请使用服务器自己的备份功能。"));
    const QString file = backupFile();
    try {
        database().copyTo(file);
    } catch (const DatabaseError &error) {
        return warn(QStringLiteral("备份没有完成，上一次的备份仍然保留。\r%1").arg(error.text()),
                    QStringLiteral("错误信息"));
    }
    tell(QStringLiteral("备份完成，账簿已复制到：\r%1").arg(QDir::toNativeSeparators(file)));
}
