/*
 * Works out the layers of a cell's look and writes them into its format. Fill::of and
 * Lettering::of read colours and fonts from the report, and penColour turns each colour into a
 * palette index. The applyTo functions change only what their layer sets, so a later layer leaves
 * the rest of the earlier ones in place. Apart from these, of_textwidth measures blanks for the
 * texts that BandWriter pads.
 */
#include "xls/export/looks.h"

#include "xls/export/units.h"
#include "xls/n_dwr_colors.h"

#include <QFontMetricsF>

namespace xlsexport {

int penColour(const QColor &colour, n_dwr_colors &colours)
{
    // Red takes the lowest byte: red 255, green 128 and blue 0 give 255 + 32768 = 33023.
    return colours.of_getcolorindex(n_dwr_colors::of_getrgb(colour.red() | colour.green() << 8 | colour.blue() << 16));
}

Fill Fill::of(const QColor &background, n_dwr_colors &colours)
{
    // The function rgb() ignores transparency, so half-transparent black gives no fill either.
    if (!background.isValid() || background.alpha() == 0 || background.rgb() == qRgb(0, 0, 0))
        return {};
    return {penColour(background, colours)};
}

void Fill::applyTo(n_xls_format &format) const
{
    if (colour)
        format.of_setbgcolor(*colour);
}

Lettering Lettering::of(const PageItem &item, const PageRow &row, n_dwr_colors &colours)
{
    constexpr int UsualSize = 9, Left = 1, Centre = 2, Right = 3;
    // The sign of a size does not count: -9.6 becomes 10, and 0 becomes the usual 9.
    const int size = qRound(qAbs(item.size.of(row)));
    const int align = item.align.of(row);
    return {.face = item.face.of(row),
            .size = size > 0 ? size : UsualSize,
            .bold = item.bold.of(row),
            .italic = item.italic.of(row),
            .align = align & Qt::AlignRight     ? Right
                     : align & Qt::AlignHCenter ? Centre
                                                : Left,
            .colour = penColour(item.colour.of(row), colours),
            .fill = Fill::of(item.background.of(row), colours)};
}

bool Lettering::isFixed(const PageItem &item)
{
    // This must name every property that Lettering::of reads. BandWriter reads a fixed lettering
    // once, with an empty row, so a property left out here would no longer follow the rows.
    return item.face.isFixed() && item.size.isFixed() && item.bold.isFixed() && item.italic.isFixed() &&
           item.align.isFixed() && item.colour.isFixed() && item.background.isFixed();
}

void ItemLook::applyTo(n_xls_format &format) const
{
    // An empty format that is set still replaces the cell's format, while one that is not set
    // leaves it alone.
    if (numberFormat)
        format.of_setnumformat(*numberFormat);
    if (box)
        format.of_setborder(Border::Thin);
    if (wrap)
        format.of_setwrap(true);
    if (!lettering)
        return;
    format.of_setfontname(lettering->face.isEmpty() ? n_xls_format::standard()->is_fontname : lettering->face);
    format.of_setsize(lettering->size);
    format.of_setbold(lettering->bold);
    format.of_setitalic(lettering->italic);
    format.of_sethalign(lettering->align);
    format.of_setcolor(lettering->colour);
    lettering->fill.applyTo(format);
}

void Border::applyTo(n_xls_format &format) const
{
    const auto draw = [this](Qt::Edge side, qint16 &line, qint16 &lineColour) {
        if (sides.testFlag(side)) {
            line = style;
            lineColour = colour.value_or(lineColour);
        }
    };
    draw(Qt::LeftEdge, format.ii_left, format.ii_leftcolor);
    draw(Qt::RightEdge, format.ii_right, format.ii_rightcolor);
    draw(Qt::TopEdge, format.ii_top, format.ii_topcolor);
    draw(Qt::BottomEdge, format.ii_bottom, format.ii_bottomcolor);
}

// Returns the width of a bold blank in multiples of the font size. That of the workbook's own font is known,
// whether or not the font is installed here.
static double blankWidth(const QString &face)
{
    static QHash<QString, double> widths = {{n_xls_format::standard()->is_fontname, 0.5}};
    if (!widths.contains(face)) {
        QFont font(face);
        font.setBold(true);
        // The large size keeps rounding out of the ratio, and each face is measured only once.
        font.setPixelSize(1000);
        widths.insert(face, QFontMetricsF(font).horizontalAdvance(' ') / 1000);
    }
    return widths.value(face);
}

int of_textwidth(int width, const n_xls_format &format)
{
    // Points become pixels at 96 to the inch: a 9 point font with blanks of 0.5 gives 6 pixels.
    const int pixels = qRound(blankWidth(format.is_fontname) * format.ii_size * 96 / 72);
    // The division comes first and drops any part of a blank. A width of 12 blanks then gives 48 /
    // 5 = 9.
    return pixels > 0 ? width / Scale::layoutUnits(pixels, Scale::Across) * 4 / 5 : 0;
}

} // namespace xlsexport
