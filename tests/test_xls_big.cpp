// uses: xls
// runs once: it opens no database.

// A sheet as big as they come: every cell comes back, and the memory is proportional to the file.
// The processor times are printed beside those of a plain CSV file, not judged: they vary with the machine.

#include "test_xls_reader.h"

#include "xls/n_xls_workbook.h"

#include <QTemporaryDir>
#include <QTest>

#include <ctime>
#include <malloc.h>

// The address sanitizer pads every allocation and holds freed memory back, so no limit on memory holds under it.
#ifdef __SANITIZE_ADDRESS__
constexpr bool sanitized = true;
#else
constexpr bool sanitized = false;
#endif

class TestXlsBig : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void bigSheet_data();
    void bigSheet();

private:
    static constexpr int rows = 65000, columns = 20, differentTexts = 200000;

    // Every fourth column holds numbers, the others texts.
    static bool isNumber(int column) { return column % 4 == 0; }
    static double number(int row, int column) { return row * 1.25 + column; }
    const QString &text(int row, int column) const
    {
        const int textColumns = columns - columns / 4, place = column - column / 4;
        return texts[(row * textColumns + place) * 7 % differentTexts];
    }

    void writeCsv(const QString &path) const;
    void fill(n_xls_worksheet &sheet, bool ownFormats) const;
    qsizetype rightCells(const XlsReader &reader) const;

    QStringList texts;
};

static qint64 processorTime()
{
    return std::clock() * 1000 / CLOCKS_PER_SEC;
}

// The most memory that was in use since the last call, in bytes.
static qint64 memoryPeak()
{
    QFile status("/proc/self/status"), reset("/proc/self/clear_refs");
    if (!status.open(QIODevice::ReadOnly) || !reset.open(QIODevice::WriteOnly))
        qFatal("The memory cannot be measured");
    const QByteArray text = status.readAll();
    malloc_trim(0);
    reset.write("5");
    return text.mid(text.indexOf("VmHWM:") + 6, 20).simplified().split(' ').first().toLongLong() * 1024;
}

void TestXlsBig::initTestCase()
{
    for (int i = 0; i < differentTexts; ++i)
        texts += QString("货品编号%1").arg(i);
}

void TestXlsBig::writeCsv(const QString &path) const
{
    QFile csv(path);
    QVERIFY(csv.open(QIODevice::WriteOnly));
    for (int row = 1; row <= rows; ++row) {
        QByteArray line;
        for (int column = 1; column <= columns; ++column) {
            line += isNumber(column) ? QByteArray::number(number(row, column), 'g', 15) : text(row, column).toUtf8();
            line += column < columns ? ',' : '\n';
        }
        csv.write(line);
    }
}

void TestXlsBig::fill(n_xls_worksheet &sheet, bool ownFormats) const
{
    for (int row = 1; row <= rows; ++row) {
        for (int column = 1; column <= columns; ++column) {
            n_xls_cell &cell = sheet.of_get_cell(row, column);
            if (isNumber(column))
                cell.value = number(row, column);
            else
                cell.value = text(row, column);
            if (ownFormats)
                cell.inv_format->of_setborder(1 + column % 2);
        }
    }
}

qsizetype TestXlsBig::rightCells(const XlsReader &reader) const
{
    return std::count_if(reader.records.begin(), reader.records.end(), [&](const BiffRecord &record) {
        const int row = record.at<quint16>(0) + 1, column = record.at<quint16>(2) + 1;
        if (record.type == 0x0203)
            return record.at<double>(6) == number(row, column);
        return record.type == 0x00FD && reader.texts.value(record.at<quint32>(6)) == text(row, column);
    });
}

void TestXlsBig::bigSheet_data()
{
    QTest::addColumn<bool>("ownFormats");
    QTest::addColumn<int>("mostMemory"); // times the file
    QTest::newRow("cells share their format") << false << 6;
    QTest::newRow("each cell has its own format") << true << 15;
}

void TestXlsBig::bigSheet()
{
    QFETCH(bool, ownFormats);
    QFETCH(int, mostMemory);
    const QTemporaryDir dir;
    const QString path = dir.filePath("big.xls");

    const qint64 csvStart = processorTime();
    writeCsv(dir.filePath("big.csv"));
    const qint64 csvTime = processorTime() - csvStart;

    memoryPeak(); // forgets what came before
    const qint64 memoryBefore = memoryPeak(), start = processorTime();
    qint64 fillTime = 0;
    {
        n_xls_workbook book([](const QString &message, const QString &) { QFAIL(qPrintable(message)); });
        QVERIFY(book.of_openfile(path));
        fill(*book.of_addworksheet(), ownFormats);
        fillTime = processorTime() - start;
        QVERIFY(book.of_close());
    }
    const qint64 time = processorTime() - start;
    const qint64 memory = memoryPeak() - memoryBefore, size = QFileInfo(path).size();
    qInfo("CSV %lld ms; workbook %lld ms (%.1f times), %lld of them filling cells; %lld MB file, %lld MB memory",
          csvTime, time, double(time) / csvTime, fillTime, size >> 20, memory >> 20);
    QVERIFY2(sanitized || memory < mostMemory * size, "the memory is out of proportion");

    const XlsReader reader(path);
    QCOMPARE(reader.faults, QStringList());
    QCOMPARE(reader.texts.size(), differentTexts);
    QCOMPARE(rightCells(reader), rows * columns);
}

QTEST_GUILESS_MAIN(TestXlsBig)
#include "test_xls_big.moc"
