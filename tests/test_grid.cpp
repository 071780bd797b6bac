// runs once: it opens no database.
#include "runtime/controls/boxes.h"
#include "runtime/controls/columnfitter.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"

#include <QInputMethod>
#include <QInputMethodEvent>
#include <QMessageBox>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QVBoxLayout>

// Puts the whole grid into one line, "name/quantity" for each row, so that "a/1 b/2" is the
// untouched Shop.
static QString cells(const Rows &rows)
{
    QStringList lines;
    for (int row = 0; row < rows.count(); ++row)
        lines << rows.text(row, "spmc") + '/' + rows.number(row, "sl").text();
    return lines.join(' ');
}

// Without an active window there is no focused widget to type into, and each later check would
// fail for the wrong reason, so the run stops here.
static void activate(QWidget &window)
{
    window.show();
    window.activateWindow();
    if (!QTest::qWaitForWindowActive(&window))
        qFatal("the window stays inactive");
}

// What an input method sends: the letters being spelt, or the word chosen.
static void compose(const QString &spelt, const QString &chosen = {})
{
    // The spelt letters are only a preview; the commit string is what enters the text. With both
    // empty the event withdraws a preview that was begun.
    QInputMethodEvent event(spelt, {});
    event.setCommitString(chosen);
    QApplication::sendEvent(QApplication::focusWidget(), &event);
}

// A real grid in a real window, driven with real keys.
class GridTest : public QObject
{
    Q_OBJECT

    struct Shop : QWidget {
        // The hidden column stands between the two visible ones, so moving from spmc to sl has to
        // jump over it, and the visible columns have the indexes 0 and 2.
        Grid *grid = new Grid({{"spmc", "商品"}, {.name = "hidden", .hidden = true}, {"sl", "数量", Kind::Number}});
        QLineEdit *other = new QLineEdit;
        QStringList edits;
        QStringList enters;
        // Has no parent and so is a window of its own, which can take the activation away from the
        // shop.
        QWidget elsewhere;

        // Every test starts from the rows "a/1 b/2" with the shop active and the cell 0spmc
        // current. Both signals are written down as text: "0spmc" in edits, and "0spmc!" in enters
        // when Return also took an edit.
        Shop()
        {
            auto *layout = new QVBoxLayout(this);
            layout->addWidget(grid);
            layout->addWidget(other);
            grid->setEditable(true);
            grid->rows().add({{"spmc", "a"}, {"sl", 1}});
            grid->rows().add({{"spmc", "b"}, {"sl", 2}});
            connect(grid, &Grid::cellEdited, this,
                    [this](int row, const QString &column) { edits << QString::number(row) + column; });
            connect(grid, &Grid::enterPressed, this, [this](int row, const QString &column, bool edited) {
                enters << QString::number(row) + column + (edited ? "!" : "");
            });
            activate(*this);
            grid->go(0);
        }
        // Types into whatever has the focus, as a person does.
        void type(const QString &text) { QTest::keyClicks(QApplication::focusWidget(), text); }
        // Looks up the focused widget at each press, because the focus may lie in the cell's
        // editor, in the other box or in another window by then.
        void press(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); }
        QString where() { return QString::number(grid->currentRow()) + grid->currentColumn(); }
        QString shown() { return grid->findChild<QLineEdit *>()->text(); }
    };

private slots:
    void theInputMethodKnowsWhereTheCursorIs()
    {
        Shop shop;
        const auto *editor = shop.grid->findChild<QLineEdit *>();
        // Compares where the platform believes the cursor to be with where the editor draws it,
        // both in the coordinates of the shop window.
        const auto isKnown = [&] {
            const QRect cursor = editor->inputMethodQuery(Qt::ImCursorRectangle).toRect();
            return QApplication::inputMethod()->cursorRectangle().topLeft() == editor->mapTo(&shop, cursor.topLeft());
        };
        shop.other->setFocus();
        shop.grid->setFocus();
        QVERIFY(editor->hasFocus() && isKnown());
        // The editor keeps the focus and is merely moved to another cell, so no change of focus
        // tells the input method about the new place.
        shop.press(Qt::Key_Down);
        QVERIFY(isKnown());
    }

    void enterTakesTheEditAndMovesOn()
    {
        Shop shop;
        shop.type("x");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "x/1 b/2");
        QCOMPARE(shop.where(), "0sl"); // over the hidden column
        shop.press(Qt::Key_Return);    // nothing typed: the logic runs all the same
        QCOMPARE(shop.where(), "1spmc");
        QCOMPARE(shop.edits, QStringList({"0spmc"}));
        QCOMPARE(shop.enters, QStringList({"0spmc!", "0sl"}));
    }

    // Each way of leaving a cell must end in the same single edit; the number picks the branch in
    // the test.
    void leavingTheCellTakesTheEditOnce_data()
    {
        QTest::addColumn<int>("way");
        QTest::newRow("arrow") << 0;
        QTest::newRow("mouse") << 1;
        QTest::newRow("another widget") << 2;
        QTest::newRow("asked") << 3;
        QTest::newRow("tab") << 4;
    }
    void leavingTheCellTakesTheEditOnce()
    {
        QFETCH(int, way);
        Shop shop;
        shop.type("new");
        // The click goes to column 2 of row 1, since column 1 is hidden and has no place to click
        // on.
        if (way == 0)
            shop.press(Qt::Key_Down);
        else if (way == 1)
            QTest::mouseClick(shop.grid->viewport(), Qt::LeftButton, {},
                              shop.grid->visualRect(shop.grid->rows().index(1, 2)).center());
        else if (way == 2)
            QTest::mouseClick(shop.other, Qt::LeftButton);
        else if (way == 3)
            QVERIFY(shop.grid->acceptEdit());
        else
            shop.press(Qt::Key_Tab);
        // Whichever way was taken, the edit is in the row by now, so asking again finds nothing
        // and returns false. A true here would mean a second cellEdited.
        QVERIFY(!shop.grid->acceptEdit());
        QCOMPARE(cells(shop.grid->rows()), "new/1 b/2");
        QCOMPARE(shop.edits, QStringList({"0spmc"}));
    }

    void aHandlerMayRewriteItsOwnCell()
    {
        Shop shop;
        connect(shop.grid, &Grid::cellEdited, &shop, [&](int row, const QString &column) {
            shop.grid->acceptEdit(); // nested: does nothing
            shop.grid->rows().set(row, column, "rewritten");
        });
        shop.type("x");
        shop.press(Qt::Key_Return);
        // A value written by the handler is not an edit by a person: moving on and asking again
        // must not report "rewritten" as a second one.
        shop.press(Qt::Key_Up);
        shop.grid->acceptEdit();
        QCOMPARE(cells(shop.grid->rows()), "rewritten/1 b/2");
        QCOMPARE(shop.edits.size(), 1);
    }

    void aMessageInTheMiddleChangesNothing()
    {
        Shop shop;
        connect(shop.grid, &Grid::cellEdited, &shop, [&](int row, const QString &column) {
            // The timer has to be set first, because information() returns only when the message
            // is closed. Meanwhile the focus is away from the grid in the middle of taking an
            // edit, which must not take it twice.
            QTimer::singleShot(50, &shop, [] { QApplication::activeModalWidget()->close(); });
            QMessageBox::information(&shop, "", "?");
            shop.grid->rows().set(row, column, 7);
        });
        shop.grid->go(0, "sl");
        shop.type("5");
        shop.press(Qt::Key_Return);
        // The 7 of the handler stands over the typed 5, and after the message Return still
        // finishes its move from 0sl to the next row.
        QCOMPARE(cells(shop.grid->rows()), "a/7 b/2");
        QCOMPARE(shop.edits, QStringList({"0sl"}));
        QCOMPARE(shop.where(), "1spmc");
    }

    void textStaysOutOfNumbers_data()
    {
        QTest::addColumn<Qt::Key>("key");
        // The row is named by the hexadecimal code of the key, which keeps the names distinct.
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Tab, Qt::Key_Down})
            QTest::addRow("%x", key) << key;
    }
    void textStaysOutOfNumbers()
    {
        QFETCH(Qt::Key, key);
        PreparedAnswers answers;
        Shop shop;
        shop.grid->go(0, "sl");
        // No number can be read from this, so the row keeps its 1, neither signal is sent, and the
        // cell stays current whichever key was pressed.
        shop.type("1x2");
        shop.press(key);
        QCOMPARE(cells(shop.grid->rows()), "a/1 b/2");
        QVERIFY(shop.edits.isEmpty() && shop.enters.isEmpty());
        QCOMPARE(answers.said().size(), 1); // or the old figure passes for the typed one
        QCOMPARE(shop.where(), "0sl");
        shop.press(Qt::Key_Delete); // everything is selected: an emptied number is null
        shop.press(Qt::Key_Return);
        QVERIFY(shop.grid->rows().number(0, "sl").isNull());
    }

    void anInputMethodWritesLikeKeys()
    {
        Shop shop;
        // Only the chosen word may reach the cell; the letters spelt on the way must leave no
        // trace.
        compose("ping guo");
        compose("", "苹果");
        shop.press(Qt::Key_Return);
        // Full-width digits and the Chinese full stop are what such a keyboard sends for a figure,
        // and they must be read as 12.5.
        compose("", "１２。５");
        shop.press(Qt::Key_Return);
        // The cursor is on 1spmc here. A word begun and withdrawn is no edit, so "b" stays and
        // only two edits are counted.
        compose("li"); // and thinks better of it
        compose("");
        shop.press(Qt::Key_Escape);
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "苹果/12.5 b/2");
        QCOMPARE(shop.edits, QStringList({"0spmc", "0sl"}));
    }

    // Going to another window is not leaving the cell: the half-typed text stays in the box,
    // unreported, and typing goes on behind it. So "ha" and "lf" must join to "half" and not
    // replace each other.
    void anEditWaitsWhileAnotherWindowIsInFront()
    {
        Shop shop;
        shop.type("ha");
        activate(shop.elsewhere);
        QVERIFY(shop.edits.isEmpty());
        activate(shop);
        shop.type("lf");
        activate(shop.elsewhere);
        QVERIFY(shop.grid->acceptEdit()); // the frame is closed, and asks
        QCOMPARE(cells(shop.grid->rows()), "half/1 b/2");
    }

    // A picker has closed, but the desktop hasn't given the keys back yet.
    void whatCodeDoesBehindAnotherWindowShows()
    {
        Shop shop;
        activate(shop.elsewhere);
        // The box isn't being typed into, so it must follow a value set by code even while its
        // window is inactive.
        shop.grid->rows().set(0, "spmc", "picked");
        activate(shop);
        QCOMPARE(shop.shown(), "picked");
        activate(shop.elsewhere);
        // Moves the current cell from spmc to sl behind the other window, so the 8 typed after
        // coming back belongs to sl.
        shop.grid->nextCell();
        activate(shop);
        shop.type("8");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "picked/8 b/2");
    }

    void aListNeverOutlivesItsCell()
    {
        for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Right, Qt::Key_Escape}) {
            Shop shop;
            shop.grid->setChoices("spmc", {"apple", "pear"});
            shop.press(Qt::Key_F4);
            // These keys go to the open list and not to the cell. Each must close it without
            // choosing anything, so the row still shows "a", which isn't among the choices.
            QTest::keyClick(QApplication::activePopupWidget(), key);
            QVERIFY(!QApplication::activePopupWidget());
            QCOMPARE(cells(shop.grid->rows()), "a/1 b/2");
        }
    }

    void aHandlerMaySendThePersonBack()
    {
        Shop shop;
        connect(shop.grid, &Grid::cellEdited, &shop,
                [&](int row, const QString &column) { shop.grid->go(row, column); });
        int told = 0;
        connect(shop.grid, &Grid::currentRowChanged, &shop, [&](int row) { told = row; });
        shop.type("x");
        // The move takes the edit first, and the handler then asks for the old cell in the middle
        // of it. The handler's wish has to win, and the last row announced must be the one where
        // the cursor stands.
        shop.grid->go(1, "sl");
        QCOMPARE(shop.where(), "0spmc");
        QCOMPARE(told, 0);
    }

    void rowsMayComeAndGoUnderAnEdit()
    {
        Shop shop;
        shop.grid->go(1);
        shop.type("x");
        shop.grid->rows().remove(0);
        // The row with the edit has moved up from 1 to 0 meanwhile; the text must follow its row
        // and not its old number.
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "x/2");
        shop.grid->rows().add({{"spmc", "c"}, {"sl", 3}});
        // Return has moved on to sl, so the 9 is typed into the quantity of the row that is then
        // removed. It must vanish with it and not land in the row that takes its place, which
        // keeps its 3.
        shop.type("9");
        shop.grid->rows().remove(0); // with what was typed into it
        shop.grid->acceptEdit();
        QCOMPARE(cells(shop.grid->rows()), "c/3");
        // The box has settled on the same column of the row that is left, and typing works there
        // at once.
        shop.type("4");
        shop.grid->acceptEdit();
        QCOMPARE(cells(shop.grid->rows()), "c/4");
    }

    // Keys, clicks and code in any order: the box stands on the current cell and shows its value,
    // and what a person types ends up in the cell it was typed into.
    void theBoxNeverStraysFromItsCell()
    {
        PreparedAnswers answers;
        Shop shop;
        Grid &grid = *shop.grid;
        Rows &rows = grid.rows();
        auto *box = grid.findChild<QLineEdit *>();
        // A fixed seed repeats the same run each time, so the step number in a failure message
        // leads back to the same situation.
        QRandomGenerator dice(2);
        // With an empty grid this gives row 0, so the moves are also tried on a row that doesn't
        // exist.
        const auto anyRow = [&] { return dice.bounded(qMax(1, rows.count())); };
        const Qt::Key keys[] = {Qt::Key_Return, Qt::Key_Tab,    Qt::Key_Backtab, Qt::Key_Up, Qt::Key_Down,
                                Qt::Key_Left,   Qt::Key_Escape, Qt::Key_Right,   Qt::Key_X,  Qt::Key_PageUp};
        // Each entry is equally likely, and the key press stands here twice to come up twice as
        // often. The 10 passed to the dice must match the number of keys.
        const std::function<void()> moves[] = {
            [&] { shop.press(keys[dice.bounded(10)]); },
            [&] { shop.press(keys[dice.bounded(10)]); },
            [&] { shop.type(QString::number(dice.bounded(10))); },
            [&] {
                // Yields column 0 or 2, the visible ones. The click is sent to the window, so Qt
                // delivers it to whatever lies at that point, be it the box or the grid.
                const QPoint point = grid.visualRect(rows.index(anyRow(), 2 * dice.bounded(2))).center();
                QTest::mouseClick(shop.windowHandle(), Qt::LeftButton, {}, grid.viewport()->mapTo(&shop, point));
            },
            [&] { QTest::mouseClick(shop.other, Qt::LeftButton); },
            [&] { grid.go(anyRow(), "sl"); },
            [&] { rows.set(anyRow(), "sl", dice.bounded(100)); },
            [&] { rows.count() < 4 ? void(rows.add()) : rows.remove(anyRow()); },
            [&] { rows.sortBy({"sl"}); },
            [&] {
                // In three cases out of four the filter is lifted; otherwise only rows with a
                // quantity below 50 remain, which can take the current row away.
                rows.setFilter(dice.bounded(4) ? Conditions() : Conditions{{"sl", Condition::Below, 50}});
            },
        };
        int taken = 0;
        for (int step = 0; step < 3000; ++step) {
            const int move = dice.bounded(int(std::size(moves)));
            // A persistent index follows its row when rows are sorted, added or removed, and turns
            // invalid when the row goes. A plain row number would point to another line after the
            // move.
            const QPersistentModelIndex cell = grid.currentIndex();
            // Remembers text only for spmc, because a number cell may refuse what is typed or show
            // it in another form.
            const QString typed = grid.isTyping() && grid.currentColumn() == "spmc" ? box->text() : QString();
            moves[move]();
            const QByteArray when = "step " + QByteArray::number(step) + ", move " + QByteArray::number(move);
            // The cell was left and still exists, so it must hold just what was in the box before
            // the move.
            if (!typed.isEmpty() && cell.isValid() && grid.currentIndex() != cell) {
                QVERIFY2(cell.data() == typed, when);
                ++taken;
            }
            // The focus belongs in the box. If the grid itself had it while a cell is current, the
            // next key would miss the editor.
            QVERIFY2(!grid.hasFocus() || grid.currentRow() < 0, when); // always ready for typing
            if (!box->isVisible())
                continue;
            QVERIFY2(box->hasFocus() && box->geometry() == grid.visualRect(grid.currentIndex()), when);
            // While nothing is being typed the box must show the value of the cell, even after
            // code, sorting or a filter has changed what lies under it.
            QVERIFY2(grid.isTyping() || box->text() == grid.currentIndex().data(), when);
        }
        // Makes sure that the random moves did take edits often enough; otherwise the check above
        // could pass without having run.
        QVERIFY(taken > 10);
    }

    void aShortcutOrClosingTakesWhatIsBeingTyped()
    {
        // mayClose() notes what the boxes hold at the moment it is asked and then refuses, so
        // close() leaves the form open for the next step.
        struct Form : Window {
            AmountBox *amount = new AmountBox(this);
            DateBox *day = new DateBox(this);
            QString seen;
            bool mayClose() override
            {
                seen = amount->amount().text() + ' ' + f_getdate(day);
                return false;
            }
        } form;
        connect(button("cb_1", "&Save", &form), &QPushButton::clicked, &form, &Form::mayClose);
        f_setdate(form.day, "2026/03/31");
        activate(form);
        form.amount->setFocus();
        QTest::keyClicks(form.amount, "5");
        // The shortcut presses the button without moving the focus out of the box. The 5 must
        // count all the same, though the box was never left.
        QTest::keyClick(form.amount, Qt::Key_S, Qt::AltModifier);
        QCOMPARE(form.seen, "5 2026/03/31");
        form.day->setFocus(Qt::TabFocusReason);
        QTest::keyClicks(form.day, "2025-2-3");
        // Again the focus doesn't move before the question: closing has to take the typed day
        // first, and 2025-2-3 is read as 2025/02/03.
        form.close();
        QCOMPARE(form.seen, "5 2025/02/03");
    }

    void aDayCanBeTypedOverAnyOther_data()
    {
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("after");
        // Each text holds the old day, the keys and the result. Changing the parts one by one
        // would pass through days that don't exist: from 2026/03/31 to February, from 2024/02/29
        // to 2025, or from 2026/01/31 to November. The keys come without separators and with
        // dashes, dots or slashes.
        for (const char *row :
             {"2026/03/31 20260215 2026/02/15", "2024/02/29 20250301 2025/03/01", "2026/01/31 2026-11-5 2026/11/05",
              "2026/02/10 2026.12.31 2026/12/31", "2026/02/10 2026/1/30 2026/01/30"}) {
            const QStringList texts = QString(row).split(' ');
            QTest::newRow(row) << texts[0] << texts[1] << texts[2];
        }
    }
    void aDayCanBeTypedOverAnyOther()
    {
        QFETCH(QString, before);
        QFETCH(QString, typed);
        QWidget window;
        // Gives Return somewhere to go: the window has just these two boxes, so the one after the
        // date box is this one.
        auto *next = new EditBox(&window);
        auto *day = new DateBox(&window);
        f_setdate(day, before);
        activate(window);
        day->setFocus(Qt::TabFocusReason);
        QTest::keyClicks(day, typed);
        QTest::keyClick(day, Qt::Key_Return);
        QTEST(f_getdate(day), "after");
        QVERIFY(next->hasFocus());
    }

    void tabAddsALineOnlyForAPerson()
    {
        Shop shop;
        shop.grid->setTabAddsLine(true);
        connect(shop.grid, &Grid::lineWanted, &shop, [&] { shop.grid->go(shop.grid->rows().add(), "spmc"); });
        // From 0spmc three presses reach 1sl, the last cell. The other two press Return there and
        // must not ask for a line.
        for (int i = 0; i < 5; ++i)
            shop.press(Qt::Key_Return);
        QCOMPARE(shop.grid->rows().count(), 2);
        // The grid doesn't add the row itself: Tab in the last cell sends lineWanted, and the
        // handler above adds row 2 and goes there.
        shop.press(Qt::Key_Tab);
        QCOMPARE(shop.grid->rows().count(), 3);
        QCOMPARE(shop.where(), "2spmc");
    }

    void escapeBringsTheOldTextBack()
    {
        Shop shop;
        shop.type("oops");
        shop.press(Qt::Key_Escape);
        // Return runs after Escape to show that no remainder of "oops" is still waiting to be
        // taken.
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "a/1 b/2");
        QVERIFY(shop.edits.isEmpty());
    }

    void choicesAndFreeText()
    {
        Shop shop;
        shop.grid->setChoices("spmc", {"apple", "pear"});
        // The cell holds "a", so the list opens at "apple", and Return takes it without any arrow
        // key. The second time it opens at "apple" again, and one Down leads to "pear".
        shop.press(Qt::Key_F4); // the list opens where the text stands in it
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "apple/1 b/2");
        shop.press(Qt::Key_F4);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Down);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "pear/1 b/2");
        shop.type("free");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "free/1 b/2");
        // Each choice from the list counts as one edit, just like the typed text.
        QCOMPARE(shop.edits.size(), 3);
    }

    void whatIsTypedOverAnOpenListCounts()
    {
        // Asks for each letter anew where the keys go, since the list may close in the middle of
        // the word. A failed QVERIFY in here leaves only this function, but the test still counts
        // as failed.
        const auto typeOverList = [](const QString &text) {
            for (const QChar letter : text) {
                QWidget *list = QApplication::activePopupWidget();
                QTest::keyClicks(list ? list->focusWidget() : QApplication::focusWidget(), letter);
            }
            QVERIFY(!QApplication::activePopupWidget());
        };
        Shop shop;
        shop.grid->setChoices("spmc", {"apple", "pear"});
        shop.press(Qt::Key_F4);
        // "plum" begins like "pear"; the list must neither swallow its first letters nor put its
        // own entry in place of the word.
        typeOverList("plum");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "plum/1 b/2");

        ChoiceBox account;
        account.setChoices({"bank", "cash"});
        account.setText("cash");
        activate(account);
        account.showPopup();
        typeOverList("post");
        QCOMPARE(account.text(), "post");
    }

    void aListOpensAtTheNameThatIsTyped_data()
    {
        QTest::addColumn<QStringList>("names");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("taken");
        // The same letters in other capitals are enough to find a name, but "Big Tom", which
        // merely contains them and stands first, is passed over.
        QTest::newRow("other capitals") << QStringList{"Big Tom", "Tom"} << "tom"
                                        << "Tom";
        // Where two names differ only in capitals, the one spelt exactly as typed is taken,
        // wherever it stands. A whole name likewise goes before a longer one that starts with it.
        QTest::newRow("the second") << QStringList{"usb cable", "USB cable"} << "USB cable"
                                    << "USB cable";
        QTest::newRow("the first") << QStringList{"usb cable", "USB cable"} << "usb cable"
                                   << "usb cable";
        QTest::newRow("a longer one above") << QStringList{"Tomson", "Tom"} << "Tom"
                                            << "Tom";
    }
    void aListOpensAtTheNameThatIsTyped()
    {
        QFETCH(QStringList, names);
        QFETCH(QString, typed);
        ChoiceBox client;
        client.setChoices(names);
        // Begins with the first name, so a list that opened at the old value instead of the typed
        // text would take the wrong one in the rows where another name is expected.
        client.setText(names.first());
        activate(client);
        client.lineEdit()->selectAll();
        QTest::keyClicks(client.lineEdit(), typed);
        client.showPopup();
        // No arrow key comes before Return, so what is taken is the entry where the list opened.
        QTest::keyClick(QApplication::activePopupWidget()->focusWidget(), Qt::Key_Return);
        QTEST(client.text(), "taken");
    }
    // Both tests share one table, so a cell of the grid is held to the same rules as a box on its
    // own.
    void aCellsListOpensAtTheNameThatIsTyped_data() { aListOpensAtTheNameThatIsTyped_data(); }
    void aCellsListOpensAtTheNameThatIsTyped()
    {
        QFETCH(QStringList, names);
        QFETCH(QString, typed);
        Shop shop;
        shop.grid->setChoices("spmc", names);
        shop.type(typed);
        shop.press(Qt::Key_F4);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QTEST(shop.grid->rows().text(0, "spmc"), "taken");
    }

    void downOpensAListThatAllowsNothingElse()
    {
        Grid grid({{.name = "flag", .only = {"more", "less"}}});
        grid.setEditable(true);
        grid.rows().add({{"flag", "more"}});
        activate(grid);
        grid.go(0);
        // In a column limited to fixed values Down opens the list and doesn't change the row. The
        // next Down, sent to the list, goes from "more" to "less".
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Down);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Down);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QCOMPARE(grid.rows().text(0, "flag"), "less");
    }

    void theArrowOfAListHidesNoTextUntilTheMouseWantsIt()
    {
        Grid grid({{.name = "spdw"}});
        grid.setEditable(true);
        grid.setChoices("spdw", {"box"});
        grid.rows().add({{"spdw", "box"}});
        activate(grid);
        grid.go(0);
        auto *editor = grid.findChild<QLineEdit *>();
        const auto setWidth = [&](int width) { grid.setColumnWidth(0, width); };
        setWidth(150);
        QVERIFY(editor->actions().first()->isVisible());
        // At 40 pixels the arrow would cover the text, so it gives way until the mouse comes over
        // the cell.
        setWidth(40);
        QVERIFY(!editor->actions().first()->isVisible());
        // The pointer first goes to a place outside the editor, so that the second move really
        // enters it.
        QTest::mouseMove(&grid, QPoint(1, 1));
        QTest::mouseMove(editor, QPoint(5, 5));
        QTRY_VERIFY(editor->actions().first()->isVisible());
    }

    void aFigureNeverReadsAsASmallerOne()
    {
        Grid grid({{.name = "sum", .kind = Kind::Number, .places = 2}, {"note"}});
        grid.rows().add();
        activate(grid);
        // Draws the figure at a given width and returns the picture of its cell without a strip at
        // the left. So a remnant of a cut digit at the edge can't make two pictures differ.
        const auto picture = [&](const char *figure, int width) {
            grid.rows().set(0, "sum", Decimal::parse(figure));
            grid.setColumnWidth(0, width);
            const QRect cell = grid.visualRect(grid.rows().index(0, 0));
            return grid.viewport()->grab(cell.adjusted(ColumnFitter::Margin + 3, 0, 0, 0)).toImage();
        };
        // Just enough for "8,000.00" with both margins. Cut off at the left, 88,000.00 would look
        // the same in this width, which is the mistake looked for.
        const int needed = grid.fontMetrics().horizontalAdvance("8,000.00") + 2 * ColumnFitter::Margin + 3;
        QVERIFY(picture("88000", needed) != picture("8000", needed));
        const auto whole = [&](const char *text) {
            return grid.columnWidth(0) >= grid.fontMetrics().horizontalAdvance(text) + 2 * ColumnFitter::Margin;
        };
        picture("88000", needed);
        // Right after the change the column is still too narrow; it widens by itself a little
        // later, so the next check has to wait for it.
        QVERIFY(!whole("88,000.00"));
        QTRY_VERIFY(whole("88,000.00"));

        grid.setEditable(true);
        picture("123450", needed);
        grid.go(0, "sum"); // The edited cell shows it whole at once.
        const auto *cell = grid.findChild<QLineEdit *>();
        QCOMPARE_GT(cell->width(), cell->fontMetrics().horizontalAdvance("123450.00"));
    }

    void columnsStandStillUntilTheMouseRests()
    {
        // The waiting is made long so that the movements below surely fall into it. The guard sets
        // 400 again even when a check leaves the test early.
        QApplication::setDoubleClickInterval(800);
        const auto end = qScopeGuard([] { QApplication::setDoubleClickInterval(400); });
        Grid grid(
            {{.name = "price", .kind = Kind::Number}, {.name = "sum", .kind = Kind::Number, .places = 2}, {"note"}});
        grid.setEditable(true);
        grid.rows().add({{"price", 0}, {"sum", 0}});
        // Taking the edit makes the sum far wider than its column, which gives the grid a reason
        // to widen it.
        connect(&grid, &Grid::cellEdited, &grid, [&](int row) { grid.rows().set(row, "sum", Decimal(12345678)); });
        activate(grid);
        const auto at = [&](int column) {
            return grid.viewport()->mapTo(&grid, grid.visualRect(grid.rows().index(0, column)).center());
        };
        const auto width = [&] { return grid.columnWidth(1); };
        QTest::mouseClick(grid.windowHandle(), Qt::LeftButton, {}, at(0));
        QTest::keyClicks(QApplication::focusWidget(), "5");
        const int before = width();
        QTest::mouseClick(grid.windowHandle(), Qt::LeftButton, {}, at(2));
        // Ten waits of 100 ms are longer than the 800 ms set above. So the width holds only if
        // each movement of the mouse starts the waiting anew.
        for (int pixels = 0; pixels < 10; ++pixels) {
            QTest::qWait(100);
            QTest::mouseMove(grid.windowHandle(), at(2) + QPoint(pixels, 0));
            QCOMPARE(width(), before);
        }
        // The mouse has come to rest now, and the column may grow.
        QTRY_COMPARE_GT(width(), before);
    }

    void aReportMakesRoomWhileItsScrollBarIsDragged()
    {
        Grid grid({{"name"}, {.name = "sum", .kind = Kind::Number, .places = 2}});
        // The long names take up the width, and the one large sum lies far down in row 500, so the
        // first layout can't know how much room it needs.
        for (int row = 0; row < 1000; ++row)
            grid.rows().add(
                {{"name", QString(60, u'名')}, {"sum", row == 500 ? 123450 : 1}}); // No sample has this row.
        activate(grid);
        const auto isWhole = [&] {
            return grid.columnWidth(1) > grid.fontMetrics().horizontalAdvance("123,450.00") + 2 * ColumnFitter::Margin;
        };
        QVERIFY(!isWhole());
        const QScrollBar *bar = grid.verticalScrollBar();
        // The button stays down on the scroll bar until the end: the column has to widen as soon
        // as row 500 comes into view, without waiting for the release.
        QTest::mousePress(grid.windowHandle(), Qt::LeftButton, {}, bar->mapTo(&grid, QPoint(5, 20)));
        QTest::mouseMove(grid.windowHandle(), bar->mapTo(&grid, bar->rect().center()));
        grid.scrollTo(grid.rows().index(500, 0));
        QTRY_VERIFY(isWhole());
        QTest::mouseRelease(grid.windowHandle(), Qt::LeftButton, {}, {});
    }

    void aHandlerMayCloseTheWindow()
    {
        // Created with new because the handler deletes it. That happens while acceptEdit() is
        // still running, so the grid must not touch its own members after sending cellEdited.
        auto *shop = new Shop;
        connect(shop->grid, &Grid::cellEdited, shop, [&] {
            delete shop;
            shop = nullptr;
        });
        shop->type("x");
        shop->grid->acceptEdit();
        QVERIFY(!shop);
    }

    void boxesTellWhatAPersonDid()
    {
        QWidget window;
        auto *layout = new QVBoxLayout(&window);
        auto *edit = new AmountBox;
        auto *choice = new ChoiceBox;
        layout->addWidget(edit);
        layout->addWidget(choice);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        QSignalSpy amount(edit, &EditBox::edited), party(choice, &ChoiceBox::edited);

        edit->setAmount(5);
        choice->setText("code");
        edit->setFocus();
        choice->setChoices({"code", "next"});
        // One notch down would move a plain combo box on from "code" to "next".
        QWheelEvent wheel({}, {}, {}, {0, -120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(choice, &wheel); // the pointer only passes over it
        choice->setFocus();
        // Values, choices and focus set by code, and a wheel over the box, are not edits by a
        // person.
        QVERIFY(amount.isEmpty() && party.isEmpty());

        // The message takes the focus away while the edit is being reported. Neither that nor
        // leaving the box later may report it a second time.
        connect(choice, &ChoiceBox::edited, &window, [&] {
            QTimer::singleShot(50, &window, [] { QApplication::activeModalWidget()->close(); });
            QMessageBox::information(&window, "", "?");
        });
        QTest::keyClicks(choice, "x");
        QTest::keyClick(choice, Qt::Key_Return);
        window.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        edit->setFocus();
        QCOMPARE(party.size(), 1);
        QCOMPARE(party.first().first().toBool(), true);

        edit->selectAll();
        QTest::keyClicks(edit, "12.345");
        choice->setFocus();
        QCOMPARE(amount.size(), 1);
        QCOMPARE(edit->amount().text(), "12.345");
        edit->setFocus();
        edit->selectAll();
        PreparedAnswers answers;
        QSignalSpy saves(edit, &EditBox::enterPressed);
        // The letters o make this no number: Return must say so once, send neither signal and
        // leave the amount at 12.345.
        QTest::keyClicks(edit, "1oo");
        QTest::keyClick(edit, Qt::Key_Return);
        QVERIFY(saves.isEmpty() && amount.size() == 1 && answers.said().size() == 1);
        QCOMPARE(edit->amount().text(), "12.345");
    }

    void aRefusedAmountBringsThePersonBack()
    {
        QWidget window;
        auto *amount = new AmountBox(&window);
        auto *next = new ChoiceBox(&window);
        // Moves the second box aside, so that a click on it can't hit the amount.
        next->move(200, 0);
        activate(window);
        // Follows the object that Qt names as the receiver of input, which can differ from the
        // widget that has the focus once a change of focus is undone halfway.
        const QObject *inputMethodServes = nullptr;
        connect(qApp, &QGuiApplication::focusObjectChanged, &window,
                [&](const QObject *object) { inputMethodServes = object; });
        const std::function<void()> ways[] = {
            [&] { QTest::keyClick(amount, Qt::Key_Tab); },
            [&] { QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, next->geometry().center()); }};
        for (const auto &leave : ways) {
            PreparedAnswers answers;
            amount->setFocus();
            QTest::keyClicks(amount, "1oo");
            leave();
            QCOMPARE(answers.said().size(), 1);
            // The click that tried to leave lands on a choice box, and its list must not stay open
            // when the person is sent back.
            QVERIFY(!QApplication::activePopupWidget());
            QTRY_COMPARE(inputMethodServes, amount);
            // The 7 must replace the refused text and not be added to it. With a proper amount the
            // same way out then works.
            QTest::keyClicks(QApplication::focusWidget(), "7");
            leave();
            QCOMPARE(amount->amount().text(), "7");
            QVERIFY(next->hasFocus());
        }
    }

    void windowsAskOnceAndLiveOnce()
    {
        // A local class can't use the variables of its function unless they are static. They are
        // set again below because static values outlast the test.
        static int asked;
        static bool allowed;
        asked = 0;
        allowed = false;
        struct Document : Window {
            bool mayClose() override
            {
                // The answer stays false throughout, so it is the close() in here that closes the
                // window. Being called from inside the question, it must not ask again, or the
                // count would be too high.
                ++asked;
                close(); // its own save closes it
                return allowed;
            }
        };
        registerWindow<Document>("w_document");
        QPointer<Window> first = openWindow("w_document", "1");
        // The same name and parameter give back the open window and ask nothing.
        QCOMPARE(openWindow("w_document", "1"), first);
        QCOMPARE(asked, 0);
        // Another parameter replaces the window: the old one is asked once and goes. The QPointer
        // turns null if the old window is deleted, so the comparison below doesn't use a stale
        // address.
        Window *second = openWindow("w_document", "2");
        QCOMPARE(asked, 1);
        QVERIFY(second != first && second->parameter() == "2");
        second->close();
        QCOMPARE(asked, 2);
        QVERIFY(!liveWindow("w_document"));
    }
};

// Creates the application and runs the private slots in the order of their declaration. A slot
// with a partner named _data runs once for each row of it.
QTEST_MAIN(GridTest)
#include "test_grid.moc"
#include "wrongnames.h"
