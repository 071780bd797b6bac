// runs once: it opens no database.
#include "runtime/data/decimal.h"

#include <QTest>

// Checks how Decimal reads text, shows it, calculates and treats null. The table test sends typed
// text through parse and compares the full value and the value at two places, while the others
// work on values directly. The expected limits are those of whole millionths counted in 64 bits.
class DecimalTest : public QObject
{
    Q_OBJECT

private slots:
    void parsesAndShows_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("shown");
        QTest::addColumn<QString>("amount");
        QTest::newRow("plain") << "12.50"
                               << "12.5"
                               << "12.50";
        // Halves round away from zero, so -0.005 becomes -0.01.
        QTest::newRow("negative") << " -0.005 "
                                  << "-0.005"
                                  << "-0.01";
        // As a binary floating point number 2.675 lies just below the half and would give 2.67.
        QTest::newRow("half up") << "2.675"
                                 << "2.675"
                                 << "2.68";
        QTest::newRow("seventh place") << "0.0000005"
                                       << "0.000001"
                                       << "0.00";
        QTest::newRow("full width") << QStringLiteral("１２。５") << "12.5"
                                    << "12.50";
        QTest::newRow("thousands") << QStringLiteral("-1,234，567.5") << "-1234567.5"
                                   << "-1234567.50";
        // A comma counts as a separator only in front of three digits. Otherwise the text is
        // refused, not read as 15 or 1.5.
        QTest::newRow("comma for a point") << "1,5"
                                           << ""
                                           << "";
        QTest::newRow("point first") << ".5"
                                     << "0.5"
                                     << "0.50";
        QTest::newRow("no number") << "12a"
                                   << ""
                                   << "";
        QTest::newRow("two points") << "1.2.3"
                                    << ""
                                    << "";
        QTest::newRow("empty") << ""
                               << ""
                               << "";
        QTest::newRow("sign only") << "-"
                                   << ""
                                   << "";
        // The shown 9223372036854.78 is above the largest value that a Decimal holds, so text(2)
        // cannot round by way of another Decimal.
        QTest::newRow("rounds past the largest") << "9223372036854.775"
                                                 << "9223372036854.775"
                                                 << "9223372036854.78";
        QTest::newRow("smallest") << "-9223372036854.775807"
                                  << "-9223372036854.775807"
                                  << "-9223372036854.78";
        QTest::newRow("too large") << "99999999999999"
                                   << ""
                                   << "";
    }
    void parsesAndShows()
    {
        QFETCH(QString, typed);
        const Decimal d = Decimal::parse(typed);
        QTEST(d.text(), "shown");
        QTEST(d.text(2), "amount");
    }

    void calculates()
    {
        // Six places are kept, so a third times 3 does not come back to 1.
        const Decimal third = Decimal(1) / 3;
        QCOMPARE(third.text(), "0.333333");
        QCOMPARE((third * 3).text(), "0.999999");
        QCOMPARE((Decimal(-2) / 3).text(), "-0.666667");
        QCOMPARE((Decimal::parse("0.1") + Decimal::parse("0.2")).text(), "0.3");
        // A product beyond 64 bits on the way is exact all the same.
        QCOMPARE((Decimal(3'000'000) * Decimal(1'000'000)).text(), "3000000000000");
    }

    void nullSpreads()
    {
        const Decimal null;
        QVERIFY((null + 1).isNull() && (null * 0).isNull() && (Decimal(1) / 0).isNull() && (-null).isNull());
        // Every comparison with null is false, even != and null == null, so negating one does not
        // give its opposite.
        QVERIFY(!(null == null) && !(null != 1) && !(null < 1) && !(null > 1) && !(null <= null));
        // The product of 4 * 10^18 is beyond the limit of about 9.2 * 10^12 and becomes null
        // instead of wrapping round.
        QVERIFY((Decimal(2'000'000'000) * 2'000'000'000).isNull());
    }
};

QTEST_APPLESS_MAIN(DecimalTest)
#include "test_decimal.moc"
