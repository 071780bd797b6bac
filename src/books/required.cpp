#include "books/required.h"

#include "books/columns.h"
#include "runtime/questions.h"

bool f_save_text(const Rows &rows, const QList<RequiredField> &fields)
{
    for (int row = 0; row < rows.count(); ++row) {
        for (const RequiredField &field : fields) {
            const Kind kind = rows.columns().value(rows.column(field.column)).kind;
            const bool missing =
                kind == Kind::Number ? rows.number(row, field.column).isNull() : rows.text(row, field.column).isEmpty();
            if (missing) {
                warn(QStringLiteral("第%1").arg(row + 1) + field.fault, QStringLiteral("提示"));
                return false;
            }
        }
    }
    return true;
}

bool f_save_text(const Record &record, const QList<RequiredField> &fields)
{
    for (const RequiredField &field : fields) {
        const bool missing = column(field.column).kind == Kind::Number ? record.number(field.column).isNull()
                                                                       : record.text(field.column).isEmpty();
        if (missing) {
            warn(field.fault, QStringLiteral("提示"));
            return false;
        }
    }
    return true;
}
