/*
 * Finds the first required field left unfilled, in a list of rows or in one record. Both forms
 * leave the test to isMissing, which goes by the column's kind.
 */
#include "books/required.h"

#include "books/columns.h"

static bool isMissing(const RequiredField &field, Kind kind, const Record &record)
{
    if (kind != Kind::Number)
        return record.text(field.column).isEmpty();
    const Decimal number = record.number(field.column);
    // A null number fails in either case, but 0 fails only if the field is notZero.
    return number.isNull() || (field.notZero && number.isZero());
}

std::optional<QString> firstFault(const Rows &rows, const QList<RequiredField> &fields)
{
    for (int row = 0; row < rows.count(); ++row) {
        for (const RequiredField &field : fields) {
            const Kind kind = rows.columns().value(rows.column(field.column)).kind;
            // Row numbers in the message start at 1, so row 0 gives "第1" before the fault.
            if (isMissing(field, kind, rows.record(row)))
                return QStringLiteral("第%1").arg(row + 1) + field.fault;
        }
    }
    return std::nullopt;
}

std::optional<QString> firstFault(const Record &record, const QList<RequiredField> &fields)
{
    for (const RequiredField &field : fields) {
        if (isMissing(field, column(field.column).kind, record))
            return field.fault;
    }
    return std::nullopt;
}
