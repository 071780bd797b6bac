// uses: xls
// runs once: it opens no database.

// The workbook writer, judged by what it leaves in the file.

#include "fulldisk.h"
#include "test_xls_reader.h"

#include "xls/biff.h"
#include "xls/compoundfile.h"
#include "xls/n_dwr_colors.h"
#include "xls/n_xls_workbook.h"

#include <QBuffer>
#include <QDateTime>
#include <QDir>
#include <QTemporaryDir>
#include <QTest>

// A workbook with one sheet, and the messages that came up.
struct Book {
    // The members are set up in this order and need it: path is made from dir, the workbook's
    // callback writes to messages, and sheet comes from the open workbook. They go in reverse, so
    // the folder is removed last.
    QTemporaryDir dir;
    QString path = dir.filePath("book.xls");
    QStringList messages;
    n_xls_workbook workbook{[this](const QString &text, const QString &title) { messages += title + '|' + text; }};
    n_xls_worksheet *sheet = workbook.of_openfile(path) ? workbook.of_addworksheet("Stock") : nullptr;

    QString put(const QByteArray &bytes)
    {
        const QString name = dir.filePath("other");
        QFile file(name);
        return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() ? name : QString();
    }

    // QFile::rename does not replace a file, so this succeeds only while nothing stands at path.
    // It therefore also shows that opening the workbook has not created the file yet.
    bool putOldFile() { return QFile::rename(put("old"), path); }
    // Hidden files are listed too, so a temporary file left behind is noticed. The 3 is the length
    // of "old"; a workbook in its place would be larger.
    bool hasOnlyOldFile() const
    {
        return QDir(dir.path()).entryList(QDir::Files | QDir::Hidden) == QStringList("book.xls") &&
               QFileInfo(path).size() == 3;
    }

    // Closing is what writes the file, so this comes after the last setting. The result of
    // of_close() is dropped here; tests that expect a refusal call it themselves.
    XlsReader read()
    {
        workbook.of_close();
        return XlsReader(path);
    }
};

using Fill = std::function<void(Book &)>;

// Builds a bitmap file of 54 header bytes and the pixels. The defaults suit 16 pixel bytes: two
// pixels of 3 bytes make 6, padded to 8, in two rows. Other arguments produce files that the
// writer has to refuse.
static QByteArray bitmap(const QByteArray &pixels, int width = 2, int height = 2, int planes = 1, int bits = 24,
                         int compression = 0)
{
    QByteArray file("BM");
    // Two letters and three numbers make the 14 bytes of the file header. The second header gives
    // its length as 40; the fields here take 20 of them, and the zeros below fill the rest.
    biff::pack(file, quint32(54 + pixels.size()), quint32(0), quint32(54), quint32(40), quint32(width), quint32(height),
               quint16(planes), quint16(bits), quint32(compression));
    file.append(20, '\0');
    return file + pixels;
}

class TestXls : public QObject
{
    Q_OBJECT

private slots:
    void records_data();
    void records();
    void orderOfRecords();
    void longRecords();
    void sharedTexts();
    void longTexts();
    void rareCharactersStayWhole();
    void formats();
    void tooManyFormats();
    void tooManyPageBreaks();
    void mergedArea();
    void columnsOverlap();
    void compoundFiles_data();
    void compoundFiles();
    void refusals();
    void bitmapsRefused();
    void colors();
    void tooManyRows();
    void failedWrite_data();
    void failedWrite();
    void password();
    void digits();
    void formatsAreLookedUp();
    void bytesForNoFile();
};

// What each setting leaves in the file, byte for byte: all records of one type, headers included.
void TestXls::records_data()
{
    QTest::addColumn<Fill>("fill");
    QTest::addColumn<int>("type");
    QTest::addColumn<QByteArray>("bytes");

    // Spaces are there for reading and go away, and the letters become small, as in the reader's
    // output. Empty bytes state that no record of that type may be in the file. Without a fill the
    // book stays as its constructor left it.
    const auto row = [](
                         const char *name, int type, const char *bytes, const Fill &fill = [](Book &) {}) {
        QTest::newRow(name) << fill << type << QByteArray(bytes).replace(' ', "").toLower();
    };

    // The workbook
    row("begin", 0x0809,
        "09 08 10 00 00 06 05 00 AF 18 CD 07 41 40 00 00 06 01 00 00"
        "09 08 10 00 00 06 10 00 AF 18 CD 07 41 40 00 00 06 01 00 00");
    row("end", 0x000A, "0A 00 00 00 0A 00 00 00");
    row("code page", 0x0042, "42 00 02 00 B0 04");
    row("date mode", 0x0022, "22 00 02 00 00 00");
    row("window", 0x003D, "3D 00 12 00 00 00 00 00 BC 25 72 15 38 00 00 00 00 00 01 00 58 02");
    // Sheets count from 0 here and "Stock" is 0. The first one added is first in view, 01 00, and
    // the second is active, 02 00.
    row("another sheet in front", 0x003D, "3D 00 12 00 00 00 00 00 BC 25 72 15 38 00 02 00 01 00 01 00 58 02",
        [](Book &b) {
            b.workbook.of_addworksheet()->of_set_first_sheet();
            b.workbook.of_addworksheet()->of_activate();
        });
    row("style", 0x0293, "93 02 04 00 00 80 00 FF");
    row("no texts", 0x00FC, "FC 00 08 00 00 00 00 00 00 00 00 00");
    row("no index of texts", 0x00FF, "FF 00 02 00 08 00");
    row("a text twice", 0x00FC, "FC 00 11 00 02 00 00 00 01 00 00 00 03 00 01 61 00 62 00 63 00", [](Book &b) {
        b.sheet->of_get_cell(1, 1).value = QString("abc");
        b.sheet->of_get_cell(2, 1).value = QString("abc");
    });
    // Nine settings leave two records, numbered from 164 (A4) in order of first use. The repeated
    // 0.0000 shares a record, and neither the built-in formats, GENERAL in capitals among them,
    // nor the last three texts get one.
    row("number formats", 0x041E,
        "1E 04 11 00 A4 00 06 00 01 30 00 2E 00 30 00 30 00 30 00 30 00"
        "1E 04 0F 00 A5 00 05 00 01 30 00 30 00 30 00 30 00 30 00",
        [](Book &b) {
            const char *texts[] = {"0.0000", "00000", "0.0000", "0.00", "m/d/yy", "GENERAL", " ", "?", "!"};
            for (int i = 0; i < 9; ++i)
                b.sheet->of_get_cell(1 + i, 1).inv_format->of_setnumformat(texts[i]);
        });
    row("own sheets", 0x01AE, "AE 01 04 00 01 00 01 04");
    row("three own sheets", 0x01AE, "AE 01 04 00 03 00 01 04", [](Book &b) {
        b.workbook.of_addworksheet();
        b.workbook.of_addworksheet();
    });
    row("own sheet references", 0x0017, "17 00 08 00 01 00 00 00 00 00 00 00");
    // The references run from the last sheet to the first: 2, 1, 0. A formula names a sheet by its
    // place in this list, so with three sheets the first one is number 2.
    row("three sheet references", 0x0017, "17 00 14 00 03 00 00 00 02 00 02 00 00 00 01 00 01 00 00 00 00 00 00 00",
        [](Book &b) {
            b.workbook.of_addworksheet();
            b.workbook.of_addworksheet();
        });
    row("title rows", 0x0018,
        "18 00 1B 00 20 00 00 01 0B 00 00 00 01 00 00 00 00 00 00 07 3B 00 00 00 00 02 00 00 00 FF 00",
        [](Book &b) { b.sheet->of_set_repeat_rows(0, 2); });
    // The print area belongs to the first of two sheets. That sheet stands second in the reversed
    // list of references, so its formula has 3B 01 00 and the other sheet's has 3B 00 00.
    row("print area of 1 before titles of 2", 0x0018,
        "18 00 1B 00 20 00 00 01 0B 00 00 00 01 00 00 00 00 00 00 06 3B 01 00 00 00 09 00 00 00 03 00"
        "18 00 1B 00 20 00 00 01 0B 00 01 00 02 00 00 00 00 00 00 07 3B 00 00 00 00 FF FF 01 00 02 00",
        [](Book &b) {
            b.workbook.of_addworksheet()->of_set_repeat_columns(1, 2);
            b.sheet->of_set_print_area(0, 0, 9, 3);
        });
    // Both title parts go into one formula, columns first, and the 10 at the end joins them. Its
    // length of 26 (1A) is 3 bytes in front, two areas of 11 and that 1.
    row("title rows and column", 0x0018,
        "18 00 2A 00 20 00 00 01 1A 00 01 00 02 00 00 00 00 00 00 07 29 17 00 3B 01 00 00 00 FF FF 00 00 00 00"
        "3B 01 00 00 00 01 00 00 00 FF 00 10",
        [](Book &b) {
            n_xls_worksheet *second = b.workbook.of_addworksheet();
            second->of_set_repeat_rows(0, 1);
            second->of_set_repeat_columns(0, 0);
            b.workbook.of_addworksheet();
        });

    // Cells
    row("date and time", 0x0203, "03 02 0E 00 00 00 00 00 0F 00 00 00 00 00 D2 70 E3 40", [](Book &b) {
        b.sheet->of_get_cell(1, 1).value = cellValue(QDateTime({2009, 1, 1}, {13, 30}));
    });
    row("dates and times", 0x0203,
        "03 02 0E 00 00 00 00 00 0F 00 00 00 00 00 00 00 00 40"  // 2
        "03 02 0E 00 01 00 00 00 0F 00 00 00 00 00 00 80 4E 40"  // 61
        "03 02 0E 00 02 00 00 00 0F 00 00 00 00 00 C0 D5 E1 40"  // 36526
        "03 02 0E 00 03 00 00 00 0F 00 00 00 00 00 00 00 E0 3F", // 0.5
        [](Book &b) {
            // Days count from 1899-12-30, which makes this day 2. January and the 28 days of
            // February add 59, hence 61 for the first of March.
            b.sheet->of_get_cell(1, 1).value = cellValue(QDate(1900, 1, 1));
            b.sheet->of_get_cell(2, 1).value = cellValue(QDate(1900, 3, 1));
            b.sheet->of_get_cell(3, 1).value = cellValue(QDate(2000, 1, 1));
            b.sheet->of_get_cell(4, 1).value = cellValue(QTime(12, 0, 0, 999));
        });
    row("text cells", 0x00FD, "FD 00 0A 00 00 00 00 00 0F 00 00 00 00 00 FD 00 0A 00 00 00 04 00 0F 00 01 00 00 00",
        [](Book &b) {
            b.sheet->of_get_cell(1, 1).value = QString(" ");
            b.sheet->of_get_cell(1, 5).value = QString("abc");
        });
    // Asking for a cell creates it, and a cell with no value or a null text is written as an empty
    // one that has a format. The removed cell leaves nothing, though it had a value.
    row("empty cells", 0x0201, "01 02 06 00 00 00 02 00 0F 00 01 02 06 00 04 00 01 00 0F 00", [](Book &b) {
        b.sheet->of_get_cell(1, 3);
        b.sheet->of_get_cell(5, 2).value = QString();
        b.sheet->of_get_cell(6, 2).value = 1.0;
        b.sheet->of_remove_cell(6, 2);
    });
    row("merged cells", 0x00E5, "E5 00 0A 00 01 00 01 00 02 00 01 00 03 00 E5 00 0A 00 01 00 00 00 00 00 00 00 01 00",
        [](Book &b) {
            b.sheet->of_merge_cells(2, 2, 3, 4);
            b.sheet->of_merge_cells(1, 1, 1, 2);
        });

    // Columns and rows
    row("no usual width", 0x0055, "");
    row("usual width", 0x0055, "55 00 02 00 08 00", [](Book &b) { b.sheet->of_set_column(0, {.size = 8}); });
    // Widths are in 256ths of a character plus 184: 8 gives 2048 + 184 = 2232 and 10.5 gives 2688
    // + 184 = 2872. A width below 1 is reckoned otherwise: 0.5 gives 230 and not 312. The latest
    // setting comes first.
    row("columns", 0x007D,
        "7D 00 0B 00 0E 00 0E 00 B8 08 0F 00 01 00 00"  // hidden, without a width
        "7D 00 0B 00 08 00 08 00 E6 00 0F 00 00 00 00"  // 230
        "7D 00 0B 00 03 00 07 00 38 0B 0F 00 00 00 00"  // 2872
        "7D 00 0B 00 01 00 01 00 26 09 0F 00 00 00 00"  // 2342
        "7D 00 0B 00 00 00 00 00 B8 08 0F 00 00 00 00", // 2232
        [](Book &b) {
            b.sheet->of_set_column(0, {.size = 8});
            b.sheet->of_set_column(1, {.size = 8.43});
            b.sheet->of_set_column(3, 7, {.size = 10.5});
            b.sheet->of_set_column(8, {.size = 0.5});
            b.sheet->of_set_column(14, {.hidden = true});
        });
    row("row", 0x0208, "08 02 10 00 05 00 00 00 00 00 2C 01 00 00 00 00 40 01 0F 00",
        [](Book &b) { b.sheet->of_set_row(5, {.size = 15}); });
    // A size given in the last call is rounded to quarters, so 12.3 becomes 12.25 and 245 (F5)
    // twentieths. Where later calls add something else, the size they kept is written unrounded:
    // 12.3 * 20 = 246 (F6).
    row("rows keep what they were given, one record each", 0x0208,
        "08 02 10 00 00 00 00 00 00 00 F5 00 00 00 00 00 40 01 0F 00"  // 12.3 points, in quarters
        "08 02 10 00 01 00 00 00 00 00 F6 00 00 00 00 00 60 01 0F 00"  // hidden
        "08 02 10 00 02 00 00 00 00 00 F6 00 00 00 00 00 E0 01 11 00"  // with a format
        "08 02 10 00 03 00 00 00 00 00 FA 00 00 00 00 00 C0 01 11 00", // 12.4 points, in sight again
        [](Book &b) {
            n_xls_format bold;
            bold.of_setbold(true);
            const n_xls_line steps[] = {
                {.size = 12.3}, {.hidden = true}, {.format = &bold}, {.size = 12.4, .hidden = false}};
            // Row 0 gets the first step, row 3 gets all four. The rows are set from the last to
            // the first, yet the records are expected in ascending order.
            for (int line = 3; line >= 0; --line) {
                for (int step = 0; step <= line; ++step)
                    b.sheet->of_set_row(line, steps[step]);
            }
        });

    // Pictures
    row("picture", 0x007F,
        "7F 00 24 00 09 00 01 00 1C 00 00 00 0C 00 00 00 02 00 02 00 01 00 18 00"
        "30 31 32 33 34 35 36 37 38 39 61 62 63 64 65 66",
        [](Book &b) { b.sheet->of_insert_bitmap(0, 0, b.put(bitmap("0123456789abcdef"))); });

    // The page
    row("page", 0x00A1,
        "A1 00 22 00 00 00 64 00 01 00 01 00 01 00 02 00 58 02 58 02 00 00 00 00 00 00 E0 3F"
        "00 00 00 00 00 00 E0 3F 01 00");
    row("landscape page", 0x00A1,
        "A1 00 22 00 09 00 50 00 01 00 01 00 02 00 00 00 58 02 58 02 00 00 00 00 00 00 E8 3F"
        "00 00 00 00 00 00 F0 3F 01 00",
        [](Book &b) {
            b.sheet->of_set_paper(9);
            b.sheet->of_set_landscape();
            b.sheet->of_fit_to_pages(1, 2);
            b.sheet->of_set_print_scale(80);
            b.sheet->of_set_header("a", 0.75);
            b.sheet->of_set_footer("b", 1);
        });
    // A scale set after fitting switches the fitting off: 04 here, 05 below. There 401 is above
    // the limit of 400 and refused, and a refused call must leave the fitting as it was.
    row("scaled", 0x0081, "81 00 02 00 C1 04", [](Book &b) {
        b.sheet->of_fit_to_pages(1, 2);
        b.sheet->of_set_print_scale(400);
    });
    row("fitted", 0x0081, "81 00 02 00 C1 05", [](Book &b) {
        b.sheet->of_fit_to_pages(1, 2);
        b.sheet->of_set_print_scale(401);
    });
    row("no header", 0x0014, "14 00 03 00 00 00 01");
    row("footer", 0x0015, "15 00 07 00 02 00 01 2C 7B 31 00", [](Book &b) { b.sheet->of_set_footer("第1"); });
    row("centred", 0x0083, "83 00 02 00 01 00", [](Book &b) { b.sheet->of_center_horizontally(); });
    row("not centred", 0x0084, "84 00 02 00 00 00", [](Book &b) { b.sheet->of_center_vertically(false); });
    row("left margin", 0x0026, "26 00 08 00 00 00 00 00 00 00 E8 3F", [](Book &b) {
        b.sheet->of_set_margins(0.5);
        b.sheet->of_set_margins_lr(0.75);
    });
    row("top margin", 0x0028, "28 00 08 00 00 00 00 00 00 00 E0 3F", [](Book &b) {
        b.sheet->of_set_margins(0.5);
        b.sheet->of_set_margins_lr(0.75);
    });
    row("grid on paper", 0x002B, "2B 00 02 00 01 00", [](Book &b) { b.sheet->of_hide_gridlines(0); });
    row("grid set", 0x0082, "82 00 02 00 01 00");
    row("headings on paper", 0x002A, "2A 00 02 00 01 00", [](Book &b) { b.sheet->of_set_print_headings(true); });
    // Breaks are sorted and a repeated one is written once. Row 0 has nothing above it, and 65536
    // lies past the last row, so both are left out: three breaks of 6 bytes and a count of 2 make
    // 20 (14).
    row("row breaks", 0x001B, "1B 00 14 00 03 00 03 00 00 00 FF 00 05 00 00 00 FF 00 09 00 00 00 FF 00", [](Book &b) {
        for (int place : {5, 3, 5, 0, 9, 65536})
            b.sheet->of_add_hpagebreak(place);
    });
    row("column break", 0x001A, "1A 00 08 00 01 00 04 00 00 00 FF FF", [](Book &b) { b.sheet->of_add_vpagebreak(4); });
    row("no break", 0x001B, "", [](Book &b) { b.sheet->of_add_hpagebreak(0); });

    // The window
    row("sheet window", 0x023E, "3E 02 12 00 B6 06 00 00 00 00 40 00 00 00 00 00 00 00 00 00 00 00");
    // Compared with the plain window, B6 becomes BC: hiding the grid clears the bit of value 2 and
    // freezing sets the one of value 8.
    row("frozen, without grid", 0x023E, "3E 02 12 00 BC 06 00 00 00 00 40 00 00 00 00 00 00 00 00 00 00 00",
        [](Book &b) {
            b.sheet->of_freeze_panes(3, 0, 3, 0);
            b.sheet->of_hide_gridlines(2);
        });
    row("frozen heading", 0x0041, "41 00 0A 00 00 00 03 00 03 00 00 00 02 00",
        [](Book &b) { b.sheet->of_freeze_panes(3, 0, 3, 0); });
    row("frozen both ways", 0x0041, "41 00 0A 00 02 00 04 00 04 00 02 00 00 00",
        [](Book &b) { b.sheet->of_freeze_panes(4, 2); });
    row("frozen columns", 0x0041, "41 00 0A 00 02 00 00 00 00 00 02 00 01 00",
        [](Book &b) { b.sheet->of_freeze_panes(0, 2, 0, 2); });
    row("split at the headings", 0x0041, "41 00 0A 00 86 01 FF 00 00 00 00 00 00 00",
        [](Book &b) { b.sheet->of_split_panes(0, 0); });
    // The split replaces the frozen panes. Its sizes are not counts of rows: 3 * 20 + 255, where
    // 255 is what a split at 0 gives, makes 315 (3B 01).
    row("split after frozen", 0x0041, "41 00 0A 00 69 02 3B 01 01 00 01 00 00 00", [](Book &b) {
        b.sheet->of_freeze_panes(9, 9);
        b.sheet->of_split_panes(3, 2, 1, 1);
    });
    row("selection", 0x001D, "1D 00 0F 00 03 00 00 00 00 00 00 01 00 00 00 00 00 00 00");
    // The active cell stays at row 5 and column 3, as given. The range is written with its smaller
    // ends first, rows 2 to 5 and columns 1 to 3. The leading 02 is the lower pane that freezing
    // has made active.
    row("selection in the lower pane", 0x001D, "1D 00 0F 00 02 05 00 03 00 00 00 01 00 02 00 05 00 01 03", [](Book &b) {
        b.sheet->of_freeze_panes(1, 0);
        b.sheet->of_set_selection(5, 3, 2, 1);
    });
    row("usual zoom", 0x00A0, "", [](Book &b) { b.sheet->of_set_zoom(100); });
    row("zoom", 0x00A0, "A0 00 04 00 4B 00 64 00", [](Book &b) { b.sheet->of_set_zoom(75); });
    row("unprotected", 0x0012, "");
    row("protected", 0x0012, "12 00 02 00 01 00", [](Book &b) { b.sheet->of_protect({}); });
    row("no password", 0x0013, "13 00 02 00 00 00", [](Book &b) { b.sheet->of_protect({}); });
}

void TestXls::records()
{
    QFETCH(Fill, fill);
    QFETCH(int, type);
    Book book;
    fill(book);
    // Fill first, then read: read() closes the workbook. The reader's complaints are judged before
    // the bytes, since bytes from a broken file would say little.
    const XlsReader reader = book.read();
    QCOMPARE(reader.faults, QStringList());
    QTEST(reader.hex(type), "bytes");
}

void TestXls::orderOfRecords()
{
    Book book;
    n_xls_worksheet &sheet = *book.sheet;
    sheet.of_set_zoom(75);
    sheet.of_freeze_panes(1, 0);
    sheet.of_merge_cells(1, 1, 1, 2);
    sheet.of_get_cell(1, 1).inv_format->of_setnumformat("0.000");
    sheet.of_set_row(0, {.size = 20});
    sheet.of_protect({});
    sheet.of_add_vpagebreak(1);
    sheet.of_add_hpagebreak(1);
    sheet.of_set_repeat_rows(0, 0);
    sheet.of_set_column(0, {.size = 20});

    const XlsReader reader = book.read();
    QStringList types;
    for (const BiffRecord &record : reader.records)
        types += QString::number(record.type, 16);
    // Runs of the same type, such as the fonts, shrink to one entry. A type that comes back later
    // stays visible, because unique() joins neighbours only.
    types.erase(std::unique(types.begin(), types.end()), types.end());
    QCOMPARE(types.join(' '),
             "809 42 3d 22 31 41e e0 293 92 fc ff 85 1ae 17 18 a "
             "809 55 7d 2a 2b 82 81 1b 1a 29 28 27 26 84 83 15 14 a1 12 13 200 208 201 23e a0 41 1d e5 a");

    // The reader has followed the sheet's position, which stands before its name.
    const BiffRecord listed = reader.all(0x0085).first();
    // The four bytes cut out are the sheet's position in the stream, which moves with the
    // contents. They still count in the length: 4 + 2 + 1 + 1 + 10 = 18 (12).
    QCOMPARE(QByteArray(listed.bytes).remove(4, 4).toHex(), "8500120000000501530074006f0063006b00");
}

void TestXls::longRecords()
{
    // The first record may be 8224 bytes long with its header, so it takes 8220 of data; a
    // continuation takes 8224 besides its header. A size of 8225 has 8221 bytes of data: 8220 and
    // 1.
    struct {
        qsizetype size; // with its header
        QList<qsizetype> pieces;
    } const cases[] = {
        {8224, {8220}},
        {8225, {8220, 1}},
        {8224 + 8224, {8220, 8224}},
        {2 * 8224 + 1, {8220, 8224, 1}},
        {20000, {8220, 8224, 3552}},
    };
    for (const auto &[size, pieces] : cases) {
        QByteArray data(size - 4, '\0');
        // The pattern repeats after 251 bytes, which divides neither 8220 nor 8224, so a piece
        // that is repeated or misplaced does not match.
        std::generate(data.begin(), data.end(), [n = 0]() mutable { return char(n++ % 251); });
        QByteArray stream("before");
        biff::addRecord(stream, biff::Record::Picture, data);

        QList<qsizetype> found;
        QByteArray joined;
        // The loop starts behind the six letters, which addRecord() must have left alone. The step
        // uses the length that the body has just stored, so the body has to append it before the
        // next round.
        for (qsizetype at = 6; at < stream.size(); at += 4 + found.last()) {
            QCOMPARE(numberAt<quint16>(stream, at), quint16(at == 6 ? 0x007F : 0x003C));
            found.append(numberAt<quint16>(stream, at + 2));
            joined += stream.mid(at + 4, found.last());
        }
        QCOMPARE(found, pieces);
        QCOMPARE(joined, data);
    }
}

void TestXls::sharedTexts()
{
    // The number returned is the text's place in the table. The third call gets 0 again but still
    // counts as a use, hence 3 uses of 2 texts below.
    n_cst_sst table;
    QCOMPARE(table.of_addstring("abc"), 0u);
    QCOMPARE(table.of_addstring("ABC"), 1u);
    QCOMPARE(table.of_addstring("abc"), 0u);
    QCOMPARE(table.of_getsst(1000).toHex(), "fc001a000300000002000000030001610062006300"
                                            "030001410042004300");
    // of_getsst() was told that its record starts at 1000, and the index relies on that: 4 bytes
    // of header and 8 of counts put the first text at 1012 (F4 03), 12 bytes into the record.
    QCOMPARE(table.of_getextsst().toHex(), "ff000a000800"
                                           "f40300000c000000");

    // What is left of the record decides where a text is cut.
    struct {
        int room;
        int length;
        qsizetype firstRecord; // what it grows to
        QByteArray next;       // how the record after it begins
    } const cases[] = {
        {23, 10, 8228, ""},                 // fits exactly
        {10, 10, 8227, "3c000f00017800"},   // three characters, then seven
        {5, 1, 8228, ""},                   // the last character that fits
        {5, 2, 8228, "3c000300017800"},     // one and one
        {4, 1, 8224, "3c0005000100017800"}, // no room for one: all of it
        {3, 0, 8228, ""},                   // an empty text needs no character
        {2, 0, 8226, "3c000300000001"},
    };
    for (const auto &[room, length, firstRecord, next] : cases) {
        n_cst_sst sst;
        // A full first record has 8228 bytes, 12 of them for its header and the two counts. The
        // texts in front must fill what remains apart from the room: for a room of 10 that is 8206
        // bytes.
        const int before = 8228 - 12 - room;
        // A text takes 3 bytes and two for each letter, which is odd, so an even number needs two
        // texts: for 8206, the five bytes of "b" and 3 + 2 * 4099.
        if (before % 2 == 0)
            sst.of_addstring("b"); // five bytes
        sst.of_addstring(QString((before - (before % 2 == 0 ? 8 : 3)) / 2, 'a'));
        // With room for 10 bytes, 3 go to the start of the text and 6 to three letters. The last
        // byte stays unused, since a letter is not split, so the record ends at 8227 rather than
        // 8228.
        sst.of_addstring(QString(length, 'x'));
        const QByteArray records = sst.of_getsst(0);
        const qsizetype first = 4 + numberAt<quint16>(records, 2);
        QCOMPARE(first, firstRecord);
        QCOMPARE(records.mid(first, next.size() / 2).toHex(), next);
        QCOMPARE(records.size() > first, !next.isEmpty());
    }
}

// Whatever the lengths, the texts come back, and the index fits into its record.
void TestXls::longTexts()
{
    Book book;
    QStringList texts;
    for (int i = 0; i < 9000; ++i)
        texts += QString::number(i) + QString(i * 37 % 101, QChar(0x4E00 + i));
    texts[3] = QString(32767, u'长');
    texts[4] = QString(9000, u'文');
    texts[5] = "";
    for (int i = 0; i < texts.size(); ++i)
        book.sheet->of_get_cell(i + 1, 1).value = texts[i];
    book.sheet->of_get_cell(1, 2).value = QString("one\r\ntwo\rthree\r\r\nfour\n");
    book.sheet->of_get_cell(2, 2).value = QString(40000, u'过');

    const XlsReader reader = book.read();
    QCOMPARE(reader.faults, QStringList());
    texts.removeAt(5); // an empty cell has no text
    // Texts are numbered by row and then by column, so those of column 2 come right after the
    // first and second text of column 1. The empty one is removed before these insertions, while
    // its index is still 5.
    texts.insert(1, "one\ntwo\nthree\nfour\n");
    texts.insert(3, QString(32767, u'过'));
    QCOMPARE(reader.texts, texts);
    QCOMPARE(book.messages, QStringList("提示|有的文字超过32767个字符，只保存了前面的部分!"));
}

// The first text moves the end of the first record through every place of the second one.
void TestXls::rareCharactersStayWhole()
{
    // Each of these characters takes two units, so rare has 32766. With one more it has 32768, and
    // cutting at the limit of 32767 would split the pair; expected is the text without it.
    const QString rare = QString("𠮷").repeated(16383);
    for (const QString &text : {QString("小王𠮷😀水果店"), QString("😀"), rare, rare + "😀"}) {
        // The first text takes 3 + 2 * letters bytes of the 8216 available. With 4096 letters 21
        // bytes are left, which the nine units of the shop's name fill exactly; with 4106 one byte
        // is left, and with 4107 the first text itself runs over.
        for (int letters = 4096; letters <= 4107; ++letters) {
            Book book;
            const QString filling(letters, 'a');
            book.sheet->of_get_cell(1, 1).value = filling;
            book.sheet->of_get_cell(2, 1).value = text;
            const XlsReader reader = book.read();
            QCOMPARE(reader.faults, QStringList());
            QCOMPARE(reader.texts, QStringList({filling, text.left(rare.size())})); // No more fits into a cell.
        }
    }
}

void TestXls::formats()
{
    Book book;
    int row = 0;
    const auto add = [&](const std::function<void(n_xls_format &)> &change) {
        change(*book.sheet->of_get_cell(++row, 1).inv_format);
    };
    add([](n_xls_format &) {});
    add([](n_xls_format &f) { f.of_setbold(true); });
    add([](n_xls_format &f) { f.of_setbold(true); });
    add([](n_xls_format &f) { f.of_setbold(true), f.of_setbgcolor(" Red "); });
    add([](n_xls_format &f) { f.of_setfgcolor("blue"); });
    add([](n_xls_format &f) { f.of_setfgcolor(64), f.of_setbgcolor("pink"); });
    add([](n_xls_format &f) { f.of_setborder(1), f.of_setbordercolor("navy"), f.of_setbottom(0); });
    add([](n_xls_format &f) { f.of_setalign(" Center "), f.of_setalign("vcenter"), f.of_setwrap(true); });
    add([](n_xls_format &f) { f.of_setrotation(1), f.of_setlocked(false), f.of_setnumformat("0.00%"); });
    add([](n_xls_format &f) {
        f.of_setalign("middle"), f.of_setpattern(19), f.of_setscript(3), f.of_setrotation(181);
    });
    add([](n_xls_format &f) { f.of_setkeyflag(); });
    add([&](n_xls_format &f) { f.of_copy(book.workbook.of_geturlformat()); });

    const XlsReader reader = book.read();
    QCOMPARE(reader.faults, QStringList());

    QList<int> xfs;
    for (const BiffRecord &cell : reader.all(0x0201))
        xfs += cell.at<quint16>(4);
    // Equal formats share a number, as the two bold cells do with 17. The numbers 15 and 16 are
    // taken from the start by the plain format and the link format, so a copy of the link format
    // finds 16.
    QCOMPARE(xfs, QList<int>({15, 17, 17, 18, 19, 20, 21, 22, 23, 15, 24, 16}));

    // Five standard fonts, then standard, link and bold
    const QList<BiffRecord> fonts = reader.all(0x0031);
    QCOMPARE(fonts.size(), 8);
    QCOMPARE(fonts[0].bytes.toHex(), "31001400c8000000ff7f900100000000000002018b5b534f");
    QCOMPARE(fonts[5].bytes, fonts[0].bytes);
    QCOMPARE(fonts[6].bytes.mid(8, 7).toHex(), "0c009001000001");
    QCOMPARE(fonts[7].bytes.mid(8, 7).toHex(), "ff7fbc02000000");

    const QList<BiffRecord> records = reader.all(0x00E0);
    // Numbers 0 to 16 exist anyway and the cells above add 17 to 24, which makes 25. The font
    // number in a format skips 4, so 6 and 8 stand for fonts[5] and fonts[7].
    QCOMPARE(records.size(), 25);
    const QList<std::pair<int, QByteArray>> expected = {
        //   font fmt  lock al ro in used sides    ends     fill
        {0, "0600 0000 f5ff 20 00 00 08 00000000 00000000 c020"},
        {14, "0600 0000 f5ff 20 00 00 08 00000000 00000000 c020"},
        {15, "0600 0000 0100 20 00 00 08 00000000 00000000 c020"},
        {17, "0800 0000 0100 20 00 00 08 00000000 00000000 c020"},
        {18, "0800 0000 0100 20 00 00 48 00000000 00000004 0a20"},
        {19, "0600 0000 0100 20 00 00 48 00000000 00000004 0c20"},
        {20, "0600 0000 0100 20 00 00 48 00000000 00000000 c020"},
        {21, "0600 0000 0100 20 00 00 28 11011209 12000000 c020"},
        {22, "0600 0000 0100 1a 00 00 18 00000000 00000000 c020"},
        {23, "0600 0a00 0000 20 ff 00 8c 00000000 00000000 c020"},
    };
    for (auto [index, bytes] : expected)
        QCOMPARE(records[index].data().toHex(), bytes.replace(" ", ""));
}

// Readers take no more than 4,050 formats; further cells keep their value and look plain.
void TestXls::tooManyFormats()
{
    Book book;
    for (int i = 0; i < 5000; ++i) {
        n_xls_cell &cell = book.sheet->of_get_cell(1 + i, 1);
        cell.value = double(i);
        // 56 colours, 17 patterns and six alignments, the last changing after 56 * 17 = 952 cells,
        // give each of the 5000 cells a format of its own.
        cell.inv_format->of_setfgcolor(8 + i % 56);
        cell.inv_format->of_setpattern(2 + i / 56 % 17);
        cell.inv_format->of_sethalign(i / 56 / 17);
    }
    const XlsReader reader = book.read();
    QCOMPARE(reader.faults, QStringList());
    QCOMPARE(reader.all(0x00E0).size(), 4050);
    // 17 formats exist before the first cell, so 4050 - 17 = 4033 cells get their own. Cell 4032,
    // counted from 0, has the last number, 4049, and the next one gets 15. The 967 cells without
    // one cause a single message.
    QCOMPARE(reader.all(0x0203)[4032].at<quint16>(4), 4049);
    QCOMPARE(reader.all(0x0203)[4033].at<quint16>(4), 15);
    QCOMPARE(book.messages, QStringList("提示|不同的单元格格式太多，有的单元格只保存了内容，没有保存格式!"));
}

void TestXls::tooManyPageBreaks()
{
    for (int breaks : {1026, 1027}) {
        Book book;
        for (int row = 1; row <= breaks; ++row)
            book.sheet->of_add_hpagebreak(row);
        QCOMPARE(book.read().all(0x001B).first().at<quint16>(0), 1026);
        QCOMPARE(book.messages.join(""), breaks > 1026 ? "提示|分页符超过1026个，只保存了前面的部分!" : "");
    }
}

// An area gets the look of its first cell and the end lines of its last one.
void TestXls::mergedArea()
{
    Book book;
    n_xls_cell &first = book.sheet->of_get_cell(2, 2);
    first.value = QString("head");
    first.ii_lastrow = 3;
    first.ii_lastcol = 4;
    first.inv_format->of_setborder(1);
    book.sheet->of_get_cell(2, 3).value = QString("covered");
    book.sheet->of_get_cell(3, 4).inv_format->of_setborder(5);
    book.sheet->of_get_cell(2, 5).value = 1.0;

    const XlsReader reader = book.read();
    QCOMPARE(reader.faults, QStringList());
    QCOMPARE(reader.texts, QStringList("head"));
    QStringList cells;
    for (const BiffRecord &record : reader.records) {
        if (QList<int>{0x00FD, 0x0203, 0x0201}.contains(record.type)) {
            cells +=
                QString("%1/%2 %3").arg(record.at<quint16>(0)).arg(record.at<quint16>(2)).arg(record.at<quint16>(4));
        }
    }
    // The covered cells are written as well, with the format of the area and without their text.
    // The area is complete before the cell to its right follows, which is why 1/4 comes after 2/3.
    QCOMPARE(cells.join(", "), "1/1 17, 1/2 17, 1/3 17, 2/1 17, 2/2 17, 2/3 17, 1/4 15");
    QCOMPARE(reader.all(0x00E0)[17].data().mid(10, 2).toHex(), "5151"); // left 1, right 5, top 1, bottom 5
}

// A reader takes the last record of a column, so each column has one only: the latest setting, with what
// that left out as it was.
void TestXls::columnsOverlap()
{
    Book book;
    book.sheet->of_set_column(0, 9, {.size = 20});
    book.sheet->of_set_column(4, {.hidden = true});
    book.sheet->of_set_column(8, 12, {.size = 12});
    book.sheet->of_set_column(3, 5, {.size = 10});
    const XlsReader reader = book.read();
    QCOMPARE(reader.faults, QStringList());
    QStringList columns;
    for (const BiffRecord &record : reader.all(0x007D)) {
        columns += QString("%1-%2 %3 %4")
                       .arg(record.at<quint16>(0))
                       .arg(record.at<quint16>(2))
                       .arg(record.at<quint16>(4))
                       .arg(record.at<quint16>(8));
    }
    // Worked backwards from the latest call: 3 to 5 get 10 * 256 + 184 = 2744, in three records
    // because column 4 stays hidden. Then 8 to 12 get 3256, which takes 8 and 9 from the first
    // call, and that keeps 0 to 2 and 6 to 7 with 5304.
    QCOMPARE(columns,
             QStringList({"5-5 2744 0", "4-4 2744 1", "3-3 2744 0", "8-12 3256 0", "0-2 5304 0", "6-7 5304 0"}));
}

void TestXls::compoundFiles_data()
{
    QTest::addColumn<int>("size");
    for (int size : {1, 64, 65, 4095, 4096, 4097, 512 * 126, 512 * 127, 512 * 128})
        QTest::addRow("%d", size) << size;
    // Around the sizes where the sector table outgrows the header, and where its extension grows
    const int inHeader = 109 * 128 - 109 - 1, inFirstExtension = (109 + 127) * 128 - (109 + 127) - 1 - 1;
    // The header lists 109 table sectors of 128 entries each. Take away those 109 and the
    // directory, and 13842 sectors are left for data. An extension lists 127 more and uses a
    // sector itself, which gives 29970.
    for (int sectors : {inHeader - 1, inHeader, inHeader + 1, inFirstExtension, inFirstExtension + 1, 60000})
        QTest::addRow("%d sectors", sectors) << 512 * sectors;
}

void TestXls::compoundFiles()
{
    QFETCH(int, size);
    // An honest workbook stream of this size cannot be had, so only the file around it is judged.
    QByteArray bytes(size, '\0');
    std::generate(bytes.begin(), bytes.end(), [n = 1u]() mutable { return char((n = n * 1103515245 + 12345) >> 16); });
    Book book;
    QBuffer buffer;
    QVERIFY(buffer.open(QIODevice::WriteOnly));
    // The stream comes in two pieces whose border falls at a third, for 4096 at byte 1365 and so
    // inside a sector. The writer has to join them without a gap.
    QVERIFY(writeCompoundFile(buffer, "Workbook", {bytes.left(size / 3), bytes.mid(size / 3)}));
    const CompoundFile file(buffer.data());
    QCOMPARE(file.faults, QStringList());
    QVERIFY(file.stream == bytes);
}

void TestXls::refusals()
{
    Book book;
    n_xls_workbook &workbook = book.workbook;
    QVERIFY(!workbook.of_openfile(""));
    QVERIFY(!workbook.of_openfile(book.path));
    QVERIFY(!workbook.of_addworksheet(QString(32, ' ')));
    QVERIFY(!workbook.of_addworksheet("a/b"));
    QVERIFY(!workbook.of_addworksheet("Stock"));
    QVERIFY(!workbook.of_setcustomcolor(64, 0, 0, 0));
    QVERIFY(!workbook.of_setcustomcolor(63, 0, 256, 0));
    QVERIFY(!book.sheet->of_set_print_scale(9));
    QVERIFY(!book.sheet->of_set_zoom(401));
    QVERIFY(!book.sheet->of_set_header(QString(255, 'x')));
    QVERIFY(!book.sheet->of_set_footer(QString(255, 'x')));
    n_xls_workbook nowhere([&](const QString &text, const QString &) { book.messages += text; });
    QVERIFY(!nowhere.of_openfile(book.dir.filePath("missing/book.xls")));
    QCOMPARE(book.messages,
             QStringList({"提示|必须指定文件名称!", "提示|当前文件还没有被保存!",
                          "Error|Length of Worksheet name must be less then 31 symbols", "Error|Invalid worksheet name",
                          "Error|Duplicate worksheet name", "Error|Color index outside range: 8 <= index <= 63",
                          "Error|Color component outside range: 0 <= color <= 255",
                          "Error|Print scale scale outside range: 10-400", "Error|Zoom factor outside range: 10-400",
                          "Error|Header string must be less than 255 characters",
                          "Error|Footer string must be less than 255 characters",
                          "可能其它程序正在打开该文件!\r\n打开文件失败!"}));

    QVERIFY(workbook.of_addworksheet(QString(31, 'x')));
    QVERIFY(workbook.of_addworksheet("stock"));
    QVERIFY(workbook.of_addworksheet("  "));
    const XlsReader reader = book.read();
    QCOMPARE(reader.faults, QStringList());
    QCOMPARE(reader.all(0x0085).size(), 4);
    // A blank name becomes Sheet and the sheet's number. In the string, \000 ends before the digit
    // 4, and the length is given because the text contains zero bytes.
    QCOMPARE(reader.all(0x0085).last().data().mid(8), QByteArray("S\0h\0e\0e\0t\0004\0", 12));
}

void TestXls::bitmapsRefused()
{
    Book book;
    const QByteArray pixels(16, 'p');
    // Some of these are wrong in two ways and so fix the order of the checks: width before height,
    // and the number of bits before the number of planes. A negative height is reported as an
    // invalid image, not as a height that is too large.
    const std::pair<QByteArray, QString> cases[] = {
        {bitmap({}), " doesn't contain enough data"},
        {"XX" + bitmap(pixels).mid(2), " doesn't appear to to be a valid bitmap image"},
        {bitmap(pixels, 2, -2), " doesn't appear to to be a valid bitmap image"},
        {bitmap(pixels, 65536, 65536), ": largest image width supported is 65535"},
        {bitmap(pixels, 65535, 65536), ": largest image height supported is 65535"},
        {bitmap(pixels, 2, 2, 2, 32), " isn't a 24bit true color bitmap"},
        {bitmap(pixels, 2, 2, 2), ": only 1 plane supported in bitmap image"},
        {bitmap(pixels, 2, 2, 1, 24, 1), ": compression not supported in bitmap image"},
    };
    for (const auto &[bytes, message] : cases) {
        book.messages.clear();
        const QString path = book.put(bytes);
        QVERIFY(!book.sheet->of_insert_bitmap(0, 0, path));
        QCOMPARE(book.messages, QStringList("Error|" + path + message));
    }
    book.messages.clear();
    QVERIFY(!book.sheet->of_insert_bitmap(0, 0, book.put({})));
    QVERIFY(!book.sheet->of_insert_bitmap(0, 0, "/missing.bmp"));
    QCOMPARE(book.messages, QStringList("Error|Couldn't open /missing.bmp"));
    QCOMPARE(book.read().hex(0x007F), "");
}

void TestXls::colors()
{
    QCOMPARE(n_dwr_colors::of_getrgb(255), 255);
    QCOMPARE(n_dwr_colors::of_getrgb(-5), -5);
    QCOMPARE(n_dwr_colors::of_getrgb(n_dwr_colors::transparent), n_dwr_colors::transparent);
    QCOMPARE(n_dwr_colors::of_getrgb(67108864), n_dwr_colors::of_getrgb(134217728 + 15));
    QCOMPARE(n_dwr_colors::of_getrgb(268435456), n_dwr_colors::of_getrgb(134217728 + 12));

    Book book;
    n_dwr_colors colors(book.workbook);
    const std::pair<int, int> fixed[] = {{0, 8},       {0xFFFFFF, 9},  {0xFF, 10},
                                         {0xFF00, 11}, {0xFF0000, 12}, {0x20000000, 65}};
    for (const auto &[color, index] : fixed)
        QCOMPARE(colors.of_getcolorindex(color), index);
    // New colours are given out from 63 downwards. Of the 56 places 8 to 63, five are fixed, so
    // the 51st colour takes 63 - 50 = 13, the last free one. Asking for the first again finds 63
    // and uses up nothing.
    for (int i = 0; i < 51; ++i)
        QCOMPARE(colors.of_getcolorindex(0x808080 + i), 63 - i);
    QCOMPARE(colors.of_getcolorindex(0x808080), 63);

    // The 52nd and all after it get what comes nearest, and black to blue stay what they are.
    QCOMPARE(colors.of_getcolorindex(0x000010), 8);
    QCOMPARE(colors.of_getcolorindex(0x0101F0), 10);
    QCOMPARE(colors.of_getcolorindex(0x80807F), 63);

    const QByteArray palette = book.read().hex(0x0092);
    QVERIFY(palette.startsWith("9200e2003800"
                               "00000000"
                               "ffffff00"
                               "ff000000"
                               "00ff0000"
                               "0000ff00"
                               "b2808000"));
    QVERIFY(palette.endsWith("81808000"
                             "80808000"));
    QCOMPARE(palette.size(), 2 * 230);
}

void TestXls::tooManyRows()
{
    const std::function<void(n_xls_worksheet &)> cases[] = {
        [](n_xls_worksheet &sheet) { sheet.of_get_cell(65537, 1).value = 1.0; },
        [](n_xls_worksheet &sheet) { sheet.of_get_cell(4000000000u, 1).value = 1.0; },
        [](n_xls_worksheet &sheet) { sheet.of_get_cell(1, 257).value = 1.0; },
        [](n_xls_worksheet &sheet) { sheet.of_merge_cells(1, 1, 65537, 1); },
        [](n_xls_worksheet &sheet) { sheet.of_set_row(65536, {.size = 15}); },
        [](n_xls_worksheet &sheet) { sheet.of_set_print_area(0, 0, 65536, 0); },
    };
    for (const auto &fill : cases) {
        Book book;
        QVERIFY(book.putOldFile());
        fill(*book.sheet);
        QVERIFY(!book.workbook.of_close());
        QCOMPARE(book.messages, QStringList("提示|工作表最多只能有65536行、256列，文件没有保存!"));
        QVERIFY(book.hasOnlyOldFile());
    }

    Book book;
    book.sheet->of_get_cell(65536, 256).value = 1.0;
    QCOMPARE(book.read().hex(0x0203).mid(8, 8), "ffffff00");
    QCOMPARE(book.messages, QStringList());
}

// Wherever the disk runs full, the old file stays, and the workbook says so.
void TestXls::failedWrite_data()
{
    QTest::addColumn<int>("rows");
    QTest::addColumn<int>("missing"); // bytes
    QTest::newRow("halfway") << 20000 << 200000;
    QTest::newRow("at the last byte") << 20000 << 1;
    QTest::newRow("a small workbook") << 1 << 2000;
}

void TestXls::failedWrite()
{
    QFETCH(int, rows);
    QFETCH(int, missing);
    Book whole, book;
    // Both books get the same cells, so the size of the first file tells how large the second
    // would be.
    for (int row = 1; row <= rows; ++row)
        whole.sheet->of_get_cell(row, 1).value = book.sheet->of_get_cell(row, 1).value = double(row);
    QVERIFY(whole.workbook.of_close());
    QVERIFY(book.putOldFile());

    std::optional<FullDisk> full(QFileInfo(whole.path).size() - missing);
    // The result is kept and judged later, so that the full disk is lifted before a failed check
    // can leave the function.
    const bool closed = book.workbook.of_close();
    full.reset();

    QVERIFY(book.hasOnlyOldFile());
    QVERIFY(!closed);
    QCOMPARE(book.messages.size(), 1);
    QVERIFY2(book.messages[0].startsWith("提示|写入文件失败!"), qPrintable(book.messages[0]));
}

void TestXls::password()
{
    QCOMPARE(n_xls_worksheet::of_password_hash("abcdefghij"), 0xFEF1); // the published example
    QCOMPARE(n_xls_worksheet::of_password_hash(""), 0);
    const QByteArray longest(40, 'a');
    QCOMPARE(n_xls_worksheet::of_password_hash(longest + "b"), n_xls_worksheet::of_password_hash(longest + "c"));

    Book book;
    book.sheet->of_protect("中"); // D6 D0
    QCOMPARE(book.read().hex(0x0013), "13000200a5cc");
}

void TestXls::formatsAreLookedUp()
{
    n_xls_format other;
    other.of_setfontname("黑体");
    other.of_setnumformat("0.000");
    const auto place = [](const Book &book, const n_xls_format &format) {
        return QList<int>{book.workbook.of_findformat(format), book.workbook.of_getxfindex(format)};
    };

    Book asked, untouched, registered;
    QCOMPARE(place(asked, {}), QList({1, 15}));
    QCOMPARE(place(asked, asked.workbook.of_geturlformat()), QList({2, 16}));
    QCOMPARE(place(asked, other), QList({65535, 15}));
    // Looking up must not register the format, or the two files would differ. So the book that was
    // asked is compared with one that was not.
    QCOMPARE(asked.read().stream, untouched.read().stream);

    registered.workbook.of_registerformat(other);
    QCOMPARE(place(registered, other), QList({3, 17}));
}

void TestXls::bytesForNoFile()
{
    QCOMPARE(biff::of_packhex(u"0A1").toHex(), "0a01");
    QCOMPARE(biff::of_packhex(u"ff").toHex(), "00");
    QCOMPARE(biff::of_packhex(QString(250, 'F')), QByteArray(125, '\xFF'));
    QVERIFY(biff::of_packhex(u"").isNull());

    Book book;
    const n_xls_worksheet &sheet = *book.workbook.of_addsheet("a中");
    QCOMPARE(sheet.of_get_name_bytes().toHex(), "61002d4e");
    QVERIFY(sheet.of_get_data().isNull());
    QCOMPARE(book.workbook.of_storeexterncount(2).toHex(), "160002000200");
    QCOMPARE(sheet.of_write_externcount(2).toHex(), "160002000200");
    // For the sheet's own name the record is short and has no text. Another name is written with
    // its length in bytes, 2, and the bytes themselves, D6 D0.
    QCOMPARE(sheet.of_write_externsheet("a中").toHex(), "170002000102");
    QCOMPARE(sheet.of_write_externsheet("中").toHex(), "170004000203d6d0");
    QCOMPARE(
        sheet.of_write_obj_picture({1, 2, 3, 4}, {5, 6, 0xFFFF, 0x0108}),
        QByteArray::fromHex("5d00 3c00 01000000 0800 0100 1406 0100 0200 0300 0400 0500 0600 ffff 0801 "
                            "0000 00000000 0000 09 09 00 00 08 ff 01 00 0000 09000000 0000 0000 0000 0100 00000000"));

    const XlsReader reader = book.read();
    QCOMPARE(reader.all(0x0085).size(), 2);
    QCOMPARE(reader.all(0x0016).size(), 0);
    QCOMPARE(reader.all(0x0017).size(), 1); // This is the workbook's own list of its sheets.
}

void TestXls::digits()
{
    // Spaces around the digits are ignored, but a line end is not, and neither a sign nor a point
    // counts as a digit. The second answer needs a zero followed by at least one more digit, so
    // "0" alone fails.
    const struct {
        const char *text;
        bool digits;
        bool zeroAndDigits;
    } cases[] = {
        {" 00123 ", true, true}, {"123", true, false}, {"0", true, false},    {" ", false, false},
        {"012a", false, false},  {"-1", false, false}, {"0.5", false, false}, {"01\n", false, false},
    };
    for (const auto &[text, digits, zeroAndDigits] : cases) {
        QVERIFY2(n_xls_workbook::of_isdigits(text) == digits, text);
        QVERIFY2(n_xls_workbook::of_iszerodigits(text) == zeroAndDigits, text);
    }
}

QTEST_GUILESS_MAIN(TestXls)
#include "test_xls.moc"
