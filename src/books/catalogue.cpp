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

// Tells whether a document of a later day or number has given the line's goods a price. A document that merely
// repeats the line's old price has given none.
bool isPricedLater(const Record &document, const Record &line, Decimal oldPrice)
{
    QStringList giving = {OpeningStockKind}, repeating;
    for (const DocumentKind &kind : documentKinds()) {
        if (!kind.goods.learntPrice.isEmpty())
            (kind.goods.repeatsPrice ? repeating : giving) << kind.name;
    }
    const QString day = line.value("rq").toString().left(10);
    QVariantList values = {gs_cac_name, line.text("spmc"), day, day, document.text("bh")};
    QString gives = "types in ('" + giving.join("','") + "') or types in ('" + repeating.join("','") + "')";
    if (!oldPrice.isNull()) {
        gives += " and spjj<>?";
        values << oldPrice;
    }
    return database().integer("select 1 from stock_log where cac_name=? and spmc=? and rq>=? and "
                              "(substr(rq,1,10)>? or bh>?) and (" +
                                  gives + ") limit 1",
                              values) > 0;
}

// Returns what a line says of its goods, under the catalogue's column names.
Record description(const GoodsRules &rules, const Record &line)
{
    Record result;
    for (const QString &attribute : Attributes) {
        if (line.has(attribute) && !line.text(attribute).isEmpty())
            result.set(attribute, line.value(attribute));
    }
    if (!rules.learntPrice.isEmpty())
        result.set("spjj", line.number(rules.learntPrice));
    return result;
}

void addGoods(const GoodsRules &rules, const Record &line)
{
    Record goods = description(rules, withAttributes(line));
    for (const char *price : {"spjj", "spsj1", "spsj2", "spsj3", "kcslmin"})
        goods.setDefaults({{price, line.has(price) ? line.number(price).orZero() : 0}});
    goods.set("spmc", line.value("spmc"));
    if (line.has("ggdw"))
        goods.set("spdw", line.value("ggdw"));
    goods.set("idbh", line.value("idbh"));
    store("commod", goods);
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

void learnGoods(const GoodsRules &rules, const Record &document, const Records &lines,
                const std::optional<Records> &replaced)
{
    for (const Record &line : lines) {
        const std::optional<Record> earlier = replaced ? earlierVersion(line, *replaced) : std::nullopt;
        Record learnt = description(rules, line);
        if (earlier)
            learnt = differences(learnt, description(rules, withAttributes(*earlier)));
        if (earlier && learnt.isEmpty())
            continue;
        const auto goods = goodsNamed(line.text("spmc"));
        if (!goods) {
            if (!earlier) // Otherwise somebody has deleted or renamed them since.
                addGoods(rules, line);
            continue;
        }
        if (replaced && learnt.has("spjj") &&
            isPricedLater(document, line, earlier ? earlier->number(rules.learntPrice) : Decimal()))
            learnt.set("spjj", goods->number("spjj"));
        learnt = differences(learnt, *goods);
        if (!learnt.isEmpty())
            database().run("update commod set " + learnt.columns().join("=?,") + "=? where cac_name=? and spmc=?",
                           learnt.values() + QVariantList{gs_cac_name, line.text("spmc")});
    }
}
