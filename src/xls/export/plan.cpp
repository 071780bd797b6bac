/*
 * Gives the steps their ways through the tree of reports and bands, and sets up an empty plan.
 */
#include "xls/export/plan.h"

namespace xlsexport {

int Band::rowCount() const
{
    // Rows count from 1, so the largest end row is also the count. Lines do not add to it.
    int count = 0;
    for (const Object &object : objects)
        count = qMax(count, object.endrow);
    return count;
}

std::vector<Band *> Report::ownBands()
{
    // The pointers lead into the report's own vectors and fail once one of these grows.
    std::vector<Band *> bands = {&detail, &footer, &header, &summary};
    for (std::vector<Band> *several : {&headerLevels, &groupHeaders, &groupTrailers}) {
        for (Band &band : *several)
            bands.push_back(&band);
    }
    return bands;
}

std::vector<Report *> Report::withNested()
{
    // This goes one level deep: a report nested in a nested one is not listed.
    std::vector<Report *> reports = {this};
    for (Band *band : ownBands()) {
        for (NestedReport &nested : band->nested)
            reports.push_back(nested.report.get());
    }
    return reports;
}

std::vector<Band *> Report::allBands()
{
    std::vector<Band *> bands;
    for (Report *report : withNested())
        std::ranges::copy(report->ownBands(), std::back_inserter(bands));
    return bands;
}

// The tolerances are converted with the scale, which must therefore be declared before them.
// Layout and options are not copied and must outlive the plan.
Plan::Plan(const PageLayout &layout, const Options &options)
    : options(options), scale(layout.units), toleranceX(scale.fromLayoutUnits(options.toleranceX, Scale::Across)),
      toleranceY(scale.fromLayoutUnits(options.toleranceY, Scale::Down)), main{.layout = &layout},
      firstcol(qBound(1, options.firstColumn, 2))
{
}

bool Plan::isGrid() const
{
    return main.layout->style == PageLayout::Style::Grid || main.layout->style == PageLayout::Style::Crosstab;
}

} // namespace xlsexport
