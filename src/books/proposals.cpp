#include "books/proposals.h"

#include "books/costing.h"

namespace {

// These conditions narrow the sales that count.
const QString ToClient = QStringLiteral(" and s.khmc=?");
const QString Paid = QStringLiteral(" and m.spsj<>0 and m.zk<>0");

// Returns the line of the goods' latest sale that meets the conditions.
std::optional<Record> latestSale(const QString &spmc, const QString &conditions, const QVariantList &values = {})
{
    return database().row("select m.spsj, m.zk, m.xscb, m.mdmc from stock_log s join ware_sales_mx m on "
                          "m.cac_name=s.cac_name and m.bh=s.bh and m.idbh=s.idbh where s.cac_name=? and s.spmc=? and "
                          "s.types='销售'" +
                              conditions + " order by s.bh desc, s.idbh limit 1",
                          QVariantList{gs_cac_name, spmc} + values);
}

// Returns the warehouse from which the client's last three sales came, or "" if there were several. For a new client
// the latest sale to anybody counts.
QString warehouseOfClient(const QString &khmc)
{
    const auto warehouses = [](const QString &sales, const QVariantList &values) {
        return database().texts("select distinct mdmc from ware_sales_mx where cac_name=? and bh in (select bh from "
                                "ware_sales_title where " +
                                    sales + ") limit 2",
                                QVariantList{gs_cac_name} + values);
    };
    QStringList found = warehouses("cac_name=? and khmc=? order by rq desc, id desc limit 3", {gs_cac_name, khmc});
    if (found.isEmpty())
        found = warehouses("cac_name=? order by rq desc, id desc limit 1", {gs_cac_name});
    return found.size() == 1 ? found.first() : QString();
}

QString warehouseOfLatestSale(const QString &spmc)
{
    return database().text(
        "select mdmc from stock_log where cac_name=? and spmc=? and types='销售' order by bh desc limit 1",
        {gs_cac_name, spmc});
}

QString warehouseOfLatestMovement(const QString &spmc)
{
    // The subqueries need only the index on goods and number. Asked in one step, SQLite prefers the index of the
    // stock reports, and reads and sorts all movements of the goods.
    const QString mdmc = database().text(
        "select mdmc from stock_log where id in (select id from stock_log where cac_name=? and spmc=? and "
        "bh=(select max(bh) from stock_log where cac_name=? and spmc=?)) order by idbh, jhsl desc limit 1",
        {gs_cac_name, spmc, gs_cac_name, spmc});
    return mdmc.isEmpty() ? defaultWarehouse() : mdmc;
}

// Returns the warehouse of the goods' latest sale if that has any left, or else the one that has most.
QString warehouseInStock(const QString &spmc)
{
    const QStringList stocked =
        database().texts("select mdmc from stock_log where cac_name=? and spmc=? group by mdmc having sum(jhsl)>0 "
                         "order by sum(jhsl) desc, mdmc",
                         {gs_cac_name, spmc});
    if (stocked.size() < 2)
        return stocked.isEmpty() ? warehouseOfLatestMovement(spmc) : stocked.first();
    const QString latest = warehouseOfLatestSale(spmc);
    return stocked.contains(latest) ? latest : stocked.first();
}

// Goods that only the list of barcodes knows have no selling prices.
Decimal retailPrice(const Record &goods)
{
    return goods.has("spsj1") ? goods.number("spsj1").orZero() : 0;
}

// The customers at the counter are asked the retail price, if there is one.
bool isAskedRetailPrice(const QString &party, const Record &goods)
{
    return party == RetailClient && !retailPrice(goods).isZero();
}

Record proposalForRepair(const Record &goods)
{
    const QString spmc = goods.text("spmc");
    const auto sale = latestSale(spmc, Paid);
    return {{"spsj", sale ? sale->number("spsj") : retailPrice(goods)}, {"xscb", f_cbj_info(spmc)}};
}

Record proposalForReturn(const Record &goods, const QString &party)
{
    const QString spmc = goods.text("spmc");
    auto sale = latestSale(spmc, ToClient + Paid, {party});
    if (!sale) // The client may have got them for nothing.
        sale = latestSale(spmc, ToClient, {party});
    if (!sale)
        return {{"spsj", retailPrice(goods)}, {"xscb", goods.number("spjj").orZero()}, {"mdmc", usualWarehouse(spmc)}};
    const Decimal paid = sale->number("spsj") * sale->number("zk");
    return {{"spsj", isAskedRetailPrice(party, goods) ? retailPrice(goods) : paid},
            {"xscb", sale->number("xscb")},
            {"mdmc", sale->value("mdmc")}};
}

Decimal priceForSale(const Record &goods, const QString &party)
{
    if (isAskedRetailPrice(party, goods))
        return retailPrice(goods);
    const auto sale = latestSale(goods.text("spmc"), ToClient + Paid, {party});
    return sale ? sale->number("spsj") : retailPrice(goods);
}

// The goods' movements may be many, so one reading gives the stock and its part in the likeliest warehouse.
Record proposalForSale(const Record &goods, const QString &party)
{
    const QString spmc = goods.text("spmc"), ofClient = warehouseOfClient(party);
    const QString likeliest = ofClient.isEmpty() ? warehouseOfLatestSale(spmc) : ofClient;
    const auto stock = database().row("select " + total("jhsl") + " kcsl, " + total("case when mdmc=? then jhsl end") +
                                          " jhsl from stock_log where cac_name=? and spmc=?",
                                      {likeliest, gs_cac_name, spmc});
    return {{"spsj", priceForSale(goods, party)},
            {"xscb", unitCost(spmc, stock->number("kcsl"))},
            {"mdmc", stock->number("jhsl") > 0 ? likeliest : warehouseInStock(spmc)}};
}

} // namespace

QString defaultWarehouse()
{
    const QString name = QStringLiteral("仓库");
    const QString listed = database().text("select mdmc from mdmc_list where cac_name=? and mdmc<>'' "
                                           "order by case when mdmc=? then 0 else 1 end, id limit 1",
                                           {gs_cac_name, name});
    return listed.isEmpty() ? name : listed;
}

QString usualWarehouse(const QString &spmc)
{
    const QStringList warehouses = database().texts(
        "select distinct mdmc from stock_log where cac_name=? and spmc=? and mdmc<>'' limit 2", {gs_cac_name, spmc});
    return warehouses.size() == 1 ? warehouses.first() : defaultWarehouse();
}

Record proposalFor(const GoodsRules &rules, const Record &goods, const QString &party)
{
    switch (rules.price) {
    case GoodsRules::Purchase:
        return {{rules.amounts.first().price, goods.number("spjj").orZero()}};
    case GoodsRules::Client:
        return rules.movements.isEmpty() ? Record{{"spsj", priceForSale(goods, party)}} // a quotation
                                         : proposalForSale(goods, party);
    case GoodsRules::EarlierSale:
        return proposalForReturn(goods, party);
    case GoodsRules::LatestSale:
        return proposalForRepair(goods);
    }
    return {};
}
