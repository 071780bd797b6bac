#pragma once

#include "runtime/data/rows.h"

// Builds a select statement from parts. The SQL refers to values by name (":from"), and let() binds them.
class Select
{
public:
    // The source is a table, a view or a subquery in brackets.
    explicit Select(const QString &from) : m_from(from) {}

    void let(const Record &values);
    void where(const QString &condition); // Adds a condition with "and"; an empty one is ignored.
    // Adds a condition that matches as it does in Rows, except that % and _ are not wildcards.
    void where(const Condition &condition);
    void groupBy(const QString &columns) { m_groups = columns; }

    void load(Rows &rows, const QString &order) const; // Selects every column that the rows have.
    Records rows(const QString &columns = QStringLiteral("*"), const QString &order = {}) const;
    // Passes the result on row by row, as Database::read does.
    void read(const QString &columns, const std::function<void(const QSqlQuery &row)> &take) const;

private:
    std::pair<QString, QVariantList> statement(const QString &columns, const QString &order) const;

    QString m_from, m_groups;
    QStringList m_conditions;
    Record m_values;
};
