// uses: docbench opsbench system
#include "books.h"
#include "books/names.h"
#include "books/renaming.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "opsbench/register.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "shop.h"
#include "system/register.h"

#include <QApplication>
#include <QTest>

// Names are changed everywhere while documents that bear them are open.
class RenamingOpenTest : public QObject
{
    Q_OBJECT

    Shop m_shop = {.goods = 3, .parties = 5, .warehouses = 2, .changes = 0};

    static constexpr Role Roles[] = {Role::Goods,    Role::Party,         Role::Warehouse, Role::Unit,
                                     Role::Category, Role::Specification, Role::Account};

    static void renameAll()
    {
        for (const Role role : Roles) {
            for (const QString &name : namesOf(role))
                renameEverywhere({role, name, "新" + name});
        }
    }

    // "table.column=name" of every stored name that wasn't changed.
    static QStringList oldNames()
    {
        QStringList result;
        for (const Table &table : tables()) {
            for (const Role role : Roles) {
                for (const QString &column : table.columnsOf(role)) {
                    for (const QString &name : database().texts("select distinct " + column + " from " + table.name)) {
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
        int step = 0;
        while (Shop::kindOf(step).name != types)
            ++step;
        m_shop.work(step);
        return openWindow(documentKind(types).amendWindow, m_shop.number(step));
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
        registerChooser("w_printchoose", [](const Record &) { return std::nullopt; });
    }
    void init()
    {
        database().open(freshBooks());
        prepareBooks();
        m_shop.open();
        learnCatalogueNames();
    }
    void cleanup() { closeWindowsAndBooks(); }

    void savingBringsNoOldNameBack_data()
    {
        QTest::addColumn<QString>("types");
        for (const DocumentKind &kind : documentKinds()) {
            if (kind.name != "维修")
                QTest::newRow(qPrintable(kind.name)) << kind.name;
        }
    }
    void savingBringsNoOldNameBack()
    {
        QFETCH(QString, types);
        PreparedAnswers answers;
        Window *window = amending(types);
        renameAll();
        QCOMPARE(oldNames(), QStringList());

        const GoodsRules &goods = documentKind(types).goods;
        const QString figure = !goods.quantity.isEmpty() ? goods.amounts.first().price
                               : types == "存款取款"     ? "money_je"
                                                         : "account_rec";
        auto *form = window->findChild<Form *>();
        (form ? form->rows() : window->findChild<Grid *>("dw_1")->rows()).set(0, figure, Decimal(4321));
        answers.next({Answer::Yes, Answer::Yes, Answer::Yes});
        QVERIFY2(window->close(), qPrintable(answers.said().join('|')));
        const DocumentKind &kind = documentKind(types);
        QCOMPARE(database().integer("select count(*) from " + (kind.lines.isEmpty() ? kind.header : kind.lines) +
                                        " where " + figure + "=?",
                                    {Decimal(4321)}),
                 1);
        QCOMPARE(oldNames(), QStringList());
    }

    void followingIsNoChangeToAskAbout()
    {
        PreparedAnswers answers;
        Window *window = amending("销售");
        auto *grid = window->findChild<Grid *>("dw_1");
        const QString spmc = grid->rows().text(0, "spmc");

        database().failAfter(5);
        QVERIFY_EXCEPTION_THROWN(renameEverywhere({Role::Goods, spmc, "茶杯"}), DatabaseError);
        QCOMPARE(grid->rows().text(0, "spmc"), spmc);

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
};

QTEST_MAIN(RenamingOpenTest)
#include "test_renaming_open.moc"
