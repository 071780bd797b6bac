/*
 * Describes lists of goods, parties, barcodes and prices to choose(), which answers the record
 * that was picked, or nothing. The two catalogue finders search by a pattern, read only the
 * columns they show and then fetch the whole row by its id. The other three take the exact name of
 * the goods and read whole rows at once, so they need no second query.
 */
#include "temp/finders.h"

#include "books/columns.h"
#include "books/session.h"
#include "frames/lists/chooser.h"

namespace {

// What a finder's list shows of the catalogue rows whose name matches.
QString finding(const QString &table, const QString &name, const QList<Column> &shown)
{
    // The id isn't among the shown columns, but wholeRow needs it. For the columns khmc and tel
    // the query begins "select id,khmc,tel from clientml".
    QStringList read = {"id"};
    for (const Column &column : shown)
        read << column.name;
    return "select " + read.join(',') + " from " + table + " where cac_name=? and " + database().contains(name) +
           " order by id";
}

std::optional<Record> wholeRow(const QString &table, const std::optional<Record> &chosen)
{
    // A list that was closed without a choice stays without an answer.
    if (!chosen)
        return {};
    return database().row("select * from " + table + " where id=?", {chosen->value("id")});
}

} // namespace

std::optional<Record> w_ware_stock_spmc_find(const Record &arguments)
{
    const QList<Column> shown = columns("spmc spbh ggxh spdw spys splb spsj1 spsj2 spsj3 spjj demo");
    // The cost price is hidden in the list only; the row that is fetched afterwards has all
    // columns.
    return wholeRow("commod",
                    choose({.name = "w_ware_stock_spmc_find",
                            .title = QStringLiteral("商品查询"),
                            .hint = QStringLiteral("提示：双击或按回车键选择商品，输入商品名称关键字可再次查询。"),
                            .columns = shown,
                            .query = finding("commod", "spmc", shown),
                            .sortedBy = {"spmc"},
                            .pattern = arguments.text("spmc"),
                            .hidden = costsHidden() ? QStringList("spjj") : QStringList()}));
}

std::optional<Record> w_gysml_find(const Record &arguments)
{
    const QList<Column> shown = columns("khmc flag linkman tel address demo");
    return wholeRow("clientml",
                    choose({.name = "w_gysml_find",
                            .title = QStringLiteral("客户查询"),
                            .hint = QStringLiteral("提示：双击或按回车键选择单位，输入单位名称关键字可再次查询。"),
                            .columns = shown,
                            .query = finding("clientml", "khmc", shown),
                            .sortedBy = {"khmc"},
                            .pattern = arguments.text("khmc")}));
}

std::optional<Record> w_ware_stock_sptm_find(const Record &arguments)
{
    // The pattern is compared with "=", so it has to be the full name without "%".
    return choose({.name = "w_ware_stock_sptm_find",
                   .title = QStringLiteral("选择条形码"),
                   .hint = QStringLiteral("提示：双击或按回车键选择条形码。"),
                   .columns = columns("sptm spmc spbh ggxh spdw spys"),
                   .query = "select * from commod_sptm where cac_name=? and spmc=? order by id",
                   .pattern = arguments.text("spmc"),
                   .current = arguments.text("sptm"),
                   .searches = false,
                   .opensEmpty = true});
}

std::optional<Record> w_commod_lsjchoose(const Record &arguments)
{
    std::optional<Record> goods =
        choose({.name = "w_commod_lsjchoose",
                .title = QStringLiteral("选择销售价格"),
                .hint = QStringLiteral("提示：双击零售价格、批发价格或促销价格，选择销售单价。"),
                .columns = columns("spmc ggxh spdw spsj1 spsj2 spsj3"),
                .query = "select * from commod where cac_name=? and spmc=? order by id",
                .pattern = arguments.text("spmc"),
                .searches = false,
                .enterPicks = false,
                .picking = {"spsj1", "spsj2", "spsj3"},
                .whenEmpty = QStringLiteral("商品目录中没有找到符合条件的商品信息！")});
    // "column" names the price that was picked. If it is "spsj2" and that price is 8.5, "spsj"
    // becomes 8.5; an empty price gives 0.
    if (goods)
        goods->set("spsj", goods->number(goods->text("column")).orZero());
    return goods;
}

// Only movements with a jhsl above 0 are listed, the latest date first. Those of one date come by
// falling id, and those without a date come last, since coalesce makes their date '', which sorts
// below any other text.
std::optional<Record> w_commod_cbjchoose(const Record &arguments)
{
    // Where costs are hidden the list doesn't open at all, and the caller gets the same answer as
    // after a cancelled choice.
    if (costsHidden())
        return {};
    // Transferred and returned goods came in before, at the price that is listed then. Ordered by a plain "rq",
    // SQLite would go through the movements of all goods.
    return choose({.name = "w_commod_cbjchoose",
                   .title = QStringLiteral("选择进货价格"),
                   .hint = QStringLiteral("提示：双击进货记录，选择进货价格。"),
                   .columns = columns("rq types khmc bh mdmc jhsl spjj"),
                   .query = "select * from stock_log where cac_name=? and spmc=? and jhsl>0 and "
                            "types not in ('库存调拨','销售退货') order by coalesce(rq,'') desc, id desc",
                   .pattern = arguments.text("spmc"),
                   .searches = false,
                   .enterPicks = false,
                   .whenEmpty = QStringLiteral("没有找到符合条件的进货记录！")});
}
