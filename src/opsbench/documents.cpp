/*
 * Describes six kinds of document as data and registers a window for each. Every function returns
 * a DocumentForm with the columns, messages, hints and pickers of one kind, and
 * registerOtherDocuments() passes these on to the document frame. Columns are named in one string,
 * separated by spaces, and each column named under costs, required, hints or pickers also stands
 * in that form's columns. A form sets only what it needs, in the order in which DocumentForm
 * declares its members, as designated initializers demand; the rest keeps its defaults.
 */
#include "opsbench/documents.h"

#include "frames/documents/document.h"
#include "opsbench/w_ware_stock_modifyvalue_temp.h"
#include "opsbench/w_ware_stock_strcuct_ck.h"

namespace {

const QString CloseQuestion = QStringLiteral("您所修改的信息尚未保存数据，是否保存?");
const QString NoGoods = QStringLiteral("没有商品信息!");
// The two messages differ by the discount: this one goes with forms that don't require zk, the
// next with issue(), which does. A change to a form's required columns calls for a matching
// message.
const QString FiguresFault = QStringLiteral("行数量、价格信息不能空缺!");
const QString DiscountedFault = QStringLiteral("行数量、价格、折扣信息不能空缺!");
const QString PurchasePriceHint =
    QStringLiteral("提示：此栏填写商品进货价格，可以通过用户操作权限设置是否允许查询成本价。");
const QString LineHint = QStringLiteral(
    "提示：新商品名称、新分类名称、新颜色名称、新仓库名称等信息在栏目中直接填写，保存后可以自动更新至选项列表。"
    "输入关键字可快速查询。");

DocumentForm stocktaking()
{
    return {.types = "库存损益",
            .title = "库存损益",
            .columns = "spbh spmc flag tzsl spjj zk tzje zkje ggdw mdmc ggxh spys splb sptm",
            .costs = "spjj tzje zkje",
            .required = requiredFigures("spjj tzsl zk", "行数量、价格、折扣不能空缺!"),
            .missingLines = NoGoods,
            .lineHint = LineHint,
            .closeQuestion = CloseQuestion,
            .hints = {{"flag", "提示：选择库存调整方式。"}, {"spjj", PurchasePriceHint}},
            .pickers = {{"spjj", "w_commod_cbjchoose", "spjj"}},
            .dated = false,
            .keepsUnchanged = true,
            .hintName = "st_1"};
}

// Columns ending in 1 belong to the old purchase price and those ending in 2 to the new one, so
// each line carries both sides of the change.
DocumentForm repricing()
{
    // One text serves all three messages below, so the user reads the same whether the debt to the
    // supplier grew or shrank.
    const QString notice = "库存进价已更新，差价金额冲减应付帐款!";
    return {
        .types = "库存调价",
        .title = "库存调价",
        .columns = "spbh spmc sl spjj1 spjj2 zk je1 je2 zkje1 zkje2 ggdw mdmc ggxh spys splb sptm",
        .costs = "spjj1 spjj2 je1 je2 zkje1 zkje2",
        .required = requiredFigures("spjj1 spjj2 sl zk", "行价格、数量、折扣等不能空缺!"),
        .missingLines = NoGoods,
        .missingParty = "请先选择供货商!",
        .partyHint =
            "提示：新客户名称、新商品名称，新颜色名称、新仓库名称等信息在栏目中直接填写，保存后可以自动更新至选项列表。"
            "输入关键字可快速查询。",
        .partyCaption = "供货商",
        .debtGrew = notice,
        .debtShrank = notice,
        .notice = notice,
        .closeQuestion = CloseQuestion,
        .hints = {{"spjj1", "提示：此栏填写库存商品原进货价格，可以通过用户操作权限设置是否允许查询成本价。"},
                  {"spjj2", "提示：此栏填写库存商品新进货价格，可以通过用户操作权限设置是否允许查询成本价。"},
                  {"sl", "提示：此栏填写调价库存商品数量。"}},
        .pickers = {{"spjj1", "w_commod_cbjchoose", "spjj"}},
        .keepsUnchanged = true,
        .hintName = "st_1",
        .numberName = "st_2"};
}

// Quotes the selling price spsj and has no purchase price among its columns, so there are no cost
// columns to name.
DocumentForm quotation()
{
    return {.types = "报价单",
            .title = "商品报价",
            .columns = "spbh spmc xssl spsj xsje ggdw ggxh spys splb sptm",
            .costs = {},
            .required = requiredFigures("spsj xssl", FiguresFault),
            .missingParty = "先选择客户名称!",
            .partyCaption = "客户名称",
            .printQuestion = "是否打印报价单?",
            .reprintQuestion = "是否打印报价单?",
            .closeQuestion = CloseQuestion,
            .pickers = {{"sptm", "w_ware_stock_sptm_find", "sptm"}, {"spsj", "w_commod_lsjchoose", "spsj"}},
            .tabAddsLine = false,
            .tipTellsPrice = true,
            .showsWait = false,
            .hintName = "st_1"};
}

DocumentForm order()
{
    return {.types = "采购订单",
            .title = "采购订货",
            .columns = "spbh spmc jhsl spjj ysje ggdw ggxh spys splb sptm",
            .costs = "spjj ysje",
            .required = requiredFigures("spjj jhsl", FiguresFault),
            .missingParty = "先选择供货商!",
            .partyCaption = "供货商",
            .printQuestion = "是否打印采购订货单?",
            .reprintQuestion = "是否打印采购订货单?",
            .closeQuestion = CloseQuestion,
            .hints = {{"spjj", PurchasePriceHint}},
            .tabAddsLine = false,
            .showsWait = false,
            .hintName = "st_1"};
}

DocumentForm issue()
{
    return {.types = "领料出库",
            .title = "领料出库",
            .columns = "spbh spmc jhsl spjj zk ysje zkje ggdw mdmc ggxh spys splb sptm",
            .costs = "spjj ysje zkje",
            .required = requiredFigures("spjj jhsl zk", DiscountedFault),
            .lineHint = LineHint,
            .printQuestion = "是否打印领料出库单",
            .reprintQuestion = "是否重新打印领料出库单",
            .closeQuestion = CloseQuestion,
            .hints = {{"mdmc", "提示：此栏填写领料仓库，新仓库名称直接填写，保存后更新下拉选项表。"}},
            .pickers = {{"spjj", "w_commod_cbjchoose", "spjj"}},
            .hintName = "st_1"};
}

// Starts from issue() and replaces only the texts, so a change to the columns, costs, required
// figures or pickers there reaches this form too. The hints are replaced as a whole: one added to
// issue() would not appear here.
DocumentForm receipt()
{
    DocumentForm form = issue();
    form.types = form.title = "成品入库";
    form.printQuestion = "是否打印成品入库单";
    form.reprintQuestion = "是否重新打印成品入库单";
    form.hints = {{"mdmc", "提示：此栏填写成品入库仓库，新仓库名称直接填写，保存后更新下拉选项表。"}};
    return form;
}

} // namespace

void registerOtherDocuments()
{
    // These four make do with the general document window. The two below bring window classes of
    // their own, given as template arguments.
    for (const DocumentForm &form : {stocktaking(), quotation(), order(), receipt()})
        registerDocument(form);
    registerDocument<w_ware_stock_modifyvalue_temp>(repricing());
    registerDocument<w_ware_stock_strcuct_ck>(issue());
}
