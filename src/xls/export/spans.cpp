/*
 * Works out which sheet rows and columns the objects and lines of a plan take. of_buildcells()
 * first handles the objects band by band: it finds the lines around them, stacks them into rows,
 * spans their columns and aligns the cells of a ruled form. Then it folds the crosstab levels into
 * the header, and only with those final rows can the lines be placed and neighbours in the same
 * column be settled. The steps pass their results on in the fields of Object and Line. Several of
 * them sort the objects anew, so an index or pointer into a band holds within one step only.
 */
#include "xls/export/spans.h"

#include "xls/n_xls_worksheet.h"

#include <span>

namespace xlsexport {
namespace {

template<class List>
auto before(List &list, size_t index)
{
    return std::span(list).first(index);
}

template<class List>
auto after(List &list, size_t index)
{
    // For the last index this is an empty span, not an error. The span becomes invalid when the
    // list grows.
    return std::span(list).subspan(index + 1);
}

bool overlap(const Line &line, const Object &object)
{
    // Touching is not enough: a line from 0 to 100 does not overlap an object that begins at 100.
    return line.x1 < object.x2() && line.x2 > object.x;
}

// Returns the number of the last column that passes the test, or 0. The empty leading column never does.
template<class Test>
int lastColumn(const Plan &plan, const Test &test)
{
    // The search runs from the right, so the first hit is the last column that passes.
    for (int number = plan.lastcol(); number >= plan.firstcol; --number) {
        if (test(plan.column(number)))
            return number;
    }
    return 0;
}

// Finds the nearest line on each side of every object. The lines at its sides give the object its columns.
void findRulings(const Plan &plan, Band &band)
{
    // The lines are copied, so the sorting here leaves the band's own order alone. A copy keeps
    // its startcol, which must be set by now because the objects take their columns from it.
    std::vector<Line> across, down;
    for (const Line &line : band.lines)
        (line.horizontal ? across : down).push_back(line);
    sortBy(across, &Line::y1);
    sortBy(down, &Line::x1);

    for (Object &object : band.objects) {
        // The object is made smaller by the tolerance on all four sides, so that a line which cuts
        // slightly into it still counts as lying outside.
        const int top = object.y + plan.toleranceY, bottom = object.y2() - plan.toleranceY;
        const int left = object.x + plan.toleranceX, right = object.x2() - plan.toleranceX;
        const auto isBeside = [&](const Line &line) { return line.y1 <= top && line.y2 >= bottom; };

        if (const Line *line = lastOf(across, [&](const Line &l) { return l.y1 <= top && overlap(l, object); }))
            object.ruling.topline = line->y1;
        if (const Line *line = firstOf(across, [&](const Line &l) { return l.y1 >= bottom && overlap(l, object); }))
            object.ruling.bottomline = line->y1;
        if (const Line *line = lastOf(down, [&](const Line &l) { return l.x1 < left && isBeside(l); })) {
            object.ruling.leftline = line->x1;
            object.startcol = line->startcol;
        }
        if (const Line *line = firstOf(down, [&](const Line &l) { return l.x1 > right && isBeside(l); })) {
            object.ruling.rightline = line->x1;
            // The column that begins at the right line belongs to the next cell. Between lines
            // with the start columns 2 and 5, an object takes columns 2 to 4.
            object.endcol = line->startcol - 1;
        }
    }
}

// An object begins under the one above it and reaches down to the one below it. The first pass numbers the rows,
// and only the second can tell where the objects below begin.
void stackRows(const Plan &plan, Band &band)
{
    std::vector<Object> &objects = band.objects;
    sortBy(objects, &Object::y);
    // Say A lies at 0 to 20, B at 0 to 60 and C at 30 to 50, with A and B in row 1. The first pass
    // puts C into row 2, below A. In the second pass B, which has nothing below it, finds that C
    // ends lower and reaches down to row 2 as well.
    for (int pass = 0; pass < 2; ++pass) {
        for (size_t i = 0; i < objects.size(); ++i) {
            Object &object = objects[i];
            const auto isAbove = [&](const Object &other) { return other.y2() < object.y; };
            const auto isBelow = [&](const Object &other) { return other.y > object.y2() - plan.toleranceY; };
            const auto endsLower = [&](const Object &other) { return other.endrow > object.endrow; };

            if (const Object *above = lastOf(before(objects, i), isAbove))
                object.startrow = object.endrow = above->endrow + 1;
            if (const Object *below = firstOf(after(objects, i), isBelow)) {
                // In the first pass the object below is not numbered yet, and without this test
                // the end could come before the start.
                if (below->startrow > object.startrow)
                    object.endrow = below->startrow - 1;
            } else if (const Object *longer = firstOf(objects, endsLower)) {
                object.endrow = longer->endrow;
            }
        }
    }
}

// An object that is alone between two lines keeps the columns between them. Any other takes those that it touches.
void spanColumns(const Plan &plan, Band &band, bool isMain)
{
    for (Object &object : band.objects) {
        const auto sharesRuling = [&](const Object &other) {
            return other.item != object.item && other.ruling == object.ruling;
        };
        // The title of the main report takes the full width of the grid, whatever lines surround
        // it.
        if (isMain && object.name == "report_title") {
            object.startcol = plan.firstcol;
            object.endcol = qMax(plan.firstcol, plan.lastcol());
            continue;
        }
        // The flag marks an object that shares its cell of the form with another one, so the
        // columns between the lines cannot belong to it alone.
        object.cellflag = object.ruling.hasSides() && firstOf(band.objects, sharesRuling);
        if (object.cellflag || !object.ruling.hasSides()) {
            // With columns 2, 3 and 4 beginning at 0, 100 and 200, an object from 100 to 150 has
            // passed column 2, so it starts in 3. Column 4 begins beyond its right edge, so it
            // also ends in 3.
            const int passed = lastColumn(plan, [&](const SheetColumn &column) { return column.x2() <= object.x; });
            object.startcol = qBound<int>(plan.firstcol, passed + 1, n_xls_worksheet::mostColumns);
            object.endcol = lastColumn(plan, [&](const SheetColumn &column) { return column.x <= object.x2(); });
        }
        // The search may return 0, or the lines may leave no column between them. An object keeps
        // at least one.
        object.endcol = qMax(object.startcol, object.endcol);
    }
}

// In a ruled form, the cells under one line begin in the same row, and those above one line end in the same row.
void alignRuledCells(const Plan &plan, Band &band)
{
    // These are pointers into the band's objects, which must not be added to or sorted while they
    // are in use.
    std::vector<Object *> cells;
    for (Object &object : band.objects) {
        const Ruling &ruling = object.ruling;
        if (ruling.hasSides() && (ruling.topline > 0 || ruling.bottomline > 0) && !object.cellflag)
            cells.push_back(&object);
    }
    // From top to bottom, the cells before the current one already have their final start row,
    // which the current one can take over.
    sortBy(cells, [](const Object *cell) { return std::pair(cell->y, cell->x); });
    const bool closesReport = band.role == Band::Summary || band.role == Band::Footer;

    for (size_t i = 0; i < cells.size(); ++i) {
        Object &cell = *cells[i];
        if ((band.role == Band::Header && cell.ruling.topline == 0) ||
            (band.role == Band::Summary && cell.ruling.bottomline == 0))
            continue;
        // A ruling keeps just the height of its line, so the line itself is looked up again by
        // that height. A height of 0 stands for no line.
        const auto lineAt = [&](int y) {
            return lastOf(band.lines,
                          [&](const Line &l) { return y > 0 && l.horizontal && l.y1 == y && overlap(l, cell); });
        };
        const Line *top = lineAt(cell.ruling.topline), *bottom = lineAt(cell.ruling.bottomline);

        const auto sharesTop = [&](const Object *other) {
            return !other->isFiller() && other->y >= top->y1 - plan.toleranceY && overlap(*top, *other);
        };
        // Without a line above it, a cell reaches up to the first row of its band, except in the
        // summary and the footer. From here on, sharesTop is used only if there is a top line,
        // because it reads that line.
        if (!top && !closesReport)
            cell.startrow = 1;
        else if (Object **highest = top ? firstOf(before(cells, i), sharesTop) : nullptr)
            cell.startrow = (*highest)->startrow;

        const auto sharesBottom = [&](const Object *other) {
            return !other->isFiller() && (bottom ? other->y < bottom->y1 && overlap(*bottom, *other)
                                                 : !closesReport && other->endrow > cell.endrow);
        };
        // Taking the larger value means that a cell can grow downwards here but not shrink.
        if (Object **lowest = lastOf(after(cells, i), sharesBottom))
            cell.endrow = qMax(cell.endrow, (*lowest)->endrow);
        cell.endrow = qMax(cell.startrow, cell.endrow);
    }
}

// Moves the objects of a crosstab's levels into its header, each level below the one before.
void foldHeaderLevels(Report &report)
{
    Band &header = report.header;
    // A header without objects takes no height, so the first level then starts at the top.
    int top = header.objects.empty() ? 0 : header.source->height;
    for (Band &level : report.headerLevels) {
        if (&level == &report.headerLevels.front())
            std::erase_if(level.objects, std::mem_fn(&Object::isFiller));
        // The count is taken anew for each level, because the levels before it have already added
        // their rows. Below a header of 2 rows, row 1 of the first level becomes row 3.
        const int rows = header.rowCount();
        for (Object object : level.objects) {
            object.y += top;
            object.startrow += rows;
            object.endrow += rows;
            header.objects.push_back(object);
        }
        std::ranges::move(level.nested, std::back_inserter(header.nested));
        top += level.source->height;
    }
    report.headerLevels.clear();
}

void spanLineRows(const Plan &plan, Band &band)
{
    // The two searches below depend on this order: the last match is the lowest object and the
    // first match the highest.
    sortBy(band.objects, [](const Object &object) { return std::pair(object.startrow, object.endrow); });
    const auto lowestAbove = [&](int y) {
        return lastOf(band.objects, [&](const Object &object) { return object.y2() <= y + plan.toleranceY; });
    };
    const auto highestBelow = [&](int y) {
        return firstOf(band.objects, [&](const Object &object) { return object.y >= y - plan.toleranceY; });
    };
    for (Line &line : band.lines) {
        // A horizontal line goes with the object above it, or with row 1 if there is none, which
        // onTop records. A vertical line runs from the first object that begins beside it to the
        // last one that ends beside it.
        const Object *first = line.horizontal ? lowestAbove(line.y1) : highestBelow(line.y1);
        const Object *last = line.horizontal ? nullptr : lowestAbove(line.y2);
        line.startrow = first ? first->startrow : 1;
        line.endrow = last ? last->endrow : line.startrow;
        line.onTop = line.horizontal && !first;
    }
}

void spanLineColumns(const Plan &plan, Band &band)
{
    for (Line &line : band.lines) {
        // The tolerance absorbs small offsets at both ends. With columns 2, 3 and 4 beginning at
        // 0, 100 and 200 and a tolerance of 3, a line from 98 to 201 takes column 3 alone.
        const auto isAtStart = [&](const SheetColumn &column) { return column.x <= line.x1 + plan.toleranceX; };
        const auto isBeforeEnd = [&](const SheetColumn &column) { return column.x < line.x2 - plan.toleranceX; };
        line.startcol = qMax(plan.firstcol, lastColumn(plan, isAtStart));
        line.endcol = line.horizontal ? qMax(line.startcol, lastColumn(plan, isBeforeEnd)) : line.startcol;
    }
}

// Converts a width into the layout units that blanks will stand for. A small one is not worth a blank.
int blankRoom(const Plan &plan, int width)
{
    const int room = plan.scale.toLayoutUnits(width, Scale::Across);
    // A width of 50 gives 0 and one of 51 gives 51. A negative width, from objects that overlap,
    // gives 0 too.
    return room > 50 ? room : 0;
}

// Two objects claim the same column. One that barely reaches into it gives it up, or else they share a cell.
void settleClash(const Plan &plan, Object &left, Object &right)
{
    const int least = plan.scale.fromLayoutUnits(100, Scale::Across);
    // Past the last column there is no edge to ask for, so the right object's own start stands in
    // and the distance to it is 0.
    const auto edge = [&](int number) { return number <= plan.lastcol() ? plan.column(number).x : right.x; };
    const bool leftBarelyReaches = left.x2() - edge(right.startcol) < least;

    if (right.endcol > left.endcol && edge(right.startcol + 1) - right.x < least) {
        ++right.startcol;
        right.objspace = 0;
    } else if (leftBarelyReaches && left.endcol > left.startcol) {
        // Say the columns 2 and 3 begin at 0 and 300 layout units, the left object runs from 0 to
        // 330 and the right one lies within column 3. The left one reaches only 30 into it, so it
        // now ends in column 2.
        left.endcol = qMax(left.startcol, right.startcol - 1);
        right.objspace = 0;
    } else if (leftBarelyReaches && right.endcol > right.startcol) {
        --right.endcol;
    } else {
        // Both now start in the same column, and the blanks measure the gap between them: after a
        // left object from 0 to 200, a right one at 260 gets room for 60 layout units.
        right.startcol = left.startcol;
        right.objspace = blankRoom(plan, right.x - left.x2());
        left.mergeflag = true;
        left.filledWidth = blankRoom(plan, left.width);
    }
}

// Goes through a band from left to right, indents each text as in the report and settles its clash, if it has one.
void spaceNeighbours(const Plan &plan, Band &band)
{
    sortBy(band.objects, [](const Object &object) { return std::tuple(object.x, object.startrow, object.x2()); });
    for (size_t i = 0; i < band.objects.size(); ++i) {
        Object &object = band.objects[i];
        // A start column can lie beyond the last column of the plan, and such a column has no
        // position to measure from.
        if (object.leftAligned && object.startcol <= plan.lastcol())
            object.objspace = blankRoom(plan, object.x - plan.column(object.startcol).x);

        const auto clashes = [&](const Object &other) {
            return other.startrow <= object.endrow && other.endrow >= object.startrow &&
                   other.endcol >= object.startcol;
        };
        // The nearest object on the left that shares a row and reaches this column is the one to
        // settle with. Its own clash has been settled before, since the loop goes from left to
        // right.
        if (Object *neighbour = lastOf(before(band.objects, i), clashes))
            settleClash(plan, *neighbour, object);
    }
}

// A nested report is as wide as its objects together.
void spanNestedReport(Report &report)
{
    // Starting from the highest number lets the first object lower it. A report without objects
    // keeps this value.
    report.startcol = n_xls_worksheet::mostColumns;
    for (const Band *band : report.ownBands()) {
        for (const Object &object : band->objects) {
            report.startcol = qMin(report.startcol, object.startcol);
            report.endcol = qMax(report.endcol, object.endcol);
        }
    }
}

} // namespace

void of_buildcells(Plan &plan)
{
    const auto hasHorizontalLine = [](const Band *band) {
        return firstOf(band->lines, std::mem_fn(&Line::horizontal));
    };
    const bool hasCells = plan.ruled && firstOf(plan.main.allBands(), hasHorizontalLine);
    for (Report *report : plan.main.withNested()) {
        for (Band *band : report->ownBands()) {
            if (hasCells)
                findRulings(plan, *band);
            stackRows(plan, *band);
            spanColumns(plan, *band, report == &plan.main);
            alignRuledCells(plan, *band);
        }
    }

    // This must be read before the folding, which adds the levels' rows to the header and then
    // clears the levels. With 2 header rows the table begins in row 3.
    if (plan.main.layout->style == PageLayout::Style::Crosstab)
        plan.tableFirstRow = plan.main.headerLevels.empty() ? 1 : plan.main.header.rowCount() + 1;
    foldHeaderLevels(plan.main); // This comes first because it moves the nested reports of the levels.

    for (Report *report : plan.main.withNested()) {
        foldHeaderLevels(*report);
        for (Band *band : report->ownBands()) {
            spanLineRows(plan, *band);
            spanLineColumns(plan, *band);
            spaceNeighbours(plan, *band);
        }
        // The width is taken last, because settling the neighbours can still change the columns of
        // the objects.
        if (report != &plan.main)
            spanNestedReport(*report);
    }
    plan.main.startcol = plan.firstcol;
    plan.main.endcol = plan.lastcol();
}

} // namespace xlsexport
