// uses: kestrin
// The desktop and the small windows around it.
#include "books.h"
#include "kestrin/register.h"
#include "kestrin/uo_choose.h"
#include "runtime/data/settings.h"
#include "test_person.h"

#include <QDesktopServices>
#include <QFileDialog>
#include <QLineEdit>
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
        // isVisible is also false for every child of a panel that is not shown, so show must come
        // before this is asked.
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

    QTemporaryDir m_home;
    QStringList m_opened; // These addresses went to other programs.

public slots:
    // QDesktopServices calls the handler by its name through the meta-object system, so this must
    // stay a slot called openUrl.
    void openUrl(const QUrl &address) { m_opened << address.toString(); }

private slots:
    void initTestCase()
    {
        QLoggingCategory::setFilterRules("qt.svg=false"); // These items have no pictures.
        // Must come before the first setSetting, so that the tests write their settings into the
        // temporary folder.
        qputenv("XDG_CONFIG_HOME", m_home.path().toUtf8());
        for (const char *scheme : {"file", "http"})
            QDesktopServices::setUrlHandler(scheme, this, "openUrl");
        registerKestrinWindows();
    }
    void cleanupTestCase()
    {
        // The handlers point to this object and must be gone before it is.
        for (const char *scheme : {"file", "http"})
            QDesktopServices::unsetUrlHandler(scheme);
    }
    void cleanup()
    {
        // Settings outlast the test that makes them and would steer the next one.
        for (const char *key : {"help/file", "help/web", "desktop/sound"})
            setSetting(key, {});
        m_opened.clear();
        closeWindowsAndBooks();
    }

    void hiddenItemsLeaveNoGap()
    {
        // Level 1 makes a group and level 2 a tile in the group before it. The hidden b must not
        // push c away from a, and the hidden group takes its visible tile d with it.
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
        // Row 1 is the third group of the menu, because hidden groups are not counted in the list.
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
            // The pointer leaves the tile and the focus is cleared, so the first picture shows it
            // neither lit nor focused. Otherwise the comparison after the next move could find no
            // difference.
            QTest::mouseMove(panel.windowHandle(), {1, 1});
            tile->clearFocus();
            const QImage idle = tile->grab().toImage();
            QTest::mouseMove(panel.windowHandle(), tile->mapTo(&panel, QPoint(20, 20)));
            QVERIFY(tile->grab().toImage() != idle);
            QTest::mouseClick(tile, Qt::LeftButton, {}, {20, 20});
            QTest::keyClick(tile, Qt::Key_Return);
            QTest::keyClick(tile, Qt::Key_Space);
            // One run each for the click, Return and Space.
            QCOMPARE(runs, enabled ? 3 : 0);
        }
    }

    void withoutTilesTheFocusStaysInTheList()
    {
        // The two menus are a group without tiles and no group at all. In both there is no tile
        // that could take the focus from the list.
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

    void aStepOfTheRoadLightsUpAndSoundsOnce()
    {
        QFile player(m_home.filePath("aplay")), played(m_home.filePath("played"));
        QVERIFY(player.open(QIODevice::WriteOnly) && played.open(QIODevice::ReadWrite));
        player.write("#!/bin/sh\necho \"$2\" >> " + played.fileName().toUtf8() + '\n');
        player.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
        player.close();
        qputenv("PATH", m_home.path().toUtf8() + ':' + qgetenv("PATH"));

        uo_choose panel({{1, "g", "一"}});
        panel.show();
        QVERIFY(QTest::qWaitForWindowActive(&panel));
        const auto *form = panel.findChild<QWidget *>("dw_2");
        const auto pointAt = [&](const char *name, int aside = 0) {
            const auto *target = form->findChild<QLabel *>(name);
            QTest::mouseMove(panel.windowHandle(), target->mapTo(&panel, target->rect().center() + QPoint(aside, 0)));
        };
        const auto lit = [&] {
            QStringList names;
            // A step counts as lit while its style sheet draws a border.
            for (const QLabel *label : form->findChildren<QLabel *>()) {
                if (label->styleSheet().contains("border"))
                    names << label->objectName();
            }
            return names.join(' ');
        };
        pointAt("st");
        QCOMPARE(lit(), "");

        // The pointer goes to a picture, straight to a text, off the steps and back, and it stirs at each place.
        const std::tuple<const char *, const char *, const char *> moves[] = {
            {"p_2", "p_2", "进货单"}, {"t_3", "t_3", "销售单"}, {"st", "", "销售单"}, {"t_3", "t_3", "销售单"}};
        int move = 0;
        for (const auto &[target, highlighted, explained] : moves) {
            // Every move gets a sound of its own, so a late or extra one can be told from the one
            // expected.
            const QByteArray sound = "sound " + QByteArray::number(++move);
            setSetting("desktop/sound", sound);
            pointAt(target);
            QCOMPARE(lit(), highlighted);
            // Off the steps the highlight goes, but the explanation of the last step stays.
            QVERIFY(form->findChild<QLabel *>("st")->text().contains(explained));
            if (*highlighted) {
                // The player is a separate process, so the test waits for the file to grow.
                // Reading moves the position on, and the next read returns only what is new.
                QTRY_VERIFY(played.size() > played.pos());
                QCOMPARE(played.readAll(), sound + '\n');
            }
            // Stirring within the same step must not play its sound again.
            pointAt(target, 2);
            QTest::qWait(100); // A sound too many would be found with the next one.
        }
        QCOMPARE(played.readAll(), "");
    }

    void theHelpButtonOpensTheHelpAndThenThePage_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("page");
        QTest::addColumn<QStringList>("opened");
        QTest::newRow("as it comes") << ""
                                     << "" << QStringList();
        QTest::newRow("with a page") << ""
                                     << "example.org/help" << QStringList("http://example.org/help");
        QTest::newRow("with a file that is missing")
            << "/lost/help.pdf"
            << "example.org" << QStringList({"file:///lost/help.pdf", "http://example.org"});
    }
    void theHelpButtonOpensTheHelpAndThenThePage()
    {
        QFETCH(QString, file);
        QFETCH(QString, page);
        setSetting("help/file", file);
        setSetting("help/web", page);
        const uo_choose panel({});
        // click works on a panel that was never shown, so no window needs to appear here.
        panel.findChild<QPushButton *>("cb_2")->click();
        QTEST(m_opened, "opened");
        QCOMPARE(liveWindow("w_help") != nullptr, file.isEmpty());
    }

    void theAboutBoxLeadsToTheHelpAndToAFolder()
    {
        openFreshBooks();
        setSetting("database/file", "/shop/books.db");
        Window *about = openWindow("w_about");
        const auto follow = [about](const char *name) {
            auto *link = about->findChild<QLabel *>(name);
            QVERIFY2(link, name);
            QTest::mouseClick(link, Qt::LeftButton, {}, {5, link->height() / 2});
        };
        follow("shl_2");
        // The link leads to the folder of the database if that is a file, and otherwise to the
        // folder of the settings, so the expected address depends on the database the tests run
        // on.
        const QString folder = database().isFile() ? "/shop" : QFileInfo(settingsFile()).path();
        QCOMPARE(m_opened, QStringList("file://" + folder));
        QVERIFY(!liveWindow("w_help"));
        follow("shl_1");
        QVERIFY(liveWindow("w_help"));
    }

    void aChosenLogoIsStoredByTheSave()
    {
        openFreshSet();
        const QString logo = m_home.filePath("店标.bmp");
        QImage picture(20, 10, QImage::Format_RGB32);
        picture.fill(Qt::red);
        QVERIFY(picture.save(logo));
        Window *details = openWindow("w_cac_set_dw");
        const auto shownAfterChoosing = [details](const QString &file) {
            // The person must be ready before b_logo is clicked, as the dialog is answered while
            // it is open. An empty name stands for leaving it with Escape.
            const Person person("QFileDialog", [&file](QWidget &window) {
                auto &dialog = static_cast<QFileDialog &>(window);
                QCOMPARE(dialog.windowTitle(), "选择LOGO图片");
                QCOMPARE(dialog.nameFilters(), QStringList({"位图文件 (*.bmp)", "JPEG (*.jpg *.jpeg)", "GIF (*.gif)"}));
                dialog.findChild<QLineEdit *>("fileNameEdit")->setText(file);
                press(file.isEmpty() ? Qt::Key_Escape : Qt::Key_Return);
            });
            details->findChild<QPushButton *>("b_logo")->click();
            return details->findChild<QLineEdit *>("logopath")->text();
        };
        QCOMPARE(shownAfterChoosing(logo), logo);
        // Leaving the dialog keeps the path chosen before.
        QCOMPARE(shownAfterChoosing({}), logo);
        // Choosing fills only the field. The table gets the path with cb_1, so closing without it
        // changes nothing there.
        QCOMPARE(database().text("select logopath from cac_set"), "");
        details->findChild<QPushButton *>("cb_1")->click();
        QCOMPARE(database().text("select logopath from cac_set"), logo);
    }
};

QTEST_MAIN(DesktopTest)
#include "test_desktop.moc"
