#pragma once

#include <QMetaType>
#include <QString>
#include <QVariant>
#include <limits>
#include <type_traits>

// A Decimal is an exact number with six decimal places, or null. Halves are rounded away from zero. The result of
// an operation is null if an operand is null or if it overflows. Every comparison with null is false.
class Decimal
{
public:
    static constexpr qint64 One = 1'000'000;

    constexpr Decimal() = default;
    constexpr Decimal(int whole) : m_units(whole * One) {}
    // A floating-point number or a wider integer would be cut down to an int: use parse or fromUnits.
    template<class Other>
    requires std::is_arithmetic_v<Other> Decimal(Other)
    = delete;
    static constexpr Decimal fromUnits(qint64 millionths)
    {
        Decimal d;
        d.m_units = millionths;
        return d;
    }
    // Returns null if the text is not a number. It accepts the full-width digits of Chinese input methods and
    // ignores commas between thousands.
    static Decimal parse(const QString &text);
    static bool isNumber(const QString &text); // Is true even if the number is too large for parse.

    constexpr bool isNull() const { return m_units == Null; }
    constexpr bool isZero() const { return m_units == 0; }
    // A figure that is typed or posted must be below 10,000,000,000 in size. That keeps out a barcode scanned into
    // the wrong box, and it leaves room for sums. Null is not in range.
    constexpr bool isInRange() const { return m_units > -Bound && m_units < Bound; }
    constexpr qint64 units() const { return m_units; }
    constexpr Decimal orZero() const { return isNull() ? Decimal(0) : *this; }

    Decimal abs() const { return !isNull() && m_units < 0 ? -*this : *this; }
    Decimal rounded(int places) const;

    // The first form drops trailing zeros and gives "" for null. The second writes exactly that many decimal
    // places.
    QString text() const;
    QString text(int places) const;
    QString amountText() const; // Shows two places and groups the thousands: "-1,234.50".

    operator QVariant() const { return QVariant::fromValue(*this); }

    Decimal operator-() const { return isNull() ? *this : fromUnits(-m_units); }
    Decimal &operator+=(Decimal other) { return *this = *this + other; }
    Decimal &operator-=(Decimal other) { return *this = *this - other; }

    friend Decimal operator+(Decimal a, Decimal b);
    friend Decimal operator-(Decimal a, Decimal b) { return a + -b; }
    friend Decimal operator*(Decimal a, Decimal b);
    friend Decimal operator/(Decimal a, Decimal b);

    friend constexpr bool operator==(Decimal a, Decimal b) { return both(a, b) && a.m_units == b.m_units; }
    friend constexpr bool operator!=(Decimal a, Decimal b) { return both(a, b) && a.m_units != b.m_units; }
    friend constexpr bool operator<(Decimal a, Decimal b) { return both(a, b) && a.m_units < b.m_units; }
    friend constexpr bool operator>(Decimal a, Decimal b) { return b < a; }
    friend constexpr bool operator<=(Decimal a, Decimal b) { return both(a, b) && a.m_units <= b.m_units; }
    friend constexpr bool operator>=(Decimal a, Decimal b) { return b <= a; }

private:
    static constexpr qint64 Null = std::numeric_limits<qint64>::min();
    static constexpr qint64 Bound = 10'000'000'000 * One;
    static constexpr bool both(Decimal a, Decimal b) { return !a.isNull() && !b.isNull(); }

    qint64 m_units = Null;
};

Q_DECLARE_METATYPE(Decimal)
