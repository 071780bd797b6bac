/*
 * Loads the goods sold in a period and judges them by their share of the sales or by how long
 * their stock lasts. loadGoodsSales comes first, since the other functions work on its rows and
 * write into its "spbh". The turnover functions need the list WithStock, where "sl" is the
 * quantity sold and "xssl" the stock.
 */
#include "books/salesanalysis.h"

#include "books/session.h"
#include "runtime/data/select.h"

namespace {

// Shares and weeks are compared by multiplying out, because a quotient would be rounded.

QString classOf(Decimal reached, Decimal total)
{
    // If returns outweigh sales, both signs are turned, so that the comparisons below keep their
    // direction.
    if (total < 0)
        return classOf(-reached, -total);
    // Of a total of 1000, a reached 750 is still A, 950 is still B, 999 is C and 1000 is Z.
    if (reached * 4 <= total * 3)
        return "A 类";
    if (reached * 20 <= total * 19)
        return "B 类";
    return reached < total ? "C 类" : "Z 类";
}

// Returns a positive number if the stock lasts longer than the limit in weeks, and a negative one if it runs out
// sooner. Weekly sales of less than 1 count as 1.
Decimal coverBeyond(int limit, const Rows &rows, int row, const Period &period)
{
    const Decimal weeks = wholeWeeks(period);
    // With 4 weeks, a stock of 10, 2 sold and a limit of 6, this gives 10 * 4 - 4 * 6 = 16, so the
    // stock lasts longer.
    return rows.number(row, "xssl") * weeks - qMax(rows.number(row, "sl"), weeks) * limit;
}

void keepMarked(Rows &rows, int examined, const QString &mark, const std::function<bool(int row)> &deserves)
{
    for (int row = 0; row < examined; ++row) {
        if (deserves(row))
            rows.set(row, "spbh", mark);
    }
    // Rows that were not examined have no mark, so the filter drops them too.
    rows.setFilter({{"spbh", Condition::Equals, mark}});
}

} // namespace

void loadGoodsSales(Rows &rows, GoodsSales which, const Period &period)
{
    Select select("(select goods.*, 0 as gro_rate, '' as spbh from " + goodsSales(which) + " goods)");
    select.let(period.bounds());
    select.let({{"set", gs_cac_name}});
    select.load(rows, {});

    const QString rate = "gro_rate", profit = "gro_pro", base = which == GoodsSales::WithStock ? "xscb" : "xsje";
    for (int row = 0; row < rows.count(); ++row) {
        // A divisor of 0 leaves the rate at the 0 from the select.
        if (const Decimal divisor = rows.number(row, base); !divisor.isZero())
            rows.set(row, rate, rows.number(row, profit) * 100 / divisor);
    }
}

void classifyGoods(Rows &rows)
{
    const Decimal total = rows.sum("xsje");
    if (total.isZero())
        return;
    Decimal reached = 0;
    for (int row = 0; row < rows.count(); ++row) {
        reached += rows.number(row, "xsje");
        rows.set(row, "spbh", classOf(reached, total));
    }
}

int wholeWeeks(const Period &period)
{
    // Both end days count, so the 1st to the 14th makes 2 weeks and the 1st to the 13th only 1.
    return int((period.first.daysTo(period.last) + 1) / 7);
}

void keepSlowGoods(Rows &rows, const Period &period)
{
    keepMarked(rows, rows.count(), "滞销", [&](int row) { return coverBeyond(6, rows, row, period) > 0; });
}

bool keepShortGoods(Rows &rows, const Period &period)
{
    const bool isLong = rows.count() > 800;
    keepMarked(rows, isLong ? BestSellers : rows.count(), "缺货",
               [&](int row) { return coverBeyond(1, rows, row, period) < 0; });
    return isLong;
}
