#include "runtime/controls/saving.h"

#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/data/database.h"

bool attempt(const std::function<void()> &work)
{
    try {
        work();
        return true;
    } catch (const std::exception &error) {
        warn(QString::fromUtf8(error.what()), QStringLiteral("错误信息"));
        return false;
    }
}

bool trySave(const std::function<void()> &work, const QString &failure, const QString &title, const QString &waiting)
{
    try {
        // While the pop-up draws, somebody may close a window, which asks a question. No transaction waits for that.
        std::optional<WaitPopup> wait;
        if (!waiting.isEmpty())
            wait.emplace(waiting);
        database().transaction(work);
        return true;
    } catch (const DatabaseError &error) {
        warn(failure + '\n' + error.text(), title);
        return false;
    }
}
