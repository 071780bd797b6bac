/*
 * Turns a grid or a stored document into layouts and sends them to the preview, the printer or a
 * workbook. For lists, the visible columns and values are copied out of the grid first, and
 * listPage adds heading, table and note once the paper is known. A Printable carries that copied
 * content bound to its layout function, so it can be laid out for one setup after another without
 * the grid. The workbook takes its own path through listSheet, where the paper is chosen from the
 * finished table's width.
 */
#include "frames/paper/printing.h"

#include "frames/paper/documentpage.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/paper/letters.h"
#include "runtime/paper/pagetable.h"

namespace {

QList<QVariantList> valuesOf(const Rows &rows, const QList<Column> &columns)
{
    // The values of a row follow the order of the columns, so one index serves for both.
    QList<QVariantList> result(rows.count());
    for (int row = 0; row < rows.count(); ++row) {
        result[row].reserve(columns.size());
        for (const Column &column : columns)
            result[row] << rows.cell(row, column.name);
    }
    return result;
}

PageLayout contentOf(const Grid &grid, const QString &title)
{
    const QList<Column> columns = grid.visibleColumns();
    return {.title = title, .columns = columns, .rows = valuesOf(grid.rows(), columns)};
}

// A click on a caption mixes the groups on screen. Here each is gathered where its first row stands.
void gather(PageLayout &layout, const QString &group)
{
    const int c = layout.column(group);
    QHash<QString, qsizetype> places;
    for (QVariantList &row : layout.rows) {
        const QString name = row[c].toString();
        row[c] = name; // A missing name and an empty one are the same group.
        // A new name gets the next free place, a known one keeps its own. Rows of B, A, B, C give
        // B 0, A 1 and C 2, and are sorted to B, B, A, C.
        places.insert(name, places.value(name, places.size()));
    }
    // The sort must be stable, so that the rows within a group keep their order from the screen.
    std::ranges::stable_sort(layout.rows, {}, [&](const QVariantList &row) { return places.value(row[c].toString()); });
    layout.groups = {{.by = {group}}};
}

// The layout comes by value, so each call starts from the untouched content and can fill in its
// own setup, header and table.
PageLayout listPage(PageLayout layout, const QString &subtitle, const QString &note, const PageSetup &setup)
{
    const int width = setup.printable().width();
    const int line = setup.isLow() ? 600 : 800;
    const int corner = width / 4;
    layout.setup = setup;
    // The title takes one line and the subtitle 550 below it, which leaves 50 free above the
    // table. That makes a height of 1400, or 1200 on low paper.
    layout.header = {line + 600,
                     {textItem({0, 0, width, line}, layout.title, setup.isLow() ? 12 : 14, Qt::AlignHCenter, true),
                      textItem({0, line, width - corner, 550}, subtitle),
                      pageNumberItem({width - corner, line, corner, 550})}};
    addTable(layout, summedColumns(layout.columns));
    // The note is placed at the height that addTable has left in the summary, so it has to come
    // after that call.
    if (!note.isEmpty()) {
        layout.summary.items << textItem({0, layout.summary.height, width, 550}, note);
        layout.summary.height += 550;
    }
    return layout;
}

// Its first rows tell well enough.
bool isWide(PageLayout layout)
{
    // The layout is a copy, so cutting its rows doesn't shorten the list that gets printed.
    layout.rows = layout.rows.mid(0, 200);
    return wishedWidth(layout) > defaultSetup().printable().width();
}

// A workbook can't name a slip or a roll, so such a shop gets A4.
PageSetup sheetSetup(int width)
{
    PageSetup setup = paperCode(defaultSetup().paper) ? defaultSetup() : PageSetup();
    // The paper is turned only if the table is wider than its printable width.
    setup.landscape = width > setup.printable().width();
    return setup;
}

void previewPages(const Printable &printable)
{
    choose("w_print_preview", {{"pages", QVariant::fromValue(printable)}});
}

} // namespace

Printable listPages(const Grid &grid, const QString &title, const QString &subtitle, const QString &group,
                    const QString &note)
{
    PageLayout content = contentOf(grid, title);
    // The rows are gathered before the content is bound, so every later layout has them in groups.
    if (!group.isEmpty())
        gather(content, group);
    return {title, std::bind_front(listPage, content, subtitle, note), isWide(content)};
}

PageLayout listSheet(const Grid &grid, const QString &title, const QString &subtitle)
{
    constexpr int Gap = 50; // Items that touch would share a row of the sheet.
    PageItem heading = textItem({0, 0, 0, 800}, title, 14, Qt::AlignHCenter, true);
    heading.name = "report_title";
    const PageItem criteria = textItem({0, heading.place.height() + Gap, 0, 500}, subtitle);
    // Both texts start with no width of their own, so their need is measured from their letters.
    const auto widthOf = [](const PageItem &text) {
        return int(textWidth(text.shown({}), true) * letterSize(text.size.of({})));
    };

    PageLayout layout = contentOf(grid, title);
    layout.style = PageLayout::Style::Grid;
    layout.header = {criteria.place.y() + criteria.place.height() + Gap, {heading, criteria}};
    // The wider of the two texts is passed along with the table, and the width that comes back is
    // then given to both.
    const int width = addSheetTable(layout, summedColumns(layout.columns), qMax(widthOf(heading), widthOf(criteria)));
    // The heading and the criteria have to remain the first two items of the header, since they
    // are found by position.
    for (const int line : {0, 1})
        layout.header.items[line].place.setWidth(width);
    layout.setup = sheetSetup(width);
    layout.onePageAcross = true;
    return layout;
}

std::optional<Printable> documentPages(const QString &types, const QString &number)
{
    const std::optional<DocumentCopy> document = documentCopy(types, number);
    if (!document)
        return {};
    // The document is copied into the Printable, because the local one ends with this function.
    return Printable{document->title + ' ' + number, std::bind_front(documentPage, *document)};
}

void printList(const Grid &grid, const QString &title, const QString &subtitle, const QString &group,
               const QString &note)
{
    previewPages(listPages(grid, title, subtitle, group, note));
}

void wf_output(const Grid &grid, const QString &title, const QString &subtitle)
{
    const QString path = askWhereToSave(QStringLiteral("请选择输出到文件名:"), "Excel Files (*.XLS)", "XLS");
    // An empty path means that no file was chosen, and nothing is exported.
    if (!path.isEmpty())
        choose("n_cst_xlsexport", {{"layout", QVariant::fromValue(listSheet(grid, title, subtitle))}, {"path", path}});
}

void printDocument(const QString &types, const QString &number, bool preview)
{
    const std::optional<Printable> printable = documentPages(types, number);
    if (!printable)
        return warn(QStringLiteral("没有找到单据 %1 ，不能打印。").arg(number));
    if (preview)
        return previewPages(*printable);
    // Without a preview, all pages go to the printer in the default setup.
    const Pages pages(printable->layOut(defaultSetup()));
    printPages(pages, pages.all());
}
