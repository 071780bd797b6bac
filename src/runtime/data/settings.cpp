#include "runtime/data/settings.h"

#include "runtime/data/wrongname.h"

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

// Every setting has a line in settings.ini, even if its value is empty.
QVariant defaultValue(const QString &key)
{
    static const QSettings given(":/runtime/settings.ini", QSettings::IniFormat);
    if (!given.contains(key))
        throw WrongName("setting", key);
    return given.value(key);
}

} // namespace

QString setting(const QString &key)
{
    return own().value(key, defaultValue(key)).toString();
}

void setSetting(const QString &key, const QString &value)
{
    defaultValue(key); // checks the name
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
