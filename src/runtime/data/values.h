#pragma once

#include "runtime/data/decimal.h"

// Holds an integer as it was read from the database. The books store numbers as millionths, so this is the only
// kind of integer that counts as millionths. A plain 5 in the code always means five.
struct StoredInteger {
    qint64 value = 0;
};
Q_DECLARE_METATYPE(StoredInteger)

// Marks an integer that was just read as a StoredInteger. Other values pass unchanged.
QVariant fromDatabase(const QVariant &value);

// Converts a Decimal, a plain integer, a StoredInteger, a null or an empty text. Anything else, such as a
// floating-point number or "12", throws a WrongName that names the column.
Decimal numberIn(const QVariant &value, const QString &column);

// Converts a plain integer or a StoredInteger, such as a key or a count. A null gives 0, and anything else throws.
qint64 integerIn(const QVariant &value, const QString &column);
