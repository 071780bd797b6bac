/*
 * Shows which account set is open and what initialising it clears, then does so on request.
 * initialise asks twice, first whether to go on and then how much to clear, and runs
 * initialiseAccountSet inside trySave. After success it tells the person to log in again and
 * closes the window.
 */
#include "system/w_system.h"

#include "books/session.h"
#include "books/sets.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"

w_system::w_system()
{
    setWindowTitle(QStringLiteral("初始化数据库"));
    auto *explanation = new QLabel(QStringLiteral("初始化将清除当前帐套中的全部单据、库存、往来帐款和收支记录，\n"
                                                  "并将操作员恢复为系统管理员。\n\n"
                                                  "原来的单据以后只留在备份里，所以请先做一次备份：\n"
                                                  "【系统设置】 → 系统维护 → 数据备份。\n\n"
                                                  "客户资料、商品目录等基本资料可以选择保留。其他帐套不受影响。"));
    explanation->setObjectName("st_1");
    auto *set = new QLabel(QStringLiteral("当前帐套：%1").arg(gs_cac_name));
    set->setObjectName("st_2");
    // A name that looks like HTML is shown just as it is written.
    set->setTextFormat(Qt::PlainText);
    QPushButton *start = button("cb_2", QStringLiteral("初始化(&I)"));
    QPushButton *leave = button("cb_1", QStringLiteral("关闭(&C)"));

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(24, 20, 24, 16);
    layout->setVerticalSpacing(18);
    layout->addWidget(set, 0, 0, 1, 3);
    layout->addWidget(explanation, 1, 0, 1, 3);
    layout->addWidget(start, 2, 1);
    layout->addWidget(leave, 2, 2);
    layout->setColumnStretch(0, 1);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    // With the focus here, a stray press of the space bar closes the window and clears nothing.
    leave->setFocus();

    connect(start, &QPushButton::clicked, this, &w_system::initialise);
    connect(leave, &QPushButton::clicked, this, &w_system::close);
}

void w_system::initialise()
{
    if (!ask(QStringLiteral("初始化操作将会清除帐套中所有数据，是否继续?")))
        return;
    const Answer everything =
        askWhich(QStringLiteral("初始化全部数据选 [ 是 ]；仅保留基本资料（客户资料、商品目录等）选 [ 否 ]。"),
                 QStringLiteral("提示"));
    // Cancel is tested first, so the clearing isn't started on it. Yes passes true and clears
    // everything, No passes false and keeps the basic data. After a failure the window stays open.
    if (everything == Answer::Cancel ||
        !trySave([&] { initialiseAccountSet(everything == Answer::Yes); }, QStringLiteral("初始化失败!")))
        return;
    tell(QStringLiteral("请关闭软件重新登录！"), QStringLiteral("初始化成功"));
    close();
}
