#pragma once

#include "runtime/data/database.h"

#include <QAbstractTableModel>

enum class Kind { Text, Number, Integer, Moment };

// Describes a column: the type of its values and how a grid shows them.
struct Column {
    static constexpr int AtLeastTwo = -2; // A price shows two places, and more where it has them.

    QString name;
    QString caption = {};
    Kind kind = Kind::Text;
    int places = -1;       // A number shows this many decimals; -1 drops trailing zeros.
    int width = 0;         // The width counts characters; 0 takes the default of the kind.
    bool summed = false;   // A list gives its sum on screen, on paper and in a workbook.
    bool readOnly = false; // The user cannot edit the column.
    bool hidden = false;
    bool stored = true;    // save() writes the column to the table.
    QStringList only = {}; // The user may enter only these texts; an empty list allows any.
    Decimal below = {};    // The user may enter only numbers below this one; null allows any.
    QString tooLarge = {}; // This message refuses the others.
    bool isCode = false;   // The text is of no use when it is cut off, like the number of a document.
    bool scanned = false;  // Barcodes are scanned into the column, so no input method may take their letters.
};

struct Condition {
    // Differs never holds for a null. EndsWith takes every letter as it is.
    // Contains ignores case and takes % and _ as wildcards.
    enum Test { Equals, Differs, Contains, EndsWith, AtLeast, Below };
    QString column;
    Test test = Equals;
    QVariant value;
};
using Conditions = QList<Condition>; // A row must meet all of them.

// Holds the rows of a table in memory and tracks the user's unsaved changes. Row numbers count the visible rows
// only. Rows that a filter hides are still saved.
class Rows : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum Status { Stored, Changed, New, NewChanged };

    explicit Rows(const QList<Column> &columns, QObject *parent = nullptr);

    const QList<Column> &columns() const { return m_columns; }
    bool has(const QString &column) const { return m_index.contains(column); }
    // Returns the column's position. An unknown name throws WrongName, here and in all functions below.
    int column(const QString &name) const;
    int count() const { return int(m_shown.size()); }

    QVariant cell(int row, const QString &column) const;
    QString text(int row, const QString &column) const;
    Decimal number(int row, const QString &column) const;
    Record record(int row) const;
    Record changes(int row) const; // Returns the cells that were changed and are not saved yet.
    qint64 id(int row) const;

    // Sets a cell and marks the row as changed if the value differs. The grid repaints but does not emit
    // cellEdited.
    void set(int row, const QString &column, const QVariant &value);
    void set(int row, const Record &values);
    void setShared(int row, const Record &values); // Ignores the fields that are not columns here.
    // Applies a change that the database already holds to all matching rows, including hidden ones. It does not
    // mark them as changed.
    void rewrite(const Condition &where, const Record &values);
    int add(const Record &values = {}); // Appends a row, which counts as unchanged if it has no values.
    void remove(int row);
    void clear(); // Drops all rows and all pending changes.
    void load(const Records &stored);
    void load(const QString &sql, const QVariantList &values); // This is the fast way to load a long list.

    void take(Rows &other); // Takes over the rows, order and filter of another list with the same columns.

    Status status(int row) const;
    bool hasChanges() const; // Is true if a row was changed or a stored row was deleted.
    // Writes the pending changes within the current transaction. The rows count as stored once it commits. An
    // update writes only the changed columns, because another user may have changed the others meanwhile.
    void save(const QString &table);

    void setFilter(const Conditions &conditions); // The rows keep their order.
    // A row's position stays the same under any filter and order. A hidden row has the row number -1.
    int position(int row) const { return m_shown.value(row, -1); }
    int rowAt(int position) const { return int(m_shown.indexOf(position)); }
    // Texts sort by pinyin. Rows that are equal in these columns keep their order.
    void sortBy(const QStringList &columns, Qt::SortOrder order = Qt::AscendingOrder);
    struct SortKey {
        QString column;
        Qt::SortOrder order = Qt::AscendingOrder;
    };
    void sortByKeys(const QList<SortKey> &keys);                // Sorts with a direction for each column.
    int find(const Conditions &conditions, int from = 0) const; // Returns -1 if no row matches.
    Decimal sum(const QString &column) const;                   // Sums the visible rows and skips nulls.

    // shown() formats a value for reading, with the thousands of an amount grouped, and plain() for editing.
    // typed() parses the user's text and returns an invalid QVariant if the column cannot hold it.
    static QString shown(const Column &column, const QVariant &value);
    static QString plain(const Column &column, const QVariant &value);
    static QVariant typed(const Column &column, const QString &text);
    static bool same(const QVariant &a, const QVariant &b);

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

private:
    struct Row {
        QVariantList cells;
        qint64 id = 0;
        Status status = New;
        QSet<int> changed = {}; // These columns were changed.
    };
    const Row &at(int row) const { return m_rows[m_shown[row]]; }
    QList<int> placesIn(const QStringList &names) const;
    template<class Values>
    Row stored(const QList<int> &places, const Values &value) const;
    void replace(QList<Row> &&rows);
    QList<qint64> sortKeys(int column) const;
    QVariant converted(int column, const QVariant &value) const;
    void check(const Conditions &conditions) const;
    bool matches(const Row &row, const Conditions &conditions) const;
    void showAll();

    QList<Column> m_columns;
    std::shared_ptr<QStringList> m_names; // All records share this list of column names.
    QHash<QString, int> m_index;
    QList<Row> m_rows;
    QList<int> m_order; // These are the positions of all rows in m_rows, as sorted.
    QList<int> m_shown; // These are the positions of the visible rows in m_rows.
    QList<qint64> m_deleted;
    Conditions m_filter;
};
