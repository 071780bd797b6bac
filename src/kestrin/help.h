#pragma once

#include "runtime/controls/window.h"

#include <QIcon>

// The help that comes with the program, or the file set in help/file.
void showHelp();
void openHelpAddress(); // help/web, when there is one

// A picture of the desktop: a file of the folder desktop/images, or our own drawing of that number.
QIcon desktopPicture(const QString &file);
void playHoverSound(); // desktop/sound, when there is one

class w_help : public Window
{
    Q_OBJECT

public:
    w_help();
};
