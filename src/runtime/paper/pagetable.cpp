#include "runtime/paper/pagetable.h"

#include "runtime/paper/letters.h"

#include <numeric>

namespace {

constexpr double UsualSize = 9;
constexpr int Padding = 85; // between a cell's lines and its text
constexpr int Thin = 12, Thick = 25;

// What a column asks for, in sizes of its letters.
struct Wish {
    double natural = 0;
    double least = 0; // narrower than this it can't be read

    double within(double limit) const { return qMax(least, qMin(natural, limit)); }
};

// Texts may break anywhere and moments after their day; figures never do.
Wish wishOf(const PageLayout &layout, int c, const QList<PageStep> &sums)
{
    const Column &column = layout.columns[c];
    double natural = 0;
    for (const QVariantList &row : layout.rows)
        natural = qMax(natural, textWidth(Rows::shown(column, row.value(c)), false));
    for (const PageStep &sum : sums) {
        const PageRow covered = {.layout = &layout, .first = sum.first, .last = sum.last};
        natural = qMax(natural, textWidth(Rows::shown(column, covered.sum(column.name)), true));
    }
    const double least = column.kind == Kind::Text     ? qMin(natural, 2.0)
                         : column.kind == Kind::Moment ? qMin(natural, textWidth(u"0000-00-00", false))
                                                       : natural;
    const double caption = textWidth(column.caption, true);
    return {qMax(natural, caption), qMax(least, qMin(caption, 2.1))};
}

QList<Wish> wishesOf(const PageLayout &layout, const QStringList &summed)
{
    QList<PageStep> sums = steps(layout);
    sums.removeIf(
        [](const PageStep &step) { return step.type == PageStep::GroupHeader || step.type == PageStep::Detail; });
    QList<Wish> wishes;
    for (int c = 0; c < layout.columns.size(); ++c)
        wishes << wishOf(layout, c, summed.contains(layout.columns[c].name) ? sums : QList<PageStep>());
    return wishes;
}

// What they take together when none gets more than a limit, unless it can't do with less.
double together(const QList<Wish> &wishes, double limit)
{
    double sum = 0;
    for (const Wish &wish : wishes)
        sum += wish.within(limit);
    return sum;
}

// The smaller the letters are, the sooner a text rather breaks than they get smaller still.
double fittingSize(const QList<Wish> &wishes, int room)
{
    const std::pair<double, double> bargains[] = {{12, 7.5}, {8, 6}, {4, 5}, {0, 0.5}};
    for (const auto &[unbroken, smallest] : bargains) {
        for (double size = UsualSize; size >= smallest; size -= 0.5) {
            if (together(wishes, unbroken) * letterSize(size) <= room)
                return size;
        }
    }
    return 0.5;
}

// The widest columns give way until all fit; what is left over is shared out in proportion.
QList<int> fittingWidths(const QList<Wish> &wishes, int room, double size)
{
    double limit = 0;
    for (double step = 512; step > 0.01; step /= 2) {
        if (together(wishes, limit + step) * letterSize(size) <= room)
            limit += step;
    }
    QList<int> widths;
    for (const Wish &wish : wishes)
        widths << int(wish.within(limit) * room / together(wishes, limit));
    return widths;
}

int alignmentOf(const Column &column)
{
    return column.kind == Kind::Number    ? Qt::AlignRight
           : column.kind == Kind::Integer ? Qt::AlignHCenter
                                          : Qt::AlignLeft;
}

// Where the columns stand and how large they are written.
struct Measures {
    double size;
    int height;       // of a row
    QList<int> edges; // of the columns, from the left of the first to the right of the last

    QRect cell(int c, int top) const
    {
        return {edges[c] + Padding, top, edges[c + 1] - edges[c] - 2 * Padding, height};
    }

    // The upright lines of a row that is added to a band, and the line below it.
    void rule(PageBand &band, const QList<int> &at, int pen = Thin) const
    {
        const int top = band.height;
        band.height += height;
        for (const int x : at)
            band.items << lineItem(x, top, x, band.height);
        band.items << lineItem(0, band.height, edges.last(), band.height, pen);
    }
};

Measures measure(const PageLayout &layout, const QStringList &summed)
{
    const QList<Wish> wishes = wishesOf(layout, summed);
    const int width = layout.setup.printable().width();
    const int room = qMax(1, width - int(wishes.size()) * 2 * Padding);
    const double size = fittingSize(wishes, room);
    QList<int> edges = {0};
    for (const int inner : fittingWidths(wishes, room, size))
        edges << edges.last() + inner + 2 * Padding;
    edges.last() = width;
    return {size, int(letterSize(size) * (layout.setup.isLow() ? 1.55 : 1.75)), edges};
}

// A spreadsheet program has fonts of its own and shows ### for a figure that doesn't fit, so each column gets some
// slack.
Measures measureSheet(const PageLayout &layout, const QStringList &summed, int leastWidth)
{
    constexpr double Slack = 1; // letters
    QList<double> widths;
    for (const Wish &wish : wishesOf(layout, summed))
        widths << (wish.natural + Slack) * letterSize(UsualSize);
    const double stretch = qMax(1.0, leastWidth / std::accumulate(widths.begin(), widths.end(), 0.0));
    QList<int> edges = {0};
    for (const double width : widths)
        edges << edges.last() + int(width * stretch) + 2 * Padding;
    return {UsualSize, int(letterSize(UsualSize) * 1.75), edges};
}

void addCaptions(PageLayout &layout, const Measures &table)
{
    PageBand &band = layout.header;
    for (int c = 0; c < layout.columns.size(); ++c) {
        const Column &column = layout.columns[c];
        band.items << textItem(table.cell(c, band.height), column.caption, table.size, Qt::AlignHCenter, true);
        band.items.last().name = column.name + "_t";
    }
    band.items << lineItem(0, band.height, table.edges.last(), band.height, Thick);
    table.rule(band, table.edges);
}

void addRow(PageLayout &layout, const Measures &table)
{
    PageBand &band = layout.detail;
    for (int c = 0; c < layout.columns.size(); ++c) {
        band.items << PageItem{.type = PageItem::Column,
                               .name = layout.columns[c].name,
                               .place = table.cell(c, band.height),
                               .size = table.size,
                               .align = alignmentOf(layout.columns[c])};
    }
    table.rule(band, table.edges);
}

// Makes a row of sums. The label stands before them, unless the first column has a sum itself.
PageBand sumsRow(const PageLayout &layout, const Measures &table, const QStringList &summed, const PageItem &label,
                 int pen)
{
    PageBand band;
    for (int c = 0; c < layout.columns.size(); ++c) {
        const Column &column = layout.columns[c];
        if (summed.contains(column.name)) {
            band.items << PageItem{
                .type = PageItem::Computed,
                .name = "sum_" + column.name,
                .place = table.cell(c, 0),
                .value = [name = column.name](const PageRow &row) { return QVariant(row.sum(name)); },
                .kind = Kind::Number,
                .places = column.places,
                .size = table.size,
                .bold = true,
                .align = alignmentOf(column)};
        } else if (c == 0) {
            band.items << label;
        }
    }
    table.rule(band, {0, table.edges.last()}, pen);
    return band;
}

// A group's name takes all columns up to the first sum.
PageItem groupLabel(const PageLayout &layout, const Measures &table, const QStringList &summed, const QString &by)
{
    int last = 0;
    while (last + 1 < layout.columns.size() && !summed.contains(layout.columns[last + 1].name))
        ++last;
    const auto label = [by](const PageRow &row) {
        const QString name = row.value(by).toString();
        return QVariant((name.isEmpty() ? QStringLiteral("（未填写）") : name) + QStringLiteral(" 小计"));
    };
    return {.type = PageItem::Computed,
            .place = table.cell(0, 0).united(table.cell(last, 0)),
            .value = label,
            .size = table.size,
            .bold = true};
}

void addBands(PageLayout &layout, const Measures &table, const QStringList &summed)
{
    addCaptions(layout, table);
    addRow(layout, table);
    if (summed.isEmpty())
        return;
    for (PageGroup &group : layout.groups)
        group.trailer = sumsRow(layout, table, summed, groupLabel(layout, table, summed, group.by.first()), Thin);
    const PageItem label =
        textItem(table.cell(0, 0), QStringLiteral("合计"), table.size, alignmentOf(layout.columns.first()), true);
    layout.summary = sumsRow(layout, table, summed, label, Thick);
}

} // namespace

int wishedWidth(const PageLayout &layout)
{
    constexpr int LongText = 24; // breaks on any paper
    return int(together(wishesOf(layout, {}), LongText) * letterSize(UsualSize)) +
           int(layout.columns.size()) * 2 * Padding;
}

void addTable(PageLayout &layout, const QStringList &summed)
{
    if (!layout.columns.isEmpty())
        addBands(layout, measure(layout, summed), summed);
}

int addSheetTable(PageLayout &layout, const QStringList &summed, int leastWidth)
{
    const Measures table = measureSheet(layout, summed, leastWidth);
    addBands(layout, table, summed);
    for (PageBand *band : {&layout.header, &layout.detail, &layout.summary})
        band->items.removeIf([](const PageItem &item) { return item.type == PageItem::Line; });
    return table.edges.last();
}
