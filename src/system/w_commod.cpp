/*
 * Sets up an editable list over the table commod, with columns that depend on the user's rights.
 * Saving and merging duplicates share write, which stores the rows and then learns the names in
 * them.
 */
#include "system/w_commod.h"

#include "books/names.h"
#include "books/session.h"
#include "runtime/controls/saving.h"
#include "system/duplicates.h"

static QList<Column> goodsColumns()
{
    QList<Column> result = columns("spmc spbh splb ggxh spys spdw spjj spsj1 spsj2 spsj3 kcslmin hsjj "
                                   "demo -idbh");
    // Position 0 is spmc in the string above. Another column put first would become read-only in
    // its place.
    result[0].readOnly = true;
    return result;
}

static QStringList hiddenColumns()
{
    QStringList hidden;
    if (costsHidden())
        hidden << "spjj";
    // This right restricts: whoever holds it doesn't see hsjj.
    if (may(rt_hide_tax_cost))
        hidden << "hsjj";
    return hidden;
}

w_commod::w_commod()
    : RecordList({.list = {.title = QStringLiteral("商品目录"),
                           .table = "commod",
                           .columns = goodsColumns(),
                           .hint = QStringLiteral(
                               "双击一行修改商品资料和条形码；删除和在表中所作的修改，使用【保存】按钮保存。"),
                           .hidden = hiddenColumns()},
                  .name = "spmc",
                  .editor = "w_spmc_temp",
                  .enter = "cb_1",
                  .change = "cb_7",
                  .remove = "cb_2",
                  .find = "cb_6",
                  .print = "cb_8"})
{
    addButton("cb_5", QStringLiteral("清理重名(&R)"), [this] { mergeDuplicates(); });
    grid().setChoices("splb", namesOf(Role::Category));
    grid().setChoices("spdw", namesOf(Role::Unit));
    grid().setChoices("ggxh", namesOf(Role::Specification));
}

void w_commod::write()
{
    RecordList::write();
    learnCatalogueNames();
}

void w_commod::mergeDuplicates()
{
    grid().acceptEdit();
    const auto merge = [this] {
        // Pending edits are stored first, because the merge gets no rows passed to it.
        write();
        mergeDuplicateGoods();
    };
    if (trySave(merge, QStringLiteral("保存失败!"), QStringLiteral("错误信息"),
                QStringLiteral("正在清理重复商品名称,请稍候.....")))
        reload();
    // Runs after a failed merge too, and names what is still repeated.
    pointOutRepeated("spmc", QStringLiteral("商品目录中  %1  存在同名的重复信息，请手工删除重复信息。"));
}
