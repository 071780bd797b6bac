#pragma once

#include "runtime/data/database.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QWidget>
#include <functional>

// A window of the program. There is at most one of each name, and others know it by that name.
// close() asks mayClose() first, once, whoever closes it; a window may close itself in the middle
// of its own event.
class Window : public QWidget
{
    Q_OBJECT

public:
    explicit Window(QWidget *parent = nullptr);
    ~Window() override;

    QString name() const { return objectName(); }
    QString parameter() const { return m_parameter; }

    bool close(); // false when it stays open

protected:
    // Fills the window; called once, before it is shown. False when there is nothing to open.
    virtual bool open(const QString &parameter);
    // The close question. True when nothing is lost: no changes, all of them saved, or given up.
    virtual bool mayClose() { return true; }
    // For a window that went on to show something else than it was opened with.
    void setParameter(const QString &parameter) { m_parameter = parameter; }

    void closeEvent(QCloseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override; // Escape closes

private:
    friend Window *openWindow(const QString &name, const QString &parameter);
    friend Window *makeWindow(const QString &name, const QString &parameter);
    QString m_parameter;
    bool m_asking = false;
    bool m_wanted = false; // closed while its question was still open
};

using WindowMaker = std::function<Window *()>;
void registerWindow(const QString &name, const WindowMaker &make);
template<class W>
void registerWindow(const QString &name)
{
    registerWindow(name, [] { return new W; });
}
bool hasWindow(const QString &name);
QStringList windowNames(); // of all registered windows, sorted

// Shows the window; brings it forward when it is open already, after its own close question if it
// was opened with another parameter. Null when it refused to open.
Window *openWindow(const QString &name, const QString &parameter = {});
Window *makeWindow(const QString &name, const QString &parameter = {}); // opened, but not shown: for sheets
Window *liveWindow(const QString &name);                                // null when it isn't open
void closeWindow(const QString &name);
bool closeWindowsBut(const Window *kept); // each after its own question; false when one stays open

// A modal window that answers: a finder, picker or chooser of another library, opened by its name.
// It gives the chosen record, or nothing when it was left without a choice.
using Chooser = std::function<std::optional<Record>(const Record &arguments)>;
void registerChooser(const QString &name, const Chooser &choose);
QStringList chooserNames(); // sorted
std::optional<Record> choose(const QString &name, const Record &arguments = {});

void f_windowcenter(QWidget *window);

// Controls, built and named in one go.
QPushButton *button(const QString &name, const QString &text, QWidget *parent = nullptr);
QLabel *caption(const QString &text, QWidget *buddy = nullptr);
template<class Box>
Box *named(const char *name, Box *box)
{
    box->setObjectName(name);
    return box;
}

// The line that tells what to do next; it blinks red and blue twice a second.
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

// "正在保存,请稍候.....": shown as long as this lives.
class WaitPopup
{
public:
    explicit WaitPopup(const QString &text);
    ~WaitPopup();
    WaitPopup(const WaitPopup &) = delete;
    WaitPopup &operator=(const WaitPopup &) = delete;
};
