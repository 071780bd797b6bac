/*
 * Writes an amount in two halves, whole units and cents, and joins them with 元. The sign is set
 * aside at the start and returns as 负 at the end. Zeros get their final shape in several passes,
 * whose order matters.
 */
#include "books/words.h"

static const QString Digits = QStringLiteral("零壹贰叁肆伍陆柒捌玖");
static const QString Units = QStringLiteral(" 拾佰仟万拾佰仟亿拾佰仟"); // by place, from the right

// A run of zeros becomes one 零; where it reaches the place of 万 or 亿, that unit stands instead.
static QString wholeInWords(const QString &digits)
{
    QString words;
    for (qsizetype i = 0; i < digits.size(); ++i) {
        const qsizetype place = digits.size() - 1 - i;
        const int digit = digits[i].digitValue();
        if (digit > 0) {
            words += Digits[digit];
            if (place > 0)
                words += Units[place];
            continue;
        }
        if (place > 0 && !words.isEmpty() && !words.endsWith(Digits[0]))
            words += Digits[0];
        // 100000 gives 壹拾零 here, and the 零 turns into 万.
        if ((place == 4 || place == 8) && words.endsWith(Digits[0]))
            words.back() = Units[place];
    }
    if (words.endsWith(Digits[0]))
        words.chop(1);
    // 10 is written 拾, not 壹拾.
    if (words.startsWith(QStringLiteral("壹拾")))
        words.remove(0, 1);
    // 100000005 has become 壹亿万零伍, as the zeros after 亿 also draw a 万.
    return words.replace(QStringLiteral("亿万"), QStringLiteral("亿"));
}

static QString centsInWords(const QString &digits)
{
    const int tenths = digits[0].digitValue(), hundredths = digits[1].digitValue();
    QString words;
    if (tenths > 0)
        words = Digits[tenths] + QStringLiteral("角");
    if (hundredths > 0)
        words += (tenths ? QString() : QString(Digits[0])) + Digits[hundredths] + QStringLiteral("分");
    return words;
}

std::optional<QString> amountInWords(Decimal amount)
{
    if (amount.isNull())
        return QString();
    const QString text = amount.abs().text(2);
    const QString whole = text.chopped(3), cents = text.right(2);
    // Units ends at place 11, so a 13th digit would have no unit.
    if (whole.size() > 12)
        return std::nullopt;
    QString words = wholeInWords(whole);
    if (!words.isEmpty())
        words += QStringLiteral("元");
    words += centsInWords(cents);
    if (words.isEmpty())
        return QStringLiteral("零元整");
    // 0.07 has no whole part, so its 零柒分 becomes 柒分.
    if (words.startsWith(Digits[0]))
        words.remove(0, 1);
    return (amount < 0 ? QStringLiteral("负") : QString()) + words + QStringLiteral("整");
}
