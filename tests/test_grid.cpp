#include "runtime/boxes.h"
#include "runtime/grid.h"
#include "runtime/questions.h"
#include "runtime/window.h"

#include <QMessageBox>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QVBoxLayout>

static QString cells(const Rows &rows)
{
    QStringList lines;
    for (int row = 0; row < rows.count(); ++row)
        lines << rows.text(row, "spmc") + '/' + rows.number(row, "sl").text();
    return lines.join(' ');
}

// A real grid in a real window, driven with real keys.
class GridTest : public QObject
{
    Q_OBJECT

    struct Shop : QWidget {
        Grid *grid =
            new Grid({{"spmc", "商品"}, {"hidden", "", Kind::Text, -1, 0, false, true}, {"sl", "数量", Kind::Number}});
        QLineEdit *other = new QLineEdit;
        QStringList edits;
        QStringList enters;

        Shop()
        {
            auto *layout = new QVBoxLayout(this);
            layout->addWidget(grid);
            layout->addWidget(other);
            grid->setEditable(true);
            grid->rows().add({{"spmc", "a"}, {"sl", 1}});
            grid->rows().add({{"spmc", "b"}, {"sl", 2}});
            connect(grid, &Grid::cellEdited, this,
                    [this](int row, const QString &column) { edits << QString::number(row) + column; });
            connect(grid, &Grid::enterPressed, this, [this](int row, const QString &column, bool edited) {
                enters << QString::number(row) + column + (edited ? "!" : "");
            });
            show();
            activateWindow();
            if (!QTest::qWaitForWindowActive(this))
                qFatal("the window stays inactive");
            grid->go(0);
        }
        // Types into whatever has the focus, as a person does.
        void type(const QString &text) { QTest::keyClicks(QApplication::focusWidget(), text); }
        void press(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); }
        QString where() { return QString::number(grid->currentRow()) + grid->currentColumn(); }
    };

private slots:
    void enterTakesTheEditAndMovesOn()
    {
        Shop shop;
        shop.type("x");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "x/1 b/2");
        QCOMPARE(shop.where(), "0sl"); // over the hidden column
        shop.press(Qt::Key_Return);    // nothing typed: the logic runs all the same
        QCOMPARE(shop.where(), "1spmc");
        QCOMPARE(shop.edits, QStringList({"0spmc"}));
        QCOMPARE(shop.enters, QStringList({"0spmc!", "0sl"}));
    }

    void leavingTheCellTakesTheEditOnce_data()
    {
        QTest::addColumn<int>("way");
        QTest::newRow("arrow") << 0;
        QTest::newRow("mouse") << 1;
        QTest::newRow("another widget") << 2;
        QTest::newRow("asked") << 3;
        QTest::newRow("tab") << 4;
    }
    void leavingTheCellTakesTheEditOnce()
    {
        QFETCH(int, way);
        Shop shop;
        shop.type("new");
        if (way == 0)
            shop.press(Qt::Key_Down);
        else if (way == 1)
            QTest::mouseClick(shop.grid->viewport(), Qt::LeftButton, {},
                              shop.grid->visualRect(shop.grid->rows().index(1, 2)).center());
        else if (way == 2)
            QTest::mouseClick(shop.other, Qt::LeftButton);
        else if (way == 3)
            QVERIFY(shop.grid->acceptEdit());
        else
            shop.press(Qt::Key_Tab);
        QVERIFY(!shop.grid->acceptEdit());
        QCOMPARE(cells(shop.grid->rows()), "new/1 b/2");
        QCOMPARE(shop.edits, QStringList({"0spmc"}));
    }

    void aHandlerMayRewriteItsOwnCell()
    {
        Shop shop;
        connect(shop.grid, &Grid::cellEdited, &shop, [&](int row, const QString &column) {
            shop.grid->acceptEdit(); // nested: does nothing
            shop.grid->rows().set(row, column, "rewritten");
        });
        shop.type("x");
        shop.press(Qt::Key_Return);
        shop.press(Qt::Key_Up);
        shop.grid->acceptEdit();
        QCOMPARE(cells(shop.grid->rows()), "rewritten/1 b/2");
        QCOMPARE(shop.edits.size(), 1);
    }

    void aMessageInTheMiddleChangesNothing()
    {
        Shop shop;
        connect(shop.grid, &Grid::cellEdited, &shop, [&](int row, const QString &column) {
            QTimer::singleShot(50, &shop, [] { QApplication::activeModalWidget()->close(); });
            QMessageBox::information(&shop, "", "?");
            shop.grid->rows().set(row, column, 7);
        });
        shop.grid->go(0, "sl");
        shop.type("5");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "a/7 b/2");
        QCOMPARE(shop.edits, QStringList({"0sl"}));
        QCOMPARE(shop.where(), "1spmc");
    }

    void textStaysOutOfNumbers()
    {
        Shop shop;
        shop.grid->go(0, "sl");
        shop.type("1x2");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "a/1 b/2");
        QVERIFY(shop.edits.isEmpty());
        shop.grid->go(0, "sl");
        shop.press(Qt::Key_Delete); // everything is selected: an emptied number is null
        shop.press(Qt::Key_Return);
        QVERIFY(shop.grid->rows().number(0, "sl").isNull());
    }

    void tabAddsALineOnlyForAPerson()
    {
        Shop shop;
        shop.grid->setTabAddsLine(true);
        connect(shop.grid, &Grid::lineWanted, &shop, [&] { shop.grid->go(shop.grid->rows().add(), "spmc"); });
        for (int i = 0; i < 5; ++i)
            shop.press(Qt::Key_Return);
        QCOMPARE(shop.grid->rows().count(), 2);
        shop.press(Qt::Key_Tab);
        QCOMPARE(shop.grid->rows().count(), 3);
        QCOMPARE(shop.where(), "2spmc");
    }

    void escapeBringsTheOldTextBack()
    {
        Shop shop;
        shop.type("oops");
        shop.press(Qt::Key_Escape);
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "a/1 b/2");
        QVERIFY(shop.edits.isEmpty());
    }

    void choicesAndFreeText()
    {
        Shop shop;
        shop.grid->setChoices("spmc", {"apple", "pear"});
        shop.press(Qt::Key_F4); // the list opens where the text stands in it
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "apple/1 b/2");
        shop.press(Qt::Key_F4);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Down);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "pear/1 b/2");
        shop.type("free");
        shop.press(Qt::Key_Return);
        QCOMPARE(cells(shop.grid->rows()), "free/1 b/2");
        QCOMPARE(shop.edits.size(), 3);
    }

    void aHandlerMayCloseTheWindow()
    {
        auto *shop = new Shop;
        connect(shop->grid, &Grid::cellEdited, shop, [&] {
            delete shop;
            shop = nullptr;
        });
        shop->type("x");
        shop->grid->acceptEdit();
        QVERIFY(!shop);
    }

    void boxesTellWhatAPersonDid()
    {
        QWidget window;
        auto *layout = new QVBoxLayout(&window);
        auto *edit = new AmountBox;
        auto *choice = new ChoiceBox;
        layout->addWidget(edit);
        layout->addWidget(choice);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        QSignalSpy amount(edit, &EditBox::edited), party(choice, &ChoiceBox::edited);

        edit->setAmount(5);
        choice->setText("code");
        edit->setFocus();
        choice->setFocus();
        QVERIFY(amount.isEmpty() && party.isEmpty());

        connect(choice, &ChoiceBox::edited, &window, [&] {
            QTimer::singleShot(50, &window, [] { QApplication::activeModalWidget()->close(); });
            QMessageBox::information(&window, "", "?");
        });
        QTest::keyClicks(choice, "x");
        QTest::keyClick(choice, Qt::Key_Return);
        window.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        edit->setFocus();
        QCOMPARE(party.size(), 1);
        QCOMPARE(party.first().first().toBool(), true);

        edit->selectAll();
        QTest::keyClicks(edit, "12.345");
        choice->setFocus();
        QCOMPARE(amount.size(), 1);
        QCOMPARE(edit->amount().text(), "12.345");
        edit->setFocus();
        edit->selectAll();
        QTest::keyClicks(edit, "abc");
        QTest::keyClick(edit, Qt::Key_Return);
        QCOMPARE(edit->amount().text(), "12.345");
    }

    void windowsAskOnceAndLiveOnce()
    {
        static int asked;
        static bool allowed;
        asked = 0;
        allowed = false;
        struct Document : Window {
            bool mayClose() override
            {
                ++asked;
                close(); // its own save closes it
                return allowed;
            }
        };
        registerWindow<Document>("w_document");
        QPointer<Window> first = openWindow("w_document", "1");
        QCOMPARE(openWindow("w_document", "1"), first);
        QCOMPARE(asked, 0);
        Window *second = openWindow("w_document", "2");
        QCOMPARE(asked, 1);
        QVERIFY(second != first && second->parameter() == "2");
        second->close();
        QCOMPARE(asked, 2);
        QVERIFY(!liveWindow("w_document"));
    }
};

QTEST_MAIN(GridTest)
#include "test_grid.moc"
