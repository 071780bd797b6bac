/*
 * Prices a bill of materials: billOf reads the stored entries, materialsFor updates their prices
 * and scales them, and costOf sums them for one unit.
 */
#include "books/materials.h"

#include "books/costing.h"
#include "books/posting.h"
#include "books/session.h"

static Records billOf(const QString &spmcfl)
{
    return database().rows("select splb, spmc, spbh, spdw ggdw, spys, sptm, ggxh, spjj, sl from commod_struct "
                           "where cac_name=? and spmcfl=? order by idbh, id",
                           {gs_cac_name, spmcfl});
}

Records materialsFor(const QString &spmcfl, Decimal units)
{
    Records lines = billOf(spmcfl);
    for (Record &line : lines) {
        if (const Decimal cost = costOfOneMore(line.text("spmc")); !cost.isZero())
            line.set("spjj", cost);
        // "sl" stays the quantity for one unit, so costOf doesn't depend on units: 2 apiece for 5
        // units makes 10 here.
        line.set("jhsl", line.number("sl") * units);
    }
    return lines;
}

Decimal costOf(const Records &materials)
{
    Decimal cost = 0;
    for (const Record &line : materials)
        cost += line.number("spjj").orZero() * line.number("sl").orZero();
    checkFigure(cost);
    return cost;
}
