#pragma once

// A person at the keyboard, for tests of modal windows.

#include "runtime/controls/window.h"

#include <QApplication>
#include <QDialog>
#include <QTest>
#include <QTimer>

inline void press(Qt::Key key)
{
    QTest::keyClick(QApplication::focusWidget(), key);
}

// "\t" and "\r" are keys of their own.
inline void type(const QString &text)
{
    for (const QChar letter : text) {
        if (letter == '\t' || letter == '\r')
            press(letter == '\t' ? Qt::Key_Tab : Qt::Key_Return);
        else
            QTest::keyClicks(QApplication::focusWidget(), letter);
    }
}

// Somebody who does this in the modal window of the name as soon as it is open, and then leaves it.
// The test fails if the window has not appeared by the time the person goes out of scope.
class Person
{
public:
    Person(const QString &name, const std::function<void(QWidget &window)> &doing) : m_name(name)
    {
        m_look.callOnTimeout([this, name, doing] {
            QWidget *window = QApplication::activeModalWidget();
            if (!window || window->objectName() != name || !window->isActiveWindow())
                return;
            m_look.stop();
            doing(*window);
            if (QApplication::activeModalWidget() == window)
                static_cast<QDialog *>(window)->reject();
        });
        m_look.start(1);
    }

    ~Person()
    {
        if (m_look.isActive())
            QTest::qFail(qPrintable("The window " + m_name + " never appeared"), __FILE__, __LINE__);
    }

private:
    QString m_name;
    QTimer m_look;
};

// What the window answers then.
inline std::optional<Record> answered(const QString &name, const Record &arguments,
                                      const std::function<void(QWidget &window)> &doing)
{
    const Person person(name, doing);
    return choose(name, arguments);
}
