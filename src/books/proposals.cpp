#include "books/proposals.h"

#include "books/costing.h"
#include "books/materials.h"
#include "books/names.h"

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

// Free pieces and rebates are no price of a supplier's, but a price cut is one.
Record proposalForSupplier(const GoodsRules &rules, const Record &goods, const QString &party)
{
    const QString purchases = QStringLiteral("s.types='进货' and s.spjj>0 and m.zk<>0");
    const auto latest = [&](const QString &conditions) {
        return database().row(
            "select s.spjj, coalesce(m.zk,s.zk) zk from stock_log s left join ware_stock_mx m on m.cac_name=s.cac_name "
            "and m.bh=s.bh and m.idbh=s.idbh where s.cac_name=? and s.khmc=? and s.spmc=? and "
            "s.jhsl>0 and (" +
                conditions + ") order by s.bh desc, s.idbh desc limit 1",
            {gs_cac_name, party, goods.text("spmc")});
    };
    const auto purchase = latest(purchases), priced = latest(purchases + " or s.types='库存调价'");
    const Decimal price = (priced ? *priced : goods).number("spjj").orZero();
    auto discounted = purchase ? purchase : priced;
    if (!discounted) // They may be from the opening stock, which alone has no number.
        discounted = database().row("select zk from stock_log where cac_name=? and spmc=? and bh='' and spjj=? and "
                                    "zk<>0 order by idbh desc limit 1",
                                    {gs_cac_name, goods.text("spmc"), price});
    const Decimal zk = discounted ? discounted->number("zk") : Decimal();
    return {{rules.amounts.first().price, price}, {"zk", zk.isNull() ? Decimal(1) : zk}};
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
