// uses: kestrin system temp docbench opsbench print report xls
// runs once: it types into boxes and cells, which don't depend on the database
// With a Chinese input method on, too, what a person types is what a box gets.
#include "books/names.h"
#include "books/tables.h"
#include "desk.h"
#include "runtime/controls/application.h"
#include "runtime/controls/boxes.h"
#include "screen.h"
#include "test_person.h"
#include "windows.h"

#include <QAbstractItemView>
#include <QInputMethodEvent>
#include <private/qguiapplication_p.h>
#include <private/qinputmethod_p.h>

namespace {

// Sends what the input methods of Linux send. They differ in what they do when a word is broken off.
class InputMethod : public QPlatformInputContext
{
public:
    // What Qt sees differs by kind. On commit(), IBus and Wubi send the shown word, Pinyin sends
    // an empty text, and Fcitx does nothing. On reset(), Wubi sends the word once more after 5 ms
    // and Fcitx sends it to whatever has the focus, while the other two just drop it.
    enum Kind { IBus, Pinyin, Wubi, Fcitx }; // The second and third run in IBus, too.
    static QList<Kind> all() { return {IBus, Pinyin, Wubi, Fcitx}; }

    // Qt asks this context instead of the platform's own as long as testContext points to it.
    // There is room for one, so a test must let go of one InputMethod before it makes the next.
    explicit InputMethod(Kind kind) : m_kind(kind)
    {
        testContext() = this;
        // The word goes to m_home, where it was shown, and not to the object that has just got the
        // focus. Having this as the context ends the connection along with the object.
        if (kind == Fcitx) // It notices only then that the focus has moved.
            connect(qGuiApp, &QGuiApplication::focusObjectChanged, this, [this] { bringTo(m_home); });
    }
    ~InputMethod() override { testContext() = nullptr; }

    // Remembers the word and the object that shows it, for commit(), reset() and the move of the
    // focus to fall back on. The text is only a preedit here, so the box must not count it as
    // entered yet.
    void show(const QString &word)
    {
        m_home = qGuiApp->focusObject();
        m_shown = word;
        send(m_home, word, {});
    }
    // Empties the preedit without committing anything. Except under Fcitx, m_shown keeps the word,
    // so a box that calls commit() or reset() later is still sent a word that was given up. That
    // is the trap in the tests about such words.
    void takeBack()
    {
        send(qGuiApp->focusObject(), {}, {});
        if (m_kind == Fcitx)
            m_shown.clear();
    }
    // The commit also takes the preedit away. m_shown is cleared only after the event is handled,
    // so a box that asks for commit() in the midst of it can be sent the word twice, except by
    // Fcitx.
    void bring(const QString &word)
    {
        send(qGuiApp->focusObject(), {}, word);
        m_shown.clear();
    }
    // Spelling 李四 sends 李 and 李四 as preedits and then 李四 as the commit, so a box gets three events
    // for one word.
    void spell(const QString &word)
    {
        for (int letters = 1; letters <= word.size(); ++letters)
            show(word.left(letters));
        bring(word);
    }

    void commit() override
    {
        if (m_kind == Fcitx)
            return;
        if (!m_shown.isEmpty()) // IBus forgets the word only after this. Newer ones just hide a word of pinyin.
            send(qGuiApp->focusObject(), {}, m_kind == Pinyin ? QString() : m_shown);
        // m_shown is still filled here, so that Wubi's branch in reset() sends the word a second
        // time. Clearing it before would make Wubi behave just like IBus.
        reset();
    }
    // Qt calls this for a click into the text that is still being spelled.
    void invokeAction(QInputMethod::Action /*click*/, int /*place*/) override { m_kind == Fcitx ? reset() : commit(); }
    void reset() override
    {
        if (m_kind == Fcitx)
            return bringTo(qGuiApp->focusObject());
        // The word is copied into the lambda because m_shown is emptied right below. The receiver
        // is looked up only when the timer fires, so the late word lands wherever the focus is by
        // then. Tests that look for it wait 20 ms, well beyond these 5.
        if (m_kind == Wubi && !m_shown.isEmpty())
            QTimer::singleShot(5, this, [word = m_shown] { send(qGuiApp->focusObject(), {}, word); });
        m_shown.clear();
    }

private:
    // Returns a reference to Qt's own pointer, so that the constructor and the destructor can
    // assign to it.
    static QPlatformInputContext *&testContext()
    {
        return QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext;
    }
    static void send(QObject *receiver, const QString &shown, const QString &word)
    {
        QInputMethodEvent event(shown, {});
        event.setCommitString(word);
        QCoreApplication::sendEvent(receiver, &event);
    }
    // m_shown is emptied before the event goes out, so a move of the focus that the event itself
    // causes finds nothing left to send. If the receiver has been deleted meanwhile, the QPointer
    // is null and the word is dropped.
    void bringTo(QObject *receiver)
    {
        if (const QString word = std::exchange(m_shown, {}); receiver && !word.isEmpty())
            send(receiver, {}, word);
    }

    Kind m_kind;
    QString m_shown;
    QPointer<QObject> m_home;
};

// A sales window with a party and the given number of lines, whose names are still empty. It must
// be active before anything is typed, since an inactive window has no focus object to spell into.
struct Sale : Desk {
    explicit Sale(int lines = 2) : Desk("w_ware_sales")
    {
        // A failed QVERIFY would just leave the constructor and let the test run on, so the
        // program is ended instead.
        if (!QTest::qWaitForWindowActive(window))
            qFatal("the window stays inactive");
        party("张三");
        for (int line = 0; line < lines; ++line)
            press("cb_1");
    }

    // visualRect() counts from the viewport, not from the grid with its headers, so the viewport
    // has to be the widget that is clicked.
    void clickCell(int row, const QString &column) const
    {
        const QRect cell = grid()->visualRect(rows().index(row, rows().column(column)));
        click(grid()->viewport(), cell.center());
    }
    // The click goes to the native window, and Qt itself finds the widget below it. So the focus
    // moves as it does for a person, which a mouse event sent straight to the widget would not
    // ensure.
    void click(QWidget *widget, const QPoint &place) const
    {
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, widget->mapTo(window, place));
    }
    // Joins the names of all rows, so one comparison covers both their texts and their number: two
    // empty lines give "|", and 梨 in the second of two gives "|梨".
    QString names() const
    {
        QStringList result;
        for (int row = 0; row < rows().count(); ++row)
            result << rows().text(row, "spmc");
        return result.join('|');
    }
};

// Input methods send what they spell to the list, but only once the desktop has given it the focus.
void openList(ChoiceBox &box)
{
    QTRY_VERIFY(box.isActiveWindow());
    QCoreApplication::sendPostedEvents(); // Qt is still busy with the list before.
    box.showPopup();
    QTRY_COMPARE(qGuiApp->focusObject(), box.view());
}

// When a key was pressed and released, and whether Qt believes that it is held.
using Presses = QList<std::tuple<int, int, bool>>;

} // namespace

class SpellingTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { registerAllWindows(); }
    // Runs before each test function, not for each kind of input method. The kinds looped over
    // within one test share the same shop and names.
    void init()
    {
        openFruitShop();
        for (const char *name : {"张三", "李四", "赵六"})
            learnName(Role::Party, name, "客户");
    }
    void cleanup() { closeWindowsAndBooks(); }

    void aFinderLooksForASpelledName()
    {
        for (const auto kind : InputMethod::all()) {
            InputMethod method(kind);
            // The finder opens with %三%, and 李四 has no 三 in it, so the right answer can only come
            // from the word that is spelled.
            const auto chosen = answered("w_gysml_find", {{"khmc", "%三%"}}, [&](const QWidget &finder) {
                method.spell("李四");
                QCOMPARE(finder.findChild<QLineEdit *>("sle_1")->text(), "李四");
                type("\r\r");
            });
            QVERIFY(chosen);
            QCOMPARE(chosen->text("khmc"), "李四");
        }
    }

    void aClickInAFinderTakesTheRowBelowIt()
    {
        // The click has to work whether the unfinished "li" was begun in the list or in the box.
        // In both cases the word must vanish: had it reached sle_1, the list would look for it and
        // leave the row that was clicked.
        for (const auto kind : InputMethod::all()) {
            for (const char *typedInto : {"dw_1", "sle_1"}) {
                InputMethod method(kind);
                const auto chosen = answered("w_gysml_find", {{"khmc", "%"}}, [&](QWidget &finder) {
                    const auto *list = finder.findChild<Grid *>("dw_1");
                    finder.findChild<QWidget *>(typedInto)->setFocus();
                    method.show("li");
                    const QPoint row = list->visualRect(list->rows().index(1, 0)).center();
                    const QPoint place = list->viewport()->mapTo(&finder, row);
                    // The pointer is moved for real and waited for, because underMouse() turns
                    // true only when the enter event has come. Row 1 is used so that a list that
                    // jumps back to its top is noticed.
                    QCursor::setPos(finder.mapToGlobal(place));
                    QTRY_VERIFY(list->underMouse());
                    QTest::mouseClick(finder.windowHandle(), Qt::LeftButton, {}, place);
                    QTest::qWait(200); // The list follows the typing after a while.
                    QCOMPARE(finder.findChild<QLineEdit *>("sle_1")->text(), "");
                    QCOMPARE(list->currentRow(), 1);
                    type("\r");
                });
                QVERIFY(chosen);
            }
        }
    }

    void aWordThatWasGivenUpNeverArrives()
    {
        for (const auto kind : InputMethod::all()) {
            InputMethod method(kind);
            const Sale sale;
            // Two ways to leave a word that was taken back: typing on in the same cell, and
            // clicking into another row. The first must give "12" and not "月12", the second must
            // leave both names empty.
            sale.clickCell(0, "ggdw");
            method.show("月");
            method.takeBack();
            type("12");
            QVERIFY(takeTypingIn(sale.window));
            QCOMPARE(sale.rows().text(0, "ggdw"), "12");
            sale.clickCell(1, "spmc");
            method.show("月");
            method.takeBack();
            sale.clickCell(0, "spmc");
            // Long enough for Wubi's late copy, which would otherwise arrive after the comparison.
            QTest::qWait(20);
            QVERIFY(takeTypingIn(sale.window));
            QCOMPARE(sale.names(), "|");
        }
    }

    // Its first letter replaces what is selected.
    void aWordThatWasGivenUpChangesNothing()
    {
        for (const auto kind : InputMethod::all()) {
            InputMethod method(kind);
            const Sale sale;
            sale.type(0, "spmc", "苹果");
            sale.clickCell(0, "spmc");
            method.show("梨");
            method.takeBack(); // Some input methods hide the word just before they bring it.
            method.bring("梨");
            QVERIFY(takeTypingIn(sale.window));
            QCOMPARE(sale.names(), "梨|");
            auto *client = sale.find<ChoiceBox>("ddlb_1");
            // With Tab as the reason, a Qt line edit selects its text, so the first letter that is
            // shown takes the place of all of it.
            client->setFocus(Qt::TabFocusReason);
            method.show("niu");
            // The text changes while "niu" is still shown. Taking the word back must then keep 赵六
            // and not bring back what stood there before the spelling.
            client->setText("赵六"); // This is what a choice from the list does.
            method.takeBack();
            QCOMPARE(client->text(), "赵六");
            client->setText("张三");
            // Two preedits and then an empty one. It is run in the cell, in the cell's list, in
            // the client box and in that box's list, and none of them may lose its text or take in
            // an "n".
            const auto giveUp = [&] {
                method.show("n");
                method.show("niu");
                method.takeBack();
            };
            sale.clickCell(0, "spmc");
            giveUp();
            press(Qt::Key_F4);
            QTRY_VERIFY(QApplication::activePopupWidget());
            giveUp();
            // An empty preedit must not count as a finished word, which would close the list.
            QVERIFY(QApplication::activePopupWidget());
            QApplication::activePopupWidget()->hide();
            sale.click(client, {20, 10});
            giveUp();
            openList(*client);
            giveUp();
            client->hidePopup();
            sale.clickCell(1, "spmc");
            // 张三 from the client box, then 梨 in the first line and nothing in the second.
            QCOMPARE(client->text() + sale.names(), "张三梨|");
        }
    }

    void anOpenWordArrivesOnceWhereItWasBegun()
    {
        for (const auto kind : InputMethod::all()) {
            InputMethod method(kind);
            const Sale sale;
            sale.clickCell(1, "spmc");
            method.show("梨");
            // The click leaves row 1 while 梨 is still only shown. The word has to end up in row 1,
            // and a second copy, like the one Wubi sends 5 ms later, must not get into row 0,
            // where the focus is by then.
            sale.clickCell(0, "spmc");
            QTest::qWait(20);
            QVERIFY(takeTypingIn(sale.window));
            QCOMPARE(sale.names(), "|梨");
            method.show("桃");
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_A, Qt::AltModifier); // adds a line
            QTest::qWait(20);
            QVERIFY(takeTypingIn(sale.window));
            // 桃 belongs to the first line, where it was begun. The new third line has the name of
            // the line above it, not the word that was open.
            QCOMPARE(sale.names(), "桃|梨|梨");
            auto *remark = sale.find<QLineEdit>("sle_2");
            sale.click(remark, {20, 10});
            method.show("谢");
            // The focus stays in the box this time, so Fcitx gets no signal that it moved. The
            // word must still be there just once.
            sale.click(remark, {20, 10});
            QTest::qWait(20);
            QCOMPARE(remark->text(), "谢");
        }
    }

    // Once a word has arrived, an input method may offer the next one, which it never shows in the box.
    void whatIsMeantTwiceArrivesTwice()
    {
        for (const auto kind : InputMethod::all()) {
            InputMethod method(kind);
            const Sale sale;
            auto *remark = sale.find<QLineEdit>("sle_2");
            remark->setFocus();
            // Two spelled, one offered without a preedit, then a comma on either side of a change
            // of focus: 谢谢谢，，. Whatever holds back second copies must let all five through.
            for (const char *word : {"谢", "谢"})
                method.spell(word);
            method.bring("谢");
            method.bring("，");
            remark->clearFocus();
            remark->setFocus();
            // Getting the focus may select text or move the cursor, and the second comma is meant
            // to follow the first.
            remark->end(false);
            method.bring("，");
            QCOMPARE(remark->text(), "谢谢谢，，");
        }
    }

    void aListStaysOpenUntilTheWordIsFinished()
    {
        for (const auto kind : InputMethod::all()) {
            InputMethod method(kind);
            const Sale sale(1);
            sale.type(0, "spmc", "苹果");
            // The list has to stay through the preedits 香 and 香菇 and close with the commit. If it
            // closed at the first letter, the rest of the word would go somewhere else.
            const auto spellIntoList = [&](const QString &word) {
                QTRY_VERIFY(QApplication::activePopupWidget());
                // This asks the object that has the focus whether it wants an input method at all;
                // without that, nobody could spell into the list.
                QVERIFY(method.inputMethodAccepted());
                method.spell(word);
                QTRY_VERIFY(!QApplication::activePopupWidget());
            };
            press(Qt::Key_F4);
            spellIntoList("香菇");
            QVERIFY(takeTypingIn(sale.window));
            QCOMPARE(sale.names(), "香菇");
            auto *client = sale.find<ChoiceBox>("ddlb_1");
            client->setFocus();
            openList(*client);
            spellIntoList("赵六");
            QCOMPARE(client->text(), "赵六");
        }
    }

    void theNextSaleIsSpelledIntoTheSameList()
    {
        const InputMethod method(InputMethod::IBus);
        const Sale sale;
        auto *client = sale.find<ChoiceBox>("ddlb_1");
        client->setFocus();
        openList(*client);
        // Another row becomes the current one before the list is hidden and the text emptied. The
        // list must still accept an input method when it opens again.
        client->view()->setCurrentIndex(client->model()->index(1, 0)); // The mouse moves over the names.
        client->hidePopup();
        client->setText(""); // The next sale begins.
        openList(*client);
        QVERIFY(method.inputMethodAccepted());
    }

    void aFinderThatIsLeftLeavesTheInputMethodOn()
    {
        const InputMethod method(InputMethod::IBus);
        const Sale sale(0);
        auto *client = sale.find<ChoiceBox>("ddlb_1");
        client->setFocus();
        client->setText("");
        // The answer is of no interest. What counts is that the focus comes back to the client box
        // with the input method still on, though another window had it in between.
        answered("w_gysml_find", {{"khmc", "%"}}, [](const QWidget &) { press(Qt::Key_Escape); });
        QTRY_VERIFY(client->hasFocus());
        QVERIFY(method.inputMethodAccepted());
    }

    // What is offered after the first word must not take the second one's letters.
    void aReportsNameBoxTakesTwoWords()
    {
        InputMethod method(InputMethod::Fcitx);
        const Desk report("w_ware_sales_query_dj");
        QVERIFY(QTest::qWaitForWindowActive(report.window));
        auto *client = report.find<ChoiceBox>("ddlb_1");
        client->setFocus();
        // The spelled 张 replaces what the box held; otherwise the final text could not be just 张三.
        client->lineEdit()->selectAll();
        method.spell("张");
        QTRY_VERIFY(QApplication::activePopupWidget());
        QVERIFY(method.inputMethodAccepted());
        method.spell("三");
        QCOMPARE(client->text(), "张三");
        press(Qt::Key_Return); // What is offered would cover the first rows.
        QVERIFY(!QApplication::activePopupWidget());
    }

    void barcodesAreNotSpelled()
    {
        const InputMethod method(InputMethod::IBus);
        const Sale sale;
        // The third column is there to show that the input method is turned on again after the
        // barcode column had turned it off.
        for (const auto &[column, isSpelled] : {std::pair("spmc", true), {"sptm", false}, {"ggdw", true}}) {
            sale.grid()->go(0, column);
            QCOMPARE(method.inputMethodAccepted(), isSpelled);
        }
    }

    // Each row gives presses of Tab and how many lines they must add. The flag isn't enough to go
    // by: "held, and Qt missed it" has it nowhere, but its second press comes at 1600, just when
    // the first was released, and counts as held. "at once, over a network" has it twice and still
    // means three presses. Equal times of 0 say nothing, so the three by Fcitx all count.
    void aKeyIsHeldOnlyIfItWasNeverLetGo_data()
    {
        QTest::addColumn<Presses>("presses");
        QTest::addColumn<int>("lines");
        QTest::newRow("held, under Wayland")
            << Presses{{1000, 1000, false}, {1000, 1000, true}, {1000, 1600, true}} << 1;
        QTest::newRow("three presses") << Presses{{1000, 1080, false}, {1200, 1280, false}, {1400, 1480, false}} << 3;
        QTest::newRow("held") << Presses{{1000, 1600, false}, {1600, 1640, true}, {1640, 1680, true}} << 1;
        QTest::newRow("held, and Qt missed it") << Presses{{1000, 1600, false}, {1600, 1640, false}} << 1;
        QTest::newRow("three by Fcitx") << Presses{{0, 0, false}, {0, 0, false}, {0, 0, false}} << 3;
        QTest::newRow("at once, over a network")
            << Presses{{1000, 1000, false}, {1000, 1001, true}, {1001, 1001, true}} << 3;
    }
    void aKeyIsHeldOnlyIfItWasNeverLetGo()
    {
        QFETCH(Presses, presses);
        QFETCH(int, lines);
        const Sale sale(1);
        sale.type(0, "spmc", "苹果");
        const QString platform = *QGuiApplicationPrivate::platform_name;
        // The platform's name is global to Qt, and a failed comparison leaves the function early,
        // so a guard puts it back for the next row.
        const auto restore = qScopeGuard([&] { *QGuiApplicationPrivate::platform_name = platform; });
        // The name of the data row decides this, so renaming that row changes what it tests.
        if (QString(QTest::currentDataTag()).contains("Wayland"))
            *QGuiApplicationPrivate::platform_name = "wayland";
        for (const auto &[pressed, released, comesAgain] : presses) {
            // A release without a press comes before each Tab, with the same time. It must not be
            // taken for a sign that Tab was let go or held.
            QKeyEvent space(QEvent::KeyRelease, Qt::Key_Space, {}); // An input method has kept its press.
            space.setTimestamp(pressed);
            QCoreApplication::sendEvent(QApplication::focusWidget(), &space);
            for (const auto &[type, time] : {std::pair(QEvent::KeyPress, pressed), {QEvent::KeyRelease, released}}) {
                QKeyEvent key(type, Qt::Key_Tab, {}, {}, comesAgain);
                key.setTimestamp(time);
                // The focus is looked up for every event, since a Tab that adds a line may move
                // it.
                QCoreApplication::sendEvent(QApplication::focusWidget(), &key);
            }
        }
        QCOMPARE(sale.rows().count(), 1 + lines);
    }

    // Fcitx passes on no times. Where Qt misses that a held key has come again, that counts, but what follows doesn't.
    void aHeldKeyIsMissedOnce()
    {
        const Sale sale(1);
        sale.type(0, "spmc", "苹果");
        // The first press adds a line and so does the second, which is the repeat that Qt missed.
        // The two that are marked as repeats add none, which makes two new lines.
        for (const auto &[comesAgain, wait] : {std::pair(false, 150), {false, 10}, {true, 10}, {true, 10}}) {
            for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
                QKeyEvent key(type, Qt::Key_Tab, {}, {}, comesAgain);
                QCoreApplication::sendEvent(QApplication::focusWidget(), &key);
                // These events carry no times, so how long the key was down shows only in the time
                // that really passes between press and release.
                if (type == QEvent::KeyPress)
                    QTest::qWait(wait);
            }
        }
        QCOMPARE(sale.rows().count(), 1 + 2);
    }
};

int main(int argc, char **argv)
{
    // Must stand before the application, because Qt chooses its platform when that is made. It is
    // also destroyed after it.
    const Screen screen; // Offscreen, Qt has no input method that it could turn on or off.
    Application application(argc, argv);
    SpellingTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "test_spelling.moc"
