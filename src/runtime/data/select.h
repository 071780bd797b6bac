#pragma once

#include "runtime/data/rows.h"

// A select that is put together from parts. Its texts name their values (":from"), which are bound.
class Select
{
public:
    // From a table, a view or another select in brackets.
    explicit Select(const QString &from) : m_from(from) {}

    void let(const Record &values);
    void where(const QString &condition); // all of them must hold; an empty one always does
    // As rows in memory are tested, except that % and _ in a text are just letters.
    void where(const Condition &condition);

    void load(Rows &rows, const QString &order) const; // all their columns
    QStringList texts(const QString &column) const;

private:
    std::pair<QString, QVariantList> statement(const QString &columns, const QString &order) const;

    QString m_from;
    QStringList m_conditions;
    Record m_values;
};
