/*
 * Shows the current time in large digits and renews it every second.
 */
#include "xls/w_timer.h"

#include <QTime>

w_timer::w_timer()
{
    setWindowTitle(QStringLiteral("时钟"));
    setWindowFlag(Qt::WindowStaysOnTopHint);
    QFont large = m_time->font();
    large.setPixelSize(2 * fontMetrics().height());
    m_time->setFont(large);
    m_time->setAlignment(Qt::AlignCenter);
    (new QGridLayout(this))->addWidget(m_time);
    startTimer(1000, Qt::PreciseTimer);
    // The first tick comes after a second, so this fills the label at once.
    timerEvent(nullptr);
}

void w_timer::timerEvent(QTimerEvent *)
{
    m_time->setText(QTime::currentTime().toString("hh:mm:ss"));
}
