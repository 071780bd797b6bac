#pragma once

#include <QString>
#include <optional>

// These functions write and read unsigned 32-bit numbers as binary or hexadecimal digits, and combine them bit by bit.
// A null argument or an empty text gives a null result.
namespace n_cst_numerical {

using Number = std::optional<quint32>;

// The digits are in lower case and have no leading zeros.
QString of_ulongtohex(Number value);
QString of_ulongtobin(Number value);

// Reading stops at the first character that is no digit, and only the last 32 bits count. The flag is 0 for binary
// and 1 for hexadecimal digits; any other flag gives null.
Number of_texttoulong(const QString &text, std::optional<int> radixFlag);
Number of_bintoulong(const QString &text);

QString of_bintohex(const QString &text);
QString of_hextobin(const QString &text);

Number of_bitand(Number a, Number b);
Number of_bitor(Number a, Number b);
Number of_bitxor(Number a, Number b);
Number of_bitnot(Number value);

} // namespace n_cst_numerical
