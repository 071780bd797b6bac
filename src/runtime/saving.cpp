/*
 * Runs work in a database transaction and turns a DatabaseError into a warning and false. Other
 * exceptions pass through to the caller.
 */
#include "runtime/saving.h"

#include "runtime/database.h"
#include "runtime/questions.h"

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
