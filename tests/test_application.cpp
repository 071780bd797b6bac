// uses: xls
// runs once: it opens no books.
#include "runtime/controls/application.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/window.h"
#include "runtime/data/database.h"
#include "xls/register.h"

#include <QDialog>
#include <QMessageBox>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QWindow>

// The tests share one process and one application and run in the order they stand. The first two
// count on a database that isn't open, so the one that opens it closes it again.
class ApplicationTest : public QObject
{
    Q_OBJECT

private slots:
    void aLostDatabaseDoesNotEndTheProgram()
    {
        PreparedAnswers answers;
        QPushButton button;
        QObject::connect(&button, &QPushButton::clicked, &button, [] { database().text("select 1"); });
        // The second click shows that the program still works after the first failure. Both rounds
        // expect one message, so said() has to give only those since its last call.
        for (int click = 1; click <= 2; ++click) {
            QTest::mouseClick(&button, Qt::LeftButton);
            QCOMPARE(answers.said().size(), 1);
        }
    }

    void aWindowSurvivesAFailureOfItsCloseQuestion()
    {
        // This is static because a member function of a local class can't use the ordinary
        // variables around it. While it is true, the close question runs a query that fails.
        static bool fails = true;
        struct Document : Window {
            bool mayClose() override { return !fails || database().integer("select 1"); }
        };
        registerWindow<Document>("document");
        PreparedAnswers answers;
        Window *window = openWindow("document");
        // A failed question counts as a no: the window stays and one message tells why. Once fails
        // is false, the query is skipped and the window closes.
        QVERIFY(!window->close() && window->isVisible());
        QCOMPARE(answers.said().size(), 1);
        fails = false;
        QVERIFY(window->close() && !liveWindow("document"));
    }

    void theWaitingTextCoversNoMessageAndEndsWithItsStep()
    {
        registerXlsWindows();
        // The opener is there before the waiting text, which must show in spite of it. The message
        // comes later, and then the text has to give way.
        QDialog opener, message;
        opener.setModal(true);
        message.setModal(true);
        opener.show();
        {
            const WaitPopup wait("正在统计,请稍候.....");
            const Window *popup = liveWindow("w_tipsabc");
            QTRY_VERIFY(popup->isVisible() && popup->windowHandle()->isExposed());
            QCOMPARE(popup->findChild<QLabel *>("st_1")->text(), "正在统计,请稍候.....");
        }
        QVERIFY(!liveWindow("w_tipsabc"));
        opener.hide();
        const WaitPopup wait({});
        QVERIFY(QTest::qWaitForWindowExposed(liveWindow("w_tipsabc")));
        message.show();
        QVERIFY(!liveWindow("w_tipsabc")->isVisible());
    }

    // Whoever closes a window while the waiting text draws is asked a question.
    void theWaitingTextDrawsBeforeTheTransaction()
    {
        const QTemporaryDir folder;
        database().open({false, folder.filePath("file")});
        std::optional<bool> locked;
        // The timer fires when events are first handled, which drawing the text has to cause. If
        // that doesn't happen during the save, locked stays empty, and an empty optional isn't
        // equal to false either.
        QTimer::singleShot(0, [&] { locked = database().isInTransaction(); });
        const bool saved = trySave([] {}, {}, {}, "正在保存,请稍候.....");
        // Closed before the check, because a failed QVERIFY leaves the function at once.
        database().close();
        QVERIFY(saved && locked == false);
    }

    void aMessageBreaksWhereItsTextDoesUnlessTheScreenIsTooNarrow()
    {
        // tell() returns only when its box is closed, so the timer must be set first. It fires
        // while the box is open, notes the size and accepts it.
        const auto shownSize = [](const QString &text) {
            QSize size;
            QTimer::singleShot(0, [&] {
                auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
                size = box->size();
                box->accept();
            });
            tell(text + "\r二\r三");
            return size;
        };
        // Gives a text about this wide in the present font. If a character takes 16 pixels, 480
        // make 30 of them.
        const auto line = [](int pixels) {
            return QString(pixels / QFontMetrics(QApplication::font()).horizontalAdvance("账"), u'账');
        };
        // Each text gets two more lines, so three lines are the least height. The 480 pixels must
        // keep to it, while the 2000 must wrap and make the box higher.
        const int threeLines = shownSize("一").height();
        QCOMPARE(shownSize(line(480)).height(), threeLines);
        const QSize wrapped = shownSize(line(2000));
        QVERIFY(wrapped.height() > threeLines && wrapped.width() < 800);
    }

    // Some versions of Qt send the release to the list, although the press has closed it.
    void aClickOnAButtonBesideAnOpenListPressesIt()
    {
        QWidget window;
        ChoiceBox list(&window);
        QPushButton button("保存", &window);
        list.setChoices({"甲", "乙"});
        button.move(300, 200);
        button.setFocusPolicy(Qt::NoFocus); // Without a desktop, the window loses the focus to its list.
        window.resize(500, 300);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        int clicks = 0;
        connect(&button, &QPushButton::clicked, &button, [&] { ++clicks; });
        // The press goes to the list's window, at a place outside it where the button lies. The
        // release goes first to the main window and then to the list's, and each way must give one
        // click. The QPointer is there because the press may destroy the popup.
        for (const bool releasesList : {false, true}) {
            list.showPopup();
            const QPointer<QWindow> popup = QApplication::activePopupWidget()->windowHandle();
            const QPoint place = button.mapToGlobal(button.rect().center());
            QTest::mousePress(popup, Qt::LeftButton, {}, popup->mapFromGlobal(place));
            QWindow *released = releasesList ? popup.data() : window.windowHandle();
            QTest::mouseRelease(released, Qt::LeftButton, {}, released->mapFromGlobal(place));
        }
        QCOMPARE(clicks, 2);
    }

    // The rest of a double-click would be dropped. Somebody with slow hands has set a long time for one.
    void twoQuestionsAreAnsweredWithinASecond()
    {
        const int usual = QApplication::doubleClickInterval();
        QApplication::setDoubleClickInterval(900);
        int answers = 0;
        QPushButton first, second;
        // Both buttons have the same place on the screen, and the first is shown last. Its click
        // hides it, and the next one follows within the 900 milliseconds that would make a
        // double-click.
        for (QPushButton *question : {&second, &first}) {
            question->setGeometry(100, 100, 80, 30);
            question->show();
            connect(question, &QPushButton::clicked, question, &QWidget::hide);
            connect(question, &QPushButton::clicked, question, [&] { ++answers; });
        }
        for (const QPushButton *question : {&first, &second})
            QTest::mouseClick(question->windowHandle(), Qt::LeftButton); // Each comes half a second after the last.
        // Restored before the comparison, which leaves the function when it fails and would pass
        // the long time on to later tests.
        QApplication::setDoubleClickInterval(usual);
        QCOMPARE(answers, 2);
    }

    void aWindowThatCannotBeMadeSaysSo()
    {
        // The lambda needs its return type written out, as it only throws. The caller must get a
        // null pointer, and the user just the text of the exception.
        registerWindow("broken", []() -> Window * { throw std::runtime_error("no memory"); });
        PreparedAnswers answers;
        QVERIFY(!openWindow("broken"));
        QCOMPARE(answers.said(), QStringList("no memory"));
    }
};

int main(int argc, char **argv)
{
    // QTEST_MAIN would make a plain QApplication, so this main makes an Application instead,
    // before any test creates a widget. The number of failed tests becomes the exit code.
    Application application(argc, argv);
    ApplicationTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "test_application.moc"
#include "wrongnames.h"
