/*
 * Lists the money documents of one side, income or expense, and lets a person reopen or delete
 * them. moneyDocuments describes the window as data for DocumentList, and the class adds the tie
 * between the two boxes: the side in ddlb_1 decides which kinds ddlb_2 offers. The same kinds
 * limit what mayDo permits.
 */
#include "system/w_report_in_out_query.h"

#include "books/money.h"
#include "frames/reports/tradelists.h"
#include "runtime/controls/questions.h"

namespace {

const QString Income = QStringLiteral("收入项目");
const QString Expense = QStringLiteral("支出项目");
const QString Hint = QStringLiteral("提示");

DocumentListFrame moneyDocuments()
{
    return {.query = {.title = "收支单据明细表",
                      .views = {moneySide(true, Income), moneySide(false, Expense)},
                      .criteria = {{.control = "ddlb_2",
                                    .caption = "单据类型",
                                    .column = "types",
                                    .box = Criterion::Chosen,
                                    .filter = RowFilter()}},
                      .modeCaption = "收支方向",
                      .hint = ReopenHint,
                      .wait = "正在统计,请稍候.....",
                      .controls = {.query = "cb_1", .print = "cb_4"}},
            .reopenTitle = Hint,
            .deleting = {{"营业收入", {.refusalTitle = Hint, .questionTitle = Hint}},
                         {"营业费用", {.refusalTitle = Hint, .questionTitle = Hint}},
                         {"进货", {.questionTitle = Hint}},
                         {"销售退货", {.refusal = "您没有商品退货操作权限!"}}},
            .queriesAfterDelete = false,
            .reopen = "cb_2",
            .remove = "cb_3"};
}

} // namespace

w_report_in_out_query::w_report_in_out_query() : DocumentList(moneyDocuments())
{
    ChoiceBox *side = criteria().choiceBox("ddlb_1"), *kinds = criteria().choiceBox("ddlb_2");
    // The window starts with no side chosen, and mayQuery turns a query down until there is one.
    side->setText({});
    connect(side, &ChoiceBox::edited, this, [this, kinds] { kinds->setChoices(kindsOfSide()); });
}

const QStringList &w_report_in_out_query::kindsOfSide() const
{
    // A text other than Income counts as expense, and so does an empty box.
    return moneyKinds(criteria().text("ddlb_1") == Income);
}

bool w_report_in_out_query::mayQuery()
{
    const bool chosen = !criteria().text("ddlb_1").isEmpty();
    if (!chosen)
        warn(QStringLiteral("请选择查询单据类型"));
    return chosen;
}

// If expense documents are listed and the box is then turned to income, a kind found only among
// the expense kinds is refused without asking the base class.
bool w_report_in_out_query::mayDo(Action action, const DocumentKind &kind)
{
    // The box may name the other side by now.
    return kindsOfSide().contains(kind.name) && DocumentList::mayDo(action, kind);
}
