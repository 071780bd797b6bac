#include "books/proposals.h"

#include "books/costing.h"
#include "books/materials.h"

#include <algorithm>

namespace {

// These conditions narrow the sales that count.
const QString ToClient = QStringLiteral(" and s.khmc=?");
const QString Paid = QStringLiteral(" and m.spsj<>0 and m.zk<>0");
const QString NotBelowCost = QStringLiteral(" and m.spsj*1.0*m.zk>=m.xscb*1000000.0"); // Whole numbers would overflow.

// Returns the line of the goods' latest sale that meets the conditions.
std::optional<Record> latestSale(const QString &spmc, const QString &conditions, const QVariantList &values = {})
{
    return database().row("select m.spsj, m.zk, m.xscb, m.mdmc, s.waits from stock_log s join ware_sales_mx m on "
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

// One large sale may have come from elsewhere. If the warehouse of the sale before it has too few for that, but some,
// the next sales come from there again.
QString warehouseOfLatestSale(const QString &spmc)
{
    const Records sales = database().rows(
        "select mdmc, jhsl from stock_log where cac_name=? and spmc=? and types='销售' order by bh desc limit 2",
        {gs_cac_name, spmc});
    if (sales.isEmpty())
        return {};
    const QString latest = sales.first().text("mdmc"), before = sales.last().text("mdmc");
    const Decimal left = latest == before ? Decimal(0) : stockOnHand(spmc, before);
    return left > 0 && left < -sales.first().number("jhsl") ? before : latest;
}

// The warehouses in which some goods have ever been, the fullest first. This reads all movements of the goods.
class Places
{
public:
    Places(const QString &spmc, const QString &types)
        : m_places(database().rows("select mdmc, " + total("jhsl") +
                                       " kcsl, max(case when types=? then bh end) bh from stock_log where cac_name=? "
                                       "and spmc=? and mdmc<>'' group by mdmc order by sum(jhsl) desc, mdmc",
                                   {types, gs_cac_name, spmc}))
    {
    }

    bool isEmpty() const { return m_places.isEmpty(); }
    bool has(const QString &mdmc) const { return find(mdmc) != m_places.end(); }
    Decimal stock(const QString &mdmc) const { return has(mdmc) ? find(mdmc)->number("kcsl") : Decimal(0); }
    // Returns the one that has most, and the second if that is the target of a transfer.
    QString fullest(const QString &target = {}) const
    {
        const bool isSecond = m_places.size() > 1 && m_places.first().text("mdmc") == target;
        return m_places[isSecond ? 1 : 0].text("mdmc");
    }
    QString latest() const // Returns the warehouse of the latest document of the kind, or "".
    {
        const auto place = std::ranges::max_element(m_places, {}, [](const Record &row) { return row.text("bh"); });
        return place->text("bh").isEmpty() ? QString() : place->text("mdmc");
    }

private:
    Records::const_iterator find(const QString &mdmc) const
    {
        return std::ranges::find(m_places, mdmc, [](const Record &row) { return row.text("mdmc"); });
    }

    const Records m_places;
};

QString warehouseForStock(const DocumentKind &kind, const QString &spmc, const LineContext &line)
{
    const Places places(spmc, kind.name);
    const QString usual = defaultWarehouse();
    if (places.isEmpty())
        return usual;
    const bool isTransfer = kind.goods.movements.first().warehouse != kind.goods.movements.last().warehouse;
    const QString fullest = places.fullest(line.target);
    for (const QString &mdmc : {line.warehouseAbove, isTransfer ? fullest : places.latest(), usual}) {
        if (places.has(mdmc) && mdmc != line.target)
            return mdmc;
    }
    return fullest;
}

// Says where a sale takes its goods, and how many there are in all warehouses.
struct Source {
    QString mdmc;
    Decimal kcsl;
};

// The goods' movements may be many, so one reading gives the stock and its part in the likeliest warehouse.
Source sourceFor(const QString &spmc, const LineContext &line)
{
    const QString ofClient = warehouseOfClient(line.party);
    const QString likeliest = ofClient.isEmpty() ? warehouseOfLatestSale(spmc) : ofClient;
    const auto stock = database().row("select " + total("jhsl") + " kcsl, " + total("case when mdmc=? then jhsl end") +
                                          " jhsl from stock_log where cac_name=? and spmc=?",
                                      {likeliest, gs_cac_name, spmc});
    const Decimal kcsl = stock->number("kcsl"), there = stock->number("jhsl");
    if (line.quantity < 0 && !line.warehouseAbove.isEmpty())
        return {line.warehouseAbove, kcsl};
    if (there > 0 && there >= line.quantity)
        return {likeliest, kcsl};

    const Places places(spmc, QStringLiteral("销售"));
    if (places.isEmpty())
        return {defaultWarehouse(), kcsl};
    const QString fullest = places.fullest(), latest = places.latest();
    if (!(places.stock(fullest) > 0))
        return {latest.isEmpty() ? fullest : latest, kcsl};
    const QString usual = there > 0 ? likeliest : places.stock(latest) > 0 ? latest : fullest;
    const bool movesOn = places.stock(usual) < line.quantity && places.stock(fullest) >= line.quantity;
    return {movesOn ? fullest : usual, kcsl};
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

Decimal priceForNewClient(const Record &goods)
{
    const Decimal retail = retailPrice(goods);
    // A free piece that was sold before the first purchase may have kept the cost 0.
    const QString counting = goods.number("spjj") > 0 ? NotBelowCost + Paid : NotBelowCost;
    const auto sale = retail.isZero() ? latestSale(goods.text("spmc"), counting) : std::nullopt;
    return sale ? sale->number("spsj") : retail;
}

Decimal priceForClient(const Record &goods, const QString &party)
{
    const QString spmc = goods.text("spmc");
    if (isAskedRetailPrice(party, goods))
        return retailPrice(goods);
    if (const auto sale = latestSale(spmc, ToClient + Paid, {party}))
        return sale->number("spsj");
    // Who always had them for nothing, such as a delivery, isn't asked what others pay.
    const bool hadThem = retailPrice(goods).isZero() && latestSale(spmc, ToClient, {party});
    return hadThem ? Decimal(0) : priceForNewClient(goods);
}

Record proposalForSale(const Record &goods, const LineContext &line)
{
    const QString spmc = goods.text("spmc");
    const Source source = sourceFor(spmc, line);
    return {{"spsj", priceForClient(goods, line.party)}, {"xscb", unitCost(spmc, source.kcsl)}, {"mdmc", source.mdmc}};
}

// Returns the only warehouse in which the goods have ever been, or else the default one.
QString onlyWarehouse(const QString &spmc)
{
    const QStringList warehouses = database().texts(
        "select distinct mdmc from stock_log where cac_name=? and spmc=? and mdmc<>'' limit 2", {gs_cac_name, spmc});
    return warehouses.size() == 1 ? warehouses.first() : defaultWarehouse();
}

// Returns the sale whose goods a client gives back. He may have got them for nothing.
std::optional<Record> saleOfReturn(const QString &spmc, const QString &party)
{
    const auto sale = latestSale(spmc, ToClient + Paid, {party});
    return sale ? sale : latestSale(spmc, ToClient, {party});
}

Record proposalForClientReturn(const Record &goods, const QString &party)
{
    const QString spmc = goods.text("spmc");
    const auto sale = saleOfReturn(spmc, party);
    if (!sale)
        return {{"spsj", priceForNewClient(goods)}, {"xscb", f_cbj_info(spmc)}, {"mdmc", onlyWarehouse(spmc)}};
    const Decimal paid = sale->number("spsj") * sale->number("zk");
    return {{"spsj", isAskedRetailPrice(party, goods) ? retailPrice(goods) : paid},
            {"xscb", sale->number("xscb")},
            {"mdmc", sale->value("mdmc")}};
}

std::optional<Record> openingPrice(const QString &spmc)
{
    return database().row("select spjj, zk from stock_log where cac_name=? and spmc=? and types=? and spjj>0 and zk<>0 "
                          "order by bh, idbh desc limit 1",
                          {gs_cac_name, spmc, OpeningStockKind});
}

// Free pieces and rebates are no price of a supplier's, but a price cut is one.
Record proposalForSupplier(const GoodsRules &rules, const Record &goods, const QString &party)
{
    const QString purchases = QStringLiteral("s.types='进货' and s.spjj>0 and m.zk<>0");
    const auto latest = [&](const QString &conditions) {
        return database().row("select s.spjj, m.zk from stock_log s left join ware_stock_mx m on m.cac_name=s.cac_name "
                              "and m.bh=s.bh and m.idbh=s.idbh where s.cac_name=? and s.khmc=? and s.spmc=? and "
                              "s.jhsl>0 and (" +
                                  conditions + ") order by s.bh desc, s.idbh desc limit 1",
                              {gs_cac_name, party, goods.text("spmc")});
    };
    auto purchase = latest(purchases);
    if (!purchase) // He sold them before the books began.
        purchase = openingPrice(goods.text("spmc"));
    const auto cut = latest(purchases + " or s.types='库存调价'");
    const Record &priced = cut ? *cut : purchase ? *purchase : goods;
    return {{rules.amounts.first().price, priced.number("spjj").orZero()},
            {"zk", purchase ? purchase->number("zk") : Decimal(1)}};
}

Decimal costOfProduction(const QString &spmc)
{
    if (const Records materials = materialsFor(spmc, 1); !materials.isEmpty())
        return costOf(materials);
    const auto receipt = database().row(
        "select spjj from ware_stock_struct_rk_mx where cac_name=? and spmc=? order by bh desc, idbh desc limit 1",
        {gs_cac_name, spmc});
    return receipt ? receipt->number("spjj").orZero() : costOfOneMore(spmc);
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

QString warehouseFor(const DocumentKind &kind, const QString &spmc, const LineContext &line)
{
    return kind.goods.sells() ? sourceFor(spmc, line).mdmc : warehouseForStock(kind, spmc, line);
}

Record proposalFor(const GoodsRules &rules, const Record &goods, const LineContext &line)
{
    switch (rules.price) {
    case GoodsRules::Catalogue:
        return {{rules.amounts.first().price, goods.number("spjj").orZero()}};
    case GoodsRules::Material:
        return {{rules.amounts.first().price, costOfOneMore(goods.text("spmc"))}};
    case GoodsRules::Supplier:
        return proposalForSupplier(rules, goods, line.party);
    case GoodsRules::Production:
        return {{"spjj", costOfProduction(goods.text("spmc"))}};
    case GoodsRules::Client:
        return rules.movements.isEmpty() ? Record{{"spsj", priceForClient(goods, line.party)}} // a quotation
                                         : proposalForSale(goods, line);
    case GoodsRules::ClientReturn:
        return proposalForClientReturn(goods, line.party);
    case GoodsRules::Repair:
        return {{"spsj", priceForNewClient(goods)}, {"xscb", f_cbj_info(goods.text("spmc"))}};
    }
    return {};
}

std::optional<Record> costOfReturn(const QString &spmc, const QString &party)
{
    const auto sale = saleOfReturn(spmc, party);
    return sale ? std::optional(Record{{"xscb", sale->value("xscb")}, {"waits", sale->value("waits")}}) : std::nullopt;
}
