#include "print/w_print_setup.h"

#include "runtime/boxes.h"
#include "runtime/printer.h"
#include "runtime/questions.h"
#include "runtime/window.h"

#include <QApplication>
#include <QCheckBox>
#include <QDialog>
#include <QGroupBox>
#include <QRadioButton>

QList<int> pagesNamed(const QString &list, int count)
{
    QList<int> result;
    const QString plain = QString(list).replace(QStringLiteral("，"), ",").replace(QStringLiteral("－"), "-");
    for (int page = 1; page <= count; ++page) {
        for (const QString &item : plain.split(',')) {
            const int from = item.section('-', 0, 0).trimmed().toInt();
            const int to = item.contains('-') ? item.section('-', 1).trimmed().toInt() : from;
            if (from > 0 && page >= from && page <= to) {
                result << page;
                break;
            }
        }
    }
    return result;
}

namespace {

const QString OwnSize = QStringLiteral("自定义");

class Dialog : public QDialog
{
public:
    Dialog(PageSetup &setup, PageChoice &choice)
        : QDialog(QApplication::activeWindow()), m_setup(setup), m_choice(choice)
    {
        setObjectName("w_print_setup");
        setWindowTitle(QStringLiteral("打印设置"));
        auto *layout = new QGridLayout(this);
        layout->addWidget(printers(), 0, 0, 1, 4);
        layout->addWidget(pages(), 1, 0, 1, 4);
        layout->addWidget(paper(), 2, 0, 1, 4);
        auto *take = button("cb_1", QStringLiteral("确定"));
        auto *leave = button("cb_2", QStringLiteral("取消"));
        take->setDefault(true);
        layout->addWidget(m_normal, 3, 0);
        layout->setColumnStretch(1, 1);
        layout->addWidget(take, 3, 2);
        layout->addWidget(leave, 3, 3);
        connect(take, &QPushButton::clicked, this, &Dialog::confirm);
        connect(leave, &QPushButton::clicked, this, &QDialog::reject);
        take->setFocus();
    }

private:
    QWidget *printers()
    {
        const QString name = m_printer.of_getdefaultprinter();
        m_printers->setObjectName("ddlb_printername");
        m_printers->setChoices(m_printer.of_getprinterlist());
        m_printers->setText(name);
        auto *advance = button("cb_advance", QStringLiteral("高级(&A)..."));
        auto *driver = new QLabel(QStringLiteral("设备：     ") + m_printer.of_getdriver(name));
        auto *port = new QLabel(QStringLiteral("位置：     ") + m_printer.of_getport(name));
        driver->setObjectName("st_device");
        port->setObjectName("st_port");
        advance->setEnabled(!name.isEmpty());
        auto *box = new QGroupBox(QStringLiteral("打印机"));
        auto *layout = new QGridLayout(box);
        layout->addWidget(caption(QStringLiteral("名称："), m_printers), 0, 0);
        layout->addWidget(m_printers, 0, 1);
        layout->addWidget(advance, 0, 2);
        layout->addWidget(driver, 1, 0, 1, 3);
        layout->addWidget(port, 2, 0, 1, 3);
        layout->setColumnStretch(1, 1);
        connect(advance, &QPushButton::clicked, this,
                [this] { m_printers->setText(m_printer.of_printerproperties(m_printers->text())); });
        return box;
    }

    QWidget *pages()
    {
        m_all->setObjectName("rb_all");
        m_current->setObjectName("rb_current");
        m_listed->setObjectName("rb_range");
        m_list->setObjectName("sle_range");
        m_list->setPlaceholderText(QStringLiteral("例如 2-5,8"));
        m_normal->setObjectName("cbx_normal");
        m_normal->setToolTip(QStringLiteral("不选时逐页打印，每页打印前询问"));
        (m_choice.pages == PageChoice::All       ? m_all
         : m_choice.pages == PageChoice::Current ? m_current
                                                 : m_listed)
            ->setChecked(true);
        m_list->setEnabled(m_listed->isChecked());
        m_list->setText(m_choice.list);
        m_normal->setChecked(!m_choice.pageByPage);
        auto *box = new QGroupBox(QStringLiteral("页码范围"));
        auto *layout = new QGridLayout(box);
        layout->addWidget(m_all, 0, 0);
        layout->addWidget(m_current, 0, 1);
        layout->addWidget(m_listed, 0, 2);
        layout->addWidget(m_list, 0, 3);
        layout->setColumnStretch(3, 1);
        connect(m_listed, &QRadioButton::clicked, this, [this] {
            m_list->setEnabled(true);
            m_list->setFocus();
        });
        for (QRadioButton *other : {m_all, m_current}) {
            connect(other, &QRadioButton::clicked, this, [this] {
                m_list->clear();
                m_list->setEnabled(false);
            });
        }
        return box;
    }

    QWidget *paper()
    {
        m_upright->setObjectName("rb_t");
        m_across->setObjectName("rb_l");
        (m_setup.landscape ? m_across : m_upright)->setChecked(true);
        QStringList names;
        for (const auto &[name, size] : papers())
            names << name;
        const QString form = m_printer.of_getdefaultform();
        m_paper->setObjectName("paper");
        m_paper->setChoices(names << OwnSize);
        m_paper->setText(form.isEmpty() ? OwnSize : form);
        m_width->setObjectName("paperWidth");
        m_height->setObjectName("paperHeight");
        auto *box = new QGroupBox(QStringLiteral("纸张"));
        auto *layout = new QGridLayout(box);
        int column = 0;
        for (QWidget *widget : std::initializer_list<QWidget *>{m_paper, caption(QStringLiteral("宽")), m_width,
                                                                caption(QStringLiteral("× 高")), m_height,
                                                                caption(QStringLiteral("厘米"))})
            layout->addWidget(widget, 0, column++);
        layout->setColumnStretch(column, 1);
        auto *turn = new QHBoxLayout;
        turn->addWidget(m_upright);
        turn->addWidget(m_across);
        turn->addStretch();
        layout->addLayout(turn, 1, 0, 1, column);
        for (AmountBox *size : {m_width, m_height})
            size->setMaximumWidth(80);
        connect(m_paper, &QComboBox::currentTextChanged, this, &Dialog::showSize);
        m_width->setAmount(Decimal(m_setup.paper.width()) / 1000);
        m_height->setAmount(Decimal(m_setup.paper.height()) / 1000);
        showSize();
        return box;
    }

    void showSize()
    {
        for (AmountBox *size : {m_width, m_height})
            size->setEnabled(m_paper->text() == OwnSize);
        for (const auto &[name, size] : papers()) {
            if (name == m_paper->text()) {
                m_width->setAmount(Decimal(size.width()) / 1000);
                m_height->setAmount(Decimal(size.height()) / 1000);
            }
        }
    }

    void confirm()
    {
        const QString list = m_list->text().trimmed();
        if (m_listed->isChecked() && list.isEmpty()) {
            tell(QStringLiteral("页码范围选择出错！ "), QStringLiteral("提示"));
            m_list->setFocus();
            return;
        }
        m_width->settle();
        m_height->settle();
        const QString form = m_paper->text() == OwnSize ? QString() : m_paper->text();
        if (!m_printer.of_setdefaultform(form, m_width->amount(), m_height->amount()))
            return;
        if (!m_printers->text().isEmpty())
            m_printer.of_setdefaultprinter(m_printers->text());
        m_setup = defaultSetup();
        m_setup.landscape = !m_upright->isChecked();
        m_choice = {m_all->isChecked()       ? PageChoice::All
                    : m_current->isChecked() ? PageChoice::Current
                                             : PageChoice::Listed,
                    list, !m_normal->isChecked()};
        accept();
    }

    PageSetup &m_setup;
    PageChoice &m_choice;
    uo_printer m_printer;
    ChoiceBox *m_printers = new ChoiceBox(this, false);
    QRadioButton *m_all = new QRadioButton(QStringLiteral("全部"));
    QRadioButton *m_current = new QRadioButton(QStringLiteral("当前页"));
    QRadioButton *m_listed = new QRadioButton(QStringLiteral("指定页码"));
    QLineEdit *m_list = new QLineEdit;
    QCheckBox *m_normal = new QCheckBox(QStringLiteral("正常打印（一次全部打印）"));
    ChoiceBox *m_paper = new ChoiceBox(this, false);
    AmountBox *m_width = new AmountBox;
    AmountBox *m_height = new AmountBox;
    QRadioButton *m_upright = new QRadioButton(QStringLiteral("纵向"));
    QRadioButton *m_across = new QRadioButton(QStringLiteral("横向"));
};

} // namespace

bool w_print_setup(PageSetup &setup, PageChoice &choice)
{
    return Dialog(setup, choice).exec() == QDialog::Accepted;
}
