/*
 * Scales each direct child by the ratio of the window's present size to the given one: with width
 * 800 and a window now 1000 wide, an x of 80 becomes 100.
 */
#include "print/f_autosize.h"

#include <QWidget>

void f_autosize(QWidget *window, int width, int height)
{
    if (!window || width == 0 || height == 0)
        return;
    const double wide = window->width();
    const double high = window->height();
    for (QWidget *control : window->findChildren<QWidget *>(Qt::FindDirectChildrenOnly)) {
        const QRect was = control->geometry();
        // A child that is itself a window is placed on the screen, not within this one.
        if (!control->isWindow()) {
            control->setGeometry(int(wide * (double(was.x()) / width)), int(high * (double(was.y()) / height)),
                                 int(wide * (double(was.width()) / width)),
                                 int(high * (double(was.height()) / height)));
        }
    }
}
