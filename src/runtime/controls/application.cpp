#include "runtime/controls/application.h"

#include "runtime/controls/oneline.h"
#include "runtime/controls/saving.h"

#include <QLineEdit>

bool Application::notify(QObject *receiver, QEvent *event)
{
    if (auto *box = event->type() == QEvent::Polish ? qobject_cast<QLineEdit *>(receiver) : nullptr)
        watchOneLineBox(box);
    if (m_input.takes(receiver, event))
        return true;
    bool handled = true;
    const auto deliver = [&] { handled = QApplication::notify(receiver, event); };
    attempt(std::cref(deliver)); // no copy on the heap for each event
    return handled;
}
