// uses: kestrin
// runs once: it opens no database.
#include "kestrin/uo_choose.h"
#include "wrongnames.h"

#include <QListWidget>
#include <QLoggingCategory>
#include <QTest>

static int runs = 0;

static void countRun()
{
    ++runs;
}

class DesktopTest : public QObject
{
    Q_OBJECT

    static QList<Tile *> shownTiles(const uo_choose &panel)
    {
        QList<Tile *> tiles = panel.findChildren<Tile *>();
        tiles.removeIf([](const Tile *tile) { return !tile->isVisible(); });
        return tiles;
    }

    static QString shownNames(const uo_choose &panel)
    {
        QString names;
        for (const Tile *tile : shownTiles(panel))
            names += tile->text();
        return names;
    }

private slots:
    void initTestCase() { QLoggingCategory::setFilterRules("qt.svg=false"); } // These items have no pictures.

    void hiddenItemsLeaveNoGap()
    {
        uo_choose panel({{1, "g1", "一"},
                         {2, "a", "a"},
                         {.level = 2, .name = "b", .text = "b", .visible = false},
                         {2, "c", "c"},
                         {.level = 1, .name = "g2", .text = "二", .visible = false},
                         {2, "d", "d"},
                         {1, "g3", "三"},
                         {2, "e", "e"}});
        panel.show();
        auto *groups = panel.findChild<QListWidget *>("dw_4");
        QCOMPARE(groups->count(), 2);
        QCOMPARE(shownNames(panel), "ac");
        const QList<Tile *> tiles = shownTiles(panel);
        QCOMPARE(tiles[1]->y(), tiles[0]->y());
        QVERIFY(tiles[1]->x() > tiles[0]->x());
        groups->setCurrentRow(1);
        QCOMPARE(groups->currentItem()->text(), "三");
        QCOMPARE(shownNames(panel), "e");
    }

    void aDisabledTileLightsUpButRunsNothing()
    {
        for (const bool enabled : {true, false}) {
            runs = 0;
            uo_choose panel(
                {{1, "g", "一"}, {.level = 2, .name = "a", .text = "a", .target = countRun, .enabled = enabled}});
            panel.show();
            QVERIFY(QTest::qWaitForWindowActive(&panel));
            auto *tile = panel.findChild<Tile *>();
            QTest::mouseMove(panel.windowHandle(), {1, 1});
            tile->clearFocus();
            const QImage idle = tile->grab().toImage();
            QTest::mouseMove(panel.windowHandle(), tile->mapTo(&panel, QPoint(20, 20)));
            QVERIFY(tile->grab().toImage() != idle);
            QTest::mouseClick(tile, Qt::LeftButton, {}, {20, 20});
            QTest::keyClick(tile, Qt::Key_Return);
            QTest::keyClick(tile, Qt::Key_Space);
            QCOMPARE(runs, enabled ? 3 : 0);
        }
    }

    void withoutTilesTheFocusStaysInTheList()
    {
        for (const QList<MenuItem> &menu : {QList<MenuItem>{{1, "g", "一"}}, {}}) {
            uo_choose panel(menu);
            panel.show();
            QVERIFY(QTest::qWaitForWindowActive(&panel));
            auto *groups = panel.findChild<QListWidget *>("dw_4");
            groups->setFocus();
            QTest::keyClick(groups, Qt::Key_Return);
            QTest::keyClick(groups, Qt::Key_Right);
            QVERIFY(groups->hasFocus());
        }
    }
};

QTEST_MAIN(DesktopTest)
#include "test_desktop.moc"
