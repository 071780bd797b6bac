#include "books.h"
#include "books/names.h"
#include "books/sets.h"
#include "books/tables.h"
#include "frames/checks.h"
#include "runtime/controls/questions.h"

#include <QDate>
#include <QTest>

class BooksTest : public QObject
{
    Q_OBJECT

    static QStringList counts() // rows of each table per set
    {
        QStringList result;
        for (const Table &table : tables()) {
            if (table.perSet)
                result << table.name + database().text("select count(*) from " + table.name + " where cac_name=?",
                                                       {gs_cac_name});
        }
        return result;
    }

private slots:
    void init() { openFreshSet(); }
    void cleanup() { database().close(); }

    void everyColumnHasItsCaption()
    {
        for (const Table &table : tables()) {
            for (const QString &name : table.columns) {
                if (!name.startsWith("rt_") && !QStringList{"emppass", "fph_date", "fph_seq", "last_bh"}.contains(name))
                    QVERIFY2(column(name).caption != name, qPrintable(table.name + '.' + name));
            }
        }
    }

    void setsAreIndependentAndWhole()
    {
        const QStringList before = counts();
        gstr_user = {"0007", "小王"};
        gs_cac_name = "乙";
        // A failure anywhere leaves no half set behind.
        for (int statement = 1; statement < 14; ++statement) {
            database().failAfter(statement);
            QVERIFY_EXCEPTION_THROWN(createAccountSet("乙公司"), DatabaseError);
            QCOMPARE(database().integer("select count(*) from emp_czy where cac_name=?", {gs_cac_name}), 0);
        }
        database().failAfter(0);
        createAccountSet("乙公司");
        QVERIFY(isAdmitted("小王") && isAdmitted(AdministratorName) && !isAdmitted("老李"));
        QVERIFY(loadRights("小王") == fullRights());
        QCOMPARE(loadRights("老李")[rt_sales], "");
        deleteAccountSet();
        QCOMPARE(database().integer("select count(*) from cac_set where cac_name=?", {gs_cac_name}), 0);
        gs_cac_name = "甲";
        QCOMPARE(counts(), before);
        QCOMPARE(namesOf(Role::Party, "客户"), QStringList("零售客户"));
    }

    void numbersCountPerDayAndSet_data()
    {
        const QString today = QDate::currentDate().toString("yyyyMMdd");
        QTest::addColumn<QString>("date");
        QTest::addColumn<QString>("last");
        QTest::addColumn<QString>("next");
        QTest::newRow("first") << ""
                               << "0000" << today + "-0001";
        QTest::newRow("another day") << "20200101"
                                     << "0137" << today + "-0001";
        QTest::newRow("clock was ahead") << "29990101"
                                         << "0137" << today + "-0001";
        QTest::newRow("carry") << today << "0999" << today + "-1000";
        QTest::newRow("last") << today << "9998" << today + "-9999";
        QTest::newRow("used up") << today << "9999"
                                 << "full";
    }
    void numbersCountPerDayAndSet()
    {
        QFETCH(QString, date);
        QFETCH(QString, last);
        PreparedAnswers answers;
        database().run("update fph_counter set fph_date=?, fph_seq=?", {date, last});
        QTEST(f_fph(), "next");
    }

    void bothNamesDrawFromOneSequence()
    {
        QCOMPARE(f_fph().right(5), "-0001");
        QCOMPARE(f_fph_rq().right(5), "-0002");
        QCOMPARE(f_fph().right(5), "-0003");
    }

    void goodsNumbersCountUp_data()
    {
        QTest::addColumn<QString>("last");
        QTest::addColumn<QStringList>("next");
        QTest::newRow("first") << "0000000000" << QStringList{"0000000001", "0000000002"};
        QTest::newRow("carry") << "0000000009" << QStringList{"0000000010"};
        QTest::newRow("long carry") << "0999999999" << QStringList{"1000000000"};
        QTest::newRow("used up") << "9999999998" << QStringList{"9999999999", "full", "full"};
    }
    void goodsNumbersCountUp()
    {
        QFETCH(QString, last);
        QFETCH(QStringList, next);
        PreparedAnswers answers;
        database().run("update income_bh_counter set last_bh=?", {last});
        for (const QString &number : next) {
            QCOMPARE(f_income_bh(), number);
            QCOMPARE(answers.said().join('|'), number == "full" ? "商品编号超出定义范围!" : "");
        }
    }

    void aSetWithoutAGoodsCounterGetsItsOwn()
    {
        database().run("update income_bh_counter set cac_name='other', last_bh='0000000500'");
        QCOMPARE(f_income_bh(), "0000000001");
        QCOMPARE(f_income_bh(), "0000000002");
        QCOMPARE(database().text("select last_bh from income_bh_counter where cac_name='other'"), "0000000500");
    }

    void aRollbackGivesTheGoodsNumberBack()
    {
        QString drawn;
        const auto failingSave = [&] {
            drawn = f_income_bh();
            throw std::runtime_error("the save fails");
        };
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, database().transaction(failingSave));
        QCOMPARE(drawn, "0000000001");
        QCOMPARE(f_income_bh(), drawn);
    }

    void aTakenNumberIsRefused()
    {
        PreparedAnswers answers;
        const QString first = newDocumentNumber();
        database().run("update fph_counter set fph_seq='0000'");
        database().insert("repair_man", {{"cac_name", gs_cac_name}, {"djbh", first}});
        QCOMPARE(newDocumentNumber(), "");
        QVERIFY(answers.said().value(0).startsWith("检测到新增单据编号已经存在！！"));
    }

    void booksOfAnEarlierVersionGetTheirColumns()
    {
        database().run("alter table commod drop column hsjj");
        database().run("update books_stamp set stamp='older'");
        createTables();
        QVERIFY(database().columnsOf("commod").contains("hsjj"));
        QCOMPARE(database().integer("select count(*) from types_list"), 12);
    }

    void booksOfAnEarlierVersionGetAChangedIndexInPlaceOfTheOldOne()
    {
        const auto indexes = [] {
            return database().texts(qgetenv("BOOKS") == "postgres"
                                        ? "select indexname from pg_indexes where tablename='stock_log' order by 1"
                                        : "select name from pragma_index_list('stock_log') order by 1");
        };
        database().run("create index the_owners_own on stock_log (bz)");
        const QStringList current = indexes();
        database().run("drop index stock_log_cac_name_spmc_rq_jhsl_mdmc_types");
        database().run("create index stock_log_cac_name_spmc_rq_jhsl_mdmc on stock_log (cac_name,spmc,rq,jhsl,mdmc)");
        database().run("update books_stamp set stamp='older'");
        createTables();
        QCOMPARE(indexes(), current);
    }
};

QTEST_GUILESS_MAIN(BooksTest)
#include "test_books.moc"
