/*
 * Keeps the content and settings of one sheet in memory and turns them into the sheet's part of
 * the file in of_close(). A place outside the sheet does not stop the caller: reaches() clears
 * ib_fits, and the workbook then declines to store the file. Cells and merged areas count rows and
 * columns from 1, while column and row settings, pictures, print areas and the selection count
 * from 0. Writing the cells registers formats and texts in the workbook and empties the sheet, so
 * of_close() can give the content once.
 */
#include "n_xls_worksheet.h"

#include "biff.h"
#include "n_xls_workbook.h"
#include "support/n_cst_unicode.h"
#include "support/uf_bits.h"

#include <QFile>
#include <QRegularExpression>

#include <bitset>
#include <cmath>

using namespace biff;

static constexpr qsizetype mostPageBreaks = 1026; // the format allows no more
static constexpr quint16 usualWidth = 8;          // characters
// 255 / 20 = 12.75 points, or 17 pixels at 15 twentieths each.
static constexpr quint16 usualHeight = 255;       // twentieths of a point

n_xls_worksheet::n_xls_worksheet(n_xls_workbook &workbook, const QString &name, int index)
    : inv_workbook(workbook), is_name(name), ii_index(index)
{
}

QByteArray n_xls_worksheet::of_get_name_bytes() const
{
    return n_cst_unicode::inUtf16(is_name);
}

// The active sheet must be selected too. A later call for another sheet moves the activity but
// leaves this one selected.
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
    // Once false, this stays false, even if later places are within the limits.
    ib_fits = ib_fits && within;
    return within;
}

// Counted from 0
n_xls_area n_xls_worksheet::area(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn)
{
    // reaches() counts from 1. A caller that took 1 from a 0 passes the largest number, which
    // wraps back to 0 here and is found to be outside. The numbers are cut to 16 bits below, which
    // does no harm, as such a sheet is not stored.
    reaches(firstRow + 1, firstColumn + 1);
    reaches(lastRow + 1, lastColumn + 1);
    return {u16(firstRow), u16(lastRow), u16(firstColumn), u16(lastColumn)};
}

// Creates the cell and the way to it when needed. The rows hold pointers into cells, so cells must
// be a container that leaves its elements in place when it grows.
n_xls_cell &n_xls_worksheet::of_get_cell(quint32 row, quint32 column)
{
    // The caller still gets a cell to write to, but one that belongs to no place and is shared by
    // such calls.
    if (!reaches(row, column))
        return outsideCell;
    if (rows.size() < row)
        rows.resize(row);
    std::vector<n_xls_cell *> &places = rows[row - 1];
    if (places.empty() && row > 1)
        places.reserve(rows[row - 2].size()); // most rows are as long as the one above
    if (places.size() < column)
        places.resize(column);
    n_xls_cell *&cell = places[column - 1];
    if (!cell)
        cell = &cells.emplace_back();
    // Asking for a removed cell brings it back, with the value and format it had.
    cell->ib_covered = false;
    return *cell;
}

// Unlike of_get_cell(), this creates nothing. Gaps and covered cells both give null, so callers
// need not tell them apart.
n_xls_cell *n_xls_worksheet::of_find_cell(quint32 row, quint32 column)
{
    if (row < 1 || row > rows.size() || column < 1 || column > rows[row - 1].size())
        return nullptr;
    n_xls_cell *cell = rows[row - 1][column - 1];
    return cell && !cell->ib_covered ? cell : nullptr;
}

// The cell is marked and not deleted, since the rows point into cells. of_write_cells() then
// passes over it.
void n_xls_worksheet::of_remove_cell(quint32 row, quint32 column)
{
    if (n_xls_cell *cell = of_find_cell(row, column))
        cell->ib_covered = true;
}

void n_xls_worksheet::of_merge_cells(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn)
{
    // The caller counts from 1 and the records from 0.
    mergedAreas.append(area(firstRow - 1, firstColumn - 1, lastRow - 1, lastColumn - 1));
}

// Changes the given text itself. "a\r\nb\rc" becomes "a\nb\nc", and several returns before one
// line feed make a single break. Texts without a return skip the costlier search.
static const QString &of_replacecrlf(QString &text)
{
    static const QRegularExpression lineBreak(QStringLiteral("\r+\n|\r"));
    return text.contains(u'\r') ? text.replace(lineBreak, QStringLiteral("\n")) : text;
}

// The value comes as a copy or is moved in, because the line breaks are replaced within it. A
// value that is neither a number nor a text with characters still gets a record, which carries the
// format.
void n_xls_worksheet::writeValue(QByteArray &stream, quint32 row, quint32 column, quint16 xf, n_xls_cell::Value value)
{
    const quint16 y = u16(row - 1), x = u16(column - 1);
    QString *text = std::get_if<QString>(&value);
    if (const double *number = std::get_if<double>(&value))
        addRecord(stream, Record::NumberCell, y, x, xf, *number);
    else if (text && !text->isEmpty())
        addRecord(stream, Record::TextCell, y, x, xf, inv_workbook.of_addsharedstring(of_replacecrlf(*text)));
    else
        addRecord(stream, Record::EmptyCell, y, x, xf);
}

// The cells of an area but the first one are empty and look like it.
void n_xls_worksheet::writeCovered(QByteArray &stream, const n_xls_area &area, quint16 xf)
{
    // The first cell is left out by starting one column later in the first row. For rows 0 to 1
    // and columns 2 to 4 the records are for columns 3 and 4, then 2, 3 and 4.
    for (quint32 y = area.firstrow; y <= area.lastrow; ++y) {
        for (quint32 x = area.firstcol + (y == area.firstrow); x <= area.lastcol; ++x) {
            // The cell may hold something of its own. Marked as covered, it is not written a
            // second time when the loop in of_write_cells() gets there.
            of_remove_cell(y + 1, x + 1);
            addRecord(stream, Record::EmptyCell, u16(y), u16(x), xf);
        }
    }
}

// An area has the right and bottom lines of its last cell.
static void takeEndLines(n_xls_format &first, const n_xls_format &last)
{
    first.ii_right = last.ii_right;
    first.ii_rightcolor = last.ii_rightcolor;
    first.ii_bottom = last.ii_bottom;
    first.ii_bottomcolor = last.ii_bottomcolor;
}

// Goes through the cells row by row, settles each one's format index and writes its record,
// followed by those of the area it fills.
void n_xls_worksheet::of_write_cells(QByteArray &stream)
{
    // The cells of a column mostly look alike: only a new look is looked up.
    struct Known {
        QSharedDataPointer<n_xls_format> format = n_xls_format::standard();
        quint16 xf = n_xls_formats::standardXf;
    };
    // One entry for each column, all beginning with the standard format, so plain cells need no
    // lookup at all.
    std::vector<Known> known(mostColumns);

    // A number cell: 4 bytes of head, 2 each for row, column and format, and 8 for the number.
    // Covered cells come on top, so this is a good guess and no limit.
    const qsizetype longestRecord = 18;
    stream.reserve(stream.size() + qsizetype(cells.size()) * longestRecord);

    for (quint32 row = 1; row <= rows.size(); ++row) {
        for (quint32 column = 1; column <= rows[row - 1].size(); ++column) {
            n_xls_cell *cell = of_find_cell(row, column);
            if (!cell)
                continue;
            // An end before the cell itself means the cell alone, and one beyond the sheet is cut
            // to its edge.
            const quint32 lastRow = qBound(row, cell->ii_lastrow, mostRows);
            const quint32 lastColumn = qBound<quint32>(column, cell->ii_lastcol, mostColumns);
            const bool fillsArea = lastRow > row || lastColumn > column;
            // The last cell must be asked for before writeCovered() marks it. Taking its lines
            // detaches the first cell's format, so other cells that shared it keep their look.
            if (const n_xls_cell *last = fillsArea ? of_find_cell(lastRow, lastColumn) : nullptr)
                takeEndLines(*cell->inv_format, *last->inv_format);

            Known &above = known[column - 1];
            // constData() does not detach. With plain access a shared format would be copied, and
            // the comparison of addresses below would fail.
            const n_xls_format &format = *cell->inv_format.constData(), &former = *above.format.constData();
            // The same object needs no further look; otherwise the contents decide, the key flag
            // among them.
            if (&format != &former && format != former)
                above = {cell->inv_format, inv_workbook.of_registerformat(format)};
            // The text is let go here, while it is still in the processor's cache.
            writeValue(stream, row, column, above.xf, std::move(cell->value));
            if (fillsArea)
                writeCovered(stream, area(row - 1, column - 1, lastRow - 1, lastColumn - 1), above.xf);
        }
    }
    // The values were moved out above, so the cells are of no more use.
    rows.clear();
    cells.clear();
}

void n_xls_worksheet::of_write_mergedcells(QByteArray &stream) const
{
    // Each area gets a record of its own, hence the count 1.
    for (const n_xls_area &area : mergedAreas)
        addRecord(stream, Record::MergedCells, u16(1), area.firstrow, area.lastrow, area.firstcol, area.lastcol);
}

// Columns and rows

n_xls_worksheet::Line n_xls_worksheet::updated(const Line &former, const n_xls_line &given) const
{
    // What is not given stays as it was. A format is registered at once and kept as an index, so
    // later changes to the caller's format have no effect here.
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
        // If column 2 was hidden and columns 0 to 4 now get a width, the result is three settings:
        // 0 to 1, 2, and 3 to 4. The first column always opens a new setting, so older ones are
        // not extended. They stay in the list, and the later ones go before them.
        const Line now = updated(columnLine(column), line);
        if (column > first && now == columnLines.last().line)
            columnLines.last().last = column;
        else
            columnLines.append({column, column, now});
    }
}

n_xls_worksheet::Line n_xls_worksheet::columnLine(quint32 column) const
{
    // The search runs from the newest setting back, in the same order as of_write_colinfo().
    const auto latest = std::find_if(columnLines.crbegin(), columnLines.crend(), [=](const Columns &columns) {
        return columns.first <= column && column <= columns.last;
    });
    return latest != columnLines.crend() ? latest->line : Line();
}

// A width in characters becomes 256ths of a digit's width, with room for the cell's padding.
static quint16 of_col_width_units(double characters)
{
    // A width of 8 gives 256 * 8.72, cut to 2232. Below one character the padding grows with the
    // width: 0.5 gives 256 * 0.5 * 1.8, cut to 230. The upper bound keeps the result within 16
    // bits.
    const double width = qBound(0.0, characters, 255.0);
    const int whole = int(width);
    const double part = width - whole;
    return whole > 0 ? u16(256 * ((100 * whole + 72) / 100.0) + 256 * part) : u16(256 * part * 1.8);
}

void n_xls_worksheet::of_write_colinfo(QByteArray &stream) const
{
    if (columnLines.isEmpty())
        return;
    addRecord(stream, Record::UsualColumnWidth, usualWidth);

    // The latest setting of a column comes first, and only it is written.
    std::bitset<mostColumns> written;
    // If columns 0 to 9 were set first and 3 to 4 later, 3 to 4 are written, then 0 to 2 and 5 to
    // 9.
    for (auto columns = columnLines.crbegin(); columns != columnLines.crend(); ++columns) {
        const Line &line = columns->line;
        for (quint32 first = columns->first; first <= columns->last; ++first) {
            quint32 end = first;
            // The bound is tested first, so the bit after the last column of the sheet is not
            // read.
            while (end <= columns->last && !written[end])
                written.set(end++);
            if (end == first)
                continue;
            addRecord(stream, Record::Columns, u16(first), u16(end - 1),
                      of_col_width_units(line.size.value_or(usualWidth)), line.xf.value_or(n_xls_formats::standardXf),
                      u16(line.hidden.value_or(false)), u8(0));
            // The loop then steps over this column too, which is right: it is either written
            // already or beyond the setting.
            first = end;
        }
    }
}

// In twentieths of a point. A height that is given is rounded to quarter points, a former one is not.
static quint16 of_row_height_twips(double points, bool given)
{
    // 12.8 points become 12.75 and so 255 when given now, but 256 when carried over.
    const double height = qBound(0.0, points, 409.5);
    return u16(20 * (given ? std::round(4 * height) / 4 : height));
}

void n_xls_worksheet::of_set_row(quint32 row, const n_xls_line &given)
{
    // This comes before the access to rowLines, which would create an entry for a row outside the
    // sheet.
    if (!reaches(row + 1, 1))
        return;
    auto &[line, height] = rowLines[row];
    // The size is kept in points as it was given, and the height to be written is worked out from
    // it anew at each call.
    line = updated(line, given);
    height = line.size ? of_row_height_twips(*line.size, given.size.has_value()) : usualHeight;
}

void n_xls_worksheet::of_write_rows(QByteArray &stream) const
{
    for (const auto &[row, setting] : rowLines.asKeyValueRange()) {
        const auto &[line, height] = setting;
        // 0x0080 says that the row has a format of its own, so the standard index written without
        // it does not count. 0x0020 hides the row.
        const int flags = 0x0140 | (line.xf ? 0x0080 : 0) | (line.hidden.value_or(false) ? 0x0020 : 0);
        addRecord(stream, Record::Row, u16(row), u16(0), u16(0), height, u32(0), u16(flags),
                  line.xf.value_or(n_xls_formats::standardXf));
    }
}

// Pictures

static constexpr int bitmapHead = 54; // what stands before the pixels

// Reads the whole file and lets through only what the writers below can handle: uncompressed
// 24-bit bitmaps with one plane. They rely on these checks and take fields from fixed places
// without testing again.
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
    if (bytes.isEmpty())
        return std::nullopt;
    // This also makes sure that the fields read below, up to byte 34, are there.
    if (bytes.size() <= bitmapHead)
        return no(path + QStringLiteral(" doesn't contain enough data"));

    const auto number = [&](int at) { return qFromLittleEndian<qint32>(bytes.constData() + at); };
    // Planes and bits are two 16-bit fields read as one number: 0x00180001 means 1 plane and 24
    // bits.
    const int width = number(18), height = number(22), planesAndBits = number(26), compression = number(30);
    const int planes = planesAndBits & 0xFFFF, bits = planesAndBits >> 16;
    // A negative height, which marks a bitmap stored from the top down, is refused here as well.
    if (!bytes.startsWith("BM") || width <= 0 || height <= 0)
        return no(path + QStringLiteral(" doesn't appear to to be a valid bitmap image"));
    // Width and height are later written as 16-bit numbers, which sets both limits.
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
    // A picture outside the sheet counts like a cell outside it, and the file will not be stored.
    if (!reaches(row + 1, column + 1))
        return false;
    const std::optional<QByteArray> file = of_read_bitmap(path);
    if (!file)
        return false;
    // Two of the four bytes are enough, since of_read_bitmap() let no size above 65535 through.
    // The scaled size is cut to whole pixels: 101 at half scale is 50.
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
        // Builds a short head of 12 bytes: its own size, then width, height, planes and bits. The
        // pixels follow from byte 54 of the file.
        pack(picture, u32(12), file.mid(18, 2), file.mid(22, 2), file.mid(26, 4), file.mid(bitmapHead));
        addRecord(stream, Record::Picture, bitmap, windows, u32(picture.size()), picture);
    }
}

// Goes so many pixels on from the beginning of a row or column: where that ends, and how far inside.
template<typename Size>
static std::pair<quint16, double> goOn(quint32 line, double pixels, quint32 lines, const Size &size)
{
    // With rows of 17 pixels, 40 pixels from row 0 end in row 2, 6 / 17 of the way down. Hidden
    // lines have no size and are passed over. The walk stops at the last line, where the share is
    // held at 1.
    for (; line < lines - 1 && pixels >= size(line); ++line)
        pixels -= size(line);
    // A last line that is hidden has size 0 and must not be divided by.
    return {u16(line), size(line) > 0 ? qMin(pixels / size(line), 1.0) : 0};
}

// Works out the corners from the column widths and row heights as they are now. It runs while the
// sheet is stored, so sizes set after the picture was inserted count too.
Picture n_xls_worksheet::of_image_anchor(const PlacedBitmap &bitmap) const
{
    const auto columnPixels = [this](quint32 column) {
        const Line line = columnLine(column);
        // A digit is taken as 7 pixels wide: 2232 units of the usual width make about 61 pixels.
        return line.hidden.value_or(false) ? 0 : of_col_width_units(line.size.value_or(usualWidth)) * 7 / 256.0;
    };
    const auto rowPixels = [this](quint32 row) {
        const auto [line, height] = rowLines.value(row, {{}, usualHeight});
        return line.hidden.value_or(false) ? 0 : height / 15.0;
    };
    const auto place = [&](int right, int down) -> PicturePlace {
        const auto [column, x] = goOn(bitmap.column, bitmap.x + right, mostColumns, columnPixels);
        const auto [row, y] = goOn(bitmap.row, bitmap.y + down, mostRows, rowPixels);
        // Shares of a column are counted in 1024ths and those of a row in 256ths, so 6 / 17 of a
        // row becomes 90.
        return {column, u16(1024 * x), row, u16(256 * y)};
    };
    // The drawing takes the bitmap without the 14 bytes of file head.
    return {bitmap.file.mid(14), place(0, 0), place(bitmap.width, bitmap.height)};
}

void n_xls_worksheet::of_write_drawings(QByteArray &stream) const
{
    QList<Picture> pictures;
    for (const PlacedBitmap &bitmap : bitmaps)
        pictures.append(of_image_anchor(bitmap));
    // This is called for a sheet without pictures too, with an empty list. The workbook stores the
    // drawings after the sheets have been closed.
    inv_workbook.drawings.addSheet(stream, pictures);
}

QByteArray n_xls_worksheet::of_write_obj_picture(const PicturePlace &from, const PicturePlace &to)
{
    const quint32 objects = 1, bitmap = 9;
    const quint16 picture = 8, id = 1, options = 0x0614, noFrame = 0;
    const quint8 white = 9, black = 8, noPattern = 0, noLine = 255, weight = 1, notAutomatic = 0;
    const QByteArray noMacro(8, '\0');
    return record(Record::Object, objects, picture, id, options, from.column, from.x, from.row, from.y, to.column, to.x,
                  to.row, to.y, noMacro, white, white, noPattern, notAutomatic, black, noLine, weight, notAutomatic,
                  noFrame, bitmap, QByteArray(6, '\0'), u16(1), u32(0));
}

// The page

bool n_xls_worksheet::of_set_print_scale(int percent)
{
    if (percent < 10 || percent > 400)
        return inv_workbook.refuse(QStringLiteral("Print scale scale outside range: 10-400"));
    // The scale and the fitting to pages exclude each other. Both are written, and the flag that
    // of_close() puts into the sheet options tells which counts, so the later call wins.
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

void n_xls_worksheet::of_write_setup(QByteArray &stream) const
{
    const quint16 firstPage = 1, resolution = 600, copies = 1;
    // The header and footer margins belong to this record, while the four page margins have
    // records of their own.
    addRecord(stream, Record::PageSetup, u16(ii_paper), u16(ii_printscale), firstPage, u16(ii_fitwidth),
              u16(ii_fitheight), u16(2 * ib_portrait), resolution, resolution, header.margin, footer.margin, copies);
}

bool n_xls_worksheet::setPageText(PageText &place, const QString &name, const PageText &given)
{
    // At most 254 characters are taken. A longer text leaves the former one and its margin in
    // place.
    if (given.text.size() >= 255)
        return inv_workbook.refuse(name + QStringLiteral(" string must be less than 255 characters"));
    place = given;
    return true;
}

void n_xls_worksheet::of_hide_gridlines(int option)
{
    // 0 shows the lines on paper and screen, 1 on the screen alone, and other numbers nowhere.
    ib_printgridlines = option == 0;
    ib_screengridlines = option == 0 || option == 1;
}

void n_xls_worksheet::of_set_print_area(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn)
{
    printArea = area(firstRow, firstColumn, lastRow, lastColumn);
}

void n_xls_worksheet::of_set_repeat_rows(quint32 first, quint32 last)
{
    // Repeated rows are kept as an area across all columns, and repeated columns as one down all
    // rows, so both can go into a name like a print area.
    repeatedRows = area(first, 0, last, mostColumns - 1);
}

void n_xls_worksheet::of_set_repeat_columns(quint32 first, quint32 last)
{
    repeatedColumns = area(0, first, mostRows - 1, last);
}

QList<n_xls_area> n_xls_worksheet::of_get_print_titles() const
{
    QList<n_xls_area> titles;
    // The result has no, one or two areas, the columns first. With two, addName() in the workbook
    // unites them.
    for (const auto &area : {repeatedColumns, repeatedRows}) {
        if (area)
            titles.append(*area);
    }
    return titles;
}

// Each break once and in order, without those before the first and behind the last row or column.
static QList<quint32> of_sort_breaks(QList<quint32> breaks, quint32 end)
{
    // For columns, where the end is 256, the places 5, 0, 5, 300 and 2 become 2 and 5.
    breaks.removeIf([end](quint32 place) { return place == 0 || place >= end; });
    std::sort(breaks.begin(), breaks.end());
    // std::unique drops only neighbours that are equal, so the sorting must come first.
    breaks.erase(std::unique(breaks.begin(), breaks.end()), breaks.end());
    return breaks;
}

// Each break spans the whole sheet in the other direction.
static void addPageBreaks(QByteArray &stream, Record type, const QList<quint32> &breaks, quint16 span)
{
    if (breaks.isEmpty())
        return;
    QByteArray list;
    for (quint32 place : breaks)
        pack(list, u16(place), u16(0), span);
    addRecord(stream, type, u16(breaks.size()), list);
}

void n_xls_worksheet::of_write_hpagebreaks(QByteArray &stream) const
{
    const QList<quint32> breaks = of_sort_breaks(il_hbreaks, mostRows);
    // The breaks are sorted by now, so those cut off are the ones furthest down. Repeated breaks
    // do not count towards the limit.
    if (breaks.size() > mostPageBreaks)
        inv_workbook.noteLoss(QStringLiteral("分页符超过1026个，只保存了前面的部分!"));
    addPageBreaks(stream, Record::RowBreaks, breaks.mid(0, mostPageBreaks), mostColumns - 1);
}

void n_xls_worksheet::of_write_vpagebreaks(QByteArray &stream) const
{
    // Columns need no such limit, because at most 255 different breaks are left after sorting.
    addPageBreaks(stream, Record::ColumnBreaks, of_sort_breaks(il_vbreaks, mostColumns), mostRows - 1);
}

// The window

void n_xls_worksheet::of_freeze_panes(int row, int column, std::optional<int> top, std::optional<int> left)
{
    // Unless told otherwise, the moving part begins right behind the frozen one: with one frozen
    // row it starts at row 1, counted from 0.
    panes = {true, row, column, top.value_or(row), left.value_or(column)};
}

// Here the place is a distance and not a number of lines: y = 30 gives 20 * 30 + 255 = 855, and x
// = 10 gives 1528. The parts begin at row and column 0 unless told otherwise.
void n_xls_worksheet::of_split_panes(double y, double x, std::optional<int> top, std::optional<int> left)
{
    // A split lies behind the headings of the rows and columns.
    panes = {false, int(20 * y + 255), int(113.879 * x + 390), top.value_or(0), left.value_or(0)};
}

void n_xls_worksheet::of_set_selection(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn)
{
    selection = area(firstRow, firstColumn, lastRow, lastColumn);
}

bool n_xls_worksheet::of_set_zoom(int percent)
{
    if (percent < 10 || percent > 400)
        return inv_workbook.refuse(QStringLiteral("Zoom factor outside range: 10-400"));
    ii_zoom = percent;
    return true;
}

void n_xls_worksheet::of_write_window2(QByteArray &stream) const
{
    // 0x0002 shows the grid lines, 0x0008 freezes the panes and 0x0200 selects the sheet. The
    // workbook counts the selected sheets for its own window record, so the selection must be
    // settled before of_close().
    const int flags =
        0x04B4 | (ib_screengridlines ? 0x0002 : 0) | (panes && panes->frozen ? 0x0008 : 0) | (ib_selected ? 0x0200 : 0);
    const quint16 gridColor = 64;
    addRecord(stream, Record::SheetWindow, u16(flags), u32(0), gridColor, u16(0), u32(0), u32(0));
}

void n_xls_worksheet::of_write_scl(QByteArray &stream) const
{
    // The zoom is written as a fraction, such as 75 / 100. Without the record a sheet has its full
    // size.
    if (ii_zoom != 100)
        addRecord(stream, Record::Zoom, u16(ii_zoom), u16(100));
}

void n_xls_worksheet::of_write_pane(QByteArray &stream) const
{
    if (panes)
        addRecord(stream, Record::Panes, u16(panes->x), u16(panes->y), u16(panes->top), u16(panes->left),
                  u16(panes->active()));
}

void n_xls_worksheet::of_write_selection(QByteArray &stream) const
{
    const quint8 activePane = panes.value_or(Panes()).active();
    // A selection may run backwards. From row 9 to row 2 the cursor stays in row 9, while the
    // range is written as 2 to 9.
    const auto [top, bottom] = std::minmax(selection.firstrow, selection.lastrow);
    const auto [left, right] = std::minmax(selection.firstcol, selection.lastcol);
    addRecord(stream, Record::Selection, activePane, selection.firstrow, selection.firstcol, u16(0), u16(1), top,
              bottom, u8(left), u8(right));
}

// References

QByteArray n_xls_worksheet::of_write_externcount(quint16 count)
{
    return n_xls_workbook::of_storeexterncount(count);
}

QByteArray n_xls_worksheet::of_write_externsheet(const QString &sheetName) const
{
    const quint8 thisSheet = 2, namedSheet = 3;
    if (sheetName == is_name)
        return record(Record::SheetReferences, u8(1), thisSheet);
    const QByteArray name = n_cst_unicode::inPage936(sheetName);
    return record(Record::SheetReferences, u8(name.size()), namedSheet, name);
}

// Protection

void n_xls_worksheet::of_protect(const QString &password)
{
    // An empty password gives the hash 0, which still counts as set: the sheet is protected and
    // opens without a password.
    protection = of_password_hash(n_cst_unicode::inPage936(password));
}

// The hash that the format prescribes: each byte turned by its place within 15 bits, all combined.
quint16 n_xls_worksheet::of_password_hash(const QByteArray &password)
{
    if (password.isEmpty())
        return 0;
    // low covers the bits 0 to 14 and high the bits 15 to 29, which a shift can push out of the
    // 15.
    const quint32 low = 0x7FFF, high = uf_bitshl(low, 15);
    quint32 hash = uf_bitxor(password.size(), 0xCE4B);
    for (int place = 1; place <= password.size(); ++place) {
        const quint32 shifted = uf_bitshl(quint8(password[place - 1]), place);
        // What left the 15 bits comes back in at the bottom. For "a", 0x61, in place 10 the shift
        // gives 0x18400, which becomes 0x0400 | 3 = 0x0403. The password "a" alone gives 0xCE4A ^
        // 0x00C2 = 0xCE88.
        hash = uf_bitxor(hash, uf_bitor(uf_bitand(shifted, low), uf_bitshr(uf_bitand(shifted, high), 15)));
    }
    return hash;
}

void n_xls_worksheet::of_write_protect(QByteArray &stream) const
{
    // This asks whether a hash was set, not whether it is 0.
    if (!protection)
        return;
    addRecord(stream, Record::Protected, u16(1));
    addRecord(stream, Record::Password, *protection);
}

// Strict readers insist on this order: the page settings come before the used cells, the rows and the cells form one
// block, and the window follows them. LibreOffice loses the printed headings unless the columns come first.
QByteArray n_xls_worksheet::of_close()
{
    using enum Record;
    QByteArray stream;
    addBegin(stream, Part::Worksheet);
    of_write_colinfo(stream);
    addRecord(stream, PrintHeadings, u16(ib_printheadings));
    addRecord(stream, PrintGridlines, u16(ib_printgridlines));
    addRecord(stream, GridSet, u16(!ib_printgridlines));
    // The two values differ in 0x0100, which makes readers fit the sheet to pages and pass over
    // the scale.
    addRecord(stream, SheetOptions, u16(ib_fittopages ? 0x05C1 : 0x04C1));
    of_write_hpagebreaks(stream);
    of_write_vpagebreaks(stream);
    addRecord(stream, BottomMargin, idbl_bottom);
    addRecord(stream, TopMargin, idbl_top);
    addRecord(stream, RightMargin, idbl_right);
    addRecord(stream, LeftMargin, idbl_left);
    addRecord(stream, CenterVertically, u16(ib_vcenter));
    addRecord(stream, CenterHorizontally, u16(ib_hcenter));
    // The 1 announces characters of two bytes. The length before it counts characters, not bytes.
    addRecord(stream, Footer, u16(footer.text.size()), u8(1), QStringView(footer.text));
    addRecord(stream, Header, u16(header.text.size()), u8(1), QStringView(header.text));
    of_write_setup(stream);
    of_write_protect(stream);
    addRecord(stream, UsedCells, u32(0), u32(0), u16(0), u16(mostColumns), u16(0)); // left to the reader
    of_write_rows(stream);
    // The texts and formats of the cells reach the workbook here, which is why it writes its own
    // tables after closing the sheets.
    of_write_cells(stream);
    of_write_bitmaps(stream);
    of_write_drawings(stream);
    of_write_window2(stream);
    of_write_scl(stream);
    of_write_pane(stream);
    of_write_selection(stream);
    of_write_mergedcells(stream);
    addEnd(stream);
    return stream;
}
