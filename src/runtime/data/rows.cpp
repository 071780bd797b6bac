/*
 * Keeps the rows of a table in memory as a Qt model, fills them from records or a query, and saves
 * the edits. m_rows holds the rows themselves; m_order lists their positions in sorted order, and
 * m_shown those in sight, in the same order. The row numbers that callers and views use count
 * along m_shown. set marks changed cells and raises the row's status, and remove notes the ids of
 * stored rows; save writes both to the database and resets the marks only after the commit.
 */
#include "runtime/data/rows.h"

#include "runtime/data/pinyin.h"
#include "runtime/data/values.h"
#include "runtime/data/wrongname.h"

#include <QPointer>
#include <QRegularExpression>
#include <algorithm>
#include <numeric>

// Whether the text has the pattern somewhere in it, % standing for any letters and _ for one.
static bool contains(const QString &text, const QString &pattern)
{
    if (!pattern.contains('%') && !pattern.contains('_'))
        return text.contains(pattern, Qt::CaseInsensitive);
    static QString last;
    static QRegularExpression expression;
    // The expression is kept between calls, because a search tests one pattern against row after
    // row. A pattern that gets here is never empty, so the first one always differs from the
    // initial value of last.
    if (std::exchange(last, pattern) != pattern) {
        // escape puts a backslash before % but leaves _ alone, hence the two different
        // replacements: "a_5%" becomes "a.5.*".
        const QString form = QRegularExpression::escape(pattern).replace("\\%", ".*").replace('_', '.');
        expression = QRegularExpression(form, QRegularExpression::CaseInsensitiveOption |
                                                  QRegularExpression::DotMatchesEverythingOption);
    }
    return expression.match(text).hasMatch();
}

Rows::Rows(const QList<Column> &columns, QObject *parent) : QAbstractTableModel(parent), m_columns(columns)
{
    // record() hands this one list of names to each record it makes.
    m_names = std::make_shared<QStringList>();
    for (int i = 0; i < m_columns.size(); ++i) {
        m_index.insert(m_columns[i].name, i);
        *m_names << m_columns[i].name;
    }
}

int Rows::column(const QString &name) const
{
    const int c = m_index.value(name, -1);
    if (c < 0)
        throw WrongName("column", name);
    return c;
}

QVariant Rows::cell(int row, const QString &column) const
{
    // The name is looked up before the row is tested, so a wrong name throws even for a row out of
    // range.
    const int c = this->column(column);
    return row < 0 || row >= count() ? QVariant() : at(row).cells[c];
}

QString Rows::text(int row, const QString &column) const
{
    return cell(row, column).toString();
}

Decimal Rows::number(int row, const QString &column) const
{
    return numberIn(cell(row, column), column);
}

Record Rows::record(int row) const
{
    Record result;
    result.m_columns = m_names;
    result.m_values = at(row).cells;
    return result;
}

// Lists the cells that set has marked since the row was loaded or last saved. A cell that was
// changed and then changed back stays in, because set never takes a mark away.
Record Rows::changes(int row) const
{
    Record result;
    for (const int c : at(row).changed)
        result.set(m_columns[c].name, at(row).cells[c]);
    return result;
}

qint64 Rows::id(int row) const
{
    return at(row).id;
}

// Compares units because == on Decimals is false for null, while two empty number cells must count
// as the same here. For other kinds an invalid value differs from an empty text.
bool Rows::same(const QVariant &a, const QVariant &b)
{
    if (a.metaType() == QMetaType::fromType<Decimal>() && b.metaType() == a.metaType())
        return a.value<Decimal>().units() == b.value<Decimal>().units();
    return a.isValid() == b.isValid() && a.toString() == b.toString();
}

// Brings a value into the form that cells of this kind have, so that same and matches compare like
// with like. An empty integer stays invalid, while an empty text or moment becomes an empty
// string.
QVariant Rows::converted(int column, const QVariant &value) const
{
    switch (m_columns[column].kind) {
    case Kind::Number:
        return numberIn(value, m_columns[column].name);
    case Kind::Integer:
        return value.isNull() ? QVariant() : QVariant(integerIn(value, m_columns[column].name));
    case Kind::Moment:
        // The colons are needed, because Rows::stored hides the free function.
        if (value.typeId() == QMetaType::QDateTime)
            return ::stored(value.toDateTime());
        break;
    case Kind::Text:
        break;
    }
    return value.typeId() == QMetaType::QString ? value : value.toString();
}

void Rows::set(int row, const QString &column, const QVariant &value)
{
    const int c = this->column(column);
    if (row < 0 || row >= count())
        return;
    Row &target = m_rows[m_shown[row]];
    const QVariant fresh = converted(c, value);
    // Writing back an equal value, even one of another type, leaves the row unmarked and sends no
    // signal.
    if (same(target.cells[c], fresh))
        return;
    target.cells[c] = fresh;
    target.changed << c;
    // The status remembers whether the row is in the database yet: Changed leads to an update in
    // save, NewChanged to an insert. A row that already has one of these keeps it.
    if (target.status == Stored)
        target.status = Changed;
    else if (target.status == New)
        target.status = NewChanged;
    emit dataChanged(index(row, c), index(row, c));
}

void Rows::set(int row, const Record &values)
{
    const QStringList names = values.columns();
    for (int i = 0; i < names.size(); ++i)
        set(row, names[i], values.values()[i]);
}

void Rows::setShared(int row, const Record &values)
{
    const QStringList names = values.columns();
    for (int i = 0; i < names.size(); ++i) {
        if (has(names[i]))
            set(row, names[i], values.values()[i]);
    }
}

// Changes matching rows in m_rows, those hidden by the filter included. Status and marks stay as
// they are, so a rewrite alone gives save nothing to update. Values for columns the model lacks
// are passed over.
void Rows::rewrite(const Condition &where, const Record &values)
{
    const QList<int> places = placesIn(values.columns());
    for (int position = 0; position < m_rows.size(); ++position) {
        if (!matches(m_rows[position], {where}))
            continue;
        // This is -1 for a hidden row, which has no index to signal.
        const int row = int(m_shown.indexOf(position));
        for (int c = 0; c < m_columns.size(); ++c) {
            if (places[c] < 0)
                continue;
            m_rows[position].cells[c] = converted(c, values.values()[places[c]]);
            if (row >= 0)
                emit dataChanged(index(row, c), index(row, c));
        }
    }
}

int Rows::add(const Record &values)
{
    const int row = count();
    Row fresh;
    // Even empty cells go through converted, so that a number cell holds a null Decimal from the
    // start.
    for (int c = 0; c < m_columns.size(); ++c)
        fresh.cells << converted(c, QVariant());
    beginInsertRows({}, row, row);
    m_order << int(m_rows.size());
    m_shown << int(m_rows.size());
    m_rows << fresh;
    // The values are set only now, because set finds the row through m_shown and signals changes
    // to a row that views must already know. The new row comes last and is in sight whatever the
    // filter says.
    endInsertRows();
    set(row, values);
    return row;
}

void Rows::remove(int row)
{
    if (row < 0 || row >= count())
        return;
    const int position = m_shown[row];
    beginRemoveRows({}, row, row);
    // Only a row with an id is in the database. Its deletion waits for save.
    if (m_rows[position].id)
        m_deleted << m_rows[position].id;
    m_rows.removeAt(position);
    for (QList<int> *positions : {&m_order, &m_shown}) {
        positions->removeOne(position);
        // m_rows has closed the gap, so later positions move down by one: without position 1, the
        // order 2, 0, 1 becomes 1, 0.
        for (int &other : *positions) {
            if (other > position)
                --other;
        }
    }
    endRemoveRows();
}

void Rows::clear()
{
    // This deletes nothing from the database: replace also forgets the ids that remove has noted.
    // The filter stays in force.
    load({});
}

// Where an answer with these columns has each of ours, and last the id; -1 where it hasn't.
QList<int> Rows::placesIn(const QStringList &names) const
{
    QList<int> result;
    for (const Column &column : m_columns)
        result << int(names.indexOf(column.name));
    return result << int(names.indexOf(QLatin1String("id")));
}

// Takes a function from a place in the answer to its value, so that both forms of load build rows
// alike. A column that the answer lacks gets an empty cell, and a row without an id gets 0.
template<class Values>
Rows::Row Rows::stored(const QList<int> &places, const Values &value) const
{
    Row row;
    row.status = Stored;
    row.id = places.last() < 0 ? 0 : integerIn(value(places.last()), QStringLiteral("id"));
    row.cells.reserve(m_columns.size());
    for (int c = 0; c < m_columns.size(); ++c)
        row.cells << converted(c, places[c] < 0 ? QVariant() : value(places[c]));
    return row;
}

void Rows::load(const Records &stored)
{
    QList<Row> rows;
    rows.reserve(stored.size());
    // The places are worked out once, from the first record, so all the records must have the same
    // columns in the same order.
    const QList<int> places = placesIn(stored.isEmpty() ? QStringList() : stored.first().columns());
    for (const Record &record : stored)
        rows << this->stored(places, [&](int place) { return record.values()[place]; });
    replace(std::move(rows));
}

void Rows::load(const QString &sql, const QVariantList &values)
{
    QList<Row> rows;
    QList<int> places;
    database().read(sql, values, [&](const QStringList &names, const QSqlQuery &query) {
        // placesIn always adds an entry for the id, so the list is empty only before the first
        // row.
        if (places.isEmpty())
            places = placesIn(names);
        rows << stored(places, [&](int place) { return fromDatabase(query.value(place)); });
    });
    // The old rows are replaced only after the whole answer is read, so an error thrown on the way
    // leaves them in place.
    replace(std::move(rows));
}

// The rows come in the order given and any earlier sorting is lost, but the filter is applied to
// them at once.
void Rows::replace(QList<Row> &&rows)
{
    beginResetModel();
    m_rows = std::move(rows);
    m_deleted.clear();
    m_order.resize(m_rows.size());
    std::iota(m_order.begin(), m_order.end(), 0);
    showAll();
    endResetModel();
}

// Moves the rows over with their order, filter, marks and pending deletions, and leaves the other
// model empty. Cells are taken by position without conversion, so both models need the same
// columns.
void Rows::take(Rows &other)
{
    beginResetModel();
    m_rows = std::exchange(other.m_rows, {});
    m_order = std::exchange(other.m_order, {});
    m_shown = std::exchange(other.m_shown, {});
    m_deleted = std::exchange(other.m_deleted, {});
    m_filter = std::exchange(other.m_filter, {});
    endResetModel();
}

Rows::Status Rows::status(int row) const
{
    return at(row).status;
}

// A new row that nobody has filled in doesn't count, and save passes over it too.
bool Rows::hasChanges() const
{
    return !m_deleted.isEmpty() || std::any_of(m_rows.begin(), m_rows.end(), [](const Row &row) {
        return row.status == Changed || row.status == NewChanged;
    });
}

// Deletes first, so that an inserted row can reuse a unique value of a removed one. The model's
// own state isn't touched until the commit, so after a rollback the same changes can be saved
// again.
void Rows::save(const QString &table)
{
    for (const qint64 id : std::as_const(m_deleted))
        database().run("delete from " + table + " where id=?", {id});
    // Gets one id for each row in the order of m_rows, unsaved rows included, because the callback
    // matches them by position. Rows must therefore not be added, removed or edited between save
    // and the commit.
    QList<qint64> ids;
    for (const Row &row : std::as_const(m_rows)) {
        qint64 id = row.id;
        if (row.status == Changed || row.status == NewChanged) {
            Record fields;
            for (int c = 0; c < m_columns.size(); ++c) {
                // A new row writes all its stored columns, a changed one only those that were
                // marked, so an update leaves the other columns as the database has them.
                if (m_columns[c].stored && (row.status == NewChanged || row.changed.contains(c)))
                    fields.set(m_columns[c].name, row.cells[c]);
            }
            if (row.status == NewChanged)
                id = database().insert(table, fields);
            else if (!fields.isEmpty() &&
                     database().run("update " + table + " set " + fields.columns().join("=?,") + "=? where id=?",
                                    fields.values() + QVariantList{id}) != 1)
                throw DatabaseError(QStringLiteral("这一行已被删除，请重新打开窗口。"));
        }
        ids << id;
    }
    database().afterCommit([this, self = QPointer(this), ids] {
        // The model may be gone by the time of the commit.
        if (!self)
            return;
        m_deleted.clear();
        for (int i = 0; i < m_rows.size(); ++i) {
            m_rows[i].id = ids[i];
            // A row without an id wasn't written and keeps its status.
            if (!ids[i])
                continue;
            m_rows[i].status = Stored;
            m_rows[i].changed.clear();
        }
    });
}

// A wrong name must throw even while there are no rows to test.
void Rows::check(const Conditions &conditions) const
{
    for (const Condition &condition : conditions)
        column(condition.column);
}

// All conditions must hold, so an empty list matches every row.
bool Rows::matches(const Row &row, const Conditions &conditions) const
{
    return std::all_of(conditions.begin(), conditions.end(), [&](const Condition &condition) {
        const int c = column(condition.column);
        const QVariant &cell = row.cells[c];
        const QVariant value = converted(c, condition.value);
        const bool isNumber = m_columns[c].kind == Kind::Number;
        switch (condition.test) {
        case Condition::Equals:
            // Equals with an empty value finds empty number cells, since same takes two nulls as
            // equal.
            return same(cell, value);
        case Condition::Differs:
            // An empty number or integer cell doesn't count as different from anything, much as
            // null behaves in SQL.
            return isNumber ? cell.value<Decimal>() != value.value<Decimal>() : cell.isValid() && !same(cell, value);
        case Condition::EndsWith:
            // This test and the next use the value as it was given, because part of a text needn't
            // be a valid value of the column.
            return cell.toString().endsWith(condition.value.toString(), Qt::CaseInsensitive);
        case Condition::Contains:
            return contains(cell.toString(), condition.value.toString());
        case Condition::AtLeast:
            return isNumber ? cell.value<Decimal>() >= value.value<Decimal>() : cell.toString() >= value.toString();
        case Condition::Below:
            return isNumber ? cell.value<Decimal>() < value.value<Decimal>() : cell.toString() < value.toString();
        }
        return false;
    });
}

// Goes along m_order, so the rows in sight keep the sorting. It sends no signals: the callers wrap
// it in a model reset.
void Rows::showAll()
{
    m_shown.clear();
    m_shown.reserve(m_rows.size());
    for (const int position : std::as_const(m_order)) {
        if (m_filter.isEmpty() || matches(m_rows[position], m_filter))
            m_shown << position;
    }
}

void Rows::setFilter(const Conditions &conditions)
{
    // Comes before the reset begins, so a wrong name throws with the model unchanged.
    check(conditions);
    beginResetModel();
    m_filter = conditions;
    showAll();
    endResetModel();
}

// Gives every row, shown or not, a number that sorts as its cell in this column does.
QList<qint64> Rows::sortKeys(int column) const
{
    const Kind kind = m_columns[column].kind;
    QList<qint64> keys;
    keys.reserve(m_rows.size());
    if (kind == Kind::Number || kind == Kind::Integer) {
        // A null number has the lowest units, so it comes first.
        for (const Row &row : m_rows)
            keys << (kind == Kind::Number ? row.cells[column].value<Decimal>().units()
                                          : row.cells[column].toLongLong());
        return keys;
    }
    QStringList texts;
    texts.reserve(m_rows.size());
    for (const Row &row : m_rows)
        texts << row.cells[column].toString();
    // Equal texts share a rank, which lets the next sort key decide between them.
    for (const int rank : pinyinRanks(texts))
        keys << rank;
    return keys;
}

void Rows::sortBy(const QStringList &columns, Qt::SortOrder order)
{
    QList<SortKey> keys;
    for (const QString &name : columns)
        keys << SortKey{name, order};
    sortByKeys(keys);
}

void Rows::sortByKeys(const QList<SortKey> &keys)
{
    QList<QList<qint64>> ranks;
    for (const SortKey &key : keys) {
        // All keys are worked out before the layout signal, so a wrong name throws while nothing
        // has been moved.
        ranks << sortKeys(column(key.column));
        if (key.order == Qt::DescendingOrder) // The complement turns the order round and can't overflow.
            std::ranges::transform(ranks.last(), ranks.last().begin(), std::bit_not());
    }
    emit layoutAboutToBeChanged();
    // Rows with equal keys keep their earlier order. Hidden rows are sorted along, so they are in
    // place when the filter is lifted.
    std::stable_sort(m_order.begin(), m_order.end(), [&](int a, int b) {
        for (const QList<qint64> &rank : std::as_const(ranks)) {
            if (rank[a] != rank[b])
                return rank[a] < rank[b];
        }
        return false;
    });
    // The filter isn't applied anew, because a row that was edited or added stays in sight.
    const QList<int> before = std::exchange(m_shown, {});
    QList<bool> isShown(m_rows.size());
    for (const int position : before)
        isShown[position] = true;
    std::ranges::copy_if(m_order, std::back_inserter(m_shown), [&](int position) { return isShown[position]; });
    // Selections and the current cell rest on persistent indexes. The old row number gives the
    // position through before, and since m_rows itself hasn't moved, that position leads to the
    // new row number.
    for (const QModelIndex &old : persistentIndexList())
        changePersistentIndex(old, index(rowAt(before[old.row()]), old.column()));
    emit layoutChanged();
}

// Searches only the rows in sight, starting with from itself. To go on after a hit, pass its row
// plus one; -1 means there are no more.
int Rows::find(const Conditions &conditions, int from) const
{
    check(conditions);
    for (int row = from; row < count(); ++row) {
        if (matches(at(row), conditions))
            return row;
    }
    return -1;
}

Decimal Rows::sum(const QString &column) const
{
    const int c = this->column(column);
    Decimal result = 0;
    // Adds up the rows in sight. An empty cell counts as 0, because a single null would make the
    // whole sum null. A sum that overflows becomes null and stays so.
    for (int row = 0; row < count(); ++row)
        result += numberIn(at(row).cells[c], column).orZero();
    return result;
}

QString Rows::shown(const Column &column, const QVariant &value)
{
    return column.kind == Kind::Number && column.places == 2 ? value.value<Decimal>().amountText()
                                                             : plain(column, value);
}

QString Rows::plain(const Column &column, const QVariant &value)
{
    if (column.kind == Kind::Number) {
        const Decimal number = value.value<Decimal>();
        // With AtLeastTwo, 1.5 is written "1.50", while a number with more decimals falls through.
        // So does null, which equals nothing, and it comes out as an empty text.
        if (column.places == Column::AtLeastTwo && number == number.rounded(2))
            return number.text(2);
        return column.places < 0 ? number.text() : number.text(column.places);
    }
    // Seconds and midnight tell nobody anything.
    if (column.kind == Kind::Moment)
        return value.toString().endsWith(" 00:00:00") ? value.toString().left(10) : value.toString().left(16);
    return value.toString();
}

// Turns typed text into a cell value; an invalid result means that the text is refused.
QVariant Rows::typed(const Column &column, const QString &text)
{
    switch (column.kind) {
    case Kind::Number: {
        const Decimal number = Decimal::parse(text).rounded(column.places < 0 ? 6 : column.places); // as it is shown
        // Written with "not at least" instead of "below", because a comparison with null is false:
        // a column whose limit is null then has no limit.
        const bool isTaken = number.isInRange() && !(number >= column.below);
        // Blank text gives a valid value that holds a null number, so a number cell can be
        // emptied.
        return isTaken || text.trimmed().isEmpty() ? QVariant(number) : QVariant();
    }
    case Kind::Integer: {
        bool isNumber = false;
        const qint64 number = text.normalized(QString::NormalizationForm_KC).trimmed().toLongLong(&isNumber);
        // toLongLong refuses fractions, and parse is there only to apply the same range as for
        // numbers.
        return isNumber && Decimal::parse(text).isInRange() ? QVariant(number) : QVariant();
    }
    case Kind::Moment: {
        // Normalizing comes first, so that full-width slashes are replaced as well.
        const QString day = text.normalized(QString::NormalizationForm_KC).replace('/', '-').trimmed();
        for (const char *form : {"yyyy-M-d hh:mm:ss", "yyyy-M-d hh:mm", "yyyy-M-d"}) {
            const QDateTime moment = QDateTime::fromString(day, form);
            if (moment.isValid())
                return ::stored(moment);
        }
        return {};
    }
    case Kind::Text:
        break;
    }
    return column.only.isEmpty() || column.only.contains(text) ? text : QVariant();
}

int Rows::rowCount(const QModelIndex &parent) const
{
    // A table's cells have no children, so Qt expects 0 for any valid parent.
    return parent.isValid() ? 0 : count();
}

int Rows::columnCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : int(m_columns.size());
}

QVariant Rows::data(const QModelIndex &index, int role) const
{
    if (!hasIndex(index.row(), index.column()))
        return {};
    const Column &column = m_columns[index.column()];
    switch (role) {
    case Qt::DisplayRole:
        return shown(column, at(index.row()).cells[index.column()]);
    case Qt::EditRole:
        return plain(column, at(index.row()).cells[index.column()]);
    case Qt::TextAlignmentRole:
        return int((column.kind == Kind::Number || column.kind == Kind::Integer ? Qt::AlignRight : Qt::AlignLeft) |
                   Qt::AlignVCenter);
    default:
        return {};
    }
}

QVariant Rows::headerData(int section, Qt::Orientation orientation, int role) const
{
    const bool isRow = orientation == Qt::Vertical;
    // Row headers number the rows in sight from 1, so they don't follow a row when it is sorted.
    if (role != Qt::DisplayRole || section < 0 || section >= (isRow ? count() : m_columns.size()))
        return {};
    return isRow ? QVariant(section + 1) : QVariant(m_columns[section].caption);
}

Qt::ItemFlags Rows::flags(const QModelIndex &index) const
{
    // Cells aren't marked editable, so views don't open editors on them by themselves.
    return index.isValid() ? Qt::ItemIsEnabled | Qt::ItemIsSelectable : Qt::NoItemFlags;
}
