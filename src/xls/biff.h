#pragma once

// The records of a workbook: a type and a length of 16 bits each, then little-endian data.

#include <QByteArray>
#include <QStringView>
#include <QtEndian>

#include <type_traits>

namespace biff
{

// The longest record that is written whole, its header included, and the longest continuation.
inline constexpr qsizetype recordLimit = 8224;

// Numbers are written in the width of their type, so every field names its own.
constexpr quint8 u8(qint64 value)
{
    return quint8(value);
}
constexpr quint16 u16(qint64 value)
{
    return quint16(value);
}
constexpr quint32 u32(qint64 value)
{
    return quint32(value);
}

template <typename Number> constexpr qsizetype fieldSize(Number)
{
    static_assert(std::is_unsigned_v<Number> || std::is_same_v<Number, double>, "give the field a width");
    return sizeof(Number);
}
inline qsizetype fieldSize(const QByteArray &bytes)
{
    return bytes.size();
}
inline qsizetype fieldSize(QStringView text)
{
    return 2 * text.size();
}

template <typename Number> void store(char *&at, Number value)
{
    qToLittleEndian(value, at);
    at += sizeof(Number);
}
inline void store(char *&at, const QByteArray &bytes)
{
    at = std::copy(bytes.begin(), bytes.end(), at);
}
inline void store(char *&at, QStringView text)
{
    qToLittleEndian<char16_t>(text.utf16(), text.size(), at);
    at += 2 * text.size();
}

// Appends the fields, one behind the other.
template <typename... Fields> void pack(QByteArray &stream, const Fields &...fields)
{
    const qsizetype start = stream.size();
    stream.resize(start + (0 + ... + fieldSize(fields)));
    char *at = stream.data() + start;
    (store(at, fields), ...);
}

// Cuts the last record of the stream, which begins at `start`, into itself and continuations.
void splitRecord(QByteArray &stream, qsizetype start);

// Appends a record of any length.
template <typename... Fields> void addRecord(QByteArray &stream, quint16 type, const Fields &...fields)
{
    const qsizetype start = stream.size();
    pack(stream, type, u16((0 + ... + fieldSize(fields))), fields...);
    if (stream.size() - start > recordLimit)
        splitRecord(stream, start);
}

// Every part of the workbook stream stands between these two.
enum class Part { Workbook = 0x0005, Worksheet = 0x0010 };
void addBegin(QByteArray &stream, Part part);
void addEnd(QByteArray &stream);

} // namespace biff
