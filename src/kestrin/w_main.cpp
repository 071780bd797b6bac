/*
 * Builds the program's frame: a menu bar made from the flat list m_main(), and an MDI area that
 * holds windows as sheets. open() starts with the sheet w_cac_set, and openSheet() adds others,
 * either centred or maximised. An event filter on the area keeps the sheets that aren't maximised
 * in the middle, and the second menu lists the open sheets anew each time it is about to show.
 */
#include "kestrin/w_main.h"

#include "kestrin/menus.h"
#include "runtime/controls/saving.h"

#include <QKeyEvent>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QShortcut>

namespace {

// Turns levels into nested menus: an item followed by a deeper one becomes a menu, others become
// entries of the last menu in path. With levels 1, 2, 2, 1 the first item opens a menu, the next
// two go into it, and the fourth empties path and starts again on the bar. A top-level item
// therefore needs items below it, and a level may rise by only one at a time, or path would hold
// null menus.
QMenuBar *makeMenuBar(QWidget *frame)
{
    auto *bar = new QMenuBar(frame);
    QList<QMenu *> path; // the menus that the item at hand lies in
    const QList<MenuItem> &items = m_main();
    for (int i = 0; i < items.size(); ++i) {
        const MenuItem &item = items[i];
        path.resize(item.level - 1);
        QAction *action = nullptr;
        if (i + 1 < items.size() && items[i + 1].level > item.level) {
            path << (path.isEmpty() ? bar->addMenu(item.text) : path.last()->addMenu(item.text));
            action = path.last()->menuAction();
        } else if (qstrcmp(item.text, "-") == 0) {
            action = path.last()->addSeparator();
        } else {
            // The action keeps a reference to its item, so the list behind m_main() must live as
            // long as the menu bar.
            action = path.last()->addAction(item.text, [&item] { attempt([&] { menu_open(item); }); });
        }
        action->setObjectName(item.name);
        action->setVisible(item.visible);
        action->setEnabled(item.enabled);
    }
    return bar;
}

} // namespace

w_main::w_main() : m_sheets(new QMdiArea)
{
    m_sheets->setObjectName("mdi_1");
    m_sheets->setFrameShape(QFrame::NoFrame);
    QMenuBar *bar = makeMenuBar(this);
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->setMenuBar(bar);
    layout->addWidget(m_sheets);
    m_sheets->setBackground(palette().color(QPalette::Window).darker(108));
    m_sheets->installEventFilter(this);
    resize(screen()->availableSize() * 0.8);
    setWindowState(Qt::WindowMaximized);

    const QList<QAction *> menus = bar->actions();
    for (int i = 0; i < menus.size(); ++i) {
        // Alt+1 opens the first menu, Alt+2 the second. The key is counted up from Key_1, so this
        // works for nine menus at most.
        auto *key = new QShortcut(QKeySequence(Qt::ALT | Qt::Key(Qt::Key_1 + i)), this);
        connect(key, &QShortcut::activated, bar, [bar, menu = menus[i]] { bar->setActiveAction(menu); });
    }
    QMenu *second = menus[1]->menu();
    connect(second, &QMenu::aboutToShow, this, [this, second] { listSheets(second); });
}

bool w_main::open(const QString &)
{
    openSheet("w_cac_set", false);
    return true;
}

void w_main::openSheet(const QString &name, bool filling)
{
    Window *sheet = makeWindow(name);
    if (!sheet)
        return;
    // Without a close box: there would be no way back to the sheet.
    QMdiSubWindow *place = m_sheets->addSubWindow(sheet, filling ? Qt::FramelessWindowHint
                                                                 : Qt::CustomizeWindowHint | Qt::WindowTitleHint);
    // Without this an empty subwindow would stay behind when its sheet is destroyed. It is deleted
    // later because the signal comes in the middle of the sheet's destruction.
    connect(sheet, &QObject::destroyed, place, &QObject::deleteLater);
    setWindowTitle(sheet->windowTitle());
    if (filling)
        return place->showMaximized();
    place->show();
    centreSheets();
}

void w_main::centreSheets()
{
    for (QMdiSubWindow *sheet : m_sheets->subWindowList()) {
        // In an area 1000 wide, a sheet 400 wide goes to x = 300. A sheet larger than the area
        // gets a negative position and overhangs equally on both sides.
        if (!sheet->isMaximized())
            sheet->move((m_sheets->width() - sheet->width()) / 2, (m_sheets->height() - sheet->height()) / 2);
    }
}

bool w_main::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_sheets && event->type() == QEvent::Resize)
        centreSheets();
    return Window::eventFilter(watched, event);
}

// The open sheets stand at the end of the menu, and choosing one brings it forward.
void w_main::listSheets(QMenu *menu)
{
    // The separator bears the same object name as the entries, so it goes too and they don't pile
    // up.
    for (QAction *old : menu->findChildren<QAction *>("sheet", Qt::FindDirectChildrenOnly))
        delete old;
    menu->addSeparator()->setObjectName("sheet");
    for (QMdiSubWindow *sheet : m_sheets->subWindowList()) {
        QAction *action =
            menu->addAction(sheet->widget()->windowTitle(), [this, sheet] { m_sheets->setActiveSubWindow(sheet); });
        action->setObjectName("sheet");
        action->setCheckable(true);
        action->setChecked(sheet == m_sheets->activeSubWindow());
    }
}

// Nothing is asked here. But a window that could not save, or that the user went back to, keeps the program open.
bool w_main::mayClose()
{
    // The other windows come first: if one of them refuses, the sheets are still open.
    if (!closeWindowsBut(this))
        return false;
    m_sheets->closeAllSubWindows();
    return true;
}

void w_main::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape) // too easily pressed to end the program
        Window::keyPressEvent(event);
}
