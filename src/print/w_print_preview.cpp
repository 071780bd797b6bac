/*
 * Previews a print job and prints the pages chosen from it. ue_setup() stores the job and asks for
 * a repaint, and the first paint schedules load(), which lays out the pages, settles the paper and
 * unlocks the buttons. layOut() runs again after a change of setup and hands m_pages to the view,
 * whose signals keep the page label and the zoom field current. While m_fits is true the zoom
 * follows the window's size; choosing a zoom ends that.
 */
#include "print/w_print_preview.h"

#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScreen>
#include <QTimer>
#include <QToolButton>

static const QString Hint = QStringLiteral("提示");
static const QString CustomForm = QStringLiteral("LAG_FORM");

w_print_preview::w_print_preview() : QDialog(QApplication::activeWindow())
{
    setObjectName("w_print_preview");
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    m_place->setObjectName("st_page");
    // Room for three-digit page numbers keeps the buttons beside the label from shifting as pages
    // turn.
    m_place->setMinimumWidth(fontMetrics().horizontalAdvance(pageOfPages(999, 999)));
    m_place->setAlignment(Qt::AlignCenter);
    m_zoom->setObjectName("sle_scale");
    m_zoom->setFixedWidth(52);
    m_zoom->setAlignment(Qt::AlignRight);
    m_message->setObjectName("st_msg");
    m_message->setText(QStringLiteral("\n\n正在传送数据，请等待……"));
    m_message->setAlignment(Qt::AlignCenter);
    // The label is hidden during the wait, and without this the buttons after it would jump when
    // it appears.
    QSizePolicy keepsRoom = m_place->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);
    m_place->setSizePolicy(keepsRoom);
    m_bar = bar();
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(m_bar);
    layout->addWidget(m_view, 1);
    (new QVBoxLayout(m_view->viewport()))->addWidget(m_message);

    connect(m_zoom, &EditBox::edited, this, &w_print_preview::zoomTyped);
    connect(m_view, &PageView::pageChanged, this, &w_print_preview::ue_setpage);
    connect(m_view, &PageView::resized, this, &w_print_preview::ue_scale);

    const QSize screen = QApplication::primaryScreen()->availableSize();
    resize(qMin(1100, screen.width() - 40), qMin(1000, screen.height() - 60));
    setWaiting(true);
}

void w_print_preview::ue_setup(const Printable &printable)
{
    m_printable = printable;
    m_fits = true;
    setWindowTitle(QStringLiteral("打印预览窗口『%1』").arg(printable.title));
    setWaiting(true);
    // The flag must be set before the repaint is asked for, because paintEvent() starts the
    // loading only if it finds it.
    m_loadDue = true;
    update();
}

// A long list takes a while to lay out, so the waiting text must reach the screen first.
void w_print_preview::paintEvent(QPaintEvent *)
{
    // Clearing the flag lets later paints pass without loading again. The timer runs load() only
    // after this paint event has returned.
    if (std::exchange(m_loadDue, false))
        QTimer::singleShot(0, this, &w_print_preview::load);
}

void w_print_preview::setWaiting(bool waiting)
{
    m_message->setVisible(waiting);
    m_place->setVisible(!waiting);
    // Disabling the bar also locks the page keys, as keyPressEvent() looks at its state.
    m_bar->setEnabled(!waiting);
    if (!waiting)
        m_print->setFocus();
}

// Makes a job's custom paper the default paper. Returns false, after a message, if that is refused.
static bool adoptPaper(const std::optional<str_printparm> &page)
{
    // A job without paper of its own has nothing to adopt, which counts as success.
    if (!page || !page->custom_paper)
        return true;
    const uo_printer printer;
    // The form has to exist before it can become the default; if adding it fails, the default
    // paper is left alone.
    return printer.of_addform(CustomForm, page->paper_width, page->paper_height) &&
           printer.of_setdefaultform(CustomForm);
}

// The default paper changes only after the layout has succeeded.
void w_print_preview::load()
{
    m_setup = m_printable.wishedSetup();
    if (!layOut())
        return;
    // The pages were laid out for the paper that has just been refused, so they are laid out again
    // for the default setup.
    if (!adoptPaper(m_printable.apply_page)) {
        m_setup = defaultSetup(m_printable.landscape);
        layOut();
    }
    setWaiting(false);
}

QWidget *w_print_preview::bar()
{
    auto *controls = new QWidget(this);
    auto *bar = new QHBoxLayout(controls);
    bar->setContentsMargins({});
    const auto add = [&](const char *name, const char *text, auto action) {
        QPushButton *made = button(name, QString::fromUtf8(text), controls);
        connect(made, &QPushButton::clicked, this, action);
        bar->addWidget(made);
        return made;
    };
    m_print = add("cb_print", "打印(&P)", [this] { print(); });
    m_print->setDefault(true);
    add("cb_option", "设置(&S)", [this] { setUp(); });
    // The page buttons need no check at either end, because PageView brings the number back into
    // range.
    add("cb_prior", "上一页(&U)", [this] { m_view->setPage(m_view->page() - 1); });
    bar->addWidget(m_place);
    add("cb_next", "下一页(&N)", [this] { m_view->setPage(m_view->page() + 1); });
    for (QWidget *widget :
         QList<QWidget *>{caption(QStringLiteral("缩放(&Z)"), m_zoom), m_zoom, zoomArrows(), caption("%")})
        bar->addWidget(widget);
    m_rulers = add("cb_rule", "标尺(&R)", [this] {
        // Rulers take room from the page, so a fitted zoom has to be worked out again. If the user
        // has chosen a zoom, ue_scale() leaves it alone.
        m_view->setRulers(!m_view->hasRulers());
        ue_scale();
    });
    bar->addStretch();
    add("cb_close", "关闭(&C)", [this] { reject(); });
    return controls;
}

QWidget *w_print_preview::zoomArrows()
{
    auto *steps = new QWidget;
    steps->setObjectName("vsb_scale");
    auto *arrows = new QVBoxLayout(steps);
    arrows->setContentsMargins(0, 0, 0, 0);
    arrows->setSpacing(0);
    for (const int step : {1, -1}) {
        auto *arrow = new QToolButton;
        arrow->setObjectName(step > 0 ? "lineup" : "linedown");
        arrow->setArrowType(step > 0 ? Qt::UpArrow : Qt::DownArrow);
        // Holding an arrow down keeps changing the zoom by one percent at a time.
        arrow->setAutoRepeat(true);
        arrow->setFixedSize(20, 14);
        arrow->setFocusPolicy(Qt::NoFocus);
        arrows->addWidget(arrow);
        connect(arrow, &QToolButton::clicked, this, [this, step] { zoomTo(m_view->zoom() + step); });
    }
    return steps;
}

// Pages turn wherever the focus is.
void w_print_preview::keyPressEvent(QKeyEvent *event)
{
    // Until loading ends there may be no pages, and the keys below would reach for them.
    if (!m_bar->isEnabled())
        return QDialog::keyPressEvent(event);
    switch (event->key()) {
    case Qt::Key_PageDown:
        return m_view->setPage(m_view->page() + 1);
    case Qt::Key_PageUp:
        return m_view->setPage(m_view->page() - 1);
    case Qt::Key_Home:
        return m_view->setPage(1);
    case Qt::Key_End:
        return m_view->setPage(m_pages->count());
    default:
        QDialog::keyPressEvent(event);
    }
}

// If the layout fails, this says why, closes the preview and returns false.
bool w_print_preview::layOut()
{
    try {
        // If the layout throws, the assignment doesn't happen and m_pages keeps what it had.
        m_pages = std::make_shared<const Pages>(m_printable.layOut(m_printable.withMargins(m_setup)));
    } catch (const std::exception &error) {
        tell(QStringLiteral("建立数据窗口时出错，详细信息如下：\n\n") + QString::fromUtf8(error.what()), Hint);
        reject();
        return false;
    }
    // m_pages has to be set by now: setPages() emits pageChanged(), and ue_setpage() then reads
    // the count from it.
    m_view->setPages(m_pages);
    ue_scale();
    return true;
}

void w_print_preview::ue_scale()
{
    // The view also reports resizes before the pages are loaded, when there is nothing to fit yet.
    if (!m_fits || !m_pages)
        return;
    m_view->setZoom(m_view->fittingZoom());
    m_zoom->setText(QString::number(m_view->zoom()));
}

void w_print_preview::ue_setpage()
{
    m_place->setText(pageOfPages(m_view->page(), m_pages->count()));
}

void w_print_preview::zoomTyped()
{
    // Text that is no number gives 0, so "abc", "5" and "500" all fall outside 10 to 400 and the
    // field returns to the current zoom.
    const int typed = m_zoom->text().toInt();
    if (typed >= PageView::SmallestZoom && typed <= PageView::LargestZoom)
        zoomTo(typed);
    else
        m_zoom->setText(QString::number(m_view->zoom()));
    m_rulers->setFocus();
}

void w_print_preview::zoomTo(int percent)
{
    // From now on a resize leaves the zoom alone. The field is filled from the view, which clamps:
    // an arrow pressed at 400 still shows 400.
    m_fits = false;
    m_view->setZoom(percent);
    m_zoom->setText(QString::number(m_view->zoom()));
}

void w_print_preview::setUp()
{
    if (w_print_setup(m_setup, m_choice) && layOut())
        m_print->setFocus();
}

void w_print_preview::print()
{
    // Printing page by page leaves the preview open, while a successful print of the whole choice
    // closes it.
    if (m_choice.pageByPage)
        return printPageByPage(*m_pages, m_choice, m_view->page());
    const QList<int> pages = m_choice.among(m_pages->all(), m_view->page());
    if (pages.isEmpty())
        tell(QStringLiteral("页码范围选择出错！ "), Hint);
    else if (printPages(*m_pages, pages, m_choice.options))
        accept();
}

static Answer askForPaper(PageChoice::Scope scope, int page)
{
    // A single page leaves nothing to skip or cancel, so a plain message is enough and the answer
    // is fixed.
    if (scope == PageChoice::Current) {
        tell(QStringLiteral("打印第%1页，请准备好打印纸张！ ").arg(page), Hint);
        return Answer::Yes;
    }
    const QString question = scope == PageChoice::All ? QStringLiteral("打印第『%1』页，请准备好打印纸张 ……")
                                                      : QStringLiteral("正准备打印第『%1』页，请准备好打印纸张 ……");
    return askOrCancel(question.arg(page) +
                           QStringLiteral("\n\n按【是】开始打印，【否】取消本页打印，【取消】取消剩余全部打印作业！"),
                       Hint, Answer::Yes);
}

void printPageByPage(const Pages &pages, const PageChoice &choice, int current)
{
    if (!hasPrinter())
        return;
    QList<int> chosen = choice.among(pages.all(), current);
    // Page 4 is even and is dropped if only odd pages are wanted; page 3 is dropped if only even
    // ones are. With any other parity all pages stay.
    chosen.removeIf([&](int page) { return choice.parity == (page % 2 ? PageChoice::Even : PageChoice::Odd); });
    // Each pass goes through the whole choice, so pages 1 and 2 in two passes come out as 1, 2, 1,
    // 2. Cancelling ends the remaining passes too, while a no skips just the one page in this
    // pass.
    for (int pass = 0; pass < choice.passes; ++pass) {
        for (const int page : std::as_const(chosen)) {
            const Answer answer = askForPaper(choice.scope, page);
            if (answer == Answer::Cancel)
                return;
            if (answer == Answer::Yes)
                printPages(pages, {page}, choice.options);
        }
    }
}
