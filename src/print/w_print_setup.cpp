/*
 * Runs the modal dialog in which a person picks printer, paper, orientation and pages, and works
 * out which pages such a choice selects. The dialog builds its three groups from the caller's
 * setup and choice, then works on its own controls and on a copy of the printer options. Only
 * confirm() writes to the caller's two objects, once the page list and the paper have passed, so
 * Cancel leaves both as they were. The default paper and printer are changed through uo_printer at
 * the same point, and the settings are written after them.
 */
#include "print/w_print_setup.h"

#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/data/settings.h"

#include <QApplication>
#include <QCheckBox>
#include <QDialog>
#include <QGroupBox>
#include <QRadioButton>

// Splits the list at commas and looks for an item that holds the page. With "2-5,8", page 4
// matches the range 2 to 5, and page 8 matches the range 8 to 8.
static bool names(const QString &list, int page)
{
    // Full-width commas and hyphens, as Chinese input methods type them, count like the plain
    // ones.
    const QString plain = QString(list).replace(QStringLiteral("，"), ",").replace(QStringLiteral("－"), "-");
    return std::ranges::any_of(plain.split(','), [page](const QString &item) {
        // Text that is not a number turns into 0. The test from > 0 therefore drops empty items
        // and words, while "5-" reads as 5 to 0 and "5-2" runs backwards, so neither selects a
        // page.
        const int from = item.section('-', 0, 0).toInt();
        const int to = item.contains('-') ? item.section('-', 1).toInt() : from;
        return from > 0 && page >= from && page <= to;
    });
}

QList<int> PageChoice::among(const QList<int> &pages, int current) const
{
    // The loop runs over the pages, not over the list, so repeated or unordered items do no harm:
    // "8,2-3,3" on pages 1 to 8 gives 2, 3, 8. Parity and passes are not applied here.
    QList<int> chosen;
    for (const int page : pages) {
        if (scope == All || (scope == Current ? page == current : names(list, page)))
            chosen << page;
    }
    return chosen;
}

namespace {

// This entry of the paper box stands for a typed size. Its text is compared with the box in
// several places, so all of them must use this constant.
const QString OwnSize = QStringLiteral("自定义");

// The layout has no parent yet; the caller must install it, which also gives the widgets their
// parent. Widgets added afterwards stand to the right of the stretch.
QHBoxLayout *inRow(const QList<QWidget *> &widgets)
{
    auto *row = new QHBoxLayout;
    for (QWidget *widget : widgets)
        row->addWidget(widget);
    row->addStretch();
    return row;
}

class Dialog : public QDialog
{
public:
    // The member initializers have already created the input controls when this body runs; the
    // group functions only fill, place and connect them.
    Dialog(PageSetup &setup, PageChoice &choice)
        : QDialog(QApplication::activeWindow()), m_setup(setup), m_choice(choice), m_options(choice.options)
    {
        setObjectName("w_print_setup");
        setWindowTitle(QStringLiteral("打印设置"));
        auto *take = button("cb_1", QStringLiteral("确定"));
        auto *leave = button("cb_2", QStringLiteral("取消"));
        QHBoxLayout *last = inRow({m_normal});
        last->addWidget(take);
        last->addWidget(leave);
        auto *layout = new QVBoxLayout(this);
        layout->setSizeConstraint(QLayout::SetFixedSize);
        // A braced list is evaluated from left to right, so the groups are built in the order in
        // which they are shown.
        for (QWidget *group : {printers(), pages(), paper()})
            layout->addWidget(group);
        layout->addLayout(last);
        m_normal->setChecked(!choice.pageByPage);
        connect(take, &QPushButton::clicked, this, &Dialog::confirm);
        connect(leave, &QPushButton::clicked, this, &QDialog::reject);
        for (ChoiceBox *box : {m_printers, m_paper})
            connect(box, &ChoiceBox::enterPressed, this, &Dialog::confirm);
        // With the focus on the default button, Enter accepts at once what the dialog shows.
        take->setDefault(true);
        take->setFocus();
    }

private:
    QWidget *printers()
    {
        // An empty name means that there is no default printer. Then the choices stay empty, the
        // advanced button is disabled, and confirm() leaves the default printer alone.
        const QString name = m_printer.of_getdefaultprinter();
        if (!name.isEmpty()) // Otherwise the user has just been told why there are no printers.
            m_printers->setChoices(m_printer.of_getprinterlist());
        m_printers->setText(name);
        auto *advance = button("cb_advance", QStringLiteral("高级(&A)..."));
        advance->setEnabled(!name.isEmpty());
        auto *box = new QGroupBox(QStringLiteral("打印机"));
        auto *layout = new QGridLayout(box);
        layout->addWidget(caption(QStringLiteral("名称："), m_printers), 0, 0);
        layout->addWidget(m_printers, 0, 1);
        layout->addWidget(advance, 0, 2);
        layout->addWidget(named("st_device", caption(QStringLiteral("设备：     ") + m_printer.of_getdriver(name))), 1,
                          0, 1, 3);
        layout->addWidget(named("st_port", caption(QStringLiteral("位置：     ") + m_printer.of_getport(name))), 2, 0,
                          1, 3);
        layout->setColumnStretch(1, 1);
        connect(advance, &QPushButton::clicked, this, [this] {
            // An empty result changes nothing. Otherwise the printer named in the options becomes
            // the chosen one, so that the two stay together.
            if (const PrinterOptions options = m_printer.of_printerproperties(m_printers->text(), m_options)) {
                m_options = options;
                m_printers->setText(options->printer.printerName());
            }
        });
        return box;
    }

    QWidget *pages()
    {
        // The buttons are indexed by PageChoice::Scope. One must be checked before scope() is
        // called below.
        m_scopes[m_choice.scope]->setChecked(true);
        m_list->setPlaceholderText(QStringLiteral("例如 2-5,8"));
        m_list->setEnabled(scope() == PageChoice::Listed);
        m_list->setText(m_choice.list);
        auto *box = new QGroupBox(QStringLiteral("页码范围"));
        box->setLayout(inRow({m_scopes[0], m_scopes[1], m_scopes[2], m_list}));
        for (QRadioButton *choice : m_scopes) {
            // The signal clicked comes from a person's click and not from setChecked(), so the
            // stored list survives the opening of the dialog. Leaving the listed pages clears it.
            connect(choice, &QRadioButton::clicked, this, [this] {
                m_list->setEnabled(scope() == PageChoice::Listed);
                m_list->isEnabled() ? m_list->setFocus() : m_list->clear();
            });
        }
        return box;
    }

    QWidget *paper()
    {
        QStringList forms;
        for (const Paper &paper : papers())
            forms << paper.name;
        m_paper->setChoices(forms << OwnSize);
        m_paper->setText(formInUse());
        // The size of the setup is shown first, and paperChosen() then replaces it if the box
        // names a known paper. A size of its own stays as it is.
        showSize(m_setup.paper);
        paperChosen();
        (m_setup.landscape ? m_across : m_upright)->setChecked(true);
        auto *box = new QGroupBox(QStringLiteral("纸张"));
        auto *layout = new QVBoxLayout(box);
        layout->addLayout(inRow({caption(QStringLiteral("大小(&Z)"), m_paper), m_paper, caption(QStringLiteral("宽")),
                                 m_width, caption(QStringLiteral("× 高")), m_height, caption(QStringLiteral("厘米"))}));
        layout->addLayout(inRow({m_upright, m_across}));
        connect(m_paper, &QComboBox::currentTextChanged, this, &Dialog::paperChosen);
        for (AmountBox *size : {m_width, m_height}) {
            size->setMaximumWidth(80);
            connect(size, &EditBox::edited, this, &Dialog::sizeTyped);
        }
        connect(m_width, &EditBox::enterPressed, this, [this] { focusNextChild(); });
        connect(m_height, &EditBox::enterPressed, this, &Dialog::confirm);
        return box;
    }

    // The preview may show a paper that the job asked for instead of the default paper.
    QString formInUse() const
    {
        if (m_setup.paper == defaultSetup().paper) {
            const QString form = m_printer.of_getdefaultform();
            return form.isEmpty() ? OwnSize : form;
        }
        for (const Paper &paper : papers()) {
            if (paper.size == m_setup.paper)
                return paper.name;
        }
        return OwnSize;
    }

    // Another paper becomes the default paper. Returns false if it is refused.
    bool takePaper()
    {
        m_width->settle();
        m_height->settle();
        // Amounts are in centimetres and the setup holds thousandths of them, so 21 matches 21000.
        // If nothing was changed, a paper that only this job asked for does not become the
        // default.
        if (m_paper->text() == formInUse() && m_width->amount() * 1000 == m_setup.paper.width() &&
            m_height->amount() * 1000 == m_setup.paper.height())
            return true;
        const QString form = m_paper->text() == OwnSize ? QString() : m_paper->text();
        if (!m_printer.of_setdefaultform(form, m_width->amount(), m_height->amount()))
            return false;
        // This replaces the whole setup, including the orientation, which confirm() therefore sets
        // afterwards.
        m_setup = defaultSetup();
        return true;
    }

    PageChoice::Scope scope() const
    {
        // The position of the checked button is the scope. Without a checked button the result
        // would be 3, which is no scope.
        return PageChoice::Scope(std::ranges::find_if(m_scopes, &QRadioButton::isChecked) - m_scopes);
    }

    void showSize(const QSize &paper)
    {
        m_width->setAmount(Decimal(paper.width()) / 1000);
        m_height->setAmount(Decimal(paper.height()) / 1000);
    }

    void paperChosen()
    {
        for (AmountBox *size : {m_width, m_height})
            size->setEnabled(m_paper->text() == OwnSize);
        // If no paper has the chosen name, the last size stays in the boxes as a starting point
        // for typing.
        for (const Paper &paper : papers()) {
            if (paper.name == m_paper->text())
                showSize(paper.size);
        }
    }

    // A slip is wide as it is: turned like the sheet before it, it would be a narrow strip.
    void sizeTyped()
    {
        if (m_width->amount() > m_height->amount())
            m_upright->setChecked(true);
    }

    // The steps that can refuse come first and leave the dialog open, before the choice is
    // written.
    void confirm()
    {
        const QString list = m_list->text().trimmed();
        if (scope() == PageChoice::Listed && list.isEmpty()) {
            tell(QStringLiteral("页码范围选择出错！ "), QStringLiteral("提示"));
            m_list->setFocus();
            return;
        }
        if (!takePaper())
            return;
        if (!m_printers->text().isEmpty())
            m_printer.of_setdefaultprinter(m_printers->text());
        if (!writeSettings())
            warn(QStringLiteral(
                     "无法写入设置文件，磁盘可能已满：\r%1\r\r仍可照常打印，但所选的打印机和纸张只保留到关闭软件为止。")
                     .arg(settingsFile()),
                 QStringLiteral("提示"));
        m_setup.landscape = !m_upright->isChecked();
        // Parity and passes are not given here, so they return to Every and 1.
        m_choice = {scope(), list, !m_normal->isChecked(), m_options};
        accept();
    }

    // Both references must outlive the dialog. They do, as w_print_setup() waits for exec() to
    // end.
    PageSetup &m_setup;
    PageChoice &m_choice;
    PrinterOptions m_options;
    uo_printer m_printer;
    ChoiceBox *m_printers = named("ddlb_printername", new ChoiceBox(nullptr, false));
    // The order must follow PageChoice::Scope: all, current, listed.
    QRadioButton *m_scopes[3] = {named("rb_all", new QRadioButton(QStringLiteral("全部(&L)"))),
                                 named("rb_current", new QRadioButton(QStringLiteral("当前页(&E)"))),
                                 named("rb_range", new QRadioButton(QStringLiteral("指定页码(&G)")))};
    QLineEdit *m_list = named("sle_range", new QLineEdit);
    QCheckBox *m_normal = named("cbx_normal", new QCheckBox(QStringLiteral("正常打印（不选则逐页打印）")));
    ChoiceBox *m_paper = named("paper", new ChoiceBox(nullptr, false));
    AmountBox *m_width = named("paperWidth", new AmountBox);
    AmountBox *m_height = named("paperHeight", new AmountBox);
    QRadioButton *m_upright = named("rb_t", new QRadioButton(QStringLiteral("纵向")));
    QRadioButton *m_across = named("rb_l", new QRadioButton(QStringLiteral("横向")));
};

} // namespace

bool w_print_setup(PageSetup &setup, PageChoice &choice)
{
    return Dialog(setup, choice).exec() == QDialog::Accepted;
}
