#include "books/typedcells.h"

#include "books/catalogue.h"
#include "books/names.h"

void TypedCells::noteEdit(int row, const QString &column)
{
    m_cells << cell(row, column);
    if (column != "spmc")
        return;
    const Record blank = {{"spbh", NoValue}, {"sptm", NoValue}, {"xscb", Decimal(0)}};
    for (const QString &own : blank.columns()) {
        if (m_rows.has(own) && !isTyped(row, own))
            m_rows.set(row, own, blank.value(own));
    }
}

void TypedCells::noteChoice(int row, const QString &column)
{
    if (isBlank(row, column))
        m_cells << cell(row, column);
}

// Only blanks are passed on, because a copied article number must still go with the name that it belongs to.
void TypedCells::noteCopy(int from, int to)
{
    for (const Column &column : m_rows.columns()) {
        if (isTyped(from, column.name))
            noteChoice(to, column.name);
    }
}

void TypedCells::forget(int row)
{
    m_cells.removeIf([row](const QPersistentModelIndex &cell) { return !cell.isValid() || cell.row() == row; });
}

QStringList TypedCells::untypedBlanks(int row) const
{
    QStringList result = Attributes + QStringList{"ggdw", "xscb"};
    result.removeIf(
        [&](const QString &column) { return !m_rows.has(column) || !isBlank(row, column) || isTyped(row, column); });
    return result;
}

bool TypedCells::isBlank(int row, const QString &column) const
{
    return column == "xscb" ? m_rows.number(row, column).isZero() : isNoName(m_rows.text(row, column));
}
