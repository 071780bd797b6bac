/*
 * Fills the grid of one view and remembers what it was asked for. A run reads into a separate set
 * of rows, lets the caller complete them, and only then replaces the shown rows together with the
 * stored request, so an exception on the way changes nothing. The rows come from the view's own
 * function or from a select that gets the period, the boxes and the drilled row as named values.
 * Orders are lists of words that serve both SQL and sorting in memory.
 */
#include "frames/reports/queryview.h"

#include "books/columns.h"
#include "books/session.h"
#include "runtime/data/gaps.h"
#include "runtime/data/select.h"
#include "runtime/data/wrongname.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

// Spaces and commas both separate, and empty pieces are dropped: "rq, -bh" gives "rq" and "-bh".
QStringList words(const QString &text)
{
    static const QRegularExpression separator("[ ,]");
    return text.split(separator, Qt::SkipEmptyParts);
}

QString columnOf(const QString &word)
{
    return word.startsWith('-') ? word.mid(1) : word;
}

// The engines know no pinyin, so an order that holds a name is made in memory.
bool holdsName(const Rows &rows, const QString &order)
{
    // One such word is enough to move the whole order into memory. A word that is no column of the
    // grid doesn't count, so SQL may sort by columns that the grid lacks.
    return std::ranges::any_of(words(order), [&](const QString &word) {
        const QString name = columnOf(word);
        return rows.has(name) && rows.columns()[rows.column(name)].kind == Kind::Text && roleOf(name) != Role::Number;
    });
}

// Turns "rq,-bh" into "rq,bh desc".
QString sqlOrder(const QString &order)
{
    QStringList terms;
    for (const QString &word : words(order))
        terms << (word.startsWith('-') ? columnOf(word) + " desc" : word);
    return terms.join(',');
}

} // namespace

QList<Column> listColumns(const QString &names)
{
    // Each "$" becomes the "-" that hides a column, or vanishes for those who may see costs.
    return columns(QString(names).replace('$', costsHidden() ? "-" : ""));
}

ViewGrid::ViewGrid(const QueryView &view, QWidget *parent) : Grid(listColumns(view.columns), parent), m_view(view)
{
    setObjectName(view.control);
    for (const QString &word : words(view.sorting + ' ' + view.finds)) {
        if (!rows().has(columnOf(word)))
            throw WrongName("column", word);
    }
}

void ViewGrid::read(Rows &rows, const QueryRun &run, const Conditions &conditions) const
{
    // The function gets the whole run and reads the boxes itself, so the conditions below aren't
    // applied to its rows. Only the order is still made here.
    if (m_view.load) {
        m_view.load(rows, run);
        return sort(rows, m_view.order);
    }
    Select select(m_view.from);
    for (const Record &values : {run.origin, run.boxes, run.period.bounds(), Record{{"set", gs_cac_name}}})
        select.let(values);
    select.where(m_view.where);
    // The keys tie a detail to its row: each must equal the value that the origin holds under the
    // same name.
    for (const QString &key : words(m_view.keys))
        select.where({key, Condition::Equals, run.origin.value(key)});
    for (const Condition &condition : conditions)
        select.where(condition);
    if (!holdsName(rows, m_view.order))
        return select.load(rows, sqlOrder(m_view.order));
    select.load(rows, {});
    sort(rows, m_view.order);
}

void ViewGrid::run(const QueryRun &run, const Narrowing &asked, const std::function<void(Rows &)> &finish)
{
    QueryRun wanted = run;
    QStringList description = asked.words;
    for (const QString &key : words(m_view.keys)) {
        // The test looks at run.origin, because wanted.origin is no longer empty after the first
        // key.
        if (run.origin.isEmpty()) // The window was opened by itself, and not by drilling into a row.
            wanted.origin.set(key, QString());
        description << column(key).caption + QStringLiteral("：") + wanted.origin.text(key);
    }
    // The description names the period only if it can have mattered: the SQL contains :from, or a
    // function had the run at hand.
    const bool usesPeriod = m_view.load || (m_view.from + m_view.where).contains(":from");
    if (usesPeriod && !run.period.text().isEmpty())
        description.prepend(run.period.text());

    Rows fresh(rows().columns());
    read(fresh, wanted, asked.conditions);
    finish(fresh);

    // This must come before take(), while the grid still holds the old rows.
    const Conditions current = place();
    m_run = wanted;
    m_asked = description;
    m_filtered.clear();
    m_heading.clear();
    rows().take(fresh);
    // A place that isn't found again, or none at all, leads to the first row.
    setCurrentRow(current.isEmpty() ? 0 : qMax(0, rows().find(current)));
}

void ViewGrid::forget()
{
    // Without a last run, drill() does nothing and the window asks for a query again.
    m_run.reset();
    m_asked.clear();
    m_filtered.clear();
    m_heading.clear();
    rows().clear();
}

// Describes the current row so that it is found again, even after its document was amended: by its number
// and line, or else by its texts.
Conditions ViewGrid::place() const
{
    if (currentRow() < 0)
        return {};
    // A column with a document's number makes the texts irrelevant, so a changed name doesn't lose
    // the row. Amounts are never compared.
    Conditions numbers, texts;
    for (const Column &column : rows().columns()) {
        const Condition same = {column.name, Condition::Equals, rows().cell(currentRow(), column.name)};
        if (column.name == "bh" || column.name == "djbh" || column.name == "idbh")
            numbers << same;
        else if (column.kind == Kind::Text || column.kind == Kind::Moment)
            texts << same;
    }
    return numbers.isEmpty() ? texts : numbers;
}

void ViewGrid::narrow(const Narrowing &filter)
{
    m_filtered = filter.words;
    setFilter(filter.conditions);
}

void ViewGrid::sort(Rows &rows, const QString &order)
{
    QList<Rows::SortKey> keys;
    for (const QString &word : words(order))
        keys << Rows::SortKey{columnOf(word), word.startsWith('-') ? Qt::DescendingOrder : Qt::AscendingOrder};
    // An empty order leaves the rows as they came.
    if (!keys.isEmpty())
        rows.sortByKeys(keys);
}

QStringList ViewGrid::description() const
{
    QStringList result = m_asked + m_filtered;
    result.removeIf([this](const QString &part) { // The heading may say the same, with or without the caption.
        // For "caption：A" this is "A". The part is dropped if the heading contains it whole, or if
        // "A" is by itself one of the heading's parts between gaps. An "A" inside a longer part
        // isn't enough.
        const QString asked = part.section(QStringLiteral("："), 1);
        return m_heading.contains(part) || (!asked.isEmpty() && m_heading.split(Gap).contains(asked));
    });
    if (!m_heading.isEmpty())
        result << m_heading;
    return result;
}

QStringList ViewGrid::sums() const
{
    QStringList result;
    // Going by the visible columns keeps the sum of a hidden cost out as well.
    for (const Column &column : visibleColumns()) {
        if (column.summed)
            result << column.caption + ' ' + Rows::shown(column, rows().sum(column.name));
    }
    return result;
}
