/*
 * Numbers the looks of a workbook and writes them as records. of_addformat() first settles the
 * font and the number format, then builds the format record from both indexes, so that equal
 * records end in one entry. An index is a place in the written file: the storing methods must
 * write their lists in the order in which the numbers were given, with the fixed entries in front.
 */
#include "n_xls_formats.h"

#include "biff.h"

#include <QSet>

using namespace biff;

// The standard font is there five times, and index 4 is never used.
static constexpr int standardFonts = 5;
// These stand before the cell formats, so the first of those has index 15.
static constexpr int styleXfs = 15;
static constexpr int firstNumberFormat = 164;

// Readers refuse a workbook with more formats than this.
static constexpr int mostXfs = 4050;

n_xls_formats::n_xls_formats()
{
    // Coming first, it gets 14 + 1 = 15, which is standardXf, and its font heads the font list.
    of_addformat(*n_xls_format::standard());
}

std::optional<quint16> n_xls_formats::of_addformat(const n_xls_format &format)
{
    // The five standard fonts take the indexes 0, 1, 2, 3 and 5, so the first font of the list is
    // 6.
    const quint16 font = standardFonts + fonts.number(format.of_getfont());
    const std::pair xf(format.of_getxf(n_xls_format::Cell, font, numberFormatIndex(format)), format.ii_keyflag);
    // A format that is known already gets its index even when the table is full.
    if (styleXfs + xfs.things.size() >= mostXfs && !xfs.numbers.contains(xf))
        return std::nullopt;
    return styleXfs - 1 + xfs.number(xf);
}

quint16 n_xls_formats::numberFormatIndex(const n_xls_format &format)
{
    static const QSet<QString> general = {"", "?", "!", "general"};
    // Without the currencies, to which a reader would give its own country's sign.
    static const QHash<QString, quint16> builtIn = {
        {"0", 1},
        {"0.00", 2},
        {"#,##0", 3},
        {"#,##0.00", 4},
        {"0%", 9},
        {"0.00%", 10},
        {"0.00E+00", 11},
        {"# ?/?", 12},
        {"# ?\?/?\?", 13},
        {"m/d/yy", 14},
        {"d-mmm-yy", 15},
        {"d-mmm", 16},
        {"mmm-yy", 17},
        {"h:mm AM/PM", 18},
        {"h:mm:ss AM/PM", 19},
        {"h:mm", 20},
        {"h:mm:ss", 21},
        {"m/d/yy h:mm", 22},
        {"#,##0_);(#,##0)", 37},
        {"#,##0_);[Red](#,##0)", 38},
        {"#,##0.00_);(#,##0.00)", 39},
        {"#,##0.00_);[Red](#,##0.00)", 40},
        {"mm:ss", 45},
        {"[h]:mm:ss", 46},
        {"mm:ss.0", 47},
        {"##0.0E+0", 48},
        {"@", 49},
    };
    if (format.ii_numformat != 0)
        return format.ii_numformat;
    const QString &text = format.is_numformat;
    // Blanks around the text and its case are ignored here, but a built-in text must match
    // exactly.
    if (general.contains(text.trimmed().toLower()))
        return 0;
    const auto found = builtIn.constFind(text);
    return found != builtIn.constEnd() ? *found : firstNumberFormat - 1 + numberFormats.number(text);
}

std::optional<quint16> n_xls_formats::of_findxf(const n_xls_format &format) const
{
    // of_addformat() would change the tables, so a copy takes the entry. An unchanged size means
    // that the look was known.
    n_xls_formats trial = *this;
    const std::optional<quint16> xf = trial.of_addformat(format);
    return trial.xfs.things.size() == xfs.things.size() ? xf : std::nullopt;
}

void n_xls_formats::of_storeallfonts(QByteArray &stream) const
{
    for (int i = 0; i < standardFonts; ++i)
        stream += fonts.things.first();
    for (const QByteArray &font : fonts.things)
        stream += font;
}

void n_xls_formats::of_storeallnumformats(QByteArray &stream) const
{
    quint16 index = firstNumberFormat;
    for (const QString &text : numberFormats.things)
        addRecord(stream, Record::NumberFormat, index++, u16(text.size()), u8(1), QStringView(text));
}

void n_xls_formats::of_storeallxfs(QByteArray &stream) const
{
    const QByteArray style = n_xls_format::standard()->of_getxf(n_xls_format::Style, standardFonts + 1, 0);
    for (int i = 0; i < styleXfs; ++i)
        stream += style;
    for (const auto &[record, keyFlag] : xfs.things)
        stream += record;
}
