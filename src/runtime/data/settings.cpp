#include "runtime/data/settings.h"

#include <QDir>
#include <QSettings>
#include <QStandardPaths>

namespace {

QSettings &own()
{
    static QSettings settings(QStandardPaths::writableLocation(QStandardPaths::AppConfigLocation) + "/settings.ini",
                              QSettings::IniFormat);
    return settings;
}

} // namespace

QString setting(const QString &key)
{
    static const QSettings given(":/runtime/settings.ini", QSettings::IniFormat);
    return own().value(key, given.value(key)).toString();
}

void setSetting(const QString &key, const QString &value)
{
    own().setValue(key, value);
}

QString dataFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
}

DatabaseSettings databaseSettings()
{
    const QString file = setting("database/file");
    return {setting("database/kind") == "odbc", file.isEmpty() ? dataFolder() + "/books.db" : file,
            setting("database/source"), setting("database/user"), setting("database/password")};
}

QString backupFile()
{
    const QString file = setting("backup/file");
    return file.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) +
                                QStringLiteral("/数据备份/books.db")
                          : file;
}
