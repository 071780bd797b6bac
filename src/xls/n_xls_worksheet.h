#pragma once

#include "drawings.h"
#include "n_xls_cell.h"

#include <QList>
#include <QMap>

#include <deque>
#include <optional>
#include <vector>

class n_xls_workbook;

// What a row or a range of columns is given. What is left out stays as it was.
struct n_xls_line {
    std::optional<double> size = {}; // a row's height in points, a column's width in characters
    const n_xls_format *format = nullptr;
    std::optional<bool> hidden = {};
};

// Rows and columns, counted from 0, the last ones included.
struct n_xls_area {
    quint16 firstrow;
    quint16 lastrow;
    quint16 firstcol;
    quint16 lastcol;
};

// One sheet of a workbook, which makes and owns it.
// Cells and merged areas count rows and columns from 1, everything else counts them from 0.
// An operation that refuses a value returns false, changes nothing and has told why (but for an empty bitmap file).
class n_xls_worksheet
{
public:
    static constexpr quint32 mostRows = 65536;
    static constexpr quint32 mostColumns = 256;

    n_xls_worksheet(n_xls_workbook &workbook, const QString &name, int index);

    QString of_get_name() const { return is_name; }
    QByteArray of_get_name_bytes() const; // Returns the name in UTF-16.

    // The sheet's tab. The first sheet is in front unless another one is activated.
    void of_select() { ib_selected = true; }
    bool of_is_selected() const { return ib_selected; }
    void of_activate();
    void of_set_first_sheet(); // the first tab in sight

    // The cell at this place, the same one each time. It stays valid until the workbook is closed.
    n_xls_cell &of_get_cell(quint32 row, quint32 column);
    n_xls_cell *of_find_cell(quint32 row, quint32 column); // null when there is none
    void of_remove_cell(quint32 row, quint32 column);
    void of_merge_cells(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn);

    // False once something beyond the last row or column was asked for: the sheet cannot be stored.
    bool of_fits() const { return ib_fits; }

    void of_set_column(quint32 first, quint32 last, const n_xls_line &line);
    void of_set_column(quint32 column, const n_xls_line &line) { of_set_column(column, column, line); }
    void of_set_row(quint32 row, const n_xls_line &line);

    // Puts an uncompressed bitmap file of 24 bits a pixel on the sheet: its corner into this cell, moved by
    // pixels. It covers the cells as wide and high as they are when the workbook is closed.
    bool of_insert_bitmap(quint32 row, quint32 column, const QString &path, quint16 x = 0, quint16 y = 0,
                          double xScale = 1, double yScale = 1);

    void of_set_paper(int code = 0) { ii_paper = code; }
    void of_set_orientation(bool portrait) { ib_portrait = portrait; }
    void of_set_landscape() { ib_portrait = false; }
    bool of_set_print_scale(int percent);
    void of_fit_to_pages(int across, int down);

    // Margins are in inches.
    void of_set_margin_left(double margin) { idbl_left = margin; }
    void of_set_margin_right(double margin) { idbl_right = margin; }
    void of_set_margin_top(double margin) { idbl_top = margin; }
    void of_set_margin_bottom(double margin) { idbl_bottom = margin; }
    void of_set_margins_lr(double margin) { idbl_left = idbl_right = margin; }
    void of_set_margins_tb(double margin) { idbl_top = idbl_bottom = margin; }
    void of_set_margins(double margin) { idbl_left = idbl_right = idbl_top = idbl_bottom = margin; }
    bool of_set_header(const QString &text, double margin = 0.5)
    {
        return setPageText(header, QStringLiteral("Header"), {text, margin});
    }
    bool of_set_footer(const QString &text, double margin = 0.5)
    {
        return setPageText(footer, QStringLiteral("Footer"), {text, margin});
    }

    void of_center_horizontally(bool center = true) { ib_hcenter = center; }
    void of_center_vertically(bool center = true) { ib_vcenter = center; }
    void of_hide_gridlines(int option); // 0 none, 1 those on paper, 2 all
    void of_set_print_headings(bool print) { ib_printheadings = print; }

    // A new page begins before this row or column.
    void of_add_hpagebreak(quint32 row) { il_hbreaks.append(row); }
    void of_add_vpagebreak(quint32 column) { il_vbreaks.append(column); }

    void of_set_print_area(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn);
    void of_set_repeat_rows(quint32 first, quint32 last);
    void of_set_repeat_columns(quint32 first, quint32 last);
    const std::optional<n_xls_area> &of_get_print_area() const { return printArea; }
    QList<n_xls_area> of_get_print_titles() const; // columns, then rows

    // Rows above and columns left of the split, then what the lower and the right pane begin with.
    void of_freeze_panes(int row, int column, std::optional<int> top = {}, std::optional<int> left = {});
    void of_split_panes(double y, double x, std::optional<int> top = {}, std::optional<int> left = {});
    void of_set_selection(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn);
    void of_set_selection(quint32 row, quint32 column) { of_set_selection(row, column, row, column); }
    bool of_set_zoom(int percent);

    void of_protect(const QString &password); // The hash is taken of its bytes in code page 936.
    static quint16 of_password_hash(const QByteArray &password);

    // All records of the sheet, for the workbook. The cells are gone afterwards.
    QByteArray of_close();
    // Returns the bytes that wait to be fetched. There are never any, because of_close() hands out everything.
    QByteArray of_get_data() const { return {}; }

    // These return records of older versions of the file format. They would be invalid in this one, so no file gets
    // them.
    static QByteArray of_write_externcount(quint16 count);
    QByteArray of_write_externsheet(const QString &sheetName) const;
    static QByteArray of_write_obj_picture(const PicturePlace &from, const PicturePlace &to);

private:
    struct Line {
        std::optional<double> size;
        std::optional<quint16> xf;
        std::optional<bool> hidden;

        bool operator==(const Line &) const = default;
    };
    struct Row {
        Line line;
        quint16 height; // twentieths of a point
    };
    struct Columns {
        quint32 first;
        quint32 last;
        Line line;
    };
    struct PlacedBitmap {
        QByteArray file;
        quint32 row;
        quint32 column;
        int x; // pixels, from the corner of this cell
        int y;
        int width;
        int height;
    };
    struct Panes {
        bool frozen;
        int y; // rows or twentieths of a point
        int x;
        int top;
        int left;

        quint8 active() const { return (x == 0 ? 2 : 0) + (y == 0 ? 1 : 0); }
    };
    struct PageText {
        QString text;
        double margin = 0.5;
    };

    bool reaches(quint32 row, quint32 column);
    n_xls_area area(quint32 firstRow, quint32 firstColumn, quint32 lastRow, quint32 lastColumn);
    bool setPageText(PageText &place, const QString &name, const PageText &given);
    Line updated(const Line &former, const n_xls_line &given) const;
    Line columnLine(quint32 column) const;
    std::optional<QByteArray> of_read_bitmap(const QString &path) const;
    Picture of_image_anchor(const PlacedBitmap &bitmap) const;

    void of_write_colinfo(QByteArray &stream) const;
    void of_write_rows(QByteArray &stream) const;
    void of_write_cells(QByteArray &stream);
    void writeValue(QByteArray &stream, quint32 row, quint32 column, quint16 xf, n_xls_cell::Value value);
    void writeCovered(QByteArray &stream, const n_xls_area &area, quint16 xf);
    void of_write_mergedcells(QByteArray &stream) const;
    void of_write_bitmaps(QByteArray &stream) const;
    void of_write_drawings(QByteArray &stream) const;
    void of_write_hpagebreaks(QByteArray &stream) const;
    void of_write_vpagebreaks(QByteArray &stream) const;
    void of_write_setup(QByteArray &stream) const;
    void of_write_protect(QByteArray &stream) const;
    void of_write_window2(QByteArray &stream) const;
    void of_write_scl(QByteArray &stream) const;
    void of_write_pane(QByteArray &stream) const;
    void of_write_selection(QByteArray &stream) const;

    n_xls_workbook &inv_workbook;
    QString is_name;
    int ii_index;
    bool ib_selected = false;

    std::deque<n_xls_cell> cells; // never move; the rows point to them
    std::vector<std::vector<n_xls_cell *>> rows;
    n_xls_cell outsideCell; // stands for every cell that does not fit
    bool ib_fits = true;
    QList<n_xls_area> mergedAreas;

    QList<Columns> columnLines;
    QMap<quint32, Row> rowLines;
    QList<PlacedBitmap> bitmaps;

    int ii_paper = 0;
    bool ib_portrait = true;
    int ii_printscale = 100;
    bool ib_fittopages = false;
    int ii_fitwidth = 1;
    int ii_fitheight = 1;

    double idbl_left = 0.75;
    double idbl_right = 0.75;
    double idbl_top = 1;
    double idbl_bottom = 1;
    PageText header;
    PageText footer;
    bool ib_hcenter = false;
    bool ib_vcenter = false;
    bool ib_printgridlines = false;
    bool ib_screengridlines = true;
    bool ib_printheadings = false;

    QList<quint32> il_hbreaks;
    QList<quint32> il_vbreaks;
    std::optional<n_xls_area> printArea;
    std::optional<n_xls_area> repeatedRows;
    std::optional<n_xls_area> repeatedColumns;

    std::optional<Panes> panes;
    n_xls_area selection = {0, 0, 0, 0}; // begins with the active cell, so its last row may be the smaller
    int ii_zoom = 100;

    std::optional<quint16> protection; // the password's hash
};
