/*
 * Holds the parts of the record writer that need no templates: hexadecimal input, overlong
 * records, and the records that open and close a part.
 */
#include "biff.h"

QByteArray biff::of_packhex(QStringView digits)
{
    QByteArray bytes;
    // "4FA" gives 0x4F and then 0x0A.
    for (qsizetype at = 0; at < digits.size(); at += 2) {
        qsizetype byte = 0;
        for (const QChar digit : digits.mid(at, 2))
            byte = 16 * byte + qMax<qsizetype>(0, QStringView(u"0123456789ABCDEF").indexOf(digit));
        pack(bytes, u8(byte));
    }
    return bytes;
}

void biff::splitRecord(QByteArray &stream, qsizetype start)
{
    const QByteArray rest = stream.mid(start + recordLimit);
    stream.truncate(start + recordLimit);
    // The length leaves out the 4 bytes of header. A record of 10000 bytes keeps 8224, says 8220,
    // and passes 1776 on to one continuation.
    qToLittleEndian(u16(recordLimit - 4), stream.data() + start + 2);
    for (qsizetype at = 0; at < rest.size(); at += recordLimit) {
        const QByteArray piece = rest.mid(at, recordLimit);
        pack(stream, u16(int(Record::Continue)), u16(piece.size()), piece);
    }
}

void biff::addBegin(QByteArray &stream, Part part)
{
    const quint16 version = 0x0600, build = 6319, year = 1997;
    const quint32 history = 0x4041, oldestReader = 0x0106;
    addRecord(stream, Record::Begin, version, u16(int(part)), build, year, history, oldestReader);
}

void biff::addEnd(QByteArray &stream)
{
    addRecord(stream, Record::End);
}
