/*
 * Asks in a modal dialog how a stored document is to be printed, and hands its kind and number to
 * printDocument. The print button runs confirm, which keeps the dialog open while no format is
 * ticked and closes it otherwise. The printing happens inside the dialog, so the caller gets an
 * empty answer whether it was confirmed or cancelled.
 */
#include "system/w_printchoose.h"

#include "frames/paper/printing.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"

#include <QApplication>
#include <QCheckBox>
#include <QDialog>
#include <QGroupBox>

namespace {

class Dialog : public QDialog
{
public:
    explicit Dialog(const Record &arguments) : QDialog(QApplication::activeWindow()), m_document(arguments)
    {
        setObjectName("w_printchoose");
        setWindowTitle(QStringLiteral("打印"));
        auto *formats = new QGroupBox(QStringLiteral("打印格式"));
        auto *list = new QVBoxLayout(formats);
        const QString names[] = {QStringLiteral("标准格式(&1)"), QStringLiteral("格式二，未设置(&2)"),
                                 QStringLiteral("格式三，未设置(&3)")};
        for (int i = 0; i < 3; ++i) {
            m_formats[i] = new QCheckBox(names[i]);
            // The loop counts from 0 and the object names from 1, so m_formats[0] is cbx_1. The
            // preview box follows them as cbx_4.
            m_formats[i]->setObjectName(QStringLiteral("cbx_%1").arg(i + 1));
            list->addWidget(m_formats[i]);
        }
        m_formats[0]->setChecked(true);
        m_preview->setObjectName("cbx_4");
        auto *print = button("cb_1", QStringLiteral("确定"));
        auto *leave = button("cb_2", QStringLiteral("取消"));
        print->setDefault(true);
        auto *layout = new QGridLayout(this);
        layout->addWidget(caption(QStringLiteral("单据编号：") + arguments.text("bh")), 0, 0, 1, 3);
        layout->addWidget(formats, 1, 0, 1, 3);
        layout->addWidget(m_preview, 2, 0, 1, 3);
        layout->addWidget(print, 3, 1);
        layout->addWidget(leave, 3, 2);
        layout->setColumnMinimumWidth(0, 60);
        layout->setColumnStretch(0, 1);
        layout->setSizeConstraint(QLayout::SetFixedSize);
        connect(print, &QPushButton::clicked, this, &Dialog::confirm);
        connect(leave, &QPushButton::clicked, this, &QDialog::reject);
        print->setFocus();
    }

private:
    void confirm()
    {
        const bool first = m_formats[0]->isChecked();
        if (!first && !m_formats[1]->isChecked() && !m_formats[2]->isChecked()) {
            tell(QStringLiteral("请选择打印格式"));
            return;
        }
        // A sale has a form of its own, and only the first format; other documents look the same in all of
        // them.
        const bool isSale = m_document.text("types") == QStringLiteral("销售");
        // There is one call however many boxes are ticked: a purchase with all three prints once.
        // A sale with only the second or third box ticked prints nothing, and the dialog still
        // closes.
        if (first || !isSale)
            printDocument(m_document.text("types"), m_document.text("bh"), m_preview->isChecked());
        accept();
    }

    Record m_document;
    QCheckBox *m_formats[3];
    // Created by this initializer, so it exists before the constructor's body names it. The layout
    // gives it the dialog as its parent.
    QCheckBox *m_preview = new QCheckBox(QStringLiteral("打印前预览(&V)"));
};

} // namespace

std::optional<Record> w_printchoose(const Record &arguments)
{
    Dialog dialog(arguments);
    placeOnScreen(&dialog);
    dialog.exec();
    return {};
}
