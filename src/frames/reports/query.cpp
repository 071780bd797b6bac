#include "frames/reports/query.h"

#include "books/columns.h"
#include "books/session.h"
#include "frames/lists/find.h"
#include "frames/paper/printing.h"
#include "runtime/controls/questions.h"

#include <QHeaderView>
#include <QScreen>
#include <ranges>

namespace {

const QString Gap = QStringLiteral("　　");

QStringList words(const QString &text)
{
    return text.split(' ', Qt::SkipEmptyParts);
}

// That of the first view when none has the value.
int indexOf(const QList<QueryView> &views, QString QueryView::*field, const QString &value)
{
    const auto found = std::ranges::find(views, value, field);
    return found == views.end() ? 0 : int(found - views.begin());
}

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

// What tells the current row from the others, also after its document was amended: its number and line,
// or else its first column.
Conditions placeOf(const Grid &grid)
{
    const Rows &rows = grid.rows();
    Conditions result;
    for (const char *column : {"bh", "djbh", "idbh"}) {
        if (rows.column(column) >= 0)
            result << Condition{column, Condition::Equals, rows.cell(grid.currentRow(), column)};
    }
    const QString first = rows.columns().first().name;
    return result.isEmpty() ? Conditions{{first, Condition::Equals, rows.cell(grid.currentRow(), first)}} : result;
}

} // namespace

QList<Column> listColumns(const QString &names)
{
    return columns(QString(names).replace('$', costsHidden() ? "-" : ""));
}

QueryWindow::QueryWindow(const QueryFrame &frame)
    : m_frame(frame), m_criteria(new CriteriaBar(frame.hasPeriod, boxesOf(frame))), m_grids(new QStackedWidget),
      m_splitter(new QSplitter(Qt::Vertical))
{
    setWindowTitle(frame.title);
    if (!frame.modeCaption.isEmpty())
        m_criteria->choiceBox(frame.controls.mode)->setText(frame.views.first().mode);
    connect(m_criteria, &CriteriaBar::entered, this, &QueryWindow::query);
    connect(m_criteria, &CriteriaBar::filtered, this, &QueryWindow::filter);
    m_bar->addWidget(m_criteria);
    if (!frame.controls.query.isEmpty()) {
        QPushButton *run = button(frame.controls.query, QStringLiteral("查询(&Q)"));
        connect(run, &QPushButton::clicked, this, &QueryWindow::query);
        m_bar->addWidget(run);
    }
    m_bar->addStretch(1);

    for (const QueryView &view : frame.views) {
        auto *grid = new Grid(listColumns(view.columns));
        grid->setObjectName(view.control);
        grid->horizontalHeader()->setSortIndicator(-1, Qt::AscendingOrder);
        grid->setSortingEnabled(true);
        connect(grid, &Grid::currentRowChanged, this, [this] { rowChanged(); });
        connect(grid, &Grid::enterPressed, this, [this] { activate(); });
        connect(grid, &Grid::doubleClicked, this, [this] { activate(); });
        m_grids->addWidget(grid);
    }
    auto *list = new QWidget;
    auto *listLayout = new QVBoxLayout(list);
    listLayout->setContentsMargins({});
    listLayout->addWidget(m_grids);
    listLayout->addWidget(m_sums);
    m_splitter->setChildrenCollapsible(false);
    m_splitter->addWidget(list);
    m_splitter->setStretchFactor(0, 3);
    m_sums->setTextFormat(Qt::PlainText);
    m_sums->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed); // a long text doesn't widen the window

    if (!frame.hint.isEmpty()) {
        auto *hint = new HintLine(frame.hint);
        hint->setObjectName(frame.controls.hint);
        hint->setWordWrap(false);
        m_buttons->addWidget(hint);
    }
    m_buttons->addStretch(1);
}

void QueryWindow::addButton(const QString &name, const QString &text, const std::function<void()> &press)
{
    if (name.isEmpty())
        return;
    QPushButton *added = button(name, text);
    connect(added, &QPushButton::clicked, this, press);
    m_buttons->addWidget(added);
}

void QueryWindow::addPane(Grid *pane)
{
    m_splitter->addWidget(pane);
}

// Only when every constructor has added its own: Tab follows the order in which the window gets them.
void QueryWindow::assemble()
{
    const QueryControls &names = m_frame.controls;
    addButton(names.sort, QStringLiteral("排序(&S)"), [this] { sortByButton(); });
    addButton(names.find, QStringLiteral("查找(&F)"), [this] { findRow(*grid(), view().finds); });
    addButton(names.print, QStringLiteral("打印(&P)"), [this] { print(); });
    addButton(names.close, QStringLiteral("关闭(&C)"), [this] { close(); });
    auto *layout = new QVBoxLayout(this);
    layout->addLayout(m_bar);
    layout->addWidget(m_splitter, 1);
    layout->addLayout(m_buttons);
}

// As wide as its widest grid, where the screen has room.
QSize QueryWindow::sizeHint() const
{
    const int letter = fontMetrics().horizontalAdvance('0');
    int widest = letter * 90; // for the sums
    for (const Grid *grid : findChildren<Grid *>())
        widest = qMax(widest, grid->horizontalHeader()->length());
    const int margins = letter * 14; // with row numbers and scroll bar
    const QSize wished(qMax(widest + margins, Window::sizeHint().width()), fontMetrics().height() * 34);
    return wished.boundedTo(screen()->availableSize() * 0.95);
}

bool QueryWindow::open(const QString &)
{
    assemble();
    resize(sizeHint());
    say(QStringLiteral("选好条件后，请按“查询”。"));
    m_criteria->focus();
    if (m_frame.showsAllAtOpen)
        run(0, Period());
    return true;
}

Grid *QueryWindow::grid() const
{
    return static_cast<Grid *>(m_grids->currentWidget());
}

const QueryView &QueryWindow::view() const
{
    return m_frame.views[m_grids->currentIndex()];
}

int QueryWindow::askedView() const
{
    if (m_frame.modeCaption.isEmpty())
        return 0;
    return indexOf(m_frame.views, &QueryView::mode, m_criteria->text(m_frame.controls.mode));
}

Select QueryWindow::select(const Period &period) const
{
    return select(m_frame.views[askedView()], period);
}

Select QueryWindow::select(const QueryView &view, const Period &period) const
{
    Select result(view.from);
    for (const Record &values : {m_drilledRow, m_criteria->texts(), period.bounds(), Record{{"set", gs_cac_name}}})
        result.let(values);
    result.where(view.where);
    for (const QString &key : words(view.keys))
        result.where({key, Condition::Equals, m_drilledRow.value(key)});
    return result;
}

void QueryWindow::query()
{
    if (mayQuery())
        run(askedView(), m_criteria->period());
}

void QueryWindow::run(int index, const Period &period)
{
    const QueryView &view = m_frame.views[index];
    auto *grid = static_cast<Grid *>(m_grids->widget(index));
    Rows &rows = grid->rows();
    const Conditions place = placeOf(*grid);
    Select wanted = select(view, period);
    for (const Condition &condition : m_criteria->conditions(false))
        wanted.where(condition);
    {
        std::optional<WaitPopup> wait;
        if (!m_frame.wait.isEmpty())
            wait.emplace(m_frame.wait);
        wanted.load(rows, view.order);
        rows.setFilter({});
        finish(rows);
    }

    m_filtered.clear();
    m_asked = m_criteria->description(false);
    for (const QString &key : words(view.keys))
        m_asked << column(key).caption + QStringLiteral("：") + m_drilledRow.text(key);
    if ((view.from + view.where).contains(":from") && !period.text().isEmpty())
        m_asked.prepend(period.text());

    m_grids->setCurrentIndex(index);
    sortByHeading();
    grid->go(qMax(0, rows.find(place)));
    if (rows.count() == 0)
        rowChanged();
    queried();
    showSums();
}

void QueryWindow::activate()
{
    if (view().detail.isEmpty() || grid()->currentRow() < 0)
        return;
    const QString detail = view().detail;
    const Record row = grid()->rows().record(grid()->currentRow());
    if (auto *window = dynamic_cast<QueryWindow *>(openWindow(detail.section('.', 0, 0))))
        window->showDetail(detail.section('.', 1), row, m_criteria->period());
}

void QueryWindow::showDetail(const QString &control, const Record &row, const Period &period)
{
    m_drilledRow = row;
    m_criteria->setPeriod(period);
    run(indexOf(m_frame.views, &QueryView::control, control), period);
}

void QueryWindow::filter()
{
    m_filtered = m_criteria->description(true);
    grid()->rows().setFilter(m_criteria->conditions(true));
    sortByHeading();
    grid()->selectRow(0);
    rowChanged();
    showSums();
}

void QueryWindow::sortByButton()
{
    grid()->horizontalHeader()->setSortIndicator(-1, Qt::AscendingOrder);
    // The last column first: sorting keeps the order of equals.
    const QStringList columns = words(view().sorting);
    for (const QString &column : columns | std::views::reverse) {
        const bool descending = column.startsWith('-');
        grid()->rows().sortBy({column.mid(descending ? 1 : 0)}, descending ? Qt::DescendingOrder : Qt::AscendingOrder);
    }
}

void QueryWindow::sortByHeading()
{
    const QHeaderView *heading = grid()->horizontalHeader();
    grid()->rows().sort(heading->sortIndicatorSection(), heading->sortIndicatorOrder());
}

void QueryWindow::showSums()
{
    const Rows &rows = grid()->rows();
    if (rows.count() == 0)
        return say(QStringLiteral("没有符合条件的记录"));
    QStringList parts = {QStringLiteral("共 %1 条").arg(rows.count())};
    for (const Column &column : grid()->visibleColumns()) {
        if (column.kind == Kind::Number && column.places == 2)
            parts << column.caption + ' ' + rows.sum(column.name).text(2);
    }
    say(parts.join(Gap));
}

void QueryWindow::say(const QString &text)
{
    m_sums->setText(text);
}

QString QueryWindow::subtitle() const
{
    return (m_asked + m_filtered).join(Gap);
}

bool QueryWindow::mayPrint()
{
    return ask(QStringLiteral("是否按当前选定的单据打印?"));
}

void QueryWindow::print()
{
    if (mayPrint() && grid()->currentRow() >= 0)
        printList(*grid(), windowTitle(), subtitle());
}

void registerQuery(const QString &name, const QueryFrame &frame)
{
    registerWindow(name, [frame] { return new QueryWindow(frame); });
}
