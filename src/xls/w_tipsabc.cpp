#include "xls/w_tipsabc.h"

#include <QEvent>
#include <QWindow>

w_tipsabc::w_tipsabc() : m_text(caption(QStringLiteral("请稍候.....")))
{
    setWindowFlags(Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint | Qt::WindowDoesNotAcceptFocus);
    setAttribute(Qt::WA_ShowWithoutActivating);
    m_text->setObjectName("st_1");
    m_text->setAlignment(Qt::AlignCenter);
    m_text->setMinimumSize(m_text->fontMetrics().averageCharWidth() * 48, m_text->fontMetrics().height() * 4);
    m_text->setFrameStyle(QFrame::Box);
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_text);
}

// It lies on top of everything, and would cover a message that comes in the middle of the step.
bool w_tipsabc::event(QEvent *event)
{
    if (event->type() == QEvent::WindowBlocked && windowHandle()->isExposed())
        hide();
    return Window::event(event);
}

bool w_tipsabc::open(const QString &text)
{
    if (!text.isEmpty())
        m_text->setText(text);
    return true;
}
