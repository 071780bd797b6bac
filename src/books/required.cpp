#include "books/required.h"

#include "books/columns.h"

static bool isMissing(const RequiredField &field, Kind kind, const QString &text, Decimal number)
{
    return kind == Kind::Number ? number.isNull() || (field.notZero && number.isZero()) : text.isEmpty();
}

std::optional<QString> firstFault(const Rows &rows, const QList<RequiredField> &fields)
{
    for (int row = 0; row < rows.count(); ++row) {
        for (const RequiredField &field : fields) {
            const Kind kind = rows.columns().value(rows.column(field.column)).kind;
            if (isMissing(field, kind, rows.text(row, field.column), rows.number(row, field.column)))
                return QStringLiteral("第%1").arg(row + 1) + field.fault;
        }
    }
    return std::nullopt;
}

std::optional<QString> firstFault(const Record &record, const QList<RequiredField> &fields)
{
    for (const RequiredField &field : fields) {
        if (isMissing(field, column(field.column).kind, record.text(field.column), record.number(field.column)))
            return field.fault;
    }
    return std::nullopt;
}
