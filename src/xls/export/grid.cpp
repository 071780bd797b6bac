#include "xls/export/grid.h"

#include <span>

namespace xlsexport {
namespace {

// Columns

// Lists the objects that pass a test, from left to right.
template<class Test>
std::vector<const Object *> objectsAcross(Plan &plan, const Test &test)
{
    std::vector<const Object *> objects;
    for (const Band *band : plan.main.allBands()) {
        for (const Object &object : band->objects) {
            if (test(*band, object))
                objects.push_back(&object);
        }
    }
    sortBy(objects, [](const Object *object) { return std::pair(object->x, object->y); });
    return objects;
}

struct LineInBand {
    Line *line;
    const PageBand *band;
};

std::vector<LineInBand> linesOf(Plan &plan, bool horizontal)
{
    std::vector<LineInBand> lines;
    for (Band *band : plan.main.allBands()) {
        for (Line &line : band->lines) {
            if (line.horizontal == horizontal)
                lines.push_back({&line, band->source});
        }
    }
    if (!horizontal)
        sortBy(lines, [](const LineInBand &entry) { return entry.line->x1; });
    return lines;
}

// Vertical lines rule a table if one of them stands between the outer two. A mere box does not.
bool ruleTable(const std::vector<LineInBand> &lines, int margin)
{
    return firstOf(lines, [&](const LineInBand &inner) {
        return inner.band == lines.front().band && inner.line->x1 > lines.front().line->x1 + margin &&
               inner.line->x2 < lines.back().line->x2 - margin;
    });
}

// An edge opens a new column unless it is close to the last one. The column before it then reaches up to the edge.
void addEdge(Plan &plan, int x, int width)
{
    if (!plan.columns.empty()) {
        SheetColumn &last = plan.columns.back();
        if (x - last.x <= plan.toleranceX)
            return;
        last.width = x - last.x;
    }
    plan.columns.push_back({x, width});
}

void addColumnsAtEdges(Plan &plan)
{
    const bool horizontal = !plan.options.lineColumns;
    const std::vector<LineInBand> lines = linesOf(plan, horizontal);
    plan.ruled = plan.options.lineColumns && ruleTable(lines, plan.scale.gridMargin(50));

    const auto leads = [&](const Band &band, const Object &object) {
        return object.name != "report_title" && band.role != Band::Footer &&
               (!plan.ruled || object.x < lines.front().line->x1);
    };
    for (const Object *object : objectsAcross(plan, leads))
        addEdge(plan, object->x, object->width);

    for (const LineInBand &entry : lines) {
        addEdge(plan, entry.line->x1, entry.line->x2 - entry.line->x1);
        entry.line->startcol = plan.firstcol - 1 + plan.lastcol();
    }

    const auto trails = [&](const Band &, const Object &object) {
        return plan.ruled && object.x > lines.back().line->x2;
    };
    for (const Object *object : objectsAcross(plan, trails))
        addEdge(plan, object->x, object->width);
}

void addColumnsOfDetail(Plan &plan)
{
    const auto isDetail = [](const Band &band, const Object &object) {
        return band.role == Band::Detail && !object.isFiller();
    };
    for (const Object *object : objectsAcross(plan, isDetail))
        plan.columns.push_back({object->x, object->width});
}

// Rows

// Returns the distance between the lines above and below a row, or 0 if it lacks one of them.
int ruledHeight(const Band &band, int row)
{
    const auto isUnder = [](int row) {
        return [row](const Line &line) { return line.horizontal && !line.onTop && line.startrow == row; };
    };
    const Line *above = lastOf(band.lines, isUnder(row - 1));
    const Line *below = firstOf(band.lines, isUnder(row));
    return above && below ? below->y1 - above->y1 : 0;
}

// A row ends where the next one begins, and the last one ends with its band.
void measureRows(const Plan &plan, Band &band)
{
    sortBy(band.objects, &Object::y);
    sortBy(band.lines, &Line::y1);
    int top = 0;
    for (size_t i = 0; i < band.objects.size(); ++i) {
        const Object &object = band.objects[i];
        const int row = object.startrow;
        if (object.endrow != row || band.rowHeights.contains(row))
            continue;
        const Object *next = firstOf(std::span(band.objects).subspan(i + 1),
                                     [row](const Object &other) { return other.startrow > row; });
        if (!next && object.home != band.source)
            top = 0; // The last row of a crosstab's captions is as high as its level.
        const int bottom = next ? next->y : object.home->height;
        const int ruled = ruledHeight(band, row);
        band.rowHeights[row] = plan.scale.points(ruled > 0 ? ruled : bottom - top);
        top = bottom;
    }
}

// A band has one ground, except for a crosstab's header, which has one for each level.
void layGrounds(Band &band)
{
    for (const Object &object : band.objects) {
        Ground *ground = firstOf(band.grounds, [&](const Ground &known) { return known.band == object.home; });
        if (!ground)
            ground = &band.grounds.emplace_back(Ground{object.home, object.startrow, object.endrow});
        ground->startrow = qMin(ground->startrow, object.startrow);
        ground->endrow = qMax(ground->endrow, object.endrow);
    }
}

} // namespace

void of_buildcolumns(Plan &plan)
{
    if (plan.isGrid())
        addColumnsOfDetail(plan);
    else
        addColumnsAtEdges(plan);

    if (plan.firstcol > 1 && !plan.columns.empty()) {
        const int width = qMax(plan.columns.front().x, plan.scale.gridMargin(20));
        plan.columns.insert(plan.columns.begin(), {-width, width});
    }
}

void of_buildrows(Plan &plan)
{
    for (Band *band : plan.main.allBands()) {
        measureRows(plan, *band);
        layGrounds(*band);
    }
}

} // namespace xlsexport
