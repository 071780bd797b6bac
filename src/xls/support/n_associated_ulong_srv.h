#pragma once

#include <QList>

#include <optional>

// This list ties each number to its position. Positions count from 1, and 0 means that there is no such number.
class n_associated_ulong_srv
{
public:
    quint32 of_append(std::optional<quint32> value); // Returns the new position. A null is not stored.
    quint32 of_getcount() const { return quint32(m_values.size()); }
    std::optional<quint32> of_getat(quint32 position) const;

    // Both return the first position of the value.
    quint32 of_indexof(std::optional<quint32> value) const;
    quint32 of_getindex(std::optional<quint32> value) const { return of_indexof(value); }
    // Returns the last position of the smallest number that is not below the value.
    quint32 of_findceiling(quint32 value) const;

    void of_sort(); // Sorts the numbers in ascending order and keeps each only once.

private:
    QList<quint32> m_values;
};
