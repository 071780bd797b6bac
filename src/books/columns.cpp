/*
 * Looks up what the program knows about a database column by its name, and turns short text lists
 * into grid columns. One constant table holds the kind, caption, places, width, role and summing
 * of the names, and the first lookup builds a hash from it that later lookups share. The lookups
 * for captions, roles and kinds go through entryOf, so a name that the hash lacks ends in
 * WrongName instead of a default. The list parser starts from the looked-up column and then
 * changes what the signs around the name ask for. The comparison of records uses the kinds found
 * here to choose between comparing numbers and comparing text.
 */
#include "books/columns.h"

#include "books/session.h"
#include "runtime/data/wrongname.h"

#include <QRegularExpression>

namespace {

// The table fills this with designated initializers, which C++ accepts only in the order of
// declaration. Moving a field here therefore means reordering the rows that name it.
struct Entry {
    // One or more names that share the row, separated by exactly one space. The split keeps empty
    // parts, so a second space would register the empty text as a known column.
    const char *names;
    const char *caption;
    // This also decides how differences() compares the column. As Text, "1.5" and "1.50" are
    // different values, so quantities and amounts need Kind::Number.
    Kind kind = Kind::Text;
    // A row without places passes -1 on to Column, as the quantity kcsl does. Rows for amounts
    // mostly set 2.
    int places = -1;
    int width = 0;
    // Besides answering roleOf, the role sets isCode in column(), which is true for Role::Number
    // alone.
    Role role = Role::None;
    bool summed = false;
};

// In the table a bare Number is this kind. Role::Number is something else: it marks document
// numbers such as bh, whose kind stays Text.
constexpr Kind Number = Kind::Number;
constexpr int Price = Column::AtLeastTwo;

// A name should stand in one row only, since a later row silently replaces an earlier one in the
// hash. Names in the same row differ in nothing but the name itself: ggdw and spdw both get the
// caption 单位, width 6 and Role::Unit.
const Entry entries[] = {
    // goods
    {.names = "spmc", .caption = "商品名称", .width = 24, .role = Role::Goods},
    {.names = "spmcfl", .caption = "成品名称", .width = 24, .role = Role::Goods},
    {.names = "spbh", .caption = "货号", .width = 12},
    {.names = "sptm", .caption = "条形码", .width = 16},
    {.names = "splb", .caption = "分类", .width = 12, .role = Role::Category},
    {.names = "ggxh", .caption = "规格", .width = 12, .role = Role::Specification},
    {.names = "ggdw spdw", .caption = "单位", .width = 6, .role = Role::Unit},
    {.names = "spys", .caption = "颜色", .width = 8, .role = Role::Colour},
    {.names = "mdmc", .caption = "仓库", .width = 12, .role = Role::Warehouse},
    {.names = "mdmc1", .caption = "调出仓库", .width = 12, .role = Role::Warehouse},
    {.names = "mdmc2", .caption = "调入仓库", .width = 12, .role = Role::Warehouse},
    {.names = "spjj", .caption = "进货价", .kind = Number, .places = Price},
    {.names = "spjj1", .caption = "原进价", .kind = Number, .places = Price},
    {.names = "spjj2", .caption = "新进价", .kind = Number, .places = Price},
    {.names = "spsj", .caption = "单价", .kind = Number, .places = Price},
    {.names = "spsj1", .caption = "零售价格", .kind = Number, .places = Price},
    {.names = "spsj2", .caption = "批发价格", .kind = Number, .places = Price},
    {.names = "spsj3", .caption = "促销价格", .kind = Number, .places = Price},
    {.names = "xscb", .caption = "成本价", .kind = Number, .places = Price},
    {.names = "hsjj", .caption = "含税成本价", .kind = Number, .places = Price},
    {.names = "kcslmin", .caption = "最低库存", .kind = Number},
    {.names = "cbjflag", .caption = "成本核算", .width = 10},
    {.names = "je_sl", .caption = "备用数量", .kind = Number},
    {.names = "je_cha", .caption = "备用差额", .kind = Number},
    {.names = "je_je", .caption = "备用金额", .kind = Number},
    // quantities and amounts of lines
    {.names = "xssl jhsl dbsl tzsl sl", .caption = "数量", .kind = Number, .summed = true},
    {.names = "xsje ysje dbje tzje jhje je", .caption = "金额", .kind = Number, .places = 2, .summed = true},
    {.names = "zk", .caption = "折扣", .kind = Number},
    {.names = "zkje", .caption = "折后金额", .kind = Number, .places = 2, .summed = true},
    {.names = "je1", .caption = "原金额", .kind = Number, .places = 2, .summed = true},
    {.names = "je2", .caption = "新金额", .kind = Number, .places = 2, .summed = true},
    {.names = "zkje1", .caption = "原折后金额", .kind = Number, .places = 2, .summed = true},
    {.names = "zkje2", .caption = "新折后金额", .kind = Number, .places = 2, .summed = true},
    {.names = "spdemo", .caption = "备注", .width = 16},
    {.names = "waits", .caption = "待定成本", .kind = Number, .places = Price},
    // stock reports
    {.names = "kcsl", .caption = "库存数量", .kind = Number, .summed = true},
    {.names = "kcje", .caption = "库存金额", .kind = Number, .places = 2, .summed = true},
    {.names = "qcsl", .caption = "期初数量", .kind = Number, .summed = true},
    {.names = "insl", .caption = "入库数量", .kind = Number, .summed = true},
    {.names = "outsl", .caption = "出库数量", .kind = Number, .summed = true},
    {.names = "qmsl", .caption = "期末数量", .kind = Number, .summed = true},
    {.names = "qmje", .caption = "期末金额", .kind = Number, .places = 2, .summed = true},
    {.names = "flag1", .caption = "状态", .width = 8},
    {.names = "flag2", .caption = "库存提示", .width = 10},
    // documents
    {.names = "bh djbh", .caption = "单据编号", .width = 15, .role = Role::Number},
    {.names = "idbh", .caption = "序号", .kind = Kind::Integer, .width = 6},
    {.names = "rq", .caption = "日期", .kind = Kind::Moment},
    {.names = "rq_in", .caption = "收件日期", .kind = Kind::Moment},
    {.names = "rq_out", .caption = "取件日期", .kind = Kind::Moment},
    {.names = "types", .caption = "类型", .width = 10},
    {.names = "flag", .caption = "类别", .width = 10},
    {.names = "khmc", .caption = "单位名称", .width = 24, .role = Role::Party},
    {.names = "kh_info", .caption = "客户信息", .width = 24},
    {.names = "je_sum", .caption = "合计金额", .kind = Number, .places = 2, .summed = true},
    {.names = "account_rec", .caption = "应收付金额", .kind = Number, .places = 2, .summed = true},
    {.names = "ready_money", .caption = "实收付金额", .kind = Number, .places = 2, .summed = true},
    {.names = "money_je", .caption = "转存金额", .kind = Number, .places = 2, .summed = true},
    {.names = "money_char", .caption = "金额大写", .width = 28},
    {.names = "empname", .caption = "经办人", .width = 10},
    {.names = "ywy", .caption = "业务员", .width = 10},
    {.names = "bz demo", .caption = "备注", .width = 24},
    {.names = "itemmc bank", .caption = "帐户", .width = 12, .role = Role::Account},
    {.names = "account_out", .caption = "付款帐户", .width = 12, .role = Role::Account},
    {.names = "account_in", .caption = "收款帐户", .width = 12, .role = Role::Account},
    {.names = "in_ex_flag", .caption = "收支类别", .width = 8},
    {.names = "money_account", .caption = "期初余额", .kind = Number, .places = 2, .width = 16, .summed = true},
    {.names = "money_income compute_2",
     .caption = "收入金额",
     .kind = Number,
     .places = 2,
     .width = 16,
     .summed = true},
    {.names = "money_outlay compute_3",
     .caption = "支出金额",
     .kind = Number,
     .places = 2,
     .width = 16,
     .summed = true},
    {.names = "money_sum", .caption = "期末余额", .kind = Number, .places = 2, .width = 16, .summed = true},
    // the day book, the month book and other reports on money
    {.names = "je_sales money_xsje", .caption = "销售金额", .kind = Number, .places = 2, .summed = true},
    {.names = "je_stock money_jhje", .caption = "进货金额", .kind = Number, .places = 2, .summed = true},
    {.names = "income", .caption = "收款单金额", .kind = Number, .places = 2, .summed = true},
    {.names = "outlay", .caption = "付款单金额", .kind = Number, .places = 2, .summed = true},
    {.names = "je_sumin", .caption = "收入合计", .kind = Number, .places = 2, .summed = true},
    {.names = "je_sumout", .caption = "支出合计", .kind = Number, .places = 2, .summed = true},
    {.names = "xsje_ys", .caption = "销售未收", .kind = Number, .places = 2, .summed = true},
    {.names = "income_ys", .caption = "收款单未收", .kind = Number, .places = 2, .summed = true},
    {.names = "jhje_yf", .caption = "进货未付", .kind = Number, .places = 2, .summed = true},
    {.names = "outlay_yf", .caption = "付款单未付", .kind = Number, .places = 2, .summed = true},
    {.names = "je_qtsr money_qtsr", .caption = "其他收入", .kind = Number, .places = 2, .summed = true},
    {.names = "je_fy money_qtzc", .caption = "费用支出", .kind = Number, .places = 2, .summed = true},
    {.names = "je_cred money_cred cred_money", .caption = "应收款", .kind = Number, .places = 2, .summed = true},
    {.names = "je_debt money_debt debt_money", .caption = "应付款", .kind = Number, .places = 2, .summed = true},
    {.names = "money_ml money_cha", .caption = "销售毛利", .kind = Number, .places = 2, .summed = true},
    {.names = "je_day", .caption = "当日盈亏", .kind = Number, .places = 2, .summed = true},
    {.names = "je_qc", .caption = "期初资金", .kind = Number, .places = 2},
    {.names = "money_this", .caption = "本月", .kind = Number, .places = 2, .width = 16},
    {.names = "money_prev", .caption = "上月", .kind = Number, .places = 2, .width = 16},
    {.names = "money_all", .caption = "累计", .kind = Number, .places = 2, .width = 16},
    {.names = "item", .caption = "项目", .width = 16},
    // the reports on sales
    {.names = "je_income", .caption = "实收金额", .kind = Number, .places = 2, .summed = true},
    {.names = "gro_pro djsl", .caption = "毛利", .kind = Number, .places = 2, .summed = true},
    {.names = "gro_rate", .caption = "毛利率%", .kind = Number, .places = 2},
    // parties
    {.names = "address", .caption = "地址", .width = 28},
    {.names = "tel", .caption = "电话", .width = 14},
    {.names = "fax", .caption = "传真", .width = 14},
    {.names = "linkman", .caption = "联系人", .width = 10},
    {.names = "tax", .caption = "税号", .width = 18},
    // operators and account sets
    {.names = "empid", .caption = "操作员编号", .width = 12},
    {.names = "emppass", .caption = "密码"},
    {.names = "cac_name", .caption = "帐套", .width = 20},
    {.names = "dwmc", .caption = "公司名称", .width = 28},
    {.names = "logopath", .caption = "LOGO图片", .width = 32},
    // keys and counters
    {.names = "id", .caption = "主键", .kind = Kind::Integer},
    {.names = "fph_date", .caption = "编号日期"},
    {.names = "fph_seq", .caption = "流水号"},
    {.names = "last_bh", .caption = "最后编号"},
    // renamings
    {.names = "name_column", .caption = "名称栏目"},
    {.names = "old_name", .caption = "原名称"},
    {.names = "new_name", .caption = "新名称"},
    {.names = "attributes", .caption = "商品属性"},
    // repairs
    {.names = "emp1", .caption = "维修人", .width = 10},
    {.names = "emp2", .caption = "接待人", .width = 10},
    {.names = "spflag", .caption = "业务类型", .width = 10},
    {.names = "djflag", .caption = "状态", .width = 8},
    {.names = "je_dep", .caption = "备用金额", .kind = Number, .places = 2, .summed = true},
    {.names = "je_stuff", .caption = "材料费", .kind = Number, .places = 2, .summed = true},
    {.names = "je_man", .caption = "人工费", .kind = Number, .places = 2, .summed = true},
    {.names = "je_fc", .caption = "备用金额", .kind = Number, .places = 2, .summed = true},
};

// Maps each single name to its row. The values are plain pointers that nobody frees, so what they
// point to must last as long as the program.
const QHash<QString, const Entry *> &dictionary()
{
    // The lambda runs once, at the first lookup, and C++ makes other threads wait until it is
    // done. What rightColumns() returns at that moment stays in force until the program ends.
    static const QHash<QString, const Entry *> result = [] {
        QHash<QString, const Entry *> made;
        for (const Entry &entry : entries) {
            for (const QString &name : QString(entry.names).split(' '))
                made.insert(name, &entry);
        }
        // This must be static because the hash keeps its address after the lambda has returned.
        // All columns of rights share it and so have the same caption, kind Text and no role.
        static const Entry right = {.names = "", .caption = "权限"};
        // These come after the table, so a right with the name of a table column would take over
        // that name.
        for (const QString &name : rightColumns())
            made.insert(name, &right);
        return made;
    }();
    return result;
}

// Never returns null, so the callers use the result without a check. The match is exact, including
// upper and lower case.
const Entry *entryOf(const QString &name)
{
    const Entry *entry = dictionary().value(name);
    // The hash gives a null pointer for a name it doesn't have.
    if (!entry)
        throw WrongName("column", name);
    return entry;
}

} // namespace

// The result carries the name that was asked for, not the whole list of its row: "compute_2" keeps
// that name and gets the caption 收入金额, just as "money_income" does. Throws WrongName for an
// unknown name.
Column column(const QString &name)
{
    const Entry *entry = entryOf(name);
    return {.name = name,
            .caption = QString::fromUtf8(entry->caption),
            .kind = entry->kind,
            .places = entry->places,
            .width = entry->width,
            .summed = entry->summed,
            .isCode = entry->role == Role::Number,
            .scanned = name == u"sptm"};
}

Role roleOf(const QString &column)
{
    return entryOf(column)->role;
}

Kind kindOfColumn(const QString &column)
{
    return entryOf(column)->kind;
}

// The comparison goes one way: a column that only the other record has isn't reported. If record
// has spys "red" and mdmc "A", and other has spys "" and mdmc "A", the result holds just spys
// "red". The columns keep the order in which record lists them.
Record differences(const Record &record, const Record &other)
{
    const auto isShared = [&](const QString &name) {
        // A column that the other record lacks counts as different, even if its value here is
        // empty. This check comes before the lookup of the kind, so only columns that both records
        // have must be in the dictionary.
        if (!other.has(name))
            return false;
        // Only Kind::Number is compared as a number. Integers and moments are compared by their
        // text, so two spellings of the same moment differ.
        return kindOfColumn(name) == Kind::Number ? record.number(name).units() == other.number(name).units()
                                                  : record.text(name) == other.text(name);
    };
    Record result;
    for (const QString &name : record.columns()) {
        if (!isShared(name))
            result.set(name, record.value(name));
    }
    return result;
}

// An empty list of names gives no columns, and a repeated name gives a column each time. One wrong
// entry throws WrongName, and the caller gets none of the columns.
QList<Column> columns(const QString &names)
{
    // The groups are the minus, the name, one digit for the places, the plus or exclamation mark,
    // and the caption. "-xscb.2+=销售成本" gives "-", "xscb", "2", "+" and "销售成本". The signs count
    // only in this order, so "xscb+.2" doesn't match.
    static const QRegularExpression form(R"(^(-?)(\w+)(?:\.(\d))?([+!]?)(?:=(.+))?$)");
    QList<Column> result;
    // Spaces separate the entries, so a caption given here can't contain one.
    for (const QString &entry : names.split(' ', Qt::SkipEmptyParts)) {
        const QRegularExpressionMatch parts = form.match(entry);
        // An entry of another form, such as "xscb.12" with two digits or "khmc=" without a
        // caption, is looked up whole. It then normally ends in WrongName, which shows the entire
        // entry. Without a match the captures below are empty and change nothing.
        Column made = column(parts.hasMatch() ? parts.captured(2) : entry);
        made.hidden = !parts.captured(1).isEmpty();
        // The test is for an empty capture, not for zero, so ".0" does set the places to 0.
        if (!parts.captured(3).isEmpty())
            made.places = parts.captured(3).toInt();
        // Without a sign the dictionary decides. "xscb+" turns summing on for a column that has
        // none, and "jhje!" turns it off for one that has it.
        if (!parts.captured(4).isEmpty())
            made.summed = parts.captured(4) == "+";
        if (!parts.captured(5).isEmpty())
            made.caption = parts.captured(5);
        result << made;
    }
    return result;
}
