/*
 * Tests the books below the windows: account sets, rights, the counters for documents and goods,
 * and the upgrade of older tables. Each test starts in a fresh set, and the globals gs_cac_name
 * and gstr_user decide which set and which person the calls work for. Many tests first write a
 * counter, stamp or index directly into the database and then check what the next call makes of
 * it. Others force a failure in the middle of a change and check that nothing of it remains.
 */
#include "books.h"
#include "books/names.h"
#include "books/numbers.h"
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
        // An entry is the table's name with its count, such as "commod3", so when two lists
        // differ, the failure names the table.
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

    // A column without a caption would show its raw name to the user. Rights and the four columns
    // listed here are exempt.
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
        // Zero turns the forced failure off.
        database().failAfter(0);
        createAccountSet("乙公司");
        // Whoever creates the set is admitted to it with full rights, together with the
        // administrator. 老李 is unknown there, and his rights come back empty.
        QVERIFY(isAdmitted("小王") && isAdmitted(AdministratorName) && !isAdmitted("老李"));
        QVERIFY(loadRights("小王") == fullRights());
        QCOMPARE(loadRights("老李")[rt_sales], "");
        deleteAccountSet();
        QCOMPARE(database().integer("select count(*) from cac_set where cac_name=?", {gs_cac_name}), 0);
        // Back in the first set, the counts show that neither creating nor deleting the other one
        // touched its rows.
        gs_cac_name = "甲";
        QCOMPARE(counts(), before);
        QCOMPARE(namesOf(Role::Party, "客户"), QStringList("零售客户"));
    }

    // The count begins again at 0001 whenever the stored date isn't today, even if it lies in the
    // future. On the same day it goes on: 0999 becomes 1000, and after 9999 nothing is left.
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
        // The fresh books hold a single set, so the update needs no condition.
        database().run("update fph_counter set fph_date=?, fph_seq=?", {date, last});
        QTEST(f_fph(), "next");
        QCOMPARE(answers.said().join('|'), last == "9999" ? "当日开票单号超出设定范围!" : "");
    }

    void noDocumentStartsWhenTheNumbersAreUsedUp()
    {
        PreparedAnswers answers;
        // Draws once to put today's date into the counter. With an older date, the 9999 set below
        // would simply start again at 0001.
        newDocumentNumber();
        database().run("update fph_counter set fph_seq='9999'");
        for (int attempt = 0; attempt < 2; ++attempt) {
            // Where f_fph() returns "full", this one returns an empty string. It repeats the
            // message at each attempt and leaves the counter at 9999.
            QCOMPARE(newDocumentNumber(), "");
            QCOMPARE(answers.said(), QStringList("当日开票单号超出设定范围!"));
            QCOMPARE(database().text("select fph_seq from fph_counter"), "9999");
        }
    }

    void bothNamesDrawFromOneSequence()
    {
        QCOMPARE(f_fph().right(5), "-0001");
        QCOMPARE(f_fph_rq().right(5), "-0002");
        QCOMPARE(f_fph().right(5), "-0003");
    }

    // Goods numbers have ten digits and no date, so they don't start again on another day. Once
    // 9999999999 is given out, each further call returns "full".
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
        // Handing the only counter to another set leaves this one without. The first draw must
        // then create a counter that begins at 1 and leave the other's 500 alone.
        database().run("update income_bh_counter set cac_name='other', last_bh='0000000500'");
        QCOMPARE(f_income_bh(), "0000000001");
        QCOMPARE(f_income_bh(), "0000000002");
        QCOMPARE(database().text("select last_bh from income_bh_counter where cac_name='other'"), "0000000500");
    }

    // The counter changes within the caller's transaction. When the save fails, the number is free
    // again and leaves no gap.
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

    void aTakenNumberIsRefusedOnce()
    {
        PreparedAnswers answers;
        const QString today = QDate::currentDate().toString("yyyyMMdd");
        // Today's numbers 1, 2 and 30 are taken, spread over three tables. The 500 belongs to
        // another set and must not count.
        store("repair_man", {{"djbh", today + "-0001"}});
        store("ware_sales_title", {{"bh", today + "-0002"}});
        store("repair_title", {{"djbh", today + "-0030"}});
        database().insert("ware_sales_title", {{"cac_name", "乙"}, {"bh", today + "-0500"}});

        // A computer with a wrong date has stored a document too.
        store("ware_sales_title", {{"bh", "29990101-0700"}});
        database().run("update fph_counter set fph_date='29990101', fph_seq='0700'");
        // The counter's date isn't today, so it starts at 0001, which is taken. The draw is
        // refused with an empty number and a message, and the counter moves past the highest
        // number stored today, so the next is 0031. The 0700 of the wrong date plays no part.
        QCOMPARE(newDocumentNumber(), "");
        QCOMPARE(newDocumentNumber(), today + "-0031");
        QCOMPARE(answers.said(), QStringList("检测到新增单据编号已经存在！！\r请不要修改电脑日期来录入单据！"));

        // A program that was refused at the same time doesn't take the counter back.
        skipStoredNumbers(today + "-0002");
        QCOMPARE(newDocumentNumber(), today + "-0032");
    }

    void whoInitialisesGoesOnWithHisRights()
    {
        gstr_user = {"0007", "小王"};
        saveRights("小王", fullRights());
        enterAccountSet();
        // The first attempt fails partway. It must leave both the database and the rights in
        // memory fit for a second one.
        database().failAfter(3);
        QVERIFY_THROWS_EXCEPTION(DatabaseError, initialiseAccountSet(false));
        QVERIFY_THROWS_NO_EXCEPTION(initialiseAccountSet(false));
        QVERIFY_THROWS_NO_EXCEPTION(drawNumber());
        // Initialising removes him from the stored operators, but the rights he works with stay in
        // memory until he leaves.
        QVERIFY(gstr_right == fullRights() && !isAdmitted("小王"));

        // He is still stopped by what others do to the set.
        database().run("delete from cac_set");
        QVERIFY_THROWS_EXCEPTION(DatabaseError, drawNumber());
    }

    void booksOfAnEarlierVersionGetTheirColumns()
    {
        database().run("alter table commod drop column hsjj");
        // The foreign stamp makes the books look like those of another version, so createTables()
        // compares them with the present tables.
        database().run("update books_stamp set stamp='older'");
        createTables();
        QVERIFY(database().columnsOf("commod").contains("hsjj"));
        // Going over existing books must not fill the list of types again, so there are still
        // twelve.
        QCOMPARE(database().integer("select count(*) from types_list"), 12);
    }

    void booksOfAnEarlierVersionGetAChangedIndexInPlaceOfTheOldOne()
    {
        // The two databases list their indexes in different catalogues; the variable BOOKS tells
        // which one this run uses.
        const auto indexes = [] {
            return database().texts(qgetenv("BOOKS") == "postgres"
                                        ? "select indexname from pg_indexes where tablename='stock_log' order by 1"
                                        : "select name from pragma_index_list('stock_log') order by 1");
        };
        // Created before the list is taken, so the final comparison also demands that an index of
        // the owner's outlasts the upgrade.
        database().run("create index the_owners_own on stock_log (bz)");
        const QStringList current = indexes();
        // Puts the table back into an earlier state: the present index is missing, and two old
        // ones, named after their columns in the same way, are there. The upgrade must reverse
        // both.
        database().run("drop index stock_log_cac_name_spmc_rq_jhsl_mdmc_types");
        for (const QString columns :
             {"cac_name,spmc,rq,jhsl,mdmc", "cac_name,spmc,splb,spbh,ggxh,spys,mdmc,rq,jhsl,types,spjj,bh,idbh"})
            database().run("create index stock_log_" + QString(columns).replace(',', '_') + " on stock_log (" +
                           columns + ")");
        database().run("update books_stamp set stamp='older'");
        createTables();
        QCOMPARE(indexes(), current);
    }
};

// These tests open no windows, so an application without a user interface is enough.
QTEST_GUILESS_MAIN(BooksTest)
#include "test_books.moc"
