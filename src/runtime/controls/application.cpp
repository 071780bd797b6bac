#include "runtime/controls/application.h"

#include "runtime/controls/oneline.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/spelling.h"

#include <QLineEdit>
#include <QWindow>

Application::Application(int &argc, char **argv) : QApplication(argc, argv)
{
    // A dialog may be deleted only after another window has got the focus. Qt then believes that nothing has it, and
    // turns the input method off.
    connect(this, &QGuiApplication::focusObjectChanged, this, [](const QObject *object) {
        if (QObject *focused = focusObject(); focused && !object)
            emit focusWindow()->focusObjectChanged(focused);
    });
}

bool Application::notify(QObject *receiver, QEvent *event)
{
    if (auto *box = event->type() == QEvent::Polish ? qobject_cast<QLineEdit *>(receiver) : nullptr)
        watchOneLineBox(box);
    if (Spelling::takes(receiver, event) || m_input.takes(receiver, event))
        return true;
    bool handled = true;
    const auto deliver = [&] { handled = QApplication::notify(receiver, event); };
    attempt(std::cref(deliver)); // no copy on the heap for each event
    Spelling::delivered(event);
    return handled;
}
