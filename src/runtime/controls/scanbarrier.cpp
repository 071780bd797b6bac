/*
 * Swallows printable keys in the whole application while the object lives, and each of them starts
 * a new one-second deadline. Enter or Tab before that deadline is swallowed with a beep; later it
 * goes through.
 */
#include "runtime/controls/scanbarrier.h"

#include <QApplication>
#include <QKeyEvent>

static constexpr std::chrono::seconds Pause{1};

ScanBarrier::ScanBarrier(Cause cause)
{
    // Person leaves the deadline expired, so an Enter without a scan before it passes.
    if (cause == Scan) {
        QApplication::beep();
        m_scanning.setRemainingTime(Pause);
    }
    qApp->installEventFilter(this);
}

bool ScanBarrier::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto *key = static_cast<QKeyEvent *>(event);
    if (!key->text().isEmpty() && key->text().front().isPrint()) {
        m_scanning.setRemainingTime(Pause);
        return true; // A blank would press the message's button.
    }
    const bool endsScan = key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter || key->key() == Qt::Key_Tab;
    if (!endsScan || m_scanning.hasExpired())
        return false;
    QApplication::beep();
    return true;
}
