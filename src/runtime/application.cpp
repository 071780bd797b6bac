/*
 * Delivers events and turns a DatabaseError that escapes a handler into a message, counting the
 * event as handled.
 */
#include "runtime/application.h"

#include "runtime/database.h"
#include "runtime/questions.h"

bool Application::notify(QObject *receiver, QEvent *event)
{
    QString failure;
    try {
        return QApplication::notify(receiver, event);
    } catch (const DatabaseError &error) {
        failure = error.text();
    }
    warn(failure, QStringLiteral("错误信息"));
    return true;
}
