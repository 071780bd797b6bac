#include "books/materials.h"

#include "books/posting.h"
#include "books/session.h"

Records materialsFor(const QString &spmcfl, Decimal units)
{
    Records lines = database().rows("select splb, spmc, spbh, spdw ggdw, spys, sptm, ggxh, spjj, sl from commod_struct "
                                    "where cac_name=? and spmcfl=? order by idbh, id",
                                    {gs_cac_name, spmcfl});
    for (Record &line : lines)
        line.set("jhsl", line.number("sl") * units);
    return lines;
}

Decimal costOfMaterials(const QString &spmcfl)
{
    Decimal cost = 0;
    for (const Record &line : materialsFor(spmcfl, 1))
        cost += line.number("spjj").orZero() * line.number("jhsl").orZero();
    checkFigure(cost);
    return cost;
}
