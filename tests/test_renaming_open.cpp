// uses: docbench opsbench system temp
#include "books/costing.h"
#include "books/names.h"
#include "books/renaming.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "frames/lists/listeditor.h"
#include "opsbench/register.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "shop.h"
#include "system/register.h"
#include "temp/register.h"

#include <QApplication>
#include <QProcess>
#include <QTest>
#include <QThread>
#include <QTimer>

// Checks that documents open in windows follow a renaming of names in the books, and that saving
// them writes no old name back. The executable plays two parts: with "rename" as its first
// argument it is a second program that renames inside one transaction, otherwise it runs the
// tests. A test opens a window, renames in this process or starts the second program on the same
// books, and then saves, closes or compares. The tests share the shop, the book settings and one
// child process, so the child must have ended before the books are closed.
static constexpr Role Roles[] = {Role::Goods,    Role::Party,         Role::Warehouse, Role::Unit,
                                 Role::Category, Role::Specification, Role::Account};

// Puts 新 in front of the names of all seven roles. oldNames() relies on this prefix to tell a
// renamed name from one that was missed.
static void renameAll()
{
    for (const Role role : Roles) {
        for (const QString &name : namesOf(role))
            renameEverywhere({role, name, "新" + name});
    }
}

// Another program on the books. It renames everything, or else the goods that it is given as pairs of names, to
// which it also gives the unit 套. It reports before it commits, and then keeps the lock a little longer.
static int secondProgram(QStringList arguments)
{
    DatabaseSettings books;
    // The arguments come in the order that startRenaming() builds: kind, source or file, user,
    // password, then the pairs. The kind decides which field the second argument fills.
    books.odbc = arguments.takeFirst() == "odbc";
    (books.odbc ? books.source : books.file) = arguments.takeFirst();
    books.user = arguments.takeFirst();
    books.password = arguments.takeFirst();
    database().open(books);
    // This process shares no globals with the one that started it, so the name of the set has to
    // be read from the books before anything is renamed.
    gs_cac_name = database().text("select cac_name from cac_set");
    database().transaction([&] {
        if (arguments.isEmpty())
            renameAll();
        // The pairs run in order, so a later one can build on an earlier one: A to B and then B to
        // C leaves the goods as C. Their number must be even, as each step reads two.
        for (int i = 0; i < arguments.size(); i += 2)
            renameEverywhere({Role::Goods, arguments[i], arguments[i + 1], {{"spdw", "套"}}});
        puts("renamed");
        // Output to a pipe is buffered, so without the flush the waiting test would hear of the
        // renaming only when this process ends, after the commit.
        fflush(stdout);
        // The pause lies inside the transaction, so the commit comes half a second after the
        // report. Without pairs there is no pause.
        QThread::msleep(arguments.isEmpty() ? 0 : 500);
    });
    database().close();
    return 0;
}

// Names are changed everywhere while documents that bear them are open.
class RenamingOpenTest : public QObject
{
    Q_OBJECT

    Shop m_shop = {.goods = 3, .parties = 5, .warehouses = 2, .changes = 0};
    // Kept from init() so that the child process can be told to open the same books.
    DatabaseSettings m_books;
    QProcess m_other;

    // Returns when the other program has renamed, but perhaps not yet committed.
    void startRenaming(const QStringList &pairs = {})
    {
        const QStringList books = {m_books.odbc ? "odbc" : "file", m_books.odbc ? m_books.source : m_books.file,
                                   m_books.user, m_books.password};
        m_other.start(QCoreApplication::applicationFilePath(), QStringList("rename") + books + pairs);
        // The first output is the line "renamed", which is printed before the commit. The limit of
        // a minute leaves time for renaming all names.
        QVERIFY(m_other.waitForReadyRead(60000));
    }
    // Unlike startRenaming(), this returns after the child has ended, so its transaction is over
    // and the new names are stored.
    void renameElsewhere(const QStringList &pairs = {})
    {
        startRenaming(pairs);
        m_other.waitForFinished();
        QCOMPARE(m_other.exitCode(), 0);
    }

    // "table.column=name" of every stored name that wasn't changed.
    static QStringList oldNames()
    {
        QStringList result;
        for (const Table &table : tables()) {
            for (const Role role : Roles) {
                for (const QString &column : table.columnsOf(role)) {
                    for (const QString &name : database().texts("select distinct " + column + " from " + table.name)) {
                        // An empty cell holds no name, so it doesn't count as one that was missed.
                        if (!name.isEmpty() && !name.startsWith("新"))
                            result << table.name + '.' + column + '=' + name;
                    }
                }
            }
        }
        return result;
    }

    // A stored document of the kind, in its window.
    Window *amending(const QString &types) const
    {
        // The kind's first step in the shop has to be worked before its number can be used to open
        // the document.
        const int step = Shop::firstStep(documentKind(types));
        m_shop.work(step);
        return openWindow(documentKind(types).amendWindow, m_shop.number(step));
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
        registerTempWindows();
        // The choice of a printer returns nothing at once, so no dialog waits for a person.
        registerChooser("w_printchoose", [](const Record &) { return std::nullopt; });
    }
    void init()
    {
        database().open(m_books = freshBooks());
        prepareBooks();
        m_shop.open();
        learnCatalogueNames();
    }
    void cleanup()
    {
        // A test may end while the child still holds its transaction, so wait before the books go
        // away. If no child runs, this returns at once.
        m_other.waitForFinished();
        closeWindowsAndBooks();
    }

    void savingBringsNoOldNameBack_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<bool>("elsewhere");
        for (const DocumentKind &kind : documentKinds()) {
            QTest::newRow(qPrintable(kind.name)) << kind.name << false;
            QTest::newRow(qPrintable(kind.name + " by another program")) << kind.name << true;
        }
    }
    void savingBringsNoOldNameBack()
    {
        QFETCH(QString, types);
        PreparedAnswers answers;
        QFETCH(bool, elsewhere);
        Window *window = amending(types);
        elsewhere ? renameElsewhere() : renameAll();
        // Proves that the renaming itself missed nothing, so an old name found after the save must
        // have come from the window.
        QCOMPARE(oldNames(), QStringList());

        const GoodsRules &goods = documentKind(types).goods;
        // Picks a column that the kind stores: the price for documents with goods, otherwise an
        // amount of money.
        const QString figure = !goods.quantity.isEmpty() ? goods.amounts.first().price
                               : types == "存款取款"     ? "money_je"
                                                         : "account_rec";
        // The parts of a repair are in dw_2. A window without such a grid keeps its figure in its
        // form.
        auto *grid = window->findChild<Grid *>(types == RepairKind ? "dw_2" : "dw_1");
        (grid ? grid->rows() : window->findChild<Form *>()->rows()).set(0, figure, Decimal(4321));
        answers.next({Answer::Yes, Answer::Yes, Answer::Yes});
        QVERIFY2(window->close(), qPrintable(answers.said().join('|')));
        const DocumentKind &kind = documentKind(types);
        // The odd figure 4321 must be found in exactly one row. This shows that closing did save,
        // without which the last check would prove nothing.
        QCOMPARE(database().integer("select count(*) from " + (kind.lines.isEmpty() ? kind.header : kind.lines) +
                                        " where " + figure + "=?",
                                    {Decimal(4321)}),
                 1);
        QCOMPARE(oldNames(), QStringList());
    }

    void escapeClosesWhatOnlyFollowed_data()
    {
        QTest::addColumn<bool>("isNew");
        for (const DocumentKind &kind : documentKinds()) {
            QTest::newRow(qPrintable("new " + kind.name)) << true;
            QTest::newRow(qPrintable("amended " + kind.name)) << false;
        }
    }
    void escapeClosesWhatOnlyFollowed()
    {
        // The kind is what follows the first space of the row's name, so a kind whose name has
        // spaces stays whole.
        const QString types = QString(QTest::currentDataTag()).section(' ', 1);
        QFETCH(bool, isNew);
        // The window may be deleted as it closes. The guarded pointer then turns null, which the
        // check below accepts as closed.
        const QPointer<Window> window = isNew ? openWindow(documentKind(types).window) : amending(types);
        PreparedAnswers answers;
        renameAll();
        QTest::keyClick(window, Qt::Key_Escape);
        QVERIFY(!window || !window->isVisible());
        // No question may appear: names that only followed a renaming are not the user's unsaved
        // work.
        QCOMPARE(answers.said(), QStringList());
    }

    void followingIsNoChangeToAskAbout()
    {
        PreparedAnswers answers;
        Window *window = amending("销售");
        auto *grid = window->findChild<Grid *>("dw_1");
        const QString spmc = grid->rows().text(0, "spmc");

        // The renaming breaks off partway with a database error. The open grid must then still
        // show the old name, since nothing was renamed.
        database().failAfter(5);
        QVERIFY_EXCEPTION_THROWN(renameEverywhere({Role::Goods, spmc, "茶杯"}), DatabaseError);
        QCOMPARE(grid->rows().text(0, "spmc"), spmc);

        // The unit is changed along with the name, and the open line must take both, which gives
        // "茶杯套" below.
        renameEverywhere({Role::Goods, spmc, "茶杯", {{"spdw", "套"}}});
        renameEverywhere({Role::Party, "现金", "散客"}); // not the account of that name
        renameEverywhere({Role::Party, window->findChild<ChoiceBox *>("ddlb_1")->text(), "老王"});
        QCOMPARE(grid->rows().text(0, "spmc") + grid->rows().text(0, "ggdw"), "茶杯套");
        QVERIFY(grid->choices("spmc").contains("茶杯") && !grid->choices("spmc").contains(spmc));
        QCOMPARE(window->findChild<ChoiceBox *>("ddlb_1")->text() + window->findChild<ChoiceBox *>("ddlb_4")->text(),
                 "老王现金");
        QVERIFY(window->close());
        QCOMPARE(answers.said(), QStringList());
    }

    // The other program commits while this one is already waiting for the lock.
    void noRenamingSlipsInBeforeTheSave()
    {
        const QString spmc = m_shop.goodsName(0);
        store("stock_log", {{"spmc", spmc}, {"mdmc", "仓库"}, {"jhsl", Decimal(10)}, {"spjj", Decimal(1)}});
        PreparedAnswers person({Answer::Yes});
        const Desk desk("w_ware_sales");
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", spmc);
        desk.type(0, "xssl", "3");
        // The child reports while it still holds the lock, so the save below has to wait. By then
        // the goods have been renamed twice.
        startRenaming({spmc, "富士", "富士", "红富士"});
        desk.press("cb_3");
        // Ten were in stock and three are sold, so seven remain, under the last name of the chain.
        QCOMPARE(stockOnHand("红富士"), Decimal(7));
        QCOMPARE(database().text("select ggdw from ware_sales_mx"), "套");
        QVERIFY(!isName(Role::Goods, spmc) && !isName(Role::Goods, "富士"));
    }

    // The old name now belongs to other goods. A window opened since, or a line added since, means those.
    void aRenamingIsNotAppliedToLaterLines()
    {
        const QString first = m_shop.goodsName(0), second = m_shop.goodsName(1);
        PreparedAnswers person({Answer::Yes, Answer::No, Answer::No, Answer::Yes});
        const Desk earlier("w_ware_sales");
        // The first goods give up their name before the second goods take it, so the name stays in
        // use but means other goods.
        renameElsewhere({first, "茶杯", second, first});
        const Desk later("w_ware_stock_setvalue");
        later.press("cb_1");
        later.type(0, "spmc", first);
        earlier.party("张三");
        earlier.press("cb_1");
        // This window was open during the renaming, but the line is typed afterwards, so its name
        // must not turn into 茶杯.
        earlier.type(0, "spmc", first);
        const QString number = earlier.number();
        earlier.press("cb_3");
        later.press("cb_3");
        QCOMPARE(database().text("select spmc from ware_sales_mx where bh=?", {number}), first);
        QCOMPARE(database().text("select spmc from ware_stock_setvalue"), first);
    }

    void theGoodsEditorBringsNoOldNameBack()
    {
        const QString spmc = m_shop.goodsName(0);
        PreparedAnswers person({Answer::Yes});
        // choose() blocks until the editor closes, so the steps are queued beforehand and run in
        // the editor's own event loop.
        QTimer::singleShot(0, this, [&] {
            QWidget *editor = QApplication::activeModalWidget();
            renameElsewhere();
            editor->findChild<AmountBox *>("sle_3")->setAmount(77);
            editor->findChild<QPushButton *>("cb_1")->click();
            editor->close();
        });
        QVERIFY(choose("w_spmc_temp", {{"id", goodsNamed(spmc)->value("id")}}));
        QVERIFY(!isName(Role::Goods, spmc));
        // The new price must reach the goods under their new name, which shows that the editor's
        // save was not simply lost.
        QCOMPARE(goodsNamed("新" + spmc)->number("spsj1"), Decimal(77));
    }

    void theBarcodeListBringsNoOldNameBack()
    {
        const QString spmc = m_shop.goodsName(0);
        PreparedAnswers person;
        const Desk desk("w_sptm_temp", spmc);
        // The barcode is typed but not yet saved when the goods are renamed, so the save has to
        // find them by the new name.
        desk.type(0, "sptm", "690");
        renameEverywhere({Role::Goods, spmc, "茶杯"});
        QVERIFY(static_cast<ListEditor *>(desk.window.data())->save());
        QCOMPARE(firstBarcode("茶杯"), "690");
    }
};

int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    // Without arguments value(1) is an empty string, so an ordinary run goes on to the tests. The
    // application object must exist first, as arguments() reads from it.
    if (QApplication::arguments().value(1) == "rename")
        return secondProgram(QApplication::arguments().mid(2));
    RenamingOpenTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "test_renaming_open.moc"
