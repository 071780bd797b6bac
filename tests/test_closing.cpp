// uses: kestrin system temp docbench opsbench print report xls
// What closes a window and what doesn't: Escape, the question whether to save, and a report that is asked for again.
#include "books.h"
#include "cupshop.h"
#include "frames/reports/query.h"
#include "kestrin/menus.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/datebox.h"
#include "test_person.h"
#include "windows.h"

#include <QCheckBox>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QTabWidget>

namespace {

// Sale is the stored document that the amending cases open and that the deletion case must find
// again. Typed consists of digits alone, so the same text can go into boxes for words and into
// boxes for figures.
const QString Sale = "20260302-0010", Typed = "731";

// Opens a window and waits until it is active, since the simulated keys need a window that holds
// the focus. A failure ends the whole run through qFatal(), so callers use the result without a
// null check. The name w_sptm_temp gets its own fixed parameter, whatever the caller passes.
Window *openInFront(const QString &name, const QString &parameter = {})
{
    Window *window = openWindow(name, name == "w_sptm_temp" ? QStringLiteral("杯子") : parameter);
    if (!window || !QTest::qWaitForWindowActive(window))
        qFatal("%s doesn't come to the front", qPrintable(name));
    return window;
}

// Presses it several times, or until the window is gone.
bool staysAfterEscape(QWidget *window)
{
    // The pointer turns null if Escape leads to the window's deletion, so the loop and the return
    // never touch a dead object. A window that is merely hidden counts as closed too.
    const QPointer<QWidget> alive = window;
    for (int times = 0; times < 4 && alive && alive->isVisible(); ++times)
        QTest::keyClick(window->focusWidget() ? window->focusWidget() : window, Qt::Key_Escape);
    return alive && alive->isVisible();
}

// Decides which controls the tests try. A choice box that can't be edited needs a second entry, or
// no key could change it. For an edit box isHidden() is asked, not isVisible(), because a box on a
// tab page at the back is invisible without being hidden itself.
bool takesTyping(const QWidget *control)
{
    if (const auto *grid = qobject_cast<const Grid *>(control))
        return grid->takesEdits();
    if (const auto *box = qobject_cast<const EditBox *>(control))
        return !box->isReadOnly() && !box->isHidden();
    if (const auto *box = qobject_cast<const ChoiceBox *>(control))
        return box->isEditable() || box->count() > 1;
    return control->inherits("DateBox") || control->inherits("QCheckBox") || control->inherits("QPlainTextEdit");
}

// The tests address a control by its index in this list and look it up again in a newly opened
// window. That works only while the same window, opened the same way, yields the same controls in
// the same order.
QWidgetList controlsOf(const QWidget &window)
{
    QWidgetList controls = window.findChildren<QWidget *>();
    controls.removeIf([](const QWidget *control) { return !control->isEnabled() || !takesTyping(control); });
    return controls;
}

// Brings the tab page with the control to the front, as a widget on a page at the back can't take
// the keyboard focus. Without a QTabWidget in the window the loop doesn't run at all.
void turnToPageOf(QWidget *control)
{
    auto *pages = control->window()->findChild<QTabWidget *>();
    for (int page = 0; pages && page < pages->count(); ++page) {
        if (pages->widget(page)->isAncestorOf(control))
            pages->setCurrentIndex(page);
    }
}

// Types into a new row and leaves the cell. The rows are added blank, so that nothing but the typing is unsaved.
void typeIntoGrid(Grid &grid)
{
    // The second blank row gives the Down key somewhere to go, and it is this move that leaves the
    // cell. The grid must have a visible column that isn't read-only, as the search result is used
    // at once.
    const int row = grid.rows().add();
    grid.rows().add();
    const QList<Column> columns = grid.visibleColumns();
    grid.go(row, std::ranges::find(columns, false, &Column::readOnly)->name);
    type(Typed);
    press(Qt::Key_Down);
}

// A box keeps the focus, so its text is not yet accepted.
void typeInto(QWidget *control)
{
    turnToPageOf(control);
    // With the Tab reason a Qt line edit selects its whole text, so what is typed next replaces
    // the old contents and isn't added to them.
    control->setFocus(Qt::TabFocusReason);
    // Each sort of control gets a key that really changes it. A fixed list moves up from any entry
    // but the first and down otherwise: index 2 goes to 1, index 0 goes to 1. A date box gets a
    // full date of eight digits, a check box a space that toggles it.
    const auto *choice = qobject_cast<ChoiceBox *>(control);
    if (auto *grid = qobject_cast<Grid *>(control))
        typeIntoGrid(*grid);
    else if (choice && !choice->isEditable())
        press(choice->currentIndex() > 0 ? Qt::Key_Up : Qt::Key_Down);
    else
        type(control->inherits("DateBox") ? "20250731" : control->inherits("QCheckBox") ? " " : Typed);
}

// Types what a box for a figure or a date refuses. Returns false if the control isn't one and has none.
bool typeNonsenseInto(QWidget *control)
{
    turnToPageOf(control);
    // Asked only after the page was turned, so what is still invisible here is not merely on
    // another page.
    if (!control->isVisible())
        return false;
    if (auto *grid = qobject_cast<Grid *>(control)) {
        const QList<Column> columns = grid->visibleColumns();
        // Only a writable column of figures can refuse the text, so a grid without one is reported
        // as not suited.
        const auto figure = std::ranges::find_if(
            columns, [](const Column &column) { return column.kind == Kind::Number && !column.readOnly; });
        if (figure == columns.end())
            return false;
        grid->go(grid->rows().add(), figure->name);
    } else if (control->inherits("AmountBox") || control->inherits("DateBox")) {
        control->setFocus(Qt::TabFocusReason);
    } else {
        return false;
    }
    // The date is one digit short, and the figure has the letter o where a zero would be. Both
    // look nearly right but can't be read as a value.
    type(control->inherits("DateBox") ? "2025073" : "6o");
    return true;
}

// Gives a value to compare before and after, not one to show. Other controls are read through
// their Qt user property, such as the checked state of a check box. A grid has its visible cells
// joined without separators, row by row.
QVariant contentsOf(const QWidget *control)
{
    const auto *grid = qobject_cast<const Grid *>(control);
    if (!grid)
        return control->metaObject()->userProperty().read(control);
    QString cells;
    for (int row = 0; row < grid->rows().count(); ++row) {
        for (const Column &column : grid->visibleColumns())
            cells += grid->rows().text(row, column.name);
    }
    return cells;
}

bool keepsTypingIn(QWidget *control)
{
    const QVariant before = contentsOf(control);
    typeInto(control);
    const QVariant typed = contentsOf(control);
    // The first comparison makes sure the typing had an effect, or an idle control would pass. The
    // order matters as well: the control is read again only if its window has survived Escape,
    // because it may be gone together with the window.
    return typed != before && staysAfterEscape(control->window()) && contentsOf(control) == typed;
}

// Opens a window as the menu does, through the first item that targets it. The menu must contain
// such an item.
void askFor(const QList<MenuItem> &menu, const QString &window)
{
    menu_open(*std::ranges::find_if(menu, [&](const MenuItem &item) { return item.target.window == window; }));
}

} // namespace

// All tests share the shop that is opened once, so documents stored by one are there for the next.
// Only the windows are cleared, after each test function and each of its data rows.
class ClosingTest : public QObject
{
    Q_OBJECT

    static void closeAll()
    {
        PreparedAnswers no;
        closeWindowsBut(nullptr);
        // Closed windows may still wait for deleteLater(). Sending these events removes them now,
        // without a return to the event loop, so that nothing of an earlier window lingers in the
        // next step.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    // Books that the tests rely on by name: the operator 小王 is chosen in two windows, the
    // warehouse 后库 is the one to be renamed, and the two rows in demolog let the Down key reach a
    // second stored row.
    static void openShop()
    {
        openFreshSet();
        bookCupShop();
        store("emp_czy", {{"empid", "01"}, {"empname", "小王"}, {"idbh", 100}});
        store("demolog", {{"rq", in2026(3, 2)}, {"demo", "盘点"}});
        store("demolog", {{"rq", in2026(3, 3)}, {"demo", "对账"}});
        learnName(Role::Warehouse, "后库");
    }

private slots:
    void initTestCase()
    {
        registerAllWindows();
        openShop();
    }
    void cleanup() { closeAll(); }
    void cleanupTestCase() { closeWindowsAndBooks(); }

    void escapeKeepsWhatIsToBeStored_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("number");
        // Every registered window is tried without a number. The two rows after the loop open
        // stored documents, so amending is covered as well as entering.
        for (const QString &name : windowNames())
            QTest::newRow(qPrintable(name)) << name << "";
        QTest::newRow("an amended sale") << documentKind("销售").amendWindow << Sale;
        QTest::newRow("an amended voucher") << "w_kestrin_income"
                                            << "20260303-0010";
    }
    // Each control is tried alone, in a window that was opened for it.
    void escapeKeepsWhatIsToBeStored()
    {
        QFETCH(QString, name);
        QFETCH(QString, number);
        // Changing these controls only picks or looks up something, which leaves nothing to store.
        // They are expected to let the window close, as the boxes of a report are.
        const QStringList onlyChoosing = {"w_login.ddlb_2",    "w_login.sle_2",  "w_gysml_modify.ddlb_1",
                                          "w_emp_user.ddlb_1", "w_demolog.uo_2", "w_demolog.uo_3"};
        PreparedAnswers answers;
        const bool isReport = dynamic_cast<QueryWindow *>(openInFront(name, number));
        qsizetype count = controlsOf(*liveWindow(name)).size();
        if (isReport) // One of its boxes will do.
            count = qMin(count, qsizetype(1));
        for (int i = 0; i < count; ++i) {
            // A window that still held the typing of the previous control would stay open for that
            // reason and hide a control that isn't guarded. So each round starts with all windows
            // closed.
            closeAll();
            QWidget *control = controlsOf(*openInFront(name, number))[i];
            const QString path = name + '.' + control->objectName();
            if (isReport || onlyChoosing.contains(path)) {
                typeInto(control);
                QVERIFY2(!staysAfterEscape(control->window()), qPrintable(path));
            } else {
                QVERIFY2(keepsTypingIn(control), qPrintable(path));
            }
        }
    }

    void escapeClosesAnUntouchedWindow()
    {
        PreparedAnswers answers;
        for (const QString &name : windowNames()) {
            Window *window = openInFront(name);
            // Drops what was said while the window opened, so that the comparison after Escape
            // speaks of Escape alone.
            answers.said();
            // The main window is the one exception: it has to stay, while all the others have to
            // go.
            QVERIFY2(staysAfterEscape(window) == (name == "w_main"), qPrintable(name));
            QCOMPARE(answers.said(), QStringList());
            closeAll();
        }
    }

    void theEditorsKeepTheirTypingButCloseByTheirButton_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<Record>("arguments");
        // Takes the row with the smallest id, so the test needs no fixed number. An empty Record
        // opens the editor for a new entry instead.
        const auto first = [](const QString &table) {
            return Record{{"id", database().integer("select min(id) from " + table)}};
        };
        QTest::newRow("new goods") << "w_spmc_temp" << Record();
        QTest::newRow("stored goods") << "w_spmc_temp" << first("commod");
        QTest::newRow("a new party") << "w_khmc_temp" << Record();
        QTest::newRow("a stored party") << "w_khmc_temp" << first("clientml");
    }
    void theEditorsKeepTheirTypingButCloseByTheirButton()
    {
        QFETCH(QString, name);
        QFETCH(Record, arguments);
        PreparedAnswers answers;
        qsizetype count = 0;
        // The first visit changes nothing: it counts the controls and checks that an untouched
        // editor closes on Escape. The editor lives only during the callback, so the count is
        // carried out of it for the loop below.
        answered(name, arguments, [&](QWidget &editor) {
            count = controlsOf(editor).size();
            QVERIFY(!staysAfterEscape(&editor));
        });
        // Without this lower bound an editor whose controls weren't recognised would leave the
        // loop empty and the test would pass on nothing.
        QVERIFY(count >= 9);
        for (int i = 0; i < count; ++i) {
            // Each control gets an editor of its own. Escape must leave it open, the button cb_2
            // must close it at once, and answered() must then return false, as nothing was
            // confirmed.
            QVERIFY(!answered(name, arguments, [&](QWidget &editor) {
                QWidget *control = controlsOf(editor)[i];
                QVERIFY2(keepsTypingIn(control), qPrintable(control->objectName()));
                editor.findChild<QPushButton *>("cb_2")->click();
                QVERIFY(!editor.isVisible());
            }));
        }
        QCOMPARE(answers.said(), QStringList());
    }

    void aLookAtTheCalendarOrAListIsNoWork()
    {
        PreparedAnswers answers;
        Window *window = openInFront("w_kestrin_income");
        for (const char *box : {"rq", "khmc"}) {
            auto *shown = window->findChild<QWidget *>(box);
            // Five pixels from the right edge and at half height is where the box has its
            // drop-down button. A click in the middle would only set the cursor.
            QTest::mouseClick(shown, Qt::LeftButton, {}, {shown->width() - 5, shown->height() / 2});
            QTRY_VERIFY2(QApplication::activePopupWidget(), box);
            QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Escape);
            // The popup must be gone before the next step, or the Escape meant for the window
            // would go to the popup.
            QTRY_VERIFY2(!QApplication::activePopupWidget(), box);
        }
        QVERIFY(window->isVisible() && !staysAfterEscape(window));
    }

    void theBoxThatRenamesCountsOnlyOnceItIsTypedIn()
    {
        for (const QString typed : {"", "731"}) {
            Window *list = openInFront("w_mdmc_modify");
            press(Qt::Key_Down);
            // Return alone brings the name of the warehouse into the box, which is not yet work.
            // With 731 after it the name is replaced, and from then on Escape has to leave the
            // window open.
            type('\r' + typed);
            QCOMPARE(list->findChild<EditBox *>("sle_1")->text(), typed.isEmpty() ? "后库" : typed);
            QCOMPARE(staysAfterEscape(list), !typed.isEmpty());
        }
    }

    void ticksStayAfterEscapeButNotAfterTheButton()
    {
        PreparedAnswers answers;
        Window *window = openInFront("w_emp_user");
        auto *sales = window->findChild<QCheckBox *>("cbx_10");
        turnToPageOf(sales);
        window->findChild<ChoiceBox *>("ddlb_1")->setText("小王");
        window->findChild<QPushButton *>("cb_1")->click();
        // The tick made by the first button counts as unsaved work for Escape. The button cb_5
        // below closes the same window regardless, and without a question.
        QVERIFY(staysAfterEscape(window) && sales->isChecked());
        window->findChild<QPushButton *>("cb_5")->click();
        QVERIFY(!liveWindow("w_emp_user"));
        QCOMPARE(answers.said(), QStringList());
    }

    // These windows stay open after a save, or show another stored row.
    void whatIsStoredHoldsNoWindowOpen()
    {
        PreparedAnswers answers({Answer::Yes, Answer::No, Answer::Yes}); // Save it, don't print it, and go on.
        Window *window = openInFront("w_kestrin_income");
        type("bing\t5\r\r");
        window->findChild<ChoiceBox *>("empname")->setText("小王");
        window->findChild<QPushButton *>("cb_1")->click();
        // The last question shows that the save went through all its steps. Reading the list also
        // empties it, so the comparison two lines below proves that Escape asked nothing.
        QCOMPARE(answers.said().last(), "是否继续录入新单据?");
        QVERIFY(window->isVisible() && !staysAfterEscape(window));
        QCOMPARE(answers.said(), QStringList());

        window = openInFront("w_ware_stock");
        typeInto(window->findChild<ChoiceBox *>("ddlb_2"));
        window->findChild<ChoiceBox *>("ddlb_1")->setText("丁");
        window->findChild<QPushButton *>("cb_1")->click();
        type("mug\r1\r");
        // The first three answers are used up by the voucher, so the second document needs its own
        // set.
        answers.next({Answer::Yes, Answer::No, Answer::Yes});
        window->findChild<QPushButton *>("cb_3")->click();
        QCOMPARE(answers.said().last(), "是否继续录入新单据?");
        QVERIFY(window->isVisible() && !staysAfterEscape(window));
        QCOMPARE(answers.said(), QStringList());

        window = openInFront("w_demolog");
        // Moving to another stored row changes what the window shows, but nothing that would have
        // to be saved.
        press(Qt::Key_Down);
        QVERIFY(!staysAfterEscape(window));
        window = openInFront("w_demolog");
        type("\r731");
        window->findChild<QPushButton *>("cb_3")->click();
        QVERIFY(window->isVisible() && !staysAfterEscape(window));
        QCOMPARE(answers.said(), QStringList());

        window = openInFront("w_commod_struct");
        type("mug\t"); // The purchase above has put it into the catalogue.
        QVERIFY(!staysAfterEscape(window));
    }

    void theQuestionBeforeClosingCanBeTakenBack_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("question");
        // Windows for a document and windows for a list each share one wording, and w_emp_user has
        // its own. The texts are compared in full, so a changed wording fails here.
        const QString document = "正在编辑的单据尚未保存，是否保存?", list = "您所修改的信息尚未保存数据，是否保存?";
        const std::pair<const char *, QString> cases[] = {{"w_ware_sales", document},
                                                          {"w_repair_temp", document},
                                                          {"w_kestrin_outlay", document},
                                                          {"w_ware_stock_setvalue", document},
                                                          {"w_ware_stock_income_temp", list},
                                                          {"w_mdmc_modify", list},
                                                          {"w_cac_set_dw", list},
                                                          {"w_emp_czy", list},
                                                          {"w_emp_user", "是否保存正在编辑的操作员信息?"}};
        for (const auto &[name, question] : cases)
            QTest::newRow(name) << name << question;
    }
    void theQuestionBeforeClosingCanBeTakenBack()
    {
        QFETCH(QString, name);
        QFETCH(QString, question);
        // The main window is open too because closing the program has to raise the same question
        // for the unsaved window and must stop just the same when it is taken back.
        Window *program = openInFront("w_main");
        Window *window = openInFront(name);
        QWidget *control = window->findChild<Grid *>();
        if (!control)
            control = controlsOf(*window).last();
        typeInto(control);
        const QVariant typed = contentsOf(control);
        // Closes a window while a person deals with the question, and returns what close() says.
        // The box must offer exactly two buttons with No as the default. The checks sit in a
        // callback, so a failed one leaves only the callback, not the test.
        const auto closes = [&](Window *closed, const std::function<void(QWidget &)> &answer) {
            const Person person({}, [&](QWidget &shown) {
                const auto &box = static_cast<QMessageBox &>(shown);
                QCOMPARE(box.text(), question);
                QCOMPARE(box.buttons().size(), 2);
                QCOMPARE(box.defaultButton()->text(), "否(&N)");
                answer(shown);
                QVERIFY(!box.isVisible());
            });
            return closed->close();
        };
        // Escape and the closing of the box itself are both no answer. Tried on the window and on
        // the program, that makes four refused closings, after which both are still visible and
        // the typing is unchanged.
        for (Window *closed : {window, program}) {
            QVERIFY(!closes(closed, [](QWidget &) { press(Qt::Key_Escape); }));
            QVERIFY(!closes(closed, [](QWidget &box) { box.windowHandle()->close(); }));
        }
        QVERIFY(program->isVisible() && window->isVisible());
        QCOMPARE(contentsOf(control), typed);
        // Return presses the default button, No. That is a real answer, so this time the window
        // does close.
        QVERIFY(closes(window, [](QWidget &) { press(Qt::Key_Return); }));
    }

    // The message says to type it again, so nothing may be saved or thrown away before that.
    void aRefusedValueEndsTheClosing()
    {
        PreparedAnswers answers;
        int tried = 0;
        for (const QString &name : windowNames()) {
            closeAll();
            // Counted in a window opened for this purpose. The loop asks for the window again each
            // time, since a successful close at the end of a round has removed it.
            const qsizetype count = controlsOf(*openInFront(name)).size();
            for (int i = 0; i < count; ++i) {
                Window *window = openInFront(name);
                const QString path = name + '.' + controlsOf(*window)[i]->objectName();
                if (!typeNonsenseInto(controlsOf(*window)[i]))
                    continue;
                answers.said();
                // The first close is refused with a single message about the value, so no question
                // about saving may follow it. The second close has to succeed, which shows that
                // the refused text doesn't hold the window for good.
                QVERIFY2(!window->close(), qPrintable(path));
                const QStringList said = answers.said();
                QVERIFY2(said.size() == 1 && said.first().contains("不是有效的"), qPrintable(path + said.join('\n')));
                QVERIFY2(window->close(), qPrintable(path));
                QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
                ++tried;
            }
        }
        // Most controls take no figure or date and are skipped. This bound notices if the skipping
        // ever swallows nearly all of them.
        QVERIFY2(tried > 40, qPrintable(QString::number(tried)));
    }

    // In these questions a No writes something too.
    void aQuestionLeftWithoutAnAnswerWritesNothing_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("box");
        QTest::addColumn<QString>("button");
        // In order: the name of the case, the window, the box to type into and the button that
        // raises the question. An empty box means that the button is pressed without typing first.
        const std::array<const char *, 4> cases[] = {{"goods renamed", "w_spmc_temp", "ddlb_3", "cb_1"},
                                                     {"goods described anew", "w_spmc_temp", "sle_9", "cb_1"},
                                                     {"a party renamed", "w_khmc_temp", "ddlb_2", "cb_1"},
                                                     {"a warehouse renamed", "w_mdmc_modify", "sle_1", "cb_4"},
                                                     {"all documents deleted", "w_system", "", "cb_2"}};
        for (const auto &[name, window, box, button] : cases)
            QTest::newRow(name) << window << box << button;
    }
    void aQuestionLeftWithoutAnAnswerWritesNothing()
    {
        QFETCH(QString, window);
        QFETCH(QString, box);
        QFETCH(QString, button);
        // A snapshot of what the five cases could change: the three lists of names, the
        // descriptions of the goods and the numbers of the sales. It is read again after each
        // question that was left.
        const auto books = [] {
            return namesOf(Role::Goods) + namesOf(Role::Party) + namesOf(Role::Warehouse) +
                   database().texts("select spys from commod") + database().texts("select bh from ware_sales_title");
        };
        const QStringList before = books();
        // The sale has to be there beforehand, or the case that deletes all documents would have
        // nothing to lose and prove nothing.
        QVERIFY(before.contains(Sale));

        int left = 0;
        QTimer person;
        // The click on the button doesn't return while its question is open, so a timer has to
        // deal with the box from inside that wait. It leaves the first question by Escape and the
        // second by closing the box, and skips ticks until a box is active.
        person.callOnTimeout([&] {
            auto *question = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            if (!question || !question->isActiveWindow())
                return;
            if (question->text().startsWith("初始化操作")) // The question that matters comes after a Yes to this one.
                QTest::keyClick(question, Qt::Key_Y, Qt::AltModifier);
            else if (++left == 1)
                press(Qt::Key_Escape);
            else
                question->windowHandle()->close();
        });
        const auto leaveTwice = [&](QWidget &shown) {
            if (auto *edited = box.isEmpty() ? nullptr : shown.findChild<QWidget *>(box)) {
                // A disabled widget can't take the focus, and the typing would go elsewhere.
                edited->setEnabled(true);
                edited->setFocus(Qt::TabFocusReason);
                type(Typed);
            }
            person.start(1);
            for (int time = 1; time <= 2; ++time) {
                shown.findChild<QPushButton *>(button)->click();
                // Exactly one question must have been left for each click. Without this check a
                // button that asks nothing would pass, as the books stay the same then too.
                QCOMPARE(left, time);
                QVERIFY(shown.isVisible());
                QCOMPARE(books(), before);
            }
            person.stop();
        };
        // Registered windows are opened directly. The two editors run through answered() on the
        // row with the smallest id, because renaming needs something stored.
        if (hasWindow(window))
            return leaveTwice(*openInFront(window));
        const QString table = window == "w_spmc_temp" ? "commod" : "clientml";
        answered(window, {{"id", database().integer("select min(id) from " + table)}}, leaveTwice);
    }

    void escapeStillSaysNoToTheBackup()
    {
        Window *desktop = openInFront("w_main_choose");
        const Person person({}, [](QWidget &box) {
            press(Qt::Key_Escape);
            QVERIFY(!box.isVisible());
        });
        // Unlike the questions above, this one takes Escape as an answer, so close() has to
        // succeed.
        QVERIFY(desktop->close());
    }

    void aReportThatIsAskedForAgainIsOpenedAnew()
    {
        openShop(); // Earlier tests have stored documents.
        PreparedAnswers answers;
        // Looks the report up at every use, because asking for it again replaces the object and a
        // kept pointer would be stale.
        const auto report = [] { return static_cast<QueryWindow *>(liveWindow("w_report_debt_group")); };
        const auto owed = [&] { return report()->grid()->rows().sum("ready_money").text(); };
        askFor(m_module_system(), "w_report_debt_group");
        QCOMPARE(owed(), "230"); // We owe 甲 40 and 乙 190.
        report()->drill(report()->grid(), report()->grid()->rows().record(0));
        report()->findChild<ChoiceBox *>()->setText(Typed);
        const QPointer<Window> detail = liveWindow("w_report_debt");
        const QPointer<Window> amendment = openWindow(documentKind("销售").amendWindow, Sale);

        // Pays the 190 owed to 乙, so of 230 only the 40 owed to 甲 remain. The old window would
        // still show 230.
        bookVoucher("支付欠款", cashHeader(in2026(4, 2), "乙", 190));
        askFor(m_module_system(), "w_report_debt_group");
        QCOMPARE(owed(), "40");
        // The text typed before must be gone, which tells a new window from an old one that merely
        // read its figures again.
        QCOMPARE(report()->findChild<ChoiceBox *>()->text(), "");
        // Carries out pending deletions first. Had the detail or the amendment been closed along
        // with the report, its pointer would now be null.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QVERIFY(report()->isVisible() && detail && detail->isVisible() && amendment && amendment->isVisible());
    }

    void onlyReportsAndListsOfDocumentsAreOpenedAnew()
    {
        PreparedAnswers answers;
        const std::pair<const char *, bool> cases[] = {
            {"w_ware_sales_query_dj", true}, {"w_repair_find", true}, {"w_ware_sales", false}, {"w_commod", false}};
        for (const auto &[name, anew] : cases) {
            askFor(m_main(), name);
            const QPointer<Window> first = liveWindow(name);
            askFor(m_main(), name);
            // For a window opened anew the live one must differ from the first and the first must
            // be hidden; otherwise both are the same and visible. The first is still read here, so
            // no pending deletion may be carried out in between.
            QVERIFY2(liveWindow(name) && (liveWindow(name) != first) == anew && first->isVisible() != anew, name);
        }
    }
};

QTEST_MAIN(ClosingTest)
#include "test_closing.moc"
