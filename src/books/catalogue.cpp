#include "books/catalogue.h"

#include "books/costing.h"
#include "books/names.h"
#include "books/tables.h"

#include <algorithm>

namespace {

bool hasStockOfVariant(const Record &line)
{
    const Record variant = withAttributes(line);
    QVariantList values = {gs_cac_name, line.text("spmc")};
    for (const QString &attribute : Attributes)
        values << variant.text(attribute);
    return database().number("select " + total("jhsl") + " from stock_log where cac_name=? and spmc=? and " +
                                 Attributes.join("=? and ") + "=?",
                             values) > 0;
}

void addGoods(const GoodsRules &rules, const Record &line)
{
    Record goods = withAttributes(line);
    if (line.has("ggdw"))
        goods.set("spdw", line.value("ggdw"));
    if (!rules.learntPrice.isEmpty())
        goods.set("spjj", line.value(rules.learntPrice));
    for (const char *price : {"spjj", "spsj1", "spsj2", "spsj3", "kcslmin"})
        goods.set(price, goods.has(price) ? goods.number(price).orZero() : 0);
    store("commod", goods);
}

// Free goods give no price, and a rebate gives none to goods that have one. A re-pricing always gives its price.
bool replaces(const GoodsRules &rules, Decimal price, Decimal known)
{
    return price > 0 || (price < 0 && !(known > 0)) || (rules.reprices && !price.isNull());
}

// Goods that were ever paid for have the price of a purchase, and none from a receipt of finished goods.
bool givesPrice(const GoodsRules &rules, const QString &spmc)
{
    const QString paid = QStringLiteral("select 1 from ware_stock_mx where cac_name=? and spmc=? and spjj>0 limit 1");
    return !rules.learntPrice.isEmpty() &&
           !(rules.price == GoodsRules::Production && database().row(paid, {gs_cac_name, spmc}));
}

// Returns the price that the newest document gives by this rule, or null if none gives one. Of the two movements of a
// re-pricing the second has the new price.
Decimal newestPrice(const QString &spmc, Decimal known)
{
    QStringList giving = {OpeningStockKind}, repricing;
    for (const DocumentKind &kind : documentKinds()) {
        if (!kind.goods.repeatsPrice && givesPrice(kind.goods, spmc))
            (kind.goods.reprices ? repricing : giving) << kind.name;
    }
    const QString prices = " from stock_log where cac_name=? and spmc=? and (types in ('" + repricing.join("','") +
                           "') or (types in ('" + giving.join("','") + "') and spjj" + (known > 0 ? ">" : "<>") + "0))";
    return database().number("select spjj" + prices + " and rq>=(select substr(rq,1,10)" + prices +
                                 " order by rq desc limit 1) order by bh desc, idbh desc, id desc limit 1",
                             {gs_cac_name, spmc, gs_cac_name, spmc});
}

// Holds the prices that a document gave the same goods before and after it was changed. They are null if it gave none.
struct GivenPrices {
    Decimal before, now;
};

// Returns the price that the catalogue takes in place of the known one, or null if that stays.
Decimal priceToLearn(const GoodsRules &rules, const QString &spmc, Decimal known, GivenPrices given, bool isCorrection)
{
    if (!isCorrection)
        return replaces(rules, given.now, known) ? given.now : Decimal();
    if (!replaces(rules, given.before, known)) // It gave none before, but a later document may have given another.
        return newestPrice(spmc, known) == given.now ? given.now : Decimal();
    if (known != given.before) // Somebody has given another one since, in a document or in the catalogue.
        return {};
    return rules.repeatsPrice ? given.now : newestPrice(spmc, known);
}

void learnPrices(const GoodsRules &rules, const Records &lines, const std::optional<Records> &replaced)
{
    QMap<QString, GivenPrices> goods;
    const auto read = [&](const Record &line, Decimal &price) {
        if (const Decimal given = line.number(rules.learntPrice); replaces(rules, given, price))
            price = given;
    };
    for (const Record &line : replaced.value_or(Records()))
        read(line, goods[line.text("spmc")].before);
    for (const Record &line : lines)
        read(line, goods[line.text("spmc")].now);
    for (const auto &[spmc, given] : goods.asKeyValueRange()) {
        if (given.now.units() == given.before.units() || !givesPrice(rules, spmc))
            continue;
        const auto stored = goodsNamed(spmc);
        if (!stored)
            continue;
        const Decimal price = priceToLearn(rules, spmc, stored->number("spjj").orZero(), given, replaced.has_value());
        if (!price.isNull())
            database().run("update commod set spjj=? where cac_name=? and spmc=?", {price, gs_cac_name, spmc});
    }
}

} // namespace

Record withAttributes(Record line)
{
    for (const QString &column : Description) {
        if (line.has(column) && line.text(column).isEmpty())
            line.set(column, NoValue);
    }
    return line;
}

void catchUpWithCatalogue(Record &line, const QStringList &blanks)
{
    if (blanks.contains("xscb"))
        line.set("xscb", f_cbj_info(line.text("spmc")));
    const auto goods = goodsNamed(line.text("spmc"));
    if (!goods)
        return;
    Record described = line;
    for (const QString &column : blanks) {
        const QString source = column == "ggdw" ? "spdw" : column;
        if (goods->has(source) && !isNoName(goods->text(source)))
            described.set(column, goods->value(source));
    }
    if (!differences(described, line).isEmpty() && !hasStockOfVariant(line))
        line = described;
}

std::optional<Record> earlierVersion(const Record &line, const Records &stored)
{
    const qint64 id = line.has("id") ? line.integer("id") : 0;
    const auto found = std::ranges::find(stored, id, [](const Record &row) { return row.integer("id"); });
    if (found == stored.end() || found->text("spmc") != line.text("spmc"))
        return {};
    return *found;
}

void describeGoods(const QString &spmc, const Record &typed)
{
    const Record description = withAttributes(typed);
    if (!description.isEmpty())
        database().run("update commod set " + description.columns().join("=?,") + "=? where cac_name=? and spmc=?",
                       description.values() + QVariantList{gs_cac_name, spmc});
}

Records newGoods(const Records &lines, const std::optional<Records> &replaced)
{
    QStringList names;
    for (const Record &line : lines)
        names << line.text("spmc");
    QSet<QString> known = listedNames(Role::Goods, names);
    Records result;
    for (const Record &line : lines) {
        const QString spmc = line.text("spmc");
        // If an earlier version named them, somebody has deleted or renamed them since.
        if (known.contains(spmc) || (replaced && earlierVersion(line, *replaced)))
            continue;
        known << spmc;
        result << line;
    }
    return result;
}

void learnGoods(const GoodsRules &rules, const Records &lines, const std::optional<Records> &replaced)
{
    for (const Record &line : newGoods(lines, replaced))
        addGoods(rules, line);
    if (!rules.learntPrice.isEmpty())
        learnPrices(rules, lines, replaced);
}
