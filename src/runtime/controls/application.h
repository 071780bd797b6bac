#pragma once

#include "runtime/controls/rawinput.h"

#include <QApplication>

// The application object catches any exception that an event handler lets through, shows its message and keeps
// the program running. It also has every one-line box watched (oneline.h), those of Qt's own dialogs included, and lets
// RawInput see the clicks and keys first.
class Application : public QApplication
{
public:
    Application(int &argc, char **argv);

    bool notify(QObject *receiver, QEvent *event) override;

private:
    RawInput m_input;
};
