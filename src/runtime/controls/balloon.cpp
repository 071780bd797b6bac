#include "frames/documents/stocktip.h"

#include <QApplication>
#include <QCursor>
#include <QLabel>
#include <QPainter>
#include <QPainterPath>
#include <QPointer>
#include <QScreen>
#include <QTimer>

namespace {

constexpr int Tail = 10;

class Balloon : public QWidget
{
public:
    Balloon(QWidget *over, const QString &text)
        : QWidget(over, Qt::ToolTip | Qt::BypassGraphicsProxyWidget), m_text(text)
    {
        setObjectName("gnv_tooltipbox");
        setAccessibleDescription(text);
        setAttribute(Qt::WA_DeleteOnClose);
        setAttribute(Qt::WA_ShowWithoutActivating);
        setAttribute(Qt::WA_TransparentForMouseEvents);
        m_titleFont.setBold(true);
        const QSize title = QFontMetrics(m_titleFont).size(0, m_title);
        const QSize body = fontMetrics().size(0, m_text);
        resize(qMax(title.width(), body.width()) + 28, title.height() + body.height() + 20 + Tail);

        // The tail points at the line, from above or, at the top of the screen, from below.
        const QPoint tip = QCursor::pos();
        const QRect screen = over->screen()->availableGeometry();
        m_above = tip.y() - height() >= screen.top();
        move(qMin(tip.x() - 24, screen.right() - width()), m_above ? tip.y() - height() : tip.y() + 16);
        m_tip = qBound(16, tip.x() - x(), width() - 16);
        setMask(QRegion(outline().toFillPolygon().toPolygon()));

        qApp->installEventFilter(this);
        QTimer::singleShot(6000, this, &QWidget::close);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.fillRect(rect(), QColor(0xc9, 0xb9, 0x8a));
        painter.setPen(QPen(QColor(0xc9, 0xb9, 0x8a), 1.5));
        painter.setBrush(QColor(255, 255, 240));
        painter.drawPath(outline());
        painter.setPen(QColor(255, 0, 0));
        const QRect inside = body().adjusted(14, 9, -12, -9).toRect();
        painter.drawText(inside.adjusted(0, QFontMetrics(m_titleFont).height() + 2, 0, 4), Qt::AlignLeft, m_text);
        painter.setFont(m_titleFont);
        painter.drawText(inside, Qt::AlignLeft, m_title);
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::Wheel:
        case QEvent::WindowDeactivate:
            close();
            break;
        default:
            break;
        }
        return false;
    }

private:
    QRectF body() const
    {
        return m_above ? QRectF(0, 0, width(), height() - Tail) : QRectF(0, Tail, width(), height() - Tail);
    }

    QPainterPath outline() const
    {
        QPainterPath shape;
        shape.addRoundedRect(body().adjusted(0.5, 0.5, -0.5, -0.5), 6, 6);
        QPainterPath tail;
        const qreal base = m_above ? height() - Tail - 1 : Tail + 1;
        tail.addPolygon(
            QPolygonF({{m_tip - 6.0, base}, {qreal(m_tip), m_above ? height() - 0.5 : 0.5}, {m_tip + 6.0, base}}));
        tail.closeSubpath();
        return shape.united(tail);
    }

    const QString m_title = QStringLiteral("库存合计：");
    QString m_text;
    QFont m_titleFont = font();
    bool m_above = true;
    int m_tip = 24;
};

} // namespace

void showStockTip(QWidget *over, const QString &text)
{
    static QPointer<Balloon> shown;
    delete shown;
    shown = new Balloon(over, text.trimmed());
    shown->show();
}
