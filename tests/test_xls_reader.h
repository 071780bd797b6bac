/*
 * Takes a written workbook file apart and keeps its records and shared texts, so that a test can
 * compare them with what it expects. The bytes go through CompoundFile, which follows the sector
 * chains to the stream, then through XlsReader, which splits that stream into records and gathers
 * the texts from them. Both work inside their constructors, and later steps build on the fields
 * that earlier ones have filled. A broken rule usually does not stop the reading, so one run can
 * report several faults.
 */
#pragma once

// A reader of our own for written workbooks: it takes a compound file apart sector by sector and walks
// the workbook stream record by record. What is wrong goes into `faults`.

#include <QFile>
#include <QHash>
#include <QList>
#include <QSet>
#include <QString>
#include <QStringList>
#include <QtEndian>

#include <functional>

// A place outside the bytes gives zero instead of a read beyond the buffer, so damaged input shows
// up later as a failed expectation.
template<typename Number>
Number numberAt(const QByteArray &bytes, qsizetype at)
{
    return at >= 0 && at + qsizetype(sizeof(Number)) <= bytes.size() ? qFromLittleEndian<Number>(bytes.constData() + at)
                                                                     : Number();
}

struct Faults {
    QStringList faults;

    // The same message is kept once, so a loop may test one rule for thousands of sectors and
    // still leave a single line.
    void expect(bool holds, const QString &otherwise)
    {
        if (!holds && !faults.contains(otherwise))
            faults.append(otherwise);
    }
};

// A compound file with one stream. Every sector must belong to exactly one thing.
struct CompoundFile : Faults {
    QByteArray stream;

    explicit CompoundFile(const QByteArray &bytes) : file(bytes)
    {
        expect(file.startsWith(QByteArray::fromHex("D0CF11E0A1B11AE1")), "no compound file");
        expect(file.size() % 512 == 0, "the file ends inside a sector");
        const auto read = [this](quint32 number) { return sector(number); };

        QList<quint32> tableSectors = numbers(file.mid(76, 436));
        quint32 extension = numberAt<quint32>(file, 68);
        QList<quint32> extensions;
        while (extension != 0xFFFFFFFE && extensions.size() < 100000) {
            extensions.append(extension);
            tableSectors += numbers(sector(extension));
            // An extension sector holds 128 numbers: 127 further table sectors and, last, the next
            // extension, which must not stay among the table sectors.
            extension = tableSectors.takeLast();
        }
        expect(extensions.size() == numberAt<quint32>(file, 72), "wrong number of extended table sectors");
        tableSectors.removeAll(0xFFFFFFFF);
        expect(tableSectors.size() == numberAt<quint32>(file, 44), "wrong number of table sectors");
        for (quint32 number : tableSectors)
            table += numbers(sector(number));
        // This needs the finished table, because a table sector may be described in another one. A
        // number beyond the table yields 0 from value() and fails too.
        for (quint32 number : tableSectors)
            expect(table.value(number) == 0xFFFFFFFD, "a table sector is not marked as one");
        for (quint32 number : extensions)
            expect(table.value(number) == 0xFFFFFFFC, "an extended table sector is not marked as one");

        const QByteArray directory = chain(numberAt<quint32>(file, 48), table, read);
        const QByteArray root = directory.left(128), entry = directory.mid(128, 128);
        const QByteArray name = QByteArray::fromHex("57006f0072006b0062006f006f006b000000"); // Workbook
        expect(numberAt<quint8>(root, 66) == 5 && numberAt<quint32>(root, 76) == 1,
               "the root does not lead to the stream");
        expect(entry.startsWith(name) && numberAt<quint8>(entry, 64) == name.size() && numberAt<quint8>(entry, 66) == 2,
               "no stream \"Workbook\"");

        const qsizetype size = numberAt<quint32>(entry, 120);
        const quint32 first = numberAt<quint32>(entry, 116);
        // A stream below the header's limit lies in pieces of 64 bytes inside the root's own
        // chain, with a separate table of successors. Piece 9, for example, begins at byte 576
        // there.
        if (size >= numberAt<quint32>(file, 56)) {
            stream = chain(first, table, read);
        } else {
            const QByteArray small = chain(numberAt<quint32>(root, 116), table, read);
            const QList<quint32> next = numbers(chain(numberAt<quint32>(file, 60), table, read));
            stream = chain(first, next, [&](quint32 number) { return small.mid(64 * number, 64); });
        }
        // A chain yields whole sectors, so up to 511 bytes may follow the stream: a size of 1000
        // allows 1024 bytes but not 1536.
        expect(stream.size() >= size && stream.size() < size + 512, "the stream's chain has a wrong length");
        stream.truncate(size);

        // This comes last, when the chains above have marked what they read. Sector n ends at byte
        // 512 * (n + 2), since the header takes the first 512 bytes: sector 0 ends at 1024.
        for (qsizetype number = 0; number < table.size(); ++number) {
            const bool used = usedSectors.contains(number);
            expect(used == (table[number] != 0xFFFFFFFF), QString("sector %1 belongs to nothing").arg(number));
            expect(!used || 512 * (number + 2) <= file.size(), "the file is too short");
        }
    }

private:
    QByteArray file;
    QList<quint32> table;
    QSet<quint32> usedSectors;

    // Reading is what marks a sector as used, so a second read of the same sector counts as a
    // fault. Callers keep the bytes instead of asking again.
    QByteArray sector(quint32 number)
    {
        expect(!usedSectors.contains(number), QString("sector %1 is used twice").arg(number));
        usedSectors.insert(number);
        return file.mid(512 + 512 * qsizetype(number), 512);
    }

    QByteArray chain(quint32 first, const QList<quint32> &next, const std::function<QByteArray(quint32)> &read)
    {
        QByteArray bytes;
        for (quint32 at = first; at != 0xFFFFFFFE; at = next[at]) {
            // The test stands before both read(at) and next[at], so a number beyond the table ends
            // the chain with what was read so far.
            if (at >= next.size()) {
                expect(false, QString("a chain leaves the file at %1").arg(at));
                break;
            }
            bytes += read(at);
        }
        return bytes;
    }

    static QList<quint32> numbers(const QByteArray &bytes)
    {
        QList<quint32> list(bytes.size() / 4);
        for (qsizetype i = 0; i < list.size(); ++i)
            list[i] = numberAt<quint32>(bytes, 4 * i);
        return list;
    }
};

struct BiffRecord {
    quint16 type;
    qsizetype position;
    QByteArray bytes; // with its header

    QByteArray data() const { return bytes.mid(4); }
    template<typename Number>
    Number at(qsizetype offset) const
    {
        return numberAt<Number>(bytes, 4 + offset);
    }
};

struct XlsReader : Faults {
    QByteArray stream;
    QList<BiffRecord> records;
    QStringList texts;

    explicit XlsReader(const QString &path)
    {
        QFile file(path);
        expect(file.open(QIODevice::ReadOnly), "the file cannot be opened");
        const CompoundFile compound(file.readAll());
        faults += compound.faults;
        stream = compound.stream;
        walk();
        readTexts();
    }

    // All records of this type, one behind the other, in hexadecimal digits.
    QByteArray hex(quint16 type) const
    {
        QByteArray found;
        for (const BiffRecord &record : records) {
            if (record.type == type)
                found += record.bytes;
        }
        return found.toHex();
    }

    QList<BiffRecord> all(quint16 type) const
    {
        QList<BiffRecord> found;
        std::copy_if(records.begin(), records.end(), std::back_inserter(found),
                     [type](const BiffRecord &record) { return record.type == type; });
        return found;
    }

private:
    void walk()
    {
        int depth = 0;
        QHash<qsizetype, quint16> begins;
        for (qsizetype at = 0; at < stream.size();) {
            const quint16 type = numberAt<quint16>(stream, at);
            // The length leaves out the four bytes of the header, so even an empty record moves
            // the loop on.
            const qsizetype length = numberAt<quint16>(stream, at + 2);
            expect(length <= 8224, QString("the record at %1 is too long").arg(at));
            expect(at + 4 + length <= stream.size(), "the stream ends inside a record");
            records.append({type, at, stream.mid(at, 4 + length)});
            if (type == 0x0809)
                begins.insert(at, records.last().at<quint16>(2));
            // Type 0x0809 opens a part and 0x000A closes it. Depth 0 is right just after a closing
            // record; a part inside a part gives 2 and fails.
            depth += type == 0x0809 ? 1 : type == 0x000A ? -1 : 0;
            expect(depth == 1 || (depth == 0 && type == 0x000A), "a record stands outside of every part");
            at += 4 + length;
        }
        expect(depth == 0, "the last part does not end");

        // The workbook's own part is not in the list, so three sheets need four beginnings.
        const QList<BiffRecord> sheets = all(0x0085);
        expect(!sheets.isEmpty() && sheets.size() + 1 == begins.size(), "not every sheet is listed");
        for (const BiffRecord &sheet : sheets)
            expect(begins.value(sheet.at<quint32>(0)) == 0x0010, "a listed sheet does not begin there");
    }

    // The shared texts, read across their records, and the places that the index names
    void readTexts()
    {
        qsizetype record = 0;
        while (record < records.size() && records[record].type != 0x00FC)
            ++record;
        if (record == records.size())
            return expect(false, "no table of texts");

        const quint32 count = records[record].at<quint32>(4);
        QList<std::pair<quint32, quint16>> starts;
        qsizetype at = 12; // in the record
        const auto nextRecord = [&] {
            ++record;
            at = 4;
            expect(record < records.size() && records[record].type == 0x003C, "the texts end too early");
            return record < records.size();
        };
        while (texts.size() < count) {
            // A text may begin exactly where a record ends. The step to the next record must come
            // before its place is noted, or the index would be compared with the wrong record.
            if (at == records[record].bytes.size() && !nextRecord())
                return;
            const QByteArray *bytes = &records[record].bytes;
            starts.append({quint32(records[record].position + at), quint16(at)});
            qsizetype left = numberAt<quint16>(*bytes, at);
            expect(numberAt<quint8>(*bytes, at + 2) == 1, "a text is not in 16-bit characters");
            at += 3;
            QString text;
            while (true) {
                // With 10 characters left and 6 bytes in the record, three are taken here and
                // seven from the next record, behind its own flag byte.
                for (; left > 0 && at + 2 <= bytes->size(); at += 2, --left)
                    text += QChar(numberAt<quint16>(*bytes, at));
                if (left == 0)
                    break;
                expect(!text.isEmpty(), "a count stands apart from its first character");
                // A byte left over is half a character, and a high surrogate at the end is half a
                // pair.
                expect(at == bytes->size() && !QChar::isHighSurrogate(numberAt<quint16>(*bytes, at - 2)),
                       "a character is cut in two");
                if (!nextRecord())
                    return;
                bytes = &records[record].bytes;
                expect(numberAt<quint8>(*bytes, at++) == 1, "a continued text is not in 16-bit characters");
            }
            texts.append(text);
        }
        expect(at == records[record].bytes.size(), "something follows the last text");

        const BiffRecord index = records.value(record + 1);
        expect(index.type == 0x00FF, "no index of the texts");
        const int step = qMax<int>(1, index.at<quint16>(0));
        // The division rounds up: 9 texts in steps of 8 need 2 entries, so 18 bytes. The step is
        // at least 1, which keeps a zero from the file out of the division.
        expect(index.data().size() == 2 + 8 * ((count + step - 1) / step), "the index has a wrong length");
        for (quint32 i = 0; i < count; i += step) {
            const qsizetype bucket = 2 + 8 * (i / step);
            const std::pair place(index.at<quint32>(bucket), index.at<quint16>(bucket + 4));
            expect(place == starts[i], QString("the index misses text %1").arg(i));
        }
    }
};
