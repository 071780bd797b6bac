/*
 * Describes the goods documents as DocumentForm values: their columns, the figures a line must
 * have, the texts of the window and the pickers. One function builds the form for a new document.
 * Where amending differs, a second function takes that form and changes a few fields, so an edit
 * to the first reaches both. registerGoodsDocuments hands the forms over in such pairs. The
 * constants are built at program start, so it must not run from another file's static initializer.
 */
#include "docbench/documents.h"

#include "frames/documents/document.h"

namespace {

// Shared by the purchase and the amendment of a sale; a new sale words its message differently.
const QString FiguresFault = QStringLiteral("行数量、价格、折扣不能空缺!");
const QString ReturnFault = QStringLiteral("行退货价格、折扣信息不能空缺!");
const QString NoReturnFault = QStringLiteral("行退货数量不能空缺!");

const QString PickCostHint =
    QStringLiteral("提示：双击成本价栏选择进货价格，可以通过用户操作权限设置是否允许查询成本价。");
const QString PickPriceHint = QStringLiteral("提示：双击单价栏选择销售价格，可以在商品目录预先设置销售价格。");

const DocumentPicker Barcodes = {"sptm", "w_ware_stock_sptm_find", "sptm"};
const DocumentPicker SellingPrices = {"spsj", "w_commod_lsjchoose", "spsj"};
// Costs and PurchasePrices name the same window and differ in the column of the document: a sale
// keeps the cost in xscb, the others in spjj.
const DocumentPicker Costs = {"xscb", "w_commod_cbjchoose", "spjj"};
const DocumentPicker PurchasePrices = {"spjj", "w_commod_cbjchoose", "spjj"};

const QString Client = QStringLiteral("客户名称");
const QString Supplier = QStringLiteral("供货商");
const QString MissingClient = QStringLiteral("先选择客户名称!");
const QString MissingSupplier = QStringLiteral("先选择供货商!");

// The initializers must keep the order in which DocumentForm declares its fields. The debt here is
// the client's: of 100 due, 60 received adds 40 to it (debtGrew), while 120 received takes 20 off
// (debtShrank).
DocumentForm sale()
{
    return {.types = "销售",
            .title = "商品销售",
            .columns = "spbh spmc xssl spsj zk xsje zkje ggdw mdmc ggxh spys splb sptm xscb spdemo",
            .costs = "xscb",
            .required = requiredFigures("spsj xssl zk xscb", "行数量、价格、折扣不能为空缺!"),
            .missingParty = MissingClient,
            .partyCaption = Client,
            .amountCaption = "实收金额(&R)",
            .amountHint = "提示：填写实际收款金额，当实收金额小于应收金额时，差额部分计入应收款。",
            .debtGrew = "销售款未收取，已计入应收帐款!",
            .debtShrank = "收款有结余，结余金额冲减应收帐款!",
            .printQuestion = "是否打印销售单?",
            .reprintQuestion = "是否重新打印销售单",
            .hints = {{"xscb", PickCostHint}, {"spsj", PickPriceHint}},
            .pickers = {Barcodes, SellingPrices, Costs},
            .scansBarcodes = true,
            .continues = true};
}

// Requires the same four figures as a new sale; the texts for missing figures and a missing client
// are its own.
DocumentForm saleAmendment()
{
    DocumentForm form = sale();
    form.required = requiredFigures("spsj xssl zk xscb", FiguresFault);
    form.missingPartyForSave = "请选择客户单位!";
    return form;
}

// The columns are those of a sale, but the money goes to the client, so the debt moves the other
// way: of 100 to refund, 60 paid takes 40 off his debt (debtShrank), while 120 paid adds 20
// (debtGrew).
DocumentForm saleReturn()
{
    return {.types = "销售退货",
            .title = "销售退货",
            .columns = "spbh spmc xssl spsj zk xsje zkje ggdw mdmc ggxh spys splb sptm xscb spdemo",
            .costs = "xscb",
            .required = requiredFigures("xssl! spsj zk xscb", ReturnFault, NoReturnFault),
            .missingParty = MissingClient,
            .missingPartyForLine = "请先选择客户名称!",
            .partyCaption = Client,
            .amountCaption = "实付金额(&R)",
            .amountHint = "提示：填写实际付款金额，当实付金额小于应付金额，差额部分冲减应收款。",
            .debtGrew = "退货款有结余，结余金额计入应收帐款!",
            .debtShrank = "退货款未支付，已冲减应收帐款!",
            .printQuestion = "是否打印退货单?",
            .reprintQuestion = "是否打印退货单?",
            .hints = {{"xscb", PickCostHint}, {"spsj", PickPriceHint}},
            .pickers = {Barcodes, SellingPrices, Costs},
            .scansBarcodes = true,
            .continues = true};
}

DocumentForm saleReturnAmendment()
{
    DocumentForm form = saleReturn();
    form.amountHint = "提示：填写实际付款金额，当实付金额小于应付金额时，差额部分冲减应收款。";
    return form;
}

// The debt is now what is owed to the supplier: of 100 due, 60 paid adds 40 to it. Quantity, price
// and amount stand in jhsl, spjj and ysje, where a sale has xssl, spsj and xsje.
DocumentForm purchase()
{
    return {.types = "进货",
            .title = "采购进货",
            .columns = "spbh spmc jhsl spjj zk ysje zkje ggdw mdmc ggxh spys splb sptm spdemo",
            .costs = "spjj ysje",
            .required = requiredFigures("spjj jhsl zk", FiguresFault),
            .missingParty = MissingSupplier,
            .partyCaption = Supplier,
            .amountCaption = "实付金额(&R)",
            .amountHint = "提示：填写实际付款金额，当实付金额小于应付金额时，差额部分计入应付款。",
            .debtGrew = "进货款未支付，已计入应付帐款!",
            .debtShrank = "支付款有结余，结余金额冲减应付帐款!",
            .printQuestion = "是否打印采购进货单?",
            .reprintQuestion = "是否重新打印采购进货单?",
            .hints = {{"spjj", "提示：此栏填写商品进货价格，可以通过用户操作权限设置是否允许查询成本价。"}},
            .continues = true};
}

DocumentForm purchaseAmendment()
{
    DocumentForm form = purchase();
    form.hintsAtEveryLine = false;
    return form;
}

// Money comes back from the supplier: of 100 due, 60 received takes 40 off what is owed to him.
DocumentForm purchaseReturn()
{
    return {
        .types = "库存退货",
        .title = "进货退货",
        .columns = "spbh spmc jhsl spjj zk ysje zkje ggdw mdmc ggxh spys splb sptm spdemo",
        .costs = "spjj ysje",
        .required = requiredFigures("spjj jhsl! zk", ReturnFault, NoReturnFault),
        .missingParty = MissingSupplier,
        .partyHint =
            "提示：新客户名称、新商品名称，新颜色名称、新仓库名称等信息在栏目中直接填写，保存后可以自动更新至选项列表。"
            "输入关键字可快速查询。",
        .partyCaption = Supplier,
        .amountCaption = "实收金额(&R)",
        .amountHint = "提示：填写实际收款金额，当实收金额小于应收金额时，差额部分冲减应付款。",
        .debtGrew = "退货款有结余，结余金额计入应付帐款!",
        .debtShrank = "退货款未收取，已冲减应付帐款!",
        .noticeTitle = "提示",
        .printQuestion = "是否打印退货单?",
        .reprintQuestion = "是否打印进货退货单?",
        .hints = {{"spjj", "提示：双击单价栏选择进货价格，可以通过用户操作权限设置是否允许查询成本价。"}},
        .pickers = {PurchasePrices},
        .continues = true};
}

DocumentForm purchaseReturnAmendment()
{
    DocumentForm form = purchaseReturn();
    form.partyHint = NewNamesHint;
    return form;
}

// No money changes hands, so there is no party, amount or debt text. Instead of one mdmc, a line
// has mdmc1, which the goods leave, and mdmc2, which they enter.
DocumentForm transfer()
{
    // The three figures share one message, while each warehouse has its own and is appended
    // separately.
    QList<RequiredField> required = requiredFigures("spjj dbsl zk", "行调拨数量、价格、折扣信息不能空缺!");
    required << RequiredField{"mdmc1", "行调出仓库不能空缺!"} << RequiredField{"mdmc2", "行调入仓库不能空缺!"};
    return {
        .types = "库存调拨",
        .title = "仓库调拨",
        .columns = "spbh spmc dbsl mdmc1 mdmc2 spjj zk dbje zkje ggdw ggxh spys splb sptm",
        .costs = "spjj dbje zkje",
        .required = required,
        .lineHint =
            "提示：新商品名称、新分类名称、新颜色名称、新仓库名称等信息在栏目中直接填写，保存后可以自动更新至选项列表。"
            "输入关键字可快速查询。",
        .printQuestion = "是否打印仓库调拨单",
        .reprintQuestion = "是否重新打印仓库调拨单",
        .hints =
            {{"mdmc1", "提示：此栏填写出货仓库，新仓库名称直接填写，保存后更新下拉选项表。"},
             {"mdmc2", "提示：此栏填写收货仓库，新仓库名称直接填写，保存后更新下拉选项表。"},
             {"spjj",
              "提示：此栏填写商品进货价格（双击单价栏可以选择进货价格），可以通过用户操作权限设置是否允许查询成本价。"}},
        .pickers = {PurchasePrices}};
}

} // namespace

void registerGoodsDocuments()
{
    registerDocument(sale(), saleAmendment());
    registerDocument(saleReturn(), saleReturnAmendment());
    registerDocument(purchase(), purchaseAmendment());
    registerDocument(purchaseReturn(), purchaseReturnAmendment());
    // A transfer is registered with a single form, without a variant for amending.
    registerDocument(transfer());
}
