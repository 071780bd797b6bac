#pragma once

#include "runtime/paper/pages.h"

namespace xlsexport {

// Converts the lengths of a report, which are in one of four units. The exporter's own limits are in layout units,
// of which 30 are 7 pixels across and 147 are 40 pixels down. Conversions go through whole pixels.
class Scale
{
public:
    enum Axis { Across, Down };

    explicit Scale(PageLayout::Units units) : m_units(units) {}

    int fromLayoutUnits(int length, Axis axis) const;
    int toLayoutUnits(int length, Axis axis) const;
    // The column grid converts its two margins with factors of its own, which make them much smaller.
    int gridMargin(int layoutUnits) const;

    double characters(int width) const; // Gives the width of a sheet column.
    double points(int height) const;    // Gives the height of a sheet row.
    double inches(int margin) const;

    static int layoutUnits(int pixels, Axis axis);

private:
    double pixels(int length) const;
    int scaled(int layoutUnits, Axis axis, double inchFactor, double metricFactor) const;

    PageLayout::Units m_units;
};

} // namespace xlsexport
