/*
 * Wraps one stream in a compound file without ever seeking in the device. writeCompoundFile()
 * first works out how many sectors each region takes and thereby where it begins, then builds the
 * header and everything behind the stream in memory, and finally writes it all in order. The
 * regions must be appended in exactly the order in which their sector numbers were given out,
 * since the header, the directory and the chains refer to them by number.
 */
#include "compoundfile.h"

#include "biff.h"

#include <QIODevice>
#include <QString>

using namespace biff;

namespace {

constexpr qint64 sectorSize = 512;
constexpr qint64 smallSectorSize = 64;
constexpr qint64 smallStreamLimit = 4096; // shorter streams live in small sectors
constexpr qint64 longestStream = 0x7FFFFFFF;

constexpr quint32 numbersPerSector = sectorSize / 4;
constexpr quint32 tableSectorsInHeader = 109;

constexpr quint32 freeSector = 0xFFFFFFFF;
constexpr quint32 endOfChain = 0xFFFFFFFE;
constexpr quint32 tableSector = 0xFFFFFFFD;
constexpr quint32 extendedTableSector = 0xFFFFFFFC;
constexpr quint32 noEntry = 0xFFFFFFFF;

// Rounds up: 513 bytes need 2 sectors of 512, and 0 bytes need none.
quint32 unitsFor(qint64 size, qint64 unit)
{
    return quint32((size + unit - 1) / unit);
}

void addTimes(QByteArray &numbers, quint32 count, quint32 number)
{
    for (quint32 i = 0; i < count; ++i)
        pack(numbers, number);
}

// An entry's position is the number of its sector, and its value is the sector that follows. A
// chain of 3 from sector 5 is 6, 7, endOfChain. An empty chain adds nothing, which keeps later
// entries in position.
void addChain(QByteArray &numbers, quint32 first, quint32 count)
{
    for (quint32 i = 1; i < count; ++i)
        pack(numbers, first + i);
    if (count > 0)
        pack(numbers, endOfChain);
}

// Measures the whole array, so whatever stands before the table must already fill complete
// sectors.
void fillSector(QByteArray &numbers)
{
    while (numbers.size() % sectorSize != 0)
        pack(numbers, freeSector);
}

enum EntryType { Unused = 0, Stream = 2, Root = 5 };

// An entry is exactly 128 bytes. The name has 64 of them and its size counts a closing zero, so
// "Root Entry" gives 22 and a name may have at most 31 characters.
QByteArray directoryEntry(EntryType type, const QString &name, quint32 child, quint32 firstSector, qint64 size)
{
    QByteArray entry;
    pack(entry, QStringView(name));
    entry.resize(64, '\0');
    const int nameSize = name.isEmpty() ? 0 : 2 * (int(name.size()) + 1);
    const bool black = type != Unused; // its colour in the directory's tree
    pack(entry, u16(nameSize), u8(type), u8(black), noEntry, noEntry, child);
    entry.append(36, '\0'); // class, flags and times
    pack(entry, firstSector, u32(size), u32(0));
    return entry;
}

} // namespace

// Every size is known beforehand, so the file is written from its first byte to its last:
// header, stream, table of small sectors, directory, sector table, extended sector table.
bool writeCompoundFile(QIODevice &device, const QString &streamName, const QList<QByteArray> &parts)
{
    qint64 size = 0;
    for (const QByteArray &part : parts)
        size += part.size();
    // Checked before any size is narrowed to 32 bits.
    if (size > longestStream)
        return false;

    // A small stream still occupies ordinary sectors, as the content of the root entry. For 1000
    // bytes that makes 16 small sectors in 2 sectors, their table in sector 2, the directory in 3
    // and the sector table in 4.
    const bool small = size < smallStreamLimit;
    const quint32 smallSectors = small ? unitsFor(size, smallSectorSize) : 0;
    const quint32 streamSectors = unitsFor(size, sectorSize);
    const quint32 smallTable = streamSectors;
    const quint32 smallTableSectors = unitsFor(smallSectors, numbersPerSector);
    const quint32 directory = smallTable + smallTableSectors;
    const quint32 table = directory + 1;

    // The sector table lists its own sectors too, and those of its extension.
    quint32 tableSectors = 0;
    quint32 extendedSectors = 0;
    // Each added table sector needs an entry itself, so the count is raised until it covers
    // everything. With 128 sectors before the table, one table sector would have to list 129, so
    // it takes two.
    while (tableSectors * numbersPerSector < table + tableSectors + extendedSectors) {
        ++tableSectors;
        if (tableSectors > tableSectorsInHeader)
            extendedSectors = unitsFor(tableSectors - tableSectorsInHeader, numbersPerSector - 1);
    }
    const quint32 extension = table + tableSectors;

    QByteArray head = QByteArray::fromHex("D0CF11E0A1B11AE1");
    head.append(16, '\0');
    pack(head, u16(0x003E), u16(3), u16(0xFFFE), u16(9), u16(6)); // version, byte order, sector sizes
    head.append(10, '\0');
    pack(head, tableSectors, directory, u32(0), u32(smallStreamLimit));
    pack(head, smallTableSectors > 0 ? smallTable : endOfChain, smallTableSectors);
    pack(head, extendedSectors > 0 ? extension : endOfChain, extendedSectors);
    for (quint32 i = 0; i < tableSectorsInHeader; ++i)
        pack(head, i < tableSectors ? table + i : freeSector);

    const QByteArray padding(streamSectors * sectorSize - size, '\0');

    QByteArray tail;
    addChain(tail, 0, smallSectors);
    fillSector(tail);

    // The root owns the small sectors. Without any, its chain is empty.
    tail += directoryEntry(Root, QStringLiteral("Root Entry"), 1, smallSectors > 0 ? 0 : endOfChain,
                           smallSectors * smallSectorSize);
    // The first sector is 0 in both cases: the first small sector of a small stream, or the first
    // sector of the file.
    tail += directoryEntry(Stream, streamName, noEntry, size > 0 ? 0 : endOfChain, size);
    // Two unused entries fill up the directory's sector, 4 times 128 bytes.
    tail += directoryEntry(Unused, {}, noEntry, 0, 0);
    tail += directoryEntry(Unused, {}, noEntry, 0, 0);

    // From here on the entries follow the file's layout from sector 0.
    addChain(tail, 0, streamSectors);
    addChain(tail, smallTable, smallTableSectors);
    addChain(tail, directory, 1);
    addTimes(tail, tableSectors, tableSector);
    addTimes(tail, extendedSectors, extendedTableSector);
    fillSector(tail);

    for (quint32 i = 0; i < extendedSectors; ++i) {
        // The header lists the first 109 table sectors. Each extension sector lists 127 more, the
        // first one 109 to 235, and keeps its last number for the link to the next.
        for (quint32 k = 0; k < numbersPerSector - 1; ++k) {
            const quint32 entry = tableSectorsInHeader + i * (numbersPerSector - 1) + k;
            pack(tail, entry < tableSectors ? table + entry : freeSector);
        }
        pack(tail, i + 1 < extendedSectors ? extension + i + 1 : endOfChain);
    }

    // The parts are written one by one, not joined first. A short write ends it at once, and what
    // was written before stays in the device.
    for (const QByteArray &bytes : QList<QByteArray>{head} + parts + QList<QByteArray>{padding, tail}) {
        if (device.write(bytes) != bytes.size())
            return false;
    }
    return true;
}
