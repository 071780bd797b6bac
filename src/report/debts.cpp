/*
 * Provides a balance list and a party ledger for the receivables, and the same pair for the
 * payables. A Side carries the texts, columns and window names in which the two differ, so that
 * one class of each kind serves both. The balance list names the ledger window as its detail, and
 * the ledger switches between the debt rows of a party and its statement. The load functions keep
 * what they learn in members, from which queried() then writes the heading.
 */
#include "report/debts.h"

#include "books/columns.h"
#include "books/debts.h"
#include "books/names.h"
#include "frames/paper/printing.h"
#include "frames/reports/documentlist.h"
#include "runtime/controls/questions.h"

namespace {

// Says in what the windows of the receivables differ from those of the payables.
struct Side {
    // The ledger is both the source of the debt rows in PartyLedger and the first part of what
    // askedFor() passes to the books.
    QString ledger;
    QString balancesWindow, ledgerWindow;
    QString debts, otherDebts; // These name the debts of this side and those of the other.
    QString party;
    // A ledger row whose "types" equals openingKind gets openingMessage in reopen() instead of a
    // document.
    QString openingKind, openingMessage;
    Pane pane;
    QString statementFigures;
    bool exports; // The button "cb_2" exports the list. Otherwise it prints it.
};

// Receivables and payables mirror each other: the debts of one are the otherDebts of the other. A
// change to one usually needs its counterpart.
Side receivables()
{
    return {.ledger = "report_cred",
            .balancesWindow = "w_report_cred_group",
            .ledgerWindow = "w_report_cred",
            .debts = "应收款",
            .otherDebts = "应付款",
            .party = "客户",
            .openingKind = "期初应收款",
            .openingMessage = "修改期初应收款请选择菜单 ‘系统设置’ — ‘期初建账’ — ‘期初应收款’",
            .pane = {"spmc ggxh ggdw xssl spsj xsje zk zkje mdmc spbh spys"},
            .statementFigures = "xssl spsj zk xsje compute_2=应收金额 ready_money=已收金额",
            .exports = true};
}

Side payables()
{
    return {.ledger = "report_debt",
            .balancesWindow = "w_report_debt_group",
            .ledgerWindow = "w_report_debt",
            .debts = "应付款",
            .otherDebts = "应收款",
            .party = "供货商",
            .openingKind = "期初应付款",
            .openingMessage = "修改期初应付款请选择菜单 ‘系统设置’ — ‘期初建账’ —‘期初应付款’",
            .pane = {.columns = "spmc ggxh ggdw jhsl $spjj zk $jhje mdmc spbh spys",
                     .from = "(select * from " + payableLines() + " l where cac_name=:set and bh=:bh)"},
            // The quantities have no sum, which would count repriced goods as bought again.
            .statementFigures = "xssl! $spsj zk $xsje $compute_2=应付金额 ready_money=已付金额",
            .exports = false};
}

const QString RowHint = QStringLiteral("提示：双击单据编号修改编辑单据内容。");

// askedFor() reads this box by the name "ddlb_1", so the two must agree.
Criterion employeeBox()
{
    return {.control = "ddlb_1", .caption = "经办人", .column = "empname", .names = operatorNames};
}

// The button "cb_2" gets one task, and the other task gets an empty name. The sort button is left
// to the caller because "cb_1" sorts the balance list but opens the statement in the ledger.
QueryControls controlsOf(const Side &side, const QString &sort, const QString &hint)
{
    return {.query = "cb_3",
            .sort = sort,
            .find = "cb_4",
            .print = side.exports ? "" : "cb_2",
            .workbook = side.exports ? "cb_2" : "",
            .hint = hint};
}

DebtRows askedFor(const Side &side, const QueryRun &run)
{
    return {side.ledger, run.period, run.boxes.text("ddlb_1")};
}

// Lists what every party owes, or is owed.
class BalanceList : public QueryWindow
{
public:
    // The frame is built before the members of this class exist. frameOf() may therefore only
    // store the pointer in the load function and must not use the object.
    explicit BalanceList(const Side &side) : QueryWindow(frameOf(side, this)), m_side(side) {}

protected:
    void queried() override
    {
        QStringList parts = grid()->description();
        const Period period = grid()->lastRun()->period;
        // A default Period stands for all dates. Otherwise the heading must say whether the
        // figures are balances at the last day or only the changes within the period, as load()
        // found out.
        if (period == Period())
            parts.prepend(QStringLiteral("全部日期"));
        else if (m_showsBalances)
            parts << QStringLiteral("截至 %1 的欠款余额").arg(period.last.toString(Qt::ISODate));
        else // Whoever owes something from earlier days is missing, or shows less than he owes.
            parts << QStringLiteral("金额为本期增减，不是欠款余额");
        if (m_isOffset)
            parts << QStringLiteral("已与%1冲抵").arg(m_side.otherDebts);
        setHeading(parts.join(Gap));
    }

private:
    static QueryFrame frameOf(const Side &side, BalanceList *list)
    {
        return {.title = side.debts + "一览表",
                .views = {{.columns = "khmc=" + side.party + " ready_money=" + side.debts + "金额",
                           .order = "khmc",
                           .load = [list](Rows &rows, const QueryRun &run) { list->load(rows, run); },
                           .detail = side.ledgerWindow,
                           .detailPeriod = QueryView::AllTime,
                           .sorting = "-ready_money",
                           .finds = "khmc"}},
                .criteria = {employeeBox()},
                .showsAllAtOpen = true,
                .hint = "提示：双击" + side.party + "名称，查看明细和对账单。",
                .wait = "正在统计,请稍候.....",
                .controls = controlsOf(side, "cb_1", "st_1")};
    }

    void load(Rows &rows, const QueryRun &run)
    {
        const DebtRows asked = askedFor(m_side, run);
        const QList<PartyBalance> balances = partyBalances(asked);
        // The answer decides how the figures are reckoned, whether areBalances() still calls them
        // balances, and what the heading says.
        m_isOffset = ask(QStringLiteral("是否与%1账目相冲抵?").arg(m_side.otherDebts));
        m_showsBalances = areBalances(asked, m_isOffset);
        Records open;
        for (const auto &[party, own, other] : balances) {
            // With 500 of its own and 200 on the other side, a party shows 300 when offset and 500
            // when not. If both are 200, the offset gives zero and the party is left out. If the
            // other side is larger, the balance is negative and stays in the list.
            const Decimal balance = m_isOffset ? own - other : own;
            if (!balance.isZero())
                open << Record{{"khmc", party}, {"ready_money", balance}};
        }
        rows.load(open);
    }

    const Side m_side;
    // load() sets both for each run, and queried() reads them.
    bool m_isOffset = false, m_showsBalances = false;
};

// Shows the debt rows of one party with the goods of the current one, or else the party's statement.
class PartyLedger : public DocumentList
{
public:
    explicit PartyLedger(const Side &side) : DocumentList(frameOf(side, this)), m_side(side)
    {
        connect(grid("dw_1"), &Grid::cellClicked, this, [this] { setHint(RowHint); });
    }

    // An opening debt is changed in a menu of its own, which the message names. Such a row is
    // caught only in the list of debts; in the statement the base class handles the call.
    void reopen() override
    {
        if (!showsStatement() && grid()->rows().text(grid()->currentRow(), "types") == m_side.openingKind)
            tell(m_side.openingMessage, QStringLiteral("提示"));
        else
            DocumentList::reopen();
    }

    // A statement without lines still tells the party its balance.
    void print() override
    {
        if (!showsStatement())
            return DocumentList::print();
        // The statement counts as blank only if neither grid has a current row and the closing
        // balance is zero. A party with no lines but a closing balance of 350 still gets its
        // print.
        const bool isBlank = grid()->currentRow() < 0 && grid("dw_1")->currentRow() < 0 && m_closing.isZero();
        if (mayPrint() && !isBlank)
            printList(*grid(), windowTitle(), subtitle());
    }

protected:
    bool open(const QString &party) override
    {
        DocumentList::open(party);
        // The rows are fetched over all dates, since Period() sets no limits. With an empty name
        // there is nothing to fetch yet.
        if (!party.isEmpty()) // A balance list names the party only after it has opened the window.
            showDetail("dw_1", Period(), {{"khmc", party}});
        grid()->setFocus();
        return true;
    }

    void queried() override
    {
        QStringList parts = grid()->description();
        // This relies on description() putting the party last. If another part came last, that one
        // would lead the heading.
        parts.move(parts.size() - 1, 0); // The party comes first.
        if (showsStatement()) {
            // Both balances are written in the format of the column "money_sum", which only the
            // statement has.
            parts << QStringLiteral("上期结余：") + Rows::shown(column("money_sum"), m_opening)
                  << QStringLiteral("期末余额：") + Rows::shown(column("money_sum"), m_closing);
        } else if (grid()->lastRun()->period == Period()) {
            parts << QStringLiteral("全部日期");
            setHint(RowHint);
        }
        setHeading(parts.join(Gap));
    }

    void rowChanged() override
    {
        // print() passes the window title to the statement, so the title must follow the view: for
        // the receivables it reads 客户对账单.
        setWindowTitle(showsStatement() ? m_side.party + QStringLiteral("对账单") : frame().title);
        DocumentList::rowChanged();
    }

    void find() override
    {
        // Only the view of the debts names a column to be searched, so it is brought to the front
        // first, also from the statement.
        showView(grid("dw_1"));
        setHint(RowHint);
        DocumentList::find();
    }

private:
    static DocumentListFrame frameOf(const Side &side, PartyLedger *ledger)
    {
        const QueryView debts = {.from = side.ledger,
                                 .columns = "rq bh types ready_money=" + side.debts + "增减 empname ywy bz",
                                 .keys = "khmc",
                                 .finds = "bh",
                                 .hint = "提示：双击单据编号修改单据明细。生成对账单报表前请先选择查询日期范围。"};
        // The rows of the statement come from loadStatement() and not from a table. Its control
        // name "dw_3" is also what showsStatement() tests and what the summaries name.
        const QueryView statement = {
            .columns = "rq bh -idbh types spmc ggxh ggdw " + side.statementFigures + " money_sum!=结余",
            .order = "",
            .load = [ledger](Rows &rows, const QueryRun &run) { ledger->loadStatement(rows, run); },
            .button = {"cb_1", "对账单(&B)"},
            .keys = "khmc",
            .hint = "提示：点击‘查询’按钮返回上一页面。",
            .control = "dw_3"};
        return {.query = {.title = side.debts + "明细",
                          .views = {debts, statement},
                          .criteria = {employeeBox()},
                          .controls = controlsOf(side, {}, "st_4")},
                .panes = {side.pane},
                .summaries = {"dw_3"},
                .printsList = true,
                .reopenTitle = "提示",
                .reopen = "cb_6",
                .remove = {}};
    }

    bool showsStatement() const { return view().control == "dw_3"; }

    void loadStatement(Rows &rows, const QueryRun &run)
    {
        // The party comes from the row that the run started from, while period and employee come
        // from the query.
        const Statement statement = statementOf(run.origin.text("khmc"), askedFor(m_side, run));
        rows.load(statement.lines);
        m_opening = statement.opening;
        m_closing = statement.closing;
    }

    const Side m_side;
    // loadStatement() sets these together with the lines. The heading shows both, and print()
    // checks the closing balance.
    Decimal m_opening, m_closing;
};

} // namespace

void registerDebtWindows()
{
    for (const Side &side : {receivables(), payables()}) {
        // The side is captured by copy, because the list in the loop is gone when the window is
        // opened later.
        registerWindow(side.balancesWindow, [side] { return new BalanceList(side); });
        registerWindow(side.ledgerWindow, [side] { return new PartyLedger(side); });
    }
}
