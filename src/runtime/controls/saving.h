#pragma once

#include <QString>
#include <functional>

// Runs the work; if it throws, shows the error and returns false. Qt does not clean up when an exception passes
// through it, so use this wherever an exception would leave a window or a menu stuck.
bool attempt(const std::function<void()> &work);

// Runs the work as one transaction. If it fails, this rolls back, shows the database's message and returns false.
// The work must read the window itself, because the window follows other programs' renamings just before it runs.
// Long work has a text for the wait pop-up.
bool trySave(const std::function<void()> &work, const QString &failure = QStringLiteral("保存失败!"),
             const QString &title = QStringLiteral("错误信息"), const QString &waiting = {});
