// uses: system
#include "books/sets.h"
#include "frames/listeditor.h"
#include "runtime/boxes.h"
#include "runtime/questions.h"
#include "system/register.h"

#include <QTemporaryDir>
#include <QTest>

// The windows over the lists, worked as a person works them: keys, buttons and answers.
class ListsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    int m_file = 0;

    static ListEditor *opened(const QString &name, const QString &parameter = {})
    {
        auto *window = static_cast<ListEditor *>(openWindow(name, parameter));
        window->activateWindow();
        if (!QTest::qWaitForWindowActive(window))
            qFatal("the window stays inactive");
        return window;
    }
    static void press(const QString &button) { activeWindow()->findChild<QPushButton *>(button)->click(); }
    static void type(const QString &text) 
    {
        QTest::sendKeyEvent(QTest::Click, QApplication::focusWidget(), Qt::Key_unknown, text, Qt::NoModifier);
    }
    static void key(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); }
    static QWidget *activeWindow() { return QApplication::activeWindow(); }
    static void add(const QString &table, Record row)
    {
        row.set("cac_name", gs_cac_name);
        database().insert(table, row);
    }
    static QString names(const QString &table, const QString &column)
    {
        return database().texts("select " + column + " from " + table + " where cac_name=? order by id", {gs_cac_name}).join(' ');
    }

private slots:
    void initTestCase() { registerSystemWindows(); }
    void init()
    {
        database().open({false, m_folder.filePath(QString::number(++m_file))});
        prepareBooks();
        gstr_user = {AdministratorId, AdministratorName};
        gstr_right = fullRights();
        gs_cac_name = "甲";
        createAccountSet("甲公司");
    }
    void cleanup()
    {
        PreparedAnswers no;
        for (const QWidgetList windows = QApplication::topLevelWidgets(); QWidget *window : windows)
            window->close();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        database().close();
    }

    void newNamesAreStoredTogether()
    {
        PreparedAnswers answers;
        QPointer<ListEditor> window = opened("w_mdmc_modify");
        press("cb_1");
        press("cb_3");
        QCOMPARE(answers.said(), QStringList("第2行仓库不能空缺!"));
        type("北仓");
        press("cb_1");
        type("南仓"); // still in the cell
        database().failAfter(2);
        press("cb_3");
        QCOMPARE(names("mdmc_list", "mdmc"), "仓库");
        QVERIFY(window && answers.said().value(0).startsWith("保存失败!"));
        answers.next({Answer::Yes});
        window->close();
        QCOMPARE(answers.said(), QStringList("您所修改的信息尚未保存数据，是否保存?"));
        QCOMPARE(names("mdmc_list", "mdmc"), "仓库 北仓 南仓");
        QVERIFY(!liveWindow("w_mdmc_modify"));
    }

    void aStoredNameIsRenamed_data()
    {
        QTest::addColumn<QString>("to");
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<QString>("list");
        QTest::addColumn<QString>("documents");
        QTest::newRow("everywhere") << "总仓" << Answer::Yes << "总仓 北仓" << "总仓";
        QTest::newRow("only in the list") << "总仓" << Answer::No << "总仓 北仓" << "仓库";
        QTest::newRow("merged") << "北仓" << Answer::Yes << "北仓" << "北仓";
        QTest::newRow("not merged") << "北仓" << Answer::No << "仓库 北仓" << "仓库";
    }
    void aStoredNameIsRenamed()
    {
        QFETCH(QString, to);
        QFETCH(Answer, answer);
        add("mdmc_list", {{"mdmc", "北仓"}});
        add("stock_log", {{"mdmc", "仓库"}});
        PreparedAnswers answers;
        QPointer<ListEditor> window = opened("w_mdmc_modify");
        emit window->grid().cellClicked(0, "mdmc");
        press("cb_3");
        QCOMPARE(answers.said(), QStringList("请点击修改更新按钮保存更新！"));
        auto *name = window->findChild<EditBox *>("sle_1");
        name->setText(to);
        if (answer == Answer::Yes) {
            database().failAfter(4);
            answers.next({answer});
            press("cb_4");
            QCOMPARE(names("mdmc_list", "mdmc") + names("stock_log", "mdmc"), "仓库 北仓仓库");
            QVERIFY(liveWindow("w_mdmc_modify"));
            database().failAfter(0);
        }
        answers.next({answer});
        press("cb_4");
        QTEST(names("mdmc_list", "mdmc"), "list");
        QTEST(names("stock_log", "mdmc"), "documents");
    }
};

QTEST_MAIN(ListsTest)
#include "test_lists.moc"
