#include "runtime/controls/window.h"

#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/typing.h"
#include "runtime/controls/unsaved.h"
#include "runtime/data/database.h"
#include "runtime/data/wrongname.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMap>
#include <QPointer>
#include <QScreen>
#include <QThread>
#include <QWindow>

namespace {

QMap<QString, WindowMaker> makers;
QHash<QString, QPointer<Window>> live;
QMap<QString, Chooser> choosers;

// Enter presses it, in dialogs too. And its shortcut works at once: Qt lets the button sink for a
// moment first, and what is typed meanwhile lands in the wrong cell.
class Button : public QPushButton
{
public:
    using QPushButton::QPushButton;

    // Buttons with short texts are equally wide. A minimum width in the style would let layouts clip longer ones.
    QSize sizeHint() const override { return QPushButton::sizeHint().expandedTo({86, 0}); }

protected:
    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::Shortcut || static_cast<QShortcutEvent *>(event)->isAmbiguous())
            return QPushButton::event(event);
        if (takeTypingIn(window()))
            click();
        return true;
    }

    // Leaving a box may have brought a message. The click is long over then, and would leave the button sunk.
    void mousePressEvent(QMouseEvent *event) override
    {
        if (QGuiApplication::mouseButtons() & event->button())
            QPushButton::mousePressEvent(event);
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
            click();
        else
            QPushButton::keyPressEvent(event);
    }
};

} // namespace

Window::Window(QWidget *parent) : QWidget(parent)
{
    setAttribute(Qt::WA_DeleteOnClose);
}

Window::~Window()
{
    if (live.value(name()) == this)
        live.remove(name());
}

bool Window::open(const QString &)
{
    return true;
}

bool Window::close()
{
    if (!m_asking)
        return QWidget::close();
    m_wanted = true; // Its own save closes it while the question is still being answered.
    return true;
}

void Window::closeEvent(QCloseEvent *event)
{
    const Speaker speaker(window());
    bool may = m_wanted;
    if (!may) {
        m_asking = true;
        attempt([&] { may = takeTypingIn(this) && mayClose(); });
        may = may || m_wanted;
    }
    m_asking = m_wanted = false;
    event->setAccepted(may);
    if (may && live.value(name()) == this)
        live.remove(name());
}

void Window::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape || !isWindow())
        return QWidget::keyPressEvent(event);
    if (holdsUnsavedWork(this))
        return;
    m_wanted = true; // There is nothing to ask about.
    close();
}

void registerWindow(const QString &name, const WindowMaker &make)
{
    makers.insert(name, make);
}

bool hasWindow(const QString &name)
{
    return makers.contains(name);
}

QStringList windowNames()
{
    return makers.keys();
}

Window *liveWindow(const QString &name)
{
    return live.value(name);
}

void closeWindow(const QString &name)
{
    if (Window *window = liveWindow(name))
        window->close();
}

bool closeWindowsBut(const Window *kept)
{
    // The answer to a close question may open another window, such as a preview.
    for (int round = 0; round < 2; ++round) {
        for (const QPointer<Window> &window : live.values()) {
            if (window && window != kept && window->isWindow() && window->isVisible() && !window->close())
                return false;
        }
    }
    return true;
}

Window *makeWindow(const QString &name, const QString &parameter)
{
    const WindowMaker make = makers.value(name);
    if (!make)
        throw WrongName("window", name);
    QPointer<Window> window;
    bool opened = false;
    attempt([&] {
        window = make();
        window->setObjectName(name);
        window->m_parameter = parameter;
        live.insert(name, window);
        opened = window->open(parameter) && liveWindow(name) == window; // it may have closed itself
        if (opened)
            markStored(window);
    });
    if (opened || !window)
        return window;
    live.remove(name);
    window->deleteLater();
    return nullptr;
}

Window *openWindow(const QString &name, const QString &parameter)
{
    if (Window *open = liveWindow(name); open && (open->parameter() == parameter || !open->close())) {
        bringForward(open);
        return open;
    }
    Window *window = makeWindow(name, parameter);
    if (window) {
        placeOnScreen(window);
        window->show();
    }
    return window;
}

void registerChooser(const QString &name, const Chooser &choose)
{
    choosers.insert(name, choose);
}

QStringList chooserNames()
{
    return choosers.keys();
}

std::optional<Record> choose(const QString &name, const Record &arguments)
{
    const Chooser chooser = choosers.value(name);
    if (!chooser)
        throw WrongName("window", name);
    Q_ASSERT(!database().isInTransaction());
    std::optional<Record> chosen;
    attempt([&] { chosen = chooser(arguments); });
    return chosen;
}

void f_windowcenter(QWidget *window)
{
    if (window->isMaximized())
        return;
    const QScreen *screen = window->screen();
    // A window gets its frame only when it shows. Until then, the frame of the active window stands in for it.
    const QWidget *framed = window->isVisible() ? window : QApplication::activeWindow();
    const QSize outer = window->size() + (framed ? framed->frameSize() - framed->size() : QSize(0, 0));
    const QPoint corner = screen->geometry().topLeft();
    window->move(corner.x() + (screen->geometry().width() - outer.width()) / 2,
                 corner.y() + (screen->geometry().height() - outer.height()) / 2);
}

QSize roomOnScreen(const QWidget *window)
{
    const int line = window->fontMetrics().height();
    return window->screen()->availableSize() - QSize(line, 2 * line);
}

void placeOnScreen(QWidget *window)
{
    if (!window->testAttribute(Qt::WA_Resized))
        window->adjustSize();
    const QSize room = roomOnScreen(window);
    if (window->width() > room.width() || window->height() > room.height())
        window->resize(window->size().boundedTo(room));
    f_windowcenter(window);
}

QPushButton *button(const QString &name, const QString &text, QWidget *parent)
{
    auto *result = new Button(text, parent);
    result->setObjectName(name);
    result->setAutoDefault(false);
    return result;
}

QLabel *caption(const QString &text, QWidget *buddy)
{
    auto *result = new QLabel(text);
    result->setTextFormat(Qt::PlainText); // names may hold any letters
    result->setBuddy(buddy);
    return result;
}

HintLine::HintLine(const QString &text, QWidget *parent) : QLabel(text, parent)
{
    setWordWrap(true);
    setTextFormat(Qt::PlainText);
    startTimer(500);
    timerEvent(nullptr);
}

void HintLine::timerEvent(QTimerEvent *)
{
    m_red = !m_red;
    QPalette colours = palette();
    colours.setColor(QPalette::WindowText, m_red ? QColor(255, 0, 0) : QColor(0, 0, 255));
    setPalette(colours);
}

WaitPopup::WaitPopup(const QString &text, const QString &window) : m_window(window)
{
    if (!hasWindow(window))
        return;
    const Window *popup = openWindow(window, text);
    if (!popup)
        return;
    // The desktop takes a moment to make room for it; only then is its text drawn.
    const QDeadlineTimer patience(200);
    do {
        QThread::msleep(1);
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    } while (!popup->windowHandle()->isExposed() && !patience.hasExpired());
}

WaitPopup::~WaitPopup()
{
    closeWindow(m_window);
}
