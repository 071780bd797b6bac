// uses: docbench opsbench system temp
#include "books.h"
#include "books/tables.h"
#include "docbench/register.h"
#include "opsbench/register.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "system/register.h"
#include "temp/register.h"
#include "test_person.h"

#include <QRegularExpression>

// Goods get into the lines of every kind of document: found, named, numbered, or by a bill of materials.
class FoundGoodsTest : public QObject
{
    Q_OBJECT

    Window *m_window = nullptr;

    // Keeps the window in m_window so that cleanup() can delete it, and waits until it is active,
    // since typed keys go to the focused widget of the active window. A failure ends the whole run
    // with qFatal, because QVERIFY returns without a value and can't stand in a function that
    // returns a reference.
    Grid &open(const QString &name)
    {
        m_window = openWindow(name);
        m_window->activateWindow();
        if (!QTest::qWaitForWindowActive(m_window))
            qFatal("the window stays inactive");
        return *m_window->findChild<Grid *>("dw_1");
    }

    // Writes one row as "name=value" pairs joined by spaces, such as "jhsl=0.5 spjj=6". The kind
    // of the column decides whether the value is read as a number or as text.
    static QString cells(const Rows &rows, int row, const QStringList &columns)
    {
        QStringList result;
        for (const QString &name : columns)
            result << name + '=' +
                          (column(name).kind == Kind::Number ? rows.number(row, name).text() : rows.text(row, name));
        return result.join(' ');
    }
    // Gets the column names back out of an expected text: "xssl=3 spsj=10" gives xssl and spsj. So
    // one string states both what to read and what to find, as long as no value in it holds a
    // space.
    static QStringList columnsIn(const QString &cells)
    {
        return QString(cells).remove(QRegularExpression("=\\S*")).split(' ');
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
        registerTempWindows();
    }
    // Each test starts with a fresh set holding the same apple in three tables. In commod_struct
    // its sl of 4 is the quantity used in the bill of materials. The second number, 691, must not
    // displace 690 in the lines.
    void init()
    {
        openFreshSet();
        const Record apple = {{"spmc", "apple"}, {"spbh", "A1"},     {"spdw", "箱"},       {"splb", "水果"},
                              {"spys", "红"},    {"ggxh", "大"},     {"spjj", Decimal(6)}, {"spsj1", Decimal(10)},
                              {"sptm", "690"},   {"spmcfl", "果篮"}, {"sl", Decimal(4)}};
        for (const char *table : {"commod", "commod_sptm", "commod_struct"})
            store(table, apple);
        store("commod_sptm", {{"spmc", "apple"}, {"sptm", "691"}});
    }
    void cleanup()
    {
        // The window goes before the database is closed. The pointer is emptied as well, so a test
        // that fails before opening a window leaves nothing to delete twice.
        delete std::exchange(m_window, nullptr);
        database().close();
    }

    // A line of three at half price gets its goods.
    void allWaysFillTheLineAlike_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("figures");
        const auto opener = [](const char *window, const char *figures) { QTest::newRow(window) << window << figures; };
        opener("w_ware_sales", "xssl=3 spsj=10 xsje=30 zk=1 zkje=30 xscb=6 mdmc=仓库");
        // The quantity is put in as 3 here too; the window itself has to turn it and the amounts
        // negative.
        opener("w_ware_sales_reback", "xssl=-3 spsj=10 xsje=-30 zk=1 zkje=-30 xscb=-6");
        for (const char *window :
             {"w_ware_stock", "w_ware_stock_strcuct_ck", "w_ware_stock_strcuct_rk", "w_ware_stock_setvalue"})
            opener(window, "jhsl=3 spjj=6 ysje=18 zk=1 zkje=18");
        opener("w_ware_stock_reback", "jhsl=-3 spjj=6 ysje=-18 zk=1 zkje=-18");
        opener("w_ware_sales_temp", "xssl=3 spsj=10 xsje=30");
        opener("w_ware_stock_temp", "jhsl=3 spjj=6 ysje=18");
        opener("w_ware_stock_remove", "dbsl=3 spjj=6 dbje=18 zk=1 zkje=18");
        // The one window in this table that keeps the half price: 3 × 6 = 18, and 18 × 0.5 = 9.
        // Where the others name zk, it goes back to 1.
        opener("w_ware_stock_income_temp", "tzsl=3 spjj=6 tzje=18 zk=0.5 zkje=9");
        opener("w_ware_stock_modifyvalue_temp", "sl=3 spjj1=6 je1=18 zk=1 zkje1=18");
    }
    void allWaysFillTheLineAlike()
    {
        QFETCH(QString, window);
        QFETCH(QString, figures);
        const QString expected = figures + " spmc=apple spbh=A1 sptm=690 ggdw=箱 spys=红 ggxh=大 splb=水果";
        // The figures must begin with the quantity, because columns.first() is the column that
        // gets the 3 below.
        const QStringList columns = columnsIn(expected);
        PreparedAnswers answers;
        Grid &grid = open(window);
        const std::pair<const char *, const char *> ways[] = {{"spmc", "apple"}, {"spbh", "A1"}, {"spmc", "pl"}};
        for (const auto &[column, text] : ways) {
            const int row = grid.rows().add();
            grid.rows().setShared(row,
                                  {{columns.first(), Decimal(3)}, {"zk", Decimal::parse("0.5")}, {"flag", "增加库存"}});
            grid.go(row, column);
            // Must exist before the keys are typed, as the finder opens while they are being
            // handled, and must last until the row has been compared.
            std::optional<Person> finder;
            if (QLatin1String(text) == "pl") // Only a part of a name opens the finder.
                finder.emplace("w_ware_stock_spmc_find", [](QWidget &) { type("\r"); });
            type(QString(text) + '\r');
            QCOMPARE(cells(grid.rows(), row, columns), expected);
        }
    }

    void aBillOfMaterialsIsMultiplied()
    {
        // Hides the cost in the query window, yet the line must still receive it: spjj=6 is
        // expected below.
        gstr_right[rt_hide_cost] = "Y";
        Grid &grid = open("w_ware_stock_strcuct_ck");
        const Person person("w_query_struct", [](QWidget &window) {
            press(Qt::Key_Down);
            const auto *materials = window.findChild<Grid *>("dw_1");
            QCOMPARE(materials->rows().count(), 1);
            QVERIFY(materials->isColumnHidden(materials->rows().column("spjj")));
            type("\r0.125\r");
            QCOMPARE(window.findChild<EditBox *>("sle_1")->text(), "0.125");
            type("\r");
        });
        m_window->findChild<QPushButton *>("cb_5")->click();
        // The bill asks for 4 and 0.125 was entered, so the line gets 4 × 0.125 = 0.5, and 0.5 × 6
        // = 3.
        const QString expected = "spmc=apple ggdw=箱 sptm=690 mdmc=仓库 jhsl=0.5 spjj=6 ysje=3 zk=1 zkje=3";
        QCOMPARE(cells(grid.rows(), 0, columnsIn(expected)), expected);
    }
};

// The test class is defined in this source file, so its generated meta-object code has to be
// included after it.
QTEST_MAIN(FoundGoodsTest)
#include "test_foundgoods.moc"
