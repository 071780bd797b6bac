#include "runtime/data/bookfiles.h"

#include "runtime/data/database.h"

#include <QDir>
#include <QProcess>
#include <QScopeGuard>
#include <cstdio>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

DatabaseError cannotWrite(const QString &path)
{
    return DatabaseError(QStringLiteral("无法写入 %1\n请检查磁盘是否已连接、是否只读，以及您是否有写入权限。")
                             .arg(QFileInfo(path).absoluteFilePath()));
}

// Unlike QFile's rename, this one replaces an existing file in one step.
bool renamed(const QString &from, const QString &to)
{
    return std::rename(QFile::encodeName(from), QFile::encodeName(to)) == 0;
}

int openFolderOf(const QString &file)
{
    return ::open(QFile::encodeName(QFileInfo(file).absolutePath()), O_RDONLY | O_CLOEXEC);
}

} // namespace

void prepareFile(const QString &file)
{
    if (QFile fresh(file); !fresh.exists()) {
        QDir().mkpath(QFileInfo(file).absolutePath());
        if (!fresh.open(QFile::ReadWrite, QFile::ReadOwner | QFile::WriteOwner))
            throw cannotWrite(file);
    }
    // SQLite follows a link, and it writes its log into the folder of the real file.
    const QFileInfo real(QFileInfo(file).canonicalFilePath());
    if (!real.isFile() || !real.isWritable() || !QFileInfo(real.path()).isWritable())
        throw cannotWrite(file);
    setForeignLogAside(file);
}

void setForeignLogAside(const QString &file)
{
    const QString real = QFileInfo(file).canonicalFilePath(), log = real + "-wal";
    // Without the lock, a program that starts at the same moment could begin the file's own log between the
    // look at the header and the renaming.
    const int folder = openFolderOf(real);
    const auto unlock = qScopeGuard([folder] { ::close(folder); });
    flock(folder, LOCK_EX);

    QFile books(real);
    if (!QFile::exists(log) || !books.open(QFile::ReadOnly))
        return;
    constexpr int VersionsAt = 18; // These two bytes of the header are 2 in a file that keeps a log.
    if (books.read(VersionsAt + 2).mid(VersionsAt) == "\2\2")
        return;
    if (!renamed(log, datedName(log)))
        throw cannotWrite(log);
    QFile::remove(real + "-shm"); // This is only the log's index.
}

void replaceFile(const QString &file, const QString &fresh, const QString &keepAs)
{
    QFile copy(fresh);
    if (!copy.open(QFile::ReadOnly) || fsync(copy.handle()) != 0)
        throw cannotWrite(file);
    if (QFile::exists(file))
        copy.setPermissions(QFile::permissions(file));
    if (!keepAs.isEmpty() && !renamed(file, keepAs))
        throw cannotWrite(keepAs);
    if (!renamed(fresh, file)) {
        if (!keepAs.isEmpty())
            renamed(keepAs, file);
        throw cannotWrite(file);
    }
    // The new names are on disk only when their folder is.
    const int folder = openFolderOf(file);
    fsync(folder);
    ::close(folder);
}

void copyBytes(const QString &books, const QString &copy)
{
    // Another process does it, because closing the file in this one would give up the locks of the open books.
    if (QProcess::execute("cp", {"--", books, copy}) != 0)
        throw DatabaseError(QStringLiteral("无法把账簿复制到 %1").arg(copy));
}

QString nameBeside(const QString &file, const QString &addition)
{
    const QFileInfo info(file);
    const QString stem = info.completeBaseName();
    return info.dir().filePath(stem + addition + info.fileName().mid(stem.size()));
}

QString datedName(const QString &file)
{
    const QString date = QFileInfo(file).lastModified().toString("-yyyyMMdd-hhmmss");
    QString name = nameBeside(file, date);
    for (int count = 2; QFile::exists(name); ++count)
        name = nameBeside(file, date + '-' + QString::number(count));
    return name;
}
