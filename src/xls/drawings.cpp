/*
 * Writes pictures in two stages that share the counts and bitmaps kept in Drawings. addSheet()
 * puts a sheet's shapes into the stream at once and collects their bitmaps. store() writes the
 * collected bitmaps and the totals for the workbook, so it has to come after the last addSheet().
 * Sheets without pictures are passed over and take no number.
 */
#include "drawings.h"

#include "biff.h"

#include <QCryptographicHash>

using namespace biff;

namespace {

// Drawings are a format of their own: nested parts, each with a version, a variant, a type and a length.
enum PartType : quint16 {
    AllDrawings = 0xF000,
    Bitmaps = 0xF001,
    Sheet = 0xF002,
    Group = 0xF003,
    Shape = 0xF004,
    AllShapes = 0xF006,
    Bitmap = 0xF007,
    SheetShapes = 0xF008,
    GroupArea = 0xF009,
    ShapeKind = 0xF00A,
    Properties = 0xF00B,
    Place = 0xF010,
    ObjectFollows = 0xF011,
    BitmapData = 0xF01F,
};
constexpr int container = 15; // the version of a part that holds others

constexpr quint32 shapesPerSheet = 1024; // a sheet's shapes are numbered from a multiple of it

// The version has the low 4 bits and the variant the 12 above: version 2 with variant 75 gives
// 0x04B2. The length leaves out these 8 bytes.
void addHead(QByteArray &bytes, PartType type, int version, int variant, qsizetype length)
{
    pack(bytes, u16(version | variant << 4), u16(type), u32(length));
}

template<typename... Fields>
QByteArray part(PartType type, int version, int variant, const Fields &...fields)
{
    QByteArray bytes;
    addHead(bytes, type, version, variant, (0 + ... + fieldSize(fields)));
    pack(bytes, fields...);
    return bytes;
}

} // namespace

void Drawings::addSheet(QByteArray &stream, const QList<Picture> &pictures)
{
    if (pictures.isEmpty())
        return;
    shapeCounts.append(u32(pictures.size() + 1)); // with the group of them all
    // The count already includes this sheet, so the first one starts at 1024 and the second at
    // 2048. The group takes that number and the pictures follow from 1025, which leaves room for
    // 1023 pictures before the next sheet's range.
    const quint32 firstShape = u32(shapeCounts.size()) * shapesPerSheet;
    const quint32 isGroup = 0x0005, isPlaced = 0x0A00;

    QByteArray shapes = part(Shape, container, 0, part(GroupArea, 1, 0, QByteArray(16, '\0')),
                             part(ShapeKind, 2, 0, firstShape, isGroup));
    QList<qsizetype> ends; // a picture's object stands right behind its shape
    for (qsizetype i = 0; i < pictures.size(); ++i) {
        const auto &[bitmap, from, to] = pictures[i];
        const QByteArray id = QCryptographicHash::hash(bitmap, QCryptographicHash::Md5);
        const QByteArray data = part(BitmapData, 0, 0x7A8, id, u8(0xFF), bitmap);
        const quint8 plainBitmap = 7;
        // Bitmaps are appended in the order in which bitmapCount numbers them, over all sheets. A
        // shape finds its bitmap by that number, so the two must stay in step.
        bitmaps += part(Bitmap, 2, plainBitmap, plainBitmap, plainBitmap, id, u16(0xFF), u32(data.size()), u32(1),
                        u32(0), u32(0), data);

        const quint16 bitmapProperty = 0x4104, movesWithCells = 2;
        const int pictureFrame = 75;
        shapes += part(
            Shape, container, 0, part(ShapeKind, 2, pictureFrame, firstShape + u32(i + 1), isPlaced),
            part(Properties, 3, 1, bitmapProperty, u32(++bitmapCount)),
            part(Place, 0, 0, movesWithCells, from.column, from.x, from.row, from.y, to.column, to.x, to.row, to.y),
            part(ObjectFollows, 0, 0));
        // The first piece also contains the group's own shape.
        ends.append(shapes.size());
    }

    const QByteArray counts =
        part(SheetShapes, 0, int(shapeCounts.size()), shapeCounts.last(), firstShape + u32(pictures.size()));
    QByteArray head;
    // The lengths cover all shapes, although most of them may follow in later records. The 8 is
    // the head of the group, added next.
    addHead(head, Sheet, container, 0, counts.size() + 8 + shapes.size());
    head += counts;
    addHead(head, Group, container, 0, shapes.size());

    qsizetype done = 0;
    for (qsizetype i = 0; i < ends.size(); ++i) {
        // The nested parts are cut into one record per picture, with its object record in between.
        // The exchange empties `head`, so only the first record carries it.
        addRecord(stream, Record::SheetDrawing, std::exchange(head, {}), shapes.mid(done, ends[i] - done));
        done = ends[i];
        // The object's number starts again at 1 on each sheet. The length 18 is made up of kind,
        // number and flags at 2 bytes each, and 12 zeros.
        const quint16 common = 0x0015, picture = 8, printed = 0x6011, format = 7, options = 8;
        addRecord(stream, Record::Object, common, u16(18), picture, u16(i + 1), printed, QByteArray(12, '\0'), format,
                  u16(2), u16(0xFFFF), options, u16(2), u16(1), u32(0));
    }
}

void Drawings::store(QByteArray &stream) const
{
    if (shapeCounts.isEmpty())
        return;
    const quint32 sheets = u32(shapeCounts.size());
    quint32 shapes = 0;
    QByteArray counts;
    for (quint32 i = 0; i < sheets; ++i) {
        // Groups are counted too. Two sheets with 2 and 1 pictures have 3 and 2 shapes, 5 in all,
        // and 3072 is the limit above their numbers.
        shapes += shapeCounts[i];
        pack(counts, i + 1, shapeCounts[i]);
    }
    addRecord(stream, Record::WorkbookDrawings,
              part(AllDrawings, container, 0,
                   part(AllShapes, 0, 0, (sheets + 1) * shapesPerSheet, sheets + 1, shapes, sheets, counts),
                   part(Bitmaps, container, bitmapCount, bitmaps)));
}
