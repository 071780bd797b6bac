#include "runtime/controls/application.h"

#include "runtime/controls/saving.h"

bool Application::notify(QObject *receiver, QEvent *event)
{
    bool handled = true;
    const auto deliver = [&] { handled = QApplication::notify(receiver, event); };
    attempt(std::cref(deliver)); // no copy on the heap for each event
    return handled;
}
