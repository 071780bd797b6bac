#include "books/sales.h"

#include "books/kinds.h"
#include "runtime/data/wrongname.h"

namespace {

const QString UnionAll = QStringLiteral(" union all ");

QList<const DocumentKind *> salesKinds()
{
    return {&documentKind("销售"), &documentKind("销售退货")};
}

// Says where a key comes from. The header is "t", and its line or stock movement is "l".
QString sourceOf(const QString &key)
{
    if (key == "rq")
        return "substr(t.rq,1,10)";
    if (key == "spmc" || key == "mdmc")
        return "coalesce(l." + key + ",'')";
    if (key == "khmc" || key == "ywy")
        return "coalesce(t." + key + ",'')";
    throw WrongName("key of the sales", key);
}

// Selects from the rows that the period's documents have in a table. The cross join makes SQLite start with the
// headers, so that it reads nothing outside the period.
QString ofDocuments(const QString &values, const DocumentKind &kind, const QString &table)
{
    return "select " + values + " from " + kind.header + " t cross join " + table +
           " l where t.cac_name=:set and t.rq>=:from and t.rq<:to and l.cac_name=t.cac_name and l.bh=t.bh";
}

QString totals(const QStringList &columns)
{
    QStringList result;
    for (const QString &column : columns)
        result << total(column) + " as " + column;
    return result.join(',');
}

QStringList keysOf(GoodsSales which)
{
    switch (which) {
    case GoodsSales::PerSalesman:
        return {"ywy", "spmc"};
    case GoodsSales::PerWarehouse:
        return {"mdmc", "spmc"};
    case GoodsSales::PerClient:
        return {"khmc", "spmc"};
    default:
        return {"spmc"};
    }
}

} // namespace

// A line's own "xscb" is the cost of one unit. The posting has multiplied it out, so the cost comes from stock_log.
QString salesBy(const QStringList &keys, bool unsoldGoods)
{
    QString named;
    for (const QString &key : keys)
        named += sourceOf(key) + " as " + key + ',';
    QStringList parts;
    for (const DocumentKind *kind : salesKinds()) {
        parts << ofDocuments(named + "l.xssl, l.zkje as xsje, l.xsje as undiscounted, 0 as xscb", *kind, kind->lines)
              << ofDocuments(named + "0, 0, 0, -l.jhje", *kind, "stock_log");
    }
    if (unsoldGoods)
        parts << "select spmc, 0, 0, 0, 0 from commod where cac_name=:set and spmc<>''";
    return "(select " + keys.join(',') + ',' + totals({"xssl", "xsje", "undiscounted", "xscb"}) + ',' + total("xsje") +
           '-' + total("xscb") + " as gro_pro from (" + parts.join(UnionAll) + ") parts group by " + keys.join(',') +
           ')';
}

QString salesPerDay()
{
    return "(select rq," + totals({"xssl", "xsje", "je_cha", "je_sum", "je_income"}) +
           " from (select rq, xssl, undiscounted as xsje, gro_pro as je_cha, 0 as je_sum, 0 as je_income from " +
           salesBy({"rq"}) + " sold union all select substr(rq,1,10), 0, 0, 0, je_sum, ready_money from " +
           salesDocuments() + " headers where " + OfThePeriod + ") days group by rq)";
}

QString salesDocuments()
{
    QStringList parts;
    for (const DocumentKind *kind : salesKinds()) {
        parts << "select cac_name, rq, bh, '" + kind->name +
                     "' as types, khmc, je_sum, ready_money, ywy, empname, demo from " + kind->header;
    }
    return '(' + parts.join(UnionAll) + ')';
}

QString goodsSales(GoodsSales which)
{
    const QString movements = " from stock_log s where s.cac_name=:set and s.spmc=g.spmc";
    QString values = "g.*";
    if (which == GoodsSales::WithSupplier) {
        // The last purchase goes by day and number, because an amendment changes the time. Only those of the last
        // day are sorted. Ordered by the number alone, SQLite would take the slower index on numbers.
        const QString purchases = movements + " and s.types='进货' and s.rq<:to";
        values += ", (select s.khmc" + purchases + " and s.rq>=(select substr(max(s.rq),1,10)" + purchases +
                  ") order by substr(s.rq,1,10), s.bh desc limit 1) as khmc";
    } else if (which == GoodsSales::WithStock) {
        values =
            "g.spmc, g.xsje, g.xscb, g.gro_pro, g.xssl as sl, (select " + total("s.jhsl") + movements + ") as xssl";
    }
    const bool listsAll =
        which == GoodsSales::All || which == GoodsSales::WithSupplier || which == GoodsSales::WithStock;
    // The catalogue may hold a name twice, and a join by name would then double the sales.
    return "(select " + values + ", c.splb, c.ggxh, c.spdw from " + salesBy(keysOf(which), listsAll) +
           " g left join commod c on c.id=(select min(id) from commod where cac_name=:set and spmc=g.spmc))";
}
