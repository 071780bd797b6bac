#include "kestrin/kestrin.h"
#include "runtime/data/database.h"
#include "windows.h"

// Under Wayland a program can't bring its own window forward, so a tile wouldn't bring back a hidden one. Wayland
// still serves where the X server doesn't answer.
static void preferX()
{
    if (qEnvironmentVariableIsEmpty("DISPLAY") || !qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        return;
    qputenv("QT_QPA_PLATFORM", "xcb;wayland");
    // Where the desktop starts Fcitx, a program needs no variable under Wayland, but it still does under X.
    if (!qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") && !qEnvironmentVariableIsSet("QT_IM_MODULE"))
        qputenv("QT_IM_MODULE", "fcitx");
}

int main(int argc, char **argv)
{
    preferX();
    kestrin application(argc, argv);
    registerAllWindows();
    if (!application.open())
        return 1;
    const int result = QApplication::exec();
    database().close();
    return result;
}
