// uses: kestrin system temp docbench opsbench print report xls
// runs once: it tries the mouse and the keys, which don't depend on the database
// What a person does on a real screen is what the books get. Only here does a balloon take a click, does a held key
// repeat, and does the second half of a double-click reach another window.
#include "books/names.h"
#include "books/tables.h"
#include "desk.h"
#include "runtime/controls/application.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/style.h"
#include "screen.h"
#include "windows.h"

#include <QAbstractItemView>
#include <QClipboard>
#include <QMenu>
#include <QMessageBox>
#include <QStandardPaths>

namespace {

// A sale of apples with so many lines, whose window has the focus.
struct Sale : Desk {
    // The keys and clicks come from outside the program and go to the window that has the focus,
    // so without an active window no test could mean anything.
    explicit Sale(int lines) : Desk("w_ware_sales")
    {
        if (!QTest::qWaitForWindowActive(window))
            qFatal("the window stays inactive");
        // A sale without lines stays entirely blank, for the test that fills in the client itself.
        if (lines > 0)
            party("张三");
        for (int line = 0; line < lines; ++line) {
            press("cb_1");
            type(line, "spmc", "苹果");
        }
    }

    // The result is in the coordinates of the viewport, not of the window, so clicks have to be
    // aimed at the viewport.
    QRect cell(int row, const QString &column) const
    {
        return grid()->visualRect(rows().index(row, rows().column(column)));
    }
    void clickCell(int row, const QString &column, int times = 1) const
    {
        // This is handed over as a function, so the place is worked out when the click needs it
        // and not before.
        const auto place = [&] { return cell(row, column); };
        click(grid()->viewport(), place, times);
    }
    // The cells of a column, as "1 1 3".
    QString all(const QString &column) const
    {
        QStringList result;
        for (int row = 0; row < rows().count(); ++row)
            result << cells(row, column);
        return result.join(' ');
    }
    // One text for all boxes and visible cells lets a test notice a change anywhere, also where it
    // didn't expect one.
    QString everything() const
    {
        QStringList result;
        for (const QLineEdit *box : window->findChildren<QLineEdit *>()) {
            // The editor comes and goes with the cell being edited and repeats what the cell
            // holds, so its text would make equal sales look different.
            if (box->objectName() != "cellEditor")
                result << box->text();
        }
        for (const Column &column : grid()->visibleColumns())
            result << all(column.name);
        return result.join('|');
    }
};

int repeats = 0; // So many times a held key has come again.

// The list, calendar or chooser that is open.
QAbstractItemView *list()
{
    // A popup comes before a modal window, because it lies on top and takes the keys first.
    const QWidget *popup = QApplication::activePopupWidget();
    const QWidget *window = popup ? popup : QApplication::activeModalWidget();
    for (auto *view : window ? window->findChildren<QAbstractItemView *>() : QList<QAbstractItemView *>()) {
        // A list inside a modal window counts once that window is active. Before that, the keys
        // would still go elsewhere.
        if (view->isVisible() && (popup || window->isActiveWindow()))
            return view;
    }
    // The popup can itself be the view, which a search among its children doesn't find. Without a
    // popup the cast gives null, and that is what the waits for a closed list rely on.
    return qobject_cast<QAbstractItemView *>(QApplication::activePopupWidget());
}

void hold(const QStringList &keys)
{
    // The count is left over from the last key, and without this the wait below could end at once.
    repeats = 0;
    for (const QString &key : keys)
        useHands({"keydown", key});
    await("repeated keys", [] { return repeats > 9; });
    // The keys are let go in reverse order. If Alt went up before the letter, the letter could
    // repeat as plain text.
    for (auto key = keys.rbegin(); key != keys.rend(); ++key)
        useHands({"keyup", *key});
}

void clickArrow(const QWidget *box)
{
    // The arrow is taken to be in the last 20 pixels: a box 120 wide is clicked between 100 and
    // 120.
    click(box, [&] { return box->rect().adjusted(box->width() - 20, 0, 0, 0); });
}

} // namespace

class ScreenTest : public QObject
{
    Q_OBJECT

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        // Qt sends this event ahead of the key press, even if the key then belongs to a shortcut,
        // so the repeats of Alt+D are counted as well.
        repeats += event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent *>(event)->isAutoRepeat();
        // The filter merely counts. With true the program would never see the event.
        return false;
    }

private slots:
    void initTestCase()
    {
        // Installed on the application, the filter sees the events of all its widgets, including
        // those of windows opened later.
        qApp->installEventFilter(this);
        // Settings and data then go to folders for tests and not to those of the person who runs
        // this.
        QStandardPaths::setTestModeEnabled(true);
        registerAllWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    // The balloon with the stock covers the lines above the one that was clicked.
    void aBalloonTakesNoClick()
    {
        const Sale sale(6);
        // The second case goes on from the first: the 3 in row 2 is still there when row 4 gets
        // its own. If the balloon kept the click, the 3 would land one line lower.
        for (const auto &[row, expected] : {std::pair(2, "1 1 3 1 1 1"), {4, "1 1 3 1 3 1"}}) {
            // The copy is needed because not every compiler lets a lambda capture a name from a
            // structured binding.
            act([&, row = row] {
                sale.clickCell(row + 1, "xssl");
                await("the balloon", [&] {
                    const auto *balloon = sale.window->findChild<QWidget *>("gnv_tooltipbox");
                    return balloon && balloon->isVisible();
                });
                sale.clickCell(row, "xssl");
                press("3 Return");
            });
            // The keys may still be on their way when the act is over, so the comparison is
            // repeated for a while.
            QTRY_COMPARE(sale.all("xssl"), expected);
        }
    }

    void aPriceIsTypedOverAfterItsPickerWasLeft()
    {
        const Sale sale(2);
        for (const int fromRight : {8, 30}) { // the decimals, and what stands before them
            act([&] {
                const auto digits = [&] {
                    const QRect cell = sale.cell(0, "spsj");
                    // One pixel is enough to choose the spot within the digits, 8 or 30 pixels
                    // from the right edge.
                    return QRect(cell.right() - fromRight, cell.center().y(), 1, 1);
                };
                click(sale.grid()->viewport(), digits, 2);
                await("the prices", [] { return list(); });
                press("Escape");
                await("the sale", [&] { return sale.window->isActiveWindow(); });
                // The whole price must be replaced wherever the click fell. If the cursor stayed
                // between the digits, the result would hold parts of the old price.
                press("1 2 Return");
            });
            QTRY_COMPARE(sale.all("spsj"), "12 10");
            // The second round expects the same texts, so it needs the old price back.
            sale.type(0, "spsj", "10");
        }
    }

    // The rest of a hasty double-click doesn't reach the document below.
    void aClickThatClosesSomethingDoesNothingElse()
    {
        // Five names of each sort make sure that the lists have an entry at index 3, which is the
        // one clicked below.
        for (const char *letter : {"a", "b", "c", "d", "e"}) {
            learnName(Role::Party, QString("甲") + letter, "客户");
            learnName(Role::Unit, QString("箱") + letter);
            store("commod", {{"spmc", QString("梨") + letter}, {"spsj1", Decimal(3)}});
        }
        // Each case names a column or a box, the keys that open the list from a cell, the clicks
        // that choose an entry, and what is typed afterwards. A box needs no keys, as its arrow is
        // clicked. What is typed contains 77 in each case, by which its arrival is noticed.
        const std::tuple<const char *, const char *, int, const char *> cases[] = {
            {"spmc", "Return", 2, "7 7"}, // a finder
            {"ggdw", "F4", 1, "7 7"},
            {"ddlb_1", "", 1, "7 7"},
            {"uo_1", "", 1, "2 0 7 7 0 1 0 2"}};
        for (const auto &[place, keys, clicks, typed] : cases) {
            QString usual;
            // The first round clicks as often as needed and keeps the outcome. The second clicks
            // once more and must end with the same sale.
            for (const int more : {0, 1}) {
                const Sale sale(6);
                sale.rows().set(0, "spmc", "");
                // This is null for the names of columns, which sends those cases to the cell
                // instead of an arrow.
                auto *box = sale.find<QWidget>(place);
                act([&, place = place, keys = keys, clicks = clicks, typed = typed] {
                    if (box) {
                        clickArrow(box);
                    } else {
                        sale.clickCell(0, place);
                        press(keys);
                    }
                    await("the list", [] { return list(); });
                    const QAbstractItemView *open = see(list);
                    const auto entry = [&] {
                        // A list with one column gives 1 / 2 = 0, its only column. In the calendar
                        // this is the middle of the page, away from the days of the neighbouring
                        // months.
                        return open->visualRect(open->model()->index(3, open->model()->columnCount() / 2));
                    };
                    click(open->viewport(), entry, clicks + more);
                    await("the sale", [&] { return sale.window->isActiveWindow() && !list(); });
                    press(typed + QString(" Return"));
                    // Without this wait the texts could be read before the last key has arrived,
                    // and both rounds would differ by chance.
                    await("what was typed", [&] { return sale.everything().contains("77"); });
                });
                if (more == 0)
                    usual = sale.everything();
                QVERIFY2(sale.everything() == usual,
                         qPrintable(QString("%1: %2, not %3").arg(place, sale.everything(), usual)));
            }
        }
    }

    void aHeldKeyPressesItsButtonOnce()
    {
        const Sale sale(8);
        // Alt+D removes a line. More than nine repeats arrive, so if each of them counted, none of
        // the eight lines would be left.
        act([&] { hold({"alt", "d"}); });
        QTRY_COMPARE(sale.rows().count(), 7);
        // A held Tab adds a line in the same way, and again just one.
        act([&] { hold({"Tab"}); });
        QTRY_COMPARE(sale.rows().count(), 8);
    }

    void aHeldKeyAnswersOneQuestion()
    {
        // Both start with the opposite of the expected answer, so a question that never came up
        // fails the test.
        bool first = false, second = true;
        // ask() doesn't return before it is answered. The timer lets the questions begin while the
        // act below is there to answer them.
        QTimer::singleShot(0, qApp, [&] {
            first = ask("Save?");
            second = ask("Print?");
        });
        const auto isAsked = [](const char *question) {
            const auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            return box && box->isActiveWindow() && box->text() == question;
        };
        act([&] {
            await("the first question", [&] { return isAsked("Save?"); });
            // The key goes on repeating while the first question closes and the second opens. The
            // second must still be there for the "n".
            hold({"y"});
            await("the second question", [&] { return isAsked("Print?"); });
            press("n");
        });
        QVERIFY(first && !second);
    }

    void altAndALetterCloseAListAndTypeNothing()
    {
        // The client's name begins with the "bob" typed below, so the list of clients opens.
        // Closing it must leave "bob" and not complete it to "bobby".
        learnName(Role::Party, "bobby", "客户");
        const Sale sale(1);
        act([&] {
            sale.clickCell(0, "mdmc");
            press("F4");
            await("the warehouses", [] { return list(); });
            // The shortcut closes the list, and its letter must not end up in the cell, which
            // still says 仓库 afterwards.
            press("alt+s");
            await("the sale", [] { return !list(); });
            press("Return");
        });
        QCOMPARE(sale.all("mdmc"), "仓库");
        act([&] {
            clickArrow(sale.find<QWidget>("ddlb_4"));
            await("the accounts", [] { return list(); });
            // From the list of a box the shortcut does its work as well: one key closes the list
            // and adds the second line.
            press("alt+a");
            await("the new line", [&] { return !list() && sale.rows().count() == 2; });
        });
        const Desk report("w_ware_sales_query_dj");
        QVERIFY(QTest::qWaitForWindowActive(report.window));
        auto *client = report.find<ChoiceBox>("ddlb_1");
        act([&] {
            click(client);
            press("b o b");
            await("the clients", [] { return list(); });
            press("alt+s");
            await("the report", [] { return !list(); });
        });
        QCOMPARE(client->text(), "bob");
    }

    void theWheelChangesNoBox()
    {
        const Sale sale(1);
        const QString before = sale.everything();
        for (const char *name : {"uo_1", "ddlb_1", "ddlb_2", "ddlb_4"}) {
            auto *box = sale.find<QWidget>(name);
            act([&] {
                click(box);
                // The box has the focus before the wheel turns, since that is when a box would
                // normally follow it.
                await("the focus", [&] { return box->hasFocus(); });
                // Under X11 a turn of the wheel is a click of a button, and 5 is downwards. These
                // are three turns.
                useHands({"click", "--repeat", "3", "5"});
                // Leaving the box makes it hand over a changed value, if there is one, before the
                // texts are compared.
                press("Tab");
                await("the next box", [&] { return !box->hasFocus(); });
            });
            QCOMPARE(sale.everything(), before);
        }
    }

    // The middle button is also that of the wheel, and pastes what is selected somewhere.
    void aMiddleClickReplacesAFigure()
    {
        const Sale sale(2);
        // With nothing selected, the 5 replaces the 1. Then the pasted 25 replaces that 5, and the
        // next 5 is added behind it, which gives 255 and not 5255.
        for (const auto &[selected, expected] : {std::pair("", "5 1"), {"25", "255 1"}}) {
            QGuiApplication::clipboard()->setText(selected, QClipboard::Selection);
            act([&] {
                sale.clickCell(0, "xssl");
                useHands({"click", "2"});
                press("5 Return");
            });
            QTRY_COMPARE(sale.all("xssl"), expected);
        }
    }

    void theClickThatClosesAListAlsoCountsWhereItLands()
    {
        const Sale sale(3);
        const auto *date = sale.find<QWidget>("uo_1");
        const auto openList = [&] {
            sale.clickCell(0, "ggdw");
            press("F4");
            await("the list", [] { return list(); });
        };
        act([&] {
            openList();
            // This one click closes the list and also moves to the third line, so the 13 belongs
            // there.
            sale.clickCell(2, "xssl");
            press("1 3 Return");
            openList();
            // The click goes to the very cell whose list is open. It must close the list and leave
            // the cell ready for typing.
            sale.clickCell(0, "ggdw");
            press("b o x Return");
            openList();
            // The click closes the list and adds the fourth line, whose quantity of 1 is the last
            // in the expected text.
            click(sale.find<QPushButton>("cb_1"));
            clickArrow(date);
            await("the calendar", [] { return list(); });
            click(date, [&] { return QRect(8, date->height() / 2, 4, 1); }); // the year
            press("2 0 7 7 Tab");
            await("the date", [&] { return sale.everything().contains("2077-"); });
        });
        QTRY_COMPARE(sale.all("xssl"), "1 1 13 1");
        QCOMPARE(sale.all("ggdw"), "box 箱 箱 箱");
    }

    void aPressThatClosesAListMayBeLetGoOutsideTheProgram()
    {
        const Sale sale(3);
        act([&] {
            sale.clickCell(0, "ggdw");
            press("F4");
            await("the list", [] { return list(); });
            // The mouse is moved by hand here and needs a place on the screen, not one within the
            // window.
            const QPoint cell =
                see([&] { return sale.grid()->viewport()->mapToGlobal(sale.cell(2, "xssl").center()); });
            useHands({"mousemove", QString::number(cell.x()), QString::number(cell.y()), "mousedown", "1"});
            await("the sale", [] { return !list(); });
            // The button comes up in the corner of the screen, where the program may not see it.
            // The shortcut after it shows that the sale still listens.
            useHands({"mousemove", "1", "1", "mouseup", "1"});
            press("alt+s");
            await("the question", [] { return QApplication::activeModalWidget(); });
            // The act ends only when this has closed the question.
            click(see([] { return QApplication::activeModalWidget()->findChildren<QPushButton *>().last(); }));
        });
        QCOMPARE(sale.rows().count(), 3);
    }

    // A click beside the menu only closes it, and the next one counts.
    void aMenuTakesNoMoreThanItsClick()
    {
        const Sale sale(3);
        const auto openMenu = [&] {
            sale.clickCell(0, "spsj");
            useHands({"click", "3"});
            await("the menu", [] { return QApplication::activePopupWidget(); });
            // The result is null if something other than a menu has opened.
            return qobject_cast<QMenu *>(see(&QApplication::activePopupWidget));
        };
        act([&] {
            const QMenu *menu = openMenu();
            const auto copying = [&] {
                QRect entry;
                // The entry is found by its text, so other entries may be added or moved. If none
                // matches, the place stays empty.
                for (QAction *action : menu->actions())
                    entry = action->text().contains("复制") ? menu->actionGeometry(action) : entry;
                return entry;
            };
            click(menu, copying, 2);
            await("the sale", [] { return !QApplication::activePopupWidget(); });
            press("7 Return");
            openMenu();
            sale.clickCell(2, "xssl", 2);
            press("7 Return");
        });
        QTRY_COMPARE(sale.all("xssl") + ' ' + sale.all("spsj"), "1 1 7 7 10 10");
    }

    void aChosenNameIsTypedOver()
    {
        learnName(Role::Account, "工行鄞州支行");
        const Desk voucher("w_kestrin_income");
        QVERIFY(QTest::qWaitForWindowActive(voucher.window));
        auto *bank = voucher.find<ChoiceBox>("bank");
        act([&] {
            clickArrow(bank);
            await("the list", [] { return list(); });
            // Down and Return choose the name from the list. The letters then replace it whole,
            // although nothing was marked by hand.
            press("Down Return i c b c Tab");
            await("the next box", [&] { return !bank->hasFocus(); });
        });
        QCOMPARE(bank->text(), "icbc");
    }

    // With one slip: the button for a new line is double-clicked, and the question tells what that has sold.
    void anEverydaySale()
    {
        store("commod", {{"spmc", "pear"}, {"spsj1", Decimal(3)}});
        const Sale sale(0);
        // The wait also asks for an active window, because a key sent too early would go to the
        // sale or to the question before.
        const auto answer = [](const QString &question, const char *key) {
            await(qPrintable(question), [&] {
                const auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
                return box && box->isActiveWindow() && (box->text() + box->informativeText()).contains(question);
            });
            press(key);
        };
        act([&] {
            press("b o b Return p e a r Return 3 Return");
            click(sale.find<QPushButton>("cb_1"), {}, 2);
            press("p l u m Return");
            click(sale.find<QWidget>("sle_1"));
            press("1 2 Return");
            answer("第2行只是上一行的重复：pear", "alt+n");
            await("the sale", [&] { return sale.window->isActiveWindow(); });
            sale.clickCell(1, "xssl");
            press("alt+d alt+s");
            answer("是否确认保存单据?", "alt+y");
            answer("是否打印销售单?", "alt+n");
            answer("是否继续录入新单据?", "alt+n");
        });
        // The sale closes itself after the last No, and what is stored is read after that.
        QTRY_VERIFY(!sale.window);
        QStringList stored;
        for (const Record &row : database().rows("select khmc, spmc, jhsl from stock_log order by id"))
            stored << row.text("khmc") + ' ' + row.text("spmc") + ' ' + row.number("jhsl").text();
        // A sale leaves the stock, so its quantities are negative: 3 of pear and the 1 that a new
        // line of plum begins with.
        QCOMPARE(stored, QStringList({"bob pear -3", "bob plum -1"}));
        QCOMPARE(database().number("select sum(ready_money) from in_ex_log"), Decimal(12));
        QCOMPARE(database().integer("select count(*) from report_cred"), 0);
    }
};

int main(int argc, char **argv)
{
    // The screen is set up before the application, which connects to it on starting. It also goes
    // last, since locals are destroyed in reverse order.
    const Screen screen;
    Application application(argc, argv);
    applyStyle(application);
    ScreenTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "test_screen.moc"
