#include "books/columns.h"

namespace {

struct Entry {
    const char *names;
    const char *caption;
    Kind kind = Kind::Text;
    int places = -1;
    int width = 0;
    Role role = Role::None;
};

constexpr Kind Number = Kind::Number;

const Entry entries[] = {
    // goods
    {"spmc", "商品名称", Kind::Text, -1, 24, Role::Goods},
    {"spmcfl", "成品名称", Kind::Text, -1, 24, Role::Goods},
    {"spbh", "货号", Kind::Text, -1, 12},
    {"sptm", "条形码", Kind::Text, -1, 16},
    {"splb", "分类", Kind::Text, -1, 12, Role::Category},
    {"ggxh", "规格", Kind::Text, -1, 12, Role::Specification},
    {"ggdw spdw", "单位", Kind::Text, -1, 6, Role::Unit},
    {"spys", "颜色", Kind::Text, -1, 8, Role::Colour},
    {"mdmc", "仓库", Kind::Text, -1, 12, Role::Warehouse},
    {"mdmc1", "调出仓库", Kind::Text, -1, 12, Role::Warehouse},
    {"mdmc2", "调入仓库", Kind::Text, -1, 12, Role::Warehouse},
    {"spjj", "进货价", Number},
    {"spjj1", "原进价", Number},
    {"spjj2", "新进价", Number},
    {"spsj", "单价", Number},
    {"spsj1", "零售价格", Number},
    {"spsj2", "批发价格", Number},
    {"spsj3", "促销价格", Number},
    {"xscb", "成本价", Number},
    {"hsjj", "含税成本价", Number},
    {"kcslmin", "最低库存", Number},
    {"cbjflag", "成本核算", Kind::Text, -1, 10},
    {"je_sl", "备用数量", Number},
    {"je_cha", "备用差额", Number},
    {"je_je", "备用金额", Number},
    // quantities and amounts of lines
    {"xssl jhsl dbsl tzsl sl", "数量", Number},
    {"xsje ysje dbje tzje jhje je", "金额", Number, 2},
    {"zk", "折扣", Number},
    {"zkje", "折后金额", Number, 2},
    {"je1", "原金额", Number, 2},
    {"je2", "新金额", Number, 2},
    {"zkje1", "原折后金额", Number, 2},
    {"zkje2", "新折后金额", Number, 2},
    {"spdemo", "备注", Kind::Text, -1, 16},
    // documents
    {"bh djbh", "单据编号", Kind::Text, -1, 15, Role::Number},
    {"idbh", "序号", Kind::Integer, -1, 6},
    {"rq", "日期", Kind::Moment},
    {"rq_in", "收件日期", Kind::Moment},
    {"rq_out", "取件日期", Kind::Moment},
    {"types", "类型", Kind::Text, -1, 10},
    {"flag", "类别", Kind::Text, -1, 10},
    {"khmc", "单位名称", Kind::Text, -1, 24, Role::Party},
    {"kh_info", "客户信息", Kind::Text, -1, 24},
    {"je_sum", "合计金额", Number, 2},
    {"account_rec", "应收付金额", Number, 2},
    {"ready_money", "实收付金额", Number, 2},
    {"money_je", "转存金额", Number, 2},
    {"money_char", "金额大写", Kind::Text, -1, 28},
    {"empname", "经办人", Kind::Text, -1, 10},
    {"ywy", "业务员", Kind::Text, -1, 10},
    {"bz demo", "备注", Kind::Text, -1, 24},
    {"itemmc bank", "帐户", Kind::Text, -1, 12, Role::Account},
    {"account_out", "付款帐户", Kind::Text, -1, 12, Role::Account},
    {"account_in", "收款帐户", Kind::Text, -1, 12, Role::Account},
    {"in_ex_flag", "收支类别", Kind::Text, -1, 8},
    {"money_account", "期初余额", Number, 2, 16},
    {"money_income compute_2", "收入金额", Number, 2, 16},
    {"money_outlay compute_3", "支出金额", Number, 2, 16},
    {"money_sum", "期末余额", Number, 2, 16},
    // parties
    {"address", "地址", Kind::Text, -1, 28},
    {"tel", "电话", Kind::Text, -1, 14},
    {"fax", "传真", Kind::Text, -1, 14},
    {"linkman", "联系人", Kind::Text, -1, 10},
    {"tax", "税号", Kind::Text, -1, 18},
    // operators and account sets
    {"empid", "操作员编号", Kind::Text, -1, 12},
    {"cac_name", "帐套", Kind::Text, -1, 20},
    {"dwmc", "公司名称", Kind::Text, -1, 28},
    {"logopath", "LOGO图片", Kind::Text, -1, 32},
    // repairs
    {"emp1", "接待人", Kind::Text, -1, 10},
    {"emp2", "维修人", Kind::Text, -1, 10},
    {"spflag", "故障描述", Kind::Text, -1, 28},
    {"djflag", "状态", Kind::Text, -1, 8},
    {"je_dep", "预收款", Number, 2},
    {"je_stuff", "材料费", Number, 2},
    {"je_man", "人工费", Number, 2},
    {"je_fc", "结算金额", Number, 2},
};

const QHash<QString, const Entry *> &dictionary()
{
    static const QHash<QString, const Entry *> result = [] {
        QHash<QString, const Entry *> made;
        for (const Entry &entry : entries) {
            for (const QString &name : QString(entry.names).split(' '))
                made.insert(name, &entry);
        }
        return made;
    }();
    return result;
}

} // namespace

Column column(const QString &name)
{
    const Entry *entry = dictionary().value(name);
    if (!entry)
        return {name, name};
    return {name, QString::fromUtf8(entry->caption), entry->kind, entry->places, entry->width};
}

Role roleOf(const QString &column)
{
    const Entry *entry = dictionary().value(column);
    return entry ? entry->role : Role::None;
}

QList<Column> columns(const QString &names)
{
    QList<Column> result;
    for (const QString &entry : names.split(' ', Qt::SkipEmptyParts)) {
        const bool hidden = entry.startsWith('-');
        result << column(entry.mid(hidden ? 1 : 0).section('=', 0, 0));
        result.last().hidden = hidden;
        if (entry.contains('='))
            result.last().caption = entry.section('=', 1);
    }
    return result;
}
