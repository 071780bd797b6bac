/*
 * Edits the barcodes in commod_sptm, each row tying a barcode in sptm to a goods name in spmc.
 * Only these two columns can be typed in; copyGoods brings the others from the goods that the name
 * leads to, after an edit or on Enter.
 */
#include "system/w_spmc_modify.h"

#include "books/names.h"
#include "books/session.h"
#include "runtime/controls/saving.h"
#include "system/goodscopies.h"

static QList<Column> barcodeColumns()
{
    QList<Column> result = columns("spmc sptm spbh ggxh spys spdw splb spjj -idbh");
    for (Column &column : result)
        column.readOnly = column.name != "spmc" && column.name != "sptm"; // the rest is the catalogue's
    return result;
}

w_spmc_modify::w_spmc_modify()
    : ListEditor({.title = QStringLiteral("条形码"),
                  .table = "commod_sptm",
                  .columns = barcodeColumns(),
                  .hint = QStringLiteral("输入商品名称关键字后按回车键可快速查询；一个条形码只对应一个商品名称。"),
                  .required = {{"spmc", QStringLiteral("行商品名称不能空缺!")}},
                  .hidden = costsHidden() ? QStringList("spjj") : QStringList(),
                  .closesWhenSaved = false})
{
    addButton("cb_5", QStringLiteral("检查重复(&R)"), [this] { findRepeated(); });
    grid().setChoices("spmc", namesOf(Role::Goods));
}

Record w_spmc_modify::newRow()
{
    return {{"spbh", "--"}, {"ggxh", "--"}, {"spys", "--"}, {"spdw", "--"}, {"splb", "--"}, {"spjj", Decimal(0)}};
}

void w_spmc_modify::cellEdited(int row, const QString &column)
{
    // An edit in either column copies the goods again, so typing a barcode also refreshes the rest
    // of its row.
    if (const auto goods = goodsNamed(rows().text(row, "spmc")))
        copyGoods(rows(), row, *goods);
    else if (column == "spmc") // A scan would bring the earlier goods' article number into a sale.
        rows().set(row, "spbh", "--");
}

void w_spmc_modify::enterPressed(int row, const QString &column)
{
    if (column != "spmc")
        return;
    const QString spmc = rows().text(row, "spmc");
    // A complete goods name is looked up directly, and other text goes to findGoods as a keyword.
    // If neither gives goods, the row stays as it is.
    if (const auto goods = isName(Role::Goods, spmc) ? goodsNamed(spmc) : findGoods(spmc))
        copyGoods(rows(), row, *goods);
}

// Stores the list first; what its rows lack is filled in.
void w_spmc_modify::findRepeated()
{
    const auto complete = [] {
        database().run(
            "update commod_sptm set spjj=coalesce(spjj,0), splb=coalesce(splb,'--'), spbh=coalesce(spbh,'--'), "
            "spys=coalesce(spys,'--'), ggxh=coalesce(ggxh,'--'), spdw=coalesce(spdw,'--') where cac_name=?",
            {gs_cac_name});
    };
    // The update runs only after the list is saved, and a failure of either ends the check. The
    // reload then brings the filled-in values into the rows.
    if (!save() || !trySave(complete))
        return;
    reload();
    pointOutRepeated("sptm", QStringLiteral("条形码目录中  %1  存在重复条形码信息，请手工删除。"));
}
