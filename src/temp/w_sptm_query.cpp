#include "temp/w_sptm_query.h"

#include "books/names.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/scanbarrier.h"
#include "runtime/controls/window.h"

#include <QApplication>
#include <QDialog>
#include <QEventLoop>
#include <QHBoxLayout>
#include <QPointer>
#include <QTimer>

namespace {

// An input method would take a barcode's letters for pinyin. A line edit ignores WA_InputMethodEnabled when asked.
class BarcodeBox : public EditBox
{
public:
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override
    {
        return query == Qt::ImEnabled ? QVariant(false) : EditBox::inputMethodQuery(query);
    }
};

class ScanEntry : public QDialog
{
public:
    ScanEntry() : QDialog(QApplication::activeWindow())
    {
        setObjectName("w_sptm_query");
        setWindowTitle(QStringLiteral("条形码录入"));
        setModal(true);
        m_barcode->setObjectName("sle_1");
        m_barcode->setPlaceholderText(QStringLiteral("扫描或输入条形码"));
        m_barcode->setMinimumWidth(fontMetrics().averageCharWidth() * 40);
        QPushButton *leave = button("cb_1", QStringLiteral("关闭(&C)"));
        auto *layout = new QHBoxLayout(this);
        layout->addWidget(m_barcode);
        layout->addWidget(leave);
        connect(m_barcode, &EditBox::edited, this, &ScanEntry::scan);
        connect(leave, &QPushButton::clicked, this, &QDialog::reject);
        connect(this, &QDialog::finished, &m_waiting, &QEventLoop::quit);
        placeOnScreen(this);
        m_barcode->setFocus();
        show();
    }

    bool isWaiting() const { return m_waiting.isRunning(); }

    std::optional<Record> next()
    {
        if (m_scanned.isEmpty() && isVisible())
            m_waiting.exec();
        return m_scanned.isEmpty() ? std::nullopt : std::optional(m_scanned.takeFirst());
    }

protected:
    // Some scanners end with Tab; the next barcode belongs in the box all the same.
    bool focusNextPrevChild(bool) override
    {
        m_barcode->settle();
        m_barcode->setFocus();
        return true;
    }

private:
    void scan()
    {
        const QString barcode = m_barcode->text();
        if (barcode.isEmpty())
            return;
        if (const auto goods = goodsWithBarcode(barcode)) {
            m_scanned << *goods;
            m_barcode->clear();
            return m_waiting.quit();
        }
        const ScanBarrier barrier(ScanBarrier::Scan);
        tell(QStringLiteral("没有找到符合条形码的商品信息！"));
        m_barcode->selectAll(); // the next scan replaces it
    }

    EditBox *m_barcode = new BarcodeBox;
    QEventLoop m_waiting;
    Records m_scanned; // a scanner can be ahead of the opener
};

} // namespace

std::optional<Record> w_sptm_query(const Record &)
{
    static QPointer<ScanEntry> entry;
    if (!entry)
        entry = new ScanEntry;
    const std::optional<Record> goods = entry->next();
    if (!goods) {
        delete entry;
        return {};
    }
    // An opener that doesn't ask for more is done with it.
    QTimer::singleShot(0, entry, [] {
        if (!entry->isWaiting())
            entry->deleteLater();
    });
    return goods;
}
