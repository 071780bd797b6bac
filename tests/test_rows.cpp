// runs once: it opens SQLite files of its own.
#include "runtime/data/pinyin.h"
#include "runtime/data/rows.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

// Checks how changed rows reach a table, and how rows are sorted, found and added up in memory.
// Before each test function, init opens a new SQLite file with the goods a/1, b/2 and c/3. The
// tests load these into Rows, change or save them, and compare the outcome with what table() reads
// back. The connection behind database() is shared, so each function relies on cleanup to close it
// before the next one opens its own.
class RowsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    const QList<Column> m_columns = {{"spmc", "商品"}, {"sl", "数量", Kind::Number}};

    static QString table()
    {
        QStringList lines;
        for (const Record &row : database().rows("select spmc, sl from goods order by id"))
            lines << row.text("spmc") + '/' + row.number("sl").text();
        return lines.join(' ');
    }

private slots:
    void init()
    {
        // The random name gives each run a new file, so that the create below doesn't meet the
        // table of the run before.
        database().open({false, m_folder.filePath(QString::number(QRandomGenerator::global()->generate()))});
        database().run("create table goods (" + database().keyColumn() + ", spmc text, sl bigint)");
        for (int i = 1; i <= 3; ++i)
            database().insert("goods", {{"spmc", QString(QChar('a' + i - 1))}, {"sl", Decimal(i)}});
    }
    void cleanup() { database().close(); }

    void savesEverythingOnceAlsoWhatAFilterHides()
    {
        Rows rows(m_columns);
        rows.load(database().rows("select * from goods order by id"));
        QVERIFY(!rows.hasChanges());
        rows.set(0, "sl", Decimal::parse("1.5"));
        rows.add({{"spmc", "d"}, {"sl", 4}});
        rows.add(); // never filled in
        // The filter finds "b" although it asks for "B". Row 0 is now b, so the removal below hits
        // the second line of the table, while the changed a and the new d are hidden and must
        // still be saved.
        rows.setFilter({{"spmc", Condition::Contains, "B"}});
        QCOMPARE(rows.count(), 1);
        rows.remove(0);

        // A failure anywhere leaves table and rows as they were, and the next save stores once.
        for (int statement = 1; statement <= 3; ++statement) {
            database().failAfter(statement);
            QVERIFY_EXCEPTION_THROWN(database().transaction([&] { rows.save("goods"); }), DatabaseError);
            QCOMPARE(table(), "a/1 b/2 c/3");
            QVERIFY(rows.hasChanges());
        }
        // The second round has nothing left to store. If the first had not marked d as stored, d/4
        // would now appear twice.
        for (int again = 0; again < 2; ++again) {
            database().transaction([&] { rows.save("goods"); });
            QCOMPARE(table(), "a/1.5 c/3 d/4");
            QVERIFY(!rows.hasChanges());
        }
    }

    void textsSortByPinyinAndCodesByCodePoint_data()
    {
        QTest::addColumn<QString>("sorted");
        QTest::newRow("names") << "阿明 陈七 李四 王五 张三";
        QTest::newRow("the same beginning") << "张 张2 张B 张a 张飞 张三";
        QTest::newRow("ASCII comes first") << " 3M胶带 A4纸 Z a 白纸";
        // These compare character by character: "-" stands before "1", A10 before A2 because 1
        // comes before 2, and "_" between the capitals and the small letters.
        QTest::newRow("codes") << "A-2 A1 A10 A2 B _ a";
        QTest::newRow("dates and numbers") << "2026-01-02 2026-10-01 20260102-0010 20260103-0002";
    }
    void textsSortByPinyinAndCodesByCodePoint()
    {
        QFETCH(QString, sorted);
        QStringList texts = sorted.split(' ');
        // The sort starts from the reverse order, so one that does nothing fails.
        std::reverse(texts.begin(), texts.end());
        QCOMPARE(sortedByPinyin(texts).join(' '), sorted);
    }

    void sortingKeepsTheOrderOfEqualRows()
    {
        Rows rows(m_columns);
        // The numbers run 9, 8, 7, 6, 5 in the order of adding and so tell equal names apart.
        for (const char *name : {"张三", "阿明", "张三", "李四", "阿明"})
            rows.add({{"spmc", name}, {"sl", Decimal(9 - rows.count())}});
        const auto shown = [&] {
            QStringList lines;
            for (int row = 0; row < rows.count(); ++row)
                lines << rows.text(row, "spmc") + rows.number(row, "sl").text();
            return lines.join(' ');
        };
        rows.sortBy({"spmc"});
        QCOMPARE(shown(), "阿明8 阿明5 李四6 张三9 张三7");
        // Descending turns the names around but not the rows within a name: 张三9 stays before 张三7.
        rows.sortBy({"spmc"}, Qt::DescendingOrder);
        QCOMPARE(shown(), "张三9 张三7 李四6 阿明8 阿明5");
        rows.sortBy({"spmc", "sl"});
        QCOMPARE(shown(), "阿明5 阿明8 李四6 张三7 张三9");
    }

    void aRowThatIsGoneIsReported()
    {
        Rows rows(m_columns);
        rows.load(database().rows("select * from goods order by id"));
        rows.set(0, "sl", 9);
        rows.set(1, "sl", 9);
        // The update of b now finds no row. The save must throw, and the transaction takes back
        // the 9 already meant for a.
        database().run("delete from goods where spmc='b'");
        QVERIFY_EXCEPTION_THROWN(database().transaction([&] { rows.save("goods"); }), DatabaseError);
        QCOMPARE(table(), "a/1 c/3");
    }

    void whatOthersWroteMeanwhileStays()
    {
        Rows rows(m_columns);
        rows.load(database().rows("select * from goods order by id"));
        rows.set(0, "spmc", "x");
        // The loaded copy of a still says 1. The 7 survives because the save writes the changed
        // name alone.
        database().run("update goods set sl=? where spmc='a'", {Decimal(7)});
        rows.save("goods");
        QCOMPARE(table(), "x/7 b/2 c/3");
    }

    void sortsNumbersAsNumbers()
    {
        Rows rows(m_columns);
        for (const int n : {10, 9, -1})
            rows.add({{"sl", n}});
        rows.add();
        rows.sortBy({"sl"});
        QStringList order;
        for (int row = 0; row < rows.count(); ++row)
            order << rows.number(row, "sl").text();
        QCOMPARE(order, QStringList({"", "-1", "9", "10"}));
        // The order is blank, -1, 9, 10, so the first number of at least 9 is in row 2. The blank
        // adds nothing to the sum: -1 + 9 + 10 = 18.
        QCOMPARE(rows.find({{"sl", Condition::AtLeast, Decimal(9)}}), 2);
        QCOMPARE(rows.sum("sl").text(), "18");
    }

    void refusesForeignFiles()
    {
        const QString file = m_folder.filePath("foreign");
        database().close();
        database().open({false, file});
        database().run("create table t (x int)");
        // SQLite keeps this number in the head of the file, where open can tell a foreign file by
        // it.
        database().run("PRAGMA application_id = 1");
        database().close();
        QVERIFY_EXCEPTION_THROWN(database().open({false, file}), DatabaseError);
        QVERIFY_EXCEPTION_THROWN(database().open({false, "/proc/none/books.db"}), DatabaseError);
        QVERIFY(!database().isOpen());
    }
};

QTEST_GUILESS_MAIN(RowsTest)
#include "test_rows.moc"
