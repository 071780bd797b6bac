#pragma once

#include <QApplication>
#include <QProcess>
#include <QTest>
#include <QThread>
#include <QWidget>
#include <memory>

// An X server of the test's own, with a window manager. Both end with the test, also when that crashes. Make it before
// the application.
class Screen
{
public:
    Screen()
    {
        // The shell ends the server when its input ends, and that ends with this process.
        const QString server =
            "Xvfb -displayfd 1 -screen 0 1366x768x24 -nolisten tcp 2>/dev/null & read _; kill $!; wait";
        qputenv("DISPLAY", ':' + firstLineOf(m_server, {"sh", "-c", server}));
        qputenv("QT_QPA_PLATFORM", "xcb");
        firstLineOf(m_manager, {"openbox", "--sm-disable", "--startup", "echo It manages."});
    }

    ~Screen()
    {
        m_server.closeWriteChannel();
        m_server.waitForFinished();
        m_manager.waitForFinished();
    }

private:
    static QByteArray firstLineOf(QProcess &process, const QStringList &command)
    {
        process.start(command.first(), command.mid(1));
        while (!process.canReadLine()) {
            if (!process.waitForReadyRead())
                qFatal("%s doesn't start", qPrintable(command.join(' ')));
        }
        return process.readLine().trimmed();
    }

    QProcess m_server, m_manager;
};

// Returns what there is to see in the program.
template<class Look>
auto see(const Look &look)
{
    decltype(look()) seen;
    QMetaObject::invokeMethod(
        qApp, [&] { seen = look(); }, Qt::BlockingQueuedConnection);
    return seen;
}

// Waits until something can be seen.
inline void await(const char *what, const std::function<bool()> &look)
{
    QDeadlineTimer patience(30000);
    while (!see(look)) {
        if (patience.hasExpired())
            qFatal("A person waits in vain: %s", what);
        QThread::msleep(5);
    }
}

// Lets a person act while the program runs as it always does, with its questions and choosers. What follows is for
// these acts, which have a thread of their own.
inline void act(const std::function<void()> &acts)
{
    const std::unique_ptr<QThread> person(QThread::create([&] {
        acts();
        await("the end of all questions", [] { return !QApplication::activeModalWidget(); });
    }));
    person->start();
    while (!person->isFinished())
        QTest::qWait(1);
}

inline void useHands(const QStringList &acts)
{
    if (QProcess::execute("xdotool", acts) != 0)
        qFatal("xdotool %s fails", qPrintable(acts.join(' ')));
}

// Clicks into the middle of the widget's part, or the whole widget, as quickly as people do.
inline void click(const QWidget *widget, const std::function<QRect()> &part = {}, int times = 1)
{
    const QPoint place = see([&] {
        // On a busy machine, clicks come late and still belong together.
        QApplication::setDoubleClickInterval(times > 1 ? 5000 : 400);
        return widget->mapToGlobal((part ? part() : widget->rect()).center());
    });
    useHands({"mousemove", QString::number(place.x()), QString::number(place.y()), "click", "--delay", "40", "--repeat",
              QString::number(times), "1"});
}

// Presses keys one after the other, as in "1 2 alt+d Return".
inline void press(const QString &keys)
{
    useHands(QStringList{"key", "--delay", "40"} + keys.split(' '));
}
