#pragma once

#include "runtime/data/database.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QWidget>
#include <functional>

// This is the base class of the program's windows. Other code refers to a window by its name, and at most one
// window of each name is open. It calls mayClose() once before it closes, unless Escape closes it untouched. A window
// may close itself from its own event handler.
class Window : public QWidget
{
    Q_OBJECT

public:
    explicit Window(QWidget *parent = nullptr);
    ~Window() override;

    QString name() const { return objectName(); }
    QString parameter() const { return m_parameter; }

    bool close(); // Returns false if the window stays open.

protected:
    // Fills the window once, before it is shown. Returns false if there is nothing to open.
    virtual bool open(const QString &parameter);
    // Asks about unsaved changes. Returns true if there are none, or if the user saved or discarded them.
    virtual bool mayClose() { return true; }
    // A window calls this when it moves on to something other than what it was opened with.
    void setParameter(const QString &parameter) { m_parameter = parameter; }

    void closeEvent(QCloseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override; // Escape closes the window, unless it holds unsaved work.

private:
    friend Window *openWindow(const QString &name, const QString &parameter);
    friend Window *makeWindow(const QString &name, const QString &parameter);
    QString m_parameter;
    bool m_asking = false;
    bool m_wanted = false; // It closes whatever mayClose() says.
};

using WindowMaker = std::function<Window *()>;
void registerWindow(const QString &name, const WindowMaker &make);
template<class W>
void registerWindow(const QString &name)
{
    registerWindow(name, [] { return new W; });
}
bool hasWindow(const QString &name);
QStringList windowNames(); // Returns the names of all registered windows, sorted.

// Shows the window, or raises it if it is already open. A window that is open with another parameter asks about
// its unsaved changes first. Returns null if the window refuses to open.
Window *openWindow(const QString &name, const QString &parameter = {});
Window *makeWindow(const QString &name, const QString &parameter = {}); // Opens a window to embed, without showing it.
Window *liveWindow(const QString &name);                                // Returns null if the window isn't open.
void closeWindow(const QString &name);
bool closeWindowsBut(const Window *kept); // Each may ask first; returns false if one stays open.

// A chooser is a modal window, such as a finder or picker, that any library can open by name. It returns the
// chosen record, or nothing if the user cancels.
using Chooser = std::function<std::optional<Record>(const Record &arguments)>;
void registerChooser(const QString &name, const Chooser &choose);
QStringList chooserNames(); // Returns the names of all registered choosers, sorted.
std::optional<Record> choose(const QString &name, const Record &arguments = {});

void f_windowcenter(QWidget *window);
QSize roomOnScreen(const QWidget *window); // Returns the largest size that leaves room for the frame and title bar.
// Gives a window its size, at most that of the screen, and centres it. A dialog calls this just before it is shown.
void placeOnScreen(QWidget *window);

// These create a control and set its object name in one call.
QPushButton *button(const QString &name, const QString &text, QWidget *parent = nullptr);
QLabel *caption(const QString &text, QWidget *buddy = nullptr);
template<class Box>
Box *named(const char *name, Box *box)
{
    box->setObjectName(name);
    return box;
}

// This label tells the user what to do next. It blinks red and blue twice a second.
class HintLine : public QLabel
{
    Q_OBJECT

public:
    explicit HintLine(const QString &text = {}, QWidget *parent = nullptr);

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    bool m_red = false;
};

// Shows a "please wait" pop-up with the given text for as long as the object exists.
class WaitPopup
{
public:
    explicit WaitPopup(const QString &text, const QString &window = QStringLiteral("w_tipsabc"));
    ~WaitPopup();
    WaitPopup(const WaitPopup &) = delete;
    WaitPopup &operator=(const WaitPopup &) = delete;

private:
    QString m_window;
};
