// uses: kestrin system temp docbench opsbench print report xls
// runs once: it looks at sizes and buttons, which don't depend on the database
// Opens every registered window on the small screen of a till, and checks what all windows have in common.
#include "books.h"
#include "books/tables.h"
#include "frames/documents/entry.h"
#include "frames/reports/query.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/style.h"
#include "windows.h"

#include <QAbstractItemView>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollBar>
#include <QStandardPaths>
#include <QTemporaryFile>
#include <QTest>
#include <algorithm>

// Measures windows, grids and lists after they have been laid out or drawn. One part walks through
// windowNames() and holds each window to the same rules on size, buttons and hidden costs; the
// other tests open or build a single control, fill it and compare pixels. The tests share one
// account set with a single item of goods, made once in initTestCase, and the global rights, which
// cleanup sets back after each test. The sizes hold for the 1024 by 768 screen that main describes
// before the application exists.
class LookTest : public QObject
{
    Q_OBJECT

    static inline const QString Goods = QStringLiteral("梨");

    // isVisible is also false for a child of a hidden parent, so controls on a page that isn't in
    // front drop out.
    template<class Control>
    static QList<Control *> shown(const QWidget &window)
    {
        QList<Control *> all = window.findChildren<Control *>();
        all.removeIf([](const Control *control) { return !control->isVisible(); });
        return all;
    }

private slots:
    void initTestCase()
    {
        // A failure here stops the whole run: if the platform ignored the screen file from main,
        // the sizes measured later would mean nothing.
        QCOMPARE(QGuiApplication::primaryScreen()->size(), QSize(1024, 768));
        QStandardPaths::setTestModeEnabled(true);
        registerAllWindows();
        openFreshSet();
        // w_sptm_temp is opened with the name of an item of goods, so one has to exist.
        store("commod", {{"spmc", Goods}});
    }
    void cleanup()
    {
        PreparedAnswers no;
        // The rights are global. Without this the hidden costs of one test would carry over into
        // the next.
        gstr_right = fullRights();
        closeWindowsBut(nullptr);
        // Objects handed to deleteLater could otherwise outlive the test, since a plain
        // processEvents may leave them waiting.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    void cleanupTestCase() { closeWindowsAndBooks(); }

    void everyWindowFitsAndGuides_data()
    {
        QTest::addColumn<QString>("name");
        for (const QString &name : windowNames())
            QTest::newRow(qPrintable(name)) << name;
    }
    void everyWindowFitsAndGuides()
    {
        QFETCH(QString, name);
        PreparedAnswers answers;
        Window *window = openWindow(name, name == "w_sptm_temp" ? Goods : QString());
        QVERIFY(window);
        QCoreApplication::processEvents();

        // A wide screen of 720 lines is lower still.
        const QSize room = roomOnScreen(window), low = room - QSize(0, 768 - 720);
        // expandedTo takes the larger width and the larger height, so the result equals low just
        // when the hint exceeds it in neither. With low at 1024 by 650, a hint of 900 by 660 gives
        // 1024 by 660 and fails.
        QCOMPARE(window->minimumSizeHint().expandedTo(low), low);
        QVERIFY(window->isMaximized() || window->size().expandedTo(room) == room);

        const QList<QPushButton *> buttons = shown<QPushButton>(*window);
        for (const QPushButton *button : buttons) {
            // A button's own position is relative to its parent, which may be a panel, so it is
            // mapped to the window first. A width below the size hint would cut the caption.
            const QRect place(button->mapTo(window, QPoint()), button->size());
            QVERIFY2(window->rect().contains(place) && place.width() >= button->sizeHint().width(),
                     qPrintable(button->text()));
        }
        // The desktop is worked by its tiles, and nothing should invite a click on the button that wipes the books.
        const bool hasMain = !buttons.isEmpty() && name != "w_main_choose" && name != "w_system";
        QCOMPARE(std::ranges::count_if(buttons, &QPushButton::isDefault), hasMain ? 1 : 0);

        for (const Grid *grid : shown<Grid>(*window))
            QVERIFY2(grid->rows().count() > 0 || !grid->placeholder().isEmpty(), qPrintable(grid->objectName()));

        if (dynamic_cast<EntryWindow *>(window)) {
            // Retried because the column widths may settle a few events after the window opens. A
            // maximum of 0 means that there is nothing to scroll sideways.
            for (const Grid *grid : shown<Grid>(*window))
                QTRY_COMPARE(grid->horizontalScrollBar()->maximum(), 0);
        }
    }

    // A cost is known by its column's name or caption. 含税成本价 has a right of its own.
    void noWindowShowsAHiddenCost()
    {
        static const QRegularExpression cost("spjj|xscb|jhje|ysje|dbje|tzje|qmje|成本|毛利|盈亏|进货金额|库存金额");
        // The pattern also matches 含税成本价, so both rights must hide their columns for the check to
        // pass.
        gstr_right[rt_hide_cost] = gstr_right[rt_hide_tax_cost] = "Y";
        PreparedAnswers answers;
        for (const QString &name : windowNames()) {
            const Window *window = openWindow(name, name == "w_sptm_temp" ? Goods : QString());
            // Takes the hidden grids too, unlike shown(), since a grid on a page behind can still
            // be brought to the front.
            for (const Grid *grid : window->findChildren<Grid *>()) {
                for (const Column &column : grid->visibleColumns())
                    QVERIFY2(!(column.name + column.caption).contains(cost), qPrintable(name + ' ' + column.caption));
            }
        }
    }

    void aListShowsItsHighlightedEntry()
    {
        for (const bool freeText : {false, true}) {
            QWidget window;
            auto *box = new ChoiceBox(&window, freeText);
            const QString name = "义乌市小商品城五金工具批发商行第二门市部";
            box->setChoices({"现金", name});
            box->setText("现金");
            window.show();
            box->showPopup();
            const QAbstractItemView *list = box->view();
            const QRect entry = list->visualRect(list->currentIndex());
            const QImage picture = list->viewport()->grab().toImage();
            // The current entry is the short 现金, so 10 pixels from the right edge lies its
            // background and not its text.
            const QColor behind = picture.pixelColor(list->viewport()->width() - 10, entry.center().y());
            // Lightness runs from 0 to 255. The difference is signed, so the entry has to be light
            // text on a dark bar; dark on light fails as well.
            QCOMPARE_GT(list->palette().highlightedText().color().lightness() - behind.lightness(), 100);
            QCOMPARE_GT(list->viewport()->width(), list->fontMetrics().horizontalAdvance(name));
        }
    }

    void aCellShowsAllThatIsTypedInIt()
    {
        Window *window = openWindow("w_ware_stock_income_temp");
        QVERIFY(QTest::qWaitForWindowActive(window));
        auto *grid = window->findChild<Grid *>("dw_1");
        auto *cell = grid->findChild<QLineEdit *>("cellEditor");
        const QString name = "不锈钢双层保温饭盒（特大号）";
        grid->rows().add({{"spmc", name}, {"flag", "减少库存"}, {"mdmc", "城东二号仓库"}, {"sptm", "6901234567892"}});
        // The long choice isn't used in the loop. It is there for the width of the list that F4
        // opens at the end.
        grid->setChoices("mdmc", {"仓库", name});
        for (const Column &column : grid->visibleColumns()) {
            if (column.readOnly)
                continue;
            grid->go(0, column.name);
            // Before anything is typed the editor covers its cell exactly. It may grow only once
            // the text needs room.
            QCOMPARE(cell->geometry(), grid->visualRect(grid->currentIndex()));
            if (column.name != "flag") // Its texts always have room.
                cell->insert(cell->text());
            cell->grab(); // The text scrolls when it is drawn.
            const auto cursorAt = [cell] {
                return cell->inputMethodQuery(Qt::ImCursorRectangle).toRect().center().x();
            };
            const int textWidth = cell->fontMetrics().horizontalAdvance(cell->text());
            // The cursor stands behind the text, so its x reaches the text's width only if nothing
            // has scrolled out on the left. A text of 300 pixels in an editor of 120 would leave
            // the cursor near 120.
            QVERIFY2(cursorAt() >= textWidth, qPrintable(column.name));
            QVERIFY2(grid->viewport()->rect().contains(cell->geometry()), qPrintable(column.name));
        }

        grid->go(0, "mdmc");
        QTest::keyClick(cell, Qt::Key_F4);
        const auto *list = qobject_cast<QAbstractItemView *>(QApplication::activePopupWidget());
        QCOMPARE_GT(list->viewport()->width(), list->fontMetrics().horizontalAdvance(name));
    }

    void roomForTypingGivesWayToANameButHalf()
    {
        Window *window = openWindow("w_ware_sales");
        auto *grid = window->findChild<Grid *>("dw_1");
        Rows &rows = grid->rows();
        // Wide figures in the other columns make them compete with the name for the width of the
        // grid.
        rows.add({{"spsj", 8800}, {"xsje", 8800}, {"zkje", 8800}, {"mdmc", "仓库"}});
        const int name = rows.column("spmc");
        int before = 0;
        for (int letters = 4; letters < 40; ++letters) {
            rows.set(0, "spmc", QString(letters, u'名'));
            QCoreApplication::processEvents();
            // Compared with the width one letter earlier: the column may stand still when a letter
            // is added, but it must not jump back.
            QVERIFY2(grid->columnWidth(name) >= before, qPrintable(QString::number(letters)));
            before = grid->columnWidth(name);
        }
        QCOMPARE_GT(before, grid->fontMetrics().horizontalAdvance("笔记本 联想 ThinkPad E14"));
        QCOMPARE(grid->horizontalScrollBar()->maximum(), 0);
    }

    void aLongTextHidesNoFigureBehindItAndTakesNoClickOfOneBeforeIt()
    {
        Grid grid({{.name = "price", .kind = Kind::Number}, {.name = "note"}, {.name = "sum", .kind = Kind::Number}});
        grid.setEditable(true);
        grid.rows().add();
        grid.resize(300, 100);
        grid.show();
        QVERIFY(QTest::qWaitForWindowActive(&grid));
        grid.setChoices("note", {"梨"});
        grid.go(0, "note");
        auto *box = grid.findChild<QLineEdit *>();
        box->insert("不锈钢双层保温饭盒特");
        const QRect cell = grid.visualRect(grid.currentIndex()), price = grid.visualRect(grid.rows().index(0, 0));
        // The right edges agree, so the editor has grown to the left: over the price and not over
        // the sum behind it.
        QCOMPARE(box->geometry().right(), cell.right());
        QVERIFY(box->geometry().contains(price.center()));
        // Sent to the window and not to the viewport, so that Qt looks up the widget under the
        // pointer. That is the editor, which now lies over the price and has to give the click up
        // to that cell.
        QTest::mouseClick(grid.windowHandle(), Qt::LeftButton, {}, grid.viewport()->mapTo(&grid, price.center()));
        QCOMPARE(grid.currentColumn(), "price");
    }

    void sumsBreakOnlyBetweenTheirItems()
    {
        const QString sales = "销售金额 857,709.13", profit = "销售毛利 242,416.56", among = "其中 饭盒";
        GapLine line;
        line.setText(sales + Gap + profit + '\n' + among + Gap + profit);
        const int both = line.fontMetrics().horizontalAdvance(sales + Gap + profit);
        QCOMPARE(line.lines(both + 5), QStringList({sales + Gap + profit, among + Gap + profit}));
        // Five pixels too few break the first line at its Gap, but not at the space inside an
        // item. The second line is shorter and stays whole, which makes three lines instead of
        // two.
        QCOMPARE(line.lines(both - 5), QStringList({sales, profit, among + Gap + profit}));
        QVERIFY(line.heightForWidth(both - 5) > line.heightForWidth(both + 5));
    }
};

int main(int argc, char **argv)
{
    QTemporaryFile screens;
    screens.open();
    screens.write(R"({"screens": [{"name": "till", "x": 0, "y": 0, "width": 1024, "height": 768}]})");
    screens.close();
    // The platform plugin reads this while QApplication is constructed, so it must be set before.
    // The file is closed to get its text onto the disk, and it stays there until screens goes out
    // of scope at the end of main.
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screens.fileName().toLocal8Bit());
    QApplication application(argc, argv);
    applyStyle(application);
    LookTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "test_look.moc"
