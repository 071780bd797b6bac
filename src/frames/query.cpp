/*
 * Builds a list window from a QueryFrame: boxes that narrow the rows, a main grid, optional lower
 * grids for the current document, and buttons that act on it. A query runs from query() through
 * load(), which turns the boxes' texts into one SQL statement, and then restores the sorting and
 * the current document. Moving to another row makes showPanes() read that document's lines, and a
 * reset of the rows renews the sums. Reopening, deleting and printing start from the current row
 * through number() and kind(), so their results change as soon as the current row does.
 */
#include "frames/query.h"

#include "books/names.h"
#include "books/tables.h"
#include "frames/find.h"
#include "frames/printing.h"
#include "runtime/questions.h"
#include "runtime/saving.h"

#include <QCompleter>
#include <QHeaderView>
#include <QRegularExpression>
#include <QShortcut>
#include <QSplitter>

namespace {

// A text as part of a pattern: its own % and _ are just letters.
QString containing(QString text)
{
    // The "!" has to be doubled first, or the ones put before % and _ would be doubled as well.
    // "50%" becomes "50!%" and is returned as "%50!%%". An empty text gives "%%", which matches
    // any text that isn't null.
    for (const char *sign : {"!", "%", "_"})
        text.replace(sign, QString("!") + sign);
    return '%' + text + '%';
}

QString contains(const QString &column, const QString &value)
{
    // Both sides are lowered, so case doesn't count. The escape sign must be the one that
    // containing() puts in, and value is a placeholder, not the text itself.
    return "lower(" + column + ") like lower(" + value + ") escape '!'";
}

// Named values (":from") in the order in which the text has them.
QVariantList bind(QString &sql, const QHash<QString, QVariant> &named)
{
    static const QRegularExpression name(":([a-z]\\w*)");
    QVariantList values;
    // The search goes on from where the "?" now stands, because each replacement shifts what
    // follows. "a=:set and b<:to" becomes "a=? and b<?" with the values of set and to. A name used
    // twice adds its value twice, and an unknown name adds an invalid QVariant.
    for (auto match = name.match(sql); match.hasMatch(); match = name.match(sql, match.capturedStart())) {
        values << named.value(match.captured(1));
        sql.replace(match.capturedStart(), match.capturedLength(), "?");
    }
    return values;
}

} // namespace

// The flag serves twice: as the caption of the box and to select the party names it offers.
Criterion partyBox(const QString &control, const QString &flag)
{
    return {control, flag, [flag] { return namesOf(Role::Party, flag); }, "khmc"};
}

Criterion goodsBox(const QString &control, Condition::Test test)
{
    return {control, QStringLiteral("商品名称"), [] { return namesOf(Role::Goods); }, "spmc", test};
}

QueryWindow::QueryWindow(const QueryFrame &frame) : m_frame(frame), m_grid(new Grid(columns(frame.columns)))
{
    setWindowTitle(frame.title);
    m_first->setObjectName("uo_1");
    m_last->setObjectName("uo_2");
    m_grid->setObjectName("dw_1");
    // Enabling sorting sorts at once by the indicator's column. Section -1 stands for no column,
    // so the rows keep the order of the select until a heading is clicked.
    m_grid->horizontalHeader()->setSortIndicator(-1, Qt::AscendingOrder);
    m_grid->setSortingEnabled(true);

    auto *grids = new QSplitter(Qt::Vertical);
    grids->setChildrenCollapsible(false);
    auto *list = new QWidget;
    auto *listLayout = new QVBoxLayout(list);
    listLayout->setContentsMargins({});
    listLayout->addWidget(m_grid);
    // The grids and m_sums are created without a parent. The layout or splitter that takes them in
    // gives them one, and with it an owner.
    listLayout->addWidget(m_sums);
    grids->addWidget(list);
    for (const Pane &pane : frame.panes) {
        auto *lines = new Grid(columns(pane.columns));
        lines->setObjectName(pane.control);
        // The order must stay that of frame.panes, because showPanes() finds the Pane of a grid by
        // the same index.
        m_panes << lines;
        grids->addWidget(lines);
    }
    grids->setStretchFactor(0, 3);
    // The cost columns are hidden in the lower grids too. showSums() goes through the visible
    // columns, so a hidden cost isn't given away by its total either.
    for (Grid *grid : QList<Grid *>{m_grid} + m_panes)
        grid->setColumnsHidden(frame.costs.split(' '), costsHidden());

    auto *layout = new QVBoxLayout(this);
    auto *criteria = new QHBoxLayout;
    addCriteria(criteria);
    layout->addLayout(criteria);
    layout->addWidget(grids, 1);
    auto *buttons = new QHBoxLayout;
    addButtons(buttons);
    layout->addLayout(buttons);
    resize(fontMetrics().horizontalAdvance('0') * 166, fontMetrics().height() * 34);

    connect(&m_grid->rows(), &Rows::modelReset, this, &QueryWindow::showSums);
    connect(m_grid, &Grid::currentRowChanged, this, &QueryWindow::showPanes);
    connect(m_grid, &Grid::enterPressed, this, [this] { activate(); });
    connect(m_grid, &Grid::doubleClicked, this, [this] { activate(); });
}

void QueryWindow::addCriteria(QBoxLayout *bar)
{
    if (m_frame.hasPeriod) {
        bar->addWidget(caption(QStringLiteral("日期"), m_first));
        bar->addWidget(m_first);
        bar->addWidget(caption(QStringLiteral("至"), m_last));
        bar->addWidget(m_last);
    }
    // Both boxes are children of the window from the start, so without a period they would appear
    // outside the bar unless hidden. load() reads their dates even then.
    m_first->setVisible(m_frame.hasPeriod);
    m_last->setVisible(m_frame.hasPeriod);
    for (const Criterion &criterion : m_frame.criteria) {
        auto *box = new ChoiceBox(nullptr, criterion.freeText);
        box->setObjectName(criterion.control);
        box->setMinimumContentsLength(16);
        // What is typed narrows the names offered, and stays what is asked for.
        if (criterion.freeText) {
            auto *names = new QCompleter(box->model(), box);
            names->setFilterMode(Qt::MatchContains);
            names->setCaseSensitivity(Qt::CaseInsensitive);
            box->setCompleter(names);
        }
        connect(box, &ChoiceBox::enterPressed, this, &QueryWindow::query);
        bar->addWidget(caption(criterion.caption, box));
        bar->addWidget(box);
    }
    auto *run = button(m_frame.controls.query, QStringLiteral("查询(&Q)"));
    connect(run, &QPushButton::clicked, this, &QueryWindow::query);
    bar->addWidget(run);
    bar->addStretch(1);
    if (m_frame.types.isEmpty())
        return;
    auto *sought = new EditBox;
    sought->setObjectName("find");
    sought->setPlaceholderText(QStringLiteral("查找单号、单位或商品"));
    sought->setMinimumWidth(fontMetrics().horizontalAdvance('0') * 26);
    sought->setToolTip("Ctrl+F");
    // Enter pressed again on the same text goes on to the next match, because find() remembers
    // what was sought last.
    connect(sought, &EditBox::enterPressed, this, [this, sought] { find(sought->text()); });
    connect(new QShortcut(QKeySequence::Find, this), &QShortcut::activated, sought, [sought] {
        sought->setFocus();
        sought->selectAll();
    });
    bar->addWidget(sought);
}

void QueryWindow::addButtons(QBoxLayout *bar)
{
    const QueryControls &names = m_frame.controls;
    if (!names.hint.isEmpty()) {
        auto *hint = new HintLine(QStringLiteral("提示：双击单据，可以打开修改。"));
        hint->setObjectName(names.hint);
        hint->setWordWrap(false);
        bar->addWidget(hint);
    }
    bar->addStretch(1);
    // What a button calls is looked up when it is pressed, so an override of reopen(), remove() or
    // print() in a derived window takes effect although this constructor connects the button.
    const auto add = [&](const QString &name, const char *text, const std::function<void()> &press) {
        if (name.isEmpty())
            return;
        QPushButton *added = button(name, QString::fromUtf8(text));
        connect(added, &QPushButton::clicked, this, press);
        bar->addWidget(added);
    };
    if (!m_frame.types.isEmpty()) {
        add(names.reopen, "修改(&M)", [this] { reopen(); });
        add(names.remove, "删除(&D)", [this] { remove(); });
    }
    add(names.sort, "排序(&S)", [this] { m_grid->rows().sortBy(m_frame.sorting.split(' ')); });
    add(names.find, "查找(&F)", [this] { findRow(*m_grid, m_frame.finds); });
    add(names.print, "打印(&P)", [this] { print(); });
    add(names.close, "关闭(&C)", [this] { close(); });
}

bool QueryWindow::open(const QString &)
{
    // Only the choices are read here. No rows are loaded, so the list stays empty until query()
    // runs.
    for (const Criterion &criterion : m_frame.criteria) {
        if (criterion.choices)
            box(criterion.control)->setChoices(criterion.choices());
    }
    if (!m_frame.criteria.isEmpty())
        box(m_frame.criteria.last().control)->setFocus();
    return true;
}

void QueryWindow::load(Rows &rows)
{
    // The period is half open, so times on the last day count. From 1 to 31 March it asks for rq
    // from 1 March 00:00 and before 1 April 00:00, which includes a row of 17:30 on the 31st.
    QHash<QString, QVariant> values = {{"set", gs_cac_name},
                                       {"from", stored(firstDay().startOfDay())},
                                       {"to", stored(lastDay().addDays(1).startOfDay())}};
    QStringList conditions;
    // A select in brackets applies :set and the period where it needs them. Adding the conditions
    // here as well would require cac_name and rq among its result columns.
    const bool chooses = m_frame.from.startsWith('(');
    if (!chooses)
        conditions << "cac_name=:set";
    if (!chooses && m_frame.hasPeriod)
        conditions << "rq>=:from"
                   << "rq<:to";
    for (const Criterion &criterion : m_frame.criteria) {
        const QString asked = text(criterion.control);
        const bool whole = criterion.test == Condition::Equals;
        // An empty box gives a value too, because a select in brackets may name it. The control's
        // name becomes the placeholder, so it must be a lowercase letter followed by letters,
        // digits or underscores, or bind() won't recognise it.
        values.insert(criterion.control, whole ? asked : containing(asked));
        if (!asked.isEmpty() && !criterion.column.isEmpty())
            conditions << (whole ? criterion.column + "=:" + criterion.control
                                 : contains(criterion.column, ':' + criterion.control));
    }
    QStringList names;
    for (const Column &column : rows.columns())
        names << column.name;
    // The columns are selected by the names the grid gives them, so each must exist in the table,
    // view or select. The alias q gives a select in brackets the name that many databases demand.
    QString sql = "select " + names.join(',') + " from " + m_frame.from + " q";
    if (!conditions.isEmpty())
        sql += " where " + conditions.join(" and ");
    sql += " order by " +
           (m_frame.order.isEmpty() ? "rq," + QString(names.contains("djbh") ? "djbh" : "bh") : m_frame.order);
    // bind() also rewrites sql, so it needs a statement of its own: the order in which the
    // arguments of one call are evaluated isn't fixed.
    const QVariantList bound = bind(sql, values);
    rows.load(sql, bound);
}

void QueryWindow::query()
{
    if (!mayQuery())
        return;
    const QString before = number();
    Rows &rows = m_grid->rows();
    {
        // The popup lives as long as this block, so it goes away once the rows are there, and also
        // when load() throws.
        std::optional<WaitPopup> wait;
        if (!m_frame.wait.isEmpty())
            wait.emplace(m_frame.wait);
        load(rows);
    }
    const QHeaderView *heading = m_grid->horizontalHeader();
    // The rows arrive in the order of the select, so the sorting chosen in the heading is applied
    // again. This moves rows and must happen before the former document is looked up.
    rows.sort(heading->sortIndicatorSection(), heading->sortIndicatorOrder());
    // A document that is no longer listed is found at -1, which qMax() turns into the first row.
    m_grid->go(qMax(0, before.isEmpty() ? 0 : rows.find({{numberColumn(), Condition::Equals, before}})));
    // An empty list has no row that could become current, so the panes are cleared by a direct
    // call.
    if (rows.count() == 0)
        showPanes();
    queried();
}

void QueryWindow::showPanes()
{
    const DocumentKind *kind = this->kind();
    for (int i = 0; i < m_panes.size(); ++i) {
        Rows &rows = m_panes[i]->rows();
        if (!kind || number().isEmpty()) {
            rows.clear();
            continue;
        }
        const Table &lines = table(m_frame.panes[i].table.isEmpty() ? kind->lines : m_frame.panes[i].table);
        rows.load("select * from " + lines.name + " where cac_name=? and " + lines.numberColumn() +
                      "=? order by idbh, id",
                  {gs_cac_name, number()});
    }
}

void QueryWindow::showSums()
{
    const Rows &rows = m_grid->rows();
    QStringList parts = {rows.count() ? QStringLiteral("共 %1 条").arg(rows.count())
                                      : QStringLiteral("没有符合条件的记录")};
    // Only numbers with two decimal places are added up. Three rows with one such column show "共 3
    // 条", then its caption and total; an empty list shows its message alone.
    for (const Column &column : m_grid->visibleColumns()) {
        if (rows.count() && column.kind == Kind::Number && column.places == 2)
            parts << column.caption + ' ' + rows.sum(column.name).text(2);
    }
    m_sums->setText(parts.join(QStringLiteral("　　")));
}

QString QueryWindow::numberColumn() const
{
    // "djbh" wins when a list has both columns. The default order in load() makes the same choice.
    return m_grid->rows().column("djbh") < 0 ? "bh" : "djbh";
}

QString QueryWindow::number() const
{
    return m_grid->rows().text(m_grid->currentRow(), numberColumn());
}

const DocumentKind *QueryWindow::kind() const
{
    // With "*" the kind can differ from row to row, so a result holds only for the row that was
    // current. The first kind that has the type is taken.
    const QString types = m_frame.types == "*" ? m_grid->rows().text(m_grid->currentRow(), "types") : m_frame.types;
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.types.contains(types))
            return &kind;
    }
    return nullptr;
}

void QueryWindow::reopen()
{
    const DocumentKind *kind = this->kind();
    const bool any = !number().isEmpty();
    // The order matters: with refusesFirst and no document, mayChange() still runs and can refuse,
    // and only the last test stops the opening.
    if (!kind || !(any || m_frame.refusesFirst) || !mayChange(*kind) || !any)
        return;
    if (isStored(*kind, number())) // another window may have deleted it
        openWindow(kind->amendWindow, number());
}

void QueryWindow::remove()
{
    const DocumentKind *kind = this->kind();
    const bool any = !number().isEmpty();
    // A missing right is told also when there is nothing to delete, unless it takes two rights.
    if (!kind || !(any || !kind->needsModifyRight) || !mayChange(*kind) || !any)
        return;
    if (!ask(QStringLiteral("您确定要删除%1 %2 ？").arg(kind->paper, number())))
        return;
    // An editor left open on it would bring it back with its next save.
    Window *editor = liveWindow(kind->amendWindow);
    // Only an editor that shows this very document is closed. If it refuses to close, nothing is
    // deleted.
    if (editor && editor->parameter() == number() && !editor->close())
        return;
    if (!trySave([&] { deleteDocument(*kind, number()); }, QStringLiteral("删除失败!")))
        return;
    if (!kind->deleted.isEmpty())
        tell(kind->deleted);
    m_grid->rows().remove(m_grid->currentRow()); // its neighbour is the current one now
    // query() starts by noting the current number. With the deleted row still listed, it would
    // look for a document that is gone and jump to the first row.
    query();
}

void QueryWindow::print()
{
    const DocumentKind *kind = this->kind();
    if (m_grid->currentRow() < 0 || !ask(m_frame.printAsks.isEmpty() ? QStringLiteral("是否按当前选定的单据打印?")
                                                                     : m_frame.printAsks.arg(number())))
        return;
    // A frame with printAsks lets the user choose a form, one with panes prints the document with
    // its lines, and any other prints the list itself.
    if (!m_frame.printAsks.isEmpty())
        choose("w_printchoose", {{"types", kind->name}, {"bh", number()}});
    else if (!m_panes.isEmpty())
        printDocument(kind->name, number(), true);
    else
        printList(*m_grid, windowTitle(), subtitle());
}

QString QueryWindow::subtitle() const
{
    QStringList parts;
    if (m_frame.hasPeriod)
        parts << QStringLiteral("%1 至 %2").arg(firstDay().toString(Qt::ISODate), lastDay().toString(Qt::ISODate));
    for (const Criterion &criterion : m_frame.criteria) {
        if (!text(criterion.control).isEmpty())
            parts << criterion.caption + QStringLiteral("：") + text(criterion.control);
    }
    return parts.join(QStringLiteral("　　"));
}

bool QueryWindow::find(const QString &text)
{
    const Rows &rows = m_grid->rows();
    // An exact number comes first, so a complete number doesn't stop at a row whose names merely
    // contain it.
    int found = rows.find({{numberColumn(), Condition::Equals, text}});
    if (found < 0 && !text.isEmpty()) {
        const QSet<QString> documents = documentsWith(text);
        const auto matches = [&](int row) {
            return rows.text(row, "khmc").contains(text, Qt::CaseInsensitive) ||
                   rows.text(row, "spmc").contains(text, Qt::CaseInsensitive) ||
                   documents.contains(rows.text(row, numberColumn()));
        };
        // The same text goes on below the current row and wraps round. With five rows and row 3
        // current, the order is 4, 0, 1, 2, 3, so a sole match is found again. Another text starts
        // at row 0.
        const int first = text == m_sought ? m_grid->currentRow() + 1 : 0;
        for (int i = 0; i < rows.count() && found < 0; ++i) {
            const int row = (first + i) % rows.count();
            if (matches(row))
                found = row;
        }
    }
    m_sought = text;
    // This replaces an earlier message that nothing was found, so it must come before the new
    // message is set.
    showSums();
    if (found >= 0)
        m_grid->go(found);
    else
        m_sums->setText(QStringLiteral("没有找到“%1”").arg(text));
    return found >= 0;
}

// The numbers of the documents listed that have such goods in their lines, and perhaps of others.
QSet<QString> QueryWindow::documentsWith(const QString &goods) const
{
    const DocumentKind *kind = this->kind();
    const Rows &rows = m_grid->rows();
    // An empty list has to leave here, because the smallest and largest numbers are dereferenced
    // below.
    if (!kind || kind->lines.isEmpty() || rows.count() == 0)
        return {};
    const QString number = table(kind->lines).numberColumn();
    QStringList listed;
    for (int row = 0; row < rows.count(); ++row)
        listed << rows.text(row, numberColumn());
    // Two bounds stand in for a long list of numbers. Unlisted documents between them may come
    // back too, which does no harm, as find() only tests rows that are listed.
    const auto [first, last] = std::minmax_element(listed.begin(), listed.end());
    const QStringList found =
        database().texts("select distinct " + number + " from " + kind->lines + " where cac_name=? and " + number +
                             " between ? and ? and " + contains("spmc", "?"),
                         {gs_cac_name, *first, *last, containing(goods)});
    return QSet<QString>(found.begin(), found.end());
}

void registerQuery(const QString &name, const QueryFrame &frame)
{
    // The lambda keeps its own copy of the frame, so the caller's may go, and each opening builds
    // a new window from it.
    registerWindow(name, [frame] { return new QueryWindow(frame); });
}
