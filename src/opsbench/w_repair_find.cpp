/*
 * Shows the orders in repair, with two side lists: the order statuses and the machines repaired
 * under the chosen status. Choosing a machine sets m_machine and runs the query again, and
 * finish() then narrows the rows to that machine. Other windows call refreshIfOpen() after they
 * change an order, which reloads the list and makes that order current. The order's number travels
 * as the parameter to w_repair_temp, both for amending and for settling a pick-up.
 */
#include "opsbench/w_repair_find.h"

#include "books/renaming.h"
#include "books/repairs.h"
#include "opsbench/w_repair_temp.h"
#include "runtime/controls/saving.h"

#include <QEvent>
#include <QHeaderView>

namespace {

QueryFrame ordersInRepair()
{
    return {.title = QStringLiteral("维修业务"),
            .views = {{.from = "repair_title",
                       .columns = "rq_in djbh khmc=客户 spmc je_stuff je_man je_sum linkman emp1",
                       .where = "cac_name=:set and djflag='" + InRepair + "'",
                       .order = "rq_in,djbh",
                       .finds = "khmc"}},
            .hasPeriod = false,
            .showsAllAtOpen = true,
            .hint = QStringLiteral("提示：双击单据可以修改，客户来取时请按【取机结算】。"),
            .controls = {.query = "", .find = "cb_1", .print = "", .close = "cb_7", .hint = "st_1"}};
}

// Fills a list of one column.
void showTexts(Grid &list, const QStringList &texts)
{
    Records rows;
    // The name comes from the grid's first column, so the same function fills djflag and spmc.
    for (const QString &text : texts)
        rows << Record{{list.rows().columns().first().name, text}};
    list.rows().load(rows);
}

} // namespace

// Also used by w_repair_title_h for the orders picked up; only the query differs. The panes below
// the list show the materials and, from repair_man, the labour.
DocumentListFrame repairList(const QueryFrame &query)
{
    return {.query = query,
            .types = RepairKind,
            .panes = {{"spmc=材料名称 sl spsj zk je zkje mdmc ggdw $xscb ggxh"},
                      {"spmc=人工收费项目 je", "dw_3", "repair_man"}},
            .panesSideBySide = true,
            .reopen = "",
            .remove = ""};
}

w_repair_find::w_repair_find()
    : DocumentList(repairList(ordersInRepair())), m_statuses(named("dw_5", new Grid(columns("djflag")))),
      m_machines(named("dw_4", new Grid(columns("spmc"))))
{
    addSideLists();
    QPushButton *pickedUp = button("cb_2", QStringLiteral("取机单据(&H)"));
    QPushButton *labour = button("cb_8", QStringLiteral("人工收费项目(&R)"));
    connect(pickedUp, &QPushButton::clicked, this, [] { openWindow("w_repair_title_h"); });
    connect(labour, &QPushButton::clicked, this, [] { openWindow("w_repair_man_spmc"); });
    DateBox *today = named("uo_1", new DateBox);
    today->followCalendar();
    today->setEnabled(false);
    for (QWidget *control : QWidgetList{pickedUp, labour, today})
        addToBar(control);

    addButton("cb_3", QStringLiteral("维修登记(&N)"), [] { openWindow("w_repair_temp"); });
    // pickUp() wraps the number in the parameter that opens the order for settlement instead of
    // amendment. openOrder() checks that there is a current order.
    addButton("cb_6", QStringLiteral("取机结算(&Q)"), [this] { openOrder(w_repair_temp::pickUp(number())); });
    addButton("cb_4", QStringLiteral("修改(&M)"), [this] { reopen(); });
    addButton("cb_5", QStringLiteral("删除(&D)"), [this] { remove(); });
    // Without this, the filter would keep the old name after goods are renamed and the next query
    // would show no orders.
    whenRenamed(this, [this](const Renaming &renaming) {
        if (renaming.role == Role::Goods && m_machine == renaming.from)
            m_machine = renaming.to;
    });
}

void w_repair_find::addSideLists()
{
    auto *side = new QWidget;
    side->setFixedWidth(fontMetrics().horizontalAdvance('0') * 22);
    auto *layout = new QVBoxLayout(side);
    layout->setContentsMargins({});
    for (Grid *list : {m_statuses, m_machines}) {
        list->setPlaceholder(QStringLiteral("还没有维修单"));
        list->verticalHeader()->hide();
        list->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
        layout->addWidget(list);
    }
    // Three and a half rows: with a row height of 24 this gives 24 * 7 / 2 = 84 pixels.
    // Multiplying first avoids rounding 7 / 2 down to 3.
    m_statuses->setFixedHeight(m_statuses->verticalHeader()->defaultSectionSize() * 7 / 2);
    addBesideList(side);

    // Mouse events in an item view go to its viewport, so a filter on the grid itself would miss
    // the double-click.
    m_statuses->viewport()->installEventFilter(this);
    connect(m_statuses, &Grid::currentRowChanged, this, [this] { attempt([this] { readMachines(); }); });
    connect(m_machines, &Grid::cellClicked, this, &w_repair_find::chooseMachine);
    connect(m_machines, &Grid::enterPressed, this, &w_repair_find::chooseMachine);
}

bool w_repair_find::eventFilter(QObject *viewport, QEvent *event)
{
    if (event->type() != QEvent::MouseButtonDblClick || viewport != m_statuses->viewport())
        return DocumentList::eventFilter(viewport, event);
    openWindow("w_repair_title_h");
    return true;
}

bool w_repair_find::open(const QString &parameter)
{
    // The side lists are filled before the base class opens the list of orders.
    readStatuses();
    DocumentList::open(parameter);
    auto *takeIn = findChild<QPushButton *>("cb_3");
    takeIn->setDefault(true);
    if (grid()->rows().count() == 0)
        takeIn->setFocus();
    return true;
}

void w_repair_find::refreshIfOpen(const QString &saved)
{
    // The cast gives null when no such window is live, and then there is nothing to refresh.
    if (auto *hub = dynamic_cast<w_repair_find *>(liveWindow("w_repair_find")))
        hub->refresh(saved);
}

// If the current order has left the list, its neighbour becomes the current one.
void w_repair_find::refresh(const QString &saved)
{
    // Row and number are noted before query() reloads the grid. If the order at row 4 is gone
    // afterwards, row 4 holds the one that followed it.
    const int row = grid()->currentRow();
    const Conditions current = {{"djbh", Condition::Equals, saved.isEmpty() ? number() : saved}};
    query();
    // A saved order that is missing may only be hidden by the machine filter, so the filter is
    // dropped and the query repeated. Without a saved order the filter stays.
    if (m_machine && !saved.isEmpty() && grid()->rows().find(current) < 0) { // The order is for another machine.
        m_machine.reset();
        query();
    }
    const int found = grid()->rows().find(current);
    grid()->go(found < 0 ? row : found);
    attempt([this] { readStatuses(); });
}

void w_repair_find::readStatuses()
{
    // Setting the current row would otherwise call readMachines() through the signal, in addition
    // to the call below.
    const QSignalBlocker quiet(m_statuses);
    const QString chosen = status();
    const QStringList statuses = repairStatuses();
    showTexts(*m_statuses, statuses);
    // The chosen status is found again by its text, since its row may have moved. If it is gone,
    // indexOf() gives -1 and qMax() falls back to the first row.
    m_statuses->setCurrentRow(qMax(0, int(statuses.indexOf(chosen))));
    readMachines();
}

// Only the machine that filters the orders is marked.
void w_repair_find::readMachines()
{
    const QStringList machines = repairedGoods(status());
    showTexts(*m_machines, machines);
    // With no filter, or when the filtering machine isn't listed under this status, the row is -1
    // and nothing is marked. The filter itself remains in force.
    m_machines->setCurrentRow(m_machine ? int(machines.indexOf(*m_machine)) : -1);
}

void w_repair_find::chooseMachine(int row)
{
    if (row < 0)
        return;
    // Set before query(), because finish() reads it there.
    m_machine = m_machines->rows().text(row, "spmc");
    query();
}

void w_repair_find::finish(const QueryView &, const QueryRun &, Rows &rows)
{
    // The filter acts on the rows already read and needs the exact name, so the SQL is the same
    // with or without a machine.
    if (m_machine)
        rows.setFilter({{"spmc", Condition::Equals, *m_machine}});
}

QString w_repair_find::listNote() const
{
    return m_machine ? QStringLiteral("只显示商品：%1").arg(*m_machine) : QString();
}

void w_repair_find::reopen()
{
    openOrder(number());
}

// An order that doesn't open was deleted or picked up on another computer, so the list is out of date.
void w_repair_find::openOrder(const QString &parameter)
{
    if (!number().isEmpty() && !openWindow("w_repair_temp", parameter))
        refresh();
}
