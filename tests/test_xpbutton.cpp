// uses: system
// runs once: it opens no database.
#include "system/widgets/uo_xpbutton.h"

#include <QApplication>
#include <QPainter>
#include <QSignalSpy>
#include <QStyle>
#include <QTemporaryDir>
#include <QTest>
#include <QTextDocumentFragment>
#include <QToolTip>

// The place of a colour in this list is the number of the cell painted with it. Yellow, black and
// white are left out, so the background, the frame and the caption can be told from a cell.
static const QList<QColor> CellColours = {Qt::red, Qt::green, Qt::blue, Qt::cyan, Qt::magenta};
static const QColor Background = Qt::yellow;
// This equals what indexOf gives for a missing colour, and value() falls back to the background
// with it.
static constexpr int Flat = -1;

class ButtonTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    std::optional<QWidget> m_window;

    // A file of the same name is overwritten, so init() also restores a skin that a test has
    // redrawn or removed.
    void drawSkin(const QString &name, QSize cell, int cells = 5)
    {
        QImage bitmap(cells * cell.width(), cell.height(), QImage::Format_RGB32);
        for (int i = 0; i < cells; ++i)
            QPainter(&bitmap).fillRect(QRect({i * cell.width(), 0}, cell), CellColours[i]);
        QVERIFY(bitmap.save(m_folder.filePath(name + ".bmp")));
    }

    // Each pixel of this skin holds its own x as red and its own y as green.
    void drawCoordinates()
    {
        QImage bitmap(200, 29, QImage::Format_RGB32);
        for (int x = 0; x < bitmap.width(); ++x) {
            for (int y = 0; y < bitmap.height(); ++y)
                bitmap.setPixel(x, y, qRgb(x, y, 0));
        }
        QVERIFY(bitmap.save(m_folder.filePath("xp_button.bmp")));
    }

    ButtonLook inFolder(ButtonLook look) const
    {
        look.skinFolder = m_folder.path();
        if (!look.il_backcolor.isValid())
            look.il_backcolor = Background;
        return look;
    }

    uo_xpbutton *place(const ButtonLook &look, const QString &caption = {}, QSize size = {100, 29})
    {
        auto *button = new uo_xpbutton(caption, inFolder(look), &*m_window);
        button->setGeometry({{50, 50}, size});
        button->show();
        return button;
    }

    // The mouse works through the window, so that Qt sends the button what a real mouse would.
    void moveMouse(QPoint inButton) { QTest::mouseMove(m_window->windowHandle(), inButton + QPoint(50, 50)); }
    void mouse(QTest::MouseAction action, QPoint inButton)
    {
        moveMouse(inButton);
        QTest::mouseEvent(action, m_window->windowHandle(), Qt::LeftButton, {}, inButton + QPoint(50, 50));
    }

    // The states are h for hot, p for pressed, l for latched and d for disabled.
    void bringInto(uo_xpbutton *button, const QString &states)
    {
        // Mouse and key must reach the button while it is enabled, so disabling comes last. The
        // space key is not released, which keeps the button pressed.
        if (states.contains('h'))
            moveMouse({10, 10});
        if (states.contains('p'))
            QTest::keyPress(button, Qt::Key_Space);
        button->of_setdown(states.contains('l'));
        button->setDisabled(states.contains('d'));
    }

    static QColor pixel(QWidget *button, int x, int y) { return button->grab().toImage().pixelColor(x, y); }
    // The point (2, 10) lies left of the caption and away from the corners, so it shows the plain
    // cell; -1 means a colour of no cell.
    static int cellOf(QWidget *button) { return int(CellColours.indexOf(pixel(button, 2, 10))); }

    static QRect areaOf(const QColor &colour, QWidget *button)
    {
        // The result is the smallest rectangle around the exact colour, invalid if it does not
        // occur. A missing corner pixel does not make it smaller.
        const QImage shown = button->grab().toImage();
        QRect area;
        for (int x = 0; x < shown.width(); ++x) {
            for (int y = 0; y < shown.height(); ++y) {
                if (shown.pixelColor(x, y) == colour)
                    area |= QRect(x, y, 1, 1);
            }
        }
        return area;
    }

    void pointAt(QPoint inButton)
    {
        QCursor::setPos(m_window->mapToGlobal(inButton + QPoint(50, 50)));
        QCoreApplication::processEvents();
        moveMouse(inButton);
    }

    // The first word tells which kind of tip is up. The plain text is turned back from HTML, so
    // that a tag shown literally compares as it was given.
    QString shownTip() const
    {
        if (const auto *balloon = m_window->findChild<QWidget *>("uo_tooltip"); balloon && balloon->isVisible())
            return "balloon " + balloon->accessibleDescription();
        return QToolTip::isVisible() ? "plain " + QTextDocumentFragment::fromHtml(QToolTip::text()).toPlainText() : "";
    }

    // The wait outlasts the style's delay by 200 ms, so that a missing tip is not merely a late
    // one.
    void rest() const { QTest::qWait(m_window->style()->styleHint(QStyle::SH_ToolTip_WakeUpDelay) + 200); }

private slots:
    void init()
    {
        drawSkin("RESOURCE_XP_Platinum", {18, 21});
        drawSkin("xp_button", {40, 29});
        drawSkin("xp_buttonDevoir", {33, 24});
        drawSkin("xp_Cotabbtn", {10, 10}); // It is scaled to its cells of 99 by 22.
        drawSkin("xp_toolbar", {39, 37}, 3);
        m_window.emplace();
        QFont sharp = m_window->font();
        // Smoothed letters would consist of mixed colours, and areaOf() finds exact black or
        // white.
        sharp.setStyleStrategy(QFont::NoAntialias);
        m_window->setFont(sharp);
        m_window->resize(300, 200);
        m_window->show();
        // Key and focus tests need the active window. The mouse then goes to (30, 30) in the
        // window, outside the buttons, so that none starts hot.
        QVERIFY(QTest::qWaitForWindowActive(&*m_window));
        moveMouse({-20, -20});
    }
    void cleanup() { m_window.reset(); }

    void theStateChoosesCellAndCaptionColour_data()
    {
        QTest::addColumn<int>("skin");
        QTest::addColumn<QString>("states");
        QTest::addColumn<int>("cell");
        QTest::addColumn<bool>("white");
        // In skin 5 pressed wins over hot, hot over the fifth cell, and disabled over hot and the
        // fifth cell. In skin 11 the latch wins over pressed, and an idle button is flat. The 5 is
        // no state but asks for the fifth cell.
        const std::tuple<int, const char *, int, bool> cases[] = {
            {5, "", 0, false},     {5, "p", 1, false},      {5, "h", 3, true},     {5, "5", 4, true},
            {5, "5h", 3, true},    {5, "hp", 1, true},      {5, "l", 0, false},    {5, "5hd", 2, false},
            {1, "h", 3, false},    {8, "5", 4, false},      {8, "h", 3, true},     {10, "h", 3, true},
            {10, "hp", 1, false},  {11, "", Flat, false},   {11, "h", 0, false},   {11, "hp", 1, false},
            {11, "lhp", 2, false}, {11, "ld", Flat, false}, {9, "h", Flat, false}, {6, "", Flat, false},
            {0, "p", Flat, false}, {12, "", Flat, false},
        };
        for (const auto &[skin, states, cell, white] : cases)
            QTest::addRow("skin %d %s", skin, states) << skin << states << cell << white;
    }
    void theStateChoosesCellAndCaptionColour()
    {
        QFETCH(int, skin);
        QFETCH(QString, states);
        QFETCH(int, cell);
        QFETCH(bool, white);
        uo_xpbutton *button = place({.ii_skin = skin, .fifthCell = states.contains('5')}, "HH");
        QPalette colours = button->palette();
        // The flat look draws an edge in the light colour of the palette. Grey keeps that edge
        // from being taken for a white caption.
        colours.setColor(QPalette::Light, Qt::lightGray);
        button->setPalette(colours);
        bringInto(button, states);
        QCOMPARE(pixel(button, 2, 10), CellColours.value(cell, Background));
        QCOMPARE(areaOf(Qt::white, button).isValid(), white);
        QCOMPARE(areaOf(Qt::black, button).isValid(), !white && button->isEnabled());
    }

    void theFlatLookRisesAndSinks()
    {
        uo_xpbutton *button = place({.ii_skin = 9});
        const QColor light = button->palette().light().color().rgb(), dark = button->palette().dark().color().rgb();
        // The mouse still rests on the button when the key goes down later, so the pressed look is
        // seen to win.
        const auto edges = [&] { return QList{pixel(button, 50, 0), pixel(button, 50, 28)}; };
        QCOMPARE(edges(), QList({Background, Background}));
        bringInto(button, "h");
        QCOMPARE(edges(), QList({light, dark}));
        bringInto(button, "p");
        QCOMPARE(edges(), QList({dark, light}));
    }

    void aSkinIsReadOnceAndAMissingOneIsFlat()
    {
        uo_xpbutton *button = place({.ii_skin = 5}, "HH");
        QVERIFY(QFile::remove(m_folder.filePath("xp_button.bmp")));
        // The new size forces a new painting, which must work from the picture in memory. The new
        // look below finds no file and falls back to the flat look with its caption.
        button->resize(120, 40);
        QCOMPARE(cellOf(button), 0);
        button->of_setskin(inFolder({.ii_skin = 5, .fifthCell = true}));
        QCOMPARE(pixel(button, 2, 10), Background);
        QVERIFY(areaOf(Qt::black, button).isValid());
    }

    void theInsideIsTiledAndTheEdgesKeepTheirSize()
    {
        drawCoordinates();
        // Three pixels at each side keep their size. The 34 columns between them repeat: x = 71 is
        // 3 + 2 * 34 and shows column 3 again. Rows are stretched: at a height of 52 the 23 inner
        // rows fill 46, so y = 23 shows row 3 + 20 / 2 = 13. At a height of 16 the inside is cut
        // off but the left edge is squeezed. On 4 by 4 pixels the sides overlap, and right and
        // bottom win.
        const struct {
            QSize size;
            QPoint onButton, inSkin;
        } cases[] = {
            {{100, 29}, {2, 10}, {2, 10}},   {{100, 29}, {3, 10}, {3, 10}},   {{100, 29}, {36, 10}, {36, 10}},
            {{100, 29}, {37, 10}, {3, 10}},  {{100, 29}, {71, 0}, {3, 0}},    {{100, 29}, {96, 28}, {28, 28}},
            {{100, 29}, {97, 10}, {37, 10}}, {{100, 52}, {98, 50}, {38, 27}}, {{100, 52}, {40, 48}, {6, 25}},
            {{100, 52}, {40, 23}, {6, 13}},  {{100, 16}, {40, 12}, {6, 12}},  {{100, 16}, {1, 12}, {1, 24}},
            {{20, 29}, {17, 10}, {37, 10}},  {{4, 4}, {1, 1}, {37, 26}},
        };
        uo_xpbutton *button = place({.ii_skin = 5});
        for (const auto &[size, onButton, inSkin] : cases) {
            button->resize(size);
            const QColor shown = pixel(button, onButton.x(), onButton.y());
            QCOMPARE(QPoint(shown.red(), shown.green()), inSkin);
        }
    }

    void cornersTakeTheBackgroundUnlessItIsBlack()
    {
        uo_xpbutton *button = place({.ii_skin = 5, .fifthCell = true});
        for (const QPoint corner : {QPoint(0, 0), {99, 0}, {0, 28}, {99, 28}})
            QCOMPARE(pixel(button, corner.x(), corner.y()), Background);
        QCOMPARE(pixel(button, 1, 0), CellColours[4]);
        button->of_setskin(inFolder({.ii_skin = 10})); // It keeps the corners of the skin before.
        QCOMPARE(pixel(button, 0, 0), Background);
        button->of_setskin(inFolder({.ii_skin = 40, .il_backcolor = Qt::black})); // It keeps the whole skin.
        QCOMPARE(pixel(button, 0, 0), CellColours[0]);
    }

    void aSkinWithAColourTableTakesTheWindowsGreys()
    {
        QImage bitmap(90, 21, QImage::Format_Indexed8);
        // The grey 128 and the magenta of entry 0 are replaced by the dark and the button colour
        // of the palette; the third entry passes unchanged.
        bitmap.setColorTable({qRgb(255, 0, 255), qRgb(128, 128, 128), qRgb(1, 2, 3)});
        bitmap.fill(0);
        bitmap.setPixel(1, 1, 1);
        bitmap.setPixel(2, 2, 2);
        QVERIFY(bitmap.save(m_folder.filePath("RESOURCE_XP_blue.bmp")));
        uo_xpbutton *button = place({.ii_skin = 4});
        QCOMPARE(pixel(button, 1, 1).rgb(), button->palette().dark().color().rgb());
        QCOMPARE(pixel(button, 2, 2), QColor(1, 2, 3));
        QCOMPARE(pixel(button, 3, 3).rgb(), button->palette().button().color().rgb());
    }

    void thePictureStandsBesideTheCaptionOrInTheMiddle()
    {
        QImage picture(16, 16, QImage::Format_RGB32);
        picture.fill(Qt::darkGreen);
        picture.setPixelColor(0, 0, Qt::darkRed);
        const QString bitmap = m_folder.filePath("picture.BMP"), icon = m_folder.filePath("picture.ico");
        QVERIFY(picture.save(bitmap) && picture.save(icon));
        // Beside a caption both sizes are centred at x = 14: 6 + 8 and 4 + 10. Without a caption
        // the picture stands at (80 - 16) / 2 = 32. Pressing moves it one pixel right and down. A
        // disabled button or a name without a picture shows no dark green.
        const struct {
            QString name, caption, states;
            int size;
            QRect area;
        } cases[] = {
            {bitmap, "HH", "", 16, {6, 5, 16, 16}},
            {bitmap, "HH", "p", 16, {7, 6, 16, 16}},
            {bitmap, "", "", 16, {32, 5, 16, 16}},
            {icon, "HH", "", 20, {4, 3, 20, 20}},
            {bitmap, "HH", "d", 16, {}},
            {"missing.bmp", "HH", "", 16, {}},
            {"Save!", "HH", "", 16, {}},
        };
        for (const auto &[name, caption, states, size, area] : cases) {
            uo_xpbutton *button = place({.ii_skin = 9, .is_picture = name, .ii_picturesize = size}, caption, {80, 24});
            bringInto(button, states);
            QCOMPARE(areaOf(Qt::darkGreen, button), area);
            QCOMPARE(areaOf(Qt::darkRed, button).isValid(), name == icon); // A bitmap's first colour is transparent.
        }
        // The caption is measured without a picture first, so the test needs no knowledge of the
        // font. A picture of 17 shifts it by 10.
        const QRect alone = areaOf(Qt::black, place({.ii_skin = 9}, "HH"));
        uo_xpbutton *button = place({.ii_skin = 9, .is_picture = bitmap, .ii_picturesize = 17}, "HH");
        QCOMPARE(areaOf(Qt::black, button), alone.translated(10, 0));
        bringInto(button, "p");
        QCOMPARE(areaOf(Qt::black, button), alone.translated(11, 1));
    }

    void theFocusFrameNeedsItsFlagOrSkinOne()
    {
        for (const auto &[skin, flag, framed] : {std::tuple{5, true, true}, {5, false, false}, {1, false, true}}) {
            uo_xpbutton *button = place({.ii_skin = skin, .ib_focusrect = flag});
            button->setFocus();
            // Without a caption the frame is the one black thing. It keeps four pixels from each
            // edge: 4 + 92 = 96 and 4 + 21 = 25.
            QCOMPARE(areaOf(Qt::black, button), framed ? QRect(4, 4, 92, 21) : QRect());
            button->clearFocus();
            QCOMPARE(areaOf(Qt::black, button), QRect());
        }
    }

    void aClickBeginsAndEndsOnTheButton()
    {
        uo_xpbutton *button = place({.ii_skin = 5});
        const QSignalSpy clicks(button, &QAbstractButton::clicked);
        const QPoint on(10, 10), off(100, 10);
        mouse(QTest::MousePress, on);
        QVERIFY(button->hasFocus());
        QCOMPARE(cellOf(button), 1);
        // Another key must not turn the press into a click. Neither the release outside nor the
        // press outside that follows may count as one.
        QTest::keyClick(button, Qt::Key_A);
        moveMouse(off);
        QCOMPARE(cellOf(button), 0);
        mouse(QTest::MouseRelease, off);
        mouse(QTest::MousePress, off);
        mouse(QTest::MouseRelease, on);
        QCOMPARE(clicks.size(), 0);

        mouse(QTest::MousePress, on);
        moveMouse(off);
        mouse(QTest::MouseRelease, on);
        QCOMPARE(clicks.size(), 1);
        // After the click the button looks idle although the mouse is on it; the next move makes
        // it hot.
        QCOMPARE(cellOf(button), 0);
        moveMouse({11, 10});
        QCOMPARE(cellOf(button), 3);
        moveMouse(off);
        QCOMPARE(cellOf(button), 0);
    }

    void spaceAndEnterClickOnceWhenTheyAreReleased()
    {
        uo_xpbutton *button = place({.ii_skin = 5});
        for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter}) {
            const QSignalSpy clicks(button, &QAbstractButton::clicked);
            QTest::keyRelease(button, key); // The key went down in the box before the button.
            QTest::keyPress(button, key);
            // A held key sends repeated releases and presses; the button must stay down through
            // them and click at the real release.
            for (const bool press : {false, true})
                QTest::simulateEvent(button, press, key, {}, {}, /* repeat */ true);
            QCOMPARE(cellOf(button), 1);
            QCOMPARE(clicks.size(), 0);
            QTest::keyRelease(button, key);
            QCOMPARE(clicks.size(), 1);
        }
    }

    void aRestingMouseGetsTheTipOfItsStyle()
    {
        uo_xpbutton *button = place({});
        for (const auto &[style, tip] : {std::pair{1, "plain <b>保存</b>"}, {2, "balloon <b>保存</b>"}, {3, ""}}) {
            button->of_setskin({.ii_tipstyle = style, .tipText = "<b>保存</b>"});
            pointAt({10, 10});
            button->resize(button->width() + 30, 29); // The tip covers the new part too.
            pointAt({button->width() - 5, 10});
            rest();
            QTRY_COMPARE(shownTip(), tip);
            pointAt({0, 20}); // The mouse crosses the button on its way out.
            pointAt({-20, -20});
            // A balloon must be gone at once, while a plain tip may take up to three seconds.
            QVERIFY(!shownTip().startsWith("balloon"));
            QTRY_COMPARE_WITH_TIMEOUT(shownTip(), "", 3000);
        }
    }

    void aClickKeepsTheTipAway()
    {
        place({.ii_tipstyle = 2, .tipText = "保存"});
        pointAt({10, 10});
        // The click comes before the delay has run out, so the tip that was on its way must not
        // appear.
        mouse(QTest::MouseClick, {10, 10});
        rest();
        QCOMPARE(shownTip(), "");
    }

    void theNewestToolUnderThePointerIsShown()
    {
        uo_xpbutton *control = place({});
        uo_tooltip tip(uo_tooltip::BalloonTip);
        QCOMPARE(tip.of_addtool(control, QString(40, u'中')), 0);
        QCOMPARE(tip.of_addtool(nullptr, "none"), -1);
        // A tool keeps the area its control had when it was added: the narrow one ends at 50, so x
        // = 70 finds the older tool and x = 20 the newer. Of the 40 characters 39 are shown.
        control->resize(50, 29);
        QCOMPARE(tip.of_addtool(control, "narrow"), 2);
        control->resize(100, 29);
        for (const auto &[x, text] : {std::pair{70, QString(39, u'中')}, {20, "narrow"}}) {
            pointAt({x, 10});
            tip.of_relaymsg(control);
            QTRY_COMPARE(shownTip(), "balloon " + text);
        }
        tip.of_addtool(control, "");
        tip.of_relaymsg(control);
        QTRY_COMPARE_WITH_TIMEOUT(shownTip(), "", 3000);

        // The control dies while its tip is still waiting; the tip object outlives it and must
        // show nothing.
        tip.of_addtool(control, "gone");
        tip.of_relaymsg(control);
        delete control;
        rest();
        QCOMPARE(shownTip(), "");
    }
};

QTEST_MAIN(ButtonTest)
#include "test_xpbutton.moc"
