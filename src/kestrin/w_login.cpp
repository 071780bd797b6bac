/*
 * Builds the login window, offers the operator names from emp_user and lets nobody on to the main
 * window until the password matches. The constructor lays out the controls and ties Enter and the
 * buttons to login(), and open() fills the name list. On success login() sets the global
 * gstr_user, which other windows such as w_password read, so that has to happen before w_main
 * opens.
 */
#include "kestrin/w_login.h"

#include "books/passwords.h"
#include "books/session.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/unsaved.h"
#include "runtime/data/pinyin.h"

w_login::w_login() : m_name(new ChoiceBox(nullptr, false)), m_password(new EditBox)
{
    setWindowTitle(QStringLiteral("登录"));
    markStoresNothing(this);
    m_name->setObjectName("ddlb_2");
    m_password->setObjectName("sle_2");
    m_password->setEchoMode(QLineEdit::Password);
    auto *enter = button("cb_3", QStringLiteral("登录(&L)"));
    auto *leave = button("cb_4", QStringLiteral("取消(&C)"));
    enter->setDefault(true);
    auto *picture = new QLabel;
    picture->setObjectName("p_1");
    // The size is in logical pixels: at a device pixel ratio of 2, up to 144 x 144 real pixels are
    // drawn, which keeps the logo sharp.
    picture->setPixmap(QIcon(":/kestrin/images/logo.png").pixmap(QSize(72, 72), devicePixelRatio()));
    auto *title = caption(QStringLiteral("进销存账簿"));
    title->setObjectName("st_1");
    QFont large = title->font();
    large.setPointSize(large.pointSize() * 2);
    title->setFont(large);

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(28, 24, 28, 22);
    layout->setHorizontalSpacing(14);
    layout->setVerticalSpacing(12);
    layout->addWidget(picture, 0, 0, 4, 1, Qt::AlignTop);
    layout->addWidget(title, 0, 1, 1, 3);
    layout->addWidget(caption(QStringLiteral("操作员(&U)"), m_name), 1, 1);
    layout->addWidget(m_name, 1, 2, 1, 2);
    layout->addWidget(caption(QStringLiteral("口令(&P)"), m_password), 2, 1);
    layout->addWidget(m_password, 2, 2, 1, 2);
    layout->addWidget(enter, 3, 2);
    layout->addWidget(leave, 3, 3);
    layout->setColumnMinimumWidth(0, 88);
    layout->setColumnMinimumWidth(2, 110);
    layout->setColumnMinimumWidth(3, 110);
    layout->setSizeConstraint(QLayout::SetFixedSize);

    connect(m_name, &ChoiceBox::enterPressed, m_password, qOverload<>(&QWidget::setFocus));
    connect(m_password, &EditBox::enterPressed, this, &w_login::login);
    connect(enter, &QPushButton::clicked, this, &w_login::login);
    connect(leave, &QPushButton::clicked, this, &Window::close);
}

bool w_login::open(const QString &)
{
    QStringList names = sortedByPinyin(database().texts("select empname from emp_user where empname<>''"));
    // The administrator leaves the pinyin order and goes first, but only if the table holds that
    // name. With no names at all, value(0) gives an empty text, and login() then returns without a
    // message.
    if (names.removeOne(AdministratorName))
        names.prepend(AdministratorName);
    m_name->setChoices(names);
    m_name->setText(names.value(0));
    m_name->setFocus();
    return true;
}

void w_login::login()
{
    const QString name = m_name->text();
    if (name.isEmpty())
        return;
    const auto person = database().row("select empid, empname, emppass from emp_user where empname=?", {name});
    // An unknown name and a null emppass both end as a null QVariant, and both get the same
    // warning as a wrong password.
    const QVariant stored = person ? person->value("emppass") : QVariant();
    if (stored.isNull() || !nvo_encrypt::of_verify(m_password->text(), stored.toString())) {
        m_password->clear();
        m_password->setFocus();
        return warn(QStringLiteral("输入口令有误,不能进入系统!"), QStringLiteral("提示"));
    }
    // An empty password that passed the check still lets the operator in, with a reminder.
    if (m_password->text().isEmpty())
        tell(QStringLiteral("您尚未设置用户登录口令，请尽快设置！"), QStringLiteral("提示"));
    gstr_user = {person->text("empid"), person->text("empname")};
    openWindow("w_main");
    close();
}
