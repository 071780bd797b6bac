#include "n_xls_formats.h"

#include "biff.h"

#include <QSet>

using namespace biff;

// The standard font is there five times, and index 4 is never used.
static constexpr int standardFonts = 5;
static constexpr int styleXfs = 15;
static constexpr int firstNumberFormat = 164;

// Readers refuse a workbook with more formats than this.
static constexpr int mostXfs = 4050;

n_xls_formats::n_xls_formats()
{
    of_addformat(*n_xls_format::standard());
}

quint16 n_xls_formats::of_addformat(const n_xls_format &format)
{
    const quint16 font = standardFonts + fonts.number(format.of_getfont());
    const QByteArray xf = format.of_getxf(n_xls_format::Cell, font, numberFormatIndex(format));
    if (styleXfs + xfs.things.size() >= mostXfs && !xfs.numbers.contains(xf))
        return standardXf;
    return styleXfs - 1 + xfs.number(xf);
}

quint16 n_xls_formats::numberFormatIndex(const n_xls_format &format)
{
    static const QSet<QString> general = {"", "?", "!", "general"};
    // Those whose look depends on the reader's country are left out, so they are written as they stand.
    static const QHash<QString, quint16> builtIn = {
        {"0", 1},          {"0.00", 2},        {"#,##0", 3},          {"#,##0.00", 4},
        {"0%", 9},         {"0.00%", 10},      {"0.00E+00", 11},      {"# ?/?", 12},
        {"# ?\?/?\?", 13}, {"h:mm AM/PM", 18}, {"h:mm:ss AM/PM", 19}, {"h:mm", 20},
        {"h:mm:ss", 21},   {"mm:ss", 45},      {"[h]:mm:ss", 46},     {"mm:ss.0", 47},
        {"##0.0E+0", 48},  {"@", 49},
    };
    if (format.ii_numformat != 0)
        return format.ii_numformat;
    const QString &text = format.is_numformat;
    if (general.contains(text.trimmed().toLower()))
        return 0;
    const auto found = builtIn.constFind(text);
    return found != builtIn.constEnd() ? *found : firstNumberFormat - 1 + numberFormats.number(text);
}

void n_xls_formats::of_store(QByteArray &stream) const
{
    for (int i = 0; i < standardFonts; ++i)
        stream += fonts.things.first();
    for (const QByteArray &font : fonts.things)
        stream += font;

    quint16 index = firstNumberFormat;
    for (const QString &text : numberFormats.things)
        addRecord(stream, Record::NumberFormat, index++, u16(text.size()), u8(1), QStringView(text));

    const QByteArray style = n_xls_format::standard()->of_getxf(n_xls_format::Style, standardFonts + 1, 0);
    for (int i = 0; i < styleXfs; ++i)
        stream += style;
    for (const QByteArray &xf : xfs.things)
        stream += xf;

    addRecord(stream, Record::Style, u16(0x8000), u8(0), u8(0xFF)); // "Normal"
}
