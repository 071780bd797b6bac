// uses: kestrin system temp docbench opsbench print report xls
// runs once: the engine of the books doesn't matter here.
// What happens to half-typed documents when the desktop ends the session.
#include "books/tables.h"
#include "desk.h"
#include "kestrin/kestrin.h"
#include "windows.h"

#include <QDialog>
#include <private/qguiapplication_p.h>
#include <private/qsessionmanager_p.h>
#include <qpa/qplatformsessionmanager.h>
#include <qpa/qwindowsysteminterface.h>

namespace {

// Where Qt keeps the desktop's session manager. Qt doesn't export the type, so the sanitizer can't check it.
[[gnu::no_sanitize("vptr")]] QPlatformSessionManager *&qtsManager()
{
    QSessionManager *manager = QGuiApplicationPrivate::instance()->session_manager;
    return static_cast<QSessionManagerPrivate *>(QObjectPrivate::get(manager))->platformSessionManager;
}

class SessionManager : public QPlatformSessionManager
{
public:
    SessionManager() : QPlatformSessionManager({}, {}), m_before(std::exchange(qtsManager(), this)) {}
    ~SessionManager() override { qtsManager() = m_before; }

    // Returns what the program answered last.
    QString logOut(bool mayAsk = true)
    {
        m_mayAsk = mayAsk;
        m_answer.clear();
        appCommitData();
        return m_answer;
    }

    // Ends the program, as it does once nobody has stopped the logout. Returns false if the program goes on.
    static bool endProgram()
    {
        bool ends = false;
        QTimer::singleShot(0, [&] {
            ends = QWindowSystemInterface::handleApplicationTermination<QWindowSystemInterface::SynchronousDelivery>();
            QCoreApplication::exit();
        });
        QCoreApplication::exec();
        return ends;
    }

    bool allowsInteraction() override { return m_mayAsk; }
    void release() override { m_answer = "release"; }
    void cancel() override { m_answer = "cancel"; }

private:
    QPlatformSessionManager *m_before;
    bool m_mayAsk = true;
    QString m_answer;
};

} // namespace

class LogoutTest : public QObject
{
    Q_OBJECT

    SessionManager m_session;

    static void typeHalf(const QString &window)
    {
        const Window *document = openWindow(window);
        document->findChild<ChoiceBox *>("ddlb_1")->setText("张三");
        document->findChild<QPushButton *>("cb_1")->click();
        auto *lines = document->findChild<Grid *>("dw_1");
        lines->rows().set(0, {{"spmc", "苹果"}});
    }

private slots:
    void initTestCase() { registerAllWindows(); }
    void init()
    {
        openFruitShop();
        PreparedAnswers answers;
        openWindow("w_main")->findChild<QPushButton *>("cb_1")->click();
        QTRY_VERIFY(liveWindow("w_main_choose"));
    }
    void cleanup() { closeWindowsAndBooks(); }

    void onlyChangedWindowsAskAndClose()
    {
        PreparedAnswers answers;
        typeHalf("w_ware_sales");
        typeHalf("w_ware_stock");
        openWindow("w_commod");
        answers.said();
        answers.next({Answer::No, Answer::Cancel});
        QCOMPARE(m_session.logOut(), "cancel");
        QCOMPARE(answers.said().size(), 2);
        QVERIFY(!liveWindow("w_ware_sales") != !liveWindow("w_ware_stock"));

        answers.next({Answer::No});
        QCOMPARE(m_session.logOut(), "release");
        QCOMPARE(answers.said().size(), 1);
        QVERIFY(!liveWindow("w_ware_sales") && !liveWindow("w_ware_stock"));
        QVERIFY(liveWindow("w_main") && liveWindow("w_commod"));

        QCOMPARE(m_session.logOut(false), ""); // Some desktops tell it once more before the end.
        QVERIFY(m_session.endProgram());
        QCOMPARE(answers.said(), QStringList()); // No backup is offered.
    }

    // The desktop may ask the user only after the programs have agreed, and doesn't tell them of a No.
    void aLogoutThatIsCalledOffChangesNothing()
    {
        PreparedAnswers answers;
        QCOMPARE(m_session.logOut(), "release");
        typeHalf("w_ware_sales");
        answers.said();
        answers.next({Answer::Cancel});
        QVERIFY(!m_session.endProgram());
        QCOMPARE(answers.said().size(), 1);
        QVERIFY(liveWindow("w_ware_sales") && liveWindow("w_main"));

        closeWindow("w_main");
        QCOMPARE(answers.said().size(), 2); // The second one offers a backup.
        QVERIFY(!liveWindow("w_main"));
    }

    // The program itself stopped the logout here, so it knows that nobody is logging out any more.
    void anEndWithoutALogoutAsksAndOffersABackup()
    {
        PreparedAnswers answers;
        typeHalf("w_ware_sales");
        answers.said();
        answers.next({Answer::Cancel});
        QCOMPARE(m_session.logOut(), "cancel");
        answers.said();
        answers.next({Answer::No});
        QVERIFY(m_session.endProgram());
        QCOMPARE(answers.said().size(), 2);
    }

    void theNameOfANewAccountSetKeepsTheMainWindowOpen()
    {
        PreparedAnswers answers;
        closeWindow("w_main");
        openWindow("w_main")->findChild<EditBox *>("sle_2")->setText("总店");
        QCOMPARE(m_session.logOut(), "release");
        QVERIFY(liveWindow("w_main"));
    }

    void aRefusedValueStopsTheLogout()
    {
        PreparedAnswers answers;
        typeHalf("w_ware_sales");
        auto *paid = liveWindow("w_ware_sales")->findChild<AmountBox *>();
        paid->setFocus();
        paid->selectAll();
        paid->insert("6o");
        answers.said();
        QCOMPARE(m_session.logOut(), "cancel");
        QCOMPARE(answers.said(), QStringList("“6o”不是有效的数字，请重新输入!"));
        QVERIFY(liveWindow("w_ware_sales"));
    }

    void aSessionWithoutQuestionsClosesNothing()
    {
        PreparedAnswers answers;
        typeHalf("w_ware_sales");
        answers.said();
        QCOMPARE(m_session.logOut(false), "");
        QCOMPARE(answers.said(), QStringList());
        QVERIFY(liveWindow("w_ware_sales"));
    }

    // The code that opened it still needs the window below.
    void anOpenDialogStopsTheLogout()
    {
        PreparedAnswers answers;
        QDialog dialog;
        dialog.setModal(true);
        dialog.show();
        QCOMPARE(m_session.logOut(), "cancel");
        QCOMPARE(answers.said().size(), 1);
        QVERIFY(dialog.isVisible() && liveWindow("w_main"));
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    kestrin application(argc, argv);
    LogoutTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "test_logout.moc"
