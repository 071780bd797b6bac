#pragma once

#include <QString>
#include <functional>

// Runs the work and tells of a failure; the answer is false then. Qt cleans up nothing when an
// exception passes through it, so this stands wherever that would leave a window or a menu stuck.
bool attempt(const std::function<void()> &work);

// Runs the work as one transaction. A failure is told with the database's words, everything is as
// it was before, and the answer is false.
bool trySave(const std::function<void()> &work, const QString &failure = QStringLiteral("保存失败!"),
             const QString &title = QStringLiteral("错误信息"));
