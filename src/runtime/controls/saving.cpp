#include "runtime/controls/saving.h"

#include "runtime/controls/questions.h"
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

bool trySave(const std::function<void()> &work, const QString &failure, const QString &title)
{
    try {
        database().transaction(work);
        return true;
    } catch (const DatabaseError &error) {
        warn(failure + '\n' + error.text(), title);
        return false;
    }
}
