/*
 * Builds two windows over the money records: a ledger of documents with several display modes, and
 * a list of collected debts. Both are described as data (views, criteria, names of controls) that
 * the base classes take in their constructors, while the subclasses add what this data can't
 * express. In the ledger, control and mode names tie the parts together: the overrides ask which
 * view is showing by its control, and the mode box decides what the item box offers. A double
 * click on a party leads from its totals to its documents.
 */
#include "report/moneyledger.h"

#include "books/journal.h"
#include "books/money.h"
#include "frames/reports/tradelists.h"
#include "runtime/controls/questions.h"
#include "runtime/data/pinyin.h"

namespace {

// These texts name the modes in ledgerViews() and are compared with the mode box in the window's
// constructor, so both places have to use the same constants.
const QString ByIncome = QStringLiteral("按收入项目显示"), ByExpense = QStringLiteral("按费用项目显示");
const QString Hint = QStringLiteral("提示");
const QString Counting = QStringLiteral("正在统计,请稍候.....");

QList<QueryView> ledgerViews()
{
    const QString columns = "rq bh types khmc money_sum!=单据金额 money_income money_outlay bank empname ywy bz";
    // The second view groups by its first output column, the coalesced party, so documents with a
    // null party and those with an empty one share a single row. Its detail ".dw_3" leads to the
    // third view, which takes the party as its key and has no mode of its own.
    QList<QueryView> views = {
        {.from = journalDocuments(),
         .columns = columns,
         .mode = "按单据日期显示",
         .finds = "bh",
         .hint = "提示：双击选中单据可修改编辑单据明细"},
        {.from = "(select coalesce(khmc,'') as khmc, " + total("money_income") + " as money_income, " +
                 total("money_outlay") + " as money_outlay from money_log where " + OfThePeriod + " group by 1)",
         .columns = "khmc money_income money_outlay",
         .where = {},
         .order = "khmc",
         .mode = "按客户名称显示",
         .detail = ".dw_3",
         .finds = "khmc",
         .hint = "提示：双击客户名称显示单据明细",
         .control = "dw_2"},
        {.from = journalDocuments(), .columns = columns, .keys = "khmc", .finds = "bh", .control = "dw_3"}};
    // Income comes first, then expense. Both views use the control dw_10, so the one filter on
    // "ddlb_2" in ledger() covers them both; they differ by mode and by the flag given to
    // moneySide().
    for (const bool income : {true, false}) {
        views << moneySide(income, income ? ByIncome : ByExpense);
        views.last().finds = "bh";
        views.last().control = "dw_10";
    }
    return views;
}

// The party totals in dw_2 are declared as a summary, because their rows stand for sums and not
// for single documents.
DocumentListFrame ledger()
{
    return {.query = {.title = "收支明细表",
                      .views = ledgerViews(),
                      .criteria = {{.control = "ddlb_2",
                                    .caption = "收支项目",
                                    .column = "types",
                                    .box = Criterion::Chosen,
                                    .filter = RowFilter{.view = "dw_10"}}},
                      .modeCaption = "显示方式",
                      .hint = ReopenHint,
                      .wait = Counting,
                      .controls = {.query = "cb_1", .find = "cb_7", .hint = "st_2"}},
            .summaries = {"dw_2"},
            .deleting = {{"营业收入", {.refusalTitle = Hint, .questionTitle = Hint}},
                         {"营业费用", {.refusalTitle = Hint, .questionTitle = Hint}}},
            .reopen = "cb_6",
            .remove = "cb_3"};
}

// Lists the documents of the money journal by date, by party, or by their kind of income or expense.
class w_report_in_ex : public DocumentList
{
public:
    w_report_in_ex() : DocumentList(ledger())
    {
        // The item box follows the mode: ByIncome fills it with moneyKinds(true), ByExpense with
        // moneyKinds(false), and another mode empties it, so no item of the previous mode stays on
        // offer.
        connect(criteria().choiceBox("ddlb_1"), &QComboBox::currentTextChanged, this, [this](const QString &mode) {
            const bool hasKinds = mode == ByIncome || mode == ByExpense;
            criteria().choiceBox("ddlb_2")->setChoices(hasKinds ? moneyKinds(mode == ByIncome) : QStringList());
        });
        addButton("cb_4", QStringLiteral("打印销售单(&B)"), [this] { printSale(); });
    }

protected:
    // One of the menu items opens this window without an account set.
    bool mayDo(Action action, const DocumentKind &kind) override
    {
        // The account set matters just for users who hold rt_doc_modify and want something other
        // than to delete. For example, such a user with an empty gs_cac_name gets the warning and
        // false; without the right, or with a set, the base class decides.
        if (action == Delete || !may(rt_doc_modify) || !gs_cac_name.isEmpty())
            return DocumentList::mayDo(action, kind);
        warn(QStringLiteral("请先确定帐套信息!"), Hint);
        return false;
    }

    DeleteWording deleteWording(const DocumentKind &kind) const override
    {
        // Outside the view by date, a purchase gets a wording with nothing but the title of the
        // question. Other cases take the wording of the base class.
        if (kind.name == QStringLiteral("进货") && !showsByDate())
            return {.questionTitle = Hint};
        return DocumentList::deleteWording(kind);
    }

    void removed() override
    {
        // Only the view by date is queried again after a deletion. For the other views this
        // override does nothing, and it doesn't call the base class either.
        if (showsByDate())
            run(grid());
    }

    void queried() override
    {
        // The documents of one party are reached from a row of totals, so their heading has to
        // tell what they were asked for.
        if (view().control == "dw_3")
            setHeading(subtitle());
    }

private:
    // The view by date is the one in ledgerViews() that sets no control, so this test relies on
    // "dw_1" being the default name.
    bool showsByDate() const { return view().control == "dw_1"; }

    void printSale()
    {
        // kind() returns a pointer and is tested before its name is read. For a document that
        // isn't a sale, the button does nothing.
        if (mayPrint() && kind() && kind()->name == QStringLiteral("销售"))
            choose("w_printchoose", {{"types", kind()->name}, {"bh", number()}});
    }
};

QueryFrame collections()
{
    // The names are given as a function, so emp_user is read when the box asks for them and not
    // while the frame is built. The statement has no order of its own; the sorting by pinyin
    // happens here.
    const auto everybody = [] { return sortedByPinyin(database().texts("select empname from emp_user")); };
    return {.title = "员工收款明细表",
            .views = {{.from = "in_ex_log",
                       .columns = "rq bh khmc=客户 ready_money=收款金额 bank empname ywy bz",
                       .where = OfThePeriod + " and " + typesIn({"收回欠款"})}},
            .criteria = {{.control = "ddlb_1", .caption = "经办人", .column = "empname", .names = everybody}},
            .wait = Counting,
            .controls = {.query = "pb_1", .print = {}, .workbook = "pb_2", .close = "pb_3"}};
}

// Lists the debts that were collected from clients.
class w_report_in_ex_emp : public QueryWindow
{
public:
    w_report_in_ex_emp() : QueryWindow(collections()) {}

protected:
    bool open(const QString &parameter) override
    {
        QueryWindow::open(parameter);
        // "pb_1" is the query button named in collections(). Both names have to change together,
        // since findChild() returns null for an unknown name.
        findChild<QPushButton *>("pb_1")->setFocus();
        return true;
    }
};

} // namespace

void registerMoneyLedgerWindows()
{
    registerWindow<w_report_in_ex>("w_report_in_ex");
    registerWindow<w_report_in_ex_emp>("w_report_in_ex_emp");
}
