/*
 * Edits the operators of the current account set in a grid that protects the administrator's row,
 * inside a small window with the buttons for it. retrieve has to run first: it loads the rows and
 * remembers the administrator's row id, on which the refusal to change or delete him rests.
 * Additions, edits and removals stay in the grid's rows until save writes them to emp_czy.
 */
#include "system/w_emp_czy.h"

#include "books/columns.h"
#include "books/session.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"

OperatorGrid::OperatorGrid(QWidget *parent) : Grid(columns("empid empname=操作员姓名 -idbh -cac_name"), parent)
{
    setObjectName("dw_1");
    setEditable(true);
    // The edit is already in the row when this runs, so it is undone by writing both fixed values
    // back.
    connect(this, &Grid::cellEdited, this, [this](int row) {
        if (!isAdministrator(row))
            return;
        rows().set(row, {{"empid", AdministratorId}, {"empname", AdministratorName}});
        warn(QStringLiteral("系统管理员不能被修改!"));
    });
}

void OperatorGrid::retrieve()
{
    // The grid doesn't show id, but isAdministrator compares it.
    rows().load(database().rows("select id, empid, empname, idbh, cac_name from emp_czy where cac_name=? order by id",
                                {gs_cac_name}));
    rows().sortBy({"empid", "empname"});
    // Number and name must both match, so somebody who shares just one of them isn't taken for the
    // administrator.
    const int row =
        rows().find({{"empid", Condition::Equals, AdministratorId}, {"empname", Condition::Equals, AdministratorName}});
    m_administrator = row < 0 ? 0 : rows().id(row);
    go(0);
}

// His stored row; another one that was given his name by mistake can be taken away again.
bool OperatorGrid::isAdministrator(int row) const
{
    // When retrieve found no administrator, m_administrator is 0; the first test keeps a row with
    // id 0 from matching it.
    return m_administrator && rows().id(row) == m_administrator;
}

void OperatorGrid::addOperator()
{
    // Takes over the cell being edited before the new row becomes current.
    acceptEdit();
    go(rows().add({{"idbh", 100}, {"cac_name", gs_cac_name}}), "empid");
}

void OperatorGrid::removeOperator()
{
    const int row = currentRow();
    if (row < 0)
        return;
    if (isAdministrator(row))
        return warn(QStringLiteral("系统管理员不能被删除!"));
    rows().remove(row);
    // The index now belongs to the row that followed: after removing row 2, this goes to the
    // former row 3.
    go(row);
}

w_emp_czy::w_emp_czy() : m_operators(new OperatorGrid)
{
    setWindowTitle(QStringLiteral("业务员"));
    auto *add = button("cb_1", QStringLiteral("增加(&A)"));
    auto *remove = button("cb_2", QStringLiteral("删除(&D)"));
    auto *store = button("cb_3", QStringLiteral("保存(&S)"));
    auto *leave = button("cb_4", QStringLiteral("关闭(&C)"));
    store->setDefault(true);
    auto *layout = new QGridLayout(this);
    layout->addWidget(m_operators, 0, 0, 1, 5);
    int column = 1;
    for (QPushButton *each : {add, remove, store, leave})
        layout->addWidget(each, 1, column++);
    layout->setColumnStretch(0, 1);
    resize(fontMetrics().averageCharWidth() * 46, fontMetrics().height() * 22);

    connect(add, &QPushButton::clicked, m_operators, &OperatorGrid::addOperator);
    connect(remove, &QPushButton::clicked, m_operators, &OperatorGrid::removeOperator);
    connect(store, &QPushButton::clicked, this, &w_emp_czy::save);
    connect(leave, &QPushButton::clicked, this, &Window::close);
}

bool w_emp_czy::open(const QString &)
{
    m_operators->retrieve();
    return true;
}

bool w_emp_czy::save()
{
    m_operators->acceptEdit();
    Rows &rows = m_operators->rows();
    // Goes backwards, so that removing a row doesn't make the loop skip the next one.
    for (int row = rows.count() - 1; row >= 0; --row) {
        if (rows.text(row, "empid").isEmpty() && rows.text(row, "empname").isEmpty())
            rows.remove(row); // added and never filled in
        else
            rows.set(row, {{"cac_name", gs_cac_name}, {"idbh", 100}});
    }
    return trySave([&] { rows.save("emp_czy"); });
}

bool w_emp_czy::mayClose()
{
    return !m_operators->rows().hasChanges() || saveOrDiscard(QStringLiteral("您所修改的信息尚未保存数据，是否保存?"),
                                                              QStringLiteral("提示"), [this] { return save(); });
}
