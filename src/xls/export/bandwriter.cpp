#include "xls/export/bandwriter.h"

#include "xls/n_xls_worksheet.h"

namespace xlsexport {
namespace {

// A Chinese character is as wide as two blanks.
int widthInBlanks(const QString &text)
{
    return int(text.size() + std::ranges::count_if(text, [](QChar letter) { return letter.unicode() > 127; }));
}

// Blanks keep a text where it stands in the report. They indent it, or fill its place before the next text.
QString padded(const QString &text, const Object &object, const n_xls_format &format)
{
    if (object.objspace > 0)
        return QString(of_textwidth(object.objspace, format), ' ') + text;
    return text + QString(qMax(0, of_textwidth(object.filledWidth, format) - widthInBlanks(text)), ' ');
}

} // namespace

BandWriter::BandWriter(Sheet &sheet, const Report &report, const Band &band, Runs &runs)
    : m_sheet(sheet), m_report(report), m_band(band), m_runs(runs)
{
    for (const Object &object : band.objects) {
        Writable &writable = m_objects.emplace_back(Writable{object});
        if (object.isFiller())
            continue;
        writable.reader.emplace(*object.item, *report.layout);
        if (Lettering::isFixed(*object.item))
            writable.fixedLettering = Lettering::of(*object.item, {}, sheet.colours);
    }
}

int BandWriter::of_writeband(const PageRow &row, int above)
{
    if (m_objects.empty())
        return 0;
    layGround(row, above);
    int rows = 0;
    for (Writable &writable : m_objects) {
        // The last detail band may have fewer rows to show than it has places.
        if (row.row + writable.object.rowindetail > row.layout->rows.size())
            continue;
        writeObject(writable, row, above);
        rows = qMax(rows, writable.object.endrow);
    }
    m_joined.clear();
    drawLines(above);
    return rows;
}

void BandWriter::layGround(const PageRow &row, int above)
{
    for (const Ground &ground : m_band.grounds) {
        const Fill fill = Fill::of(ground.band->background.of(row), m_sheet.colours);
        for (int r = ground.startrow; fill.colour && r <= ground.endrow; ++r) {
            for (int column = m_report.startcol; column <= m_report.endcol; ++column)
                m_groundPainter.paint(m_sheet.cells.of_get_cell(above + r, column), fill);
        }
    }
    for (const auto &[r, height] : m_band.rowHeights.asKeyValueRange())
        m_sheet.cells.of_set_row(above + r - 1, {.size = height});
}

void BandWriter::writeObject(Writable &writable, const PageRow &row, int above)
{
    const Object &object = writable.object;
    const PageItem *item = object.item;
    const Span span = object.below(above);
    n_xls_cell &cell = m_sheet.cells.of_get_cell(span.startrow, span.startcol);
    const bool visible = item && item->visible.of(row);

    PageRow shownRow = row;
    if (object.rowindetail > 1)
        shownRow.row = shownRow.first = shownRow.last = row.row + object.rowindetail - 1;
    Content content = visible || object.sparse ? writable.reader->read(shownRow, row) : Content();
    const bool repeated = object.sparse && m_runs.repeats(object, content.value, above);

    ItemLook look = {.box = item && item->box, .wrap = !repeated && span.endrow > span.startrow};
    if (!repeated && !span.isOneCell())
        m_sheet.areas.add({span, &m_report == &m_sheet.plan.main, look.box});
    if (!visible || repeated)
        return writable.painter.paint(cell, look);

    // The first item that has something to show decides how the cell looks.
    const bool occupied = holdsValue(m_sheet.cells, span.startrow, span.startcol);
    if (!occupied) {
        look.numberFormat = content.format;
        look.lettering = writable.fixedLettering ? writable.fixedLettering : Lettering::of(*item, row, m_sheet.colours);
    }
    writable.painter.paint(cell, look);
    if (occupied || object.mergeflag || object.objspace > 0 || m_joined.contains(&cell))
        join(cell, object, content, occupied);
    else
        cell.value = std::move(content.value);
}

// Items that share a cell are joined into one text. A figure stays a figure for as long as it is alone.
void BandWriter::join(n_xls_cell &cell, const Object &object, const Content &content, bool occupied)
{
    const n_xls_format &format = *cell.inv_format.constData();
    const Content earlier = {cell.value, format.is_numformat};
    QString &text = m_joined[&cell];
    if (text.isEmpty())
        text = earlier.shown();
    text += padded(content.shown(), object, format);

    if (content.isFigure() && !occupied) {
        cell.value = content.value;
    } else if (!earlier.isFigure()) {
        cell.value = text;
    } else if (!content.isEmpty()) {
        cell.value = text;
        cell.inv_format->of_setnumformat(QString());
    }
}

void BandWriter::drawLines(int above)
{
    for (const Line &line : m_band.lines) {
        // A vertical line at the sheet's right edge has a column of its own, and closes the column before it.
        const bool closes = !line.horizontal && line.startcol == m_sheet.plan.lastcol() && line.startcol > 1;
        const Qt::Edge side =
            line.horizontal ? (line.onTop ? Qt::TopEdge : Qt::BottomEdge) : (closes ? Qt::RightEdge : Qt::LeftEdge);
        const Border border = {side, line.style, penColour(line.colour, m_sheet.colours)};
        for (int column = line.startcol - closes; column <= line.endcol - closes; ++column) {
            for (int row = line.startrow; row <= line.endrow; ++row)
                m_linePainters[column].paint(m_sheet.cells.of_get_cell(above + row, column), border);
        }
    }
}

} // namespace xlsexport
