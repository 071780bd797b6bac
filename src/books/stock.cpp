#include "books/stock.h"

#include "books/costing.h"
#include "books/layers.h"
#include "books/session.h"
#include "runtime/data/select.h"
#include "runtime/data/values.h"

#include <algorithm>

// Every grouping here follows the leading columns of the stock ledger's widest index, which holds all that is read.

namespace {

Select ledger(const Conditions &conditions)
{
    Select select("stock_log");
    select.where({"cac_name", Condition::Equals, gs_cac_name});
    for (const Condition &condition : conditions)
        select.where(condition);
    return select;
}

// Returns no condition for an empty text.
Conditions narrowed(const QString &column, Condition::Test test, const QString &text)
{
    return text.isEmpty() ? Conditions() : Conditions{{column, test, text}};
}

// Joins some texts of a row into one key. A null counts as an empty text.
QString keyIn(const QSqlQuery &row, int first, int count)
{
    QString key = row.value(first).toString();
    if (count > 1)
        key.reserve(48); // Most keys then need no second allocation.
    for (int i = 1; i < count; ++i)
        key.append(QChar::Null).append(row.value(first + i).toString());
    return key;
}

Decimal figureIn(const QSqlQuery &row, int place)
{
    return numberIn(fromDatabase(row.value(place)), "jhsl");
}

// Reads the layers of all groups in one pass. An "order by" would lead SQLite to a much slower index.
QHash<QString, Layers> layersBy(const QString &keys, Select movements, const QString &isLayer)
{
    const int first = int(LayerColumns.count(',')) + 1, count = int(keys.count(',')) + 1;
    QHash<QString, Layers> layers;
    movements.where(isLayer);
    movements.read(LayerColumns + ',' + keys,
                   [&](const QSqlQuery &row) { layers[keyIn(row, first, count)] << layerIn(row); });
    return layers;
}

// Holds the days by which the age of a stock is judged, as they are stored.
struct Age {
    QString lastIssue, lastReceipt;

    void add(const Age &other)
    {
        lastIssue = std::max(lastIssue, other.lastIssue);
        lastReceipt = std::max(lastReceipt, other.lastReceipt);
    }
};

QString statusOf(Decimal quantity, const Age &age, QDate today)
{
    if (quantity < 0)
        return QStringLiteral("负库存");
    if (quantity.isZero())
        return {};
    const QString since = age.lastIssue.isEmpty() ? age.lastReceipt : age.lastIssue;
    const qint64 days = since.isEmpty() ? 0 : QDate::fromString(since.left(10), Qt::ISODate).daysTo(today);
    return days <= 30 ? QStringLiteral("正常") : days <= 60 ? QStringLiteral("滞销") : QStringLiteral("积压");
}

struct Holding {
    Decimal quantity = 0;
    Age age;
};

// Adds up the movements by their keys. A receipt counts for the age only if it meets the condition.
QHash<QString, Holding> holdingsBy(const QString &keys, Select movements, const QString &isReceipt)
{
    // Most rows are sales, which pass four comparisons faster than one "not in".
    const QString isIssue =
        "jhsl<0 and types<>'库存调拨' and types<>'库存调价' and types<>'库存损益' and types<>'库存退货'";
    const QString figures = total("jhsl") + ", max(case when " + isIssue + " then rq end)" +
                            ", max(case when jhsl>0 and types not in ('库存调价','期初库存') and " + isReceipt +
                            " then rq end), ";
    const int count = int(keys.count(',')) + 1;
    QHash<QString, Holding> holdings;
    movements.groupBy(keys);
    movements.read(figures + keys, [&](const QSqlQuery &row) {
        Holding &holding = holdings[keyIn(row, 3, count)];
        holding.quantity += figureIn(row, 0);
        holding.age.add({row.value(1).toString(), row.value(2).toString()});
    });
    return holdings;
}

struct Listed {
    QString splb;
    Decimal spjj, kcslmin;
};

// Of two catalogue rows with one name, the first counts, as it does for goodsNamed.
QHash<QString, Listed> catalogue()
{
    QHash<QString, Listed> result;
    for (const Record &goods : database().rows(
             "select spmc, splb, spjj, kcslmin from commod where cac_name=? order by id desc", {gs_cac_name}))
        result.insert(goods.text("spmc"), {goods.text("splb"), goods.number("spjj"), goods.number("kcslmin")});
    return result;
}

// Makes an empty row. Its copies share the names of the columns, which keeps a long list quick.
Record blankRow(const QString &names)
{
    Record row;
    for (const QString &name : names.split(','))
        row.set(name, {});
    return row;
}

Record rowWithKey(Record row, const QString &key)
{
    const QStringList names = row.columns(), texts = key.split(QChar::Null);
    for (int i = 0; i < texts.size(); ++i)
        row.set(names[i], texts[i]);
    return row;
}

// An item that lacks one of its keys is valued by the layers of its name.
bool lacksKey(const Record &item)
{
    static const QStringList keys = ItemKeys.split(',');
    return std::ranges::any_of(keys, [&](const QString &key) { return item.text(key).isEmpty(); });
}

} // namespace

Records stockByName(QDate today)
{
    const auto holdings = holdingsBy("spmc", ledger({}), "types<>'库存调拨'");
    auto layers = layersBy("spmc", ledger({}), LayersOfAllWarehouses);
    const auto listed = catalogue();

    const Record blank = blankRow("spmc,splb,sl,je,flag1,flag2");
    Records rows;
    for (const auto &[spmc, holding] : holdings.asKeyValueRange()) {
        const Listed goods = listed.value(spmc);
        Record row = rowWithKey(blank, spmc);
        row.set("splb", goods.splb);
        row.set("sl", holding.quantity);
        row.set("je", walkLayers(layers.take(spmc), holding.quantity).value);
        row.set("flag1", statusOf(holding.quantity, holding.age, today));
        row.set("flag2", holding.quantity > goods.kcslmin.orZero() ? QString() : QStringLiteral("库存不足"));
        rows << row;
    }
    return rows;
}

Records stockByItem(const WantedItems &wanted, QDate today)
{
    Conditions conditions = narrowed("spmc", Condition::Contains, wanted.partOfName);
    if (wanted.warehouse)
        conditions << Condition{"mdmc", Condition::Equals, *wanted.warehouse};
    // All variants of a name in a warehouse age together, so the unwanted ones are read too and dropped below.
    const auto holdings = holdingsBy(ItemKeys, ledger(conditions), "1=1");
    auto layers =
        layersBy(ItemKeys, ledger(conditions + narrowed("splb", Condition::Equals, wanted.category)), LayersOfAnItem);
    const auto listed = catalogue();

    const auto nameAndWarehouse = [](const QString &key) {
        return key.left(key.indexOf(QChar::Null)) + key.mid(key.lastIndexOf(QChar::Null));
    };
    QHash<QString, Age> ages;
    for (const auto &[key, holding] : holdings.asKeyValueRange())
        ages[nameAndWarehouse(key)].add(holding.age);

    const Record blank = blankRow(ItemKeys + ",sl,kcsl,je,kcje,flag1,spjj");
    Records rows;
    for (const auto &[key, holding] : holdings.asKeyValueRange()) {
        Record row = rowWithKey(blank, key);
        if ((!wanted.category.isEmpty() && row.text("splb") != wanted.category) ||
            !row.text("spbh").contains(wanted.partOfNumber, Qt::CaseInsensitive))
            continue;
        const QString spmc = row.text("spmc");
        const Decimal quantity = holding.quantity;
        const Decimal value = lacksKey(row) ? stockValue(spmc, quantity) : walkLayers(layers.take(key), quantity).value;
        row.set("sl", quantity);
        row.set("kcsl", quantity);
        row.set("je", value);
        row.set("kcje", value);
        row.set("flag1", statusOf(quantity, ages.value(nameAndWarehouse(key)), today));
        row.set("spjj", listed.value(spmc).spjj);
        rows << row;
    }
    return rows;
}

Decimal itemValue(const Record &item, Decimal quantity)
{
    const QString spmc = item.text("spmc");
    if (lacksKey(item))
        return stockValue(spmc, quantity);
    Conditions same;
    for (const QString &key : ItemKeys.split(','))
        same << Condition{key, Condition::Equals, item.text(key)};
    return walkLayers(layersBy("spmc", ledger(same), LayersOfAnItem).value(spmc), quantity).value;
}

Records stockMovements(const Period &period, const QString &warehouse, const QString &category)
{
    const QString keys = QStringLiteral("spmc,splb,spbh,ggxh");
    Select untilTheEnd = ledger(narrowed("splb", Condition::Equals, category));
    untilTheEnd.let(period.bounds());
    untilTheEnd.where("coalesce(rq,'')<:to"); // A plain "rq" would lead SQLite to the slower index on dates.

    struct Flow {
        Decimal in = 0, out = 0, closing = 0;
    };
    QHash<QString, Flow> flows;
    Select movements = untilTheEnd;
    if (!warehouse.isEmpty())
        movements.where({"mdmc", Condition::Equals, warehouse});
    movements.groupBy(keys);
    const QStringList figures = {total("case when rq>=:from and jhsl>0 then jhsl end"),
                                 total("case when rq>=:from and jhsl<0 then -jhsl end"), total("jhsl"), keys};
    movements.read(figures.join(','), [&](const QSqlQuery &row) {
        Flow &flow = flows[keyIn(row, 3, 4)];
        flow.in += figureIn(row, 0);
        flow.out += figureIn(row, 1);
        flow.closing += figureIn(row, 2);
    });

    auto layers = layersBy(keys, untilTheEnd, LayersOfAllWarehouses);

    const Record blank = blankRow(keys + ",qcsl,insl,outsl,qmsl,qmje");
    Records rows;
    for (const auto &[key, flow] : flows.asKeyValueRange()) {
        const Valuation valuation = walkLayers(layers.take(key), flow.closing);
        Record row = rowWithKey(blank, key);
        row.set("qcsl", flow.closing - flow.in + flow.out);
        row.set("insl", flow.in);
        row.set("outsl", flow.out);
        row.set("qmsl", flow.closing);
        row.set("qmje", flow.closing < 0 ? flow.closing * valuation.lastPrice.orZero() : valuation.value);
        rows << row;
    }
    return rows;
}

Records goodsTraded(const Period &period)
{
    const QString bought = QStringLiteral("jhsl, zkje as jhje, 0 as xssl, 0 as xsje");
    const QString sold = QStringLiteral("0, 0, xssl, zkje");
    const auto lines = [](const QString &figures, const QString &journal) {
        return "select spmc, coalesce(spbh,'') as spbh, splb, " + figures + ", 0 as qmsl, 1 as traded from " + journal +
               " where " + OfThePeriod;
    };
    const QStringList parts = {lines(bought, "ware_stock_log"), lines(bought, "ware_stock_reback_log"),
                               lines(sold, "ware_sales_log"), lines(sold, "ware_sales_reback_log"),
                               "select spmc, coalesce(spbh,''), null, 0, 0, 0, 0, " + total("jhsl") +
                                   ", 0 from stock_log where cac_name=:set and rq<:to group by spmc, splb, spbh"};
    QString figures;
    for (const QString name : {"jhsl", "jhje", "xssl", "xsje", "qmsl"})
        figures += ", " + total(name) + " as " + name;

    Select select("(select spmc, spbh, max(splb) as splb" + figures + " from (" + parts.join(" union all ") +
                  ") u group by spmc, spbh having max(traded)=1)");
    select.let(period.bounds());
    select.let({{"set", gs_cac_name}});
    return select.rows();
}
