#pragma once

#include <QDeadlineTimer>
#include <QObject>

// While it exists, a barcode scan beeps and does nothing else. The cashier looks at the goods and not at the screen,
// and the Enter of the next scan would close a message that nobody has seen.
class ScanBarrier : public QObject
{
public:
    enum Cause { Person, Scan };
    // After a scan it beeps at once, and it also holds back the next Enter, since some scanners send a second one.
    explicit ScanBarrier(Cause cause);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QDeadlineTimer m_scanning; // An Enter before this time belongs to a scan.
};
