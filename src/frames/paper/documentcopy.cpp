/*
 * Builds what the paper of a stored document shows, from its kind and number. documentCopy reads
 * the header and the lines, picks the wording for the kind, and then fills one DocumentCopy step
 * by step: company, header, lines, and sums. The wordings are lists of column names that worded
 * turns into columns with captions. Values pass through valueOf and shown, so that empty ones can
 * be dropped in one way everywhere. Purchase costs are held back from operators who may not see
 * them, and discount columns from papers without a discount.
 */
#include "frames/paper/documentcopy.h"

#include "books/kinds.h"
#include "books/names.h"
#include "books/repairs.h"
#include "books/tables.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <utility>

namespace {

// What the paper of a kind shows. Columns are named as "name", or as "name=caption" where their usual
// caption says too little. Those that are empty are left out.
struct Wording {
    QString title;
    QString lines; // a document without lines is its own and only one
    // Only the first column named here is used.
    QString total = {};
    QString money = {};
    QString boxes = {};
    QString people = QStringLiteral("empname ywy");
};

// Looks the wording up by the kind's name. A kind without an entry gets an empty title and no
// columns, so a new kind needs an entry here. The table is built once; only the repair kind is
// then adjusted by its header.
Wording wordingOf(const DocumentKind &kind, const Record &header)
{
    const QString goods = "idbh spmc spbh sptm splb ggxh spys ggdw ";
    const QString sold = "idbh spmc spbh ggxh spys ggdw "; // what concerns a client
    static const QHash<QString, Wording> wordings = {
        {"销售",
         {.title = "销售单",
          .lines = sold + "xssl spsj xsje zk zkje spdemo",
          .total = "je_sum",
          .money = "ready_money=实收金额"}},
        {"销售退货",
         {.title = "销售退货单",
          .lines = goods + "mdmc xssl spsj xsje zk zkje spdemo",
          .total = "je_sum",
          .money = "ready_money=实付金额 itemmc"}},
        {"进货",
         {.title = "采购进货单",
          .lines = goods + "mdmc jhsl spjj ysje zk zkje spdemo",
          .total = "je_sum",
          .money = "ready_money=实付金额 itemmc"}},
        {"库存退货",
         {.title = "进货退货单",
          .lines = goods + "mdmc jhsl spjj ysje zk zkje spdemo",
          .total = "je_sum",
          .money = "ready_money=实收金额 itemmc"}},
        {"库存调拨", {.title = "仓库调拨单", .lines = goods + "mdmc1 mdmc2 dbsl spjj dbje zk zkje"}},
        {"库存损益", {.title = "库存损益调整单", .lines = goods + "mdmc flag=调整方式 tzsl spjj tzje zk zkje"}},
        {"库存调价",
         {.title = "库存调价单",
          .lines = goods + "mdmc sl spjj1 spjj2 je1 je2 zk zkje1 zkje2",
          .total = "je_sum=调价后金额"}},
        {"领料出库", {.title = "领料出库单", .lines = goods + "mdmc jhsl spjj ysje zk zkje"}},
        {"成品入库", {.title = "成品入库单", .lines = goods + "mdmc jhsl spjj ysje zk zkje"}},
        {"报价单", {.title = "报价单", .lines = goods + "xssl spsj xsje", .total = "xsje=合计金额"}},
        {"采购订单", {.title = "采购订货单", .lines = goods + "jhsl spjj ysje", .total = "je_sum"}},
        {"营业收入",
         {.title = "收款单",
          .lines = "types=收支项目 bank account_rec=应收金额 ready_money=实收金额",
          .total = "ready_money=实收金额",
          .people = "empname ywy=制单人"}},
        {"营业费用",
         {.title = "付款单",
          .lines = "types=收支项目 bank account_rec=应付金额 ready_money=实付金额",
          .total = "ready_money=实付金额",
          .people = "empname ywy=制单人"}},
        {"存款取款", {.title = "帐户转存单", .lines = "account_out account_in money_je", .total = "money_je"}},
        {"维修",
         {.title = "维修结算单",
          .lines = "idbh spmc=材料及人工 spbh ggxh spys ggdw sl spsj je zk zkje",
          .total = "je_sum",
          .money = "je_stuff je_man",
          .boxes = "spmc ggxh spbh linkman rq_out",
          .people = "emp2 emp1"}},
    };
    Wording wording = wordings.value(kind.name);
    if (kind.name == RepairKind && header.text("djflag") != PickedUp) { // Nothing is paid yet, so there are no words.
        wording.title = QStringLiteral("维修受理单");
        // The total moves to the end of the money columns: "je_stuff je_man" becomes "je_stuff
        // je_man je_sum". As the exchange leaves total empty, takeHeader then sets no total.
        wording.money += ' ' + std::exchange(wording.total, {});
    }
    return wording;
}

const QStringList PurchasePrices = {"spjj", "spjj1", "spjj2"};
const QStringList Discounts = {"zk", "zkje", "zkje1", "zkje2"};
const QStringList Details = {"idbh", "spbh", "sptm", "splb", "ggxh", "spys", "ggdw", "mdmc", "spdemo"};

// Blanks separate the entries, so a caption can't contain one. "bank" keeps its usual caption,
// while "ready_money=实收金额" gives the column ready_money with the caption after the sign.
QList<Column> worded(const QString &names)
{
    QList<Column> result;
    for (const QString &name : names.split(' ', Qt::SkipEmptyParts)) {
        result << column(name.section('=', 0, 0));
        if (name.contains('='))
            result.last().caption = name.section('=', 1);
    }
    return result;
}

// As a grid would hold it, but "--" is nothing.
QVariant valueOf(const Record &row, const Column &column)
{
    if (column.kind == Kind::Number)
        return row.number(column.name);
    return row.text(column.name) == "--" ? QVariant() : row.value(column.name);
}

QString shown(const Record &row, const Column &column)
{
    return Rows::shown(column, valueOf(row, column));
}

// Gives one "caption：text" entry for each column that shows something. The result can be shorter
// than the list of names or empty, which is why callers that want a single entry use value(0).
QStringList captioned(const Record &header, const QString &names)
{
    QStringList result;
    for (const Column &column : worded(names)) {
        if (const QString text = shown(header, column); !text.isEmpty())
            result << column.caption + QStringLiteral("：") + text;
    }
    return result;
}

// Lines are ordered by their number and then by id, so equal numbers still come out in a fixed
// order. The table and column names go into the SQL text itself, while the account set and the
// document number are bound.
Records stored(const QString &name, const QString &number)
{
    const Table &from = table(name);
    const QString order = from.columns.contains("idbh") ? " order by idbh,id" : " order by id";
    return database().rows("select * from " + name + " where cac_name=? and " + from.numberColumn() + "=?" + order,
                           {gs_cac_name, number});
}

// Work comes below the material, with nothing but a name and an amount.
Records linesOf(const DocumentKind &kind, const QString &number)
{
    Records lines = stored(kind.lines, number);
    for (const QString &more : kind.moreLines) {
        for (Record work : stored(more, number)) {
            // Numbering goes on after the material: with three material lines, the first work line
            // gets 4.
            work.set("idbh", lines.size() + 1);
            work.set("zkje", work.value("je"));
            // Gives a work line the columns of a material line, so that both can be read alike
            // when the rows are filled.
            for (const QString &column : table(kind.lines).columns)
                work.setDefaults({{column, {}}});
            lines << work;
        }
    }
    return lines;
}

bool hidesCosts(const DocumentKind &kind)
{
    // The price of the first amount decides for the whole kind. The test for an empty list must
    // come before first().
    return costsHidden() && !kind.goods.amounts.isEmpty() && PurchasePrices.contains(kind.goods.amounts.first().price);
}

QStringList withheldColumns(const DocumentKind &kind, const Records &lines)
{
    // A factor of 1 means no discount, and a line without the column counts as undiscounted. A
    // single line with 0.9 is enough to keep all the discount columns for the whole paper.
    const auto isDiscounted = [](const Record &line) { return line.has("zk") && line.number("zk") != 1; };
    QStringList names = std::any_of(lines.begin(), lines.end(), isDiscounted) ? QStringList() : Discounts;
    if (hidesCosts(kind)) {
        // The amounts are withheld together with the prices, because a price could be worked out
        // from an amount and its quantity.
        for (const LineAmount &amount : kind.goods.amounts)
            names << amount.price << amount.column;
    }
    return names;
}

void takeLines(DocumentCopy &copy, const Records &lines, const QString &names, const QStringList &withheld)
{
    // A column stays if it isn't withheld and at least one line shows something in it. The columns
    // must be complete before the rows are filled, since each row holds one value per column in
    // the same order.
    for (const Column &column : worded(names)) {
        const auto tells = [&](const Record &line) { return !shown(line, column).isEmpty(); };
        if (!withheld.contains(column.name) && std::any_of(lines.begin(), lines.end(), tells))
            copy.columns << column;
    }
    for (const Record &line : lines) {
        QVariantList &row = copy.rows.emplace_back();
        for (const Column &column : std::as_const(copy.columns))
            row << valueOf(line, column);
    }
    copy.details = Details;
}

void takeCompany(DocumentCopy &copy)
{
    constexpr int Sharp = 600; // dots; a photograph would make each job megabytes
    // If there is no such record, the fallback supplies both fields as empty texts, so the lines
    // below need no special case.
    const Record set = database()
                           .row("select dwmc,logopath from cac_set where cac_name=?", {gs_cac_name})
                           .value_or(Record{{"dwmc", ""}, {"logopath", ""}});
    copy.company = set.text("dwmc");
    // Only a logo taller than the limit is scaled, with its proportions kept: 1200 dots high
    // becomes 600, and the width halves. Smaller ones stay as they are.
    if (QFileInfo(set.text("logopath")).isFile() && copy.logo.load(set.text("logopath")) && copy.logo.height() > Sharp)
        copy.logo = copy.logo.scaledToHeight(Sharp, Qt::SmoothTransformation);
}

void takeHeader(DocumentCopy &copy, const DocumentKind &kind, const Wording &wording, const Record &header)
{
    copy.title = wording.title;
    // Kinds without "rq" have their day in "rq_in". Ten characters hold a date written as
    // yyyy-MM-dd and cut off a time behind it.
    copy.day = header.text(header.has("rq") ? "rq" : "rq_in").left(10);
    // Money is received from suppliers and paid to clients, too.
    if (header.has("khmc"))
        copy.party = captioned(header, kind.lines.isEmpty() ? "khmc" : "khmc=" + kind.party).value(0);
    copy.boxes = captioned(header, wording.boxes);
    // A total of costs shows only where it is what has to be paid.
    if (!wording.total.isEmpty() && (!hidesCosts(kind) || header.has("ready_money"))) {
        const Column total = worded(wording.total).first();
        copy.totalCaption = total.caption;
        copy.total = header.number(total.name);
    }
    copy.money = captioned(header, wording.money);
    // What the books add to an empty remark begins with its comma.
    static const QRegularExpression comma(QStringLiteral("^[\\s,，]+"));
    // A remark of nothing but commas and blanks becomes empty here, and captioned then leaves it
    // out.
    if (header.has("demo"))
        copy.remark = captioned({{"demo", header.text("demo").remove(comma)}}, "demo").value(0);
    // The defaults go into a copy because the header is constant. They make both columns present,
    // and captioned drops whichever is empty.
    Record people = header; // not every kind records both
    people.setDefaults({{"empname", ""}, {"ywy", ""}});
    copy.people = captioned(people, wording.people);
}

// What the sales note has and no other paper.
void dw_print_sales(DocumentCopy &copy, const Record &header, const Records &lines)
{
    if (gstr_right[rt_print_note] == "N")
        copy.t_19 = clientNote(header.text("khmc"));
    Decimal before = 0;
    // An empty amount counts as zero in the sum.
    for (const Record &line : lines)
        before += line.number("xsje").orZero();
    if (const Decimal off = before.rounded(2) - copy.total; off > 0)
        copy.money.prepend(QStringLiteral("折扣优惠：") + off.amountText());
}

} // namespace

// Returns nothing if no record has this number in the current account set. The header is read
// first because the wording can depend on it.
std::optional<DocumentCopy> documentCopy(const QString &types, const QString &number)
{
    const DocumentKind &kind = documentKind(types);
    // A kind without a header table takes its header values from the first of its lines.
    const Records headers = stored(kind.header.isEmpty() ? kind.lines : kind.header, number);
    if (headers.isEmpty())
        return {};
    const Wording wording = wordingOf(kind, headers.first());
    // A kind without lines uses its header record as the line, so takeLines works the same for
    // both.
    const Records lines = kind.lines.isEmpty() ? headers : linesOf(kind, number);
    DocumentCopy copy;
    copy.number = number;
    takeCompany(copy);
    takeHeader(copy, kind, wording, headers.first());
    takeLines(copy, lines, wording.lines, withheldColumns(kind, lines));
    // Sums are taken from the columns that were kept, so a withheld column can't return as a sum.
    // A document that is its own line gets none.
    if (!kind.lines.isEmpty())
        copy.summed = summedColumns(copy.columns);
    if (kind.name == QStringLiteral("销售"))
        dw_print_sales(copy, headers.first(), lines);
    return copy;
}

// Returns names in the order of the given columns, and an empty list if none is marked as summed.
QStringList summedColumns(const QList<Column> &columns)
{
    QStringList result;
    for (const Column &column : columns) {
        if (column.summed)
            result << column.name;
    }
    return result;
}
