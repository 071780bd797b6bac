/*
 * Converts lengths between the four units of a report and the units of a sheet. Most paths go
 * through whole pixels, so a conversion there and back can change a value: 100 layout units across
 * are 23 pixels, and these give 99.
 */
#include "xls/export/units.h"

namespace xlsexport {

using enum PageLayout::Units;

static constexpr double UnitsPerPixel[] = {30.0 / 7, 147.0 / 40}; // across and down

static int wholePixels(int layoutUnits, Scale::Axis axis)
{
    return qRound(layoutUnits / UnitsPerPixel[axis]);
}

int Scale::layoutUnits(int pixels, Axis axis)
{
    return qRound(pixels * UnitsPerPixel[axis]);
}

// An inch has 96 pixels and a centimetre 37.8.
double Scale::pixels(int length) const
{
    // Lengths in layout units come back unchanged as well, so callers must handle that unit before
    // they ask for pixels.
    return m_units == ThousandthsOfInch        ? length * 96.0 / 1000
           : m_units == HundredthsOfMillimetre ? length * 378.0 / 10000
                                               : length;
}

int Scale::scaled(int layoutUnits, Axis axis, double inchFactor, double metricFactor) const
{
    if (m_units == Layout)
        return layoutUnits;
    const double factor = m_units == Pixels ? 1 : m_units == ThousandthsOfInch ? inchFactor : metricFactor;
    // For example, 50 layout units down are 14 pixels, and with the factor 10.41 they become 146
    // thousandths of an inch.
    return qRound(wholePixels(layoutUnits, axis) * factor);
}

int Scale::fromLayoutUnits(int length, Axis axis) const
{
    return scaled(length, axis, 10.41, 26.46);
}

int Scale::gridMargin(int layoutUnits) const
{
    return scaled(layoutUnits, Across, 0.1041, 2.646);
}

int Scale::toLayoutUnits(int length, Axis axis) const
{
    if (m_units == Layout)
        return length;
    // Of 100 thousandths of an inch, which are 9.6 pixels, 9 count across and 10 count down.
    const bool cutOff = m_units == ThousandthsOfInch && axis == Across;
    return layoutUnits(cutOff ? int(pixels(length)) : qRound(pixels(length)), axis);
}

double Scale::characters(int width) const
{
    return (m_units == Layout ? width : layoutUnits(int(pixels(width)), Across)) / 30.0;
}

double Scale::points(int height) const
{
    constexpr int Lowest = 60;
    // Even a height of 0 gives a row of about 12.2 points.
    return qMax(Lowest, toLayoutUnits(height, Down)) / 4.9;
}

double Scale::inches(int margin) const
{
    constexpr double InchesPerPixel = 0.0104;
    switch (m_units) {
    case Layout:
        return wholePixels(margin, Across) * InchesPerPixel;
    case Pixels:
        return margin * InchesPerPixel;
    case ThousandthsOfInch:
        return margin / 1000.0;
    default:
        return margin / 2540.0;
    }
}

} // namespace xlsexport
