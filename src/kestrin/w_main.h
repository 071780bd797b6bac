#pragma once

#include "runtime/controls/window.h"

class QMdiArea;
class QMenu;

// The frame: the menu bar, and the account-set chooser or the desktop as sheets. Its end is the
// program's end.
class w_main : public Window
{
    Q_OBJECT

public:
    w_main();

    // Shows a window within the frame, at its own size or filling it.
    void openSheet(const QString &name, bool filling);

protected:
    bool open(const QString &parameter) override;
    bool mayClose() override;
    void keyPressEvent(QKeyEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void centreSheets();
    void listSheets(QMenu *menu);

    QMdiArea *m_sheets;
};
