#pragma once

#include <QApplication>

// The application object catches any exception that an event handler lets through, shows its message and keeps
// the program running.
class Application : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override;
};
