// runs once: it needs no books
// Checks how figures are written and that the columns of a grid have room for them.
#include "books/columns.h"
#include "runtime/controls/columnfitter.h"
#include "runtime/controls/grid.h"

#include <QLineEdit>
#include <QScrollBar>
#include <QTest>

// Checks how Rows::shown writes a figure for its column, what the cell editor holds, and how a
// Grid shares its width between columns. The tests name columns by their keys, fill Grid::rows()
// and read back the text or the widths. hasRoom() is the common measure for widths: a cell has
// room if its text and a margin on both sides are narrower than its column. Widths may settle only
// after events have run, so the checks that follow a change of size or row wait for them.
class FiguresTest : public QObject
{
    Q_OBJECT

    static bool hasRoom(const Grid &grid, int row, const QString &column)
    {
        // Measures the text as displayed, so commas and padded decimals count towards the width.
        const QModelIndex cell = grid.rows().index(row, grid.rows().column(column));
        return grid.fontMetrics().horizontalAdvance(cell.data().toString()) + 2 * ColumnFitter::Margin <
               grid.columnWidth(cell.column());
    }

private slots:
    void aFigureIsWrittenAsItsColumnSays()
    {
        // spsj is padded to two decimals while spjj keeps its third. 999.995 must round before the
        // commas are set, giving 1,000.00. An empty value stays empty and does not become 0.00.
        const std::tuple<const char *, const char *, const char *> cases[] = {{"spsj", "1.5", "1.50"},
                                                                              {"spjj", "0.385", "0.385"},
                                                                              {"xscb", "2", "2.00"},
                                                                              {"sl", "1500.5", "1500.5"},
                                                                              {"zk", "0.9", "0.9"},
                                                                              {"je", "-51495094.52", "-51,495,094.52"},
                                                                              {"je", "-100", "-100.00"},
                                                                              {"je", "999.995", "1,000.00"},
                                                                              {"je", "123456", "123,456.00"},
                                                                              {"je", "", ""},
                                                                              {"spsj", "", ""}};
        for (const auto &[name, value, text] : cases)
            QCOMPARE(Rows::shown(column(name), Decimal::parse(value)), text);
    }

    void aCellIsEditedWithoutCommas()
    {
        Grid grid(columns("je"));
        grid.setEditable(true);
        grid.rows().add({{"je", Decimal(1200)}});
        grid.show();
        grid.go(0);
        QCOMPARE(grid.findChild<QLineEdit *>("cellEditor")->text(), "1200.00");
    }

    void textsGiveWayAndFiguresNever()
    {
        Grid grid(columns("bh spmc sl je ggxh"));
        // Sixty wide characters cannot fit beside the other columns in 640 pixels, so spmc is the
        // one that must give way.
        Records rows(5000, {{"bh", "20260301-0001"},
                            {"spmc", QString(60, u'名')},
                            {"sl", Decimal(1)},
                            {"je", Decimal(5)},
                            {"ggxh", "大"}});
        rows[3333].set("je", Decimal::parse("-1234567890.12")); // No sample of the rows finds this one.
        grid.rows().load(rows);
        grid.resize(640, 300);
        grid.show();
        QTRY_COMPARE(grid.horizontalScrollBar()->maximum(), 0);
        QVERIFY(hasRoom(grid, 0, "bh") && hasRoom(grid, 0, "je") && !hasRoom(grid, 0, "spmc"));
        QVERIFY(!hasRoom(grid, 3333, "je"));
        // Going to the row makes its long amount count, and the name shrinks further so that
        // nothing scrolls sideways.
        grid.go(3333);
        QTRY_VERIFY(hasRoom(grid, 3333, "je"));
        QTRY_COMPARE(grid.horizontalScrollBar()->maximum(), 0);

        const int name = grid.columnWidth(1), amount = grid.columnWidth(3);
        grid.resize(940, 300);
        // Of the 300 pixels gained, the name must take at least 290.
        QTRY_VERIFY(grid.columnWidth(1) >= name + 290);
        QCOMPARE(grid.columnWidth(3), amount);
    }
};

QTEST_MAIN(FiguresTest)
#include "test_figures.moc"
