#pragma once

#include "runtime/data/decimal.h"

#include <QDateTime>
#include <QHash>
#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlQuery>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

// What the database said when a statement failed.
class DatabaseError : public std::runtime_error
{
public:
    explicit DatabaseError(const QString &text) : std::runtime_error(text.toStdString()), m_text(text) {}
    QString text() const { return m_text; }

private:
    QString m_text;
};

// A row of values reached by column name: an answer of the database, the fields of an
// insert, the choice made in a chooser.
class Record
{
public:
    Record() = default;
    Record(std::initializer_list<std::pair<QString, QVariant>> fields);

    bool isEmpty() const { return m_values.isEmpty(); }
    bool has(const QString &column) const { return m_columns && m_columns->contains(column); }
    QStringList columns() const { return m_columns ? *m_columns : QStringList(); }
    const QVariantList &values() const { return m_values; }

    QVariant value(const QString &column) const; // invalid when there is no such column
    QString text(const QString &column) const;
    Decimal number(const QString &column) const;
    qint64 integer(const QString &column) const;

    void set(const QString &column, const QVariant &value);

private:
    friend class Database;
    friend class Rows;
    std::shared_ptr<QStringList> m_columns;
    QVariantList m_values;
};

using Records = QList<Record>;

struct DatabaseSettings {
    bool odbc = false;
    QString file = {};                             // the books, when they are a file
    QString source = {}, user = {}, password = {}; // the data source, when they are on a server
};

// The one connection of the program. Numbers are stored as whole millionths and date-times as
// ISO text; values are always bound. A failed statement throws DatabaseError.
class Database
{
public:
    void open(const DatabaseSettings &settings);
    void close();
    bool isOpen() const { return m_database.isOpen(); }
    bool isFile() const { return !m_odbc; }

    Records rows(const QString &sql, const QVariantList &values = {});
    // Hands over the answer row by row, with the names of its columns: the quick way for long lists.
    // The taker must not ask this database anything meanwhile.
    void read(const QString &sql, const QVariantList &values,
              const std::function<void(const QStringList &columns, const QSqlQuery &row)> &take);
    std::optional<Record> row(const QString &sql, const QVariantList &values = {});
    // The first column of the answer; empty, null or 0 when there is no row.
    QStringList texts(const QString &sql, const QVariantList &values = {});
    QString text(const QString &sql, const QVariantList &values = {});
    Decimal number(const QString &sql, const QVariantList &values = {});
    qint64 integer(const QString &sql, const QVariantList &values = {});

    int run(const QString &sql, const QVariantList &values = {}); // how many rows it touched
    qint64 insert(const QString &table, const Record &fields);    // the new row's id

    // Runs the work as one transaction: all of it, or nothing and the error goes on to the caller.
    // A transaction within another is part of it. Of several programs one writes at a time; the others
    // wait a moment and are then told who holds the books.
    void transaction(const std::function<void()> &work);
    // Run when the transaction under way is safely stored, or at once when there is none.
    void afterCommit(const std::function<void()> &work);

    // Until the books are closed, every transaction begins with this; it throws when nothing may be written.
    void setGuard(const std::function<void()> &guard) { m_guard = guard; }

    // What the engines write differently.
    QString contains(const QString &column) const; // a condition with one value, such as "%pattern%"
    QString keyColumn() const;                     // the definition of the hidden key "id"
    QStringList columnsOf(const QString &table) const;

    // A copy of the books as they are at one moment, in a file that can be opened as books. A file is
    // copied whole, of a server these tables. The last copy stays until the new one is on the disk.
    void copyTo(const QString &file, const QStringList &tables);

    // For tests: the n-th statement from now that writes fails.
    void failAfter(int statements) { m_failAfter = statements; }

private:
    QSqlQuery &execute(const QString &sql, const QVariantList &values);
    void command(const QString &sql);
    void begin();
    void commit();
    bool wasCommitted(const QString &id);
    void copyRows(const QString &file, const QStringList &tables);
    void introduce();
    bool reconnected();
    bool isPostgres() const;
    QString holder();
    DatabaseError busy();
    DatabaseError failure(const QSqlError &error);

    QString m_name = "books"; // of the connection
    QSqlDatabase m_database;
    QHash<QString, QSqlQuery> m_prepared;
    QList<std::function<void()>> m_afterCommit;
    std::function<void()> m_guard;
    bool m_odbc = false;
    int m_depth = 0;
    int m_failAfter = 0;
};

Database &database();

// The sum of a number column, 0 when there are no rows.
QString total(const QString &expression);
// A date-time as the books store it.
QString stored(const QDateTime &moment);
