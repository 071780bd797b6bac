#pragma once

#include "runtime/data/decimal.h"

#include <optional>

// Writes an amount in Chinese capital numerals, as vouchers and documents carry it beside the figure:
// 100.07 is 壹佰元零柒分整. A null amount gives an empty text. Returns nothing for 1万亿 (10^12) or more.
std::optional<QString> amountInWords(Decimal amount);
