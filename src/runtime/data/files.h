#pragma once

#include <QFileDevice>
#include <functional>
#include <optional>

// Writes a file whole or not at all: an existing one is replaced only when the new one is safely on disk, and it
// keeps its mode. `write` fills the new file and returns false if the file didn't take everything. The result is the
// reason of a failure.
[[nodiscard]] std::optional<QString> writeFile(const QString &path, const std::function<bool(QFileDevice &)> &write);

// Tells whether writeFile could begin. It leaves an existing file untouched.
bool canWriteFile(const QString &path);
