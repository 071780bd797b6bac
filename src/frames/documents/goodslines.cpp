/*
 * Ties a grid of goods lines to the document model. An edited cell is first settled in the model,
 * then follow lets the model react to it with the current party, and the owner's callback comes
 * last, when the line is up to date. Enter on a partial name goes through the finder instead and
 * ends in the same callback. Grid and model are held by reference, so both must outlive this
 * object.
 */
#include "frames/documents/goodslines.h"

#include "books/names.h"
#include "runtime/controls/window.h"

static const QHash<QString, QString> ColumnHints = {
    {"splb", QStringLiteral("提示：选择分类可以筛选商品名称，新分类名称直接填写保存后更新下拉选项表。")},
    {"spmc", QStringLiteral(
                 "提示：建议商品名称由 品名+规格或货号 组成，规格、进货价、销售价有差异的同名商品应区分开商品名称。\r"
                 "输入商品名称关键字可快速查询，新商品名称直接填写，保存后更新下拉选项表。")},
    {"spbh", QStringLiteral("提示：如果使用货号开单功能，请保持货号唯一，一个货号只对应一个商品名称。")},
    {"ggdw", QStringLiteral("提示：此栏填写计量单位，新计量单位直接填写保存后更新下拉选项表。")},
    {"spys", QStringLiteral("提示：此栏填写外观颜色，新颜色名称直接填写。")},
    {"mdmc", QStringLiteral("提示：此栏填写仓库，新仓库名称直接填写保存后更新下拉选项表。")},
    {"ggxh", QStringLiteral("提示：此栏填写规格，新规格名称直接填写。")},
};

GoodsLines::GoodsLines(Grid &grid, DocumentModel &model, const std::function<void()> &changed,
                       const std::function<QString()> &party)
    : m_grid(grid), m_model(model), m_changed(changed), m_party(party)
{
    connect(&grid, &Grid::cellEdited, this, [this](int row, const QString &column) {
        m_model.settleEdit(row, column);
        follow(row, column);
    });
    connect(&grid, &Grid::cellRetyped, this, [this](int row, const QString &column) { m_model.confirm(row, column); });
    connect(&grid, &Grid::enterPressed, this, &GoodsLines::enter);
}

void GoodsLines::offerNames()
{
    for (const Column &column : m_grid.rows().columns()) {
        const Role role = roleOf(column.name);
        if (role == Role::Goods || role == Role::Unit || role == Role::Warehouse || role == Role::Category)
            m_grid.setChoices(column.name, namesOf(role));
    }
}

QString GoodsLines::hint(const QString &column)
{
    return ColumnHints.value(column);
}

void GoodsLines::follow(int row, const QString &column)
{
    // The list of names belongs to the whole column, not to one line, so it fits the category that
    // was handled last.
    if (column == "splb")
        m_grid.setChoices("spmc", goodsOfCategory(m_grid.rows().text(row, "splb")));
    m_model.follow(row, column, m_party());
    m_changed();
}

void GoodsLines::enter(int row, const QString &column, bool edited)
{
    if (!edited && column == "splb")
        follow(row, column); // The list of names may still be that of another line's category.
    const QString spmc = m_grid.rows().text(row, "spmc");
    const bool isOpen = spmc.isEmpty() || m_model.isTypedHere(row, "spmc"); // A copied name has its goods.
    // The finder opens only for an unfinished name. If the goods include "Green tea", typing "tea"
    // searches for "%tea%", while the whole name "Green tea" or a text that is part of no name
    // stays as typed.
    if (column != "spmc" || !isOpen || isName(Role::Goods, spmc) || !isPartOfName(Role::Goods, spmc))
        return;
    if (const auto goods = choose("w_ware_stock_spmc_find", {{"spmc", '%' + spmc + '%'}})) {
        m_model.fill(row, *goods, m_party());
        m_changed();
    }
}
