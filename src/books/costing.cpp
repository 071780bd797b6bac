#include "books/costing.h"

#include "books/names.h"
#include "books/session.h"

namespace {

// What re-pricings took out of the stock: for each old price, the quantity that no longer has it.
class Repriced
{
public:
    void add(const Record &stockIn)
    {
        const Decimal old =
            database().number("select spjj from stock_log where cac_name=? and bh=? and idbh=? and jhsl<0",
                              {gs_cac_name, stockIn.value("bh"), stockIn.value("idbh")});
        m_quantities[old.units()] = m_quantities.value(old.units(), 0) + stockIn.number("jhsl");
    }

    // How much of an earlier stock-in still has its price.
    Decimal rest(Decimal jhsl, Decimal spjj)
    {
        const Decimal repriced = m_quantities.value(spjj.units(), 0);
        const Decimal taken = repriced < jhsl ? repriced : jhsl;
        m_quantities[spjj.units()] = repriced - taken;
        return jhsl - taken;
    }

private:
    QHash<qint64, Decimal> m_quantities;
};

// Goes through the stock-ins of a goods item, newest first, until told to stop. A transfer moves
// goods that came in before, so it is none. A re-pricing stands in for the stock-ins at its old price.
void eachStockIn(const QString &spmc, const std::function<bool(Decimal jhsl, Decimal spjj)> &take)
{
    constexpr int Batch = 32; // most walks end within the first few
    Repriced repriced;
    for (int done = 0;; done += Batch) {
        const Records batch =
            database().rows("select jhsl, spjj, types, bh, idbh from stock_log where cac_name=? and spmc=? and "
                            "jhsl>0 and types<>'库存调拨' order by rq desc, id desc limit ? offset ?",
                            {gs_cac_name, spmc, Batch, done});
        for (const Record &row : batch) {
            const Decimal spjj = row.number("spjj").orZero(), jhsl = repriced.rest(row.number("jhsl"), spjj);
            if (jhsl > 0 && !take(jhsl, spjj))
                return;
            if (row.text("types") == QStringLiteral("库存调价"))
                repriced.add(row);
        }
        if (batch.size() < Batch)
            return;
    }
}

Decimal cataloguePrice(const QString &spmc)
{
    const auto goods = goodsNamed(spmc);
    return goods ? goods->number("spjj").orZero() : 0;
}

} // namespace

Decimal partyBalance(const QString &ledger, const QString &khmc)
{
    return database().number("select " + total("ready_money") + " from " + ledger + " where cac_name=? and khmc=?",
                             {gs_cac_name, khmc});
}

Decimal stockOnHand(const QString &spmc, const QString &mdmc)
{
    QString sql = "select " + total("jhsl") + " from stock_log where cac_name=? and spmc=?";
    QVariantList values = {gs_cac_name, spmc};
    if (!mdmc.isEmpty()) {
        sql += " and mdmc=?";
        values << mdmc;
    }
    return database().number(sql, values);
}

Decimal stockValue(const QString &spmc, Decimal quantity)
{
    Decimal value = 0, left = quantity;
    if (!(quantity > 0))
        return value;
    eachStockIn(spmc, [&](Decimal jhsl, Decimal spjj) {
        value += (jhsl < left ? jhsl : left) * spjj;
        left -= jhsl;
        return left > 0;
    });
    return value;
}

Decimal f_cbj_info(const QString &spmc)
{
    const Decimal stock = stockOnHand(spmc);
    return stock > 0 ? stockValue(spmc, stock) / stock : cataloguePrice(spmc);
}

Decimal f_cbj_ydjqpj(const QString &spmc, Decimal jhsl, Decimal spjj)
{
    const Decimal onHand = stockOnHand(spmc);
    const Decimal stock = onHand > 0 ? onHand : Decimal(0);
    const Decimal divisor = stock + jhsl;
    return divisor.isNull() || divisor.isZero() ? Decimal(0) : (stockValue(spmc, stock) + jhsl * spjj) / divisor;
}

Decimal f_cbj_jh(const QString &spmc)
{
    Decimal left = stockOnHand(spmc), price;
    if (!(left > 0))
        return 0;
    eachStockIn(spmc, [&](Decimal jhsl, Decimal spjj) {
        left -= jhsl;
        if (left < 0 || left.isZero())
            price = spjj;
        return price.isNull();
    });
    // Stock that came in otherwise has the catalogue's price.
    return price.isNull() ? cataloguePrice(spmc) : price;
}

std::optional<Record> lastSale(const QString &spmc, const QString &khmc)
{
    const QString bh =
        database().text("select bh from stock_log where cac_name=? and spmc=? and khmc=? and types='销售' "
                        "order by bh desc limit 1",
                        {gs_cac_name, spmc, khmc});
    if (bh.isEmpty())
        return {};
    return database().row(
        "select spsj, xscb from ware_sales_mx where cac_name=? and bh=? and spmc=? order by idbh limit 1",
        {gs_cac_name, bh, spmc});
}

QString lastWarehouse(const QString &spmc)
{
    const QString mdmc = database().text(
        "select mdmc from stock_log where cac_name=? and spmc=? order by bh desc, idbh, jhsl desc limit 1",
        {gs_cac_name, spmc});
    return mdmc.isEmpty() ? QStringLiteral("仓库") : mdmc;
}
