/*
 * Edits the balances with which the books begin, in one list each for cash, stock, receivables and
 * payables. Opening holds what they share: the date box, the stamping of rows with that date, and
 * the question whether the date has changed. The subclasses supply the table, the values of a new
 * row and what follows a save. Cash and debts then pass their names on to be learned, while stock
 * is also posted as a purchase. The date reaches the rows by one of two routes, chosen by Dating.
 */
#include "docbench/openings.h"

#include "books/names.h"
#include "books/posting.h"
#include "books/warehouses.h"
#include "frames/checks.h"
#include "frames/documents/document.h"
#include "frames/lists/find.h"
#include "frames/lists/listeditor.h"
#include "runtime/controls/datebox.h"

#include <QHBoxLayout>

namespace {

const QString NewNamesHint =
    QStringLiteral("提示：新商品名称、新颜色名称、新仓库名称等信息在栏目中直接填写，保存后可以自动更新"
                   "至选项列表。输入关键字可快速查询。");

// The set's opening rows of one kind, with their date above them: that of all rows, or of those
// that are added.
class Opening : public ListEditor
{
protected:
    // With AllRows, prepare() stamps the whole list anew. With AddedRows, stored rows keep their
    // dates, and newRow() has to set the date itself.
    enum Dating { AllRows, AddedRows };

    // The frame is a copy of the caller's, which completed() changes in place before ListEditor
    // receives it.
    Opening(Dating dating, ListFrame frame) : ListEditor(completed(frame)), m_dating(dating), m_date(new DateBox)
    {
        m_date->setObjectName("uo_1");
        boxes()->addWidget(caption(QStringLiteral("建账日期"), m_date));
        boxes()->addWidget(m_date);
        boxes()->addStretch(1);
    }

    // The base has to open first, because the date shown is taken from the last row of the list.
    bool open(const QString &parameter) override
    {
        const bool opened = ListEditor::open(parameter);
        f_setdate(m_date, lastStamp());
        return opened;
    }

    // A new date stays in the box until prepare() copies it into the rows, so the rows alone would
    // show no change. Only the day counts: a stamp that begins with 2024-03-01 matches that day at
    // whatever time. Without rows there is no stamp to compare.
    bool hasChanges() const override
    {
        const bool redated =
            m_dating == AllRows && rows().count() > 0 && !lastStamp().startsWith(m_date->date().toString(Qt::ISODate));
        return redated || ListEditor::hasChanges();
    }

    void prepare() override
    {
        // Taken once before the loop, so that all rows get the same moment and the last one can
        // speak for the list.
        const QDateTime now = moment();
        for (int row = 0; m_dating == AllRows && row < rows().count(); ++row)
            rows().set(row, "rq", now);
    }

    QDateTime moment() const { return m_date->moment(); }

    // Gives one entry for each row, in order; repeated and empty names are passed on as they are.
    GivenNames namesIn(const QString &column, const QString &flag = {}) const
    {
        GivenNames result;
        for (int row = 0; row < rows().count(); ++row)
            result << GivenName{roleOf(column), rows().text(row, column), flag};
        return result;
    }

private:
    QString lastStamp() const { return rows().text(rows().count() - 1, "rq"); }

    static ListFrame &completed(ListFrame &frame)
    {
        frame.confirmsSave = true;
        frame.closeQuestion = QStringLiteral("正在编辑的单据尚未保存，是否保存?");
        const QStringList computed = {"rq", "ysje", "zkje", "money_char"};
        // This sets the flag both ways, so a readOnly that a subclass gave to another column is
        // lost here.
        for (Column &column : frame.columns)
            column.readOnly = computed.contains(column.name);
        return frame;
    }

    const Dating m_dating;
    DateBox *m_date;
};

// Columns that begin with a name and its balance.
QList<Column> balanceColumns(const QString &names, const QString &nameCaption, const QString &amountCaption)
{
    // Captions and widths go by position, so the list must start with the name and then the
    // balance.
    QList<Column> result = columns(names);
    result[0].caption = nameCaption;
    result[0].width = 24;
    result[1].caption = amountCaption;
    result[1].width = 14;
    return result;
}

// The user enters account_rec; ready_money and money_char follow from it through spellOut(), after
// each edit of that column and again for all rows in prepare().
class OpeningCash : public Opening
{
public:
    OpeningCash()
        : Opening(
              AllRows,
              {.title = QStringLiteral("期初资金"),
               .table = "income_outlay",
               .columns = balanceColumns("bank account_rec money_char -ready_money -types -khmc -bh -ywy -empname -rq",
                                         "帐户名称", "期初金额"),
               .where = QStringLiteral("types='建账金额'"),
               .hint = QStringLiteral(
                   "提示：填写各现金、银行帐户建账时的余额，新帐户名称直接填写，保存后自动更新至选项列表。"),
               .required = {{"bank", "行帐户名称不能空缺!"}, {"account_rec", "行金额不能空缺!"}}})
    {
        grid().setChoices("bank", namesOf(Role::Account));
    }

protected:
    Record newRow() override
    {
        // The types value must equal the one in the where clause above, or the row would not be
        // read again. The date is missing here because prepare() sets it.
        const QString kind = QStringLiteral("建账金额");
        return {{"types", kind},
                {"khmc", kind},
                {"bh", QStringLiteral("期初现金")},
                {"account_rec", Decimal(0)},
                {"ready_money", Decimal(0)},
                {"ywy", gstr_user.empname},
                {"empname", gstr_user.empname}};
    }

    void cellEdited(int row, const QString &column) override
    {
        if (column == "account_rec")
            spellOut(row);
    }

    void prepare() override
    {
        Opening::prepare();
        for (int row = 0; row < rows().count(); ++row)
            spellOut(row);
    }

    void write() override
    {
        // All rows are checked before the first is stored. The row number passed on counts from 1.
        for (int row = 0; row < rows().count(); ++row)
            checkMoney(rows().text(row, "bank"), rows().number(row, "ready_money"), row + 1);
        Opening::write();
        learnNames(givenNames());
    }

    GivenNames givenNames() override { return namesIn("bank"); }

private:
    void spellOut(int row)
    {
        const Decimal amount = rows().number(row, "account_rec");
        rows().set(row, {{"ready_money", amount}, {"money_char", f_numberchange(amount)}});
    }
};

// Treats the opening stock as the lines of a purchase, so that the model and line helpers of that
// document do the arithmetic, the lookups and the posting.
class OpeningStock : public Opening
{
public:
    OpeningStock()
        : Opening(AllRows, {.title = QStringLiteral("期初库存"),
                            .table = "ware_stock_setvalue",
                            .columns = columns(
                                "spbh spmc jhsl spjj zk ysje zkje ggdw mdmc ggxh spys splb sptm -types -rq -idbh"),
                            .order = "idbh,id",
                            .hint = NewNamesHint,
                            .required = requiredFigures("jhsl spjj zk", "行数量、价格、折扣信息不能空缺!"),
                            .hidden = costsHidden() ? QStringList{"spjj", "ysje", "zkje"} : QStringList(),
                            .closeTitle = QStringLiteral("提示"),
                            .hintLine = "st_2"}),
          m_model(m_purchase, rows()), m_lines(grid(), m_model, [this] { m_model.recompute(); })
    {
        m_lines.offerNames();
        setHint(GoodsLines::hint("spmc")); // the tallest makes room for the others
        setHint(NewNamesHint);
        grid().setTabAddsLine(true);
        connect(&grid(), &Grid::lineWanted, this, [this] { addRow(); });
        // This must follow the slot of m_lines, which clears what belonged to the row's earlier goods.
        connect(&grid(), &Grid::cellEdited, this, &OpeningStock::repeatDescription);
        // A column without a hint of its own leaves the last one standing.
        connect(&grid(), &Grid::columnPointedAt, this, [this](const QString &column) {
            if (const QString hint = GoodsLines::hint(column); !hint.isEmpty())
                setHint(hint);
        });
    }

protected:
    Record newRow() override
    {
        // The figures start at 0, but zk at 1. The types value is the one by which write() finds
        // the postings to replace.
        const Decimal zero = 0;
        return {{"ggdw", "个"},
                {"mdmc", defaultWarehouse()},
                {"spbh", NoValue},
                {"ggxh", NoValue},
                {"spys", NoValue},
                {"splb", NoValue},
                {"sptm", NoValue},
                {"spjj", zero},
                {"jhsl", zero},
                {"ysje", zero},
                {"zkje", zero},
                {"zk", Decimal(1)},
                {"types", OpeningStockKind}};
    }

    void rowAdded() override
    {
        grid().go(grid().currentRow(), "spmc");
        // Set after the move, so that it replaces a hint which the move to spmc may bring.
        setHint(NewNamesHint);
    }

    void prepare() override
    {
        Opening::prepare();
        m_model.recompute();
        for (int row = 0; row < rows().count(); ++row)
            rows().set(row, withAttributes(rows().record(row)));
    }

    // The goods count as bought on the day when the books begin, from nobody and on no document. So do
    // those that another program has stored meanwhile.
    void write() override
    {
        // These rows must be read before the base stores the new ones; afterwards the table no
        // longer holds them.
        const Records replaced = read();
        Opening::write();
        // The earlier postings go first. Otherwise an opening of 10 pieces that is changed to 12
        // would leave the 10 in the log.
        database().run("delete from stock_log where cac_name=? and types=?", {gs_cac_name, OpeningStockKind});
        postLines(m_purchase, {{"bh", ""}, {"types", OpeningStockKind}, {"khmc", ""}, {"bz", ""}}, read(), replaced);
        m_model.teachCatalogue();
    }

    GivenNames givenNames() override { return namesInDocument(m_purchase, {{"khmc", ""}}, recordsOf(rows()), read()); }

private:
    // Goods that lie in several warehouses are described once, also before the catalogue knows them.
    void repeatDescription(int row, const QString &column)
    {
        // Goods that the catalogue knows are left alone, as is an edit in another column.
        if (column != "spmc" || isName(Role::Goods, rows().text(row, "spmc")))
            return;
        // The edited row matches too, so there is a row to find. If it is the one found, the
        // copying changes nothing. Quantity and warehouse are not copied, as they belong to the
        // single row.
        const int described = rows().find({{"spmc", Condition::Equals, rows().text(row, "spmc")}});
        for (const char *known : {"splb", "spbh", "sptm", "ggdw", "spys", "ggxh", "spjj"})
            rows().set(row, known, rows().cell(described, known));
        // The copied price can change the amounts.
        m_model.recompute();
    }

    // The order of these members matters: m_model is built from m_purchase, and m_lines from
    // m_model.
    const DocumentKind &m_purchase = documentKind("进货");
    DocumentModel m_model;
    GoodsLines m_lines;
};

// Holds all that tells receivables from payables, so that one class serves both windows.
struct DebtKind {
    const char *window;
    const char *ledger;
    QString types; // of its rows, and their number
    QString flag;  // of its parties
    QString party, amount;
    QString missingAmount;
};

// The windows keep references to these entries, which therefore have to last as long as the
// program.
const DebtKind debtKinds[] = {
    {"w_report_cred_temp", "report_cred", "期初应收款", "客户", "客户名称", "应收款金额", "行应收款金额不能空缺!"},
    {"w_report_debt_temp", "report_debt", "期初应付款", "供货商", "供货商名称", "应付款金额", "行应付款金额不能空缺!"},
};

class OpeningDebts : public Opening
{
public:
    // The frame is built from the parameter, because m_kind is not yet set while the base is
    // constructed.
    explicit OpeningDebts(const DebtKind &kind)
        : Opening(AddedRows,
                  {.title = kind.types,
                   .table = kind.ledger,
                   .columns = balanceColumns("khmc ready_money rq -types -bh -empname -ywy", kind.party, kind.amount),
                   .where = "types='" + kind.types + "'",
                   .hint = "提示：先选定建账日期，再按Tab键添加行。输入单位名称关键字后按回车键可快速查询，"
                           "新单位名称直接填写，保存后自动更新至选项列表。",
                   .required = {{"khmc", "行客户名称不能空缺!"}, {"ready_money", kind.missingAmount}}}),
          m_kind(kind)
    {
        addButton("cb_5", QStringLiteral("查找(&F)"), [this] { findRow(grid(), "khmc"); });
        grid().setChoices("khmc", namesOf(Role::Party, kind.flag));
        grid().setTabAddsLine(true);
        connect(&grid(), &Grid::lineWanted, this, [this] { addRow(); });
    }

protected:
    Record newRow() override
    {
        // The date is fixed when the row is added. A row added under 1 March keeps that day if the
        // box is then set to 5 March. As in the cash list, types must match the where clause.
        return {{"ready_money", Decimal(0)},    {"types", m_kind.types},    {"bh", m_kind.types},
                {"empname", gstr_user.empname}, {"ywy", gstr_user.empname}, {"rq", moment()}};
    }

    void enterPressed(int row, const QString &column) override
    {
        if (column == "khmc")
            completeParty(rows(), row);
    }

    void write() override
    {
        // The names are passed on after the rows are stored, so an exception from the base leaves
        // them unlearned.
        Opening::write();
        learnNames(givenNames());
    }

    GivenNames givenNames() override { return namesIn("khmc", m_kind.flag); }

private:
    const DebtKind &m_kind;
};

} // namespace

void registerOpenings()
{
    registerWindow<OpeningStock>("w_ware_stock_setvalue");
    registerWindow<OpeningCash>("w_kestrin_income_setvalue");
    // The lambda refers to the array's entry, not to a copy. Were kind a value here, the reference
    // would dangle after each turn of the loop.
    for (const DebtKind &kind : debtKinds)
        registerWindow(kind.window, [&kind] { return new OpeningDebts(kind); });
}
