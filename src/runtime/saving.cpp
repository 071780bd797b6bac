#include "runtime/saving.h"

#include "runtime/database.h"
#include "runtime/questions.h"

bool trySave(const std::function<void()> &work, const QString &failure)
{
    try {
        database().transaction(work);
        return true;
    } catch (const DatabaseError &error) {
        warn(failure + '\n' + error.text(), QStringLiteral("错误信息"));
        return false;
    }
}
