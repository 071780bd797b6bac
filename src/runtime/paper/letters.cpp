/*
 * Builds a variant of a font at run time and measures texts with it. install() copies the tables
 * of the original font, replaces the mapping from letters to shapes and the names, and registers
 * the result with Qt. printedLetters() does so at the first request for each weight and keeps the
 * family name. textWidth() adds up letter widths taken from that same font, each measured once and
 * then kept in a static table.
 */
#include "runtime/paper/letters.h"

#include <QFontDatabase>
#include <QFontMetricsF>
#include <QRawFont>
#include <QtEndian>

namespace {

const QString Family = QStringLiteral("Noto Sans CJK SC");

template<class T>
void add(QByteArray &bytes, T value)
{
    // Font files store numbers with the high byte first. The type of the value decides how many
    // bytes are written, so quint32(12) gives 0, 0, 0, 12.
    value = qToBigEndian(value);
    bytes.append(reinterpret_cast<const char *>(&value), sizeof value);
}

// All letters of the font with their shapes, without radicals and rare variants whose shape belongs
// to an everyday letter.
QByteArray letterTable(const QRawFont &font)
{
    QString letters;
    for (char32_t letter = 1; letter < 0x30000; ++letter) {
        if (letter == 0xd800)
            letter = 0xe000;
        if (letter == 0x10000)
            letter = 0x20000;
        letters += QString::fromUcs4(&letter, 1);
    }
    const QList<quint32> shapes = font.glyphIndexesForString(letters);
    const QList<uint> codes = letters.toUcs4();
    // Shapes and codes are matched by position, so there must be one shape for each letter, also
    // for those above 0xffff that take two QChars.
    if (shapes.size() != codes.size())
        return {};
    const auto isEveryday = [](uint code) {
        return code < 0x2e80 || (code >= 0x3000 && code < 0x3400) || (code >= 0x4e00 && code < 0xa000);
    };
    std::vector<bool> taken(65536);
    for (int i = 0; i < codes.size(); ++i) {
        if (isEveryday(codes[i]))
            taken[shapes[i] & 0xffff] = true;
    }
    QByteArray groups;
    for (int i = 0; i < codes.size(); ++i) {
        // Shape 0 means that the font lacks the letter. 用 (0x7528) and ⽤ (0x2f64) share a shape:
        // the first is everyday and marks it as taken, so the second is skipped. A rare letter
        // stays if no everyday letter uses its shape.
        if (shapes[i] == 0 || (!isEveryday(codes[i]) && taken[shapes[i] & 0xffff]))
            continue;
        for (const quint32 value : {quint32(codes[i]), quint32(codes[i]), shapes[i]})
            add(groups, value);
    }
    QByteArray table;
    for (const quint16 value : {0, 1, 0, 4}) // one table, of full Unicode
        add(table, value);
    // The subtable starts after the four quint16 above and this offset itself: 8 + 4 = 12 bytes.
    add(table, quint32(12));
    for (const quint16 value : {12, 0})
        add(table, value);
    for (const quint32 value : {quint32(16 + groups.size()), 0u, quint32(groups.size() / 12)})
        add(table, value);
    return table + groups;
}

QByteArray nameTable(const QString &family, bool bold)
{
    const std::pair<int, QString> names[] = {{1, family},
                                             {2, bold ? "Bold" : "Regular"},
                                             {4, family + (bold ? " Bold" : "")},
                                             {6, QString(family).remove(' ') + (bold ? "-Bold" : "-Regular")}};
    QByteArray table;
    QByteArray texts;
    for (const quint16 value : {0, 4, 6 + 4 * 12})
        add(table, value);
    for (const auto &[id, name] : names) {
        // The length is in bytes, two for each QChar. The offset is read before the name is
        // appended, so it is where this name will begin.
        for (const quint16 value : {3, 1, 0x409, id, int(name.size() * 2), int(texts.size())})
            add(table, value);
        for (const QChar letter : name)
            add(texts, quint16(letter.unicode()));
    }
    return table + texts;
}

// Makes the font known under a name of its own; empty when it can't be.
QString install(bool bold)
{
    QFont wanted(Family);
    wanted.setBold(bold);
    const QRawFont font = QRawFont::fromFont(wanted);
    const QString family = Family + " Print";
    QList<std::pair<QByteArray, QByteArray>> tables;
    // The tags must stay in ascending order, as the font's directory requires.
    for (const char *tag : {"CFF ", "OS/2", "cmap", "glyf", "head", "hhea", "hmtx", "loca", "maxp", "name", "post"}) {
        const QByteArray name(tag);
        const QByteArray table = name == "cmap"   ? letterTable(font)
                                 : name == "name" ? nameTable(family, bold)
                                                  : font.fontTable(tag);
        if (!table.isEmpty())
            tables << std::pair(name, table);
    }
    // Outlines are either in "CFF " or in "glyf" and "loca", so a complete font has 9 or 10 of
    // these 11 tables.
    if (tables.size() < 9)
        return {};
    QByteArray file;
    add(file, tables[0].first == "CFF " ? quint32(0x4f54544f) : quint32(0x10000));
    // These search values hold for 8 to 15 tables: 8 is the largest power of two, 8 * 16 = 128,
    // and 8 is 2 to the power of 3.
    for (const quint16 value : {int(tables.size()), 128, 3, int(tables.size()) * 16 - 128})
        add(file, value);
    quint32 place = 12 + 16 * tables.size();
    for (const auto &[name, table] : tables) {
        file += name;
        for (const quint32 value : {0u, place, quint32(table.size())})
            add(file, value);
        // Tables start at multiples of four, so a table of 10 bytes takes 12. The padding appended
        // below must agree with this.
        place += (table.size() + 3) / 4 * 4;
    }
    file.reserve(place);
    for (const auto &[name, table] : tables)
        file.append(table).append((4 - table.size() % 4) % 4, '\0');
    const int id = QFontDatabase::addApplicationFontFromData(file);
    return id < 0 ? QString() : QFontDatabase::applicationFontFamilies(id).value(0);
}

} // namespace

QFont printedLetters(bool bold, bool italic)
{
    static QString families[2];
    QString &family = families[bold];
    // A failed installation stores the original family below, so it isn't tried again for each
    // text.
    if (family.isEmpty())
        family = install(bold);
    if (family.isEmpty())
        family = Family;
    QFont font(QStringList{family, Family});
    font.setBold(bold);
    font.setItalic(italic);
    font.setKerning(false); // so that a text is as wide as its letters together
    // Unhinted widths grow in proportion to the size, so textWidth() can use one measurement for
    // all sizes.
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

static float measured(QChar letter, bool bold)
{
    QFont font = printedLetters(bold);
    font.setPixelSize(1000);
    // A surrogate pair counts as one full letter: its first half has the whole width and its
    // second none.
    return letter.isHighSurrogate()  ? 1
           : letter.isLowSurrogate() ? 0
                                     : QFontMetricsF(font).horizontalAdvance(letter) / 1000;
}

double textWidth(QStringView text, bool bold)
{
    // One table for regular and one for bold, indexed by the QChar; -1 marks a letter that hasn't
    // been measured yet.
    static std::vector<float> known[] = {std::vector<float>(65536, -1), std::vector<float>(65536, -1)};
    std::vector<float> &letters = known[bold];
    double width = 0;
    for (const QChar letter : text) {
        float &one = letters[letter.unicode()];
        if (one < 0)
            one = measured(letter, bold);
        width += one;
    }
    return width;
}
