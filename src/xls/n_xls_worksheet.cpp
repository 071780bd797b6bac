#include "n_xls_worksheet.h"

#include "biff.h"
#include "n_xls_workbook.h"

#include <QFile>
#include <QRegularExpression>

#include <array>
#include <bitset>
#include <cmath>

using namespace biff;

static constexpr qsizetype mostPageBreaks = 1026;
static constexpr quint16 usualWidth = 8;    // characters
static constexpr quint16 usualHeight = 255; // twentieths of a point

n_xls_worksheet::n_xls_worksheet(n_xls_workbook &workbook, const QString &name, int index)
    : inv_workbook(workbook), is_name(name), ii_index(index)
{
}

void n_xls_worksheet::of_activate()
{
    of_select();
    inv_workbook.ii_activesheet = ii_index;
}

void n_xls_worksheet::of_set_first_sheet()
{
    inv_workbook.ii_firstsheet = ii_index;
}

// Cells

bool n_xls_worksheet::reaches(quint32 row, quint32 column)
{
    const bool within = row >= 1 && row <= mostRows && column >= 1 && column <= mostColumns;
    ib_fits = ib_fits && within;
    return within;
}

n_xls_cell &n_xls_worksheet::of_get_cell(quint32 row, quint32 column)
{
    if (!reaches(row, column))
        return outsideCell;
    if (rows.size() < row)
        rows.resize(row);
    std::vector<n_xls_cell *> &places = rows[row - 1];
    if (places.size() < column)
        places.resize(column);
    n_xls_cell *&cell = places[column - 1];
    if (!cell)
        cell = &cells.emplace_back();
    cell->ib_covered = false;
    return *cell;
}

n_xls_cell *n_xls_worksheet::of_find_cell(quint32 row, quint32 column)
{
    if (row < 1 || row > rows.size() || column < 1 || column > rows[row - 1].size())
        return nullptr;
    n_xls_cell *cell = rows[row - 1][column - 1];
    return cell && !cell->ib_covered ? cell : nullptr;
}

void n_xls_worksheet::of_remove_cell(quint32 row, quint32 column)
{
    if (n_xls_cell *cell = of_find_cell(row, column))
        cell->ib_covered = true;
}

void n_xls_worksheet::of_merge_cells(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn)
{
    if (reaches(firstRow, firstColumn) && reaches(lastRow, lastColumn))
        mergedAreas.append({u16(firstRow - 1), u16(lastRow - 1), u16(firstColumn - 1), u16(lastColumn - 1)});
}

static QString withPlainLineBreaks(QString text)
{
    static const QRegularExpression lineBreak(QStringLiteral("\r+\n|\r"));
    return text.contains(u'\r') ? text.replace(lineBreak, QStringLiteral("\n")) : text;
}

void n_xls_worksheet::of_write_cells(QByteArray &stream)
{
    // The cells of a column mostly look alike: remember what was asked for last.
    struct Known {
        QSharedDataPointer<n_xls_format> format;
        quint16 xf = 0;
    };
    std::array<Known, mostColumns> known;

    const qsizetype longestRecord = 18;
    stream.reserve(stream.size() + qsizetype(cells.size()) * longestRecord);

    for (quint32 row = 1; row <= rows.size(); ++row) {
        for (quint32 column = 1; column <= rows[row - 1].size(); ++column) {
            n_xls_cell *cell = of_find_cell(row, column);
            if (!cell)
                continue;

            // An area has the right and bottom lines of its last cell.
            const quint32 lastRow = qMin(cell->ii_lastrow, mostRows);
            const quint32 lastColumn = qMin<quint32>(cell->ii_lastcol, mostColumns);
            const bool fillsArea = lastRow > row || lastColumn > column;
            if (const n_xls_cell *last = fillsArea ? of_find_cell(lastRow, lastColumn) : nullptr) {
                const n_xls_format &corner = *last->inv_format;
                cell->inv_format->ii_right = corner.ii_right;
                cell->inv_format->ii_rightcolor = corner.ii_rightcolor;
                cell->inv_format->ii_bottom = corner.ii_bottom;
                cell->inv_format->ii_bottomcolor = corner.ii_bottomcolor;
            }

            auto &[format, xf] = known[column - 1];
            if (format != cell->inv_format) {
                format = cell->inv_format;
                xf = inv_workbook.of_registerformat(*std::as_const(format));
            }

            const quint16 y = u16(row - 1), x = u16(column - 1);
            const QString *text = std::get_if<QString>(&cell->value);
            if (const double *number = std::get_if<double>(&cell->value))
                addRecord(stream, Record::NumberCell, y, x, xf, *number);
            else if (text && !text->isEmpty())
                addRecord(stream, Record::TextCell, y, x, xf,
                          inv_workbook.of_addsharedstring(withPlainLineBreaks(*text)));
            else
                addRecord(stream, Record::EmptyCell, y, x, xf);

            if (!fillsArea)
                continue;
            for (quint32 r = row; r <= lastRow; ++r) {
                for (quint32 c = column; c <= lastColumn; ++c) {
                    if (r == row && c == column)
                        continue;
                    of_remove_cell(r, c);
                    addRecord(stream, Record::EmptyCell, u16(r - 1), u16(c - 1), xf);
                }
            }
        }
    }
    rows.clear();
    cells.clear();
}

void n_xls_worksheet::of_write_mergedcells(QByteArray &stream) const
{
    for (const n_xls_area &area : mergedAreas)
        addRecord(stream, Record::MergedCells, u16(1), area.firstrow, area.lastrow, area.firstcol, area.lastcol);
}

// Columns and rows

n_xls_worksheet::Line n_xls_worksheet::updated(const Line &former, const n_xls_line &given) const
{
    Line line = former;
    if (given.size)
        line.size = given.size;
    if (given.format)
        line.xf = inv_workbook.of_registerformat(*given.format);
    if (given.hidden)
        line.hidden = given.hidden;
    return line;
}

void n_xls_worksheet::of_set_column(quint32 first, quint32 last, const n_xls_line &line)
{
    if (!reaches(1, first + 1) || !reaches(1, last + 1))
        return;
    // Each column keeps what it had; those that look alike afterwards share one setting.
    for (quint32 column = first; column <= last; ++column) {
        const Line now = updated(columnLine(column), line);
        if (column > first && now == columnLines.last().line)
            columnLines.last().last = column;
        else
            columnLines.append({column, column, now});
    }
}

n_xls_worksheet::Line n_xls_worksheet::columnLine(quint32 column) const
{
    const auto latest = std::find_if(columnLines.crbegin(), columnLines.crend(), [=](const Columns &columns) {
        return columns.first <= column && column <= columns.last;
    });
    return latest != columnLines.crend() ? latest->line : Line();
}

// A width in characters becomes 256ths of a digit's width, with room for the cell's padding.
static quint16 columnWidth(double characters)
{
    const double width = qBound(0.0, characters, 255.0);
    const int whole = int(width);
    const double part = width - whole;
    return whole > 0 ? u16(256 * ((100 * whole + 72) / 100.0) + 256 * part) : u16(256 * part * 1.8);
}

void n_xls_worksheet::of_write_columns(QByteArray &stream) const
{
    if (columnLines.isEmpty())
        return;
    addRecord(stream, Record::UsualColumnWidth, usualWidth);

    // The latest setting of a column comes first, and only it is written.
    std::bitset<mostColumns> written;
    for (auto columns = columnLines.crbegin(); columns != columnLines.crend(); ++columns) {
        const Line &line = columns->line;
        for (quint32 first = columns->first; first <= columns->last; ++first) {
            quint32 end = first;
            while (end <= columns->last && !written[end])
                written.set(end++);
            if (end == first)
                continue;
            addRecord(stream, Record::Columns, u16(first), u16(end - 1), columnWidth(line.size.value_or(usualWidth)),
                      line.xf.value_or(n_xls_formats::standardXf), u16(line.hidden.value_or(false)), u8(0));
            first = end;
        }
    }
}

// In twentieths of a point. A height that is given is rounded to quarter points, a former one is kept.
static quint16 rowHeight(double points, bool given)
{
    const double height = qBound(0.0, points, 409.5);
    return u16(20 * (given ? std::round(4 * height) / 4 : height));
}

void n_xls_worksheet::of_set_row(quint32 row, const n_xls_line &given)
{
    if (!reaches(row + 1, 1))
        return;
    Line &line = rowLines[row];
    line = updated(line, given);

    const quint16 height = line.size ? rowHeight(*line.size, given.size.has_value()) : usualHeight;
    const int flags = 0x0140 | (line.xf ? 0x0080 : 0) | (line.hidden.value_or(false) ? 0x0020 : 0);
    QByteArray &record = rowRecords[row];
    record.clear();
    addRecord(record, Record::Row, u16(row), u16(0), u16(0), height, u32(0), u16(flags),
              line.xf.value_or(n_xls_formats::standardXf));
}

// Pictures

static constexpr int bitmapHead = 54; // what stands before the pixels

std::optional<QByteArray> n_xls_worksheet::of_read_bitmap(const QString &path) const
{
    const auto no = [&](const QString &text) {
        inv_workbook.refuse(text);
        return std::nullopt;
    };

    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return no(QStringLiteral("Couldn't open ") + path);
    const QByteArray bytes = file.readAll();
    if (bytes.size() <= bitmapHead)
        return no(path + QStringLiteral(" doesn't contain enough data"));

    const auto number = [&](int at) { return qFromLittleEndian<qint32>(bytes.constData() + at); };
    const int width = number(18), height = number(22), planesAndBits = number(26), compression = number(30);
    const int planes = planesAndBits & 0xFFFF, bits = planesAndBits >> 16;
    if (!bytes.startsWith("BM") || width <= 0 || height <= 0)
        return no(path + QStringLiteral(" doesn't appear to to be a valid bitmap image"));
    if (width > 65535)
        return no(path + QStringLiteral(": largest image width supported is 65535"));
    if (height > 65535)
        return no(path + QStringLiteral(": largest image height supported is 65535"));
    if (bits != 24)
        return no(path + QStringLiteral(" isn't a 24bit true color bitmap"));
    if (planes != 1)
        return no(path + QStringLiteral(": only 1 plane supported in bitmap image"));
    if (compression != 0)
        return no(path + QStringLiteral(": compression not supported in bitmap image"));

    return bytes;
}

bool n_xls_worksheet::of_insert_bitmap(quint32 row, quint32 column, const QString &path, quint16 x, quint16 y,
                                       double xScale, double yScale)
{
    if (!reaches(row + 1, column + 1))
        return false;
    const std::optional<QByteArray> file = of_read_bitmap(path);
    if (!file)
        return false;
    const auto size = [&](int at) { return qFromLittleEndian<quint16>(file->constData() + at); };
    bitmaps.append({*file, row, column, x, y, int(size(18) * xScale), int(size(22) * yScale)});
    return true;
}

// The bare bitmaps. What readers show are the drawings, which hold their own.
void n_xls_worksheet::of_write_bitmaps(QByteArray &stream) const
{
    const quint16 bitmap = 9, windows = 1;
    for (const auto &[file, row, column, x, y, width, height] : bitmaps) {
        QByteArray picture;
        pack(picture, u32(12), file.mid(18, 2), file.mid(22, 2), file.mid(26, 4), file.mid(bitmapHead));
        addRecord(stream, Record::Picture, bitmap, windows, u32(picture.size()), picture);
    }
}

// Goes so many pixels on from the beginning of a row or column: where that ends, and how far inside.
template<typename Size>
static std::pair<quint16, double> goOn(quint32 line, double pixels, quint32 lines, const Size &size)
{
    for (; line < lines - 1 && pixels >= size(line); ++line)
        pixels -= size(line);
    return {u16(line), size(line) > 0 ? qMin(pixels / size(line), 1.0) : 0};
}

QList<Picture> n_xls_worksheet::of_image_anchors() const
{
    const auto columnPixels = [this](quint32 column) {
        const Line line = columnLine(column);
        return line.hidden.value_or(false) ? 0 : columnWidth(line.size.value_or(usualWidth)) * 7 / 256.0;
    };
    const auto rowPixels = [this](quint32 row) {
        const Line line = rowLines.value(row);
        return line.hidden.value_or(false) ? 0 : (line.size ? rowHeight(*line.size, true) : usualHeight) / 15.0;
    };
    QList<Picture> pictures;
    for (const PlacedBitmap &bitmap : bitmaps) {
        const auto place = [&](int right, int down) -> PicturePlace {
            const auto [column, x] = goOn(bitmap.column, bitmap.x + right, mostColumns, columnPixels);
            const auto [row, y] = goOn(bitmap.row, bitmap.y + down, mostRows, rowPixels);
            return {column, u16(1024 * x), row, u16(256 * y)};
        };
        pictures.append({bitmap.file.mid(14), place(0, 0), place(bitmap.width, bitmap.height)});
    }
    return pictures;
}

// The page

bool n_xls_worksheet::of_set_print_scale(int percent)
{
    if (percent < 10 || percent > 400)
        return inv_workbook.refuse(QStringLiteral("Print scale scale outside range: 10-400"));
    ii_printscale = percent;
    ib_fittopages = false;
    return true;
}

void n_xls_worksheet::of_fit_to_pages(int across, int down)
{
    ib_fittopages = true;
    ii_fitwidth = across;
    ii_fitheight = down;
}

bool n_xls_worksheet::setPageText(PageText &place, const QString &name, const PageText &given)
{
    if (given.text.size() >= 255)
        return inv_workbook.refuse(name + QStringLiteral(" string must be less than 255 characters"));
    place = given;
    return true;
}

void n_xls_worksheet::of_hide_gridlines(int option)
{
    ib_printgridlines = option == 0;
    ib_screengridlines = option == 0 || option == 1;
}

void n_xls_worksheet::of_set_print_area(quint16 firstRow, quint16 firstColumn, quint16 lastRow, quint16 lastColumn)
{
    printArea = {firstRow, lastRow, firstColumn, lastColumn};
}

void n_xls_worksheet::of_set_repeat_rows(quint16 first, quint16 last)
{
    repeatedRows = {first, last, 0, mostColumns - 1};
}

void n_xls_worksheet::of_set_repeat_columns(quint16 first, quint16 last)
{
    repeatedColumns = {0, mostRows - 1, first, last};
}

QList<n_xls_area> n_xls_worksheet::of_get_print_titles() const
{
    QList<n_xls_area> titles;
    for (const auto &area : {repeatedColumns, repeatedRows}) {
        if (area)
            titles.append(*area);
    }
    return titles;
}

// Each break spans the whole sheet in the other direction.
static void addPageBreaks(QByteArray &stream, Record type, QList<quint32> breaks, quint32 end, quint16 span)
{
    breaks.removeIf([end](quint32 place) { return place == 0 || place >= end; });
    std::sort(breaks.begin(), breaks.end());
    breaks.erase(std::unique(breaks.begin(), breaks.end()), breaks.end());
    if (breaks.isEmpty())
        return;
    QByteArray list;
    for (quint32 place : breaks.first(qMin(breaks.size(), mostPageBreaks)))
        pack(list, u16(place), u16(0), span);
    addRecord(stream, type, u16(list.size() / 6), list);
}

// The window

void n_xls_worksheet::of_freeze_panes(int row, int column, std::optional<int> top, std::optional<int> left)
{
    panes = {true, double(row), double(column), top, left};
}

void n_xls_worksheet::of_split_panes(double y, double x, std::optional<int> top, std::optional<int> left)
{
    panes = {false, y, x, top, left};
}

void n_xls_worksheet::of_set_selection(quint16 firstRow, quint16 firstColumn, quint16 lastRow, quint16 lastColumn)
{
    selection = {firstRow, lastRow, firstColumn, lastColumn};
}

bool n_xls_worksheet::of_set_zoom(int percent)
{
    if (percent < 10 || percent > 400)
        return inv_workbook.refuse(QStringLiteral("Zoom factor outside range: 10-400"));
    ii_zoom = percent;
    return true;
}

void n_xls_worksheet::of_write_panes(QByteArray &stream) const
{
    quint8 activePane = 3;
    if (panes) {
        // A split is measured in twentieths of a point, behind the headings of the rows and columns.
        const int y = panes->frozen ? int(panes->y) : int(20 * panes->y + 255);
        const int x = panes->frozen ? int(panes->x) : int(113.879 * panes->x + 390);
        const int top = panes->top.value_or(panes->frozen ? y : 0);
        const int left = panes->left.value_or(panes->frozen ? x : 0);
        activePane = (x == 0 ? 2 : 0) + (y == 0 ? 1 : 0);
        addRecord(stream, Record::Panes, u16(x), u16(y), u16(top), u16(left), u16(activePane));
    }

    const auto [top, bottom] = std::minmax(selection.firstrow, selection.lastrow);
    const auto [left, right] = std::minmax(selection.firstcol, selection.lastcol);
    addRecord(stream, Record::Selection, activePane, selection.firstrow, selection.firstcol, u16(0), u16(1), top,
              bottom, u8(left), u8(right));
}

// The hash that the format prescribes: each byte turned by its place within 15 bits, all combined.
quint16 n_xls_worksheet::of_password_hash(const QByteArray &password)
{
    if (password.isEmpty())
        return 0;
    const int lastThatCounts = 29; // those behind it are turned out of the hash
    quint32 hash = password.size() ^ 0xCE4B;
    for (int place = 1; place <= qMin<int>(password.size(), lastThatCounts); ++place) {
        const quint32 turned = quint32(quint8(password[place - 1])) << place;
        hash ^= (turned & 0x7FFF) | (turned >> 15 & 0x7FFF);
    }
    return hash;
}

// Everything together

QByteArray n_xls_worksheet::of_close()
{
    using enum Record;
    QByteArray stream;
    const auto add = [&stream](Record type, auto... fields) { addRecord(stream, type, fields...); };
    const auto addText = [&](Record type, const QString &text) {
        add(type, u16(text.size()), u8(1), QStringView(text));
    };

    // The order of a sheet's records.
    addBegin(stream, Part::Worksheet);
    of_write_columns(stream);
    add(PrintHeadings, u16(ib_printheadings));
    add(PrintGridlines, u16(ib_printgridlines));
    add(GridSet, u16(!ib_printgridlines));
    add(SheetOptions, u16(ib_fittopages ? 0x05C1 : 0x04C1));
    addPageBreaks(stream, RowBreaks, il_hbreaks, mostRows, mostColumns - 1);
    addPageBreaks(stream, ColumnBreaks, il_vbreaks, mostColumns, mostRows - 1);
    const quint16 resolution = 600;
    add(PageSetup, u16(ii_paper), u16(ii_printscale), u16(1), u16(ii_fitwidth), u16(ii_fitheight), u16(2 * ib_portrait),
        resolution, resolution, header.margin, footer.margin, u16(1));
    if (protection) {
        add(Protected, u16(1));
        add(Password, *protection);
    }
    add(UsedCells, u32(0), u32(0), u16(0), u16(mostColumns), u16(0)); // the used cells, left to the reader
    for (const QByteArray &row : std::as_const(rowRecords))
        stream += row;
    of_write_bitmaps(stream);
    add(BottomMargin, idbl_bottom);
    add(TopMargin, idbl_top);
    add(RightMargin, idbl_right);
    add(LeftMargin, idbl_left);
    add(CenterVertically, u16(ib_vcenter));
    add(CenterHorizontally, u16(ib_hcenter));
    addText(Footer, footer.text);
    addText(Header, header.text);
    add(SheetWindow,
        u16(0x04B4 | (ib_screengridlines ? 0x0002 : 0) | (panes && panes->frozen ? 0x0008 : 0) |
            (ib_selected ? 0x0200 : 0)),
        u32(0), u16(64), u16(0), u32(0), u32(0));
    if (ii_zoom != 100)
        add(Zoom, u16(ii_zoom), u16(100));
    of_write_cells(stream);
    inv_workbook.drawings.addSheet(stream, of_image_anchors());
    of_write_mergedcells(stream);
    of_write_panes(stream);
    addEnd(stream);
    return stream;
}
