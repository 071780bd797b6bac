#pragma once

#include "books/catalogue.h"
#include "books/proposals.h"
#include "books/typedcells.h"

Records recordsOf(const Rows &rows); // Returns the visible rows, each with its key in "id", or 0 if it is new.

// Manages the lines of a goods document during entry. It has no user interface; a grid shows its rows.
class DocumentModel
{
public:
    DocumentModel(const DocumentKind &kind, Rows &rows) : m_kind(kind), m_rules(kind.goods), m_rows(rows), m_typed(rows)
    {
    }

    // Appends a line, which either copies the previous one or has the kind's defaults.
    int addLine();
    // Appends prepared lines and fills their missing fields with the kind's defaults and the warehouse of their goods.
    void append(const Records &lines);
    // Adds a line for scanned goods. It reuses the last line if that has no goods yet.
    int addGoods(const Record &goods, const QString &party);

    // Fills a line from a catalogue row with attributes, amounts and what proposals.h proposes for the party. If the
    // books know no price, the one that was agreed for the line stays.
    void fill(int row, const Record &goods, const QString &party);

    // Lets the line follow what was typed in a column. A known name or article number fills it, the quantity of a sale
    // decides which warehouse has enough, and the target of a transfer isn't where the goods come from.
    void follow(int row, const QString &column, const QString &party);

    // Puts the proposals for another party into the lines. What was typed stays, and so do lines that are stored.
    void changeParty(const QString &party);

    // Call this once after each edit by the user. It converts a discount that was typed as 9 or 90 into the factor
    // 0.9, lets a typed minus write goods off, and tells TypedCells of the edit. Then call follow.
    void settleEdit(int row, const QString &column);
    void choose(int row, const QString &column, const QVariant &value); // Takes a value that the user picked.
    // Call this when the user has typed what a cell already held. It then stays like anything else that was typed.
    // If the line gets other goods later, only a warehouse does.
    void confirm(int row, const QString &column);
    bool isTypedHere(int row, const QString &column) const { return m_typed.isTypedHere(row, column); }

    // Returns the rows that are untouched copies of the line above, such as a habitual Tab leaves.
    QList<int> untouchedCopies() const;

    void recompute(); // Recalculates the amounts of all lines.
    Records lines() const { return recordsOf(m_rows); }
    Decimal total() const { return totalOf(m_rules, lines()); }

    // Returns the lines for the poster. Call it in the save's transaction. The lines of a new document or of one that
    // is settled now first catch up with the catalogue, and so does the cost of a line that an amendment adds.
    Records linesToSave(bool catchingUp, const QString &party = {}) const;
    void teachCatalogue() const; // Gives it the attributes that were typed. Call this after the poster.

private:
    // Returns the cost that the books know by now for a line in which nobody typed one, and whether it waits for the
    // first purchase. That is the cost of the stored line, or in a return that of the client's sale.
    std::optional<Record> knownCost(int row, const QString &party) const;
    int freeLine();
    // Is true if somebody typed this price, or if it was stored for these very pieces.
    bool isAgreed(int row, const QString &price) const;
    LineContext contextOf(int row, const QString &party = {}) const;
    void propose(int row, const Record &proposal);             // What was typed stays.
    void proposeWarehouse(int row, const QString &party = {}); // A stored line keeps the one where its goods are.
    void followSign(int row);

    const DocumentKind &m_kind;
    const GoodsRules &m_rules;
    Rows &m_rows;
    TypedCells m_typed;
    QList<QPersistentModelIndex> m_turned; // A typed minus has turned these cells of "flag" into a loss.
};
