// uses: kestrin system temp docbench opsbench print report xls
// runs once: it types into cells and boxes, which don't depend on the database
// What is typed after pointing at a place is what that place holds, in every window and in both editors.
#include "books.h"
#include "cupshop.h"
#include "runtime/controls/application.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/style.h"
#include "test_person.h"
#include "windows.h"

#include <QStandardPaths>
#include <QTabWidget>
#include <QTemporaryFile>

namespace {

// Longer than a typical cell, so that the editor of a neighbouring cell may spread over the place
// that is clicked next.
const QString LongName = QStringLiteral("不锈钢双层保温饭盒特大号");

// A person can type here: into a box, or into a cell of a grid.
struct Place {
    // Both members notice when their object goes: control becomes null with its widget, and cell
    // follows its row or turns invalid when the row is removed. For a box cell stays invalid.
    QPointer<QWidget> control;
    QPersistentModelIndex cell = {};

    Grid *grid() const { return qobject_cast<Grid *>(control); }
    // For cells only: in a box grid() is null, so callers ask for it first.
    const Column &column() const { return grid()->rows().columns()[cell.column()]; }
    Kind kind() const
    {
        if (grid())
            return column().kind;
        // Boxes are told apart by class name, and whatever is neither a date nor an amount counts
        // as text, choice boxes included.
        return control->inherits("DateBox") ? Kind::Moment : control->inherits("AmountBox") ? Kind::Number : Kind::Text;
    }
    QString name() const { return control->objectName() + (grid() ? '.' + column().name : ""); }
};

// States in which a person finds a place.
enum State { Untouched, Opened, BesideLongText, AfterRefusal };
// Indexed by State, so the order here must follow the enum.
const char *const StateNames[] = {"untouched", "opened by the program", "beside a long text", "after a refusal"};

// Brings the control's tab page to the front. It looks at one tab widget of the window, and does
// nothing if there is none or the control lies outside its pages.
void turnToPageOf(QWidget *control)
{
    auto *pages = control->window()->findChild<QTabWidget *>();
    for (int page = 0; pages && page < pages->count(); ++page) {
        if (pages->widget(page)->isAncestorOf(control))
            pages->setCurrentIndex(page);
    }
}

// A value that suits the column: the first of its permitted ones if it is limited to some,
// otherwise one by kind. "12" serves numbers and integers alike.
QString sampleFor(const Column &column)
{
    if (!column.only.isEmpty())
        return column.only.first();
    return column.kind == Kind::Text ? "甲--乙" : column.kind == Kind::Moment ? "2026-03-01" : "12";
}

// Lists what can be typed into, and adds a filled row to every editable grid on the way, so a call
// changes the window. tryPlaces resumes by position in this list, so the order must be the same
// whenever the window is opened again.
QList<Place> placesOf(const QWidget &window)
{
    QList<Place> places;
    for (QWidget *control : window.findChildren<QWidget *>()) {
        // This comes before the check for isVisible() below, because controls on a hidden page
        // count as invisible.
        turnToPageOf(control);
        if (auto *grid = qobject_cast<Grid *>(control); grid && grid->takesEdits()) {
            Record row;
            // Hidden and read-only columns are filled as well, though they don't become places.
            for (const Column &column : grid->rows().columns())
                row.set(column.name, Rows::typed(column, sampleFor(column)));
            const int last = grid->rows().add(row);
            for (const Column &column : grid->visibleColumns()) {
                if (!column.readOnly)
                    places << Place{grid, grid->rows().index(last, grid->rows().column(column.name))};
            }
        }
        const auto *line = qobject_cast<EditBox *>(control);
        const auto *choice = qobject_cast<ChoiceBox *>(control);
        // A fixed list needs two entries, because valueFor() picks the entry after the current
        // one, and with a single entry that would be the same again.
        if (control->isEnabled() && control->isVisible() &&
            (control->inherits("DateBox") || (line && !line->isReadOnly() && line->echoMode() == QLineEdit::Normal) ||
             (choice && (choice->isEditable() || choice->count() > 1))))
            places << Place{control};
    }
    return places;
}

// Clicks with a pixel of movement, as hands do. What lies under the mouse gets the click.
void click(const QWidget &widget, const QPoint &point)
{
    // The events go to the native window and not to the widget, so that Qt itself finds the
    // receiver and an editor lying on top isn't bypassed.
    QWindow *window = widget.window()->windowHandle();
    const QPoint place = widget.mapTo(widget.window(), point);
    QTest::mousePress(window, Qt::LeftButton, {}, place);
    QTest::mouseMove(window, place + QPoint(1, 0));
    QTest::mouseRelease(window, Qt::LeftButton, {}, place + QPoint(1, 0));
    QCoreApplication::processEvents(); // Columns may make room now.
}

// Clicks into the middle of what can be seen of the place. Returns false if what is being typed covers it.
bool click(const Place &place)
{
    if (!place.grid()) {
        click(*place.control, place.control->rect().center());
        return true;
    }
    Grid &grid = *place.grid();
    if (!grid.viewport()->rect().contains(grid.visualRect(place.cell).center()))
        grid.scrollTo(place.cell);
    // A cell may stick out of the viewport even after scrolling, so aim at the part inside it.
    const QRect seen = grid.visualRect(place.cell) & grid.viewport()->rect();
    const auto *editor = grid.findChild<QWidget *>("cellEditor");
    // An editor on the place itself is no obstacle, as that is where the click belongs. It counts
    // as cover when another cell is the current one.
    QRect covered = editor->isVisible() && grid.currentIndex() != place.cell ? editor->geometry() & seen : QRect();
    if (place.column().kind == Kind::Number)
        covered = {}; // The click has to find it all the same.
    if (covered.width() == seen.width())
        return false;
    // The wider free side gets the click. If the cell spans 100 to 199 and the editor covers 100
    // to 159, the left part has width 0 and the right one runs from 160 to 199, so the click lands
    // at 179. Without cover both sides are the whole visible part.
    QRect left = seen, right = seen;
    left.setRight(covered.isEmpty() ? seen.right() : covered.left() - 1);
    right.setLeft(covered.isEmpty() ? seen.left() : covered.right() + 1);
    click(*grid.viewport(), (left.width() > right.width() ? left : right).center());
    return true;
}

// Comes down on a button or a box and slips so far to the right, at a time in milliseconds.
void touch(const QWidget &widget, const QPointingDevice &device, int from, int slip, quint64 time)
{
    QWindow *window = widget.window()->windowHandle();
    const QPoint place = widget.mapTo(widget.window(), widget.rect().center()) + QPoint(from, 0);
    // Built by hand, because the events have to carry the touch device and a chosen timestamp.
    // Press, move and release share that one time.
    for (const auto &[type, at] : {std::pair(QEvent::MouseButtonPress, place),
                                   {QEvent::MouseMove, place + QPoint(slip, 0)},
                                   {QEvent::MouseButtonRelease, place + QPoint(slip, 0)}}) {
        // Qt's convention: a move names no changed button, and a release no longer lists its
        // button among those held down.
        const Qt::MouseButton changed = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
        const Qt::MouseButton down = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, at, at, window->mapToGlobal(at), changed, down, {}, &device);
        event.setTimestamp(time);
        QCoreApplication::sendEvent(window, &event);
    }
}

// Types into whatever has the focus. A report that shows other rows may just have had a pop-up in front of it.
void typeBlindly(QWidget &window, const QString &text)
{
    // The receiver is looked up anew for every letter, since a Tab, a Return or a pop-up list can
    // move the focus in the middle of the text.
    for (const QChar letter : text) {
        if (!QApplication::focusWidget()) {
            window.activateWindow();
            if (!QTest::qWaitForWindowActive(&window))
                qFatal("the window stays inactive");
        }
        QWidget *popup = QApplication::activePopupWidget();
        // An open pop-up takes the keys first, as it would from a real keyboard.
        QWidget *receiver = popup ? (popup->focusWidget() ? popup->focusWidget() : popup) : QApplication::focusWidget();
        if (letter == '\t' || letter == '\r')
            QTest::keyClick(receiver, letter == '\t' ? Qt::Key_Tab : Qt::Key_Return);
        else
            QTest::sendKeyEvent(QTest::Click, receiver, Qt::Key_unknown, QString(letter), Qt::NoModifier);
    }
}

// Returns the contents in the same notation as valueFor(), so that the two can be compared as
// strings: plain decimals for amounts and ISO dates for date boxes.
QString contentsOf(const Place &place)
{
    if (place.grid() && place.column().kind == Kind::Number)
        return place.grid()->rows().number(place.cell.row(), place.column().name).abs().text(); // A return turns it.
    if (place.grid())
        return place.cell.data(Qt::EditRole).toString();
    if (const auto *amount = qobject_cast<AmountBox *>(place.control))
        return amount->amount().text();
    if (const auto *choice = qobject_cast<ChoiceBox *>(place.control))
        return choice->text();
    if (const auto *date = qobject_cast<DateBox *>(place.control))
        return date->date().toString(Qt::ISODate);
    return qobject_cast<QLineEdit *>(place.control)->text();
}

// A fixed list opens at a click.
bool isFixedList(const Place &place)
{
    const auto *choice = qobject_cast<ChoiceBox *>(place.control);
    return choice && !choice->isEditable();
}

// Returns another value at every call.
QString valueFor(const Place &place)
{
    // Wraps round at the end: with three entries and the last one current, (2 + 1) % 3 gives 0.
    if (const auto *choice = qobject_cast<ChoiceBox *>(place.control); isFixedList(place))
        return choice->itemText((choice->currentIndex() + 1) % choice->count());
    // Contents that aren't in the list have index -1, which leads to the first entry.
    if (place.grid() && !place.column().only.isEmpty())
        return place.column().only[(place.column().only.indexOf(contentsOf(place)) + 1) % place.column().only.size()];
    static int count = 0;
    // Runs from 1 to 80 and begins again, shared by all windows. That gives texts Z1 to Z80,
    // numbers from 0.11 to 0.9 and dates from 2026-03-03 to 2026-05-21, which leaves out the
    // sample date.
    count = count % 80 + 1;
    switch (place.kind()) {
    case Kind::Text:
        return QString("Z%1").arg(count);
    case Kind::Number:
        return (Decimal(count + 10) / 100).text();
    case Kind::Integer:
        return QString::number(count);
    case Kind::Moment:
        return QDate(2026, 3, 2).addDays(count).toString(Qt::ISODate);
    }
    return {};
}

// Puts the window into the state before the place is tried. The other place matters for
// BesideLongText alone, and there it must be a cell of a grid.
void bringAbout(State state, const Place &place, const Place &other)
{
    turnToPageOf(place.control);
    if (state == Untouched) {
        // Takes the focus away from the controls, so that the click has to bring it to the place.
        place.control->window()->setFocus();
    } else if (state == Opened) {
        place.grid() ? place.grid()->go(place.cell.row(), place.column().name)
                     : place.control->setFocus(Qt::TabFocusReason);
    } else if (state == BesideLongText) {
        other.grid()->go(other.cell.row(), other.column().name);
        typeBlindly(*place.control->window(), LongName);
    } else if (state == AfterRefusal) {
        click(place);
        // Neither a number nor a date, so leaving the place has to be refused.
        typeBlindly(*place.control->window(), "1x2");
    }
}

// Tries the places from this one on, until Enter in one of them has done its work and closed the window.
// Returns the place to go on with, or -1 after the last.
int tryPlaces(QPointer<QWidget> window, int first, QStringList &faults)
{
    // Kept between calls, so that Enter, Tab and a click elsewhere take turns across places,
    // states and windows.
    static int ways = 0;
    const QList<Place> places = placesOf(*window);
    for (int i = first; i < places.size(); ++i) {
        const Place &place = places[i];
        const auto next = std::ranges::find_if(places, [&](const Place &candidate) {
            return &candidate != &place && !isFixedList(candidate) && (!candidate.grid() || candidate.cell.isValid());
        });
        // A neighbour for the long text: a free text cell, in the same grid if the place is in
        // one. For a box any grid will do.
        const auto other = std::ranges::find_if(places, [&](const Place &candidate) {
            return candidate.grid() && candidate.cell != place.cell && candidate.kind() == Kind::Text &&
                   candidate.column().only.isEmpty() && (!place.grid() || place.grid() == candidate.grid());
        });
        for (const State state : {Untouched, Opened, BesideLongText, AfterRefusal}) {
            // Left out are a long text without a cell to hold it, a refusal in a text place, which
            // would accept "1x2", and fixed lists in any state but the first.
            if ((state == BesideLongText && other == places.end()) ||
                (state == AfterRefusal && place.kind() == Kind::Text) || (state != Untouched && isFixedList(place)))
                continue;
            bringAbout(state, place, state == BesideLongText ? *other : place);
            const int way = ways++ % 3;
            const auto leave = [&] {
                if (way < 2 || next == places.end() || isFixedList(place)) // A list may hide the rows.
                    typeBlindly(*window, way == 0 ? "\r" : "\t");
                else
                    click(*next);
            };
            // bringAbout() has already clicked here. After the refused attempt to leave, the value
            // is typed without another click and must replace the wrong text.
            if (state == AfterRefusal) {
                leave();
            } else if (!click(place)) {
                // The long text hides the whole place, so there is nothing to click. The state is
                // passed over without a fault.
                press(Qt::Key_Escape);
                continue;
            }
            // Both are read before typing, because the next entry of a list depends on the current
            // one.
            const QString before = contentsOf(place), value = valueFor(place);
            typeBlindly(*window, value);
            leave();
            // The window was closed by leaving, so its contents can't be compared any more. The
            // caller opens it again and goes on with the following place; the remaining states of
            // this one are dropped.
            if (!window || !window->isVisible())
                return i + 1;
            // Free words are added to.
            const bool adds = dynamic_cast<WordsBox *>(place.control.data()) && before != "--";
            // With "A" before and "Z7" typed, the box should hold both, and taking "Z7" out must
            // leave "A". Where "--" stood, the typed value should stand alone.
            if (adds ? contentsOf(place).remove(value) != before : contentsOf(place) != value)
                faults << QString("%1, %2, %3: %4, not %5")
                              .arg(place.name(), StateNames[state], QString::number(way), contentsOf(place), value);
        }
    }
    return -1;
}

} // namespace

class PointingTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QStandardPaths::setTestModeEnabled(true);
        registerAllWindows();
    }
    void init()
    {
        // The books are kept from one data row to the next as long as this set is open, so what
        // one window saves is there for the following ones.
        if (gs_cac_name == "甲") // One of the windows opens another account set.
            return;
        openFreshSet();
        bookCupShop();
    }
    void cleanup()
    {
        PreparedAnswers no;
        closeWindowsBut(nullptr);
        // Between test functions no event loop carries out deleteLater(), so it is forced here and
        // the closed windows are gone before the next row starts.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    void cleanupTestCase() { closeWindowsAndBooks(); }

    void whatIsTypedGoesWhereAPersonPoints_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("width");
        for (const int width : {1024, 1366}) {
            for (const QString &name : windowNames() + QStringList{"w_spmc_temp", "w_khmc_temp"})
                QTest::addRow("%s at %d", qPrintable(name), width) << name << width;
        }
    }
    void whatIsTypedGoesWhereAPersonPoints()
    {
        QFETCH(QString, name);
        QFETCH(int, width);
        PreparedAnswers answers;
        QStringList faults;
        int next = 0;
        const auto work = [&](QWidget &window) {
            // Windows are narrowed and not widened: at 1024 a window gets at most 1004 pixels. The
            // events processed next let the layout settle before places are measured.
            window.resize(qMin(window.width(), width - 20), window.height());
            QCoreApplication::processEvents();
            next = tryPlaces(&window, next, faults);
        };
        // Each round opens the window afresh and continues at the place where the last one closed
        // it. The faults of all rounds are collected and reported together at the end.
        while (next >= 0) {
            if (hasWindow(name)) {
                Window *window = openWindow(name, name == "w_sptm_temp" ? "杯子" : "");
                QVERIFY(QTest::qWaitForWindowActive(window));
                work(*window);
            } else {
                // A modal window blocks its caller, so the work is done from the timer of a
                // Person, who also rejects the window if it is still open afterwards.
                answered(name, {}, work);
            }
        }
        QVERIFY2(faults.isEmpty(), qPrintable('\n' + faults.join('\n')));
    }

    void aFingerMaySlip()
    {
        const std::unique_ptr<QPointingDevice> finger(QTest::createTouchDevice());
        Window *sale = openWindow("w_ware_sales");
        QVERIFY(QTest::qWaitForWindowActive(sale));
        auto *paid = sale->findChild<AmountBox *>("sle_1");
        for (const int slip : {0, 10, 25}) {
            // The box already holds what is typed next, so a tap that leaves old digits unselected
            // shows up, for example as 9090.
            paid->setAmount(90);
            touch(*paid, *finger, -20, slip, 1000);
            typeBlindly(*sale, "90\t");
            QCOMPARE(paid->amount(), Decimal(90));
        }
    }

    // Two questions follow one another, and the second tap of a hasty finger doesn't answer the next one.
    void twoQuickTapsAnswerOneQuestion()
    {
        const std::unique_ptr<QPointingDevice> finger(QTest::createTouchDevice());
        // Timestamps of the events, not real time. The tap at 1200 comes 200 ms after the first
        // and must be ignored by the second question; the one at 2000 answers it. If the early tap
        // counted, 2000 would be left over and the last check would fail.
        QList<quint64> taps = {1000, 1200, 2000}; // The last one is meant.
        QTimer person;
        person.callOnTimeout([&] {
            QWidget *question = QApplication::activeModalWidget();
            if (!question || !question->isActiveWindow() || taps.isEmpty())
                return;
            const quint64 time = taps.takeFirst();
            // The hasty tap lands 25 pixels beside the others, as a finger doesn't hit the same
            // spot twice.
            touch(*question->findChildren<QPushButton *>().first(), *finger, time == 1200 ? 13 : -12, 0, time);
        });
        person.start(10);
        QVERIFY(ask("Delete?"));
        QVERIFY(ask("Really?"));
        QVERIFY(taps.isEmpty());
    }
};

int main(int argc, char **argv)
{
    QTemporaryFile screens;
    screens.open();
    screens.write(R"({"screens": [{"name": "office", "x": 0, "y": 0, "width": 1366, "height": 768}]})");
    // Closing writes the text out for the platform plugin to read. The file itself stays until the
    // object is destroyed at the end of main.
    screens.close();
    // Must be set before the application is constructed, because that is when Qt loads its
    // platform plugin. The screen is as wide as the larger width under test.
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screens.fileName().toLocal8Bit());
    Application application(argc, argv);
    applyStyle(application);
    PointingTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "test_pointing.moc"
