// runs once: it opens no database.
#include "runtime/controls/questions.h"
#include "runtime/controls/tooltipbox.h"

#include <QTest>

namespace {

// A control on the screen with the mouse pointer in its middle.
struct Control : QWidget {
    // The pointer ends at local (99, 49), the centre of a 200 by 100 rect. The tests rely on this
    // when they decide whether a tool's rectangle lies under it.
    Control()
    {
        setGeometry(200, 300, 200, 100);
        show();
        QCursor::setPos(mapToGlobal(rect().center()));
    }
    QWidget *balloon() const { return findChild<QWidget *>("gnv_tooltipbox"); }
    // A missing balloon and a hidden one both read as "none", so no test may use that word as a
    // tip text.
    QString tip() const { return balloon() && balloon()->isVisible() ? balloon()->accessibleDescription() : "none"; }
};

} // namespace

// Each slot builds its own box before its controls, so the controls are destroyed first and the
// ids start again at 1.
class TipsTest : public QObject
{
    Q_OBJECT

private slots:
    void aRefusedAddSpendsItsId()
    {
        PreparedAnswers answers;
        nvo_tooltipbox tips;
        Control control;
        QCOMPARE(tips.of_addtool(&control, ""), 1);
        // The null control is refused with -1 but still uses up id 2, which is why the next add
        // returns 3.
        QCOMPARE(tips.of_addtool(nullptr, "a"), -1);
        QCOMPARE(tips.of_addtool(&control, "b"), 3);
        QCOMPARE(answers.said(), QStringList("Cannot register object in the toolwindow control!"));
        // Removing an id that was never given out still reports 1.
        QCOMPARE(tips.of_removetool(&control, 99), 1);
    }

    void textsAreCutAtWholeCharacters()
    {
        nvo_tooltipbox tips;
        Control control;
        const QString chinese(200, u'中'), latin(300, 'a');
        // The kept lengths fit a limit of 119 bytes, with one for a Latin letter, two for 中 and
        // four for 𠮷. 59 Chinese characters take 118 and a 60th would not fit; a leading 'a' makes
        // it exactly 119. After 116 letters the last character would need 120, so it is dropped
        // whole, not split into half a surrogate pair.
        const std::pair<QString, int> cases[] = {
            {chinese.left(60), 59}, {'a' + chinese, 60}, {latin, 119}, {latin.left(116) + "𠮷", 116}};
        int id = 0;
        for (const auto &[text, kept] : cases) {
            // Earlier tools stay registered, so each pass also relies on the newest one winning.
            // The last id is used again below.
            id = tips.of_addtool(&control, text);
            tips.of_relaymsg(&control);
            QCOMPARE(control.tip(), text.left(kept));
        }
        // This path changes the visible tip without a relay and cuts at 127 characters, not bytes;
        // of_updatetiptext below keeps all 300.
        tips.of_settiptext(&control, id, chinese);
        QCOMPARE(control.tip(), chinese.left(127));
        tips.of_updatetiptext(&control, id, latin);
        QCOMPARE(control.tip(), latin);
    }

    void theNewestToolUnderThePointerShows()
    {
        nvo_tooltipbox tips;
        Control other, control;
        const auto relayed = [&] {
            tips.of_relaymsg(&control);
            return control.tip();
        };
        const int old = tips.of_addtool(&control, "old"), fresh = tips.of_addtool(&control, "new");
        tips.of_addtool(&other, "other");
        QCOMPARE(control.tip(), "none");
        QCOMPARE(relayed(), "new");
        tips.of_removetool(&other, fresh); // The id belongs to another control.
        QCOMPARE(control.tip(), "new");
        // A key press hides the tip, and a later change of layout must not bring it back; that
        // takes another relay.
        QTest::keyClick(&control, Qt::Key_A);
        tips.of_setmaxwidth(100);
        QCOMPARE(control.tip(), "none");

        QCOMPARE(relayed(), "new");
        // The new rectangle misses the pointer, so the tip goes at once, but the older tool waits
        // for the next relay.
        tips.of_settoolrect(&control, fresh, {0, 0, 10, 10});
        QCOMPARE(control.tip(), "none");
        QCOMPARE(relayed(), "old");
        tips.of_removetool(&control, old);
        QCOMPARE(control.tip(), "none");
        QCOMPARE(relayed(), "none");
        tips.of_addtool(&control, "covered");
        // An empty newest tool hides the one beneath it instead of letting it show through.
        tips.of_addtool(&control, "");
        QCOMPARE(relayed(), "none");
    }

    void aTrackedTipFollowsItsPosition()
    {
        nvo_tooltipbox tips;
        Control control;
        const int id = tips.of_addtool(&control, "tracked");
        // On a relay this newer tool would win, so the checks below prove that tracking overrides
        // the pointer and key presses.
        tips.of_addtool(&control, "newer");
        tips.of_settrackposition(300, 300);
        tips.of_trackactivate(&control, id, true);
        QCOMPARE(control.tip(), "tracked");
        const QPoint before = control.balloon()->pos();
        tips.of_settrackposition(310, 320);
        QCOMPARE(control.balloon()->pos(), before + QPoint(10, 20));
        QTest::keyClick(&control, Qt::Key_A);
        tips.of_relaymsg(&control);
        QCOMPARE(control.tip(), "tracked");
        tips.of_trackactivate(&control, id, std::nullopt);
        QCOMPARE(control.tip(), "none");
    }

    void toolsEndWithTheirControl()
    {
        nvo_tooltipbox tips;
        // emplace destroys the old control and builds the next in the same storage, so a tool
        // remembered by address alone would wrongly reappear.
        std::optional<Control> control(std::in_place);
        tips.of_trackactivate(&*control, tips.of_addtool(&*control, "closed"), true);
        control.emplace(); // The new control has the address of the old one.
        tips.of_relaymsg(&*control);
        QCOMPARE(control->tip(), "none");
        tips.of_addtool(&*control, "open");
        tips.of_relaymsg(&*control);
        QCOMPARE(control->tip(), "open");
    }

    void theBalloonHasTheServicesLook()
    {
        nvo_tooltipbox tips;
        Control control;
        tips.of_addtool(&control, "one two three four five six seven");
        tips.of_relaymsg(&control);
        const QWidget *balloon = control.balloon();
        const QSize plain = balloon->size();
        tips.of_setmaxwidth(60);
        QVERIFY(balloon->width() < plain.width() / 2 && balloon->height() > plain.height());
        // Zero lifts the width limit; otherwise wrapped text alone could make the balloon taller
        // than plain.
        tips.of_setmaxwidth(0);
        tips.of_settitle(Balloon::Warning, "title");
        QVERIFY(balloon->height() > plain.height());

        QFont large;
        large.setPixelSize(40);
        tips.of_setfont(large);
        QCOMPARE(tips.of_getfont(), large);
        QVERIFY(balloon->width() > plain.width());
        tips.of_setbkcolor(Qt::green);
        tips.of_settextcolor(Qt::blue);
        const QImage picture = control.balloon()->grab().toImage();
        // Smoothed glyph edges blend the two colours, so the test asks only that pure green and
        // pure blue occur somewhere.
        QSet<QRgb> colors;
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x)
                colors << picture.pixel(x, y);
        }
        QVERIFY(colors.contains(qRgb(0, 255, 0)) && colors.contains(qRgb(0, 0, 255)));
    }
};

QTEST_MAIN(TipsTest)
#include "test_tips.moc"
