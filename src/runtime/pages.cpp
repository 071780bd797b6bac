/*
 * Lays out a list with groups and sums on pages and paints them, measuring in hundredths of a
 * millimetre. The rows are first turned into a sequence of steps, one for each band to print; the
 * constructor of Pages measures these and decides where pages begin, and paint() draws the steps
 * of one page between header and footer. Measuring and drawing share the same line breaking and
 * arrangement, so that a band takes the height reserved for it. addTable() fills the bands of a
 * layout from its columns and rows, so it must run before Pages is made.
 */
#include "runtime/pages.h"

#include "runtime/letters.h"

#include <QPainter>

namespace {

constexpr double Point = 2540 / 72.0; // in hundredths of a millimetre
constexpr int Padding = 70;           // between a cell's lines and its text
constexpr double LineHeight = 1.36;   // of its letters' size

// Closing signs may not begin a line and opening signs may not end one. A surrogate pair stays
// whole, and a blank stays at the end of its line. Otherwise a line may break after a blank, a
// hyphen or a slash, and on either side of a letter from 0x2e80 on, which includes the Chinese
// ones.
bool mayBreakBetween(QChar before, QChar after)
{
    static const QString closing = QStringLiteral("，。、；：？！）】》」』”’%,.;:?!)]}>");
    static const QString opening = QStringLiteral("（【《「『“‘([{<¥￥");
    if (closing.contains(after) || opening.contains(before) || after.isLowSurrogate() || after.isSpace())
        return false;
    return before.isSpace() || before == '-' || before == '/' || before.unicode() >= 0x2e80 ||
           after.unicode() >= 0x2e80;
}

// The lines of a text in a width given in sizes of its letters.
QStringList broken(const QString &text, double width, bool bold)
{
    if (!text.contains('\n') && textWidth(text, bold) <= width)
        return {text};
    QStringList lines;
    for (const QString &paragraph : QString(text).remove('\r').split('\n')) {
        qsizetype begin = 0;
        // This is the last place where the line may break; it counts only while it lies beyond the
        // line's beginning.
        qsizetype chance = 0;
        double used = 0;
        for (qsizetype i = 0; i < paragraph.size(); ++i) {
            if (i > begin && mayBreakBetween(paragraph[i - 1], paragraph[i]))
                chance = i;
            used += textWidth(QStringView(paragraph).mid(i, 1), bold);
            // The first letter of a line is taken even if it is too wide, or the loop would add
            // empty lines. Blanks may hang over the edge, since they are trimmed.
            if (used <= width || i == begin || paragraph[i].isSpace() || paragraph[i].isLowSurrogate())
                continue;
            const qsizetype end = chance > begin ? chance : i; // a word wider than the line is cut
            lines << paragraph.mid(begin, end - begin).trimmed();
            begin = end;
            // The letters after the break already belong to the next line. With letters one wide
            // and a width of 5, "ab cdef" overflows at the e; "ab" is put out and the new line
            // starts with the 3 used by "cde".
            used = textWidth(QStringView(paragraph).mid(begin, i - begin + 1), bold);
        }
        lines << paragraph.mid(begin).trimmed();
    }
    return lines;
}

// Fonts come in whole units.
int letterSize(const PageItem &item, const PageRow &row)
{
    // A size of 12 points gives 423 units.
    return qRound(item.size.of(row) * Point);
}

QStringList linesOf(const PageItem &item, const PageRow &row)
{
    // The width is divided by the letter size because broken() counts in letters. The 2.0 units of
    // slack keep a text that just fits from breaking through rounding.
    const QString text = item.shown(row);
    return text.isEmpty() ? QStringList()
                          : broken(text, (item.place.width() + 2.0) / letterSize(item, row), item.bold.of(row));
}

bool isText(const PageItem &item)
{
    // This depends on the order of the enumerators: a type that holds text must not be declared
    // after Computed.
    return item.type <= PageItem::Computed;
}

// Where the items of a band stand when some texts need more room than they were given: all that is
// level with or below the bottom of such a text moves down with it.
QList<QRect> arranged(const PageBand &band, const PageRow &row, int &height)
{
    struct Growth {
        int bottom;
        int down; // how far the bottom moves
    };
    QList<Growth> growths;
    // The largest shift counts, not the total, because each growth already includes the shifts
    // above it. If a text from 0 to 100 needs 180, its bottom moves by 80. If the next, from 100
    // to 200, needs 150, it begins at 180 and ends at 330, so what lies below moves by 130.
    const auto moved = [&growths](int edge) {
        int down = 0;
        for (const Growth &growth : growths)
            down = growth.bottom <= edge ? qMax(down, growth.down) : down;
        return edge + down;
    };
    // Growths are found in the order of the items, so a text that grows must be listed after those
    // that push it down.
    for (const PageItem &item : band.items) {
        const qsizetype lines = isText(item) ? linesOf(item, row).size() : 0;
        const int needed = int((lines * LineHeight + 0.4) * letterSize(item, row)); // with some air above and below
        const int bottom = item.place.y() + item.place.height();
        if (lines > 1 && needed > item.place.height())
            growths << Growth{bottom, moved(item.place.y()) + needed - bottom};
    }
    QList<QRect> places;
    for (const PageItem &item : band.items) {
        const int top = moved(item.place.y());
        // Top and bottom move separately, so an upright line beside a growing text gets longer
        // with it.
        places << QRect(item.place.x(), top, item.place.width(), moved(item.place.y() + item.place.height()) - top);
    }
    height = moved(band.height);
    return places;
}

int heightOf(const PageBand &band, const PageRow &row)
{
    // Nearly all bands of a long list have no text that is wider than its place.
    const bool grows = std::any_of(band.items.begin(), band.items.end(),
                                   [&](const PageItem &item) { return isText(item) && linesOf(item, row).size() > 1; });
    // Without a text of several lines arranged() would find no growth, so the band's own height is
    // the same result at less cost.
    int height = band.height;
    if (grows)
        arranged(band, row, height);
    return height;
}

void drawText(QPainter &painter, const PageItem &item, const QRect &place, const PageRow &row)
{
    const QStringList lines = linesOf(item, row);
    if (lines.isEmpty())
        return;
    const int size = letterSize(item, row);
    const bool bold = item.bold.of(row);
    const int align = item.align.of(row);
    QFont font = printedLetters(bold, item.italic.of(row));
    font.setPixelSize(size);
    painter.setFont(font);
    painter.setPen(item.colour.of(row));
    // This is negative if the lines need more than their place; a centred text then sticks out
    // equally above and below.
    const double room = place.height() - lines.size() * size * LineHeight;
    double y = place.y() + (align & Qt::AlignTop ? 0 : align & Qt::AlignBottom ? room : room / 2);
    // The middle of a line lies 0.68 of the letter size below its top, and the baseline 0.38
    // lower, half the difference of 0.88 and 0.12.
    for (const QString &line : lines) {
        const double spare = place.width() - textWidth(line, bold) * size;
        const double x = place.x() + (align & Qt::AlignRight ? spare : align & Qt::AlignHCenter ? spare / 2 : 0);
        // Chinese letters stand 0.88 above the baseline and 0.12 below it.
        painter.drawText(QPointF(x, y + size * (LineHeight / 2 + 0.38)), line);
        y += size * LineHeight;
    }
}

void drawBand(QPainter &painter, const PageBand &band, const PageRow &row)
{
    int height = 0;
    const QList<QRect> places = arranged(band, row, height);
    // The background goes first because it would cover the items. It takes the height after
    // growth.
    if (const QColor colour = band.background.of(row); colour.isValid())
        painter.fillRect(0, 0, row.layout->setup.printable().width(), height, colour);
    for (int i = 0; i < places.size(); ++i) {
        const PageItem &item = band.items[i];
        const QRect &place = places[i];
        // An invisible item has still taken part in arranged(), so its text can make the band
        // higher.
        if (!item.visible.of(row))
            continue;
        if (const QColor colour = item.background.of(row); colour.isValid())
            painter.fillRect(place, colour);
        if (item.type == PageItem::Line) {
            painter.setPen(QPen(item.colour.of(row), item.pen, Qt::SolidLine, Qt::SquareCap));
            painter.drawLine(place.x(), place.y(), place.x() + place.width(), place.y() + place.height());
        } else if (item.type == PageItem::Picture) {
            // The picture keeps its proportions and stands at the left of its place, centred in
            // height.
            const QSize size = item.picture.size().scaled(place.size(), Qt::KeepAspectRatio);
            painter.drawImage(QRect(place.topLeft() + QPoint(0, (place.height() - size.height()) / 2), size),
                              item.picture);
        } else {
            drawText(painter, item, place, row);
        }
    }
}

} // namespace

int PageLayout::column(const QString &name) const
{
    for (int c = 0; c < columns.size(); ++c) {
        if (columns[c].name == name)
            return c;
    }
    return -1;
}

QVariant PageRow::value(const QString &column) const
{
    const int c = layout->column(column);
    // The row is -1 in the bands of an empty list, which gives an invalid value here.
    return c < 0 || row < 0 || row >= layout->rows.size() ? QVariant() : layout->rows[row].value(c);
}

// The range depends on the step: a group's header and trailer sum the group, the summary sums all
// rows, and a detail sums only its own. An empty list has the range 0 to -1, and the sum stays 0.
Decimal PageRow::sum(const QString &column) const
{
    const int c = layout->column(column);
    Decimal sum = 0;
    for (int r = first; c >= 0 && r <= last; ++r)
        sum += layout->rows[r].value(c).value<Decimal>().orZero();
    return sum;
}

QString PageItem::shown(const PageRow &row) const
{
    // Only a Column item is formatted by the rules of its column; the others bring their own kind
    // and number of places.
    if (type != Column)
        return Rows::shown({{}, {}, kind, places}, value.of(row));
    const int c = row.layout->column(name);
    return c < 0 ? QString() : Rows::shown(row.layout->columns[c], row.value(name));
}

const PageBand &PageStep::band(const PageLayout &layout) const
{
    switch (type) {
    case GroupHeader:
        return layout.groups[group].header;
    case GroupTrailer:
        return layout.groups[group].trailer;
    case Summary:
        return layout.summary;
    default:
        return layout.detail;
    }
}

// Puts the bands in printing order. With one group and the rows A, A, B the steps are header,
// detail, detail, trailer, header, detail, trailer and summary.
QList<PageStep> steps(const PageLayout &layout)
{
    const int rows = int(layout.rows.size());
    const int groups = int(layout.groups.size());
    // This compares with the row above, so it must not be called for row 0. A name that is no
    // column counts as unchanged.
    const auto differ = [&](int group, int row) {
        return std::any_of(layout.groups[group].by.begin(), layout.groups[group].by.end(), [&](const QString &name) {
            const int c = layout.column(name);
            return c >= 0 && !Rows::same(layout.rows[row - 1][c], layout.rows[row][c]);
        });
    };
    QList<PageStep> result;
    result.reserve(rows + 1);
    QList<qsizetype> open(groups); // where the header of each group under way stands
    // Groups close from the innermost outwards. Only now is the last row known, so the header's
    // step gets it afterwards, and the trailer takes over the same range.
    const auto close = [&](int outermost, int last) {
        for (int g = groups - 1; g >= outermost; --g) {
            result[open[g]].last = last;
            result << PageStep{PageStep::GroupTrailer, g, last, result[open[g]].first, last};
        }
    };
    for (int row = 0; row < rows; ++row) {
        // A change in an outer group also restarts all groups inside it. With groups by year and
        // month, going from May of one year to May of the next begins both anew. If nothing
        // differs, this ends up equal to the number of groups, and none is closed or opened.
        int begins = 0; // the outermost group that begins with this row
        while (row > 0 && begins < groups && !differ(begins, row))
            ++begins;
        if (row > 0)
            close(begins, row - 1);
        for (int g = begins; g < groups; ++g) {
            open[g] = result.size();
            result << PageStep{PageStep::GroupHeader, g, row, row, row};
        }
        result << PageStep{PageStep::Detail, -1, row, row, row};
    }
    if (rows > 0)
        close(0, rows - 1);
    // The summary is there even for an empty list, with row -1, so a layout has at least one step.
    result << PageStep{PageStep::Summary, -1, rows - 1, 0, rows - 1};
    return result;
}

Pages::Pages(const PageLayout &layout) : m_layout(layout), m_steps(steps(layout))
{
    breakPages();
}

PageRow Pages::place(const PageStep &step, int page) const
{
    return {&m_layout, step.row, step.first, step.last, page, count()};
}

PageRow Pages::edge(int page) const
{
    const int rows = int(m_layout.rows.size());
    // Header and footer show the values of the row that the page's first step belongs to, but
    // their sums cover the whole list. While breakPages() measures them, no page has begun yet,
    // and row 0 is used.
    const int row = m_starts.isEmpty() ? 0 : m_steps[m_starts[page - 1]].row;
    return {&m_layout, rows ? row : -1, 0, rows - 1, page, count()};
}

void Pages::breakPages()
{
    // A group's header stays with its first row, and sums with the last row they are about.
    const auto holdTogether = [this](int step) {
        // This looks at the step above, so it must not be asked about step 0.
        const PageStep::Type above = m_steps[step - 1].type;
        return above == PageStep::GroupHeader ||
               (m_steps[step].type != PageStep::Detail && m_steps[step].type != PageStep::GroupHeader);
    };
    m_heights.reserve(m_steps.size());
    // The heights are measured as if on page 1, since the page of a step isn't known before the
    // breaks are.
    for (const PageStep &step : m_steps)
        m_heights << heightOf(step.band(m_layout), place(step, 1));

    // The first page's header is measured for all: it differs by no more than the page number.
    m_room =
        m_layout.setup.printable().height() - heightOf(m_layout.header, edge(1)) - heightOf(m_layout.footer, edge(1));
    // Each entry is the first step of a page, so a page ends where the next entry begins.
    m_starts = {0};
    int used = 0;
    for (int i = 0; i < m_steps.size(); ++i) {
        // A group that asks for a new page gets none if its page is still empty or if an outer
        // header stands right above it, which would be left behind alone.
        const bool wanted = m_steps[i].type == PageStep::GroupHeader && m_layout.groups[m_steps[i].group].newPage &&
                            i > m_starts.last() && m_steps[i - 1].type != PageStep::GroupHeader;
        // A page takes at least one step, however high, or the loop would never get on.
        if (i > m_starts.last() && (wanted || used + m_heights[i] > m_room)) {
            int begin = i;
            // If the summary no longer fits after a trailer, both are held to what is above them,
            // so the break moves up to the last detail row, and the sums follow a row on the new
            // page. If everything back to the page's beginning is held together, the break falls
            // at the overflowing step after all.
            while (!wanted && begin > m_starts.last() + 1 && holdTogether(begin))
                --begin;
            m_starts << (holdTogether(begin) && !wanted ? i : begin);
            used = 0;
            // Counting resumes at the new page's first step, so the steps carried over are
            // measured again there.
            i = m_starts.last();
        }
        used += m_heights[i];
    }
}

void Pages::paint(QPainter &painter, int page) const
{
    if (page < 1 || page > count())
        return;
    const QSize printable = m_layout.setup.printable();
    const PageRow sides = edge(page);
    painter.save();
    painter.translate(m_layout.setup.margins.left(), m_layout.setup.margins.top());
    drawBand(painter, m_layout.header, sides);
    const int footer = heightOf(m_layout.footer, sides);
    painter.save();
    painter.translate(0, printable.height() - footer);
    drawBand(painter, m_layout.footer, sides);
    painter.restore();
    // The footer was drawn between its own save() and restore(), so this still starts from the top
    // margin.
    painter.translate(0, heightOf(m_layout.header, sides));
    const int end = page < count() ? m_starts[page] : int(m_steps.size());
    for (int i = m_starts[page - 1]; i < end; ++i) {
        // A row higher than the page, with a whole letter for a remark, is made smaller.
        if (m_heights[i] > m_room && m_room > 0)
            painter.scale(double(m_room) / m_heights[i], double(m_room) / m_heights[i]);
        // A step that is too high stands alone on its page, because breakPages() breaks both
        // before and after it. The scale therefore shrinks no other step.
        drawBand(painter, m_steps[i].band(m_layout), place(m_steps[i], page));
        painter.translate(0, m_heights[i]);
    }
    painter.restore();
}

namespace {

// What a column asks for, in sizes of its letters.
struct Wish {
    double natural = 0;
    double least = 0; // narrower than this it can't be read
};

QList<Wish> wishes(const PageLayout &layout, const QStringList &summed)
{
    QList<Wish> result;
    for (int c = 0; c < layout.columns.size(); ++c) {
        const Column &column = layout.columns[c];
        Decimal sum = 0;
        double natural = 0;
        double day = 0;
        for (const QVariantList &row : layout.rows) {
            const QString text = Rows::shown(column, row.value(c));
            natural = qMax(natural, textWidth(text, false));
            // A moment may break after its first ten characters but not within them.
            if (column.kind == Kind::Moment)
                day = qMax(day, textWidth(QStringView(text).left(10), false));
            if (column.kind == Kind::Number)
                sum += row.value(c).value<Decimal>().orZero();
        }
        // The sum is measured in bold, as the summary prints it, and can be wider than any single
        // value.
        if (summed.contains(column.name))
            natural = qMax(natural, textWidth(Rows::shown(column, sum), true));
        // Only text can do with two letters' width; numbers need their full width, as they must
        // not be broken.
        const double least = column.kind == Kind::Text     ? qMin(natural, 2.0)
                             : column.kind == Kind::Moment ? day
                                                           : natural;
        const double caption = textWidth(column.caption, true);
        // A long caption asks for all its width but is content with 2.1 letters and then takes
        // several lines.
        result << Wish{qMax(natural, caption), qMax(least, qMin(caption, 2.1))};
    }
    return result;
}

// The widths when none is above a limit, unless it can't be less.
double limited(const QList<Wish> &wishes, double limit, QList<double> *widths = nullptr)
{
    // With the wishes 10 (at least 2) and 3 (at least 3), a limit of 5 gives 5 + 3 = 8 and a limit
    // of 2 gives 2 + 3 = 5. The sum never falls when the limit rises, which the search in
    // addTable() depends on.
    double sum = 0;
    for (const Wish &wish : wishes) {
        const double width = qMax(wish.least, qMin(wish.natural, limit));
        sum += width;
        if (widths)
            *widths << width;
    }
    return sum;
}

constexpr double NoLimit = 1e6;

} // namespace

int wishedWidth(const PageLayout &layout)
{
    // This reckons with letters of 9 points and stops a column at 24 letters unless it can't be
    // less.
    return int(limited(wishes(layout, {}), 24) * 9 * Point) + int(layout.columns.size()) * 2 * Padding;
}

// Adds the table below whatever the header and the summary already hold, but sets the height of
// the detail band anew. The page setup, columns and rows must be in place, as the widths are
// derived from them.
void addTable(PageLayout &layout, const QStringList &summed)
{
    const QList<Wish> asked = wishes(layout, summed);
    const int count = int(layout.columns.size());
    const int width = layout.setup.printable().width();

    // The largest letters with which texts need not break before so many letters.
    double size = 9;
    // This is the width left for text, counted in letters of the current size. A width of 19000
    // with ten columns leaves 17600, which is 83 letters at 6 points.
    const auto room = [&] { return double(width - count * 2 * Padding) / qRound(size * Point); };
    // Each bargain starts again at 9 points. Columns first keep up to 12 letters while the size
    // stays at 7.5 or more, then 7 letters down to 6 points, and so on; the last one asks only for
    // the least widths.
    const std::pair<double, double> bargains[] = {{12, 7.5}, {7, 6}, {4, 5}, {0, 0.5}};
    for (const auto &[letters, smallest] : bargains) {
        for (size = 9; size > smallest && limited(asked, letters) > room(); size -= 0.5) {
        }
        if (limited(asked, letters) <= room())
            break;
    }
    double limit = NoLimit;
    // Halving the interval finds the highest limit that still fits. What doesn't fit becomes the
    // upper end and what fits the lower one, so the lower end is the one to keep.
    if (limited(asked, limit) > room()) {
        double low = 0;
        for (limit = 1000; limit - low > 0.01;) {
            const double middle = (limit + low) / 2;
            (limited(asked, middle) > room() ? limit : low) = middle;
        }
        limit = low;
    }
    QList<double> shares;
    const double used = limited(asked, limit, &shares);
    // What is left over goes to all alike.
    QList<int> widths;
    int x = 0;
    for (const double share : shares) {
        // Shares are cut to whole units, so the last column takes the rest and the table ends
        // exactly at the right edge. With 17600 to give and 50 letters used, a share of 5 gets
        // 1760 plus 140 of padding.
        widths << (widths.size() == count - 1 ? width - x
                                              : 2 * Padding + int(share * (width - count * 2 * Padding) / used));
        x += widths.last();
    }

    const int height = int(size * Point * (layout.setup.isLow() ? 1.55 : 1.75));
    // The old heights are kept because they are where the table's own parts begin once the bands
    // are enlarged.
    const int top = layout.header.height;
    const bool sums = !summed.isEmpty();
    const int below = layout.summary.height;
    layout.header.height += height + Padding;
    layout.detail.height = height;
    if (sums)
        layout.summary.height += height;

    const auto line = [](int x1, int y1, int x2, int y2, int pen = 12) {
        return PageItem{.type = PageItem::Line, .place = QRect(x1, y1, x2 - x1, y2 - y1), .pen = pen};
    };
    x = 0;
    for (int c = 0; c < count; ++c) {
        const Column &column = layout.columns[c];
        const bool isNumber = column.kind == Kind::Number;
        const int align = isNumber ? Qt::AlignRight : column.kind == Kind::Integer ? Qt::AlignHCenter : Qt::AlignLeft;
        const QRect cell(x + Padding, 0, widths[c] - 2 * Padding, height);
        // The caption ends where the header band ends, so a caption of several lines pushes the
        // lower line down and stretches the upright ones.
        layout.header.items << PageItem{.name = column.name + "_t",
                                        .place = QRect(cell.x(), top, cell.width(), height + Padding),
                                        .value = QVariant(column.caption),
                                        .size = size,
                                        .bold = true,
                                        .align = int(Qt::AlignHCenter)};
        layout.detail.items << PageItem{
            .type = PageItem::Column, .name = column.name, .place = cell, .size = size, .align = align};
        if (sums && summed.contains(column.name)) {
            const QString name = column.name;
            layout.summary.items << PageItem{.type = PageItem::Computed,
                                             .name = "sum_" + name,
                                             .place = cell.translated(0, below),
                                             .value = [name](const PageRow &row) { return QVariant(row.sum(name)); },
                                             .kind = Kind::Number,
                                             .places = column.places,
                                             .size = size,
                                             .bold = true,
                                             .align = align};
        } else if (sums && c == 0) {
            // The label needs the first column, so it is left out if that column has a sum itself.
            layout.summary.items << PageItem{.name = "sum",
                                             .place = cell.translated(0, below),
                                             .value = QVariant(QStringLiteral("合计")),
                                             .size = size,
                                             .bold = true,
                                             .align = align};
        }
        // Each column draws only its left edge; the table's right edge follows after the loop.
        layout.header.items << line(x, top, x, layout.header.height);
        layout.detail.items << line(x, 0, x, height);
        x += widths[c];
    }
    layout.header.items << line(width, top, width, layout.header.height) << line(0, top, width, top, 25)
                        << line(0, layout.header.height, width, layout.header.height);
    // A row draws no line at its top, where the header or the row above has already drawn one.
    layout.detail.items << line(width, 0, width, height) << line(0, height, width, height);
    if (sums) {
        layout.summary.items << line(0, below, 0, below + height) << line(width, below, width, below + height)
                             << line(0, below + height, width, below + height, 25);
    }
}
