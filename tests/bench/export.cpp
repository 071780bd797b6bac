/*
 * Fills a query window with invented rows and writes them to a workbook from a finished layout, by
 * the window's button, and straight through n_xls_workbook. loadLines supplies the rows, listSheet
 * lays them out, and readyCells turns the layout into cells once, before the timing starts. Every
 * pass writes to the same path, and the file is removed after it, so a missing file reveals an
 * export that failed.
 */
#include "measuring.h"

#include "frames/paper/printing.h"
#include "frames/reports/query.h"
#include "runtime/controls/questions.h"
#include "xls/n_xls_workbook.h"

#include <QDateTime>
#include <QTemporaryDir>

// Times the export of a long list beside the workbook writer alone, which stores the same values ready made.

namespace {

constexpr int RowCount = 60000;

// Each line has a moment, five texts and four amounts.
void loadLines(Rows &rows, const QueryRun &)
{
    const QDateTime start = QDate(2024, 1, 1).startOfDay();
    Records lines;
    for (int row = 0; row < RowCount; ++row) {
        // The amounts start again at 0 every 9,973 rows. The largest is 9,972 * 1,230,000 units,
        // which needs the 64 bits that the LL gives.
        const Decimal amount = Decimal::fromUnits(row % 9973 * 1'230'000LL);
        // Rows lie 25 minutes apart, so 60,000 of them span about 1,041 days. Three rows in a row
        // share a document number, as row / 3 is the same for them.
        lines << Record{{"rq", start.addSecs(row * 1500LL).toString("yyyy-MM-dd hh:mm:ss")},
                        {"bh", QString("20240101-%1").arg(row / 3)},
                        {"khmc", QString("客户商贸公司%1").arg(row % 500)},
                        {"spmc", QString("商品名称%1").arg(row % 5000)},
                        {"mdmc", QString("仓库%1").arg(row % 3)},
                        {"empname", QString("操作员%1").arg(row % 7)},
                        {"je", amount},
                        {"xsje", amount * 2},
                        {"zkje", amount * 3},
                        {"jhje", amount * 4}};
    }
    rows.load(lines);
}

// Makes the cells of a list, row by row. Those of a column share their format.
std::vector<n_xls_cell> readyCells(const PageLayout &list)
{
    // One line of cells serves as a pattern. Only the values change from row to row, and each copy
    // keeps its column's format.
    std::vector<n_xls_cell> line(list.columns.size()), cells;
    for (size_t c = 0; c < line.size(); ++c) {
        const Kind kind = list.columns[c].kind;
        line[c].inv_format->of_setborder(1);
        line[c].inv_format->of_setnumformat(kind == Kind::Moment   ? "yyyy-mm-dd hh:mm"
                                            : kind == Kind::Number ? "0.00"
                                                                   : "");
    }
    for (const QVariantList &row : list.rows) {
        for (size_t c = 0; c < line.size(); ++c) {
            // The layout holds a moment as text, so it is parsed before it becomes a cell value.
            // An amount is made a double before the division, which would otherwise drop its
            // fraction.
            if (list.columns[c].kind == Kind::Moment)
                line[c].value = cellValue(QDateTime::fromString(row[c].toString(), Qt::ISODate));
            else if (list.columns[c].kind == Kind::Number)
                line[c].value = double(row[c].value<Decimal>().units()) / Decimal::One;
            else
                line[c].value = row[c].toString();
        }
        cells.insert(cells.end(), line.begin(), line.end());
    }
    return cells;
}

void writeBare(const std::vector<n_xls_cell> &cells, const QString &path)
{
    // A message from the writer ends the bench, so a failed export is not timed as a quick one.
    n_xls_workbook book([](const QString &text, const QString &) { qFatal("%s", qPrintable(text)); });
    book.of_openfile(path);
    n_xls_worksheet &sheet = *book.of_addworksheet();
    const size_t columns = cells.size() / RowCount;
    // The cells lie row after row and the sheet counts from 1. With 10 columns, cell 23 goes to
    // row 3, column 4.
    for (size_t i = 0; i < cells.size(); ++i)
        sheet.of_get_cell(i / columns + 1, i % columns + 1) = cells[i];
    book.of_close();
}

} // namespace

static const Subject subject("export", [] {
    registerQuery(
        "w_lines",
        {.title = "销售明细",
         .views = {{.columns = "rq bh khmc spmc mdmc empname je xsje zkje jhje", .order = "", .load = loadLines}},
         .showsAllAtOpen = true,
         .controls = {.workbook = "cb_9"}});
    auto *window = static_cast<QueryWindow *>(openWindow("w_lines"));
    // The layout is made here, outside the timing, so the first measurement leaves this work out.
    const PageLayout layout = listSheet(*window->grid(), window->windowTitle());
    const std::vector<n_xls_cell> cells = readyCells(layout);

    const QTemporaryDir folder;
    const QString path = folder.filePath("lines.XLS");
    PreparedAnswers answers;
    const auto bare = [&] { writeBare(cells, path); };
    const auto remove = [&] {
        if (!QFile::remove(path))
            qFatal("No workbook was written: %s", qPrintable(answers.said().join(' ')));
    };
    measure({.name = "export 60,000 rows, laid out",
             .ours =
                 [&] {
                     choose("n_cst_xlsexport", {{"layout", QVariant::fromValue(layout)}, {"path", path}});
                 },
             .bare = bare,
             .after = remove});
    measure({.name = "export 60,000 rows, by button",
             .ours =
                 [&] {
                     // The path must be ready before the click, because click() runs the button's
                     // action before it returns.
                     answers.nextFile(path);
                     window->findChild<QPushButton *>("cb_9")->click();
                 },
             .bare = bare,
             .after = remove});
    delete window;
});
