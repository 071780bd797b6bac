/*
 * Registers the repair windows and defines two of them: the list of orders already picked up, and
 * the editor of labour charges. The first shares its frame with w_repair_find through
 * repairList(). Undoing a pick-up there drops the order from this list and refreshes w_repair_find
 * if it is open, so that the order shows up among those in repair.
 */
#include "opsbench/repairs.h"

#include "books/columns.h"
#include "books/repairs.h"
#include "frames/lists/listeditor.h"
#include "frames/paper/printing.h"
#include "opsbench/w_repair_find.h"
#include "opsbench/w_repair_temp.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"

namespace {

QueryFrame pickedUpOrders()
{
    return {.title = QStringLiteral("取机单据"),
            .views = {{.from = "repair_title",
                       .columns = "rq_in rq_out djbh khmc=客户 spmc je_stuff je_man je_sum linkman emp1",
                       .where = "cac_name=:set and djflag='" + PickedUp + "' and rq_in>=:from and rq_in<:to",
                       .order = "rq_in,djbh"}},
            .showsAllAtOpen = true,
            .hint = QStringLiteral("提示：按收件日期查询。双击单据，可以撤销取机。"),
            .wait = QStringLiteral("正在统计,请稍候....."),
            .controls = {.query = "cb_3", .print = "cb_1", .close = "cb_2", .hint = "st_2"}};
}

// Lists the orders that were picked up. They can't be amended or deleted until their pick-up is undone.
class w_repair_title_h : public DocumentList
{
public:
    w_repair_title_h() : DocumentList(repairList(pickedUpOrders()))
    {
        addButton("cb_4", QStringLiteral("撤销取机(&U)"), [this] { undo(); });
    }

    void print() override
    {
        if (!number().isEmpty() && ask(QStringLiteral("是否打印维修单 %1 ？").arg(number()), QStringLiteral("提示")))
            printDocument(RepairKind, number(), true);
    }

protected:
    void activate() override { undo(); }
    // The empty body keeps a double-click outside the rows from undoing the current order's
    // pick-up.
    void doubleClickedBesideRows() override {}

private:
    // Warns about the first obstacle only, in this order: the right to modify documents, the right
    // to repairs, then a chosen account set.
    static bool mayUndo()
    {
        if (!may(rt_doc_modify))
            warn(ModifyRefusal);
        else if (!may(rt_repair))
            warn(documentKind(RepairKind).refusal);
        else if (gs_cac_name.isEmpty())
            warn(QStringLiteral("请先确定帐套信息!"), QStringLiteral("提示"));
        else
            return true;
        return false;
    }

    void undo()
    {
        // The number is copied first because dropCurrentRow() changes the current row, while the
        // refresh at the end still needs this order. The conditions stop at the first that fails,
        // so the user is asked only when the undo is allowed, and the row is dropped only after it
        // was stored.
        const QString order = number();
        if (order.isEmpty() || !mayUndo() || !ask(QStringLiteral("是否撤销维修单 %1 的取机？").arg(order)) ||
            !trySave([&] { undoPickUp(order); }, QStringLiteral("撤销失败!")))
            return;
        dropCurrentRow(); // A new query would narrow the list to the date boxes.
        w_repair_find::refreshIfOpen(order);
    }
};

// Edits the labour price list.
class w_repair_man_spmc : public ListEditor
{
public:
    w_repair_man_spmc()
        : ListEditor({.title = QStringLiteral("人工收费项目"),
                      .table = "repair_man_list",
                      .columns = columns("spmc=人工收费项目 spsj -idbh"),
                      .confirmsSave = true})
    {
    }

protected:
    // A new line starts with a price of zero rather than an empty one.
    Record newRow() override { return {{"spsj", Decimal(0)}}; }

    bool open(const QString &parameter) override
    {
        ListEditor::open(parameter);
        // This must follow the base class's open(), so that its own handling of the focus doesn't
        // come last. The button has to exist, as the pointer isn't checked.
        findChild<QPushButton *>("cb_1")->setFocus();
        return true;
    }
};

} // namespace

void registerRepairWindows()
{
    registerWindow<w_repair_find>("w_repair_find");
    registerWindow<w_repair_temp>("w_repair_temp");
    registerWindow<w_repair_title_h>("w_repair_title_h");
    registerWindow<w_repair_man_spmc>("w_repair_man_spmc");
}
