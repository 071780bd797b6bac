#include "xls/support/n_associated_ulong_srv.h"

#include <algorithm>

quint32 n_associated_ulong_srv::of_append(std::optional<quint32> value)
{
    if (!value)
        return 0;
    m_values << *value;
    return of_getcount();
}

std::optional<quint32> n_associated_ulong_srv::of_getat(quint32 position) const
{
    if (position < 1 || position > of_getcount())
        return {};
    return m_values[position - 1];
}

quint32 n_associated_ulong_srv::of_indexof(std::optional<quint32> value) const
{
    return value ? quint32(m_values.indexOf(*value) + 1) : 0;
}

quint32 n_associated_ulong_srv::of_findceiling(quint32 value) const
{
    qsizetype best = -1;
    for (qsizetype i = 0; i < m_values.size(); ++i) {
        if (m_values[i] >= value && (best < 0 || m_values[i] <= m_values[best]))
            best = i;
    }
    return quint32(best + 1);
}

void n_associated_ulong_srv::of_sort()
{
    std::sort(m_values.begin(), m_values.end());
    m_values.erase(std::unique(m_values.begin(), m_values.end()), m_values.end());
}
