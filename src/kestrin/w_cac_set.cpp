#include "kestrin/w_cac_set.h"

#include "books/columns.h"
#include "books/sets.h"
#include "kestrin/w_main.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"

#include <QTabWidget>

namespace {

const QString Hint = QStringLiteral("提示");

QPushButton *exitButton(const QString &name)
{
    QPushButton *result = button(name, QStringLiteral("退出系统(&X)"));
    QObject::connect(result, &QPushButton::clicked, result, [] { closeWindow("w_main"); });
    return result;
}

} // namespace

w_cac_set::w_cac_set()
    : m_pages(new QTabWidget), m_hint(new HintLine), m_sets(new Grid(columns("cac_name dwmc"))), m_name(new EditBox),
      m_company(new EditBox)
{
    setWindowTitle(QStringLiteral("选择帐套"));
    m_pages->setObjectName("tab_1");
    m_pages->addTab(makeChoicePage(), QStringLiteral("选择帐套(&S)"));
    m_pages->addTab(makeCreationPage(), QStringLiteral("新建帐套(&N)"));
    auto *layout = new QGridLayout(this);
    layout->addWidget(m_pages);
    connect(m_pages, &QTabWidget::currentChanged, this, [this](int page) {
        if (page == 1)
            m_name->setFocus();
        else
            m_sets->go(m_sets->currentRow());
    });
}

QWidget *w_cac_set::makeChoicePage()
{
    auto *page = new QWidget;
    page->setObjectName("tabpage_1");
    m_hint->setObjectName("st_1");
    m_sets->setObjectName("dw_1");
    m_sets->setPlaceholder(QStringLiteral("请先到“新建帐套”页创建一个帐套"));
    auto *take = button("cb_1", QStringLiteral("进入帐套(&O)"));
    auto *drop = button("cb_2", QStringLiteral("删除帐套(&D)"));
    take->setDefault(true);

    auto *layout = new QGridLayout(page);
    layout->addWidget(m_hint, 0, 0, 1, 4);
    layout->addWidget(m_sets, 1, 0, 1, 4);
    layout->addWidget(take, 2, 1);
    layout->addWidget(drop, 2, 2);
    layout->addWidget(exitButton("cb_3"), 2, 3);
    layout->setColumnStretch(0, 1);
    m_sets->setMinimumSize(fontMetrics().averageCharWidth() * 52, fontMetrics().height() * 12);

    connect(m_sets, &Grid::enterPressed, take, &QPushButton::click);
    connect(take, &QPushButton::clicked, this, &w_cac_set::choose);
    connect(drop, &QPushButton::clicked, this, &w_cac_set::remove);
    return page;
}

QWidget *w_cac_set::makeCreationPage()
{
    auto *page = new QWidget;
    page->setObjectName("tabpage_2");
    m_name->setObjectName("sle_2");
    m_company->setObjectName("sle_1");
    m_name->setPlaceholderText(QStringLiteral("例如：总店"));
    m_company->setPlaceholderText(QStringLiteral("打印在单据上，可以以后再填"));
    auto *make = button("cb_4", QStringLiteral("创建帐套(&C)"));
    make->setDefault(true);
    QLabel *nameCaption = caption(QStringLiteral("帐套名称(&M)"), m_name);
    nameCaption->setObjectName("st_3");
    QLabel *companyCaption = caption(QStringLiteral("公司名称(&G)"), m_company);
    companyCaption->setObjectName("st_2");

    auto *layout = new QGridLayout(page);
    layout->addWidget(caption(QStringLiteral("一个帐套就是一本独立的账。给它起个名字，就可以开始记账了。")), 0, 0, 1,
                      4);
    layout->addWidget(nameCaption, 1, 0);
    layout->addWidget(m_name, 1, 1, 1, 3);
    layout->addWidget(companyCaption, 2, 0);
    layout->addWidget(m_company, 2, 1, 1, 3);
    layout->addWidget(make, 4, 2);
    layout->addWidget(exitButton("cb_5"), 4, 3);
    layout->setColumnStretch(1, 1);
    layout->setRowStretch(3, 1);
    layout->setVerticalSpacing(12);

    connect(m_name, &EditBox::enterPressed, m_company, qOverload<>(&QWidget::setFocus));
    connect(m_company, &EditBox::enterPressed, make, &QPushButton::click);
    connect(make, &QPushButton::clicked, this, &w_cac_set::create);
    return page;
}

bool w_cac_set::open(const QString &)
{
    retrieve();
    const bool first = m_sets->rows().count() == 0;
    m_pages->setCurrentIndex(first ? 1 : 0);
    if (!first)
        m_sets->setFocus();
    return true;
}

void w_cac_set::retrieve()
{
    m_sets->rows().load("select cac_name, dwmc from cac_set", {});
    m_sets->rows().sortBy({"cac_name"});
    m_sets->setCurrentIndex(m_sets->rows().index(0, 0));
    m_hint->setText(m_sets->rows().count() ? QStringLiteral("请选择要使用的帐套，按回车键进入。")
                                           : QStringLiteral("还没有帐套，请先在“新建帐套”页创建一个。"));
}

void w_cac_set::choose()
{
    const QString name = m_sets->rows().text(m_sets->currentRow(), "cac_name");
    if (name.isEmpty())
        return;
    gs_cac_name = name;
    if (!isAdmitted(gstr_user.empname))
        return warn(QStringLiteral("您没有使用该帐套的权限!"), Hint);
    enter();
}

void w_cac_set::remove()
{
    const QString name = m_sets->rows().text(m_sets->currentRow(), "cac_name");
    if (name.isEmpty())
        return;
    gs_cac_name = name;
    if (!isAdmitted(gstr_user.empname) && gstr_user.empname != AdministratorName)
        return warn(QStringLiteral("您没有该帐套使用权限!"), Hint);
    if (loadRights(gstr_user.empname)[rt_account_sets] != "Y")
        return warn(QStringLiteral("您没有设置帐套操作权限!不能执行删除操作!"), Hint);
    const bool sure = ask(QStringLiteral("您要删除帐套 '%1' ，是否确认?").arg(name), Hint);
    if (m_sets->rows().count() == 1)
        return warn(QStringLiteral("不能删除唯一的帐套!您可以选择执行初始化操作。"), Hint);
    if (!sure || !trySave([] { deleteAccountSet(); }, QStringLiteral("帐套没有删除!")))
        return;
    retrieve();
    tell(QStringLiteral("帐套删除成功!"), Hint);
}

void w_cac_set::create()
{
    gs_cac_name = m_name->text();
    m_name->setFocus(); // where a refusal is mended
    if (gs_cac_name.isEmpty())
        return warn(QStringLiteral("请输入帐套信息！"));
    if (database().integer("select count(*) from cac_set where cac_name=?", {gs_cac_name}) > 0)
        return warn(QStringLiteral("已经存在同名帐套不能重复创建！"));
    if (!ask(QStringLiteral("是否开始创建帐套?"), Hint) ||
        !trySave([this] { createAccountSet(m_company->text()); }, QStringLiteral("帐套没有创建!")))
        return;
    tell(QStringLiteral("帐套创建成功！"));
    enter();
}

void w_cac_set::enter()
{
    enterAccountSet();
    closeWindow("w_password"); // its list of operators is not this set's
    if (auto *frame = qobject_cast<w_main *>(liveWindow("w_main")))
        frame->openSheet("w_main_choose", true);
    close();
}
