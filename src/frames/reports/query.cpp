/*
 * Builds and drives a report window, with boxes that ask, a stack of grids of which one is shown,
 * and a line of sums. Query button, mode box, view buttons and drill-downs all end in the
 * two-argument run(), which reads the rows through the grid, settles the filter boxes, shows the
 * view and calls queried(). Boxes with a filter take no part in the read but narrow rows that a
 * grid already holds. The origin kept in m_drilled lets later runs still refer to the row that
 * another window drilled into. The controls are laid out in open(), so it must come before the
 * window is used.
 */
#include "frames/reports/query.h"

#include "books/session.h"
#include "frames/lists/find.h"
#include "frames/paper/printing.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/unsaved.h"
#include "runtime/data/wrongname.h"

#include <QHeaderView>

namespace {

// Puts the mode box in front of the frame's own boxes. It offers the modes in the order of the
// views and leaves out views that have none.
QList<Criterion> boxesOf(const QueryFrame &frame)
{
    if (frame.modeCaption.isEmpty())
        return frame.criteria;
    QStringList modes;
    for (const QueryView &view : frame.views) {
        if (!view.mode.isEmpty())
            modes << view.mode;
    }
    const Criterion mode = {.control = frame.controls.mode,
                            .caption = frame.modeCaption,
                            .names = [modes] { return modes; },
                            .box = Criterion::Chosen};
    return QList{mode} + frame.criteria;
}

// The first match wins. It throws instead of returning null, so callers use the result unchecked.
ViewGrid *viewWith(const QList<ViewGrid *> &views, QString QueryView::*field, const QString &value)
{
    for (ViewGrid *view : views) {
        if (view->view().*field == value)
            return view;
    }
    throw WrongName("view", value);
}

// A filter that names no view applies to whichever view is asked about. A box without a filter
// belongs to the query and never counts here.
bool filters(const Criterion &box, const ViewGrid *view)
{
    return box.filter && (box.filter->view.isEmpty() || box.filter->view == view->view().control);
}

Period detailPeriod(QueryView::DetailPeriod wanted, const Period &ofRun, const Record &row)
{
    if (wanted != QueryView::OwnDay)
        return wanted == QueryView::SamePeriod ? ofRun : Period();
    // Only the date part counts: "2024-03-05 08:30:00" gives 2024-03-05 as both the first and the
    // last day.
    const QDate day = QDate::fromString(row.text("rq").left(10), Qt::ISODate);
    return {day, day};
}

} // namespace

QueryWindow::QueryWindow(const QueryFrame &frame)
    : m_frame(frame), m_criteria(new CriteriaBar(frame.hasPeriod, boxesOf(frame))), m_hint(new HintLine(frame.hint))
{
    setWindowTitle(frame.title);
    markStoresNothing(this);
    // The grids are made in their place, because Qt styles a widget anew whenever it gets another ancestor.
    auto *list = new QWidget(m_splitter);
    m_stack->setParent(list);
    for (const QueryView &described : frame.views) {
        auto *view = new ViewGrid(described, m_stack);
        // A run can move the current row of a grid that is still hidden, so only the shown grid
        // reports here. For the others showView() calls rowChanged() once they are in front.
        connect(view, &Grid::currentRowChanged, this, [this, view] {
            if (view == grid())
                rowChanged();
        });
        connect(view, &Grid::enterPressed, this, [this] { activate(); });
        connect(view, &Grid::doubleClicked, this, [this] { activate(); });
        // List and stack must get the views in the same order, because grid() looks into the list
        // with the stack's index.
        m_views << view;
        m_stack->addWidget(view);
    }
    for (const Criterion &box : frame.criteria) {
        if (box.filter && !box.filter->view.isEmpty())
            grid(box.filter->view)->rows().column(box.column); // A wrong name throws now, not at the first use.
    }

    // The comparison relies on the order of the enum: ByChoosingAMode is greater than
    // ByEnterInABox and so includes it.
    if (frame.starts >= QueryFrame::ByEnterInABox)
        connect(m_criteria, &CriteriaBar::entered, this, &QueryWindow::query);
    connect(m_criteria, &CriteriaBar::filtered, this, &QueryWindow::filter);
    if (!frame.modeCaption.isEmpty())
        m_criteria->setText(frame.controls.mode, frame.views.first().mode);
    // Qt sends activated only for a choice by the user, also when it is the same one again, so
    // setting the mode in code starts no run.
    if (frame.starts == QueryFrame::ByChoosingAMode)
        connect(m_criteria->choiceBox(frame.controls.mode), &QComboBox::activated, this, &QueryWindow::query);
    m_bar->addWidget(m_criteria);
    addRunButtons();
    m_bar->addStretch(1);

    auto *listLayout = new QVBoxLayout(list);
    listLayout->setContentsMargins({});
    listLayout->addWidget(m_heading);
    listLayout->addWidget(m_stack, 1);
    listLayout->addWidget(m_sums);
    m_splitter->setChildrenCollapsible(false);
    m_splitter->setStretchFactor(0, 3);
    m_middle->addWidget(m_splitter, 1);
    m_heading->setObjectName(frame.controls.heading);
    m_heading->hide();
    m_sums->setObjectName("sums");

    m_hint->setObjectName(frame.controls.hint);
    m_buttons->addWidget(m_hint, 1);
}

void QueryWindow::addRunButtons()
{
    const auto add = [this](const NamedButton &described, const std::function<void()> &press) {
        if (described.control.isEmpty())
            return;
        QPushButton *added = button(described.control, described.text);
        connect(added, &QPushButton::clicked, this, press);
        m_bar->addWidget(added);
    };
    add({m_frame.controls.query, QStringLiteral("查询(&Q)")}, [this] { query(); });
    // A view's button calls run() directly and not query(), so neither the mode box nor mayQuery()
    // has a say in it.
    for (ViewGrid *view : std::as_const(m_views))
        add(view->view().button, [this, view] { run(view); });
}

// The buttons stand in the order of the calls, so those from a derived constructor come before
// those that assemble() adds.
void QueryWindow::addButton(const QString &name, const QString &text, const std::function<void()> &press)
{
    if (name.isEmpty())
        return;
    QPushButton *added = button(name, text);
    connect(added, &QPushButton::clicked, this, press);
    m_buttons->addWidget(added);
}

// This waits until every constructor has added its controls, because Tab follows the order in which the
// window gets them.
void QueryWindow::assemble()
{
    const QueryControls &names = m_frame.controls;
    addButton(names.sort, QStringLiteral("排序(&S)"), [this] { sort(); });
    addButton(names.find, QStringLiteral("查找(&F)"), [this] { find(); });
    addButton(names.print, QStringLiteral("打印(&P)"), [this] { print(); });
    addButton(names.secondPrint, QStringLiteral("打印预览"), [this] { print(); });
    addButton(names.workbook, QStringLiteral("导出Excel(&E)"),
              [this] { exportList(*grid(), windowTitle(), subtitle()); });
    addButton(names.close, QStringLiteral("关闭(&C)"), [this] { close(); });
    auto *layout = new QVBoxLayout(this);
    layout->addLayout(m_bar);
    layout->addLayout(m_middle, 1);
    layout->addLayout(m_buttons);
    // By now the layouts have handed the buttons to the window, where markMainButton() looks them
    // up by name.
    markMainButton();
}

// The main button is the one that brings the rows. In a report that has none, it prints or exports them.
void QueryWindow::markMainButton()
{
    QStringList names = {m_frame.controls.query};
    for (const Criterion &box : m_frame.criteria)
        names << (box.filter ? box.filter->button.control : QString());
    names << m_frame.controls.print << m_frame.controls.workbook;
    // The names stand in order of preference, and the first one left wins. Without a query button
    // and filter buttons, for example, the print button becomes the main one. A name in this list
    // must belong to a button that exists, since the lookup isn't checked.
    names.removeAll(QString());
    if (!names.isEmpty())
        findChild<QPushButton *>(names.first())->setDefault(true);
}

// The window is as wide as its widest grid, where the screen has room.
QSize QueryWindow::sizeHint() const
{
    const int letter = fontMetrics().horizontalAdvance('0');
    int widest = letter * 90; // The sums need this much.
    // This counts the grids of hidden views and of added panes too, so the width doesn't depend on
    // which view is shown.
    for (const Grid *grid : findChildren<Grid *>())
        widest = qMax(widest, grid->horizontalHeader()->length());
    const int margins = letter * 14; // The row numbers and the scroll bar need room too.
    const QSize wished(qMax(widest + margins, Window::sizeHint().width()), fontMetrics().height() * 34);
    return wished.boundedTo(roomOnScreen(this));
}

bool QueryWindow::open(const QString &)
{
    // The layout has to exist before sizeHint() asks for the size that it needs.
    assemble();
    resize(sizeHint());
    showSums();
    m_criteria->focus();
    // The empty period stands for all time, whatever the date boxes show.
    if (m_frame.showsAllAtOpen)
        run(m_views.first(), {.period = {}, .boxes = m_criteria->texts(), .origin = {}});
    return true;
}

ViewGrid *QueryWindow::grid() const
{
    return m_views[m_stack->currentIndex()];
}

ViewGrid *QueryWindow::grid(const QString &control) const
{
    return viewWith(m_views, &QueryView::control, control);
}

void QueryWindow::query()
{
    if (!mayQuery())
        return;
    // An empty mode text falls back to the first view.
    const QString mode = m_frame.modeCaption.isEmpty() ? QString() : m_criteria->text(m_frame.controls.mode);
    run(mode.isEmpty() ? m_views.first() : viewWith(m_views, &QueryView::mode, mode));
}

// The period comes from the date boxes if there are any, and otherwise from the last drill-down
// into this window. The origin stays that of the drill-down, so pressing the query button in a
// detail still asks about the same row.
void QueryWindow::run(ViewGrid *view)
{
    run(view, {.period = m_frame.hasPeriod ? m_criteria->period() : m_drilled.period,
               .boxes = m_criteria->texts(),
               .origin = m_drilled.origin});
}

void QueryWindow::run(ViewGrid *view, const QueryRun &run)
{
    // Whatever can fail while reading stays inside attempt(). The wait pop-up lives in this block
    // too, so it is gone when the block ends, even through an exception.
    m_hasFailed = !attempt([&] {
        std::optional<WaitPopup> wait;
        if (!m_frame.wait.isEmpty())
            wait.emplace(m_frame.wait);
        // Only boxes without a filter become conditions of the read. The hook finish() then works
        // on rows that aren't shown yet.
        const Narrowing asked = m_criteria->narrowing([](const Criterion &box) { return !box.filter; }, run.boxes);
        view->run(run, asked, [&](Rows &rows) { finish(view->view(), run, rows); });
    });
    // After a failure the filter boxes, the shown view and its old rows stay as they are. Only the
    // sums and the placeholder are renewed.
    if (m_hasFailed)
        return showSums();

    const auto filterThatIs = [view](const Criterion &box, RowFilter::AfterRun afterRun) {
        return filters(box, view) && box.filter->afterRun == afterRun;
    };
    // This comes after the read, which has used the texts in run.boxes. Boxes are emptied before
    // the kept filters are collected, so that an emptied one no longer narrows the new rows.
    m_criteria->clear([&](const Criterion &box) { return box.emptiedByRun || filterThatIs(box, RowFilter::Emptied); });
    const Narrowing kept = m_criteria->narrowing(
        [&](const Criterion &box) { return filterThatIs(box, RowFilter::Kept); }, m_criteria->texts());
    if (!kept.conditions.isEmpty())
        view->narrow(kept);
    if (!view->view().hint.isEmpty())
        setHint(view->view().hint);
    // The view is shown after it was narrowed, so rowChanged() and the sums see the final rows.
    // The hook queried() comes last, because setHeading() writes to the shown grid.
    showView(view);
    queried();
}

void QueryWindow::showView(ViewGrid *view)
{
    m_stack->setCurrentWidget(view);
    if (view->currentRow() >= 0)
        view->go(view->currentRow());
    showHeading();
    // Changing the page of the stack moves no grid's current row, so the hook is called by hand.
    rowChanged();
    showSums();
}

void QueryWindow::activate()
{
    if (grid()->currentRow() >= 0)
        drill(grid(), grid()->rows().record(grid()->currentRow()));
}

void QueryWindow::drill(ViewGrid *from, const Record &row)
{
    const QueryView &view = from->view();
    // A view that has not run has no period or boxes to hand on.
    if (view.detail.isEmpty() || !from->lastRun())
        return;
    // The row is laid over the boxes of its run, so a column wins over a box of the same name.
    Record origin = from->lastRun()->boxes;
    for (const QString &column : row.columns())
        origin.set(column, row.value(column));
    const Period period = detailPeriod(view.detailPeriod, from->lastRun()->period, row);
    // "w_name.dw_2" splits into the window "w_name" and the view "dw_2". ".dw_2" leaves the window
    // empty and stays in this one, and "w_name" leaves the view empty, which showDetail() takes as
    // the first.
    const QString window = view.detail.section('.', 0, 0), control = view.detail.section('.', 1);
    if (window.isEmpty())
        return run(grid(control), {.period = period, .boxes = from->lastRun()->boxes, .origin = origin});
    if (auto *detail = dynamic_cast<QueryWindow *>(openWindow(window)))
        detail->showDetail(control, period, origin);
}

void QueryWindow::showDetail(const QString &control, const Period &period, const Record &origin)
{
    ViewGrid *wanted = control.isEmpty() ? m_views.first() : grid(control);
    // Later runs from this window's own buttons take the origin from here, and the period too if
    // there are no date boxes.
    m_drilled = {.period = period, .boxes = {}, .origin = origin};
    if (period != Period())
        m_criteria->setPeriod(period);
    // The mode box is spared, and is then set to the wanted view so that the query button runs
    // that same view again.
    m_criteria->clear(
        [this](const Criterion &box) { return m_frame.modeCaption.isEmpty() || box.control != m_frame.controls.mode; });
    if (!wanted->view().mode.isEmpty())
        m_criteria->setText(m_frame.controls.mode, wanted->view().mode);
    // Whatever the window showed belongs to another row, and must not be taken for this one's.
    for (ViewGrid *view : std::as_const(m_views))
        view->forget();
    // The emptied view comes to the front before the run, so if the run fails, the user sees
    // NotRead there and not another view.
    showView(wanted);
    run(wanted, {.period = period, .boxes = m_criteria->texts(), .origin = origin});
}

// An empty name narrows the shown view, and any other name the views that bear it. All filter
// boxes of a view are collected each time, because narrow() replaces the earlier filter.
void QueryWindow::filter(const QString &control)
{
    for (ViewGrid *view : std::as_const(m_views)) {
        if (control.isEmpty() ? view == grid() : view->view().control == control)
            view->narrow(m_criteria->narrowing([view](const Criterion &box) { return filters(box, view); },
                                               m_criteria->texts()));
    }
    rowChanged();
    showSums();
}

void QueryWindow::sort()
{
    grid()->sortByButton();
}

void QueryWindow::find()
{
    if (!view().finds.isEmpty())
        findRow(*grid(), view().finds);
}

QStringList QueryWindow::sums() const
{
    return QStringList(QStringLiteral("共 %1 条").arg(grid()->rows().count())) + grid()->sums();
}

void QueryWindow::showSums()
{
    // A failure outranks the other two placeholders. A view that has not run, or was forgotten,
    // asks for a query and has no sums. After a run without rows sums() isn't called, so an
    // override can count on at least one row, but listNote() still is.
    const bool hasRun = grid()->lastRun().has_value();
    const QString whyEmpty = hasRun ? QStringLiteral("没有符合条件的记录") : QStringLiteral("选好条件后，请按【查询】");
    grid()->setPlaceholder(m_hasFailed ? NotRead : whyEmpty);
    if (!hasRun)
        return m_sums->clear();
    QStringList parts = grid()->rows().count() > 0 ? sums() : QStringList(QStringLiteral("共 0 条"));
    if (const QString note = listNote(); !note.isEmpty())
        parts << note;
    m_sums->setText(parts.join(Gap));
}

void QueryWindow::setHeading(const QString &text, const QString &costs)
{
    QStringList parts = {text, costsHidden() ? QString() : costs};
    // Empty parts go, so that no gap is left where a text is missing or the costs are hidden.
    parts.removeAll(QString());
    // The grid keeps the text, so each view gets its own heading back when it is shown again.
    grid()->setHeading(parts.join(Gap));
    showHeading();
}

void QueryWindow::showHeading()
{
    m_heading->setText(grid()->heading());
    m_heading->setVisible(!grid()->heading().isEmpty());
}

QString QueryWindow::subtitle() const
{
    QStringList parts = grid()->description();
    if (m_frame.headingNamesPeriod && grid()->lastRun())
        parts.removeAll(grid()->lastRun()->period.text());
    return parts.join(Gap);
}

bool QueryWindow::mayPrint() const
{
    return !m_frame.asksToPrint || ask(QStringLiteral("是否按当前选定的单据打印?"));
}

void QueryWindow::print()
{
    if (mayPrint() && grid()->currentRow() >= 0)
        printList(*grid(), windowTitle(), subtitle(), group(), listNote());
}

void QueryWindow::exportList(const Grid &grid, const QString &title, const QString &subtitle)
{
    wf_output(grid, title, subtitle);
}

void registerQuery(const QString &name, const QueryFrame &frame)
{
    // The lambda keeps its own copy of the frame, because it is called later, when the caller's
    // may be gone.
    registerWindow(name, [frame] { return new QueryWindow(frame); });
}
