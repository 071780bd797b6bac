// runs once: it opens no database.
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QCalendarWidget>
#include <QClipboard>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>

namespace {

// Drives a date box with simulated keys, clicks, pastes and input method events, then compares its
// text, value, change reports and refusal messages with what is expected. Most tests build a
// Sheet, which starts at Afternoon with the cursor in the year, and send it a string of key signs
// through type(). The typing is then settled by Return, Tab, a focus change or a direct call of
// takeTyping(), and a date that is refused leaves the starting value in place. Tests that check
// refusal messages create PreparedAnswers before the typing and read the messages with said().
const QDateTime Afternoon({2026, 3, 31}, {15, 40, 12});

// An active window whose date box has the focus and holds Afternoon.
struct Sheet : QWidget {
    // This must stay declared before box, because members are initialised in declaration order and
    // box is made by a call on picker.
    nvo_comctl_datetime picker;
    DateBox *box;
    // This gives the focus somewhere to go when it leaves the box. It is created after the box, so
    // Tab leads from the box to it.
    QLineEdit *next = new QLineEdit(this);

    explicit Sheet(DateBox::Styles styles = DateBox::ShortDate)
        : box(picker.of_create(this, styles, {400, 40, 150, 28}))
    {
        box->of_setvalue(Afternoon);
        resize(600, 100);
        show();
        activateWindow();
        // Keyboard focus exists only in an active window. The run stops here because the later
        // checks on focus and on leaving the box would mean nothing.
        if (!QTest::qWaitForWindowActive(this))
            qFatal("the window stays inactive");
        // setFocus() does nothing on a widget that already has the focus. Moving away first makes
        // sure that the box receives a focus event with the Tab reason.
        next->setFocus();
        box->setFocus(Qt::TabFocusReason);
    }

    // "*" stands for Ctrl+A and "#" for a click on the month, and the table has the other special keys.
    void type(const QString &keys) const
    {
        // A sign that is neither here nor "*" or "#" is typed as itself, so "2026←1" means four
        // digits, the Left key and a digit.
        static const QHash<QChar, Qt::Key> special = {{u'<', Qt::Key_Backspace}, {u'^', Qt::Key_Up},
                                                      {u'←', Qt::Key_Left},      {u'→', Qt::Key_Right},
                                                      {u'⇤', Qt::Key_Home},      {u'⇥', Qt::Key_End}};
        for (const QChar key : keys) {
            if (key == '*')
                box->findChild<QLineEdit *>()->selectAll();
            else if (key == '#')
                clickMonth();
            else if (special.contains(key))
                QTest::keyClick(box, special[key]);
            else
                QTest::keyClicks(box, key);
        }
    }

    void clickMonth() const
    {
        auto *line = box->findChild<QLineEdit *>();
        // In "2026-03-31" the text "2026-0" ends between the two digits of the month, so a point
        // two pixels further on still lies in the month. This holds only while the box shows a
        // four-digit year first.
        QTest::mouseClick(line, Qt::LeftButton, {}, {line->fontMetrics().horizontalAdvance("2026-0") + 2, 10});
    }

    QCalendarWidget *openCalendar() const
    {
        // The point lies 8 pixels from the right edge at half height, where the box has its
        // drop-down button.
        QTest::mouseClick(box, Qt::LeftButton, {}, {box->width() - 8, box->height() / 2});
        return box->calendarWidget();
    }
};

} // namespace

// QtTest runs each private slot as a test, and a slot ending in _data fills the table for the slot
// it is named after.
class DateBoxTest : public QObject
{
    Q_OBJECT

private slots:
    void theCalendarSpeaksChineseOnAnyMachine()
    {
        // The default locale belongs to the whole process. The guard puts it back even when a
        // failed check leaves the test early.
        const auto restore = qScopeGuard([before = QLocale()] { QLocale::setDefault(before); });
        QLocale::setDefault(QLocale(QLocale::German));
        DateBox box;
        box.setDate(QDate(2024, 3, 5));
        const QCalendarWidget *calendar = box.calendarWidget();
        QCOMPARE(calendar->findChild<QAbstractButton *>("qt_calendar_monthbutton")->text(), "三月");
        // Row 0 of the calendar's model holds the weekday names. Only the first sign is compared,
        // so it does not matter with which day the week begins.
        const QString firstDay = calendar->findChild<QAbstractItemView *>()->model()->index(0, 0).data().toString();
        QVERIFY2(firstDay.startsWith("周"), qPrintable(firstDay));
    }

    void typingIsTakenOrRefused_data()
    {
        QTest::addColumn<QString>("keys");
        QTest::addColumn<QString>("day"); // empty when the keys are refused
        // The refusals cover days and months that do not exist (2026 is no leap year, so 20260229
        // fails), parts that are zero, years of two digits as in 25-3-5, too few digits (202), too
        // many (202603311) and a letter among the digits.
        for (const char *keys :
             {"20260231",  "20261301",   "20260229",    "20260431",  "20260001", "20260100", "2026-2-30",
              "2026-21-5", "2026-0-5",   "2026-1-0",    "25-3-5",    "202",      "09990101", "202603311",
              "2026o215",  "261225",     "260105",      "20261",     "2026115",  "260105 ",  "20261-5",
              "26 1 5",    "2026 1 1 5", "#2026-13-12", "#20260230", "→→2026",   "#2026121"})
            QTest::newRow(keys) << keys << "";
        const auto taken = [](const char *keys, const char *day) { QTest::newRow(keys) << keys << day; };
        taken("20280229", "2028-02-29");
        // A year alone keeps the month and day that were there, so 2026-03-31 becomes 2025-03-31.
        taken("2025", "2025-03-31");
        taken("2026-1-5", "2026-01-05");
        taken("2026-01-05", "2026-01-05");
        taken("*20260215", "2026-02-15");
        // The two Backspaces take back the impossible 31, and 28 takes its place.
        taken("20260231<<28", "2026-02-28");
        // February has no 31, and the expected 04 is one step up from the 3 typed first.
        taken("20260231^", "2026-02-04");
        taken("99991231", "9999-12-31");
        taken("2026 1 15", "2026-01-15");
        taken("2026 01 5 ", "2026-01-05");
        taken(" 20260115 ", "2026-01-15");
        taken("2026011<25", "2026-01-25");
        taken("20260115<<5", "2026-01-05");
        taken("20260115<<-<27", "2026-01-27");
        taken("#-<2026-12-3", "2026-12-03");
        taken("⇥<^5", "2026-03-05");
        taken("→→25", "2026-03-25");
        // Two Rights reach the day and the other two change nothing, so 25 is the day. One Left
        // leads to the month for the 1, and the next three stop at the year for 2025.
        taken("→→→→25←1←←←2025", "2025-01-25");
        taken("⇥5⇤2025", "2025-03-05");
        taken("20260231⇥28", "2026-02-28");
        taken("→1→5", "2026-01-05");
        taken("→0115", "2026-01-15");
        // Without separators the six digits fill year 2612, month 2 and day 5. Home and 2026 then
        // replace just the year, which gives 2026-02-05.
        taken("261225⇤2026", "2026-02-05");
        // A complete date may be typed from the clicked month as well, and it replaces all three
        // parts.
        taken("#2027-12-13", "2027-12-13");
        taken("#20271213", "2027-12-13");
        taken("→→2027/12/13", "2027-12-13");
        taken("→→20270105 ", "2027-01-05");
        // Two digits after the click change the month alone. December has 31 days too, so the day
        // stays.
        taken("#12", "2026-12-31");
    }
    void typingIsTakenOrRefused()
    {
        QFETCH(QString, keys);
        QFETCH(QString, day);
        // The message quotes the keys as they were typed. "#" and "→" are taken out because they
        // move the cursor and leave no text.
        const QStringList refusal = {"“" + QString(keys).remove(QRegularExpression("[#→]")) +
                                     "”不是有效的日期，请重新输入!"};
        // Typing is settled in three ways, each on a fresh Sheet. Key_unknown is a marker for the
        // call of takeTypingIn() and is not pressed.
        for (const Qt::Key end : {Qt::Key_Return, Qt::Key_Tab, Qt::Key_unknown}) {
            PreparedAnswers answers;
            Sheet sheet;
            sheet.type(keys);
            if (end == Qt::Key_unknown) // A shortcut leaves the focus where it is.
                QCOMPARE(takeTypingIn(&sheet), !day.isEmpty());
            else
                QTest::keyClick(sheet.box, end);
            QCOMPARE(answers.said(), day.isEmpty() ? refusal : QStringList());
            QCOMPARE(sheet.box->text(), day.isEmpty() ? "2026-03-31" : day);
            // The box shows no time here, yet 15:40:12 must survive both a new date and a refusal.
            QCOMPARE(sheet.box->of_getvalue().toString("yyyy-MM-dd HH:mm:ss"), sheet.box->text() + " 15:40:12");
            // Return passes the focus on after a good date and keeps it in the box after a
            // refusal, so that the user can type again.
            if (end == Qt::Key_Return)
                QCOMPARE(sheet.box->hasFocus(), day.isEmpty());
            // A box without the focus must not keep a part of its date highlighted.
            if (!sheet.box->hasFocus())
                QCOMPARE(sheet.box->findChild<QLineEdit *>()->selectedText(), "");
        }
    }

    // A slip is a wrong key, one too many or two that are swapped. It is noticed at once or one key later.
    void aSlipThatBackspaceCorrectsIsForgotten_data()
    {
        QTest::addColumn<QString>("start");
        QTest::addColumn<QString>("format");
        // Three starting points and five formats give 15 rows: a whole date has to work from the
        // year, from the clicked month and from the day.
        for (const QString start : {"", "#", "→→"}) {
            for (const QString format : {"yyyyMMdd", "yyyy-MM-dd", "yyyy-M-d", "yyyy M d", "yyyy/M/d"})
                QTest::addRow("%s%s", qPrintable(start), qPrintable(format)) << start << format;
        }
    }
    void aSlipThatBackspaceCorrectsIsForgotten()
    {
        QFETCH(QString, start);
        QFETCH(QString, format);
        PreparedAnswers answers;
        const Sheet sheet;
        // Failures are collected and compared at the end, so one run lists every key sequence that
        // gave a wrong date.
        QStringList wrong;
        int refused = 0;
        const auto check = [&](const QString &keys, QDate meant) {
            // One Sheet serves all sequences, so each begins with the same value and with a new
            // entry into the box. Otherwise the cursor and the date of the previous sequence would
            // influence the next.
            sheet.box->of_setvalue(Afternoon);
            sheet.next->setFocus();
            sheet.box->setFocus(Qt::TabFocusReason);
            sheet.type(start + keys);
            if (!sheet.box->takeTyping())
                ++refused;
            else if (sheet.box->date() != meant)
                wrong << keys + " gives " + sheet.box->text();
        };
        // Steps of 37 days change the day and the month together. The twelve dates run from
        // 2025-11-29 to 2027-01-10 and so include months and days of one and of two digits.
        for (int i = 0; i < 12; ++i) {
            const QDate meant = QDate(2025, 11, 29).addDays(i * 37);
            const QString keys = meant.toString(format);
            for (int at = 0; at < keys.size(); ++at) {
                const QString before = keys.left(at), key = keys.mid(at, 1), rest = keys.mid(at);
                // The wrong key is the right digit raised by i, so 8 becomes 1 when i is 3. A
                // separator counts as 0 and is replaced by a digit. At the end of the keys next is
                // empty, and one Backspace fewer is sent.
                const QString slip = QString::number((key.toInt() + i) % 10), next = keys.mid(at + 1, 1);
                // For i = 1 the date is 2026-01-05. With yyyyMMdd and at = 5 the four calls type
                // 202602<105, 2026020<<105, 2026011<05 and 2026001<<105.
                check(before + slip + '<' + rest, meant);
                check(before + slip + next + QString(1 + next.size(), '<') + rest, meant);
                check(before + key + key + '<' + rest.mid(1), meant);
                check(before + next + key + QString(1 + next.size(), '<') + rest, meant);
            }
        }
        QCOMPARE(wrong, QStringList());
        QCOMPARE(refused, 0);
    }

    void theArrowsGoOnFromAClick()
    {
        Sheet sheet;
        sheet.clickMonth();
        QCOMPARE(sheet.box->findChild<QLineEdit *>()->selectedText(), "03");
        // The first Right leads from the month to the day and the second finds nothing further, so
        // 25 replaces the 31.
        sheet.type("→→25");
        QVERIFY(sheet.box->takeTyping());
        QCOMPARE(sheet.box->text(), "2026-03-25");
    }

    void aClickOnTheFrameSelectsWhatLiesBesideIt()
    {
        Sheet sheet;
        const QLineEdit *line = sheet.box->findChild<QLineEdit *>();
        // The click goes to the box and not to its line edit, so the line edit's own offset is
        // added. "2026-03-3" ends between the two digits of the day.
        const int day = line->x() + line->fontMetrics().horizontalAdvance("2026-03-3");
        // These are the topmost and the bottommost row of pixels in the box.
        for (const int y : {0, sheet.box->height() - 1}) {
            QTest::mouseClick(sheet.box, Qt::LeftButton, {}, {day, y});
            QCOMPARE(sheet.box->date(), Afternoon.date());
            QCOMPARE(line->selectedText(), "31");
        }
    }

    void goingElsewhereDoesNotExcuseTheYear()
    {
        // Each sequence begins with a year of two digits and then moves on by an arrow, End, a
        // click, Up or a correction of the day. None of these may turn 26 into a finished year.
        for (const QString keys : {"26→", "26⇥", "26#", "261225←", "261225#", "261225^", "261225<6"}) {
            PreparedAnswers answers;
            Sheet sheet;
            sheet.type(keys);
            QVERIFY2(!sheet.box->takeTyping(), qPrintable(keys));
            QVERIFY2(answers.said().value(0).startsWith("“26"), qPrintable(keys));
            QCOMPARE(sheet.box->text(), "2026-03-31");
        }
    }

    void aDateIsPastedWithoutItsLineEnd()
    {
        Sheet sheet;
        // Everything is selected first, so the pasted text replaces the old date instead of
        // joining it.
        sheet.type("*");
        QGuiApplication::clipboard()->setText("2025-01-15\r\n");
        QTest::keyClick(sheet.box, Qt::Key_V, Qt::ControlModifier);
        QVERIFY(sheet.box->takeTyping());
        QCOMPARE(f_getdate(sheet.box), "2025/01/15");
    }

    void anInputMethodMayTypeTheDate()
    {
        PreparedAnswers answers;
        // The three dates use the signs for year, month and day, ideographic full stops, and
        // full-width digits.
        for (const QString date : {"2025年1月15日", "2025。1。15", "２０２５０１１５"}) {
            Sheet sheet;
            for (const QChar sign : date) {
                // An input method delivers committed text in such events and not as key presses.
                // The signs arrive singly, so the box has to cope with a date that is still
                // growing.
                QInputMethodEvent word;
                word.setCommitString(sign);
                QApplication::sendEvent(sheet.box, &word);
            }
            QVERIFY2(sheet.box->takeTyping(), qPrintable(date));
            QCOMPARE(f_getdate(sheet.box), "2025/01/15");
        }
    }

    void correctingTheDayDoesNotExcuseTheMonth()
    {
        PreparedAnswers answers;
        Sheet sheet;
        // Backspace and 6 turn the day 15 into 16, but the month is still 13.
        sheet.type("20261315<6");
        QVERIFY(!sheet.box->takeTyping());
        sheet.type("20261216"); // The box is ready for the next try.
        QVERIFY(sheet.box->takeTyping());
        QCOMPARE(f_getdate(sheet.box), "2026/12/16");
    }

    void theOtherStylesTakeKeys()
    {
        Sheet clock(DateBox::Time);
        clock.type("9:05:30");
        QVERIFY(clock.box->takeTyping());
        QCOMPARE(clock.box->of_getvalue(), QDateTime(Afternoon.date(), {9, 5, 30}));
        // Home leads back to the hour, and the six digits fill hour, minute and second in pairs.
        clock.type("⇤101112");
        QVERIFY(clock.box->takeTyping());
        QCOMPARE(clock.box->time(), QTime(10, 11, 12));

        Sheet spelt(DateBox::LongDate);
        spelt.type("2025-1-15");
        QVERIFY(spelt.box->takeTyping());
        QCOMPARE(spelt.box->text(), "2025年1月15日");

        Sheet optional(DateBox::CheckBox);
        // With a check box a space empties the value, and Up brings it back one year later. The
        // spaces within "2026 1 15" only separate its parts, while one typed after the complete
        // date empties the box again.
        optional.type(" ");
        QCOMPARE(f_getdate(optional.box), "[NONE]");
        optional.type("^");
        QCOMPARE(f_getdate(optional.box), "2027/03/31");
        optional.type("2026 1 15");
        QCOMPARE(f_getdate(optional.box), "2026/01/15");
        optional.type(" ");
        QVERIFY(optional.box->takeTyping());
        QCOMPARE(f_getdate(optional.box), "[NONE]");
    }

    void aChangeIsReportedOnce()
    {
        DateBox untouched;
        const QSignalSpy spy(&untouched, &DateBox::datetimechanged);
        QTest::keyClick(&untouched, Qt::Key_Return);
        QCOMPARE(spy.count(), 0);

        QStringList reports;
        Sheet sheet;
        QTest::keyClick(sheet.box, Qt::Key_Return); // This reports the value that the program has set.
        // The connection is made after the Return above, so the report of the starting value is
        // not collected.
        connect(sheet.box, &DateBox::datetimechanged, this, [&] {
            QDateTime old, fresh;
            sheet.box->of_getlastvalue(old, fresh);
            reports << old.toString("yyMMdd>") + fresh.toString("yyMMdd");
        });
        // Handing out the list also clears it, so each comparison sees just the reports since the
        // one before.
        const auto reported = [&] { return std::exchange(reports, {}).join(' '); };

        sheet.box->setFocus(Qt::TabFocusReason);
        sheet.type("20250215");
        QCOMPARE(reported(), "");
        QTest::keyClick(sheet.box, Qt::Key_Return);
        // A second Return without a change must add no report.
        QTest::keyClick(sheet.box, Qt::Key_Return);
        QCOMPARE(reported(), "260331>250215");

        sheet.box->setFocus(Qt::TabFocusReason);
        sheet.type("^");
        // An arrow key reports at once, whereas typed digits wait until they are settled.
        QCOMPARE(reported(), "250215>260215");
        sheet.type("2024");
        sheet.next->setFocus();
        QCOMPARE(reported(), "260215>240215");

        auto *days = sheet.openCalendar()->findChild<QAbstractItemView *>();
        QTest::keyClick(days, Qt::Key_Right);
        QTest::keyClick(days, Qt::Key_Return);
        // The macro may evaluate its first argument repeatedly, so it reads reports directly. A
        // call of reported() would clear the list while waiting.
        QTRY_COMPARE(reports, QStringList("240215>240216"));
        QCOMPARE(sheet.box->of_getvalue().time(), Afternoon.time());
    }

    void theCalendarDoesNotOpenOverAFaultyDate()
    {
        PreparedAnswers answers;
        Sheet sheet;
        sheet.type("20260231");
        // Neither the click nor Escape may store the impossible date or raise a message.
        QTest::keyClick(sheet.openCalendar(), Qt::Key_Escape);
        QCOMPARE(sheet.box->date(), Afternoon.date());
        QCOMPARE(answers.said(), QStringList());
    }

    void aValueOutsideTheRangeIsRefused()
    {
        for (const DateBox::Style style : {DateBox::ShortDate, DateBox::Time}) {
            Sheet sheet(style);
            nvo_comctl_datetime &picker = sheet.picker;
            const QDateTime first = Afternoon.addDays(-5), last = Afternoon.addDays(5);
            QDateTime minimum, maximum;
            // A null bound leaves that side open. The results of of_getrange() below are 2 for a
            // maximum alone, 3 for both bounds and 0 for none.
            QVERIFY(picker.of_setrange({}, last));
            QCOMPARE(picker.of_getrange(minimum, maximum), 2);
            QVERIFY(minimum.isNull() && maximum == last);
            QVERIFY(!picker.of_setvalue(last.addDays(1)));
            QCOMPARE(picker.of_getvalue(), Afternoon);
            // Values count in whole seconds, so 700 milliseconds past the maximum are still the
            // maximum.
            QVERIFY(picker.of_setvalue(last.addMSecs(700)));
            QCOMPARE(picker.of_getvalue(), last);
            // One step up, by a year or by an hour, would pass the maximum, so the value stays.
            sheet.type("^");
            QCOMPARE(picker.of_getvalue(), last);

            QVERIFY(!picker.of_setrange(last, first));
            QVERIFY(picker.of_setrange(first, last));
            QCOMPARE(picker.of_getrange(minimum, maximum), 3);
            QVERIFY(!f_setdate(sheet.box, "2026/03/25"));
            QVERIFY(picker.of_setrange({}, {}));
            QCOMPARE(picker.of_getrange(minimum, maximum), 0);
            QVERIFY(f_setdate(sheet.box, "2026/03/25"));
        }
    }

    void aFormatLeavesTheValueAlone()
    {
        Sheet sheet;
        // The empty format brings back the box's own display. The value is compared after each
        // format, because "HH:mm" hides the date and the seconds, which must not be lost.
        const std::pair<QString, QString> cases[] = {{"HH:mm", "15:40"}, {"d.M.yy", "31.3.26"}, {"", "2026-03-31"}};
        for (const auto &[format, shown] : cases) {
            QVERIFY(sheet.picker.of_setformat(format));
            QCOMPARE(sheet.box->text(), shown);
            QCOMPARE(sheet.box->of_getvalue(), Afternoon);
        }
        QVERIFY(!sheet.picker.of_setformat("???"));
        sheet.type("*20270101");
        QCOMPARE(f_getdate(sheet.box), "2027/01/01");
    }

    void theCalendarHasItsPlaceAndColors()
    {
        Sheet sheet(DateBox::CalendarAtRight);
        // The hues lie 60 degrees apart, so swapped indexes would show. toRgb() is needed because
        // QColor also compares the colour model, and the pixels read below are RGB.
        const auto color = [](int index) { return QColor::fromHsv(index * 60, 255, 200).toRgb(); };
        for (int index = 0; index < 6; ++index)
            QVERIFY(sheet.picker.of_setmccolor(index, color(index)));
        // Reading starts after all six are set, which reveals a setter that changes a neighbour's
        // colour.
        for (int index = 0; index < 6; ++index)
            QCOMPARE(sheet.picker.of_getmccolor(index), color(index));
        QVERIFY(!sheet.picker.of_setmccolor(6, Qt::red) && !sheet.picker.of_getmccolor(-1).isValid());

        QWidget *popup = sheet.openCalendar()->window();
        QCOMPARE(popup->x() + popup->width(), sheet.box->mapToGlobal(QPoint(sheet.box->width(), 0)).x());
        const QImage picture = popup->grab().toImage();
        QCOMPARE(picture.pixelColor(picture.width() / 5, 3), color(nvo_comctl_datetime::TitleBackground));
        QCOMPARE(picture.pixelColor(picture.width() - 4, picture.height() - 4),
                 color(nvo_comctl_datetime::MonthBackground));
    }

    void copiesShareOneBox()
    {
        Sheet sheet;
        nvo_comctl_datetime copy = sheet.box->of_getnvo();
        // The copy already has a box, so of_create() returns that one and leaves its style alone.
        QCOMPARE(copy.of_create(&sheet, DateBox::Time, {}), sheet.box);
        copy.of_sethandle(sheet.box);
        copy.of_sethandle(nullptr);
        QCOMPARE(copy.of_getvalue(), Afternoon);

        auto *other = new DateBox(&sheet);
        // Attaching another box removes the first one for all copies, so sheet.box must not be
        // used from here on.
        copy.of_sethandle(other);
        QVERIFY(!sheet.picker.of_gethandle());
        nvo_comctl_datetime last = copy;
        QVERIFY(copy.of_destroy() && copy.of_destroy());
        QVERIFY(!sheet.findChild<DateBox *>());

        // Both start with a value, so the null check below proves that of_getrange() clears them
        // when there is no box.
        QDateTime minimum = Afternoon, maximum = Afternoon;
        QCOMPARE(last.of_getrange(minimum, maximum), -1);
        QVERIFY(minimum.isNull() && maximum.isNull() && last.of_getvalue().isNull());
        QVERIFY(!last.of_setvalue(Afternoon) && !last.of_setrange({}, {}) && !last.of_setformat("yyyy"));
        QVERIFY(!last.of_setmccolor(0, Qt::red) && !last.of_getmccolor(0).isValid());
        QVERIFY(!last.of_create(nullptr, DateBox::ShortDate, {}));
    }
};

QTEST_MAIN(DateBoxTest)
#include "test_datebox.moc"
