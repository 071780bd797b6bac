// runs once: it opens no database.
#include "runtime/controls/datebox.h"

#include <QTest>

// Checks the functions that turn text into a value of the date box and back, without showing a
// window. f_get_token() cuts the piece before a separator off its argument, so repeated calls walk
// through a text. f_setdate() either stores a date, a time or both, or refuses and leaves the box
// as it was. The last test reads values back with f_getdate(), whose answer depends on the style
// of the box.
class DateTextsTest : public QObject
{
    Q_OBJECT

private slots:
    void tokens_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("separator");
        QTest::addColumn<QStringList>("tokens"); // of three calls, and what is left
        const auto row = [](const char *text, const char *separator, const QStringList &tokens) {
            QTest::newRow(text) << QString(text) << QString(separator) << tokens;
        };
        row("a b c", " ", {"a", "b", "c", ""});
        row(" x", " ", {"", "x", "", ""});
        row("a  b", " ", {"a", "", "b", ""});
        row("a b c d e", " ", {"a", "b", "c", "d e"});
        // Just one character is dropped after a token, however long the separator is, so the space
        // stays in " b".
        row("a, b", ", ", {"a", " b", "", ""});
    }
    void tokens()
    {
        QFETCH(QString, text);
        QFETCH(QString, separator);
        QStringList tokens;
        for (int i = 0; i < 3; ++i)
            tokens << f_get_token(text, separator);
        // The calls have shortened text, so what is left of it becomes the fourth entry.
        QTEST(tokens << text, "tokens");
    }

    void dates_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("value"); // empty when it is refused
        const auto row = [](const char *text, const char *value) {
            QTest::newRow(text) << QString(text) << QString(value);
        };
        row("2014/09/10", "2014-09-10 00:00:00");
        row(" 2014/09/10 15:40:12 ", "2014-09-10 15:40:12");
        // The second space makes the time an empty token, which counts as midnight.
        row("2014/09/10  15:40:12", "2014-09-10 00:00:00");
        row("2014/09/10 15:40:12 later", "2014-09-10 15:40:12");
        row("2014-9-1 00:00:00", "2014-09-01 00:00:00");
        // A time alone keeps the date that the box had before.
        row("15:40:12", "2001-02-03 15:40:12");
        row("2014-02-29", "");
        row("1066-10-14", "");
        row("25:00:00", "");
        row("昨天", "");
        row("昨天 15:40:12", "");
        row("", "");
    }
    void dates()
    {
        QFETCH(QString, text);
        QFETCH(QString, value);
        for (const DateBox::Style style : {DateBox::ShortDate, DateBox::Time}) {
            DateBox box(nullptr, style);
            // This value occurs in no row as a whole, so finding it again proves that a refusal
            // changed nothing.
            QVERIFY(f_setdate(&box, "2001/02/03 04:05:06"));
            QCOMPARE(f_setdate(&box, text), !value.isEmpty());
            QCOMPARE(box.of_getvalue().toString("yyyy-MM-dd HH:mm:ss"),
                     value.isEmpty() ? "2001-02-03 04:05:06" : value);
        }
    }

    void theStyleDecidesTheText()
    {
        const std::pair<DateBox::Styles, QString> cases[] = {
            {DateBox::ShortDate, "2014/09/10"},       {DateBox::Arrows, "2014/09/10"},
            {DateBox::CheckBox, "2014/09/10"},        {DateBox::LongDate, "2014/09/10"},
            {DateBox::CalendarAtRight, "2014/09/10"}, {DateBox::Time, "15:40:12"},
            {DateBox::Arrows | DateBox::CheckBox, ""}};
        for (const auto &[styles, text] : cases) {
            DateBox box(nullptr, styles);
            QVERIFY(f_setdate(&box, "2014/09/10 15:40:12"));
            QCOMPARE(f_getdate(&box), text);
            const bool mayBeEmpty = styles.testFlag(DateBox::CheckBox);
            // Only a box with the check box style can be empty. The others refuse and keep their
            // text.
            QCOMPARE(box.of_setvalue({}), mayBeEmpty);
            QCOMPARE(f_getdate(&box), mayBeEmpty ? "[NONE]" : text);
        }
        QCOMPARE(f_getdate(nullptr), "");
    }
};

QTEST_MAIN(DateTextsTest)
#include "test_datetexts.moc"
