#include "runtime/data/settings.h"

#include "runtime/data/files.h"
#include "runtime/data/wrongname.h"

#include <QDir>
#include <QStandardPaths>

namespace {

// A line of a settings file is kept as it was written, so that changing one setting disturbs no other.
struct Line {
    QString text;
    QString section = {};
    QString key = {}; // The key includes the section. It is empty if the line sets nothing.
    QString value = {};
};

QString unquoted(const QString &text)
{
    return text.size() >= 2 && text.startsWith('"') && text.endsWith('"') ? text.mid(1, text.size() - 2) : text;
}

// Returns the lines of a file, none if it doesn't exist, and nothing at all if it can't be read.
std::optional<QList<Line>> readLines(const QString &path)
{
    QFile file(path);
    QList<Line> lines;
    if (!file.open(QFile::ReadOnly | QFile::Text))
        return file.exists() ? std::nullopt : std::optional(lines);
    QString section;
    while (!file.atEnd()) {
        const QString text = QString::fromUtf8(file.readLine()).remove('\n'), bare = text.trimmed();
        if (bare.startsWith('['))
            section = bare.mid(1).section(']', 0, 0).trimmed();
        Line line = {text, section};
        if (bare.contains('=') && !QStringLiteral(";#[").contains(bare.front())) {
            // Outside the sections, a line may give the whole key, as in database/kind=odbc.
            const QString prefix = section.isEmpty() || section == "General" ? QString() : section + '/';
            line.key = prefix + bare.section('=', 0, 0).trimmed();
            line.value = unquoted(bare.section('=', 1).trimmed());
        }
        lines << line;
    }
    return lines;
}

// Returns the index of the last line whose field has this text, or -1.
qsizetype lastLine(const QList<Line> &lines, QString Line::*field, const QString &text)
{
    qsizetype at = lines.size() - 1;
    while (at >= 0 && (lines[at].*field != text || lines[at].text.trimmed().isEmpty()))
        --at;
    return at;
}

// Every setting has a line in settings.ini, even if its value is empty.
QString defaultValue(const QString &key)
{
    static const QList<Line> given = readLines(":/runtime/settings.ini").value();
    const qsizetype at = key.isEmpty() ? -1 : lastLine(given, &Line::key, key);
    if (at < 0)
        throw WrongName("setting", key);
    return given[at].value;
}

void putValue(QList<Line> &lines, const QString &key, const QString &value)
{
    const QString written = value == unquoted(value.trimmed()) ? value : '"' + value + '"';
    if (const qsizetype at = lastLine(lines, &Line::key, key); at >= 0) {
        lines[at].text = lines[at].text.section('=', 0, 0) + '=' + written;
        return;
    }
    const QString section = key.section('/', 0, 0);
    if (lastLine(lines, &Line::section, section) < 0)
        lines << Line{'[' + section + ']', section};
    lines.insert(lastLine(lines, &Line::section, section) + 1, Line{key.section('/', 1) + '=' + written});
}

bool writeLines(const QString &path, const QList<Line> &lines)
{
    QByteArray text;
    for (const Line &line : lines)
        text += line.text.toUtf8() + '\n';
    QDir().mkpath(QFileInfo(path).absolutePath());
    const auto fault = writeFile(path, [&](QFileDevice &file) {
        if (!QFile::exists(path)) // The file may come to hold the server's password.
            file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
        return file.write(text) == text.size();
    });
    return !fault;
}

// These values hold, but the file doesn't have them yet.
QMap<QString, QString> unwritten;

} // namespace

QString settingsFile()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppConfigLocation) + "/settings.ini";
}

QString setting(const QString &key)
{
    const QString given = defaultValue(key);
    const QList<Line> lines = readLines(settingsFile()).value_or(QList<Line>());
    const qsizetype at = lastLine(lines, &Line::key, key);
    return unwritten.value(key, at < 0 ? given : lines[at].value);
}

bool setSetting(const QString &key, const QString &value)
{
    defaultValue(key); // checks the name
    unwritten.insert(key, QString(value).replace('\n', ' ').replace('\r', ' '));
    return writeSettings();
}

bool writeSettings()
{
    if (unwritten.isEmpty())
        return true;
    auto lines = readLines(settingsFile());
    if (!lines)
        return false;
    for (const auto &[key, value] : unwritten.asKeyValueRange())
        putValue(*lines, key, value);
    if (!writeLines(settingsFile(), *lines))
        return false;
    unwritten.clear();
    return true;
}

QString dataFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
}

DatabaseSettings databaseSettings()
{
    // Falling back on the defaults would open other books than the user means.
    if (!readLines(settingsFile()))
        throw DatabaseError(QStringLiteral("无法读取设置文件 %1").arg(settingsFile()));
    const QString kind = setting("database/kind"), file = setting("database/file");
    if (!QStringList{"", "file", "odbc"}.contains(kind, Qt::CaseInsensitive))
        throw DatabaseError(
            QStringLiteral("无法识别数据库类型“%1”。请在 %2 中把 kind 改为 file 或 odbc。").arg(kind, settingsFile()));
    return {kind.toLower() == "odbc", file.isEmpty() ? dataFolder() + "/books.db" : file, setting("database/source"),
            setting("database/user"), setting("database/password")};
}

QString backupFile()
{
    const QString file = setting("backup/file");
    return file.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) +
                                QStringLiteral("/数据备份/books.db")
                          : file;
}
