#include "kestrin/w_cac_set_dw.h"

#include "books/session.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"

#include <QFileDialog>
#include <QGroupBox>

w_cac_set_dw::w_cac_set_dw() : m_company(new EditBox), m_logo(new EditBox), m_picture(new QLabel)
{
    setWindowTitle(QStringLiteral("帐套信息"));
    m_company->setObjectName("dwmc");
    m_logo->setObjectName("logopath");
    auto *browse = button("b_logo", QStringLiteral("选择图片(&P)..."));
    auto *store = button("cb_1", QStringLiteral("保存(&S)"));
    auto *leave = button("cb_2", QStringLiteral("关闭(&C)"));
    store->setDefault(true);
    m_picture->setFrameStyle(QFrame::StyledPanel);
    m_picture->setAlignment(Qt::AlignCenter);
    m_picture->setFixedHeight(fontMetrics().height() * 6);

    auto *form = new QGroupBox(QStringLiteral("帐套：") + QString(gs_cac_name).replace('&', "&&"));
    form->setObjectName("gb_1");
    auto *fields = new QGridLayout(form);
    fields->addWidget(caption(QStringLiteral("公司名称(&N)"), m_company), 0, 0);
    fields->addWidget(m_company, 0, 1, 1, 2);
    fields->addWidget(caption(QStringLiteral("LOGO图片(&L)"), m_logo), 1, 0);
    fields->addWidget(m_logo, 1, 1);
    fields->addWidget(browse, 1, 2);
    fields->addWidget(m_picture, 2, 1, 1, 2);
    m_logo->setMinimumWidth(fontMetrics().averageCharWidth() * 30);

    auto *layout = new QGridLayout(this);
    layout->addWidget(form, 0, 0, 1, 3);
    layout->addWidget(store, 1, 1);
    layout->addWidget(leave, 1, 2);
    layout->setColumnStretch(0, 1);

    connect(m_company, &EditBox::enterPressed, m_logo, qOverload<>(&QWidget::setFocus));
    connect(m_logo, &EditBox::enterPressed, store, qOverload<>(&QWidget::setFocus));
    connect(m_logo, &QLineEdit::textChanged, this, &w_cac_set_dw::showLogo);
    connect(browse, &QPushButton::clicked, this, &w_cac_set_dw::chooseLogo);
    connect(store, &QPushButton::clicked, this, [this] {
        if (hasChanges() && save())
            close();
    });
    connect(leave, &QPushButton::clicked, this, &Window::close);
}

bool w_cac_set_dw::open(const QString &)
{
    const auto row = database().row("select dwmc, logopath from cac_set where cac_name=?", {gs_cac_name});
    if (!row)
        return false;
    m_storedCompany = row->text("dwmc");
    m_storedLogo = row->text("logopath");
    m_company->setText(m_storedCompany);
    m_logo->setText(m_storedLogo);
    showLogo();
    m_company->setFocus();
    return true;
}

bool w_cac_set_dw::hasChanges() const
{
    return m_company->text() != m_storedCompany || m_logo->text() != m_storedLogo;
}

bool w_cac_set_dw::save()
{
    const QString company = m_company->text(), logo = m_logo->text();
    const auto update = [&] {
        database().run("update cac_set set dwmc=?, logopath=? where cac_name=?", {company, logo, gs_cac_name});
    };
    if (!trySave(update, QStringLiteral("保存失败!"), QStringLiteral("错误")))
        return false;
    m_storedCompany = company;
    m_storedLogo = logo;
    return true;
}

bool w_cac_set_dw::mayClose()
{
    return !hasChanges() || saveOrDiscard(QStringLiteral("您所修改的信息尚未保存数据，是否保存?"),
                                          QStringLiteral("提示"), [this] { return save(); });
}

void w_cac_set_dw::chooseLogo()
{
    const QString file =
        QFileDialog::getOpenFileName(this, QStringLiteral("选择LOGO图片"), m_logo->text(),
                                     QStringLiteral("位图文件 (*.bmp);;JPEG (*.jpg *.jpeg);;GIF (*.gif)"));
    if (!file.isEmpty())
        m_logo->setText(file);
}

void w_cac_set_dw::showLogo()
{
    m_picture->clear();
    if (m_logo->text().isEmpty())
        return;
    const QPixmap picture(m_logo->text());
    if (!picture.isNull())
        m_picture->setPixmap(picture.scaledToHeight(m_picture->height() - 8, Qt::SmoothTransformation));
    else
        m_picture->setText(QStringLiteral("找不到这张图片"));
}
