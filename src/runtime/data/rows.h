#pragma once

#include "runtime/data/database.h"

#include <QAbstractTableModel>

enum class Kind { Text, Number, Integer, Moment };

// A column of rows, and how a grid shows it.
struct Column {
    QString name;
    QString caption = {};
    Kind kind = Kind::Text;
    int places = -1;       // of a number: -1 shows it without trailing zeros
    int width = 0;         // in characters; 0 is the kind's own
    bool summed = false;   // A list gives its sum on screen, on paper and in a workbook.
    bool readOnly = false; // a person can't change it
    bool hidden = false;
    bool stored = true;    // belongs to the table that save() writes
    QStringList only = {}; // the texts that a person can put in; empty: any
};

struct Condition {
    enum Test { Equals, Contains, AtLeast, Below }; // Contains ignores case; % and _ are wildcards
    QString column;
    Test test = Equals;
    QVariant value;
};
using Conditions = QList<Condition>; // all of them must hold

// Rows of a table in memory, with what a person changed and hasn't saved. Row numbers count the
// rows shown: a filter hides the others, and they are still saved.
class Rows : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum Status { Stored, Changed, New, NewChanged };

    explicit Rows(const QList<Column> &columns, QObject *parent = nullptr);

    const QList<Column> &columns() const { return m_columns; }
    bool has(const QString &column) const { return m_index.contains(column); }
    int column(const QString &name) const; // -1 when there is none
    int count() const { return int(m_shown.size()); }

    QVariant cell(int row, const QString &column) const;
    QString text(int row, const QString &column) const;
    Decimal number(int row, const QString &column) const;
    Record record(int row) const;
    qint64 id(int row) const;

    // Marks the row as changed when the value differs; raises nothing but a repaint.
    void set(int row, const QString &column, const QVariant &value);
    void set(int row, const Record &values); // those that are columns here
    // For what was changed in the table meanwhile: all rows that match, hidden or not, and marks none.
    void rewrite(const Condition &where, const Record &values);
    int add(const Record &values = {}); // a new last row; without values it counts as unchanged
    void remove(int row);
    void clear(); // no rows and nothing pending
    void load(const Records &stored);
    void load(const QString &sql, const QVariantList &values); // the quick way for long lists

    Status status(int row) const;
    bool hasChanges() const; // changed rows or deleted stored ones
    // Writes what is pending, within the transaction under way; the rows count as stored from its commit on.
    // Of a changed row only the changed columns: others may have written the rest meanwhile.
    void save(const QString &table);

    void setFilter(const Conditions &conditions);
    // Texts sort by pinyin. Rows that are equal in these columns keep their order.
    void sortBy(const QStringList &columns, Qt::SortOrder order = Qt::AscendingOrder);
    int find(const Conditions &conditions, int from = 0) const; // -1 when there is none
    Decimal sum(const QString &column) const;                   // of the rows shown, nulls left out

    // The text of a value as the column shows it, and the value that a typed text stands for
    // (invalid when it is none for this column).
    static QString shown(const Column &column, const QVariant &value);
    static QVariant typed(const Column &column, const QString &text);
    static bool same(const QVariant &a, const QVariant &b);

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    void sort(int column, Qt::SortOrder order) override;

private:
    struct Row {
        QVariantList cells;
        qint64 id = 0;
        Status status = New;
        QSet<int> changed = {}; // columns
    };
    const Row &at(int row) const { return m_rows[m_shown[row]]; }
    QList<int> placesIn(const QStringList &names) const;
    template<class Values>
    Row stored(const QList<int> &places, const Values &value) const;
    void replace(QList<Row> &&rows);
    QList<qint64> sortKeys(int column) const;
    QVariant converted(int column, const QVariant &value) const;
    bool matches(const Row &row, const Conditions &conditions) const;
    void showAll();

    QList<Column> m_columns;
    std::shared_ptr<QStringList> m_names; // of the columns, shared by all records
    QHash<QString, int> m_index;
    QList<Row> m_rows;
    QList<int> m_shown; // positions in m_rows
    QList<qint64> m_deleted;
    Conditions m_filter;
};
