#pragma once

#include "runtime/data/rows.h"

#include <QColor>
#include <QHash>
#include <QImage>
#include <QMargins>
#include <QSize>
#include <functional>
#include <memory>

class QPainter;

// A page layout describes a printout as data: bands of texts, columns, computed values and lines, which are
// filled from rows. The printer, the preview and the export all read the same layout.
//
// Positions and sizes are in hundredths of a millimetre, and font sizes are in points.

// Converts a font size from points to hundredths of a millimetre, rounded because fonts come in whole sizes.
inline int letterSize(double points)
{
    return qRound(points * 2540 / 72);
}

struct PageSetup {
    QSize paper{21000, 29700}; // This is the size in portrait orientation.
    bool landscape = false;
    QMargins margins{1200, 1000, 1200, 1000};

    QSize sheet() const; // Returns the piece of the paper that one page takes, in portrait orientation.
    QSize size() const { return landscape ? sheet().transposed() : sheet(); }
    QSize printable() const { return size().shrunkBy(margins); }
    bool isLow() const { return size().height() < 15000; } // Tells a short slip from a full sheet.
};

struct PageLayout;

// Tells a band what it is being evaluated for: its row, the range of rows that it covers, and its page.
struct PageRow {
    const PageLayout *layout = nullptr;
    int row = 0; // It is -1 when there are no rows.
    int first = 0;
    int last = -1;
    int page = 1;
    int pages = 1;

    QVariant value(const QString &column) const;
    Decimal number(const QString &column) const { return value(column).value<Decimal>(); }
    Decimal sum(const QString &column) const; // Sums the covered rows and skips nulls.
};

// Holds either a fixed value or a function that computes the value from the row.
template<class T>
class PageValue
{
public:
    PageValue(const T &value = T()) : m_value(value) {}
    template<class F>
    requires std::is_invocable_r_v<T, F, const PageRow &> PageValue(F function) : m_function(std::move(function)) {}

    bool isFixed() const { return !m_function; }
    T of(const PageRow &row) const { return m_function ? m_function(row) : m_value; }

private:
    T m_value{};
    std::function<T(const PageRow &)> m_function;
};

struct PageItem {
    enum Type { Text, Column, Computed, Line, Picture, Report }; // Only the workbook shows a Report.
    enum class ValueType { OfKind, Text, Number, Date, Moment, Time };

    Type type = Text;
    QString name = {}; // A Column item shows the column of this name.
    // The position is relative to the band. A text that needs more room makes the band grow, and the items at or
    // below its bottom edge move down.
    QRect place = {};
    PageValue<QVariant> value = {};
    Kind kind = Kind::Text; // This and places format a computed value.
    int places = -1;
    PageValue<bool> visible = true;
    PageValue<QColor> colour = QColor(Qt::black);
    PageValue<QColor> background = QColor();
    PageValue<double> size = 9.0;
    PageValue<bool> bold = false;
    PageValue<bool> italic = false;
    PageValue<int> align = int(Qt::AlignLeft); // This Qt::Alignment centres vertically by default.
    int pen = 15;                              // A line is this thick and joins opposite corners of place.
    QImage picture = {};

    // Only the workbook reads the members below. Paper and preview ignore them.
    PageValue<QString> format = {}; // This is a format such as "#,##0.00". Without one, a value looks as in the grid.
    PageValue<QString> face = {};   // This names the font. Without one, the workbook's own is used.
    ValueType valueType = ValueType::OfKind;
    QHash<QString, QString> codes = {};                 // A value that is listed here is replaced by its text.
    bool box = false;                                   // The cell gets a thin line on each side.
    int rowInDetail = 1;                                // Of the rows that stand side by side, the item shows this one.
    std::function<QRect(const PageRow &)> placeOf = {}; // It replaces place and is asked once, for the current row.
    Qt::PenStyle penStyle = Qt::SolidLine;              // A line is solid, dashed or dotted.
    QString tag = {};                                   // An export can leave out the lines with a certain tag.
    // A Report item shows this layout, filled with the rows that the function gives for the outer row. Without a
    // function it shows the layout's own rows.
    std::shared_ptr<const PageLayout> report = {};
    std::function<QList<QVariantList>(const PageRow &)> reportRows = {};

    QString shown(const PageRow &row) const;
};

PageItem textItem(const QRect &place, const QString &text, double size = 9, int align = Qt::AlignLeft,
                  bool bold = false);
PageItem lineItem(int x1, int y1, int x2, int y2, int pen = 12);
PageItem pageNumberItem(const QRect &place); // It shows only if there are several pages.
QString pageOfPages(int page, int pages);

struct PageBand {
    int height = 0;
    QList<PageItem> items = {}; // They are ordered from top to bottom.
    PageValue<QColor> background = QColor();
};

// A group is a run of consecutive rows that have equal values in some columns.
struct PageGroup {
    QStringList by;
    PageBand header = {};
    PageBand trailer = {};
    bool newPage = false;
};

struct PageLayout {
    enum class Style { Plain, Grid, Crosstab, Other };
    enum class Units { Layout, Pixels, ThousandthsOfInch, HundredthsOfMillimetre };

    QString title;
    PageSetup setup = {};
    QList<Column> columns = {};
    QList<QVariantList> rows = {};
    PageBand header = {};  // It is printed at the top of each page.
    PageBand detail = {};  // It is printed for each row.
    PageBand summary = {}; // It is printed after the last row.
    PageBand footer = {};  // It is printed at the bottom of each page.
    QList<PageGroup> groups = {};

    // Only the workbook reads the members below. Paper and preview ignore them.
    Style style = Style::Plain; // A grid or crosstab is framed and gets a column for each item of its detail band.
    Units units = Units::HundredthsOfMillimetre; // They apply to places, heights, pens and margins, not to the paper.
    QList<PageBand> headerLevels = {};           // A crosstab's captions stand in these bands, from the top down.
    QList<PageItem> foreground = {};             // These items join the header, or a crosstab's first level.
    int rowsPerDetail = 1;                       // The detail band shows this many rows side by side.
    QStringList sparse = {};                     // These columns show a repeated value only once.
    int zoom = 100;                              // The sheet prints at this percentage.
    bool onePageAcross = false;                  // The sheet shrinks to the page's width, whatever the zoom.
    int currentRow = 0;

    bool has(const QString &column) const;
    int column(const QString &name) const; // Throws WrongName if there is no such column.
};
Q_DECLARE_METATYPE(PageLayout)

// A step is one printed band. steps() lists them in printing order, without page headers and footers.
struct PageStep {
    enum Type { GroupHeader, Detail, GroupTrailer, Summary };
    Type type;
    int group = -1;
    int row = 0; // row, first and last mean the same as in PageRow.
    int first = 0;
    int last = -1;

    const PageBand &band(const PageLayout &layout) const;
};
QList<PageStep> steps(const PageLayout &layout);

// Breaks a layout into pages and paints them.
class Pages
{
public:
    explicit Pages(const PageLayout &layout);

    const PageLayout &layout() const { return m_layout; }
    int count() const { return int(m_starts.size()); }
    QList<int> all() const; // Returns the numbers of all pages.
    // Draws a page at the painter's origin. Pages count from 1, and the painter's unit must be a hundredth of a
    // millimetre.
    void paint(QPainter &painter, int page) const;

private:
    PageRow place(const PageStep &step, int page) const;
    PageRow edge(int page) const; // The page header and footer are evaluated for this.
    void breakPages();

    PageLayout m_layout;
    QList<PageStep> m_steps;
    QList<int> m_heights;
    QList<int> m_starts; // Each page starts at one of these steps.
    int m_room = 0;      // This height is left between the page header and footer.
};
