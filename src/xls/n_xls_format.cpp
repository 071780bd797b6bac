/*
 * Holds the look of a cell and packs it into the font and cell format records of a workbook. The
 * setters check or translate their input and store it in plain fields. of_getfont() and of_getxf()
 * then shift these fields into the bits of a record without masking them, so a value that is too
 * large would spill into its neighbour. Colours are palette indexes, and an unset one is replaced
 * by a system colour when the cell format is packed.
 */
#include "n_xls_format.h"

#include "biff.h"

#include <QHash>

#include <array>

using namespace biff;

// Two colours beyond the palette, which the reader's system chooses
static constexpr int systemText = 64;
static constexpr int systemBackground = 65;

// The indexes 0 to 7 move up to 8 to 15, so 2 becomes 10, the same as red by name. Those above 63
// count as unset.
n_xls_color::n_xls_color(int index) : index(index < 8 ? index + 8 : index > 63 ? unset : index) {}

qint16 n_xls_color::of_getcolor(const QString &name)
{
    static const QHash<QString, qint16> colors = {
        {"black", 8},    {"white", 9},    {"red", 10},    {"lime", 11}, {"blue", 12},  {"yellow", 13},
        {"magenta", 14}, {"fuchsia", 14}, {"aqua", 15},   {"cyan", 15}, {"brown", 16}, {"green", 17},
        {"navy", 18},    {"purple", 20},  {"silver", 22}, {"gray", 23}, {"grey", 23},  {"orange", 53},
    };
    // An unknown name gives the unset colour instead of an error.
    return colors.value(name.trimmed().toLower(), unset);
}

const QSharedDataPointer<n_xls_format> &n_xls_format::standard()
{
    // The plain format is created once, on the first call, and shared from then on.
    static const QSharedDataPointer<n_xls_format> format(new n_xls_format);
    return format;
}

static bool setWithin(qint16 &field, int value, int last)
{
    // A value out of range leaves the field as it was, and the caller learns of it from the
    // result.
    if (value < 0 || value > last)
        return false;
    field = value;
    return true;
}

bool n_xls_format::of_setscript(int script)
{
    return setWithin(ii_script, script, 2);
}

bool n_xls_format::of_setpattern(int pattern)
{
    return setWithin(ii_pattern, pattern, 18);
}

bool n_xls_format::of_setrotation(int rotation)
{
    return setWithin(ii_rotation, rotation, rotation == 255 ? 255 : 180);
}

void n_xls_format::of_setnumformat(const QString &text)
{
    is_numformat = text;
    // Without this reset, a number chosen earlier would remain beside the new text.
    ii_numformat = 0;
}

void n_xls_format::of_setbordercolor(n_xls_color color)
{
    ii_leftcolor = ii_rightcolor = ii_topcolor = ii_bottomcolor = color.index;
}

bool n_xls_format::of_setalign(const QString &word)
{
    struct Align {
        qint16 n_xls_format::*field;
        qint16 value;
    };
    // A word sets one of two fields, so the table stores a pointer to the field along with its
    // value. An unknown word changes neither.
    constexpr auto across = &n_xls_format::ii_halign, down = &n_xls_format::ii_valign;
    static const QHash<QString, Align> words = {
        {"left", {across, 1}},   {"centre", {across, 2}},     {"center", {across, 2}}, {"right", {across, 3}},
        {"fill", {across, 4}},   {"justify", {across, 5}},    {"merge", {across, 6}},  {"equal_space", {across, 7}},
        {"top", {down, 0}},      {"vcentre", {down, 1}},      {"vcenter", {down, 1}},  {"bottom", {down, 2}},
        {"vjustify", {down, 3}}, {"vequal_space", {down, 4}},
    };
    const auto found = words.constFind(word.trimmed().toLower());
    if (found == words.constEnd())
        return false;
    this->*found->field = found->value;
    return true;
}

QByteArray n_xls_format::of_getfont() const
{
    // The length of the name is stored in a single byte, hence the limit of 255.
    const QStringView name = wholeCharacters(is_fontname, 255);
    // The size is stored in twentieths of a point, so 10 points become 200. The factors below put
    // each switch into its own bit, which works as long as the switches are 0 or 1.
    return record(Record::Font, u16(20 * ii_size),
                  u16(2 * ii_italic + 8 * ii_strikeout + 16 * ii_outline + 32 * ii_shadow), u16(ii_color),
                  u16(ii_weight), u16(ii_script), u8(ii_underline), u8(ii_family), u8(ii_charset), u8(0),
                  u8(name.size()), u8(1), name);
}

// A bit for each group of properties that differs from the plain format.
static quint8 usedProperties(const n_xls_format &f, quint16 font, quint16 numberFormat)
{
    // The plain format is aligned to the bottom, which is 2, and is locked, so these are compared
    // with 2 and 1 instead of 0. If wrapping is the one difference, the result is 16.
    const bool aligned = f.ii_halign != 0 || f.ii_valign != 2 || f.ii_wrap != 0;
    const bool framed = f.ii_left != 0 || f.ii_right != 0 || f.ii_top != 0 || f.ii_bottom != 0;
    const bool filled = f.ii_fgcolor != systemText || f.ii_bgcolor != systemBackground || f.ii_pattern != 0;
    const bool protection = f.ii_hidden != 0 || f.ii_locked != 1;
    return (numberFormat != 0) << 2 | (font != 0) << 3 | aligned << 4 | framed << 5 | filled << 6 | protection << 7;
}

// A side without a line has no colour either; a line without a colour takes the system's.
static quint32 lineColor(int line, int color)
{
    return line == 0 ? 0 : color == n_xls_color::unset ? systemText : color;
}

// Pattern, foreground and background. One colour alone means a solid fill, which shows its foreground.
static std::array<quint32, 3> fill(const n_xls_format &f)
{
    const quint32 foreground = f.ii_fgcolor == n_xls_color::unset ? systemText : f.ii_fgcolor;
    const quint32 background = f.ii_bgcolor == n_xls_color::unset ? systemBackground : f.ii_bgcolor;
    // The comparison is true when exactly one of the two colours is set. A background of 13 alone
    // gives pattern 1 with 13 as its foreground. Patterns from 2 upwards keep their colours as
    // they are.
    if (f.ii_pattern <= 1 && (foreground == systemText) != (background == systemBackground))
        return {1, foreground == systemText ? background : foreground, systemText};
    return {quint32(f.ii_pattern), foreground, background};
}

QByteArray n_xls_format::of_getxf(Kind kind, quint16 font, quint16 numberFormat) const
{
    // A style gets a fixed value here, so its own locked and hidden settings have no effect.
    const int protection = kind == Style ? 0xFFF5 : ii_locked + 2 * ii_hidden;
    // The horizontal alignment takes the lowest three bits, followed by the wrapping and the
    // vertical alignment. Centred both ways gives 2 + 16 = 18.
    const int alignment = ii_halign + 8 * ii_wrap + 16 * ii_valign + 128 * ii_justlast;
    constexpr quint8 rotations[] = {0, 255, 90, 180};
    const quint8 rotation = quint16(ii_rotation) > 3 ? 0 : rotations[ii_rotation];
    const auto [pattern, foreground, background] = fill(*this);
    // The four line styles take 4 bits each, and the two colours after them take 7 bits each.
    const quint32 sides = ii_left | ii_right << 4 | ii_top << 8 | ii_bottom << 12 |
                          lineColor(ii_left, ii_leftcolor) << 16 | lineColor(ii_right, ii_rightcolor) << 23;
    // The pattern begins at bit 26 and has 6 bits left, enough for the 18 that of_setpattern()
    // allows.
    const quint32 ends = lineColor(ii_top, ii_topcolor) | lineColor(ii_bottom, ii_bottomcolor) << 7 | pattern << 26;

    return record(Record::CellFormat, font, numberFormat, u16(protection), u8(alignment), rotation, u8(0),
                  usedProperties(*this, font, numberFormat), sides, ends, u16(foreground | background << 7));
}
