// uses: docbench system
// These tests check under which day a document is stored, and which days a period covers.
#include "books/period.h"
#include "desk.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"
#include "system/register.h"

#include <ctime>

// Checks the day under which sales, vouchers and transfers are stored when midnight passes while
// their window is open, and that a period includes its last day. init() puts the program on day 0
// and opens a shop for each test. A test then opens a Desk, may type a date with typeDate(), and
// calls setDay(1) to let midnight pass. save() stores the document and reads its day back from the
// database, which is compared with the typed day or with the new one.
class DaysTest : public QObject
{
    Q_OBJECT

    // Moves the program into a time zone where midnight is not near. The zone of day 1 is 24 hours ahead of that of
    // day 0.
    static void setDay(int day)
    {
        // The hour is read once, so day 0 and day 1 stay exactly 24 hours apart even if the hour
        // changes during the run.
        static const int hour = QDateTime::currentDateTimeUtc().time().hour();
        // At 9 o'clock UTC the offset of -12 gives 21:00. At 11 or 12 it would give 23:00 or 0:00,
        // so -10 is used and gives 1:00 or 2:00.
        const int east = (hour == 11 || hour == 12 ? -10 : -12) + 24 * day;
        // TZ counts hours to the west as positive, hence the minus sign: 12 hours east becomes
        // "SHOP-12".
        qputenv("TZ", "SHOP" + QByteArray::number(-east));
        tzset();
    }

    static DateBox *dateOf(const Desk &desk) { return desk.window->findChild<DateBox *>(); }

    static void typeDate(const Desk &desk, const QString &keys)
    {
        // The box can take the focus only in an active window, and several windows may be open in
        // one test.
        desk.window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(desk.window));
        dateOf(desk)->setFocus(Qt::TabFocusReason);
        QTest::keyClicks(dateOf(desk), keys);
        QTest::keyClick(dateOf(desk), Qt::Key_Return);
    }

    // Fills in a sale, voucher or transfer and saves it. Returns the day under which it is stored.
    static QDate save(const Desk &desk, const QString &table)
    {
        PreparedAnswers person({Answer::Yes, Answer::No, Answer::Yes});
        // A window with this form holds a voucher or a transfer, whose row is filled in here. A
        // sale has its rows from addApples() already.
        if (auto *form = desk.find<Form>("dw_1")) {
            if (table == "account_inout")
                form->rows().set(0, {{"account_out", "现金"}, {"account_in", "银行"}, {"money_je", Decimal(5)}});
            else
                form->rows().set(0, {{"khmc", "张三"}, {"ready_money", Decimal(5)}});
            desk.press("cb_1");
        } else {
            desk.press("cb_3");
        }
        // The highest id is the newest document, and the first ten characters of its time are the
        // date.
        return QDate::fromString(database().text("select rq from " + table + " order by id desc").left(10),
                                 Qt::ISODate);
    }

    static void addApples(const Desk &desk)
    {
        // Only a window with a grid takes goods, so tests can call this for any kind of window.
        if (!desk.grid())
            return;
        desk.party("张三");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
    }

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerSystemWindows();
    }
    void init()
    {
        // The previous test may have ended on day 1. The day is set back before the shop is
        // opened.
        setDay(0);
        openFruitShop();
    }
    void cleanup() { database().close(); }

    void overMidnight_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("table");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QDate>("chosen"); // null if the date should follow the calendar
        const std::pair<const char *, const char *> kinds[] = {{"w_ware_sales", "ware_sales_title"},
                                                               {"w_kestrin_income", "income_outlay"},
                                                               {"w_account_inout", "account_inout"}};
        for (const auto &[window, table] : kinds) {
            QTest::addRow("%s untouched", window) << window << table << "" << QDate();
            QTest::addRow("%s refused", window) << window << table << "20250231" << QDate();
            QTest::addRow("%s chosen", window) << window << table << "20250215" << QDate(2025, 2, 15);
            // The word "today" is replaced by the current day when the test types it. Putting that
            // day back makes the date follow the calendar again.
            QTest::addRow("%s put back", window) << window << table << "20250215 today" << QDate();
        }
    }
    void overMidnight()
    {
        QFETCH(QString, window);
        QFETCH(QString, table);
        QFETCH(QString, typed);
        QFETCH(QDate, chosen);
        PreparedAnswers person;
        const QDate yesterday = QDate::currentDate();
        const Desk desk(window);
        addApples(desk);
        // Splitting an empty text gives one empty entry, so even the untouched case sends a Return
        // to the box.
        for (const QString &keys : typed.split(' '))
            typeDate(desk, keys == "today" ? yesterday.toString("yyyyMMdd") : keys);
        setDay(1);
        QCOMPARE(save(desk, table), chosen.isValid() ? chosen : yesterday.addDays(1));
    }

    void theScreenFollowsTheCalendar()
    {
        PreparedAnswers person;
        const QDate yesterday = QDate::currentDate();
        const Desk sale("w_ware_sales"), voucher("w_kestrin_income"), transfer("w_account_inout");
        addApples(sale);
        QCOMPARE(save(sale, "ware_sales_title"), yesterday); // The next sale follows the calendar too.
        setDay(1);
        // Nothing is typed here: the dates have to move on by themselves, and the macro gives them
        // time to do so.
        for (const Desk *desk : {&sale, &voucher, &transfer})
            QTRY_COMPARE(dateOf(*desk)->date(), yesterday.addDays(1));
        // Messages from saving are dropped here, so the last comparison concerns just the closing
        // of the windows.
        person.said();
        for (const Desk *desk : {&sale, &voucher, &transfer}) { // Nobody has touched them.
            QTest::keyClick(desk->window, Qt::Key_Escape);
            // A closed window may be deleted or merely hidden, and both count.
            QVERIFY(!desk->window || !desk->window->isVisible());
        }
        QCOMPARE(person.said(), QStringList());
    }

    void aChosenDayStaysForTheNextSale()
    {
        PreparedAnswers person;
        const QDate yesterday = QDate::currentDate();
        const Desk desk("w_ware_sales");
        setDay(1);
        QTRY_COMPARE(dateOf(desk)->date(), yesterday.addDays(1));
        // The typed day is no longer the current one, so it is a choice that the next sale must
        // keep.
        typeDate(desk, yesterday.toString("yyyyMMdd"));
        for (int sale = 0; sale < 2; ++sale) {
            addApples(desk);
            QCOMPARE(save(desk, "ware_sales_title"), yesterday);
        }
        // save() reads just the newest row and would return the same day if the second sale were
        // not stored, so the rows are counted too.
        QCOMPARE(database().integer("select count(*) from ware_sales_title"), 2);
    }

    void aStoredDocumentKeepsItsDay()
    {
        const std::pair<QString, QString> kinds[] = {{"w_ware_sales", "ware_sales_title"},
                                                     {"w_kestrin_income", "income_outlay"}};
        for (const auto &[window, table] : kinds) {
            PreparedAnswers person;
            setDay(0);
            const QDate yesterday = QDate::currentDate();
            {
                // The block closes this window before the document is opened again by its number.
                const Desk desk(window);
                addApples(desk);
                save(desk, table);
            }
            const Desk desk(window, database().text("select bh from " + table));
            setDay(1);
            QCOMPARE(dateOf(desk)->moment().date(), yesterday);
        }
    }

    void aPeriodMayEndOnTheLastDayOfAll()
    {
        // The second row lies in the last second of the period. The upper bound is exclusive, so
        // "to" must come after it, although the following day would need a year of five digits.
        for (const char *rq : {"2026-03-01 00:00:00", "9999-12-31 23:59:59"})
            database().insert("demolog", {{"cac_name", gs_cac_name}, {"rq", rq}});
        const Record bounds = Period{QDate(2026, 3, 1), QDate(9999, 12, 31)}.bounds();
        QCOMPARE(database().integer("select count(*) from demolog where rq>=? and rq<?",
                                    {bounds.text("from"), bounds.text("to")}),
                 2);
    }
};

QTEST_MAIN(DaysTest)
#include "test_days.moc"
