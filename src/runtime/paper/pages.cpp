/*
 * Turns a layout and its rows into painted pages. steps() lists the bands in printing order, and
 * the constructor of Pages measures each one and decides at which step each page starts; paint()
 * then draws the steps between two starts, between the page's header and footer. Measuring and
 * drawing both go through linesOf() and arranged(), so a band takes the height that was planned
 * for it. Values are computed anew from a PageRow whenever a band is measured or drawn, so
 * functions in a layout should give the same result each time.
 */
#include "runtime/paper/pages.h"

#include "runtime/data/gaps.h"
#include "runtime/data/wrongname.h"
#include "runtime/paper/letters.h"

#include <QPainter>
#include <algorithm>
#include <numeric>

namespace {

constexpr double LineHeight = 1.36; // of its letters' size

// Keeps closing marks off the start of a line and opening marks off its end, and never splits a
// surrogate pair. Spaces stay with the text before them. Otherwise a line may end after a space,
// hyphen or slash, or next to a letter from 0x2e80 on: "ab中" can break before 中 but not between a
// and b.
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
    const auto fits = [&](const QString &line) { return textWidth(line, bold) <= width; };
    QStringList lines;
    for (const QString &paragraph : brokenAtGaps(QString(text).remove('\r'), fits)) {
        qsizetype begin = 0;
        qsizetype chance = 0;
        double used = 0;
        for (qsizetype i = 0; i < paragraph.size(); ++i) {
            if (i > begin && mayBreakBetween(paragraph[i - 1], paragraph[i]))
                chance = i;
            used += textWidth(QStringView(paragraph).mid(i, 1), bold);
            // The first letter of a line is accepted even if it is too wide, so each line takes at
            // least one letter. Spaces may hang over the edge because they are trimmed, and the
            // second half of a surrogate pair stays with the first.
            if (used <= width || i == begin || paragraph[i].isSpace() || paragraph[i].isLowSurrogate())
                continue;
            const qsizetype end = chance > begin ? chance : i; // a word wider than the line is cut
            lines << paragraph.mid(begin, end - begin).trimmed();
            begin = end;
            // The letters from the break up to this one already belong to the new line. With a
            // width of 4 and letters of width 1, "ab cdef" overflows at d: "ab" is stored, the
            // line begins at c, and used becomes 2 for "cd".
            used = textWidth(QStringView(paragraph).mid(begin, i - begin + 1), bold);
        }
        lines << paragraph.mid(begin).trimmed();
    }
    return lines;
}

// None for what is no text or doesn't show.
QStringList linesOf(const PageItem &item, const PageRow &row)
{
    if (item.type == PageItem::Line || item.type == PageItem::Picture || !item.visible.of(row))
        return {};
    const QString text = item.shown(row);
    const double width = item.place.width() + 2.0; // places are rounded down
    // At 9 points letterSize() is 318, so a place 2000 wide holds 2002 / 318 = 6.3 letter sizes,
    // or six full-width letters.
    return text.isEmpty() ? QStringList() : broken(text, width / letterSize(item.size.of(row)), item.bold.of(row));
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
    // Takes the largest shift of the growths that end at or above the edge, not their sum, because
    // each shift already includes those above it.
    const auto moved = [&growths](int edge) {
        int down = 0;
        for (const Growth &growth : growths)
            down = growth.bottom <= edge ? qMax(down, growth.down) : down;
        return edge + down;
    };
    for (const PageItem &item : band.items) {
        const qsizetype lines = linesOf(item, row).size();
        // Two lines at 9 points need (2 * 1.36 + 0.4) * 318 = 992.
        const int needed =
            int((lines * LineHeight + 0.4) * letterSize(item.size.of(row))); // with some air above and below
        const int bottom = item.place.y() + item.place.height();
        // Suppose two texts, each 500 high, stand at 0 and 500 and both need 900. The first adds
        // {500, 400}; the second starts at moved(500) = 900, ends at 1800 and adds {1000, 800}.
        // This relies on items being ordered from top to bottom. A single line never makes its
        // place grow.
        if (lines > 1 && needed > item.place.height())
            growths << Growth{bottom, moved(item.place.y()) + needed - bottom};
    }
    QList<QRect> places;
    for (const PageItem &item : band.items) {
        // Top and bottom move separately, so a vertical line or background beside a growing text
        // is stretched: one from 0 to 500 reaches to 900 if the text's bottom moves from 500 to
        // 900.
        const int top = moved(item.place.y());
        places << QRect(item.place.x(), top, item.place.width(), moved(item.place.y() + item.place.height()) - top);
    }
    height = moved(band.height);
    return places;
}

// Must agree with the height that drawBand() gets from arranged(). Without a text of several lines
// nothing grows there either, so the shortcut gives the same result.
int heightOf(const PageBand &band, const PageRow &row)
{
    // Nearly all bands of a long list have no text that is wider than its place.
    const bool grows = std::any_of(band.items.begin(), band.items.end(),
                                   [&](const PageItem &item) { return linesOf(item, row).size() > 1; });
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
    const int size = letterSize(item.size.of(row));
    const bool bold = item.bold.of(row);
    const int align = item.align.of(row);
    QFont font = printedLetters(bold, item.italic.of(row));
    font.setPixelSize(size);
    painter.setFont(font);
    painter.setPen(item.colour.of(row));
    // What the lines leave free. It is negative when a single line is higher than its place, and
    // then a centred text sticks out equally above and below.
    const double room = place.height() - lines.size() * size * LineHeight;
    // This is the top of the first line's box, not its baseline, which lies LineHeight / 2 + 0.38
    // = 1.06 sizes further down.
    double y = place.y() + (align & Qt::AlignTop ? 0 : align & Qt::AlignBottom ? room : room / 2);
    for (const QString &line : lines) {
        // textWidth() counts in letter sizes, so it is multiplied by the size to compare it with
        // the place.
        const double spare = place.width() - textWidth(line, bold) * size;
        const double x = place.x() + (align & Qt::AlignRight ? spare : align & Qt::AlignHCenter ? spare / 2 : 0);
        // Chinese letters stand 0.88 above the baseline and 0.12 below it.
        painter.drawText(QPointF(x, y + size * (LineHeight / 2 + 0.38)), line);
        y += size * LineHeight;
    }
}

// Draws at the painter's current origin. The background spans the whole printable width and the
// grown height, and the items follow in their order, so later ones cover earlier ones.
void drawBand(QPainter &painter, const PageBand &band, const PageRow &row)
{
    int height = 0;
    const QList<QRect> places = arranged(band, row, height);
    if (const QColor colour = band.background.of(row); colour.isValid())
        painter.fillRect(0, 0, row.layout->setup.printable().width(), height, colour);
    for (int i = 0; i < places.size(); ++i) {
        const PageItem &item = band.items[i];
        const QRect &place = places[i];
        if (!item.visible.of(row))
            continue;
        if (const QColor colour = item.background.of(row); colour.isValid())
            painter.fillRect(place, colour);
        if (item.type == PageItem::Line) {
            // The square cap extends each end by half the pen's width, so lines that meet at a
            // corner leave no notch.
            painter.setPen(QPen(item.colour.of(row), item.pen, Qt::SolidLine, Qt::SquareCap));
            painter.drawLine(place.x(), place.y(), place.x() + place.width(), place.y() + place.height());
        } else if (item.type == PageItem::Picture) {
            // The picture keeps its proportions, at the left and centred vertically: 400 x 200 in
            // a place of 1000 x 1000 becomes 1000 x 500 and starts 250 lower.
            const QSize size = item.picture.size().scaled(place.size(), Qt::KeepAspectRatio);
            painter.drawImage(QRect(place.topLeft() + QPoint(0, (place.height() - size.height()) / 2), size),
                              item.picture);
        } else {
            drawText(painter, item, place, row);
        }
    }
}

} // namespace

// Turned, a roll would give lines that are metres long, so it is cut at the length of A4.
QSize PageSetup::sheet() const
{
    // A4 is 29700 high and 21000 wide, so it is no roll; paper 8000 wide counts as one above a
    // height of 16000.
    const bool isRoll = paper.height() > 2 * paper.width();
    return landscape && isRoll ? QSize(paper.width(), qMin(paper.height(), 29700)) : paper;
}

PageItem textItem(const QRect &place, const QString &text, double size, int align, bool bold)
{
    return {.place = place, .value = QVariant(text), .size = size, .bold = bold, .align = align};
}

PageItem lineItem(int x1, int y1, int x2, int y2, int pen)
{
    // The place holds differences instead of a second point, so a horizontal line has height 0.
    // drawBand() adds them to the first point again.
    return {.type = PageItem::Line, .place = QRect(x1, y1, x2 - x1, y2 - y1), .pen = pen};
}

QString pageOfPages(int page, int pages)
{
    return QStringLiteral("第%1页（共%2页）").arg(page).arg(pages);
}

// Text and visibility are functions because the number of pages is known only after breakPages().
PageItem pageNumberItem(const QRect &place)
{
    return {.type = PageItem::Computed,
            .name = "page",
            .place = place,
            .value = [](const PageRow &row) { return QVariant(pageOfPages(row.page, row.pages)); },
            .visible = [](const PageRow &row) { return row.pages > 1; },
            .align = int(Qt::AlignRight)};
}

bool PageLayout::has(const QString &column) const
{
    return std::ranges::find(columns, column, &Column::name) != columns.end();
}

int PageLayout::column(const QString &name) const
{
    for (int c = 0; c < columns.size(); ++c) {
        if (columns[c].name == name)
            return c;
    }
    throw WrongName("column", name);
}

QVariant PageRow::value(const QString &column) const
{
    // The column is looked up first, so a wrong name throws even when there are no rows. A row
    // outside the list gives a null value, as does a row that is too short.
    const int c = layout->column(column);
    return row < 0 || row >= layout->rows.size() ? QVariant() : layout->rows[row].value(c);
}

Decimal PageRow::sum(const QString &column) const
{
    const int c = layout->column(column);
    Decimal sum = 0;
    // Both ends are included. The default range of 0 to -1 is empty and gives 0.
    for (int r = first; r <= last; ++r)
        sum += layout->rows[r].value(c).value<Decimal>().orZero();
    return sum;
}

QString PageItem::shown(const PageRow &row) const
{
    // A Column item is formatted by its column's own definition, the others by the kind and places
    // of the item.
    if (type != Column)
        return Rows::shown({{}, {}, kind, places}, value.of(row));
    return Rows::shown(row.layout->columns[row.layout->column(name)], row.value(name));
}

// Returns a reference into the layout, which must outlive it. The group is used as an index only
// for headers and trailers, since it is -1 otherwise.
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

// Compares each row with the one before. For one group and the values x, x, y this gives header,
// row 0, row 1, trailer over 0 to 1, header, row 2, trailer over 2 to 2, and summary over 0 to 2.
QList<PageStep> steps(const PageLayout &layout)
{
    const int rows = int(layout.rows.size());
    const int groups = int(layout.groups.size());
    const auto differ = [&](int group, int row) {
        return std::any_of(layout.groups[group].by.begin(), layout.groups[group].by.end(), [&](const QString &name) {
            const int c = layout.column(name);
            return !Rows::same(layout.rows[row - 1][c], layout.rows[row][c]);
        });
    };
    QList<PageStep> result;
    result.reserve(rows + 1);
    QList<qsizetype> open(groups); // where the header of each group under way stands
    const auto close = [&](int outermost, int last) {
        // Inner groups end before outer ones. A header learns its last row only here, which lets
        // sums in the header cover the whole group.
        for (int g = groups - 1; g >= outermost; --g) {
            result[open[g]].last = last;
            result << PageStep{PageStep::GroupTrailer, g, last, result[open[g]].first, last};
        }
    };
    for (int row = 0; row < rows; ++row) {
        int begins = 0; // the outermost group that begins with this row
        // Stops at the outermost group whose values change. All groups inside it are closed and
        // begun again too, even if their own values stay equal.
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
    // Without rows this gives row -1 and the range 0 to -1, so values are null and sums are 0. The
    // list therefore always has a step, and there is always a first page.
    result << PageStep{PageStep::Summary, -1, rows - 1, 0, rows - 1};
    return result;
}

// The layout is copied, and each PageRow points to this copy.
Pages::Pages(const PageLayout &layout) : m_layout(layout), m_steps(steps(layout))
{
    breakPages();
}

PageRow Pages::place(const PageStep &step, int page) const
{
    return {&m_layout, step.row, step.first, step.last, page, count()};
}

// Page headers and footers see the row of the page's first step, but their sums cover all rows and
// not just those of the page. The page must be between 1 and count().
PageRow Pages::edge(int page) const
{
    const int rows = int(m_layout.rows.size());
    return {&m_layout, m_steps[m_starts[page - 1]].row, 0, rows - 1, page, count()};
}

void Pages::breakPages()
{
    // A group's header stays with its first row, and sums with the last row they are about.
    const auto holdTogether = [this](int step) {
        // Tells whether a step must stay on the page of the step before it, so it may only be
        // asked from step 1 on.
        const PageStep::Type above = m_steps[step - 1].type;
        return above == PageStep::GroupHeader ||
               (m_steps[step].type != PageStep::Detail && m_steps[step].type != PageStep::GroupHeader);
    };
    // Heights are measured before there are any pages, with page 1 and a count of 0, and paint()
    // uses them again. A band's height must therefore not depend on its page.
    m_heights.reserve(m_steps.size());
    for (const PageStep &step : m_steps)
        m_heights << heightOf(step.band(m_layout), place(step, 1));

    // One header is measured for all, with the longest page number there can be.
    m_starts = {0};
    // edge() reads m_starts, so the first start has to be set before this. Each page starts at a
    // different step, so there can't be more pages than steps.
    PageRow sides = edge(1);
    sides.page = sides.pages = int(m_steps.size());
    m_room = m_layout.setup.printable().height() - heightOf(m_layout.header, sides) - heightOf(m_layout.footer, sides);
    int used = 0;
    for (int i = 0; i < m_steps.size(); ++i) {
        // A group that wants a new page gets none at the top of a page, where it would leave an
        // empty one, nor right after an outer group's header, which would be left behind alone.
        const bool wanted = m_steps[i].type == PageStep::GroupHeader && m_layout.groups[m_steps[i].group].newPage &&
                            i > m_starts.last() && m_steps[i - 1].type != PageStep::GroupHeader;
        // A page takes its first step whatever its height, so the loop always moves on.
        if (i > m_starts.last() && (wanted || used + m_heights[i] > m_room)) {
            int begin = i;
            // If trailer 9 doesn't fit after row 8 and header 7, the break goes back to 7, so that
            // the group starts on the new page with them.
            while (!wanted && begin > m_starts.last() + 1 && holdTogether(begin))
                --begin;
            // If the steps are held together right back to the start of the page, going back
            // doesn't help, and the page is cut at i.
            m_starts << (holdTogether(begin) && !wanted ? i : begin);
            used = 0;
            // Goes back to the first step of the new page, so that the steps carried over are
            // counted again there.
            i = m_starts.last();
        }
        used += m_heights[i];
    }
}

QList<int> Pages::all() const
{
    QList<int> pages(count());
    std::iota(pages.begin(), pages.end(), 1);
    return pages;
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
    // This inner pair of save and restore undoes the move to the footer, so that the next
    // translation starts from the top margin again.
    painter.save();
    painter.translate(0, printable.height() - footer);
    drawBand(painter, m_layout.footer, sides);
    painter.restore();
    painter.translate(0, heightOf(m_layout.header, sides));
    const int end = page < count() ? m_starts[page] : int(m_steps.size());
    for (int i = m_starts[page - 1]; i < end; ++i) {
        // A row higher than the page, with a whole letter for a remark, is made smaller.
        if (m_heights[i] > m_room && m_room > 0)
            painter.scale(double(m_room) / m_heights[i], double(m_room) / m_heights[i]);
        // A step higher than m_room is alone on its page, because breakPages() lets nothing else
        // fit beside it. The scaling above therefore affects no other step.
        drawBand(painter, m_steps[i].band(m_layout), place(m_steps[i], page));
        painter.translate(0, m_heights[i]);
    }
    painter.restore();
}
