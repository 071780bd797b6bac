#include "system/w_report_in_out_query.h"

#include "books/money.h"
#include "runtime/questions.h"

static const QString Income = QStringLiteral("收入项目");
static const QString Expense = QStringLiteral("支出项目");

static QString documents()
{
    const auto side = [](bool income) {
        return " when types in ('" + moneyKinds(income).join("','") + "') then '" + (income ? Income : Expense) + "'";
    };
    return "(select *, money_income as compute_2, money_outlay as compute_3 from money_log where cac_name=:set and "
           "rq>=:from and rq<:to and case" +
           side(true) + side(false) + " end=:ddlb_1)";
}

w_report_in_out_query::w_report_in_out_query()
    : QueryWindow({.title = "收支单据明细表",
                   .from = documents(),
                   .columns = "rq bh types khmc compute_2 compute_3 bank empname ywy bz",
                   .criteria = {{.control = "ddlb_1",
                                 .caption = "收支方向",
                                 .choices =
                                     [] {
                                         return QStringList{Income, Expense};
                                     },
                                 .freeText = false},
                                {.control = "ddlb_2", .caption = "单据类型", .freeText = false}},
                   .types = "*",
                   .wait = "正在统计,请稍候.....",
                   .controls = {.query = "cb_1", .reopen = "cb_2", .remove = "cb_3", .print = "cb_4"}})
{
    connect(box("ddlb_1"), &ChoiceBox::edited, this, [this] {
        box("ddlb_2")->setChoices(moneyKinds(text("ddlb_1") == Income));
        box("ddlb_2")->setText({});
    });
    connect(box("ddlb_2"), &ChoiceBox::edited, this, [this] {
        grid()->rows().setFilter({{"types", Condition::Equals, text("ddlb_2")}});
        grid()->setCurrentIndex(grid()->rows().index(0, 0));
    });
}

bool w_report_in_out_query::mayQuery()
{
    if (text("ddlb_1").isEmpty())
        warn(QStringLiteral("请选择查询单据类型"));
    return !text("ddlb_1").isEmpty();
}

void w_report_in_out_query::load(Rows &rows)
{
    const bool income = text("ddlb_1") == Income;
    grid()->setColumnsHidden({"compute_2"}, !income);
    grid()->setColumnsHidden({"compute_3"}, income);
    rows.setFilter({}); // the query shows all kinds of the side
    QueryWindow::load(rows);
}

bool w_report_in_out_query::mayTouch() const
{
    if (number().isEmpty())
        return false;
    if (!may(rt_rpt_production)) {
        warn(QStringLiteral("您没有收支单据查询权限!"), QStringLiteral("提示"));
        return false;
    }
    // The box may name the other side by now.
    if (!kind() || !moneyKinds(text("ddlb_1") == Income).contains(grid()->rows().text(grid()->currentRow(), "types")))
        return false;
    const bool isRepair = isStored(documentKind("维修"), number());
    if (isRepair)
        tell(QStringLiteral("这是维修单 %1 的结算收款，请在取机单据中撤销取机。").arg(number()));
    return !isRepair;
}

void w_report_in_out_query::reopen()
{
    if (!mayTouch())
        return;
    if (may(rt_doc_modify))
        QueryWindow::reopen();
    else
        warn(QStringLiteral("您没有单据修改操作权限!"), QStringLiteral("提示"));
}

void w_report_in_out_query::remove()
{
    if (mayTouch())
        QueryWindow::remove();
}
