#pragma once

#include "runtime/data/rows.h"

// Remembers the cells of goods lines in which the user has typed. What the program put into a line may give way to
// better knowledge of its goods, but what the user typed stays.
class TypedCells
{
public:
    explicit TypedCells(Rows &rows) : m_rows(rows) {}

    // Call this after each edit by the user. After a new goods name it clears the earlier goods' article number,
    // barcode and cost, except for those that were typed in this line.
    void noteEdit(int row, const QString &column);
    void noteChoice(int row, const QString &column); // What was picked from a list counts as typed.
    void noteCopy(int from, int to);                 // So does the copy of what was typed in another line.
    void dropCopiedTexts(int row); // A new line that gets other goods loses a copied remark, maybe a serial number.

    // Call this when the line is filled from the catalogue. A warehouse and a remark typed in it stay, since they say
    // nothing of the goods, and so does a copied warehouse if that is wanted.
    void forget(int row, bool keepsCopiedWarehouse = false);

    // Is true for a copy of the line above in which nobody has typed or chosen anything, also if that line was changed.
    bool isUntouchedCopy(int row) const;
    bool isTyped(int row, const QString &column) const;
    // Is false for what was picked or copied.
    bool isTypedHere(int row, const QString &column) const { return m_typed.contains(cell(row, column)); }
    // Returns the line's attributes and unit that are "--", and its cost if that is 0, unless they were typed.
    QStringList untypedBlanks(int row) const;

private:
    QModelIndex cell(int row, const QString &column) const { return m_rows.index(row, m_rows.column(column)); }
    bool isBlank(int row, const QString &column) const;
    void touch(int row) { m_copies.remove(cell(row, "spmc")); } // It is no untouched copy any more.

    Rows &m_rows;
    QList<QPersistentModelIndex> m_typed;
    QHash<QPersistentModelIndex, QPersistentModelIndex> m_copies; // These names are untouched copies of those.
    QList<QPersistentModelIndex> m_chosen; // These were picked or copied, and belong to the line's present goods.
};
