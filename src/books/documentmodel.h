#pragma once

#include "books/kinds.h"
#include "runtime/data/rows.h"

// What stands in an attribute of goods that they don't have.
inline const QString NoValue = QStringLiteral("--");

// Gives the line the signs of its kind and works out its amounts.
void countLine(const GoodsRules &rules, Record &line);

// What the lines come to: the sum of their last amounts, null when one is missing.
Decimal totalOf(const GoodsRules &rules, const Records &lines);

// The lines of a goods document while they are entered. It knows no window; a grid shows its rows.
class DocumentModel
{
public:
    DocumentModel(const DocumentKind &kind, Rows &rows) : m_kind(kind), m_rules(kind.goods), m_rows(rows) {}

    // A new last line: a copy of the one before, or with the kind's defaults.
    int addLine();
    // Lines made elsewhere; what they lack is the kind's default.
    void append(const Records &lines);
    // A line of goods whose barcode was read: the last one if that still waits for its goods.
    int addGoods(const Record &goods, const QString &party);

    // Writes chosen goods, a row of the catalogue, into a line: attributes, price, cost, amounts.
    // The party's earlier prices count.
    void fill(int row, const Record &goods, const QString &party);

    // What a typed goods name or article number brings about; false when it names no goods.
    bool lookUp(int row, const QString &column, const QString &party);

    // A discount that a person typed as a percentage becomes a factor, once.
    void settleDiscount(int row);

    void recompute(); // all lines
    Records lines() const;
    Decimal total() const { return totalOf(m_rules, lines()); }

private:
    int freeLine();
    QString priceColumn() const { return m_rules.amounts.first().price; }

    const DocumentKind &m_kind;
    const GoodsRules &m_rules;
    Rows &m_rows;
};
