// runs once: it opens no database.
#include "frames/checks.h"
#include "runtime/controls/questions.h"

#include <QTest>

// Checks how amounts of money turn into Chinese words. A table holds the amounts that must convert
// without a message, and a second test the ones that are refused: those give an empty text and one
// message. Both create PreparedAnswers before converting, and afterwards compare what was said.
class WordsTest : public QObject
{
    Q_OBJECT

private slots:
    void amounts_data()
    {
        QTest::addColumn<QString>("words");
        // Amounts are rounded to two places, half upwards: 1.005 reads as 1.01 and 0.995 as 1.00.
        // What rounds to zero loses its sign, as -0.004 shows.
        const std::pair<const char *, const char *> cases[] = {
            {"0", "零元整"},
            {"-0.004", "零元整"},
            {"0.5", "伍角整"},
            {"0.07", "柒分整"},
            {"1.001", "壹元整"},
            {"1.005", "壹元零壹分整"},
            {"0.995", "壹元整"},
            {"10", "拾元整"},
            {"15.67", "拾伍元陆角柒分整"},
            {"20.50", "贰拾元伍角整"},
            {"100.07", "壹佰元零柒分整"},
            {"110", "壹佰壹拾元整"},
            {"1001", "壹仟零壹元整"},
            {"1010.1", "壹仟零壹拾元壹角整"},
            {"10010", "壹万零壹拾元整"},
            {"150000", "拾伍万元整"},
            {"1000000", "壹佰万元整"},
            {"100000001", "壹亿零壹元整"},
            {"100010000", "壹亿零壹万元整"},
            {"200000141", "贰亿零壹佰肆拾壹元整"},
            {"200004141", "贰亿肆仟壹佰肆拾壹元整"},
            {"1000000000", "拾亿元整"},
            {"100000000000", "壹仟亿元整"},
            {"999999999999.99", "玖仟玖佰玖拾玖亿玖仟玖佰玖拾玖万玖仟玖佰玖拾玖元玖角玖分整"},
            {"-23.45", "负贰拾叁元肆角伍分整"},
            {"-0.5", "负伍角整"},
            {"", ""},
        };
        // The amount is also the row's name, and amounts() parses that name, so a row cannot be
        // renamed freely.
        for (const auto &[amount, words] : cases)
            QTest::newRow(amount) << words;
    }
    void amounts()
    {
        PreparedAnswers answers;
        QTEST(f_numberchange(Decimal::parse(QTest::currentDataTag())), "words");
        QCOMPARE(answers.said(), QStringList());
    }

    void tooLargeIsRefused()
    {
        PreparedAnswers answers;
        for (const char *amount : {"1000000000000", "-1000000000000", "999999999999.995", // it rounds up
                                   "9223372036854.775"}) {
            QCOMPARE(f_numberchange(Decimal::parse(amount)), "");
            QCOMPARE(answers.said(), QStringList("金额转换时必须小于1万亿!"));
        }
    }
};

QTEST_GUILESS_MAIN(WordsTest)
#include "test_words.moc"
#include "wrongnames.h"
