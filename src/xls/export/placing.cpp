/*
 * Completes the rows of a plan whose objects already have their cells. Captions are stretched over
 * the gaps in the header, objects are sorted for writing, and nested reports get their distance
 * from the top of their band. The results stay in the plan, where the writer finds them.
 */
#include "xls/export/placing.h"

namespace xlsexport {
namespace {

// Returns 0 if the report has no captions.
int firstCaptionRow(Plan &plan)
{
    // The name from the options is put into lower case, but the objects' names are compared as
    // they stand.
    const QString name = plan.options.firstCaption.trimmed().toLower();
    const auto isNamed = [&](const Object &object) { return !name.isEmpty() && object.name == name; };
    for (const Band *band : plan.main.ownBands()) {
        if (const Object *named = firstOf(band->objects, isNamed))
            return named->startrow;
    }
    int first = 0;
    for (const Object &object : plan.main.header.objects) {
        if (object.name.endsWith("_t") && (first == 0 || object.startrow < first))
            first = object.startrow;
    }
    return first;
}

// Each caption reaches up to the one above it and down to the one below it, or else to the edge of the block.
void stretch(Band &header, int firstRow)
{
    std::vector<Object *> block;
    int lastRow = firstRow;
    for (Object &object : header.objects) {
        if (object.startrow >= firstRow) {
            block.push_back(&object);
            lastRow = qMax(lastRow, object.endrow);
        }
    }
    sortBy(block, [](const Object *caption) { return std::tuple(caption->x, caption->y, caption->x2()); });

    // The rows change in place, so later captions see the new ends of earlier ones. With captions
    // in one column at rows 1 and 4 and a block down to row 5, the first takes rows 1 to 3 and the
    // second 4 to 5.
    for (Object *caption : block) {
        const auto isInLine = [&](const Object *other) {
            return other->x <= caption->x2() && other->x2() >= caption->x;
        };
        const auto isAbove = [&](const Object *other) { return other->endrow < caption->startrow && isInLine(other); };
        const auto isBelow = [&](const Object *other) { return other->startrow > caption->endrow && isInLine(other); };

        Object **above = lastOf(block, isAbove);
        caption->startrow = above ? (*above)->endrow + 1 : firstRow;
        Object **below = firstOf(block, isBelow);
        caption->endrow = below ? (*below)->startrow - 1 : lastRow;
    }
}

// Returns the last row that any object of the main report takes above a height.
int lastRowAbove(Plan &plan, int y)
{
    int last = 0;
    for (const Band *band : plan.main.ownBands()) {
        for (const Object &object : band->objects)
            last = object.y2() <= y ? qMax(last, object.endrow) : last;
    }
    return last;
}

} // namespace

void placeCaptions(Plan &plan)
{
    Band &header = plan.main.header;
    if (const int row = plan.options.stretchCaptions ? firstCaptionRow(plan) : 0) {
        stretch(header, row);
        plan.tableFirstRow = row;
    }
    // A title inside the block stays out of the table: if it ends in row 3, the table begins in
    // row 4 or lower.
    const Object *title = firstOf(header.objects, [](const Object &object) { return object.name == "report_title"; });
    if (title && plan.tableFirstRow > 0)
        plan.tableFirstRow = qMax(plan.tableFirstRow, title->endrow + 1);
}

void orderObjects(Plan &plan)
{
    // Sorting moves the objects themselves, so a pointer to one that was taken before may point to
    // another afterwards.
    for (Band *band : plan.main.allBands())
        sortBy(band->objects, [](const Object &o) { return std::tuple(o.x, o.startcol, o.startrow); });
}

void placeNestedReports(Plan &plan)
{
    for (Band *band : plan.main.ownBands()) {
        sortBy(band->nested,
               [](const NestedReport &nested) { return std::pair(nested.item->place.y(), nested.item->place.x()); });
        const NestedReport *previous = nullptr;
        for (NestedReport &nested : band->nested) {
            const int top = nested.item->place.y();
            // Only the report just before is compared. One that begins beside it shares its start,
            // either through rows of its own or, beside a follower, by keeping 0.
            nested.follows = previous && top > previous->item->place.bottom();
            // The added row leaves a gap below the last object and keeps the number above 0, which
            // the writer tests for.
            if (!previous || (!nested.follows && previous->rowsAbove > 0))
                nested.rowsAbove = lastRowAbove(plan, top) + 1;
            previous = &nested;
        }
    }
}

} // namespace xlsexport
