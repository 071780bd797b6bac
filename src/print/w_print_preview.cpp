#include "print/w_print_preview.h"

#include "runtime/questions.h"
#include "runtime/window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QScrollBar>
#include <QToolButton>

static constexpr int Edge = 12;  // around the page
static constexpr int Ruler = 20; // its thickness
static constexpr int Smallest = 10;
static constexpr int Largest = 400;

PageView::PageView(QWidget *parent) : QAbstractScrollArea(parent)
{
    setObjectName("dw_print");
    setFocusPolicy(Qt::StrongFocus);
    setFrameShape(NoFrame);
}

void PageView::setPages(const std::shared_ptr<const Pages> &pages)
{
    m_pages = pages;
    arrange();
    setPage(m_page);
}

void PageView::setPage(int page)
{
    m_page = qBound(1, page, m_pages->count());
    viewport()->update();
    emit pageChanged();
}

void PageView::setZoom(int percent)
{
    m_zoom = percent;
    arrange();
}

void PageView::setRulers(bool shown)
{
    m_rulers = shown;
    arrange();
}

double PageView::scale() const
{
    return logicalDpiX() / 2540.0;
}

QSize PageView::room(int zoom) const
{
    const int around = 2 * Edge + (m_rulers ? Ruler : 0);
    return (QSizeF(m_pages->layout().setup.size()) * scale() * zoom / 100).toSize() + QSize(around, around);
}

int PageView::fittingZoom() const
{
    const QSize all = maximumViewportSize();
    int zoom = Smallest;
    while (zoom < Largest && room(zoom + 1).width() <= all.width() && room(zoom + 1).height() <= all.height())
        ++zoom;
    return zoom;
}

void PageView::arrange()
{
    if (!m_pages)
        return;
    const QSize wanted = room(m_zoom);
    QSize shown = maximumViewportSize();
    const bool tall = wanted.height() > shown.height();
    const int bar = verticalScrollBar()->sizeHint().width();
    if (wanted.width() > shown.width() - (tall ? bar : 0))
        shown.rheight() -= bar;
    if (wanted.height() > shown.height())
        shown.rwidth() -= bar;
    horizontalScrollBar()->setRange(0, qMax(0, wanted.width() - shown.width()));
    horizontalScrollBar()->setPageStep(shown.width());
    horizontalScrollBar()->setSingleStep(30);
    verticalScrollBar()->setRange(0, qMax(0, wanted.height() - shown.height()));
    verticalScrollBar()->setPageStep(shown.height());
    verticalScrollBar()->setSingleStep(30);
    viewport()->update();
}

void PageView::paintEvent(QPaintEvent *)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), QColor(0xd5, 0xda, 0xdf));
    if (!m_pages)
        return;
    const QSize wanted = room(m_zoom);
    const QPoint corner(qMax(0, (viewport()->width() - wanted.width()) / 2) - horizontalScrollBar()->value() + Edge +
                            (m_rulers ? Ruler : 0),
                        qMax(0, (viewport()->height() - wanted.height()) / 2) - verticalScrollBar()->value() + Edge +
                            (m_rulers ? Ruler : 0));
    const double unit = scale() * m_zoom / 100;
    const QRectF sheet(corner, QSizeF(m_pages->layout().setup.size()) * unit);
    painter.fillRect(sheet.translated(2, 2), QColor(0xa5, 0xac, 0xb3));
    painter.fillRect(sheet, Qt::white);
    painter.save();
    painter.setRenderHints(QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    painter.setClipRect(sheet);
    painter.translate(corner);
    painter.scale(unit, unit);
    m_pages->paint(painter, m_page);
    painter.restore();
    if (m_rulers)
        drawRulers(painter, corner);
}

void PageView::drawRulers(QPainter &painter, const QPoint &corner) const
{
    const double centimetre = 1000 * scale() * m_zoom / 100;
    const int every = centimetre >= 18 ? 1 : centimetre >= 6 ? 5 : 10; // numbers that don't touch
    const QSize sheet = m_pages->layout().setup.size();
    painter.fillRect(0, 0, viewport()->width(), Ruler, palette().window());
    painter.fillRect(0, 0, Ruler, viewport()->height(), palette().window());
    painter.setPen(palette().color(QPalette::WindowText));
    QFont small = font();
    small.setPixelSize(9);
    painter.setFont(small);
    for (int i = 0; i * 1000 <= sheet.width(); ++i) {
        const int x = corner.x() + qRound(i * centimetre);
        if (x < Ruler)
            continue;
        painter.drawLine(x, i % every ? Ruler - 4 : Ruler - 8, x, Ruler);
        if (i % every == 0)
            painter.drawText(QRect(x - 15, 0, 30, Ruler - 8), Qt::AlignCenter, QString::number(i));
    }
    for (int i = 0; i * 1000 <= sheet.height(); ++i) {
        const int y = corner.y() + qRound(i * centimetre);
        if (y < Ruler)
            continue;
        painter.drawLine(i % every ? Ruler - 4 : Ruler - 8, y, Ruler, y);
        if (i % every == 0)
            painter.drawText(QRect(0, y - 7, Ruler - 8, 14), Qt::AlignCenter, QString::number(i));
    }
}

void PageView::resizeEvent(QResizeEvent *)
{
    arrange();
    emit resized();
}

void PageView::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_PageDown:
        return setPage(m_page + 1);
    case Qt::Key_PageUp:
        return setPage(m_page - 1);
    case Qt::Key_Home:
        return setPage(1);
    case Qt::Key_End:
        return setPage(m_pages->count());
    default:
        QAbstractScrollArea::keyPressEvent(event);
    }
}

// Past the end of a page comes the next one.
void PageView::wheelEvent(QWheelEvent *event)
{
    QScrollBar *bar = verticalScrollBar();
    const int turn = event->angleDelta().y();
    if (turn < 0 && bar->value() == bar->maximum() && m_page < m_pages->count()) {
        setPage(m_page + 1);
        bar->setValue(0);
    } else if (turn > 0 && bar->value() == 0 && m_page > 1) {
        setPage(m_page - 1);
        bar->setValue(bar->maximum());
    } else {
        QAbstractScrollArea::wheelEvent(event);
    }
}

w_print_preview::w_print_preview(const Printable &printable)
    : QDialog(QApplication::activeWindow()), m_printable(printable), m_setup(defaultSetup(printable.landscape)),
      m_rulers(button("cb_rule", QStringLiteral("标尺(&R)")))
{
    setObjectName("w_print_preview");
    setWindowTitle(QStringLiteral("打印预览窗口『%1』").arg(printable.title));
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    auto *print = button("cb_print", QStringLiteral("打印(&P)"));
    auto *option = button("cb_option", QStringLiteral("设置(&S)"));
    auto *prior = button("cb_prior", QStringLiteral("上一页(&U)"));
    auto *next = button("cb_next", QStringLiteral("下一页(&N)"));
    auto *leave = button("cb_close", QStringLiteral("关闭(&C)"));
    print->setDefault(true);
    m_place->setObjectName("st_page");
    m_place->setMinimumWidth(fontMetrics().horizontalAdvance(QStringLiteral("第999页（共999页）")));
    m_place->setAlignment(Qt::AlignCenter);
    m_zoom->setObjectName("sle_scale");
    m_zoom->setFixedWidth(52);
    m_zoom->setAlignment(Qt::AlignRight);

    auto *steps = new QWidget;
    steps->setObjectName("vsb_scale");
    auto *arrows = new QVBoxLayout(steps);
    arrows->setContentsMargins(0, 0, 0, 0);
    arrows->setSpacing(0);
    for (const int step : {1, -1}) {
        auto *arrow = new QToolButton;
        arrow->setObjectName(step > 0 ? "lineup" : "linedown");
        arrow->setArrowType(step > 0 ? Qt::UpArrow : Qt::DownArrow);
        arrow->setAutoRepeat(true);
        arrow->setFixedSize(20, 14);
        arrow->setFocusPolicy(Qt::NoFocus);
        arrows->addWidget(arrow);
        connect(arrow, &QToolButton::clicked, this, [this, step] { zoomBy(step); });
    }

    auto *bar = new QHBoxLayout;
    for (QWidget *widget :
         std::initializer_list<QWidget *>{print, option, prior, m_place, next, caption(QStringLiteral("缩放"), m_zoom),
                                          m_zoom, steps, caption("%"), m_rulers})
        bar->addWidget(widget);
    bar->addStretch();
    bar->addWidget(leave);
    auto *layout = new QVBoxLayout(this);
    layout->addLayout(bar);
    layout->addWidget(m_view, 1);

    connect(print, &QPushButton::clicked, this, &w_print_preview::print);
    connect(option, &QPushButton::clicked, this, &w_print_preview::setUp);
    connect(prior, &QPushButton::clicked, this, [this] { m_view->setPage(m_view->page() - 1); });
    connect(next, &QPushButton::clicked, this, [this] { m_view->setPage(m_view->page() + 1); });
    connect(leave, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_rulers, &QPushButton::clicked, this, [this] { m_view->setRulers(!m_view->hasRulers()); });
    connect(m_zoom, &EditBox::entered, m_zoom, &QLineEdit::selectAll, Qt::QueuedConnection);
    connect(m_zoom, &EditBox::edited, this, &w_print_preview::zoomTyped);
    connect(m_view, &PageView::pageChanged, this, &w_print_preview::ue_setpage);
    connect(m_view, &PageView::resized, this, [this] {
        if (m_fits)
            ue_scale();
    });

    const QSize screen = QApplication::primaryScreen()->availableSize();
    resize(qMin(1100, screen.width() - 40), qMin(1000, screen.height() - 60));
    layOut();
    print->setFocus();
}

void w_print_preview::layOut()
{
    m_pages = std::make_shared<const Pages>(m_printable.layOut(m_setup));
    m_view->setPages(m_pages);
    if (m_fits)
        ue_scale();
}

void w_print_preview::ue_scale()
{
    if (!m_pages)
        return;
    m_view->setZoom(m_view->fittingZoom());
    m_zoom->setText(QString::number(m_view->zoom()));
}

void w_print_preview::ue_setpage()
{
    m_place->setText(QStringLiteral("第%1页（共%2页）").arg(m_view->page()).arg(m_pages->count()));
}

void w_print_preview::zoomTyped()
{
    const int zoom = m_zoom->text().trimmed().toInt();
    if (zoom >= Smallest && zoom <= Largest) {
        m_fits = false;
        m_view->setZoom(zoom);
    }
    m_zoom->setText(QString::number(m_view->zoom()));
    m_rulers->setFocus();
}

void w_print_preview::zoomBy(int step)
{
    m_fits = false;
    m_view->setZoom(qBound(Smallest, m_view->zoom() + step, Largest));
    m_zoom->setText(QString::number(m_view->zoom()));
}

void w_print_preview::setUp()
{
    if (w_print_setup(m_setup, m_choice))
        layOut();
}

void w_print_preview::print()
{
    if (m_choice.pageByPage)
        return printPageByPage();
    QList<int> pages;
    if (m_choice.pages == PageChoice::Current)
        pages = {m_view->page()};
    else
        pages = pagesNamed(m_choice.pages == PageChoice::All ? "1-999999" : m_choice.list, m_pages->count());
    if (pages.isEmpty()) {
        tell(QStringLiteral("页码范围选择出错！ "), QStringLiteral("提示"));
        return;
    }
    if (printPages(*m_pages, pages))
        accept();
}

void w_print_preview::printPageByPage()
{
    const QString title = QStringLiteral("提示");
    if (m_choice.pages == PageChoice::Current) {
        tell(QStringLiteral("打印第%1页，请准备好打印纸张！ ").arg(m_view->page()), title);
        printPages(*m_pages, {m_view->page()});
        return;
    }
    const bool all = m_choice.pages == PageChoice::All;
    const QString question = (all ? QStringLiteral("打印第『%1』页，请准备好打印纸张 ……")
                                  : QStringLiteral("正准备打印第『%1』页，请准备好打印纸张 ……")) +
                             QStringLiteral("\n\n按【是】开始打印，【否】取消本页打印，【取消】取消剩余全部打印作业！");
    for (const int page : pagesNamed(all ? "1-999999" : m_choice.list, m_pages->count())) {
        const Answer answer = askOrCancel(question.arg(page), title, Answer::Yes);
        if (answer == Answer::Cancel)
            return;
        if (answer == Answer::Yes)
            printPages(*m_pages, {page});
    }
}
