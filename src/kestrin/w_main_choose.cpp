/*
 * Shows the function desktop as one panel that resizeEvent() keeps centred, as no layout does it.
 * The title takes gs_cac_name at construction, so the account set must be chosen before.
 */
#include "kestrin/w_main_choose.h"

#include "books/session.h"
#include "kestrin/backup.h"
#include "kestrin/uo_choose.h"

#include <QScreen>

w_main_choose::w_main_choose() : m_panel(new uo_choose(m_module_system(), this))
{
    setWindowTitle(QStringLiteral("功能桌面") + '_' + gs_cac_name);
    m_panel->setObjectName("uo_1");
    m_panel->resize(m_panel->sizeHint().boundedTo(screen()->availableSize()));
    setFocusProxy(m_panel);
}

bool w_main_choose::mayClose()
{
    // The answer about the backup doesn't hold up closing.
    askForBackup(QStringLiteral("如果您刚刚重新安装完软件还没有恢复备份数据，请不要进行备份操作！！\r是否开始备份？"));
    return true;
}

void w_main_choose::resizeEvent(QResizeEvent *)
{
    m_panel->move((width() - m_panel->width()) / 2, (height() - m_panel->height()) / 2);
}
