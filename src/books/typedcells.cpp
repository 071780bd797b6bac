/*
 * Marks cells with persistent model indexes, which follow their lines when others are inserted or
 * removed. Typed and chosen cells are kept apart: isTyped accepts either, while isTypedHere
 * accepts only typing in the line itself, which decides what survives a change of goods. A map
 * also ties the name of a copied line to its source until the line is touched.
 */
#include "books/typedcells.h"

#include "books/catalogue.h"
#include "books/names.h"

// These texts of a line belong to its own goods.
static const QStringList OwnTexts = {"spdemo"};

void TypedCells::noteEdit(int row, const QString &column)
{
    m_typed << cell(row, column);
    touch(row);
    if (column == "spmc" || column == "spbh")
        dropCopiedTexts(row);
    if (column != "spmc")
        return;
    const Record blank = {{"spbh", NoValue}, {"sptm", NoValue}, {"xscb", Decimal(0)}};
    for (const QString &own : blank.columns()) {
        if (!m_rows.has(own) || isTypedHere(row, own))
            continue;
        // A picked "--" keeps its mark, so it still counts as the user's choice.
        if (own == "xscb" || !isBlank(row, own)) // A cost of 0 may be that of the earlier goods, too.
            m_chosen.removeAll(cell(row, own));
        m_rows.set(row, own, blank.value(own));
    }
}

void TypedCells::noteChoice(int row, const QString &column)
{
    m_chosen << cell(row, column);
    touch(row);
}

void TypedCells::noteCopy(int from, int to)
{
    for (const Column &column : m_rows.columns()) {
        if (isTyped(from, column.name))
            noteChoice(to, column.name);
    }
    // This must follow the loop, since noteChoice takes the line out of m_copies.
    m_copies.insert(cell(to, "spmc"), cell(from, "spmc"));
}

bool TypedCells::isUntouchedCopy(int row) const
{
    const auto copy = m_copies.find(cell(row, "spmc"));
    // A removed source has row -1, which would equal row - 1 for the first line, so row 0 is ruled
    // out. If the source is no longer directly above, an equal name there is enough.
    return row > 0 && copy != m_copies.end() &&
           (copy->row() == row - 1 || m_rows.text(row, "spmc") == m_rows.text(row - 1, "spmc"));
}

void TypedCells::dropCopiedTexts(int row)
{
    for (const QString &text : OwnTexts) {
        if (m_rows.has(text) && m_rows.id(row) == 0 && !isTypedHere(row, text))
            m_rows.set(row, text, "");
    }
}

void TypedCells::forget(int row, bool keepsCopiedWarehouse)
{
    // Also clears out cells whose line has been deleted, whichever line is being filled.
    const auto drop = [&](QList<QPersistentModelIndex> &cells, const auto &keeps) {
        cells.removeIf([&](const QPersistentModelIndex &cell) {
            return !cell.isValid() || (cell.row() == row && !keeps(m_rows.columns()[cell.column()].name));
        });
    };
    const auto isWarehouse = [](const QString &column) { return roleOf(column) == Role::Warehouse; };
    drop(m_typed, [&](const QString &column) { return isWarehouse(column) || OwnTexts.contains(column); });
    drop(m_chosen, [&](const QString &column) { return keepsCopiedWarehouse && isWarehouse(column); });
    touch(row);
}

bool TypedCells::isTyped(int row, const QString &column) const
{
    return m_typed.contains(cell(row, column)) || m_chosen.contains(cell(row, column));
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
