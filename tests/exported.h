#pragma once

// This tool presses a window's export button and reads the workbook back. The test must link the library xls and
// call registerXlsWindows() or registerAllWindows().
//
//     QCOMPARE(exported(window, "cb_2").rows, QStringList({"应收款", "2026-03-01", "客户|余额", "甲|#1200.5",
//     "合计|#1200.5"}));

#include "runtime/controls/questions.h"
#include "test_xls_reader.h"

#include <QAbstractButton>
#include <QDateTime>
#include <QTemporaryDir>
#include <QTest>

// Holds the only sheet of a workbook.
struct ExportedSheet {
    struct Cell {
        QVariant value; // It is a QString, a double or, for an empty cell, invalid.
        QString format; // An empty format means General.
        bool framed = false;
    };

    // Each row is its cells joined by "|", without the empty cells at its end. A number has a "#" in front, and so has
    // a date, which is written as #2026-03-01 or #2026-03-01 09:30. The title is row 0 and the captions are row 2.
    QStringList rows;
    QList<QList<Cell>> cells; // Rows and columns count from 0.
    QStringList merged;       // The areas are written like "A1:B1".
    XlsReader file;

    explicit ExportedSheet(const QString &path) : file(path)
    {
        readCells();
        for (const QList<Cell> &row : std::as_const(cells)) {
            QStringList texts;
            for (const Cell &cell : row)
                texts << written(cell);
            while (!texts.isEmpty() && texts.last().isEmpty())
                texts.removeLast();
            rows << texts.join('|');
        }
        for (const BiffRecord &area : file.all(0x00E5)) {
            const auto corner = [&](int at) {
                return QChar('A' + area.at<quint16>(at + 4)) + QString::number(area.at<quint16>(at) + 1);
            };
            merged << corner(2) + ':' + corner(4);
        }
    }

private:
    void readCells()
    {
        QHash<int, QString> formats = {{1, "0"}, {2, "0.00"}, {3, "#,##0"}, {4, "#,##0.00"}, {49, "@"}};
        for (const BiffRecord &format : file.all(0x041E)) {
            for (int i = 0; i < format.at<quint16>(2); ++i)
                formats[format.at<quint16>(0)] += QChar(format.at<quint16>(5 + 2 * i));
        }
        const QList<BiffRecord> looks = file.all(0x00E0);
        for (const BiffRecord &record : std::as_const(file.records)) {
            const bool isText = record.type == 0x00FD, isNumber = record.type == 0x0203;
            if (!isText && !isNumber && record.type != 0x0201)
                continue;
            const int row = record.at<quint16>(0), column = record.at<quint16>(2);
            const BiffRecord look = looks.value(record.at<quint16>(4));
            cells.resize(qMax<qsizetype>(cells.size(), row + 1));
            cells[row].resize(qMax<qsizetype>(cells[row].size(), column + 1));
            cells[row][column] = {.value = isText     ? QVariant(file.texts.value(record.at<quint32>(6)))
                                           : isNumber ? QVariant(record.at<double>(6))
                                                      : QVariant(),
                                  .format = formats.value(look.at<quint16>(2)),
                                  .framed = look.at<quint16>(10) == 0x1111};
        }
    }

    static QString written(const Cell &cell)
    {
        if (cell.value.typeId() != QMetaType::Double)
            return cell.value.toString();
        if (!cell.format.startsWith("yyyy"))
            return '#' + QString::number(cell.value.toDouble(), 'g', 15);
        const QDateTime moment =
            QDate(1899, 12, 30).startOfDay(Qt::UTC).addSecs(qRound64(cell.value.toDouble() * 86400));
        return '#' + moment.toString(cell.format.contains("hh") ? "yyyy-MM-dd hh:mm" : "yyyy-MM-dd");
    }
};

// Presses the button and gives the file dialog this path. Returns what the program said.
inline QStringList pressExport(const QWidget *window, const char *button, const QString &path,
                               const QList<Answer> &given = {})
{
    PreparedAnswers answers(given);
    answers.nextFile(path);
    if (auto *found = window->findChild<QAbstractButton *>(button))
        found->click();
    return answers.said();
}

// The test fails unless the export reports its success and leaves a sound file. WORKBOOKS=FOLDER keeps the files.
inline ExportedSheet exported(const QWidget *window, const char *button)
{
    const QTemporaryDir folder;
    const QString path = qEnvironmentVariable("WORKBOOKS", folder.path()) + '/' + QTest::currentTestFunction() + ".XLS";
    QFile::remove(path);
    const QStringList said = pressExport(window, button, path);
    const ExportedSheet sheet(path);
    if (said != QStringList("报表已成功导出!文件路径为：" + path) || !sheet.file.faults.isEmpty())
        QTest::qFail(qPrintable("The export failed: " + (said + sheet.file.faults).join("; ")), __FILE__, __LINE__);
    return sheet;
}
