#include "system/w_spmc_modify.h"

#include "books/names.h"
#include "books/session.h"
#include "runtime/questions.h"
#include "system/goodscopies.h"

w_spmc_modify::w_spmc_modify()
    : ListEditor({.title = QStringLiteral("条形码"),
                  .table = "commod_sptm",
                  .columns = columns("spmc sptm spbh ggxh spys spdw splb spjj -idbh"),
                  .order = "coalesce(idbh,2147483647), id",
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

void w_spmc_modify::cellEdited(int row, const QString &)
{
    if (const auto goods = goodsNamed(rows().text(row, "spmc")))
        copyGoods(rows(), row, *goods);
}

void w_spmc_modify::enterPressed(int row, const QString &column)
{
    const QString spmc = rows().text(row, "spmc");
    if (column != "spmc" || goodsNamed(spmc))
        return;
    if (const auto goods = findGoods(spmc))
        copyGoods(rows(), row, *goods);
}

// Stores the list first; what its rows lack is filled in.
void w_spmc_modify::findRepeated()
{
    grid().acceptEdit();
    for (int row = 0; row < rows().count(); ++row) {
        for (const char *column : {"splb", "spbh", "spys", "ggxh", "spdw"}) {
            if (rows().text(row, column).isEmpty())
                rows().set(row, column, "--");
        }
        rows().set(row, "spjj", rows().number(row, "spjj").orZero());
    }
    if (!save())
        return;
    QHash<QString, int> times;
    for (int row = 0; row < rows().count(); ++row)
        ++times[rows().text(row, "sptm")];
    for (int row = 0; row < rows().count(); ++row) {
        const QString sptm = rows().text(row, "sptm");
        if (sptm.isEmpty() || times[sptm] < 2)
            continue;
        tell(QStringLiteral("条形码目录中  %1  存在重复条形码信息，请手工删除。").arg(sptm), QStringLiteral("提示"));
        return grid().go(row, "sptm");
    }
}
