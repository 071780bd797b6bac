#pragma once

#include "runtime/data/decimal.h"

#include <QDateTime>
#include <QHash>
#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlQuery>
#include <QTimer>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

// A failed statement throws this error, which carries the database's own message.
class DatabaseError : public std::runtime_error
{
public:
    explicit DatabaseError(const QString &text) : std::runtime_error(text.toStdString()), m_text(text) {}
    QString text() const { return m_text; }

private:
    QString m_text;
};

// A record holds one row of values by column name. It carries a query's result, the fields of an insert or the
// row picked in a chooser.
class Record
{
public:
    Record() = default;
    Record(std::initializer_list<std::pair<QString, QVariant>> fields);

    bool isEmpty() const { return m_values.isEmpty(); }
    bool has(const QString &column) const { return m_columns && m_columns->contains(column); }
    QStringList columns() const { return m_columns ? *m_columns : QStringList(); }
    const QVariantList &values() const { return m_values; }

    // These throw WrongName for a column that the record doesn't have.
    QVariant value(const QString &column) const;
    QString text(const QString &column) const;
    Decimal number(const QString &column) const;
    qint64 integer(const QString &column) const;

    void set(const QString &column, const QVariant &value);
    void setDefaults(const Record &defaults); // Adds the fields that the record lacks.

private:
    friend class Database;
    friend class Rows;
    std::shared_ptr<QStringList> m_columns;
    QVariantList m_values;
};

using Records = QList<Record>;

struct DatabaseSettings {
    bool odbc = false;
    QString file = {};                             // This names the SQLite file, unless odbc is set.
    QString source = {}, user = {}, password = {}; // These name the ODBC data source and its login.
};

// This is the program's only database connection. It stores numbers as whole millionths and date-times as ISO
// text, and it always binds values. A failed statement throws DatabaseError.
class Database
{
public:
    Database();

    void open(const DatabaseSettings &settings); // Creates a file that doesn't exist.
    void close();
    bool isOpen() const { return m_database.isOpen(); }
    bool isFile() const { return !m_odbc; }
    bool uses(const QString &file) const; // Is true if the open books are this file.

    Records rows(const QString &sql, const QVariantList &values = {});
    // Passes the result to the callback row by row, which is the fast way to read a long list. The callback must
    // not run another statement on this database.
    void read(const QString &sql, const QVariantList &values,
              const std::function<void(const QStringList &columns, const QSqlQuery &row)> &take);
    std::optional<Record> row(const QString &sql, const QVariantList &values = {});
    // These return the first column of the result. Without a row they return an empty text, null or 0.
    QStringList texts(const QString &sql, const QVariantList &values = {});
    QString text(const QString &sql, const QVariantList &values = {});
    Decimal number(const QString &sql, const QVariantList &values = {});
    qint64 integer(const QString &sql, const QVariantList &values = {});

    int run(const QString &sql, const QVariantList &values = {}); // Returns the number of rows affected.
    qint64 insert(const QString &table, const Record &fields);    // Returns the new row's id.
    // Writes numbers into existing rows, which their "id" names. All rows need the same columns. One statement changes
    // some hundred rows.
    void update(const QString &table, const Records &rows);

    // Runs the work as one transaction. If the work throws, the transaction rolls back and the caller gets the
    // exception. A nested transaction joins the outer one. Only one program writes at a time; the others wait
    // briefly and then get an error that says who holds the lock.
    void transaction(const std::function<void()> &work);
    // A transaction that holds the lock must not wait for a person, so no message may open meanwhile.
    bool isInTransaction() const { return m_depth > 0; }
    // Runs the work after the current transaction has committed, or at once if there is no transaction.
    void afterCommit(const std::function<void()> &work);

    // Sets a check that runs at the start of every transaction until close(). The check throws to forbid writing.
    void setGuard(const std::function<void()> &guard) { m_guard = guard; }

    // Until close(), every transaction first asks whether this program is behind what others have written. If it
    // is, the transaction gives the lock back, lets the program catch up and starts again. So the work always
    // finds the program up to date, and no window holds the lock while it catches up.
    void setCatchingUp(const std::function<bool()> &isBehind, const std::function<void()> &catchUp);

    // These hide the differences between the SQL of SQLite and that of a server.
    QString contains(const QString &column) const; // Returns a condition that binds one "%pattern%".
    QString keyColumn() const;                     // Returns the definition of the primary key "id".
    QStringList columnsOf(const QString &table) const;

    // Writes a consistent snapshot to a file that the program can open. It copies an SQLite database whole, and
    // from a server it copies the given tables. The previous copy is kept until the new one is safely on disk,
    // and for good under the name keepAs if that is given.
    void copyTo(const QString &file, const QStringList &tables, const QString &keepAs = {});
    // Copies a damaged file as it is, with everything that may still be rescued from it. If that fails, the error
    // says what to do about unreadable books.
    void copyDamagedTo(const QString &file);
    // Reads from an existing file, such as a copy, without making it books in use.
    static Records rowsIn(const QString &file, const QString &sql);

    // Makes the n-th writing statement from now fail. Only tests call this.
    void failAfter(int statements) { m_failAfter = statements; }

private:
    void connect(const DatabaseSettings &settings);
    void markFile();
    void checkpoint();
    QSqlQuery &execute(const QString &sql, const QVariantList &values);
    void command(const QString &sql);
    bool tryTransaction(const std::function<void()> &work);
    void begin();
    void commit();
    bool wasCommitted(const QString &id);
    void copyRows(const QString &file, const QStringList &tables);
    void replaceCopy(const QString &file, const QString &keepAs, const std::function<void(const QString &)> &write);
    void introduce();
    bool isLost() const;
    bool reconnected();
    bool isPostgres() const;
    QString holder();
    DatabaseError busy();
    DatabaseError failure(const QSqlError &error);

    QString m_name = "books"; // Qt knows the connection by this name.
    QSqlDatabase m_database;
    QHash<QString, QSqlQuery> m_prepared;
    QList<std::function<void()>> m_afterCommit;
    std::function<void()> m_guard;
    std::function<bool()> m_isBehind;
    std::function<void()> m_catchUp;
    QTimer m_checkpointDue;
    bool m_odbc = false;
    int m_depth = 0;
    int m_failAfter = 0;
};

Database &database();

// Returns SQL that sums a number column and gives 0 when there are no rows.
QString total(const QString &expression);
// Formats a date-time the way the database stores it.
QString stored(const QDateTime &moment);
