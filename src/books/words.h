#pragma once

#include "runtime/data/decimal.h"

// An amount in Chinese capital numerals, as vouchers and documents carry it beside the figure:
// 100.07 is 壹佰元零柒分整. Empty for no amount, and after a message for 1万亿 or more.
QString f_numberchange(Decimal amount);
