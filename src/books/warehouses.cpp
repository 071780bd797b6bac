#include "books/warehouses.h"

#include "books/costing.h"
#include "books/session.h"

#include <algorithm>

namespace {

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

} // namespace

QString defaultWarehouse()
{
    const QString name = QStringLiteral("仓库");
    const QString listed = database().text("select mdmc from mdmc_list where cac_name=? and mdmc<>'' "
                                           "order by case when mdmc=? then 0 else 1 end, id limit 1",
                                           {gs_cac_name, name});
    return listed.isEmpty() ? name : listed;
}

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

QString warehouseFor(const DocumentKind &kind, const QString &spmc, const LineContext &line)
{
    return kind.goods.sells() ? sourceFor(spmc, line).mdmc : warehouseForStock(kind, spmc, line);
}

QString onlyWarehouse(const QString &spmc)
{
    const QStringList warehouses = database().texts(
        "select distinct mdmc from stock_log where cac_name=? and spmc=? and mdmc<>'' limit 2", {gs_cac_name, spmc});
    return warehouses.size() == 1 ? warehouses.first() : defaultWarehouse();
}
