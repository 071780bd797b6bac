#include "kestrin/kestrin.h"

#include "books/sets.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/style.h"
#include "runtime/controls/unsaved.h"
#include "runtime/controls/window.h"
#include "runtime/data/settings.h"

#include <QFileInfo>
#include <QIcon>
#include <QSessionManager>

namespace {

// Only the very first start creates books unasked. At any other, a missing file may lie on a drive that isn't
// mounted, or wait to be restored. An empty file is what a failed copy leaves behind.
bool mayOpen(const DatabaseSettings &settings)
{
    const QFileInfo file(settings.file);
    if (settings.odbc || file.size() > 0)
        return true;
    if (setting("database/file").isEmpty() && !QFile::exists(dataFolder()) && !QFile::exists(backupFile()))
        return true;
    return ask(QStringLiteral("找不到账簿文件：\r%1\r\r如果以前记过账，请选“否”退出，接好账簿所在的磁盘，"
                              "或者把备份复制到这个位置，再重新启动。\r\r是否新建一个空白账簿？")
                   .arg(file.absoluteFilePath()));
}

// Leaves out the main window, which asks nothing itself and closes all the others.
QList<QPointer<Window>> unsavedWindows()
{
    QList<QPointer<Window>> windows;
    for (const QString &name : windowNames()) {
        Window *window = liveWindow(name);
        if (window && window->isWindow() && name != "w_main" && holdsUnsavedWork(window))
            windows << window;
    }
    return windows;
}

} // namespace

kestrin::kestrin(int &argc, char **argv) : Application(argc, argv)
{
    setApplicationName("kestrin");
    setApplicationDisplayName(QStringLiteral("进销存账簿"));
    // Not the drawing: the login opens sooner when nobody has to load its reader.
    setWindowIcon(QIcon(":/kestrin/images/logo.png"));
    applyStyle(*this);
    connect(this, &QGuiApplication::commitDataRequest, this, &kestrin::askBeforeLogout);
}

// Some desktops offer their own Cancel only after this. So it closes no window that holds nothing unsaved.
void kestrin::askBeforeLogout(QSessionManager &session)
{
    m_loggingOut = true;
    if (!session.allowsInteraction())
        return;
    QWidget *modal = activeModalWidget();
    if (modal) { // The window below it is in the middle of something.
        bringForward(modal);
        warn(QStringLiteral("请先关闭已经打开的小窗口，再注销或关机!"));
    }
    const auto closes = [](const QPointer<Window> &window) { return !window || window->close(); };
    m_loggingOut = !modal && std::ranges::all_of(unsavedWindows(), closes);
    if (m_loggingOut)
        session.release();
    else
        session.cancel();
}

// A logout ends the program by the same event as quit(). Unless something was typed meanwhile, it ends at once: closing
// the main window would offer a backup, and a computer that was told to shut down would wait for the answer.
bool kestrin::event(QEvent *event)
{
    if (event->type() != QEvent::Quit || !m_loggingOut || !unsavedWindows().isEmpty())
        return Application::event(event);
    exit();
    return true;
}

bool kestrin::open()
{
    try {
        const DatabaseSettings settings = databaseSettings();
        if (!mayOpen(settings))
            return false;
        database().open(settings);
        prepareBooks();
    } catch (const DatabaseError &error) {
        warn(error.text(), QStringLiteral("不能连接数据库"));
        return false;
    }
    return openWindow("w_login");
}
