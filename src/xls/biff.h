#pragma once

// The records of a workbook: a type and a length of 16 bits each, then little-endian data.

#include <QByteArray>
#include <QStringView>
#include <QtEndian>

#include <type_traits>

namespace biff {

enum class Record : quint16 {
    // The whole stream
    Begin = 0x0809,
    End = 0x000A,
    Continue = 0x003C,
    // The workbook
    CodePage = 0x0042,
    WorkbookWindow = 0x003D,
    DateMode = 0x0022,
    Font = 0x0031,
    NumberFormat = 0x041E,
    CellFormat = 0x00E0,
    Style = 0x0293,
    Palette = 0x0092,
    Texts = 0x00FC,
    TextsIndex = 0x00FF,
    Sheet = 0x0085,
    OwnSheets = 0x01AE,
    ReferenceCount = 0x0016,
    SheetReferences = 0x0017,
    Name = 0x0018,
    WorkbookDrawings = 0x00EB,
    // A worksheet
    UsualColumnWidth = 0x0055,
    Columns = 0x007D,
    PrintHeadings = 0x002A,
    PrintGridlines = 0x002B,
    GridSet = 0x0082,
    SheetOptions = 0x0081,
    RowBreaks = 0x001B,
    ColumnBreaks = 0x001A,
    PageSetup = 0x00A1,
    Protected = 0x0012,
    Password = 0x0013,
    UsedCells = 0x0200,
    Row = 0x0208,
    Picture = 0x007F,
    SheetDrawing = 0x00EC,
    Object = 0x005D,
    BottomMargin = 0x0029,
    TopMargin = 0x0028,
    RightMargin = 0x0027,
    LeftMargin = 0x0026,
    CenterVertically = 0x0084,
    CenterHorizontally = 0x0083,
    Footer = 0x0015,
    Header = 0x0014,
    SheetWindow = 0x023E,
    Zoom = 0x00A0,
    TextCell = 0x00FD,
    NumberCell = 0x0203,
    EmptyCell = 0x0201,
    MergedCells = 0x00E5,
    Panes = 0x0041,
    Selection = 0x001D,
};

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

template<typename Number>
constexpr qsizetype fieldSize(Number)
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

template<typename Number>
void store(char *&at, Number value)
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
    if (text.isEmpty()) // it may have no address to copy from
        return;
    qToLittleEndian<char16_t>(text.utf16(), text.size(), at);
    at += 2 * text.size();
}

// Appends the fields, one behind the other.
template<typename... Fields>
void pack(QByteArray &stream, const Fields &...fields)
{
    const qsizetype start = stream.size();
    stream.resize(start + (0 + ... + fieldSize(fields)));
    [[maybe_unused]] char *at = stream.data() + start;
    (store(at, fields), ...);
}

// Returns the beginning of a text, of at most this length. An emoji or a rare character counts as two, and the cut
// never falls between its halves.
inline QStringView wholeCharacters(QStringView text, qsizetype most)
{
    return most >= text.size() ? text : text.left(text[most].isLowSurrogate() && most > 0 ? most - 1 : most);
}

// Turns pairs of hexadecimal digits into bytes. A single last digit is a byte of its own, and any character but 0 to 9
// and A to F counts as 0.
QByteArray of_packhex(QStringView digits);

// Cuts the last record of the stream, which begins at `start`, into itself and continuations.
void splitRecord(QByteArray &stream, qsizetype start);

// Appends a record of any length.
template<typename... Fields>
void addRecord(QByteArray &stream, Record type, const Fields &...fields)
{
    const qsizetype start = stream.size();
    pack(stream, u16(int(type)), u16((0 + ... + fieldSize(fields))), fields...);
    if (stream.size() - start > recordLimit)
        splitRecord(stream, start);
}

// Returns a record by itself.
template<typename... Fields>
QByteArray record(Record type, const Fields &...fields)
{
    QByteArray bytes;
    addRecord(bytes, type, fields...);
    return bytes;
}

// Every part of the workbook stream stands between these two.
enum class Part { Workbook = 0x0005, Worksheet = 0x0010 };
void addBegin(QByteArray &stream, Part part);
void addEnd(QByteArray &stream);

} // namespace biff
