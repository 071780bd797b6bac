#pragma once

#include "books/period.h"
#include "runtime/data/rows.h"

// These functions sum what was sold in a period, less what was returned in it. The amount "xsje" is that after the
// discount, "xscb" is the cost of the goods sold, and the gross profit "gro_pro" is their difference.

// Returns a select in brackets with "xssl", "xsje", "xscb", "gro_pro" and "undiscounted" for each value of the keys.
// The keys are one or more of "spmc mdmc khmc ywy rq", where "rq" is the day. The select names :set, :from and :to.
// With `unsoldGoods` the only key is "spmc", and all goods of the catalogue have a row.
QString salesBy(const QStringList &keys, bool unsoldGoods = false);

// Returns a select in brackets with a row for each day: the quantity "xssl", the amount before the discount "xsje",
// the documents' total "je_sum", the money received "je_income" and the gross profit "je_cha".
QString salesPerDay();

// Returns a select in brackets with the headers of all sales and sales returns, and their kind in "types".
QString salesDocuments();

// Says which rows a list of goods has.
enum class GoodsSales {
    Sold,         // It has the goods that were sold or returned.
    PerSalesman,  // It has those for each "ywy".
    PerWarehouse, // It has those for each "mdmc".
    PerClient,    // It has those for each "khmc".
    All,          // It also has the other goods of the catalogue.
    WithSupplier, // It has all goods, and "khmc" is the supplier of their last purchase before the period's end.
    WithStock,    // It has all goods. Here "xssl" is today's stock, and "sl" is the quantity sold.
};

// Returns a select in brackets with the figures of salesBy and the catalogue's "splb", "ggxh" and "spdw".
QString goodsSales(GoodsSales which);
