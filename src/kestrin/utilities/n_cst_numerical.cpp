#include "kestrin/utilities/n_cst_numerical.h"

namespace n_cst_numerical {

static Number read(const QString &text, int base)
{
    if (text.isEmpty())
        return std::nullopt;
    const QStringView digits = QStringView(u"0123456789abcdef").first(base);
    quint32 value = 0;
    for (const QChar character : text) {
        const qsizetype digit = digits.indexOf(character.toLower());
        if (digit < 0)
            break;
        value = value * base + quint32(digit);
    }
    return value;
}

QString of_ulongtohex(Number value)
{
    return value ? QString::number(*value, 16) : QString();
}

QString of_ulongtobin(Number value)
{
    return value ? QString::number(*value, 2) : QString();
}

Number of_texttoulong(const QString &text, std::optional<int> radixFlag)
{
    if (radixFlag == 0)
        return of_bintoulong(text);
    return radixFlag == 1 ? read(text, 16) : std::nullopt;
}

Number of_bintoulong(const QString &text)
{
    return read(text, 2);
}

QString of_bintohex(const QString &text)
{
    return of_ulongtohex(of_bintoulong(text));
}

QString of_hextobin(const QString &text)
{
    return of_ulongtobin(read(text, 16));
}

Number of_bitand(Number a, Number b)
{
    return a && b ? Number(*a & *b) : std::nullopt;
}

Number of_bitor(Number a, Number b)
{
    return a && b ? Number(*a | *b) : std::nullopt;
}

Number of_bitxor(Number a, Number b)
{
    return a && b ? Number(*a ^ *b) : std::nullopt;
}

Number of_bitnot(Number value)
{
    return value ? Number(~*value) : std::nullopt;
}

} // namespace n_cst_numerical
