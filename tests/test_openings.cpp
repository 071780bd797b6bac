// uses: docbench
#include "books/costing.h"
#include "books/names.h"
#include "books/sets.h"
#include "docbench/register.h"
#include "frames/listeditor.h"
#include "runtime/boxes.h"
#include "runtime/questions.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QTest>

class OpeningsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    int m_file = 0;

    static ListEditor *opened(const char *name) { return static_cast<ListEditor *>(openWindow(name)); }
    static void add(ListEditor *window, const Record &values)
    {
        window->findChild<QPushButton *>("cb_1")->click();
        window->rows().set(window->rows().count() - 1, values);
    }
    static void save(ListEditor *window) { window->findChild<QPushButton *>("cb_3")->click(); }
    static int rowsOf(const char *table)
    {
        return int(database().integer(QString("select count(*) from %1 where cac_name=?").arg(table), {gs_cac_name}));
    }

private slots:
    void initTestCase() { registerDocbenchWindows(); }
    void init()
    {
        database().open({false, m_folder.filePath(QString::number(++m_file))});
        prepareBooks();
        gstr_user = {AdministratorId, AdministratorName};
        gs_cac_name = "甲";
        createAccountSet("甲公司");
    }
    void cleanup() { database().close(); }

    void cash()
    {
        PreparedAnswers answers({Answer::Yes});
        QPointer<ListEditor> window = opened("w_kestrin_income_setvalue");
        add(window, {{"bank", "现金"}, {"account_rec", Decimal::parse("1000.50")}});
        add(window, {{"account_rec", Decimal(5000)}});
        save(window);
        QCOMPARE(answers.said(), QStringList({"是否确认保存单据?", "第2行帐户名称不能空缺!"}));
        window->rows().set(1, "bank", "工行");
        window->findChild<DateBox *>("uo_1")->setDate({2026, 1, 1});
        for (int statement = 1; statement <= 3; ++statement) { // two rows and a new account
            database().failAfter(statement);
            answers.next({Answer::Yes});
            save(window);
            QCOMPARE(rowsOf("income_outlay"), 0);
            QVERIFY(window && window->rows().hasChanges());
        }
        answers.next({Answer::Yes});
        save(window);
        QVERIFY(!liveWindow("w_kestrin_income_setvalue"));
        const Record stored = *database().row("select * from income_outlay where bank='现金'");
        QCOMPARE(stored.number("ready_money"), Decimal::parse("1000.50"));
        QCOMPARE(stored.text("money_char"), "壹仟元伍角整");
        QCOMPARE(stored.text("types") + stored.text("khmc") + stored.text("bh"), "建账金额建账金额期初现金");
        QCOMPARE(namesOf(Role::Account), QStringList({"工行", "现金"}));

        // Another day's save dates all rows anew and stores none twice.
        window = opened("w_kestrin_income_setvalue");
        QCOMPARE(window->findChild<DateBox *>("uo_1")->date(), QDate(2026, 1, 1));
        window->findChild<DateBox *>("uo_1")->setDate({2026, 2, 1});
        window->rows().set(0, "account_rec", Decimal(900));
        answers.next({Answer::Yes});
        save(window);
        QCOMPARE(database().integer("select count(*) from income_outlay where rq>='2026-02-01'"), 2);
        QCOMPARE(rowsOf("income_outlay"), 2);
    }

    void debts_data()
    {
        QTest::addColumn<QString>("ledger");
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("flag");
        QTest::newRow("w_report_cred_temp") << "report_cred"
                                            << "期初应收款"
                                            << "客户";
        QTest::newRow("w_report_debt_temp") << "report_debt"
                                            << "期初应付款"
                                            << "供货商";
    }
    void debts()
    {
        QFETCH(QString, ledger);
        QFETCH(QString, types);
        QFETCH(QString, flag);
        const char *name = QTest::currentDataTag();
        // A row that isn't an opening one stays out of it.
        database().insert(ledger,
                          {{"cac_name", gs_cac_name}, {"khmc", "老王"}, {"types", "其他"}, {"ready_money", Decimal(7)}});

        PreparedAnswers answers({Answer::Yes, Answer::Yes});
        ListEditor *window = opened(name);
        auto *date = window->findChild<DateBox *>("uo_1");
        date->setDate({2026, 1, 1});
        add(window, {{"khmc", "老王"}, {"ready_money", Decimal(300)}});
        date->setDate({2026, 1, 2});
        add(window, {{"khmc", "老王"}, {"ready_money", Decimal(-50)}});
        add(window, {{"ready_money", Decimal()}});
        save(window);
        QVERIFY(answers.said().contains("第3行客户名称不能空缺!"));
        window->findChild<QPushButton *>("cb_2")->click();
        save(window);
        QVERIFY(!liveWindow(name));
        QCOMPARE(partyBalance(ledger, "老王"), Decimal(257));
        QCOMPARE(namesOf(Role::Party, flag).count("老王"), 1);
        const QStringList days = database().texts(
            "select substr(rq,1,10) from " + ledger + " where types=? and bh=? order by id", {types, types});
        QCOMPARE(days, QStringList({"2026-01-01", "2026-01-02"}));

        window = opened(name);
        QCOMPARE(window->rows().count(), 2);
        QVERIFY(window->close()); // unchanged: no question
        QVERIFY(!answers.said().contains("正在编辑的单据尚未保存，是否保存?"));
    }
};

QTEST_MAIN(OpeningsTest)
#include "test_openings.moc"
