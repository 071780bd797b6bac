/*
 * Lays out one document as a header band, a table of lines and a summary band. Writer takes the
 * texts from DocumentCopy and fills its own PageLayout in the order of the paper: heading, boxes,
 * table, total, ending. Each step puts its items at the band's current height and then raises that
 * height, so the order of the calls is the order in print. The printable width and the setup
 * choose between two sets of measures, and a width below 9000 also makes texts stand below each
 * other and drops detail columns.
 */
#include "frames/paper/documentpage.h"

#include "books/words.h"
#include "runtime/data/gaps.h"
#include "runtime/paper/letters.h"
#include "runtime/paper/pagetable.h"

#include <QtMath>

namespace {

// Heights, and sizes of letters.
struct Spacing {
    int company, title, line, total, gap;
    double companySize, titleSize, totalSize;
};
// The values follow the order of Spacing's members: five heights, then three sizes of letters.
constexpr Spacing Sheet = {850, 800, 600, 750, 100, 17, 14, 10.5};
constexpr Spacing Slip = {640, 560, 470, 530, 30, 14, 11.5, 9.5};
constexpr int Padding = 85; // between the total and its lines

// One of the texts that stand side by side.
struct Box {
    QString text;
    int percent = 100; // of the width
    int align = Qt::AlignLeft;
    QString name = {};
};

// Writes a form from the top down.
class Writer
{
public:
    // Sheets that are low and rolls get the tighter measures. The layout starts with copies of the
    // columns and rows, so dropDetails can cut them without touching the document.
    Writer(const DocumentCopy &document, const PageSetup &setup)
        : m_document(document), m_width(setup.printable().width()),
          m_spacing(setup.isLow() || isRoll() ? Slip : Sheet), m_layout{document.title + ' ' + document.number, setup,
                                                                        document.columns, document.rows}
    {
    }

    PageLayout written()
    {
        // This has to come before addTable, which builds the table from the columns that are left.
        if (isRoll())
            dropDetails();
        addHeading(m_layout.header);
        addBoxes(m_layout.header);
        addTable(m_layout, m_document.summed);
        addTotal(m_layout.summary);
        addEnding(m_layout.summary);
        return m_layout;
    }

private:
    bool isRoll() const { return m_width < 9000; }

    void dropDetails()
    {
        // Columns and rows shrink together, because a value belongs to the column with the same
        // index. The index is looked up anew for each name, as every removal shifts the later
        // ones.
        for (const QString &name : m_document.details) {
            if (!m_layout.has(name))
                continue;
            const int c = m_layout.column(name);
            m_layout.columns.removeAt(c);
            for (QVariantList &row : m_layout.rows)
                row.removeAt(c);
        }
    }

    void addHeading(PageBand &band) const
    {
        // Company and title stand in the middle, also beside a logo and a page number.
        const int side = m_document.logo.isNull() ? 0 : m_width / 5;
        // The same margin is kept free on both sides, which centres the text. With a logo and a
        // width of 20000, the company spans 4000 to 16000 and the title 5000 to 15000.
        const int corner = m_width / 4;
        const int below = m_spacing.company;
        if (side > 0) {
            band.items << PageItem{.type = PageItem::Picture,
                                   .name = "logo",
                                   .place = QRect(0, 0, side - 100, below + m_spacing.title - 60),
                                   .picture = m_document.logo};
        }
        band.items << textItem({side, 0, m_width - 2 * side, below}, m_document.company,
                               isRoll() ? m_spacing.titleSize : m_spacing.companySize, Qt::AlignHCenter, true)
                   << textItem({corner, below, m_width - 2 * corner, m_spacing.title}, m_document.title,
                               m_spacing.titleSize, Qt::AlignHCenter)
                   << pageNumberItem({m_width - corner, below, corner, m_spacing.title});
        // The height is set here, not added to, so the heading must be the first thing in its
        // band.
        band.height = below + m_spacing.title + m_spacing.gap;
    }

    void addBoxes(PageBand &band) const
    {
        const QString day = QStringLiteral("日期：") + m_document.day;
        const QString number = QStringLiteral("单据编号：") + m_document.number;
        // The shares of a row add up to 100 percent, with or without a party.
        if (m_document.party.isEmpty())
            addRow(band, {{day, 50}, {number, 50, Qt::AlignRight}});
        else
            addRow(band, {{m_document.party, 43}, {day, 23}, {number, 34, Qt::AlignRight}});
        addRow(band, {{.text = m_document.t_19, .name = "t_19"}});
        addRow(band, {{m_document.boxes.join(Gap)}});
        band.height += m_spacing.gap;
    }

    // In words and in figures, as the table's last row. The figures get the width that they need. Where that leaves no
    // room for the caption of the words, they stand below them.
    void addTotal(PageBand &band) const
    {
        if (m_document.total.isNull())
            return;
        const QString caption = m_document.totalCaption + QStringLiteral("（大写）：");
        const QString words = caption + (isRoll() ? "\n" : "") + amountInWords(m_document.total).value_or(QString());
        const QString figures = QStringLiteral("¥") + m_document.total.amountText();
        const double size = m_spacing.totalSize;
        const int inner = m_width - 2 * Padding;
        // The figures are printed one size larger than the words, so they are measured at that
        // size. They never get more than the inner width.
        const int needed = qMin(inner, qCeil(textWidth(figures, true) * letterSize(size + 1)));
        const int beside = inner - needed - 2 * Padding;
        // Only the caption has to fit beside the figures, not the whole amount in words. With a
        // width of 7000 the inner width is 6830. If the figures need 2000, then 4660 remain, and a
        // wider caption moves the figures to a second line.
        const bool below = beside < textWidth(caption, true) * letterSize(size);
        const int top = band.height, line = m_spacing.total;
        band.height += below ? 2 * line : line;
        // The band's height has already grown, so its last line is the first one or the second
        // one, and the figures always stand there. The left, right and bottom edges are drawn
        // here, but no top edge.
        band.items << textItem({Padding, top, below ? inner : beside, line}, words, size, Qt::AlignLeft, true)
                   << textItem({Padding + inner - needed, band.height - line, needed, line}, figures, size + 1,
                               Qt::AlignRight, true)
                   << lineItem(0, top, 0, band.height) << lineItem(m_width, top, m_width, band.height)
                   << lineItem(0, band.height, m_width, band.height, 25);
    }

    void addEnding(PageBand &band) const
    {
        band.height += m_spacing.gap;
        addRow(band, {{m_document.money.join(Gap)}});
        addRow(band, {{m_document.remark}});
        // On a sheet the names get 65 percent and the caption the next 15, so the line starts at
        // 80 where the caption ends. On a roll the names' share becomes 0, which does no harm
        // because addRow ignores shares there.
        const int signature = isRoll() ? 15 : 80; // percent, where its line begins
        addRow(band, {{m_document.people.join(Gap), signature - 15}, {QStringLiteral("签收："), 15, Qt::AlignRight}});
        band.items << lineItem(m_width * signature / 100, band.height, m_width, band.height);
    }

    // Takes no room when there is nothing to say. On a roll the texts stand one below the other.
    void addRow(PageBand &band, const QList<Box> &boxes) const
    {
        // On a sheet all texts of the row share this top. On a roll each one starts at the height
        // that the one before it left.
        const int top = band.height;
        int x = 0;
        for (const Box &box : boxes) {
            const int width = m_width * box.percent / 100;
            // The last box reaches the right edge, the others leave a gap. With a width of 20000
            // and shares of 43, 23 and 34, the boxes start at 0, 8600 and 13200 and are 8450, 4450
            // and 6800 wide.
            const int air = &box == &boxes.last() ? 0 : 150;
            if (!box.text.isEmpty()) {
                band.items << (isRoll() ? textItem({0, band.height, m_width, m_spacing.line}, box.text)
                                        : textItem({x, top, width - air, m_spacing.line}, box.text, 9, box.align));
                band.items.last().name = box.name;
                band.height = band.items.last().place.y() + m_spacing.line;
            }
            // An empty text still uses up its share, so the texts after it keep their places.
            x += width;
        }
    }

    // Only a reference is kept, so the document must outlive the Writer.
    const DocumentCopy &m_document;
    // This must stay declared before m_spacing, whose choice calls isRoll() and so reads the
    // width.
    const int m_width;
    const Spacing &m_spacing;
    PageLayout m_layout;
};

} // namespace

PageLayout documentPage(const DocumentCopy &document, const PageSetup &setup)
{
    return Writer(document, setup).written();
}
