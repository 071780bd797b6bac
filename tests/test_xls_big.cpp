// uses: xls

// A sheet as big as they come: written in memory proportional to the file, and quickly.

#include "test_xls_reader.h"

#include "xls/n_xls_workbook.h"

#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QTest>

class TestXlsBig : public QObject
{
    Q_OBJECT

private slots:
    void writesQuicklyInLittleMemory();
};

static qint64 memoryPeak()
{
    QFile status("/proc/self/status");
    if (!status.open(QIODevice::ReadOnly))
        return 0;
    const QByteArray text = status.readAll();
    return text.mid(text.indexOf("VmHWM:") + 6, 20).simplified().split(' ').first().toLongLong() * 1024;
}

void TestXlsBig::writesQuicklyInLittleMemory()
{
    const int rows = 65000, columns = 20, differentTexts = 200000;
    QStringList texts;
    texts.reserve(differentTexts);
    for (int i = 0; i < differentTexts; ++i)
        texts += QString("货品编号%1").arg(i);
    // Every fourth column holds numbers, the others texts.
    const auto isNumber = [](int column) { return column % 4 == 0; };
    const auto text = [&](int row, int column) -> const QString & {
        const int textColumns = columns - columns / 4, place = column - column / 4;
        return texts[(qint64(row) * textColumns + place) * 7 % differentTexts];
    };
    const auto number = [](int row, int column) { return row * 1.25 + column; };

    QTemporaryDir dir;
    QElapsedTimer timer;
    timer.start();
    QFile csv(dir.filePath("big.csv"));
    QVERIFY(csv.open(QIODevice::WriteOnly));
    for (int row = 1; row <= rows; ++row) {
        QByteArray line;
        for (int column = 1; column <= columns; ++column) {
            line += isNumber(column) ? QByteArray::number(number(row, column), 'g', 15) : text(row, column).toUtf8();
            line += column < columns ? ',' : '\n';
        }
        csv.write(line);
    }
    csv.close();
    const qint64 csvTime = timer.restart();
    const qint64 before = memoryPeak();

    const QString path = dir.filePath("big.xls");
    qint64 filled = 0;
    {
        n_xls_workbook book([](const QString &message, const QString &) { qWarning() << message; });
        QVERIFY(book.of_openfile(path));
        n_xls_worksheet &sheet = *book.of_addworksheet();
        for (int row = 1; row <= rows; ++row) {
            for (int column = 1; column <= columns; ++column) {
                n_xls_cell &cell = sheet.of_get_cell(row, column);
                if (isNumber(column))
                    cell.value = number(row, column);
                else
                    cell.value = text(row, column);
            }
        }
        filled = timer.elapsed();
        QVERIFY(book.of_close());
    }
    const qint64 time = timer.elapsed();
    const qint64 memory = memoryPeak() - before;
    const qint64 size = QFileInfo(path).size();
    qInfo("CSV %lld ms; workbook %lld ms, %lld of them filling cells; %lld MB file, %lld MB memory", csvTime, time,
          filled, size >> 20, memory >> 20);
    QVERIFY2(memory < 6 * size, "the memory is out of proportion");

    const XlsReader reader(path);
    QCOMPARE(reader.faults, QStringList());
    QCOMPARE(reader.texts.size(), differentTexts);
    qsizetype wrong = 0, cells = 0;
    for (const BiffRecord &record : reader.records) {
        const int row = record.at<quint16>(0) + 1, column = record.at<quint16>(2) + 1;
        if (record.type == 0x0203)
            wrong += record.at<double>(6) != number(row, column);
        else if (record.type == 0x00FD)
            wrong += reader.texts.value(record.at<quint32>(6)) != text(row, column);
        else
            continue;
        ++cells;
    }
    QCOMPARE(wrong, 0);
    QCOMPARE(cells, rows * columns);
}

QTEST_GUILESS_MAIN(TestXlsBig)
#include "test_xls_big.moc"
