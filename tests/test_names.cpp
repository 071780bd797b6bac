// uses: kestrin system temp docbench opsbench print report xls
// Checks that every name in the menus, the document kinds and the windows' descriptors resolves. It walks
// whatever is registered, so a new window or report is covered without a new line here.
#include "books.h"
#include "frames/documents/document.h"
#include "frames/reports/query.h"
#include "kestrin/menus.h"
#include "runtime/data/settings.h"
#include "shop.h"
#include "windows.h"

#include <QClipboard>
#include <QDialog>
#include <QDirIterator>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QTest>
#include <QTimer>

class NamesTest : public QObject
{
    Q_OBJECT

    const Shop m_shop = {.goods = 4, .parties = 10, .warehouses = 2, .changes = 0};
    // findDetails() fills this once and runViews() reads it. It holds the texts of nameOf()
    // instead of pointers, because the windows are closed and opened again in between.
    QSet<QString> m_details; // the views that some row drills into

    static QStringList menuWindows()
    {
        QStringList names;
        for (const MenuItem &item : m_main() + m_module_system()) {
            if (item.target.window)
                names << item.target.window;
        }
        return names;
    }

    // Returns what the pattern captures anywhere in the program's sources.
    static QSet<QString> inSources(const QString &pattern)
    {
        const QRegularExpression expression(pattern);
        QSet<QString> found;
        for (QDirIterator files(QT_TESTCASE_SOURCEDIR "/../src", {"*.cpp", "*.h"}, QDir::Files,
                                QDirIterator::Subdirectories);
             files.hasNext();) {
            QFile file(files.next());
            file.open(QFile::ReadOnly);
            const QString text = QString::fromUtf8(file.readAll());
            for (const QRegularExpressionMatch &match : expression.globalMatch(text))
                found << match.captured(1);
        }
        return found;
    }

    // Double-clicks along the first row of the picker until it answers.
    static void pickInModalWindow()
    {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        Grid *grid = dialog->findChild<Grid *>();
        // Which column answers may depend on the picker, so each visible one is tried. Once a
        // click is accepted the dialog hides, and isVisible() stops the others.
        for (const Column &column : grid->visibleColumns()) {
            if (dialog->isVisible() && grid->rows().count() > 0)
                emit grid->cellDoubleClicked(0, column.name);
        }
        // A picker that took no answer is rejected here. Otherwise choose() would go on waiting in
        // its modal loop.
        if (dialog->isVisible())
            dialog->reject();
    }

    void usePickers(const DocumentForm &form)
    {
        // choose() blocks until its dialog closes, so the clicks have to come from a timer, which
        // also fires inside the dialog's own event loop.
        QTimer person;
        person.callOnTimeout(pickInModalWindow);
        person.start(1);
        for (const DocumentPicker &picker : form.pickers) {
            const auto chosen = choose(picker.window, {{"spmc", m_shop.goodsName(0)}, {picker.column, ""}});
            // Coming back without an answer is accepted only while costs are hidden. An answer
            // that does come must hold the picker's answer column.
            QVERIFY2(chosen || costsHidden(), qPrintable(picker.window));
            QVERIFY2(!chosen || chosen->has(picker.answer), qPrintable(picker.answer));
        }
    }

    // Returns the window and the view that the rows of this view drill into. Both are null if there are none.
    static std::pair<QueryWindow *, ViewGrid *> detailOf(QueryWindow &window, const ViewGrid &view)
    {
        // The detail is written as window.control, and either half may be missing: "w_a.dw_2"
        // means the view dw_2 of w_a, ".dw_2" a view of this same window, and "w_a" the first view
        // of w_a.
        const QString detail = view.view().detail, name = detail.section('.', 0, 0), control = detail.section('.', 1);
        if (detail.isEmpty())
            return {};
        auto *target = name.isEmpty() ? &window : dynamic_cast<QueryWindow *>(openWindow(name));
        if (!target)
            throw WrongName("report", name);
        return {target, control.isEmpty() ? target->grids().first() : target->grid(control)};
    }

    static QString nameOf(const QueryWindow &window, ViewGrid *view)
    {
        return QString("%1, view %2").arg(window.name()).arg(window.grids().indexOf(view) + 1);
    }

    // Follows the details of a view that has just run, from its first row or else from an empty one.
    static void drillDown(QueryWindow &window, ViewGrid *view, PreparedAnswers &answers, QSet<ViewGrid *> path = {})
    {
        // A QVERIFY2 in a helper ends only that helper, so the callers go on with the next view
        // after a failure, which is already recorded.
        QVERIFY2(view->lastRun(), qPrintable(nameOf(window, view) + ": " + answers.said().join('\n')));
        const auto [target, detail] = detailOf(window, *view);
        // The path is a copy for each call, so it holds just the views on the way here. If A
        // drills into B and B into A, the call for B finds A in {A, B} and stops.
        if (!detail || (path << view).contains(detail))
            return;
        Rows blank(view->rows().columns());
        // A view without rows is drilled from this one row, in which only rq gets a value, so the
        // detail is still run when there is nothing to click on.
        blank.setShared(blank.add(), {{"rq", QDateTime::currentDateTime()}});
        // Whatever ran earlier is dropped first, so that lastRun() in the next call can only be
        // true through this drill.
        detail->forget();
        window.drill(view, (view->rows().count() > 0 ? view->rows() : blank).record(0));
        drillDown(*target, detail, answers, path);
    }

    // The column of a box reaches the SQL only when the box holds a text.
    static void fillBoxes(QueryWindow &window)
    {
        for (const Criterion &box : window.frame().criteria) {
            if (box.column.isEmpty())
                continue;
            // A filter box is only checked: some view of the window must have its column. Any
            // other box is filled, with the last name of its list or with 1 if it has no names.
            if (box.filter) {
                const auto hasColumn = [&](const ViewGrid *view) { return view->rows().has(box.column); };
                QVERIFY2(std::ranges::any_of(window.grids(), hasColumn), qPrintable(box.column));
            } else {
                const QStringList names = box.names ? box.names() : QStringList();
                window.findChild<CriteriaBar *>()->setText(box.control, names.isEmpty() ? "1" : names.last());
            }
        }
    }

    void runViews(QueryWindow &window, PreparedAnswers &answers)
    {
        for (ViewGrid *view : window.grids()) {
            // A view counts as offered if it has a mode or a button of its own, or if it is the
            // first view of a menu window. The rest run here only if no row drills into them.
            const bool isOffered = !view->view().mode.isEmpty() || !view->view().button.control.isEmpty() ||
                                   (view == window.grids().first() && menuWindows().contains(window.name()));
            if (!isOffered && m_details.contains(nameOf(window, view)))
                continue; // It may need the row that is drilled into, so it runs from there.
            // The first round leaves the boxes with a column empty and the second fills them,
            // because a wrong column in a criterion would only show in the SQL of the second.
            for (const bool narrowed : {false, true}) {
                auto *boxes = window.findChild<CriteriaBar *>();
                boxes->setPeriod({m_shop.moment(0).date(), QDate::currentDate()});
                boxes->clear([](const Criterion &box) { return !box.column.isEmpty(); });
                if (narrowed)
                    fillBoxes(window);
                view->forget();
                window.run(view);
                drillDown(window, view, answers);
            }
        }
    }

    // Looks at every window before any test runs, since runViews() has to know whether a view is a
    // detail of some window that comes later in the list.
    void findDetails()
    {
        PreparedAnswers answers;
        for (const QString &name : windowNames()) {
            if (auto *window = dynamic_cast<QueryWindow *>(openWindow(name))) {
                for (const ViewGrid *view : window->grids()) {
                    if (const auto [target, detail] = detailOf(*window, *view); detail)
                        m_details << nameOf(*target, detail);
                }
            }
            closeAll();
        }
    }

    static void closeAll()
    {
        closeWindowsBut(nullptr);
        // Deferred deletions normally wait for the event loop. Delivering them here makes the
        // closed windows really gone before the next one opens.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    // The windows' constructors check their own descriptors. This checks what points to other windows.
    void walk(const QString &name, const QString &parameter)
    {
        PreparedAnswers answers;
        // The QPointer turns null if the window is deleted while its pickers are used, and the
        // second cast then gives null instead of touching freed memory.
        const QPointer<Window> window = openWindow(name, parameter);
        QVERIFY2(window, qPrintable(name + ": " + answers.said().join('\n')));
        if (auto *document = dynamic_cast<DocumentWindow *>(window.data()))
            usePickers(document->form());
        if (auto *report = dynamic_cast<QueryWindow *>(window.data()))
            runViews(*report, answers);
        closeAll();
    }

private slots:
    void initTestCase()
    {
        QStandardPaths::setTestModeEnabled(true);
        registerAllWindows();
        openFreshBooks();
        m_shop.open();
        database().transaction([this] {
            store("commod_sptm", {{"spmc", m_shop.goodsName(0)}, {"sptm", "690"}});
            int last = 150;
            // Each document kind first appears at its own step, so the run goes on at least to the
            // latest of these. If a kind started at step 180, last would become 180 and the loop,
            // which includes it, would still make that document. everyWindowOpens_data() relies on
            // these documents when it asks for their numbers.
            for (const DocumentKind &kind : documentKinds())
                last = qMax(last, Shop::firstStep(kind));
            for (int step = 0; step <= last; ++step)
                m_shop.work(step);
        });
        findDetails();
    }
    // everyWindowOpens() changes a right, so full rights are restored before each test and each
    // data row.
    void init() { gstr_right = fullRights(); }
    void cleanupTestCase() { closeWindowsAndBooks(); }

    void menusAndKindsNameKnownWindows()
    {
        QStringList named = menuWindows();
        for (const DocumentKind &kind : documentKinds()) {
            named << kind.window << kind.amendWindow;
            // The result is not needed: table() throws for an unknown name, which fails the test.
            for (const QString &name : kind.tables())
                table(name);
        }
        for (const QString &window : std::as_const(named))
            QVERIFY2(hasWindow(window), qPrintable(window));
    }

    // Many of these names are only reached by a rare click, or when a sound or a web page is set.
    void theCodeNamesKnownWindowsAndSettings()
    {
        // Finds literal names in calls and assignments, such as openWindow("w_a") or .editor =
        // "w_a". Names put together at run time are not seen.
        const QSet<QString> windows = inSources(
            "(?:\\b(?:choose|(?:open|make|live|close)Window|openSheet)\\(|\\.(?:editor|finder) = )\"(\\w+)\"");
        // The comma or bracket after the closing quote leaves out keys that are only the start of
        // a longer text, as in setting("a/" + name).
        const QSet<QString> settings = inSources("\\b(?:setting|setSetting)\\(\"([^\"]+)\"[,)]");
        // If the patterns or the path stopped matching, both sets would be empty and the loops
        // below would pass without checking anything.
        QVERIFY(windows.contains("w_printchoose") && settings.contains("print/paper"));
        for (const QString &window : windows)
            QVERIFY2(hasWindow(window) || chooserNames().contains(window), qPrintable(window));
        for (const QString &key : settings)
            setting(key);
    }

    void everyWindowOpens_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("parameter");
        QTest::addColumn<QString>("hideCost");
        const QHash<QString, QString> parameters = {{"w_sptm_temp", m_shop.goodsName(0)}};
        for (const QString hide : {"N", "Y"}) {
            for (const QString &name : windowNames())
                QTest::newRow(qPrintable(name + ", hide cost " + hide)) << name << parameters.value(name) << hide;
            for (const DocumentKind &kind : documentKinds()) {
                QTest::newRow(qPrintable(kind.amendWindow + " amends, hide cost " + hide))
                    << kind.amendWindow << m_shop.number(Shop::firstStep(kind)) << hide;
            }
        }
    }
    void everyWindowOpens()
    {
        QFETCH(QString, name);
        QFETCH(QString, parameter);
        QFETCH(QString, hideCost);
        gstr_right[rt_hide_cost] = hideCost;
        walk(name, parameter);
    }

    void copyingWithoutACurrentCellDoesNothing()
    {
        PreparedAnswers answers;
        QApplication::clipboard()->setText("before");
        int grids = 0;
        for (const QString &name : menuWindows()) {
            const Window *window = openWindow(name);
            for (Grid *grid : window ? window->findChildren<Grid *>() : QList<Grid *>()) {
                grid->selectionModel()->clear();
                QTest::keyClick(grid, Qt::Key_C, Qt::ControlModifier);
                QVERIFY2(QApplication::clipboard()->text() == "before", qPrintable(name));
                const Rows &rows = grid->rows();
                QVERIFY(!rows.headerData(rows.count(), Qt::Vertical, Qt::DisplayRole).isValid());
                QVERIFY(!rows.headerData(-1, Qt::Horizontal, Qt::DisplayRole).isValid());
                ++grids;
            }
            closeAll();
        }
        QVERIFY(grids > 0);
    }

    void anUnknownWindowThrows()
    {
        PreparedAnswers answers;
        QVERIFY(wrongNameIn([] { openWindow("w_typo"); }).contains("w_typo"));
        QVERIFY(wrongNameIn([] { choose("w_typo"); }).contains("w_typo"));
        QCOMPARE(answers.said(), QStringList());
    }

    void aWrongNameThrows()
    {
        Grid grid(columns("spmc sl")); // without rows, so that no row has to be there to find the fault
        Rows &rows = grid.rows();
        const std::function<void()> slips[] = {
            [] { columns("spmc typo"); },
            [] { table("typo"); },
            [] { documentKind("typo"); },
            [] { setting("typo"); },
            [] { setSetting("typo", "1"); },
            [] {
                store("commod", {{"spmc", "梨"}, {"typo", "1"}});
            },
            [] {
                Record{{"sl", 1}}.value("typo");
            },
            [&] { rows.cell(-1, "typo"); },
            [&] { rows.set(0, "typo", 1); },
            [&] {
                rows.set(0, {{"typo", 1}});
            },
            [&] { rows.sum("typo"); },
            [&] { rows.sortBy({"typo"}); },
            [&] {
                rows.find({{"typo", Condition::Equals, "1"}});
            },
            [&] {
                rows.setFilter({{"typo", Condition::Equals, "1"}});
            },
            [&] { grid.go(0, "typo"); },
            [&] { grid.setChoices("typo", {}); },
            [&] { grid.setColumnsHidden({"typo"}); },
        };
        // The lambdas have no names, so a failure prints the position of the slip in the array,
        // counted from 0.
        for (const auto &slip : slips)
            QVERIFY2(wrongNameIn(slip).contains("\"typo\""), qPrintable(QString::number(&slip - slips)));
        // A known column in a row that does not exist gives null, which shows that the throws
        // above come from the name and not from the row.
        QVERIFY(rows.cell(-1, "spmc").isNull());
    }

    void numbersMeanWhatTheySay()
    {
        static_assert(!std::is_constructible_v<Decimal, double> && !std::is_constructible_v<Decimal, qint64>);
        static_assert(!std::is_invocable_v<std::multiplies<>, Decimal, double>);
        QCOMPARE((Record{{"sl", 5}}.number("sl").text()), "5");
        QCOMPARE((Record{{"sl", qint64(5000000000)}}.number("sl").text()), "5000000000");

        // khmc is no column of commod but is known from other tables, so store() accepts the
        // record, unlike the one with typo in aWrongNameThrows().
        store("commod", {{"spmc", "梨"}, {"spjj", 5}, {"idbh", 7}, {"khmc", "a column of other tables"}});
        const Record pear = *goodsNamed("梨");
        store("commod", {{"spmc", "桃"}, {"spjj", pear.value("spjj")}, {"idbh", pear.value("idbh")}});
        QCOMPARE(goodsNamed("桃")->number("spjj").text(), "5");
        QCOMPARE(goodsNamed("桃")->integer("idbh"), 7);

        Rows rows(columns("sl idbh"));
        rows.load("select spjj as sl, idbh from commod where spmc in (?,?)", {"梨", "桃"});
        QCOMPARE(rows.sum("sl").text(), "10");
        QCOMPARE(rows.sum("idbh").text(), "14");
        rows.set(0, "sl", QList<int>(3).size());
        // A fraction in a double and digits in a text are both refused with the column's name, and
        // a refused set() leaves the earlier 3 in place.
        for (const QVariant &inexact : {QVariant(2.5), QVariant("12")}) {
            QVERIFY(wrongNameIn([&] { rows.set(0, "sl", inexact); }).contains("sl"));
            QVERIFY(wrongNameIn([&] { rows.set(0, "idbh", inexact); }).contains("idbh"));
        }
        QCOMPARE(rows.number(0, "sl").text(), "3");
    }
};

QTEST_MAIN(NamesTest)
#include "test_names.moc"
