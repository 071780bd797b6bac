#pragma once

#include "runtime/data/database.h"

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

bool isPickedUp(const QString &number);
QString alreadyPickedUp(const QString &number); // Returns the message that refuses to change such an order.
void checkInRepair(const QString &number);      // Throws that message as a DatabaseError.

// Takes a settlement back in one transaction, so that the order is in repair again.
void undoPickUp(const QString &number);

// saveDocument calls these two. The first adds the totals and their words to the header. The second stores the
// labour lines, updates the labour price list and books the money of an order that is picked up.
void completeRepair(Record &order, const Records &parts, const Records &labour);
void postRepair(const Record &order, const Records &labour);
