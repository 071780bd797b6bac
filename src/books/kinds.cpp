/*
 * Describes each kind of document as data: its tables, windows, rights and messages, and for goods
 * documents the rules for quantities, prices, ledgers and stock. makeKinds joins the two sets of
 * descriptions by the kind's name, and documentKinds keeps the result for the whole run. Other
 * code finds its tables and columns through these entries instead of naming them. countLine and
 * totalOf apply the rules to lines, and the functions at the end use the entries to look up stored
 * documents and whether they are settled.
 */
#include "books/kinds.h"

#include "books/tables.h"
#include "runtime/data/wrongname.h"

// clang-format off
static QHash<QString, GoodsRules> goodsRules()
{
    // Each entry names the column of an amount, the column of its price and whether the discount
    // applies. The order matters: fill in DocumentModel takes the price of the first entry, while
    // totalOf and the statements take the last one, so the discounted amount has to stay at the
    // end.
    const QList<LineAmount> selling = {{"xsje", "spsj"}, {"zkje", "spsj", true}};
    // The movements below name a warehouse column and a cost column, with -1 for goods that go
    // out. A transfer has two, out of mdmc1 and into mdmc2. A return has the same factor as the
    // document that it reverses, because countLine makes its quantity negative. A price adjustment
    // takes the goods out at spjj1 and puts them back at spjj2.
    const QList<LineAmount> buying = {{"ysje", "spjj"}, {"zkje", "spjj", true}};
    return {
        {"进货", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj"}}, .ledger = "report_debt",
                  .learntPrice = "spjj", .repeatsLine = true}},
        {"库存退货", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj"}}, .ledger = "report_debt",
                      .sign = GoodsRules::Returned, .price = GoodsRules::Supplier, .firstQuantity = -1}},
        {"销售", {.quantity = "xssl", .amounts = selling, .movements = {{"mdmc", "xscb", -1}}, .ledger = "report_cred",
                  .price = GoodsRules::Client, .repeatsLine = true, .notesBalance = true}},
        {"销售退货", {.quantity = "xssl", .amounts = selling, .movements = {{"mdmc", "xscb", -1}}, .ledger = "report_cred",
                      .sign = GoodsRules::Returned, .price = GoodsRules::ClientReturn, .firstQuantity = -1}},
        {"库存调拨", {.quantity = "dbsl", .amounts = {{"dbje", "spjj"}, {"zkje", "spjj", true}},
                      .movements = {{"mdmc1", "spjj", -1}, {"mdmc2", "spjj"}}, .learntPrice = "spjj", .repeatsPrice = true,
                      .firstQuantity = 0}},
        {"库存损益", {.quantity = "tzsl", .amounts = {{"tzje", "spjj"}, {"zkje", "spjj", true}},
                      .movements = {{"mdmc", "spjj"}}, .sign = GoodsRules::ByFlag, .percentages = false, .timed = false}},
        {"库存调价", {.quantity = "sl",
                      .amounts = {{"je1", "spjj1"}, {"je2", "spjj2"}, {"zkje1", "spjj1", true}, {"zkje2", "spjj2", true}},
                      .movements = {{"mdmc", "spjj1", -1}, {"mdmc", "spjj2"}}, .ledger = "report_debt",
                      .learntPrice = "spjj2", .reprices = true, .price = GoodsRules::Supplier, .percentages = false}},
        {"领料出库", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj", -1}},
                      .price = GoodsRules::Material}},
        {"成品入库", {.quantity = "jhsl", .amounts = buying, .movements = {{"mdmc", "spjj"}}, .learntPrice = "spjj",
                      .price = GoodsRules::Production}},
        {"报价单", {.quantity = "xssl", .amounts = {{"xsje", "spsj"}}, .totalColumn = "xsje", .price = GoodsRules::Client,
                    .learnsNames = false}},
        {"采购订单", {.quantity = "jhsl", .amounts = {{"ysje", "spjj"}}, .learnsNames = false}},
        {"维修", {.quantity = "sl", .amounts = {{"je", "spsj"}, {"zkje", "spsj", true}}, .movements = {{"mdmc", "xscb", -1}},
                  .totalColumn = "je_stuff", .moverColumn = "emp1", .price = GoodsRules::Repair, .learnsNames = false}},
    };
}
// clang-format on

static QList<DocumentKind> makeKinds()
{
    // The name joins a kind to its goods rules, while "types" lists what its rows may have in
    // their types column. A voucher kind covers five of these, and the others have one that equals
    // the name. No type may stand in two kinds, since documentKind takes the first match. A
    // transfer has no header and vouchers have no lines, so code that uses these tables must
    // expect an empty name.
    QList<DocumentKind> kinds = {
        {.name = "进货",
         .types = {"进货"},
         .window = "w_ware_stock",
         .amendWindow = "w_ware_stock_modify",
         .header = "ware_stock_title",
         .lines = "ware_stock_mx",
         .party = "供货商",
         .right = rt_purchase,
         .refusal = "您没有采购进货操作权限!",
         .paper = "进货单",
         .needsModifyRight = true},
        {.name = "库存退货",
         .types = {"库存退货"},
         .window = "w_ware_stock_reback",
         .amendWindow = "w_ware_stock_reback_modify",
         .header = "ware_stock_reback_title",
         .lines = "ware_stock_reback_mx",
         .party = "供货商",
         .right = rt_purchase_return,
         .refusal = "您没有库存退货操作权限!",
         .paper = "退货单",
         .needsModifyRight = true},
        {.name = "销售",
         .types = {"销售"},
         .window = "w_ware_sales",
         .amendWindow = "w_ware_sales_modify",
         .header = "ware_sales_title",
         .lines = "ware_sales_mx",
         .party = "客户",
         .right = rt_sales,
         .refusal = "您没有商品销售操作权限!",
         .paper = "销售单",
         .needsModifyRight = true},
        {.name = "销售退货",
         .types = {"销售退货"},
         .window = "w_ware_sales_reback",
         .amendWindow = "w_ware_sales_reback_modify",
         .header = "ware_sales_reback_title",
         .lines = "ware_sales_reback_mx",
         .party = "客户",
         .right = rt_sales_return,
         .refusal = "您没有顾客退货操作权限!",
         .paper = "退货单",
         .needsModifyRight = true},
        {.name = "库存调拨",
         .types = {"库存调拨"},
         .window = "w_ware_stock_remove",
         .amendWindow = "w_ware_stock_remove",
         .lines = "ware_stock_remove_mx",
         .right = rt_transfer,
         .refusal = "您没有库存调拨操作权限!",
         .paper = "调拨单"},
        {.name = "库存损益",
         .types = {"库存损益"},
         .window = "w_ware_stock_income_temp",
         .amendWindow = "w_ware_stock_income_temp",
         .header = "ware_stock_income_title",
         .lines = "ware_stock_income_mx",
         .right = rt_stock_adjust,
         .refusal = "您没有库存损益调整操作权限!",
         .paper = "库存损益调整单",
         .deleted = "单据删除成功!"},
        {.name = "库存调价",
         .types = {"库存调价"},
         .window = "w_ware_stock_modifyvalue_temp",
         .amendWindow = "w_ware_stock_modifyvalue_temp",
         .header = "ware_stock_modifyvalue_title",
         .lines = "ware_stock_modifyvalue_mx",
         .party = "供货商",
         .right = rt_price_adjust,
         .refusal = "您没有库存调价操作权限!",
         .paper = "库存调价单",
         .deleted = "单据删除成功!"},
        {.name = "领料出库",
         .types = {"领料出库"},
         .window = "w_ware_stock_strcuct_ck",
         .amendWindow = "w_ware_stock_strcuct_ck",
         .header = "ware_stock_struct_ck_title",
         .lines = "ware_stock_struct_ck_mx",
         .right = rt_production,
         .refusal = "您没有领料加工操作权限!",
         .paper = "领料出库单",
         .deleted = "单据删除成功!"},
        {.name = "成品入库",
         .types = {"成品入库"},
         .window = "w_ware_stock_strcuct_rk",
         .amendWindow = "w_ware_stock_strcuct_rk",
         .header = "ware_stock_struct_rk_title",
         .lines = "ware_stock_struct_rk_mx",
         .right = rt_production,
         .refusal = "您没有领料加工操作权限!",
         .paper = "成品入库单",
         .deleted = "单据删除成功!"},
        {.name = "报价单",
         .types = {"报价单"},
         .window = "w_ware_sales_temp",
         .amendWindow = "w_ware_sales_temp_modify",
         .header = "ware_sales_temp_title",
         .lines = "ware_sales_temp_mx",
         .party = "客户",
         .right = rt_quotation,
         .refusal = "您没有报价单操作权限!",
         .paper = "报价单",
         .deleted = "删除成功!"},
        {.name = "采购订单",
         .types = {"采购订单"},
         .window = "w_ware_stock_temp",
         .amendWindow = "w_ware_stock_temp_modify",
         .header = "ware_stock_temp_title",
         .lines = "ware_stock_temp_mx",
         .party = "供货商",
         .right = rt_purchase_order,
         .refusal = "您没有采购订单操作权限!",
         .paper = "采购订单",
         .deleted = "删除成功!"},
        {.name = "营业收入",
         .types = {"营业收入", "其他收入", "收回欠款", "预收货款", "借入款项"},
         .window = "w_kestrin_income",
         .amendWindow = "w_kestrin_income",
         .header = "income_outlay",
         .party = "客户",
         .right = rt_cash_in,
         .refusal = "您没有现金收入操作权限!",
         .paper = "单据",
         .needsModifyRight = true},
        {.name = "营业费用",
         .types = {"营业费用", "其他费用", "支付欠款", "预付货款", "借出款项"},
         .window = "w_kestrin_outlay",
         .amendWindow = "w_kestrin_outlay",
         .header = "income_outlay",
         .party = "供货商",
         .right = rt_cash_out,
         .refusal = "您没有现金支出操作权限!",
         .paper = "单据",
         .needsModifyRight = true},
        {.name = "存款取款",
         .types = {"存款取款"},
         .window = "w_account_inout",
         .amendWindow = "w_account_inout",
         .header = "account_inout",
         .right = rt_account_transfer,
         .refusal = "您没有账户转存操作权限!",
         .paper = "转存单"},
        {.name = "维修",
         .types = {"维修"},
         .window = "w_repair_temp",
         .amendWindow = "w_repair_temp",
         .header = "repair_title",
         .lines = "repair_mx",
         .party = "客户",
         .right = rt_repair,
         .refusal = "您没有维修业务操作权限!",
         .paper = "维修单",
         .moreLines = {"repair_man"},
         .settlement = Settlement{"djflag", "取机", "维修单 %1 已经取机"}},
    };
    // A name without an entry gets default rules. The vouchers and 存款取款 rely on that, but a
    // misspelt name would pass just as quietly.
    const QHash<QString, GoodsRules> rules = goodsRules();
    for (DocumentKind &kind : kinds)
        kind.goods = rules.value(kind.name);
    return kinds;
}

void countLine(const GoodsRules &rules, Record &line)
{
    Decimal quantity = line.number(rules.quantity);
    // Whatever sign was typed, a return gets a negative quantity and positive prices. Three pieces
    // at 20 with the factor 0.9 become -3, with the amounts -60 and -54. Counting the line again
    // changes nothing, so recompute may run as often as it likes.
    if (rules.sign == GoodsRules::Returned) {
        quantity = -quantity.abs();
        for (const LineAmount &amount : rules.amounts)
            line.set(amount.price, line.number(amount.price).abs());
        // Unlike the price, the cost of a return is negative in its line. renewWaitingCosts writes
        // it with the same sign.
        if (line.has("xscb"))
            line.set("xscb", -line.number("xscb").abs());
    } else if (rules.sign == GoodsRules::ByFlag) {
        // The flag decides here and not the typed sign: 4 pieces with a loss become -4, and at a
        // price of 5 and without a discount that makes -20. Any flag other than Gain counts as a
        // loss. For the remaining kinds, the quantity stays as typed, so a minus gives negative
        // amounts.
        quantity = line.text("flag") == Gain ? quantity.abs() : -quantity.abs();
    }
    line.set(rules.quantity, quantity);
    // All amounts share one quantity but may have different prices. A price adjustment of 5 pieces
    // from 10 to 12 with zk 1 gives 50 and 60, both plain and discounted.
    for (const LineAmount &amount : rules.amounts) {
        const Decimal plain = line.number(amount.price) * quantity;
        const Decimal value = amount.discounted ? plain * line.number("zk") : plain;
        // The amount of a return stays negative even if the discount factor is negative.
        line.set(amount.column, rules.sign == GoodsRules::Returned ? -value.abs() : value);
    }
}

Decimal totalOf(const GoodsRules &rules, const Records &lines)
{
    // Only the last amount counts. For most goods documents that is the discounted one, for a
    // quotation the plain xsje, and for a price adjustment the value at the new price, not the
    // difference. Without lines the total is 0, but a kind without amounts must not be passed with
    // lines, since last() needs an entry.
    Decimal total = 0;
    for (const Record &line : lines)
        total += line.number(rules.amounts.last().column);
    return total;
}

const QList<DocumentKind> &documentKinds()
{
    // The list is built at the first call and then stays unchanged. Callers keep references and
    // pointers to its entries, as DocumentModel does with its kind, so it must not be copied or
    // altered at run time.
    static const QList<DocumentKind> kinds = makeKinds();
    return kinds;
}

QStringList DocumentKind::tables() const
{
    // The additional tables come first, then the header, then the lines. A repair gives
    // repair_man, repair_title and repair_mx, and a transfer gives only its table of lines.
    QStringList result = moreLines;
    for (const QString &table : {header, lines}) {
        if (!table.isEmpty())
            result << table;
    }
    return result;
}

bool DocumentKind::headerHas(const QString &column) const
{
    // The test for an empty name comes first, so no table is looked up for a kind without a
    // header.
    return !header.isEmpty() && table(header).columns.contains(column);
}

const DocumentKind &documentKind(const QString &types)
{
    // The argument is what a row has in types, not the name of a kind: 预收货款 leads to the kind
    // 营业收入. An unknown text throws, so the caller gets a valid reference or none at all.
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.types.contains(types))
            return kind;
    }
    throw WrongName("document kind", types);
}

qint64 storedVersion(const DocumentKind &kind, const QString &number)
{
    // A document without a header is recognised by its lines. It may have many of them, and the
    // smallest id makes one number of these.
    const Table &rows = table(kind.header.isEmpty() ? kind.lines : kind.header);
    return database().integer("select min(id) from " + rows.name + " where cac_name=? and " + rows.numberColumn() +
                                  "=?",
                              {gs_cac_name, number});
}

bool isStored(const DocumentKind &kind, const QString &number)
{
    // Ids start above 0, so 0 means that no row has this number in the current account set.
    return storedVersion(kind, number) != 0;
}

bool isSettled(const DocumentKind &kind, const QString &number)
{
    // Only repairs have a settlement so far, and all other kinds end here without a query.
    if (!kind.settlement)
        return false;
    const Records header = storedRows(kind.header, number);
    // A document that isn't stored counts as unsettled. A repair is settled once its djflag reads
    // 取机.
    return !header.isEmpty() && header.first().text(kind.settlement->column) == kind.settlement->text;
}

Records storedRows(const QString &name, const QString &number)
{
    // The table's name becomes part of the SQL and must be one that table() knows, while the
    // number is bound as a value. Without the order by id, the database could return the rows in
    // any order.
    return database().rows("select * from " + name + " where cac_name=? and " + table(name).numberColumn() +
                               "=? order by id",
                           {gs_cac_name, number});
}

void checkUnsettled(const DocumentKind &kind, const QString &number)
{
    // isSettled is true only for a kind with a settlement, so reading the refusal here needs no
    // further test. The message gets the document's number in place of its marker, and the
    // exception keeps the caller from going on.
    if (isSettled(kind, number))
        throw DatabaseError(kind.settlement->refusal.arg(number));
}
