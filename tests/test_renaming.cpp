/*
 * Renames "旧" to "新" for one role in the account set 甲 and lists every text that changed, to show
 * that the right columns follow and the set 乙 stays as it was. init() builds new books for each
 * case and makes 甲 the current set through gs_cac_name. The expected list is worked out from
 * tables(), so a new column with a listed name is covered at once. Other tests break the renaming
 * halfway or rename to a name already in use.
 */
#include "books.h"
#include "books/names.h"
#include "books/renaming.h"
#include "books/sets.h"
#include "books/tables.h"

#include <QTest>

// Books in which every column of every table holds the name "旧", in two account sets.
class RenamingTest : public QObject
{
    Q_OBJECT

    static void fillSet(const QString &set)
    {
        for (const Table &table : tables()) {
            if (!table.perSet)
                continue;
            Record row = {{"cac_name", set}};
            for (const QString &name : table.columns) {
                if (column(name).kind == Kind::Text)
                    row.set(name, "旧");
            }
            database().insert(table.name, row);
        }
    }

    // "table.column" of every text in the set that is not "旧" any more, with its value.
    static QStringList changes(const QString &set)
    {
        QStringList result;
        for (const Table &table : tables()) {
            if (!table.perSet || table.name == "renamings")
                continue;
            const Records rows = database().rows("select * from " + table.name + " where cac_name=?", {set});
            // An empty table would otherwise look like one in which nothing changed.
            if (rows.isEmpty())
                result << table.name + " is empty";
            for (const Record &row : rows) {
                for (const QString &name : table.columns) {
                    if (column(name).kind == Kind::Text && row.text(name) != "旧")
                        result << table.name + '.' + name + '=' + row.text(name);
                }
            }
        }
        return result;
    }

private slots:
    void init()
    {
        database().open(freshBooks());
        createTables();
        fillSet("甲");
        fillSet("乙");
        gs_cac_name = "甲";
    }
    void cleanup() { database().close(); }

    void everyTableFollows_data()
    {
        QTest::addColumn<Role>("role");
        QTest::addColumn<QStringList>("names");
        QTest::newRow("goods") << Role::Goods << QStringList{"spmc", "spmcfl"};
        QTest::newRow("party") << Role::Party << QStringList{"khmc"};
        QTest::newRow("warehouse") << Role::Warehouse << QStringList{"mdmc", "mdmc1", "mdmc2"};
        QTest::newRow("unit") << Role::Unit << QStringList{"ggdw", "spdw"};
        QTest::newRow("category") << Role::Category << QStringList{"splb"};
        QTest::newRow("specification") << Role::Specification << QStringList{"ggxh"};
        QTest::newRow("account") << Role::Account << QStringList{"itemmc", "bank", "account_out", "account_in"};
    }
    void everyTableFollows()
    {
        QFETCH(Role, role);
        QFETCH(QStringList, names);
        // A party's bank is an address, and labour is not a good, though their columns are named alike.
        const QStringList others = {"clientml.bank", "repair_man_list.spmc", "repair_man.spmc"};
        // Tables and columns are walked in the same order as in changes(), since QCOMPARE also
        // compares the order of the lists.
        QStringList expected;
        for (const Table &table : tables()) {
            for (const QString &name : table.columns) {
                if (table.perSet && names.contains(name) && !others.contains(table.name + '.' + name))
                    expected << table.name + '.' + name + "=新";
            }
        }
        QVERIFY(!expected.isEmpty());

        // Each round breaks the renaming at a later statement, and 甲 must come out untouched, so
        // the renaming has to be undone as a whole. Each round must also throw: a renaming that
        // handled several columns in one statement could finish before the last rounds and fail
        // here.
        for (int statement = 1; statement <= expected.size(); ++statement) {
            database().failAfter(statement);
            QVERIFY_EXCEPTION_THROWN(renameEverywhere({role, "旧", "新"}), DatabaseError);
            QCOMPARE(changes("甲"), QStringList());
        }
        // Zero turns the failures off for the run that must succeed.
        database().failAfter(0);
        renameEverywhere({role, "旧", "新"});
        QCOMPARE(changes("甲"), expected);
        QCOMPARE(changes("乙"), QStringList());
    }

    void anExistingNameIsMerged()
    {
        database().insert("commod", {{"cac_name", "甲"}, {"spmc", "新"}, {"spjj", Decimal(7)}});
        // fillSet() has already stored a good "旧" and a bill row with "旧" in both columns. A plain
        // renaming would leave two goods called "新" and two equal bill rows. Instead one of each
        // remains, and the price of 7 shows that the existing good is the one kept.
        database().insert("commod_struct", {{"cac_name", "甲"}, {"spmcfl", "新"}, {"spmc", "旧"}, {"sl", Decimal(3)}});
        renameEverywhere({Role::Goods, "旧", "新"});
        const Records goods = database().rows("select * from commod where cac_name='甲'");
        QCOMPARE(goods.size(), 1);
        QCOMPARE(goods.first().number("spjj"), Decimal(7));
        const Records bill = database().rows("select * from commod_struct where cac_name='甲'");
        QCOMPARE(bill.size(), 1);
        QCOMPARE(bill.first().text("spmc"), "新");
        QCOMPARE(database().text("select spmc from ware_sales_mx where cac_name='甲'"), "新");
    }
};

// These tests use only the database, so an application without a GUI is enough.
QTEST_GUILESS_MAIN(RenamingTest)
#include "test_renaming.moc"
