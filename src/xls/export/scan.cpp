/*
 * Turns a page layout into the report of bands that the later steps place on a sheet.
 * of_scanlayout() runs a Scanner over the main layout. It copies what can be seen into the objects
 * and lines of each band, and starts a second Scanner for a layout that is nested in the first.
 * The results point back into the layout, so the layout must outlive them. Both Scanners add their
 * notices to the same plan. Fillers come last, because they depend on the finished lines and
 * objects of a band.
 */
#include "xls/export/scan.h"

#include "xls/export/looks.h"

namespace xlsexport {
namespace {

using Style = PageLayout::Style;

// An item of a band this low, or one that begins below its band, cannot be seen.
bool isInside(const PageItem &item, const PageBand &band)
{
    constexpr int Collapsed = 10;
    // The lower edge still counts as inside: in a band 80 high, an item at 80 stays and one at 81
    // is left out.
    return band.height > Collapsed && item.place.y() <= band.height;
}

bool isAlwaysHidden(const PageItem &item)
{
    // The value is asked for an empty row, so one that depends on the row must be ruled out first.
    // An item that is hidden in some rows only is therefore kept.
    return item.visible.isFixed() && !item.visible.of({});
}

bool fillsCell(const PageItem &item)
{
    return item.type == PageItem::Text || item.type == PageItem::Column || item.type == PageItem::Computed;
}

int of_convertpenwidth(const PageItem &line, const Scale &scale)
{
    using enum Border::Style;
    if (line.penStyle == Qt::DashLine)
        return Dashed;
    if (line.penStyle == Qt::DotLine)
        return Dotted;
    const int width = scale.toLayoutUnits(line.pen, Scale::Down);
    // Both bounds are exclusive: 11 layout units are thick, 6 to 10 are medium, and 5 or fewer are
    // thin.
    return width > 10 ? Thick : width > 5 ? Medium : Thin;
}

QString otherUnits(const PageItem &nested, PageLayout::Units wanted)
{
    // The three texts go into a single arg() call, so a %1 inside the object's name is not
    // replaced in its turn.
    return QStringLiteral("当前报表的子数据窗口或嵌套数据窗口的计量单位不一致!\r\n\r\n"
                          "对象名称：:%1\r\n报表的计量类型：%2\r\n对象的计量类型：%3")
        .arg(nested.name, QString::number(int(wanted)), QString::number(int(nested.report->units)));
}

PageRow rowOf(const PageLayout &layout, int row)
{
    // An empty layout has -1 as its last row. A row past the end becomes -1 too: with three rows,
    // 2 stays and 3 turns into -1.
    const int last = int(layout.rows.size()) - 1;
    return {&layout, row <= last ? row : -1, 0, last};
}

// Scans the main report, or a nested one that stands in a window of the main report.
class Scanner
{
public:
    // The row number is the main report's even when a nested layout is scanned, and rowOf() checks
    // it against the rows of the layout at hand. Without a window the offset is (0, 0).
    Scanner(Plan &plan, const PageLayout &layout, std::optional<QRect> window = {})
        : m_plan(plan), m_layout(layout), m_window(window), m_offset(window.value_or(QRect()).topLeft()),
          m_current(rowOf(layout, plan.main.layout->currentRow))
    {
    }

    Report report() const
    {
        Report report = {.layout = &m_layout,
                         .header = band(Band::Header, m_layout.header),
                         .detail = band(Band::Detail, m_layout.detail),
                         .summary = band(Band::Summary, m_layout.summary),
                         .footer = band(Band::Footer, m_layout.footer)};
        for (const PageGroup &group : m_layout.groups) {
            report.groupHeaders.push_back(band(Band::GroupHeader, group.header));
            report.groupTrailers.push_back(band(Band::GroupTrailer, group.trailer));
        }
        if (m_layout.style == Style::Crosstab) {
            for (const PageBand &level : m_layout.headerLevels)
                report.headerLevels.push_back(band(Band::Header, level));
        }
        // The reference may point into the vector of levels, so it must be taken after the last
        // level has been pushed. The foreground items are then checked against the height of this
        // band.
        Band &top = report.headerLevels.empty() ? report.header : report.headerLevels.front();
        for (const PageItem &item : m_layout.foreground) {
            if (item.name != "sys_back")
                add(item, top);
        }
        return report;
    }

private:
    Band band(Band::Role role, const PageBand &source) const
    {
        Band band = {.role = role, .source = &source};
        for (const PageItem &item : source.items) {
            if (role != Band::Detail || item.name != "sys_lastcol")
                add(item, band);
        }
        return band;
    }

    void add(const PageItem &item, Band &band) const
    {
        if (!isInside(item, *band.source) || isInHiddenColumn(item))
            return;
        if (item.type == PageItem::Report)
            of_scannested(item, band);
        else if (item.type == PageItem::Line && !isAlwaysHidden(item))
            addLine(item, band);
        else if (fillsCell(item) && !isAlwaysHidden(item))
            addObject(item, band);
    }

    // A hidden column of a grid takes its caption and its sums with it.
    bool isInHiddenColumn(const PageItem &item) const
    {
        // Both edges count as covered: a hidden column at 100 with a width of 50 takes along a
        // caption in the same place, while a title that begins at 90 stays.
        return m_layout.style == Style::Grid && firstOf(m_layout.detail.items, [&](const PageItem &column) {
                   return fillsCell(column) && isAlwaysHidden(column) && item.place.left() >= column.place.left() &&
                          item.place.right() <= column.place.right();
               });
    }

    QRect placeOf(const PageItem &item) const { return item.placeOf ? item.placeOf(m_current) : item.place; }

    void addObject(const PageItem &item, Band &band) const
    {
        const QRect place = placeOf(item);
        // The place is still relative to the window here, so this test must come before the offset
        // is added.
        if (m_window && place.x() > m_window->width())
            return;
        Object &object = band.objects.emplace_back();
        object.item = &item;
        object.home = band.source;
        object.name = item.name;
        object.x = place.x() + m_offset.x();
        object.y = place.y() + m_offset.y();
        object.width = place.width();
        object.height = place.height();
        object.rowindetail = m_layout.rowsPerDetail > 1 ? qMax(1, item.rowInDetail) : 1;
        // This decides whether spaceNeighbours() measures an indent from the start of the object's
        // column.
        object.leftAligned = !(item.align.of(m_current) & (Qt::AlignRight | Qt::AlignHCenter));
        object.sparse = band.role == Band::Detail && item.type != PageItem::Text && m_layout.sparse.contains(item.name);
    }

    void addLine(const PageItem &item, Band &band) const
    {
        if (!item.tag.isEmpty() && item.tag == m_plan.options.lineTag.trimmed())
            return;
        const QRect place = placeOf(item).translated(m_offset);
        Line &line = band.lines.emplace_back();
        // A negative width or height means that the line runs backwards, and x1 and y1 must be its
        // smaller ends. From 300 with a width of -100, it goes from 200 to 300.
        line.x1 = place.x() + qMin(0, place.width());
        line.y1 = place.y() + qMin(0, place.height());
        line.x2 = line.x1 + qAbs(place.width());
        line.y2 = line.y1 + qAbs(place.height());
        // The extent across decides alone, so a slanted line that is wide enough counts as
        // horizontal too.
        line.horizontal = line.x2 - line.x1 > m_plan.scale.fromLayoutUnits(20, Scale::Across);
        line.style = of_convertpenwidth(item, m_plan.scale);
        line.colour = item.colour.of(m_current);
    }

    // Nesting goes only one level deep.
    void of_scannested(const PageItem &item, Band &band) const
    {
        if (m_window || !item.report)
            return;
        // The plan converts lengths with one scale, so a report in other units is left out with a
        // notice.
        if (item.report->units != m_layout.units)
            m_plan.notices << otherUnits(item, m_layout.units);
        else if (item.report->style != Style::Other)
            band.nested.push_back(
                {&item, std::make_shared<Report>(Scanner(m_plan, *item.report, item.place).report())});
    }

    Plan &m_plan;
    const PageLayout &m_layout;
    const std::optional<QRect> m_window;
    const QPoint m_offset;
    const PageRow m_current; // What cannot change from row to row is evaluated for this row.
};

// Two horizontal lines with nothing between them get a filler, so that the sheet keeps the empty row.
void addFillers(const Plan &plan, Band &band)
{
    const int least = plan.scale.fromLayoutUnits(50, Scale::Down);
    sortBy(band.lines, &Line::y1);
    // The loop goes upwards, and this is the horizontal line met just before. Fillers are added to
    // the objects, so pointers into the lines stay valid.
    const Line *lower = nullptr;
    for (auto upper = band.lines.crbegin(); upper != band.lines.crend(); ++upper) {
        if (!upper->horizontal)
            continue;
        const auto isBetween = [&](const Object &object) {
            return object.y > upper->y1 - plan.toleranceY && object.y2() < lower->y1 + plan.toleranceY;
        };
        // The check of lower must come first, because isBetween reads it and the lowest line has
        // none below it.
        if (lower && lower->y1 - upper->y1 > least && !firstOf(band.objects, isBetween)) {
            Object &filler = band.objects.emplace_back();
            filler.home = band.source;
            filler.x = upper->x1 + plan.toleranceX;
            filler.y = upper->y1 + plan.toleranceY;
            filler.width = filler.height = least;
        }
        lower = &*upper;
    }
}

} // namespace

void of_scanlayout(Plan &plan)
{
    plan.main = Scanner(plan, *plan.main.layout).report();
    for (Band *band : plan.main.allBands())
        addFillers(plan, *band);
}

} // namespace xlsexport
