// runs once: it opens no database.
#include "runtime/controls/boxes.h"

#include <QTest>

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
        row("a, b", ", ", {"a", " b", "", ""});
    }
    void tokens()
    {
        QFETCH(QString, text);
        QFETCH(QString, separator);
        QStringList tokens;
        for (int i = 0; i < 3; ++i)
            tokens << f_get_token(text, separator);
        QTEST(tokens << text, "tokens");
    }

    void dates_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("shown"); // empty when it is refused
        const auto row = [](const char *text, const char *shown) {
            QTest::newRow(text) << QString(text) << QString(shown);
        };
        row("2014/09/10", "2014/09/10");
        row(" 2014/09/10 15:40:12 ", "2014/09/10");
        row("2014-9-1 00:00:00", "2014/09/01");
        row("2014-02-29", "");
        row("昨天", "");
        row("", "");
    }
    void dates()
    {
        QFETCH(QString, text);
        QFETCH(QString, shown);
        DateBox box;
        QVERIFY(f_setdate(&box, "2001/02/03"));
        QCOMPARE(f_setdate(&box, text), !shown.isEmpty());
        QCOMPARE(f_getdate(&box), shown.isEmpty() ? "2001/02/03" : shown);
    }
};

QTEST_MAIN(DateTextsTest)
#include "test_datetexts.moc"
