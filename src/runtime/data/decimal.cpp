/*
 * Does Decimal's arithmetic on whole millionths and turns them into text and back. The operators
 * rule out null operands, work out the result in 128 bits, where it can't overflow, and hand it to
 * fit, which gives null for what a Decimal can't hold. Rounding goes through divided, except in
 * unitsIn, which rounds while it reads. parse and isNumber both rest on unitsIn, so they agree on
 * what a number is.
 */
#include "runtime/data/decimal.h"

#include <QRegularExpression>
#include <algorithm>
#include <optional>

namespace {

__extension__ using Wide = __int128;
constexpr Wide Most = std::numeric_limits<qint64>::max();

// The smallest qint64 is refused too, because those units stand for null.
Decimal fit(Wide units)
{
    return units > Most || units < -Most ? Decimal() : Decimal::fromUnits(qint64(units));
}

// Works on sizes and restores the sign last, so halves go away from zero on both sides: -5 / 2 is
// (5 + 1) / 2 = 3, then -3. b must not be 0.
Wide divided(Wide a, Wide b)
{
    const Wide half = (b < 0 ? -b : b) / 2;
    const bool negative = (a < 0) != (b < 0);
    const Wide top = a < 0 ? -a : a;
    const Wide bottom = b < 0 ? -b : b;
    // An odd divisor has no exact half, so truncating it keeps every tie right.
    const Wide result = (top + half) / bottom;
    return negative ? -result : result;
}

qint64 power(int exponent)
{
    qint64 result = 1;
    while (exponent-- > 0)
        result *= 10;
    return result;
}

// Returns the millionths that the text stands for. They stop growing once they are too many for a Decimal.
std::optional<Wide> unitsIn(const QString &typed)
{
    static const QRegularExpression grouped("^[+-]?[0-9]{1,3}(,[0-9]{3})+(\\.[0-9]*)?$");
    QString text = typed.normalized(QString::NormalizationForm_KC).trimmed().replace(u'。', u'.');
    // A comma that doesn't group thousands stays in the text and makes the loop refuse it, as in
    // "1,23".
    if (text.contains(u',') && grouped.match(text).hasMatch())
        text.remove(u',');
    const bool negative = text.startsWith(u'-');
    Wide units = 0;
    int digits = 0;
    int places = -1; // digits seen after the point; -1 before it
    for (qsizetype i = negative || text.startsWith(u'+') ? 1 : 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == u'.' && places < 0) {
            places = 0;
            continue;
        }
        if (c < u'0' || c > u'9')
            return {};
        ++digits;
        const int digit = c.unicode() - u'0';
        if (places >= 6) {
            // Only the seventh decimal decides the rounding: 0.1234565 gives 123457 units. Later
            // ones must still be digits.
            if (places++ == 6 && digit >= 5)
                ++units;
            continue;
        }
        units = std::min(units * 10 + digit, Most + 1);
        if (places >= 0)
            ++places;
    }
    if (digits == 0)
        return {};
    // Makes up for decimals that weren't typed: "1.5" has units 15 and one place, so five more
    // tens give 1500000.
    for (int i = qMax(places, 0); i < 6; ++i)
        units *= 10;
    return negative ? -units : units;
}

} // namespace

Decimal operator+(Decimal a, Decimal b)
{
    return Decimal::both(a, b) ? fit(Wide(a.m_units) + b.m_units) : Decimal();
}

Decimal operator*(Decimal a, Decimal b)
{
    return Decimal::both(a, b) ? fit(divided(Wide(a.m_units) * b.m_units, Decimal::One)) : Decimal();
}

Decimal operator/(Decimal a, Decimal b)
{
    return Decimal::both(a, b) && !b.isZero() ? fit(divided(Wide(a.m_units) * Decimal::One, b.m_units)) : Decimal();
}

Decimal Decimal::rounded(int places) const
{
    if (isNull() || places >= 6)
        return *this;
    const qint64 step = power(6 - places);
    return fit(divided(m_units, step) * step);
}

QString Decimal::text() const
{
    if (isNull())
        return {};
    QString result = text(6);
    // The point keeps the zeros of the whole part: "10.000000" shrinks to "10." and then to "10".
    while (result.endsWith(u'0'))
        result.chop(1);
    if (result.endsWith(u'.'))
        result.chop(1);
    return result;
}

QString Decimal::text(int places) const
{
    if (isNull())
        return {};
    const qint64 step = power(6 - places);
    const Wide shown = divided(m_units, step) * step; // The largest numbers round to more than a Decimal holds.
    const quint64 size = quint64(shown < 0 ? -shown : shown);
    QString result = shown < 0 ? QStringLiteral("-") : QString();
    result += QString::number(size / One);
    if (places > 0)
        result += u'.' + QString::number(size % One).rightJustified(6, u'0').leftJustified(places, u'0', true);
    return result;
}

QString Decimal::amountText() const
{
    QString result = text(2);
    const qsizetype firstDigit = result.startsWith(u'-') ? 1 : 0;
    // The last six characters are the point, two decimals and three digits, so the first comma
    // goes before them. Null has an empty text and skips the loop.
    for (qsizetype place = result.size() - 6; place > firstDigit; place -= 3)
        result.insert(place, u',');
    return result;
}

Decimal Decimal::parse(const QString &text)
{
    const std::optional<Wide> units = unitsIn(text);
    return units ? fit(*units) : Decimal();
}

bool Decimal::isNumber(const QString &text)
{
    return unitsIn(text).has_value();
}
