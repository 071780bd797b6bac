#pragma once

#include "books/stock.h"
#include "frames/reports/query.h"

// The lists of what is in stock, by goods name or by item, share this window. After every run it asks whether
// goods without stock are to be hidden.
class StockList : public QueryWindow
{
public:
    explicit StockList(QueryFrame frame);

protected:
    void finish(const QueryView &, const QueryRun &, Rows &rows) override;
    QString listNote() const override;
};

inline const QString StockWait = QStringLiteral("正在统计库存,请稍候.....");

// Asks the user, and on Yes hides the rows that have 0 in this column.
void offerToHideZeroStock(Rows &rows, const QString &quantity, const QString &title);

// Says how many items have a negative quantity and a value of 0. Their goods can then be worth less than the list's
// sum. The note is empty if there are none or costs are hidden.
QString noteOnNegativeStock(const Rows &rows, const QString &quantity, const QString &value);

// Describes a list of items with these figures. `wanted` says which items the texts of the boxes ask for.
QueryView itemView(const QString &figures, const std::function<WantedItems(const Record &boxes)> &wanted);

// Registers one of the queries that list some items with their status and drill into their movements.
void registerStockQuery(const QString &name, const QString &title, const QList<Criterion> &criteria,
                        const std::function<WantedItems(const Record &boxes)> &wanted);

Criterion warehouseBox(const QString &control);
Criterion categoryBox(const QString &control);
