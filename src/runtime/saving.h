#pragma once

#include <QString>
#include <functional>

// Runs the work as one transaction. A failure is told with the database's words, everything is as
// it was before, and the answer is false.
bool trySave(const std::function<void()> &work, const QString &failure = QStringLiteral("保存失败!"),
             const QString &title = QStringLiteral("错误信息"));
