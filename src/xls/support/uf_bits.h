#pragma once

#include <QtGlobal>

// These are the bit operations from which the hash of a sheet's password is made.

constexpr quint32 uf_bitand(quint32 a, quint32 b)
{
    return a & b;
}

constexpr quint32 uf_bitor(quint32 a, quint32 b)
{
    return a | b;
}

// The result has only the lower 16 bits.
constexpr quint32 uf_bitxor(quint32 a, quint32 b)
{
    return (a ^ b) & 0xFFFF;
}

// Both shifts give 0 for a count below 0 or above 31.
constexpr quint32 uf_bitshl(quint32 value, int count)
{
    return count < 0 || count > 31 ? 0 : value << count;
}

constexpr quint32 uf_bitshr(quint32 value, int count)
{
    return count < 0 || count > 31 ? 0 : value >> count;
}
