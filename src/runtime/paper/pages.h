#pragma once

#include "runtime/data/rows.h"

#include <QColor>
#include <QImage>
#include <QMargins>
#include <QSize>
#include <functional>

class QPainter;

// What is printed, as data: bands of texts, columns, computed values and lines, filled from rows.
// The printer, the preview and exported files all read the same layout.
//
// Places and sizes are hundredths of a millimetre, letters are in points.

// Letters of so many points in these units, in which fonts come whole.
inline int letterSize(double points)
{
    return qRound(points * 2540 / 72);
}

struct PageSetup {
    QSize paper{21000, 29700}; // as it lies when upright
    bool landscape = false;
    QMargins margins{1200, 1000, 1200, 1000};

    QSize size() const { return landscape ? paper.transposed() : paper; }
    QSize printable() const { return size().shrunkBy(margins); }
    bool isLow() const { return size().height() < 15000; } // a slip rather than a sheet
};

struct PageLayout;

// The place for which a band is being worked out: its row, the rows it stands for, its page.
struct PageRow {
    const PageLayout *layout = nullptr;
    int row = 0; // -1 when there are no rows
    int first = 0;
    int last = -1;
    int page = 1;
    int pages = 1;

    QVariant value(const QString &column) const;
    Decimal number(const QString &column) const { return value(column).value<Decimal>(); }
    Decimal sum(const QString &column) const; // nulls left out
};

// A value, or a function of the row.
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
    enum Type { Text, Column, Computed, Line, Picture };

    Type type = Text;
    QString name = {}; // of a column, the column it shows
    // Within its band. A text that needs more room makes the band grow, and what is level with its
    // bottom or below moves down with it.
    QRect place = {};
    PageValue<QVariant> value = {};
    Kind kind = Kind::Text; // how a computed value is shown
    int places = -1;
    PageValue<bool> visible = true;
    PageValue<QColor> colour = QColor(Qt::black);
    PageValue<QColor> background = QColor();
    PageValue<double> size = 9.0;
    PageValue<bool> bold = false;
    PageValue<bool> italic = false;
    PageValue<int> align = int(Qt::AlignLeft); // Qt::Alignment; vertically centred unless it says otherwise
    int pen = 15;                              // thickness of a line; it goes from corner to corner of its place
    QImage picture = {};

    QString shown(const PageRow &row) const;
};

PageItem textItem(const QRect &place, const QString &text, double size = 9, int align = Qt::AlignLeft,
                  bool bold = false);
PageItem lineItem(int x1, int y1, int x2, int y2, int pen = 12);
PageItem pageNumberItem(const QRect &place); // shows when there is more than one page
QString pageOfPages(int page, int pages);

struct PageBand {
    int height = 0;
    QList<PageItem> items = {}; // from the top down
    PageValue<QColor> background = QColor();
};

// Rows that agree in some columns and follow one another.
struct PageGroup {
    QStringList by;
    PageBand header = {};
    PageBand trailer = {};
    bool newPage = false;
};

struct PageLayout {
    QString title;
    PageSetup setup = {};
    QList<Column> columns = {};
    QList<QVariantList> rows = {};
    PageBand header = {};  // on each page
    PageBand detail = {};  // for each row
    PageBand summary = {}; // after the last row
    PageBand footer = {};  // on each page, at its bottom
    QList<PageGroup> groups = {};

    int column(const QString &name) const; // -1 when there is none
};

// The bands of a layout in the order in which they come out, page headers and footers aside.
struct PageStep {
    enum Type { GroupHeader, Detail, GroupTrailer, Summary };
    Type type;
    int group = -1;
    int row = 0; // as in PageRow
    int first = 0;
    int last = -1;

    const PageBand &band(const PageLayout &layout) const;
};
QList<PageStep> steps(const PageLayout &layout);

// A layout broken into pages.
class Pages
{
public:
    explicit Pages(const PageLayout &layout);

    const PageLayout &layout() const { return m_layout; }
    int count() const { return int(m_starts.size()); }
    QList<int> all() const; // their numbers
    // Draws a page, counted from 1, with its corner at the painter's origin and the painter's unit
    // being a hundredth of a millimetre.
    void paint(QPainter &painter, int page) const;

private:
    PageRow place(const PageStep &step, int page) const;
    PageRow edge(int page) const; // for the page's own header and footer
    void breakPages();

    PageLayout m_layout;
    QList<PageStep> m_steps;
    QList<int> m_heights;
    QList<int> m_starts; // the first step of each page
    int m_room = 0;      // between the page's header and its footer
};
