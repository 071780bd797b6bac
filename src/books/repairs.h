#pragma once

#include "books/posting.h"

// A repair order has a header, lines of parts and lines of labour. It posts nothing while the machine is in
// repair. Saving it as picked up settles it: the total is received in cash and the parts leave the stock.

inline const QString RepairKind = QStringLiteral("维修");
// An order has one of these two texts in "djflag".
inline const QString InRepair = QStringLiteral("在修");
inline const QString PickedUp = QStringLiteral("取机");

// A total is null if one of its amounts is missing. Only the sum is rounded to the cent.
struct RepairTotals {
    Decimal parts, labour, sum;
};
RepairTotals repairTotals(const Records &parts, const Records &labour);

QStringList labourItems();                // Returns the names in the labour price list, sorted.
Decimal labourPrice(const QString &spmc); // Returns 0 for an item that is not listed.

QStringList repairStatuses();                     // Returns the statuses that some order has, InRepair first.
QStringList repairedGoods(const QString &status); // Returns the machines of the orders with this status, sorted.

// Stores an order as saveDocument does, together with its labour lines, and books its money if its "djflag" says
// that it is picked up. A labour line that is new or changed gives its amount to the price list. What one client pays
// at the pick-up is no price for all, though, and neither is 0. Such an amount only replaces a price of 0.
void saveRepair(Record order, Records parts, const Records &labour, Saving saving);

// Gives the parts of an order that is picked up what the stock costs now, since they are often bought after the
// estimate. One that the books no longer know keeps its cost.
void renewPartCosts(Records &parts);

bool isPickedUp(const QString &number);

// Takes a settlement back in one transaction, so that the order is in repair again.
void undoPickUp(const QString &number);
