/*
 * One window serves three tasks, told apart by the parameter of open(): taking a machine in,
 * amending its order, and settling the order at pick-up. The header sits in row 0 of m_form, the
 * parts in m_parts behind m_model, and the charges in m_labour. Changes to the lines lead to
 * linesChanged(), which recomputes the model before it shows the totals. write() joins header,
 * parts and labour for saveRepair(), and saved() notes the number that mayClose() passes to the
 * hub.
 */
#include "opsbench/w_repair_temp.h"

#include "books/names.h"
#include "books/renaming.h"
#include "books/repairs.h"
#include "frames/checks.h"
#include "opsbench/w_repair_find.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/typing.h"

#include <QBoxLayout>

namespace {

FormFrame headerFrame()
{
    QList<Column> all = columns("khmc=客户 linkman spmc ggxh splb mdmc emp1 emp2 spbh spys djflag rq_in rq_out");
    // These four are filled by code: emp2 and djflag by showNewHeader(), spbh and spys by
    // takeMachine(). All other fields can be typed in.
    for (Column &column : all)
        column.readOnly = QStringList{"emp2", "spbh", "spys", "djflag"}.contains(column.name);
    // Enter stays in spmc because connectHeader() may have to open a chooser there before it moves
    // on to ggxh itself.
    return {.title = QStringLiteral("送修信息"),
            .table = "repair_title",
            .columns = all,
            .lines = {"khmc linkman spmc ggxh", "splb mdmc emp1 emp2", "spbh spys djflag"},
            .choices = {{"khmc", namesOf(Role::Party, QStringLiteral("客户"))},
                        {"spmc", {}}, // It gets the list that the parts have read.
                        {"ggxh", namesOf(Role::Specification)},
                        {"splb", namesOf(Role::Category)},
                        {"mdmc", namesOf(Role::Warehouse)},
                        {"emp1", operatorNames()}},
            .enterStays = {"spmc"}};
}

QList<Column> partColumns()
{
    // The table does two jobs: a column in it can be typed in, and has this width. The others are
    // read-only and 9 wide, except ggdw, which keeps the width it came with. So sl is open and 7
    // wide, je is locked and 9 wide.
    const QHash<QString, int> typedWidths = {{"spmc", 20}, {"sl", 7}, {"spsj", 9}, {"zk", 5}, {"mdmc", 9}};
    QList<Column> result = columns("spmc=材料名称 sl spsj zk je zkje mdmc ggdw xscb ggxh spbh -spys -splb -sptm");
    for (Column &column : result) {
        column.readOnly = !typedWidths.contains(column.name);
        column.width = typedWidths.value(column.name, column.name == "ggdw" ? column.width : 9);
    }
    return result;
}

QList<Column> labourColumns()
{
    QList<Column> result = columns("spmc=人工收费项目 je");
    result.first().width = 16;
    return result;
}

} // namespace

// Members are initialised in the order of their declaration, so m_parts must stay declared before
// m_model and m_goods, which are built from it. The callback given to m_goods uses labels declared
// later still, so it may run only after construction.
w_repair_temp::w_repair_temp()
    : EntryWindow(documentKind(RepairKind), {.confirmsSave = false, .showsWait = false}),
      m_form(named("dw_1", new Form(headerFrame()))), m_parts(named("dw_2", new Grid(partColumns()))),
      m_labour(named("dw_3", new Grid(labourColumns()))), m_model(documentKind(RepairKind), m_parts->rows()),
      m_goods(*m_parts, m_model, [this] { linesChanged(); })
{
    const QString figures = QStringLiteral("行数量、价格、折扣不能空缺!");
    addGrid(*m_parts, "repair_mx",
            {{"spmc", QStringLiteral("行材料名称不能空缺!")}, {"sl", figures}, {"spsj", figures}, {"zk", figures}});
    addGrid(*m_labour, "repair_man",
            {{"spmc", QStringLiteral("行人工收费项目不能空缺!")}, {"je", QStringLiteral("行金额不能空缺!")}});
    m_parts->setColumnsHidden({"xscb"}, costsHidden());
    m_parts->setPlaceholder(QStringLiteral("用到配件时，请按【增加材料】"));
    m_labour->setPlaceholder(QStringLiteral("收取工时费时，请按【增加人工】"));

    QPushButton *newPart = button("cb_2", QStringLiteral("增加材料(&A)"));
    QPushButton *newLabour = button("cb_4", QStringLiteral("增加人工(&R)"));
    connect(newPart, &QPushButton::clicked, this, &w_repair_temp::addPart);
    connect(newLabour, &QPushButton::clicked, this, &w_repair_temp::addLabour);

    auto *layout = new QVBoxLayout(this);
    layout->addLayout(makeTopLine());
    layout->addWidget(m_form);
    auto *lines = new QHBoxLayout;
    layout->addLayout(lines, 1);
    lines->addWidget(makeLinesBox("维修材料", m_parts, newPart, button("cb_3", "删除材料(&D)")), 11);
    lines->addWidget(makeLinesBox("人工收费", m_labour, newLabour, button("cb_5", "删除人工(&E)")), 4);
    layout->addLayout(makeBottomLine());
    resize(1240, 620);

    connectHeader();
    connectLabour();
}

QString w_repair_temp::pickUp(const QString &number)
{
    // open() and isPickingUp() split this text at the first blank, so an order's number must not
    // contain one.
    return number + ' ' + PickedUp;
}

bool w_repair_temp::isPickingUp() const
{
    // A parameter without a blank has no second section, so a new order and an amendment both give
    // false.
    return parameter().section(' ', 1) == PickedUp;
}

QLayout *w_repair_temp::makeTopLine()
{
    numberLabel()->setObjectName("st_4");
    auto *line = new QHBoxLayout;
    line->addWidget(numberLabel());
    line->addSpacing(24);
    line->addWidget(m_received, 1);
    line->addWidget(caption(QStringLiteral("日期"), m_date));
    line->addWidget(m_date);
    return line;
}

QWidget *w_repair_temp::makeLinesBox(const QString &title, Grid *grid, QPushButton *add, QPushButton *remove)
{
    // Both boxes share removeLine(), each with its own grid. The add buttons are connected in the
    // constructor because the two grids start their lines differently.
    connect(remove, &QPushButton::clicked, this, [this, grid] { removeLine(grid); });
    auto *box = new QGroupBox(title);
    auto *layout = new QGridLayout(box);
    layout->addWidget(grid, 0, 0, 1, 3);
    layout->addWidget(add, 1, 0);
    layout->addWidget(remove, 1, 1);
    layout->setColumnStretch(2, 1);
    return box;
}

QLayout *w_repair_temp::makeBottomLine()
{
    QLabel *keys = named("st_9", caption(QStringLiteral("回车：下一格　F4：选项列表")));
    keys->setForegroundRole(QPalette::PlaceholderText);
    makeTotalLabel(m_total);
    QPushButton *leave = button("cb_7", QStringLiteral("关闭(&C)"));
    m_save->setDefault(true);
    connect(m_save, &QPushButton::clicked, this, [this] { save(); });
    connect(leave, &QPushButton::clicked, this, [this] { close(); });

    auto *line = new QHBoxLayout;
    line->addWidget(keys, 1);
    // Each label's object name doubles as the column name under which its caption is looked up, so
    // renaming a label changes its caption.
    for (QLabel *total : {m_partsTotal, m_labourTotal, m_total}) {
        line->addWidget(caption(column(total->objectName()).caption));
        line->addWidget(total);
        line->addSpacing(20);
    }
    line->addWidget(m_save);
    line->addWidget(leave);
    return line;
}

void w_repair_temp::connectHeader()
{
    connect(m_form, &Form::edited, this, [this](const QString &column) {
        if (column == "spmc")
            takeMachine(goodsNamed(order().text(0, "spmc")));
    });
    connect(m_form, &Form::enterPressed, this, [this](const QString &column) {
        if (column == "emp1" && m_parts->rows().count() == 0) // An empty grid has no cell to go on to.
            findChild<QPushButton *>("cb_2")->setFocus();
        if (column != "spmc")
            return;
        // Enter on a fragment of a name opens the chooser with the fragment between wildcards, so
        // "ab" searches for "%ab%". Focus goes on to ggxh whether or not something was chosen.
        if (const QString typed = order().text(0, "spmc"); isPartOfName(Role::Goods, typed))
            takeMachine(choose("w_ware_stock_spmc_find", {{"spmc", '%' + typed + '%'}}));
        m_form->go("ggxh");
    });
}

void w_repair_temp::connectLabour()
{
    // Only a new item fetches a price. An amount typed by hand is kept and just goes into the
    // totals.
    connect(m_labour, &Grid::cellEdited, this,
            [this](int row, const QString &column) { column == "spmc" ? priceLabour(row) : linesChanged(); });
}

bool w_repair_temp::open(const QString &parameter)
{
    // This has to come first, because the header takes its own list for spmc from the parts grid
    // on the next line.
    m_goods.offerNames();
    m_form->setChoices("spmc", m_parts->choices("spmc"));
    m_labour->setChoices("spmc", labourItems());
    m_date->followCalendar();
    if (parameter.isEmpty()) {
        setWindowTitle(QStringLiteral("维修登记"));
        if (!startNew())
            return false;
        m_form->go("linkman");
        return true;
    }
    if (!load(parameter.section(' ', 0, 0)))
        return false;
    // A settled order is refused for amendment and for pick-up alike. The test must come before
    // the pick-up branch below, which puts this same state into the header.
    if (order().text(0, "djflag") == PickedUp) {
        tell(documentKind(RepairKind).settlement->refusal.arg(number()));
        return false;
    }
    setWindowTitle(isPickingUp() ? QStringLiteral("取机结算") : QStringLiteral("维修登记 - 修改"));
    m_date->setEnabled(isPickingUp()); // An amendment keeps the day on which the machine came in.
    if (isPickingUp()) {
        m_save->setText(QStringLiteral("收  款"));
        m_save->setShortcut(Qt::ALT | Qt::Key_S);
        // write() saves the header from this row, so the settled state has to be in it before the
        // save.
        order().set(0, {{"rq_out", m_date->moment()}, {"djflag", PickedUp}});
    }
    m_save->setFocus();
    return true;
}

bool w_repair_temp::mayClose()
{
    // The base class decides first, and the hub is refreshed only once the window may close. After
    // a pick-up, or when nothing was saved, m_saved is empty and no order is named to the hub.
    if (!EntryWindow::mayClose())
        return false;
    w_repair_find::refreshIfOpen(m_saved);
    return true;
}

void w_repair_temp::showNewHeader()
{
    // This creates row 0, which the rest of the window reads as the header without checking that
    // it exists.
    order().add({{"emp1", gstr_user.empname},
                 {"emp2", gstr_user.empname},
                 {"khmc", RetailClient},
                 {"spmc", NoValue},
                 {"djflag", InRepair},
                 {"mdmc", defaultWarehouse()}});
    linesChanged();
}

void w_repair_temp::showHeader(const Record &stored)
{
    order().load({stored});
    // Ten characters hold a date such as 2000-01-31 and drop a time of day that may follow.
    m_received->setText(column("rq_in").caption + QStringLiteral("： ") + stored.text("rq_in").left(10));
    linesChanged();
}

// The goods record and the order use the same column names, so the values are copied across under
// one name. Without a record, as after a cancelled chooser, the header stays as it is.
void w_repair_temp::takeMachine(const std::optional<Record> &goods)
{
    if (!goods)
        return;
    for (const char *column : {"spmc", "spbh", "spys", "ggxh", "splb"})
        order().set(0, column, goods->value(column));
}

void w_repair_temp::addPart()
{
    // Text still in an editor has to reach the rows first, since the header's mdmc is copied into
    // the new line below.
    takeTypingIn(this);
    catchUpWithRenamings();
    const int row = m_model.addLine();
    // The header's warehouse is only a starting value; the column stays open for typing in each
    // part.
    m_parts->rows().set(row, "mdmc", order().cell(0, "mdmc"));
    m_parts->go(row, "spmc");
}

void w_repair_temp::addLabour()
{
    takeTypingIn(this);
    // The charge stands at 0 until an item is chosen and priceLabour() replaces it, so the totals
    // need no update here.
    m_labour->go(m_labour->rows().add({{"je", Decimal(0)}}), "spmc");
}

void w_repair_temp::removeLine(Grid *grid)
{
    grid->rows().remove(grid->currentRow());
    linesChanged();
}

void w_repair_temp::priceLabour(int row)
{
    // This replaces whatever amount the row had, including one typed by hand for the previous
    // item.
    m_labour->rows().set(row, "je", labourPrice(m_labour->rows().text(row, "spmc")));
    linesChanged();
}

void w_repair_temp::linesChanged()
{
    // The totals below read the model's lines, so these must be recomputed first. Labour has no
    // model and is read straight from its grid.
    m_model.recompute();
    const RepairTotals totals = repairTotals(m_model.lines(), recordsOf(m_labour->rows()));
    m_partsTotal->setText(totals.parts.amountText());
    m_labourTotal->setText(totals.labour.amountText());
    m_total->setText(totals.sum.amountText());
}

// The save adds no part to the catalogue. But one that the buyer calls by another name would stay in stock, so the
// question before a pick-up tells the parts that the catalogue lacks.
GivenNames w_repair_temp::givenNames() const
{
    GivenNames parts;
    // Outside a pick-up the condition fails at once and the list stays empty.
    for (int row = 0; isPickingUp() && row < m_parts->rows().count(); ++row)
        parts << GivenName{Role::Goods, m_parts->rows().text(row, "spmc")};
    return parts;
}

bool w_repair_temp::isComplete()
{
    // The header is checked first, and if it fails the base class's checks don't run. After either
    // failure the focus returns to the save button.
    if (f_save_text(order().record(0), {{"spmc", QStringLiteral("商品名称不能空缺!")}}) && EntryWindow::isComplete())
        return true;
    m_save->setFocus();
    return false;
}

void w_repair_temp::write(Saving saving)
{
    // The number and the date live outside the form, so they are added to a copy of its row. Only
    // a new order sets rq_in: a machine taken in on the 3rd and picked up on the 9th is saved with
    // rq_in on the 3rd and rq on the 9th.
    Record header = order().record(0);
    header.set("bh", number());
    header.set("rq", m_date->moment());
    if (!saving.amends())
        header.set("rq_in", header.value("rq"));
    // A pick-up amends a stored order too, so it has to be named here; the argument is false only
    // for a plain amendment.
    Records parts = m_model.linesToSave(!saving.amends() || isPickingUp());
    if (isPickingUp())
        renewPartCosts(parts);
    saveRepair(header, parts, recordsOf(m_labour->rows()), saving);
}

QString w_repair_temp::failureTitle() const
{
    return isPickingUp() ? QStringLiteral("结算错误") : EntryWindow::failureTitle();
}

void w_repair_temp::saved()
{
    // Loading the rows with their own content makes the saved values the unchanged state, so
    // isHeaderChanged() stops reporting them. A pick-up leaves m_saved empty, as its order is no
    // longer in repair.
    order().load(recordsOf(order()));
    if (isPickingUp())
        tell(QStringLiteral("结算金额已计入现金收入！"));
    else
        m_saved = number();
}

QString w_repair_temp::printQuestion() const
{
    return isPickingUp() ? QStringLiteral("是否打印维修结算单?") : QStringLiteral("是否打印维修受理单?");
}
