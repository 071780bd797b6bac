#pragma once

#include "xls/export/options.h"
#include "xls/export/units.h"

#include <QMap>
#include <algorithm>
#include <functional>
#include <vector>

// A plan says which cells each item of a layout takes. It is made once, from the layout's geometry alone, and the
// bands are then written from it row by row. Lengths are in the layout's units. Rows and columns count from 1 and
// include both ends, and rows count within their band.
namespace xlsexport {

struct Span {
    int startrow = 1;
    int endrow = 1;
    int startcol = 1;
    int endcol = 1;

    bool isOneCell() const { return startrow == endrow && startcol == endcol; }
    Span below(int rows) const { return {startrow + rows, endrow + rows, startcol, endcol}; }
};

// These are the positions of the drawn lines around an object. A side without a line has 0.
struct Ruling {
    int topline = 0;
    int bottomline = 0;
    int leftline = 0;
    int rightline = 0;

    bool hasSides() const { return leftline > 0 && rightline > 0; }
    bool operator==(const Ruling &) const = default;
};

// An object is a text, column or computed value, or a filler that keeps an empty row between two lines.
struct Object : Span {
    const PageItem *item = nullptr; // A filler has none.
    const PageBand *home = nullptr; // The item was designed in this band.
    QString name;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    int rowindetail = 1;
    bool leftAligned = false;
    bool sparse = false;

    Ruling ruling;
    bool cellflag = false;  // Another object stands between the same four lines.
    bool mergeflag = false; // Another object follows in the same cell.
    int objspace = 0;       // This much blank room, in layout units, comes before the text.
    int filledWidth = 0;    // Before a follower, blanks fill the text up to this width in layout units.

    int x2() const { return x + width; }
    int y2() const { return y + height; }
    bool isFiller() const { return !item; }
};

// A horizontal line runs along the bottom of its row, and a vertical one along the left of its column.
struct Line : Span {
    int x1 = 0;
    int y1 = 0;
    int x2 = 0;
    int y2 = 0;
    int style = 1; // This is a border style of n_xls_format.
    QColor colour;
    bool horizontal = false;
    bool onTop = false; // Nothing stands above this horizontal line, so it runs along the top of the band.
};

// These rows take the background colour of a band.
struct Ground {
    const PageBand *band = nullptr;
    int startrow = 1;
    int endrow = 1;
};

struct Report;

struct NestedReport {
    const PageItem *item = nullptr;
    std::shared_ptr<Report> report = {};
    bool follows = false; // It begins below the reports that come before it in its band.
    int rowsAbove = 0;    // Unless it follows or stands beside a follower, it leaves this many rows above it.
};

struct Band {
    enum Role { Header, GroupHeader, Detail, GroupTrailer, Summary, Footer };

    Role role = Header;
    const PageBand *source = nullptr;
    std::vector<Object> objects = {};
    std::vector<Line> lines = {};
    std::vector<NestedReport> nested = {};
    std::vector<Ground> grounds = {};
    QMap<int, double> rowHeights = {}; // The heights are in points.

    int rowCount() const;
};

struct Report {
    const PageLayout *layout = nullptr;
    Band header = {};
    std::vector<Band> headerLevels = {}; // They are empty once they have been folded into the header.
    std::vector<Band> groupHeaders = {};
    Band detail = {};
    std::vector<Band> groupTrailers = {};
    Band summary = {};
    Band footer = {};
    int startcol = 1; // A band's background covers these columns.
    int endcol = 0;

    std::vector<Band *> ownBands();
    std::vector<Report *> withNested(); // Lists this report, and then those in its bands.
    std::vector<Band *> allBands();     // Includes the bands of the nested reports.
};

struct SheetColumn {
    int x = 0;
    int width = 0;

    int x2() const { return x + width; }
};

struct Plan {
    Plan(const PageLayout &layout, const Options &options);

    const Options &options;
    const Scale scale;
    const int toleranceX;
    const int toleranceY;

    Report main;
    QStringList notices; // They tell the user what had to be left out.
    std::vector<SheetColumn> columns;
    int firstcol;
    bool ruled = false;    // The columns follow the vertical lines.
    int tableFirstRow = 0; // The frame begins in this row. With 0, writing the bands decides it.

    int lastcol() const { return int(columns.size()); }
    const SheetColumn &column(int number) const { return columns[number - 1]; }
    bool isGrid() const; // A crosstab counts as a grid.
};

// The steps find an object's nearest neighbour by sorting a list and then taking the first or last match.
// Equal elements keep their order.

template<class List, class Key>
void sortBy(List &list, const Key &key)
{
    std::stable_sort(list.begin(), list.end(),
                     [&](const auto &a, const auto &b) { return std::invoke(key, a) < std::invoke(key, b); });
}

template<class List, class Test>
auto firstOf(List &&list, const Test &test) -> decltype(&*list.begin())
{
    const auto found = std::find_if(list.begin(), list.end(), test);
    return found == list.end() ? nullptr : &*found;
}

template<class List, class Test>
auto lastOf(List &&list, const Test &test) -> decltype(&*list.begin())
{
    const auto found = std::find_if(list.rbegin(), list.rend(), test);
    return found == list.rend() ? nullptr : &*found;
}

} // namespace xlsexport
