#pragma once

#include <QApplication>

// The application object. A failure that nobody on the way caught is told here, and
// the program goes on.
class Application : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override;
};
