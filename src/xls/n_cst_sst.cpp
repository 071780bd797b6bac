/*
 * Collects the texts of a workbook and writes them as one table, split into records of limited
 * length. of_getsst() also notes where the buckets begin, so it must run before of_getextsst().
 */
#include "n_cst_sst.h"

#include "biff.h"

using namespace biff;

// The longest record of the table with its header, and the most buckets that fit into theirs.
static constexpr qsizetype longestRecord = 8228;
static constexpr qsizetype mostBuckets = (8224 - 2) / 8;

quint32 n_cst_sst::of_addstring(const QString &text)
{
    // The total counts repeated texts too, while the index stays the same for equal ones.
    ++total;
    return texts.number(text) - 1;
}

QByteArray n_cst_sst::of_getsst(quint32 position)
{
    const quint8 wide = 1; // 16 bits a character
    const qsizetype count = texts.things.size();
    // The division rounds up so that the buckets fit into one record: 10000 texts give 10 to a
    // bucket.
    bucketSize = qMax<qsizetype>(8, (count + mostBuckets - 1) / mostBuckets);
    buckets.clear();

    QByteArray table;
    qsizetype record = 0;
    const auto room = [&] { return longestRecord - (table.size() - record); };
    // The length leaves out the 4 bytes of the header and can be filled in only when the record is
    // complete.
    const auto closeRecord = [&] { qToLittleEndian(u16(table.size() - record - 4), table.data() + record + 2); };
    const auto continueTable = [&] {
        closeRecord();
        record = table.size();
        pack(table, u16(int(Record::Continue)), u16(0));
    };

    pack(table, u16(int(Record::Texts)), u16(0), total, u32(count));
    for (qsizetype i = 0; i < count; ++i) {
        const QStringView text = texts.things[i];
        const auto beginning = [&] { return wholeCharacters(text, (room() - 3) / 2); };
        // The count never stands apart from the first character.
        if (room() < 3 || (beginning().isEmpty() && !text.isEmpty()))
            continueTable();
        // This comes after a possible new record, so that the bucket points to where the text
        // really begins.
        if (i % bucketSize == 0)
            buckets.append({u32(position + table.size()), u16(table.size() - record)});

        qsizetype done = beginning().size();
        pack(table, u16(text.size()), wide, text.left(done));
        while (done < text.size()) {
            continueTable();
            // A continued piece repeats the byte for the character width, which takes 1 byte of
            // the room.
            const QStringView piece = wholeCharacters(text.mid(done), (room() - 1) / 2);
            pack(table, wide, piece);
            done += piece.size();
        }
    }
    closeRecord();
    return table;
}

QByteArray n_cst_sst::of_getextsst() const
{
    QByteArray list;
    for (const Bucket &bucket : buckets)
        pack(list, bucket.position, bucket.offset, u16(0));
    return record(Record::TextsIndex, u16(bucketSize), list);
}
