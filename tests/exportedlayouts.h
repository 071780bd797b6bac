#pragma once

// These tools make small layouts by hand, export them and read the looks of the cells back. All lengths are in
// layout units. WORKBOOKS=FOLDER keeps the files, to be looked at.

#include "exported.h"
#include "runtime/paper/pages.h"
#include "xls/export/n_cst_xlsexport.h"

#include <QFileInfo>

constexpr int RowHeight = 98; // This makes a row 20 points high.

// Returns a place that leaves a small gap to the rows above and below.
inline QRect spot(int x, int width, int row = 0, int rows = 1)
{
    return {x, row * RowHeight + 10, width, rows * RowHeight - 20};
}

inline PageItem label(const QString &text, const QRect &place, const QString &name = {})
{
    PageItem item = textItem(place, text);
    item.name = name;
    return item;
}

inline PageItem field(const QString &column, const QRect &place)
{
    return {.type = PageItem::Column, .name = column, .place = place};
}

inline PageItem total(const QString &column, const QRect &place)
{
    return {.type = PageItem::Computed,
            .place = place,
            .value = [column](const PageRow &row) { return QVariant(row.sum(column)); },
            .kind = Kind::Number};
}

inline PageItem rule(int x1, int y1, int x2, int y2, int pen = 5)
{
    return lineItem(x1, y1, x2, y2, pen);
}

inline PageItem nestedItem(const PageLayout &layout, const QRect &place, const QString &name = "lines")
{
    return {.type = PageItem::Report, .name = name, .place = place, .report = std::make_shared<PageLayout>(layout)};
}

inline PageBand bandOf(const QList<PageItem> &items, int rows = 1)
{
    return {rows * RowHeight, items};
}

// The layout has the columns region, client and amount, and no bands yet.
inline PageLayout layoutOf(const QList<QVariantList> &rows = {{"东", "甲", Decimal(10)}})
{
    return {.title = {},
            .setup = {.margins = {150, 150, 150, 150}},
            .columns = {{"region"}, {"client"}, {"amount", {}, Kind::Number, 2}},
            .rows = rows,
            .units = PageLayout::Units::Layout};
}

struct CellLook {
    QString font; // It is written like "宋体 9 bold italic".
    int align = 0;
    bool wrap = false;
    QString lines; // These are the styles of the left, right, top and bottom line, as in "1100".
    QString colour;
    QString fill; // It is empty for a cell without a fill.
    QString bottomColour;
};

struct ExportedLayout : ExportedSheet {
    using ExportedSheet::ExportedSheet;

    // Takes an address such as "B3".
    CellLook look(const QString &address) const
    {
        const int row = address.mid(1).toInt() - 1, column = address[0].unicode() - 'A';
        for (const BiffRecord &cell : file.records) {
            const bool isCell = cell.type == 0x00FD || cell.type == 0x0203 || cell.type == 0x0201;
            if (isCell && cell.at<quint16>(0) == row && cell.at<quint16>(2) == column)
                return lookOf(file.all(0x00E0).value(cell.at<quint16>(4)));
        }
        return {.font = {}, .lines = "0000", .colour = {}, .fill = {}, .bottomColour = {}};
    }

    QString lines(const QString &addresses) const
    {
        QStringList found;
        for (const QString &address : addresses.split(' '))
            found << look(address).lines;
        return found.join(' ');
    }

    // The widths are in characters, without the padding that the writer adds.
    QList<double> widths() const
    {
        QList<double> found;
        for (const BiffRecord &columns : file.all(0x007D)) {
            found.resize(qMax<qsizetype>(found.size(), columns.at<quint16>(2) + 1));
            found[columns.at<quint16>(0)] = qRound((columns.at<quint16>(4) / 256.0 - 0.72) * 10) / 10.0;
        }
        return found;
    }

    // The heights are in points. A row without a height of its own has 0.
    QList<double> heights() const
    {
        QList<double> found;
        for (const BiffRecord &row : file.all(0x0208)) {
            found.resize(row.at<quint16>(0) + 1);
            found.last() = row.at<quint16>(6) / 20.0;
        }
        return found;
    }

private:
    QString colourOf(int index) const
    {
        const quint32 colour = file.all(0x0092).value(0).at<quint32>(2 + 4 * (index - 8));
        return index < 8 || index > 63 ? QString() : QColor(colour & 0xFF, colour >> 8 & 0xFF, colour >> 16).name();
    }

    CellLook lookOf(const BiffRecord &xf) const
    {
        const BiffRecord font = file.all(0x0031).value(xf.at<quint16>(0) - 1); // No font has the index 4.
        QString name;
        for (int i = 0; i < font.at<quint8>(14); ++i)
            name += QChar(font.at<quint16>(16 + 2 * i));
        QString lines;
        for (int side = 0; side < 4; ++side)
            lines += QString::number(xf.at<quint16>(10) >> 4 * side & 15);
        return {.font = name + ' ' + QString::number(font.at<quint16>(0) / 20) +
                        (font.at<quint16>(6) == 700 ? " bold" : "") + (font.at<quint16>(2) & 2 ? " italic" : ""),
                .align = xf.at<quint8>(6) & 7,
                .wrap = bool(xf.at<quint8>(6) & 8),
                .lines = lines,
                .colour = colourOf(font.at<quint16>(4)),
                .fill = colourOf(xf.at<quint16>(18) & 127),
                .bottomColour = colourOf(xf.at<quint32>(14) >> 7 & 127)};
    }
};

// The test fails unless the export gives just these notices, reports its success and leaves a sound file.
inline ExportedLayout exportOf(const PageLayout &layout, const n_cst_xlsexport &exporter = {}, QStringList notices = {})
{
    const QTemporaryDir folder;
    const QString path = qEnvironmentVariable("WORKBOOKS", folder.path()) + '/' + QTest::currentTestFunction() + ".xls";
    QFile::remove(path);
    PreparedAnswers answers;
    const int result = exporter.of_export(&layout, path);
    const QStringList said = answers.said();
    const ExportedLayout sheet(path);
    if (result != 1 || said != notices << "报表已成功导出!文件路径为：" + path || !sheet.file.faults.isEmpty())
        QTest::qFail(qPrintable("The export failed: " + (said + sheet.file.faults).join("; ")), __FILE__, __LINE__);
    return sheet;
}
