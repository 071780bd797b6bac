#include "runtime/data/files.h"

#include <QFileInfo>
#include <QSaveFile>
#include <cerrno>
#include <unistd.h>

std::optional<QString> writeFile(const QString &path, const std::function<bool(QFileDevice &)> &write)
{
    // commit() flushes and syncs too, but it overlooks their failure and would put half a file in place.
    QSaveFile file(path);
    if (!file.open(QFile::WriteOnly) || !write(file) || !file.flush())
        return file.errorString();
    if (fsync(file.handle()) != 0 && errno != EINVAL) // Some file systems know no syncing.
        return qt_error_string(errno);
    return file.commit() ? std::nullopt : std::optional(file.errorString());
}

bool canWriteFile(const QString &path)
{
    const QFileInfo existing(path);
    return !path.isEmpty() && (existing.isFile() || !existing.exists()) && QSaveFile(path).open(QFile::WriteOnly);
}
