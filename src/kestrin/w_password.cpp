/*
 * Lets an operator replace a password after proving the old one. open() lists the operators with
 * the current user first, Enter leads from box to box, and change() checks and stores. The checks
 * run in a fixed order, name, old password, then the repeated new one, and the database is written
 * only after all three pass.
 */
#include "kestrin/w_password.h"

#include "books/names.h"
#include "books/passwords.h"
#include "books/session.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"

w_password::w_password()
    : m_name(new ChoiceBox(nullptr, false)), m_old(new EditBox), m_new(new EditBox), m_again(new EditBox)
{
    setWindowTitle(QStringLiteral("密码设置"));
    m_name->setObjectName("ddlb_1");
    auto *store = button("cb_1", QStringLiteral("确定(&O)"));
    auto *leave = button("cb_2", QStringLiteral("取消(&C)"));
    store->setDefault(true);

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(24, 20, 24, 18);
    layout->setVerticalSpacing(12);
    layout->addWidget(caption(QStringLiteral("操作员(&U)"), m_name), 0, 0);
    layout->addWidget(m_name, 0, 1, 1, 2);
    const std::tuple<EditBox *, const char *, QString> boxes[] = {
        {m_old, "sle_1", QStringLiteral("原有密码(&P)")},
        {m_new, "sle_2", QStringLiteral("新密码(&N)")},
        {m_again, "sle_3", QStringLiteral("再输一次(&A)")},
    };
    // The name row makes rowCount() 1, so the boxes land in rows 1, 2 and 3. The note and the
    // buttons below have fixed rows 4 and 5, which must move if a box is added.
    for (const auto &[box, name, text] : boxes) {
        box->setObjectName(name);
        box->setEchoMode(QLineEdit::Password);
        const int row = layout->rowCount();
        layout->addWidget(caption(text, box), row, 0);
        layout->addWidget(box, row, 1, 1, 2);
    }
    auto *note = caption(QStringLiteral("新密码留空，就是取消密码。"));
    note->setEnabled(false);
    layout->addWidget(note, 4, 1, 1, 2);
    layout->addWidget(store, 5, 1);
    layout->addWidget(leave, 5, 2);
    layout->setSizeConstraint(QLayout::SetFixedSize);

    connect(m_name, &ChoiceBox::enterPressed, m_old, qOverload<>(&QWidget::setFocus));
    connect(m_old, &EditBox::enterPressed, m_new, qOverload<>(&QWidget::setFocus));
    connect(m_new, &EditBox::enterPressed, m_again, qOverload<>(&QWidget::setFocus));
    connect(m_again, &EditBox::enterPressed, this, &w_password::change);
    connect(store, &QPushButton::clicked, this, &w_password::change);
    connect(leave, &QPushButton::clicked, this, &Window::close);
}

bool w_password::open(const QString &)
{
    QStringList names = operatorNames();
    if (names.removeOne(gstr_user.empname))
        names.prepend(gstr_user.empname); // most people change their own
    m_name->setChoices(names);
    m_name->setText(names.value(0));
    m_old->setFocus();
    return true;
}

// Each failed check warns and leaves the window open for another try.
void w_password::change()
{
    const QString name = m_name->text();
    if (name.isEmpty())
        return warn(QStringLiteral("请先确定帐套信息!"), QStringLiteral("提示"));
    const QString stored = database().text("select emppass from emp_user where empname=?", {name});
    // The old password stays, selected, so that typing replaces it, while both new ones must be
    // entered again.
    if (!nvo_encrypt::of_verify(m_old->text(), stored)) {
        m_new->clear();
        m_again->clear();
        m_old->setFocus();
        m_old->selectAll();
        return warn(QStringLiteral("原有密码不正确!"), QStringLiteral("错误信息"));
    }
    // Here all three boxes are cleared, so the old password has to be typed again as well.
    if (m_new->text() != m_again->text()) {
        for (EditBox *box : {m_old, m_new, m_again})
            box->clear();
        m_old->setFocus();
        return warn(QStringLiteral("新密码检验不匹配!"));
    }
    // An empty new password isn't refused: it is encoded and stored like any other, and w_login
    // reminds the operator of it at the next login.
    const QString fresh = nvo_encrypt::of_encode(m_new->text());
    if (!trySave([&] {
            // Exactly one row must change. A count of 0 means that the operator is gone, for
            // example deleted while this window was open. The exception makes trySave() fail, so
            // neither the success message nor close() is reached.
            if (database().run("update emp_user set emppass=? where empname=?", {fresh, name}) != 1)
                throw DatabaseError(QStringLiteral("没有操作员 %1").arg(name));
        }))
        return;
    tell(QStringLiteral("密码修改成功!"));
    close();
}
