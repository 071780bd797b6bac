/*
 * Keeps apart integers read from the database, which count as millionths, and integers written in
 * the code, which count as they stand. fromDatabase() marks the former, and numberIn() and
 * integerIn() look for that mark before anything else.
 */
#include "runtime/data/values.h"

#include "runtime/data/wrongname.h"

static bool isPlainInteger(const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::Short:
    case QMetaType::UShort:
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
        return true;
    default:
        return false;
    }
}

// Books from earlier versions can hold an empty text in a number column.
static bool isBlank(const QVariant &value)
{
    return value.isNull() || (value.typeId() == QMetaType::QString && value.toString().isEmpty());
}

// With these, QVariant::toLongLong and toString give a StoredInteger as it stands in the table.
[[maybe_unused]] static const bool convertible =
    QMetaType::registerConverter<StoredInteger, qint64>([](StoredInteger stored) { return stored.value; }) &&
    QMetaType::registerConverter<StoredInteger, QString>(
        [](StoredInteger stored) { return QString::number(stored.value); });

QVariant fromDatabase(const QVariant &value)
{
    // A null integer stays unmarked, because a StoredInteger has no null and would turn it into 0.
    return isPlainInteger(value) && !value.isNull() ? QVariant::fromValue(StoredInteger{value.toLongLong()}) : value;
}

Decimal numberIn(const QVariant &value, const QString &column)
{
    // A stored 5000000 becomes 5 here, while a plain 5 is parsed from its text below and stays 5.
    if (value.metaType() == QMetaType::fromType<StoredInteger>())
        return Decimal::fromUnits(value.value<StoredInteger>().value);
    if (value.metaType() == QMetaType::fromType<Decimal>())
        return value.value<Decimal>();
    if (isBlank(value))
        return {};
    // Whatever is no plain integer leaves this null and so ends in the exception, a double as well
    // as the text "12".
    const Decimal whole = isPlainInteger(value) ? Decimal::parse(value.toString()) : Decimal();
    if (whole.isNull())
        throw WrongName(QStringLiteral("exact number in column"), column);
    return whole;
}

qint64 integerIn(const QVariant &value, const QString &column)
{
    // Nothing is divided here, so a stored key of 12 is 12.
    if (value.metaType() == QMetaType::fromType<StoredInteger>())
        return value.value<StoredInteger>().value;
    if (!isBlank(value) && !isPlainInteger(value))
        throw WrongName(QStringLiteral("integer in column"), column);
    return value.toLongLong();
}
