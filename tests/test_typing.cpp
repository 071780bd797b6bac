// uses: kestrin system temp docbench opsbench print report xls
// What all one-line boxes and cells do with pasted text and with a click.
#include "books/tables.h"
#include "desk.h"
#include "runtime/controls/application.h"
#include "runtime/controls/datebox.h"
#include "test_person.h"
#include "windows.h"

#include <QClipboard>
#include <QDropEvent>
#include <QMenu>
#include <QMimeData>
#include <QSignalSpy>
#include <QStandardPaths>
#include <tuple>

namespace {

void pasteByKeys(QLineEdit *line, const QString &text)
{
    QGuiApplication::clipboard()->setText(text);
    // The line inside an editable combo box has the box as its focus proxy, so a real key press
    // reaches the box first and is handed on from there. Sent straight to the line, Ctrl+V would
    // skip that way.
    QTest::keyClick(line->focusProxy() ? line->focusProxy() : line, Qt::Key_V, Qt::ControlModifier);
}

void pasteByMenu(QLineEdit *line, const QString &text)
{
    QGuiApplication::clipboard()->setText(text);
    // The menu belongs to the caller, hence the unique_ptr.
    const std::unique_ptr<QMenu> menu(line->createStandardContextMenu());
    // The text of the action can go on with a tab and the shortcut, so only its start is compared.
    // It is Qt's English text: under a translation no action would match and nothing would be
    // pasted.
    for (QAction *action : menu->actions()) {
        if (action->text().startsWith("&Paste"))
            action->trigger();
    }
}

// An input method can offer the clipboard among its words.
void pasteByInputMethod(QLineEdit *line, const QString &text)
{
    // A committed string touches neither the clipboard nor the paste action, so the line has to
    // clean it on a way of its own.
    QInputMethodEvent word;
    word.setCommitString(text);
    QApplication::sendEvent(line, &word);
}

void dropAtTheEnd(QLineEdit *line, const QString &text)
{
    QMimeData data;
    data.setText(text);
    // A point near the right edge lies behind a text shorter than the line, so what is dropped
    // there is appended.
    const QPoint end(line->width() - 4, line->height() / 2);
    // The drag has to enter first: Qt gives a drop to the widget that accepted the entering drag,
    // and a drop alone would reach nobody.
    QDragEnterEvent enter(end, Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(line, &enter);
    QDropEvent drop(end, Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(line, &drop);
}

// Focus and keys need an active window, and activation comes later from the window system, so this
// waits for it. A failed QVERIFY leaves only this function: the test is marked as failed but runs
// on.
void activate(QWidget *window)
{
    window->show();
    window->activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(window));
}

} // namespace

class TypingTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // From here on Qt's standard paths lead to test folders, not to those of the user. It has
        // to come before anything asks for a path.
        QStandardPaths::setTestModeEnabled(true);
        registerAllWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    // Breaks and tabs at the ends are dropped and each run of them inside becomes one blank, while
    // plain blanks stay as they were pasted. A break already in the text, as in the case with 旧,
    // isn't touched. A paste that comes to nothing still removes the selection. Zero-width joiners
    // survive, but direction marks don't.
    void pastedTextBecomesOneLine()
    {
        // The brackets mark the selection before the paste, and the bar marks the cursor after it.
        const std::array<QString, 3> cases[] = {
            {"[]", "张三\r\n", "张三|"},          {"[]", "\t\n甲\t乙\r\n丙\u2028丁\n\n", "甲 乙 丙 丁|"},
            {"[]", " 甲  乙 \n", " 甲  乙 |"},    {"张[]丰", "\n三\n", "张三|丰"},
            {"[张三]", "张\n三", "张 三|"},       {"甲[乙]丙", "\n", "甲|丙"},
            {"旧\n名[]", "字\n", "旧\n名字|"},    {"[]", "\uFEFF\u200B张\u00AD三\u2069\n\u202C", "张三|"},
            {"[]", "\u202A甲\u00A0乙", "甲 乙|"}, {"甲[乙]丙", "\u200D\u200C\u200E", "甲\u200D\u200C|丙"}};
        // Each way of pasting goes through all the cases, with a new box each time, so no undo
        // step is left over from the case before.
        for (const auto paste : {pasteByKeys, pasteByMenu, pasteByInputMethod}) {
            for (const auto &[before, pasted, after] : cases) {
                EditBox box;
                box.show();
                const QString text = QString(before).remove('[').remove(']');
                box.setText(text);
                // In 甲[乙]丙 the brackets stand at 1 and 3, so the cursor goes to 1 and selects 3 -
                // 1 - 1 = 1 character. With [] it selects none.
                box.setCursorPosition(before.indexOf('['));
                box.cursorForward(true, before.indexOf(']') - before.indexOf('[') - 1);
                paste(&box, pasted);
                // With the bar put in at the cursor, one comparison checks both the text and the
                // cursor.
                QCOMPARE(box.text().insert(box.cursorPosition(), '|'), after);
                QVERIFY(box.isModified());
                // A single undo must restore the text, so removing the selection, inserting and
                // cleaning have to form one step.
                box.undo();
                QCOMPARE(box.text(), text);
            }
        }
    }

    void noWindowTakesALineBreak()
    {
        // Declared before the desks, it outlives each of them and is there for whatever they ask.
        PreparedAnswers no;
        int boxes = 0;
        for (const QString &name : windowNames()) {
            const Desk desk(name, name == "w_sptm_temp" ? "苹果" : "");
            QVERIFY2(desk.window, qPrintable(name));
            for (QLineEdit *line : desk.window->findChildren<QLineEdit *>()) {
                // Nobody can paste into hidden or read-only lines, and the line inside a DateBox
                // is left out too.
                if (!line->isVisible() || line->isReadOnly() || qobject_cast<DateBox *>(line->parent()))
                    continue;
                line->selectAll();
                // Digits suit boxes for words and for amounts alike, so one text serves for all
                // the lines.
                pasteByMenu(line, "12\n");
                QVERIFY2(line->text() == "12", qPrintable(name + ' ' + line->objectName()));
                ++boxes;
            }
        }
        // Without this the test would also pass if no line were found.
        QCOMPARE_GT(boxes, 50);
    }

    void aPastedNameIsTheSameName()
    {
        // The client is in the books before the window opens, so the pasted name has one to match.
        store("clientml", {{"khmc", "张三"}, {"flag", "客户"}});
        PreparedAnswers person({Answer::Yes});
        const Desk desk("w_ware_sales");
        activate(desk.window);
        pasteByKeys(desk.find<ChoiceBox>("ddlb_1")->lineEdit(), "张三\n");
        desk.press("cb_1");
        desk.grid()->go(0, "spmc");
        pasteByKeys(desk.find<QLineEdit>("cellEditor"), "苹果\t\r\n");
        // Unlike the name, the dropped remark keeps a blank between its two lines.
        dropAtTheEnd(desk.find<QLineEdit>("sle_2"), "周五\n送货\n");
        desk.press("cb_3");
        // Only what stands before the first comma is compared.
        QCOMPARE(database().text("select khmc || '/' || demo from ware_sales_title").section(',', 0, 0),
                 "张三/周五 送货 ");
        QCOMPARE(database().text("select spmc from stock_log"), "苹果");
        // The pattern also matches the name with something behind it, so a second client made from
        // the pasted line break would bring the count to 2.
        QCOMPARE(database().text("select count(*) from clientml where khmc like '张三%'"), "1");
    }

    void aTypedNameLosesTheBlanksAtItsEnds()
    {
        // This name is stored with a blank at its end. Further down it must come back unchanged,
        // since without the blank it would be another name.
        store("clientml", {{"khmc", "李四 "}, {"flag", "客户"}});
        const auto typed = [](const Desk &desk, const QString &box, const QString &text) {
            auto *control = desk.find<QWidget>(box);
            auto *line = qobject_cast<QLineEdit *>(control);
            // Some names belong to a line edit itself, others to a control with the line inside
            // it.
            line = line ? line : control->findChild<QLineEdit *>();
            line->setEnabled(true);
            control->setFocus();
            line->selectAll();
            // This replaces the selection and, unlike setText, counts as an edit by the user.
            line->insert(text);
            // The line is read after this, so the result is what the box keeps and not what was
            // typed.
            takeTypingIn(desk.window);
            return line->text();
        };
        PreparedAnswers no;
        const std::tuple<const char *, const char *, bool> boxes[] = {
            {"w_ware_sales", "ddlb_1", true},   {"w_ware_sales", "ddlb_4", true},
            {"w_ware_sales", "sle_2", false}, // a remark
            {"w_kestrin_income", "khmc", true}, {"w_account_inout", "account_in", true},
            {"w_repair_temp", "splb", true},    {"w_commod_struct", "ddlb_2", true},
            {"w_mdmc_modify", "sle_1", true},   {"w_ware_sales_query", "ddlb_2", true},
        };
        for (const auto &[window, box, isName] : boxes) {
            const Desk desk(window);
            activate(desk.window);
            // Both the plain and the wide blank go from the ends of a name, and the blank inside
            // stays. A remark keeps them all.
            QCOMPARE(typed(desk, box, " 新 名\u3000 "), isName ? "新 名" : " 新 名\u3000 ");
        }

        const Desk desk("w_ware_sales");
        activate(desk.window);
        for (const QString stored : {"李四 ", "零售客户", "  "}) // The last is a name of blanks alone.
            QCOMPARE(typed(desk, "ddlb_1", stored), stored);
        // The spy is set after the loop, so the names tried there don't count. The three steps
        // that follow may report one edit in all.
        QSignalSpy edits(desk.find<ChoiceBox>("ddlb_1"), &ChoiceBox::edited);
        QCOMPARE(typed(desk, "ddlb_1", "   "), "   ");
        desk.party("零售客户");
        QCOMPARE(typed(desk, "ddlb_1", "零售客户 "), "零售客户");
        QCOMPARE(edits.size(), 1);

        desk.press("cb_1");
        desk.type(0, "spmc", "苹果\u3000");
        desk.type(0, "spsj", "8");
        desk.type(0, "spmc", "苹果 "); // as it is, so the line isn't priced again
        // Pricing the line again would replace the 8 typed above, so the price shows whether that
        // happened.
        QCOMPARE(desk.cells(0, "spmc spbh spsj"), "苹果 A1 8");
        for (const char *column : {"mdmc", "ggdw", "ggxh", "splb", "spys"}) {
            desk.type(0, column, " 新 ");
            QCOMPARE(desk.rows().text(0, column), "新");
        }
        // The remark of a line keeps its blank, as the remark of the whole sale does.
        desk.type(0, "spdemo", "送 ");
        QCOMPARE(desk.rows().text(0, "spdemo"), "送 ");
    }

    // A box without the focus can't lose it, so it has to report a drop without waiting for that.
    void aDropBesideTheFocusIsAccepted()
    {
        QWidget window;
        auto *focused = new EditBox(&window), *edit = new EditBox(&window);
        auto *choice = new ChoiceBox(&window);
        activate(&window);
        focused->setFocus();
        QStringList accepted;
        connect(edit, &EditBox::edited, this, [&] { accepted << edit->text(); });
        connect(choice, &ChoiceBox::edited, this, [&] { accepted << choice->text(); });
        dropAtTheEnd(edit, "甲\n");
        dropAtTheEnd(choice->lineEdit(), "乙");
        // The signals may come only from the event loop, so this waits for them. The order must be
        // that of the drops.
        QTRY_COMPARE(accepted, QStringList({"甲", "乙"}));
    }

    // Alt belongs to buttons and menus, also to those of another window.
    void altTypesNothing()
    {
        const Desk desk("w_ware_sales");
        activate(desk.window);
        desk.find<ChoiceBox>("ddlb_1")->setFocus();
        // If Alt+3 typed anything, the text would be 34 and not 4.
        const auto typeBoth = [] {
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_3, Qt::AltModifier);
            press(Qt::Key_4);
        };
        typeBoth();
        QCOMPARE(desk.find<ChoiceBox>("ddlb_1")->text(), "4");
        desk.press("cb_1");
        // The same keys must do the same in a cell of the grid, whose editor is another line.
        typeBoth();
        QCOMPARE(desk.find<QLineEdit>("cellEditor")->text(), "4");
    }

    // A cashier looks at the goods. Somebody who mistyped looks at the screen.
    void theMessageAboutARefusedNumberOutlastsOnlyScans()
    {
        const Desk desk("w_ware_sales");
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        const auto staysAfter = [&](const QString &typed, const QString &next) {
            activate(desk.window);
            desk.grid()->go(0, "xssl");
            bool stays = false;
            // The message is modal, so type(typed) below doesn't return while it is open. The look
            // at it is queued beforehand and runs inside the message's own event loop.
            QTimer::singleShot(0, this, [&] {
                QWidget *message = QApplication::activeModalWidget();
                // What is typed next has to reach the message, so this waits until the focus is in
                // it.
                QTRY_VERIFY(message && message->isAncestorOf(QApplication::focusWidget()));
                type(next);
                stays = message->isVisible();
                // Closing ends the modal loop and lets type(typed) return. Whether the message was
                // still open has been noted before.
                message->close();
            });
            type(typed);
            return stays;
        };
        QVERIFY(!staysAfter("6o\r", "\r"));
        QVERIFY(!staysAfter("99999999999\r", "\r"));
        // A code that ends in Enter is a scan and leaves the message open, while a lone Enter, as
        // in the two cases above, closes it.
        QVERIFY(staysAfter("6o\r", "6901234567892\r"));
        QVERIFY(staysAfter("36901234567892\r", "\r")); // Some scanners send a second Enter.
        QVERIFY(staysAfter("36901234567892\t", "6901234567892\t"));
        // None of the five refused numbers may have got into the cell.
        QCOMPARE(desk.cells(0, "xssl"), "1");
    }

    void aClickSelectsWhatItMeansToReplace()
    {
        const QString name = "弯头 (热水) 25";
        QWidget window;
        auto *edit = new EditBox(&window);
        auto *choice = new ChoiceBox(&window);
        auto *amount = new AmountBox(&window);
        auto *words = new WordsBox;
        // The parent is set before the window is shown, because a child added to a visible window
        // stays hidden until it is shown itself.
        words->setParent(&window);
        edit->setText(name);
        choice->setText(name);
        amount->setAmount(12);
        words->setText(name);
        activate(&window);
        // The three texts are what is selected after a first click, a second one and a double
        // click. A name is selected whole, then gives way to the cursor, and a double click takes
        // all of it again. An amount stays selected throughout. The WordsBox selects only the word
        // under the mouse.
        const std::tuple<QLineEdit *, QString, QString, QString> cases[] = {{edit, name, "", name},
                                                                            {choice->lineEdit(), name, "", name},
                                                                            {amount, "12.00", "12.00", "12.00"},
                                                                            {words, "", "", "弯头"}};
        for (const auto &[line, atFirst, atSecond, atDouble] : cases) {
            // Eight pixels from the left edge is over the first word, which the double click on
            // the WordsBox has to find.
            const QPoint place(8, line->height() / 2);
            QTest::mouseClick(line, Qt::LeftButton, {}, place);
            QCOMPARE(line->selectedText(), atFirst);
            QTest::mouseClick(line, Qt::LeftButton, {}, place);
            QCOMPARE(line->selectedText(), atSecond);
            QTest::mouseDClick(line, Qt::LeftButton, {}, place);
            QTest::mouseRelease(line, Qt::LeftButton, {}, place);
            QCOMPARE(line->selectedText(), atDouble);
        }
        // Somebody presses the wheel by accident.
        QTest::mouseClick(amount, Qt::MiddleButton, {}, {amount->width() - 8, amount->height() / 2});
        // The click lands near the right edge, away from the place of the others, and still the
        // whole amount must stay selected.
        QCOMPARE(amount->selectedText(), "12.00");
    }

    void aClickSelectsTheDashes()
    {
        const auto typedAfterClick = [](QLineEdit *line, Qt::MouseButton button = Qt::LeftButton) {
            // A click behind the text would put the cursor at its end, so A1 is appended unless
            // the click has selected the dashes.
            QTest::mouseClick(line, button, {}, {line->width() - 4, line->height() / 2});
            type("A1");
            return line->text();
        };
        // Only a text of just two dashes stands for an empty one. --大 has a word in it, so it must
        // come out as --大A1.
        const Record goods = {{"spbh", "--"}, {"spdw", "--"}, {"ggxh", "--大"}, {"spys", "--"}};
        answered("w_spmc_temp", goods, [&](QWidget &editor) {
            QCOMPARE(typedAfterClick(editor.findChild<QLineEdit *>("sle_7")), "A1");
            QCOMPARE(typedAfterClick(editor.findChild<ChoiceBox *>("ddlb_5")->lineEdit()), "A1");
            QCOMPARE(typedAfterClick(editor.findChild<QLineEdit *>("sle_8")), "--大A1");
            QCOMPARE(typedAfterClick(editor.findChild<QLineEdit *>("sle_9"), Qt::MiddleButton), "A1");
        });

        const Desk desk("w_ware_sales");
        activate(desk.window);
        desk.party("张三");
        desk.press("cb_1");
        desk.grid()->go(0, "spbh");
        // The cell must hold the dashes beforehand, or the next check would prove nothing.
        QCOMPARE(desk.cells(0, "spbh"), "--");
        QCOMPARE(typedAfterClick(desk.find<QLineEdit>("cellEditor")), "A1");
    }
};

int main(int argc, char **argv)
{
    // QTEST_MAIN would make a plain QApplication, but these tests run under the program's own
    // Application. It is made before the test object and outlives it.
    Application application(argc, argv);
    TypingTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "test_typing.moc"
