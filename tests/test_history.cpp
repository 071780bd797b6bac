// uses: docbench opsbench report system
// runs once: it reads SQLite's counters.
#include "runtime/controls/datebox.h"
#include "shop.h"

#include "books/costing.h"
#include "books/proposals.h"
#include "docbench/register.h"
#include "frames/reports/query.h"
#include "opsbench/register.h"
#include "report/register.h"
#include "runtime/controls/questions.h"
#include "system/register.h"

#include <QTemporaryDir>
#include <QTest>

// The day's work doesn't get slower as the years go by. Nothing is timed here: SQLite counts the steps
// that its statements take, and a statement that lacks an index takes more with every stored row.

class HistoryTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    Shop m_shop;

    DatabaseSettings books(const QString &name) const { return {false, m_folder.filePath(name)}; }

    // Of each statement that the work runs, the steps it takes.
    QMap<QString, qint64> steps(const QString &name, const std::function<void()> &work) const
    {
        database().open(books(name));
        work();
        QMap<QString, qint64> result;
        for (const Record &statement : database().rows("select sql, nstep from sqlite_stmt where not busy"))
            result[statement.text("sql")] += statement.integer("nstep");
        return result;
    }

    void takesTheSameSteps(const std::function<void()> &work, const QString &except = {}) const
    {
        const auto young = steps("young", work), old = steps("old", work);
        QVERIFY(!old.isEmpty());
        for (const auto &[sql, taken] : old.asKeyValueRange()) {
            if (!except.isEmpty() && sql.contains(except))
                continue;
            // The slack is for a statement that only one of the books needs, such as a new price to learn.
            QVERIFY2(taken <= young.value(sql) * 5 / 4 + 100,
                     qPrintable(QString("%1 steps instead of %2: %3").arg(taken).arg(young.value(sql)).arg(sql)));
        }
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerReportWindows();
        registerSystemWindows();
        m_shop.goods = 60;
        m_shop.parties = 20;
        for (const auto &[name, documents] : {std::pair("young", 300), std::pair("old", 2000)}) {
            database().open(books(name));
            prepareBooks();
            m_shop.open();
            QRandomGenerator dice(1);
            Records oldest = m_shop.lines(documentKind("进货"), 1, dice);
            oldest[0].set("spmc", "陈货");
            saveDocument(documentKind("进货"), {{"bh", "20221231-0001"}, {"rq", "2022-12-31 10:00:00"}}, oldest,
                         Saving::New);
            database().transaction([this, count = documents] {
                for (int step = 0; step < count; ++step)
                    m_shop.work(step);
                // Each was saved today, and a shop counts its stock on many days.
                database().run("update stock_log set rq=substr(bh,1,4) || '-' || substr(bh,5,2) || '-' || "
                               "substr(bh,7,2) where types='库存损益'");
            });
        }
    }
    void cleanupTestCase() { database().close(); }

    void savingAmendingAndDeleting_data()
    {
        QTest::addColumn<QString>("types");
        for (const DocumentKind &kind : documentKinds())
            QTest::newRow(qPrintable(kind.name)) << kind.name;
    }
    void savingAmendingAndDeleting()
    {
        QFETCH(QString, types);
        const DocumentKind &kind = documentKind(types);
        // The document is the latest, also after the stocktakings, which are all dated today.
        int step = int(m_shop.moment(0).date().daysTo(QDate::currentDate()) + 1) * m_shop.documentsADay;
        while (&Shop::kindOf(step) != &kind)
            ++step;
        Shop shop = m_shop;
        shop.parties = 1'000'000; // somebody new: a party's balance is rightly summed from all its rows
        const auto work = [&] {
            QRandomGenerator dice(1);
            shop.save(step, Saving::New, dice);
            shop.save(step, overStored(kind, shop.number(step)), dice);
            shop.remove(step);
        };
        for (const char *name : {"young", "old"}) // After this, both catalogues have the same prices to learn.
            steps(name, work);
        takesTheSameSteps(work);
    }

    // What was sold before it was bought follows the price.
    void correctingTheFirstPurchase()
    {
        const DocumentKind &kind = documentKind("进货");
        const auto work = [&] {
            const QString number = database().text(
                "select bh from stock_log where cac_name=? and spmc=? and types='进货' order by bh limit 1",
                {gs_cac_name, m_shop.goodsName(0)});
            Records lines = storedRows(kind.lines, number);
            for (Record &line : lines)
                line.set("spjj", line.number("spjj") + 1);
            saveDocument(kind, storedRows(kind.header, number).first(), lines, overStored(kind, number));
        };
        takesTheSameSteps(work, "select spjj from stock_log"); // The catalogue's price depends on the latest days.
    }

    void namingGoods()
    {
        const QString busy = m_shop.goodsName(0), oversold = m_shop.goodsName(1);
        for (const char *name : {"young", "old"}) {
            database().open(books(name));
            database().run("update stock_log set jhsl=-jhsl where spmc=? and jhsl>0", {oversold});
        }
        const auto work = [&] {
            QVERIFY(f_cbj_info("陈货") > 0); // It is in stock and was bought before everything else.
            QVERIFY(stockValue(busy, 1) > 0);
            const auto propose = [](const QString &types, const QString &spmc, const QString &khmc) {
                proposalFor(documentKind(types).goods, {{"spmc", spmc}, {"spjj", Decimal(1)}}, {khmc});
            };
            for (const DocumentKind &kind : documentKinds()) {
                if (!kind.goods.movements.isEmpty() && !kind.goods.sells()) {
                    propose(kind.name, busy, m_shop.party(0));
                    warehouseFor(kind, busy, {});
                }
            }
            for (const QString &khmc : {m_shop.party(1), QStringLiteral("新客户")}) {
                propose("报价单", busy, khmc);
                propose("销售", "陈货", khmc);
                propose("销售", oversold, khmc);
            }
            propose("销售退货", busy, m_shop.party(1));
            propose("销售退货", oversold, QStringLiteral("新客户")); // This costs what a sale would.
        };
        takesTheSameSteps(work, "sum(jhsl)"); // The stock is rightly summed from all movements.
    }

    void theRepairHubIgnoresPickedUpOrders()
    {
        for (const char *name : {"young", "old"}) { // The two books differ only in their picked-up orders.
            database().open(books(name));
            database().run("delete from repair_title where djflag=? and rq_in>'2023-01-03'", {InRepair});
            database().run("update repair_title set spmc='收音机'");
        }
        takesTheSameSteps([] {
            const std::unique_ptr<Window> hub(openWindow("w_repair_find"));
            QCOMPARE(repairedGoods(PickedUp), QStringList("收音机"));
        });
    }

    void aDaysList_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("choice");             // Every box that offers a fixed list stands on this entry.
        for (const int view : {0, 1, 2, 3, 4, 6, 7}) // The suppliers and the stock rightly depend on all history.
            QTest::addRow("gross profit %d", view) << "w_stock_sales_query_gro" << view;
        for (const int view : {0, 1, 2})
            QTest::addRow("sales summary %d", view) << "w_ware_sales_khmc" << view;
        for (const char *name : {"w_ware_stock_query_dj",   "w_ware_sales_query_dj",     "w_ware_stock_reback_dj",
                                 "w_ware_sales_reback_dj",  "w_ware_stock_query",        "w_ware_sales_query",
                                 "w_ware_stock_reback_h",   "w_ware_sales_reback_h",     "w_ware_stock_remove_dj",
                                 "w_ware_stock_remove_h",   "w_ware_stock_income_dj",    "w_ware_stock_modifyvalue_dj",
                                 "w_ware_stock_struct_dj",  "w_ware_stock_struct_dj_rk", "w_ware_sales_title_temp",
                                 "w_ware_stock_title_temp", "w_account_inout_query",     "w_report_in_out_query",
                                 "w_report_in_ex",          "w_ware_sales_date"})
            QTest::newRow(name) << name << 0;
    }
    void aDaysList()
    {
        QFETCH(QString, name);
        QFETCH(int, choice);
        const PreparedAnswers nobody;
        takesTheSameSteps([&] {
            const std::unique_ptr<QueryWindow> list(static_cast<QueryWindow *>(openWindow(name)));
            for (DateBox *box : list->findChildren<DateBox *>())
                box->setDate(m_shop.moment(0).date()); // the same documents in both books
            for (ChoiceBox *box : list->findChildren<ChoiceBox *>()) {
                if (!box->isEditable())
                    box->setCurrentIndex(choice);
            }
            list->query();
            QVERIFY(list->grid()->rows().count() > 0);
        });
    }
};

QTEST_MAIN(HistoryTest)
#include "test_history.moc"
#include "wrongnames.h"
