/*
 * Manages who belongs to the current account set and what each operator may do, on two pages of
 * one window. On the first, saveOperators stores the grid, clears what former operators left
 * behind, creates missing logins and leads on to the second page. There showRights turns the
 * chosen operator's rights into ticks, and storeRights turns the ticks back into rights. Both
 * reach the check boxes through m_boxes, which makeRightsPage fills from the table in rightGroups.
 */
#include "system/w_emp_user.h"

#include "books/names.h"
#include "books/sets.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/unsaved.h"
#include "system/w_emp_czy.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QTabWidget>

namespace {

// Gives both the position of each box in its frame and the number of columns that are made equally
// wide.
constexpr int BoxesInLine = 6;

// The box of each right, in the order shown.
struct RightBox {
    // Also the index in m_boxes under which the box is found again.
    Right right;
    int number; // cbx_…
    const char *text;
};
// One frame of boxes: name becomes its object name, title its visible heading.
struct RightGroup {
    const char *name;
    const char *title;
    QList<RightBox> boxes;
};

const QList<RightGroup> &rightGroups()
{
    // A new right needs an entry here, because showRights and storeRights use m_boxes for every
    // index below RightCount. The order affects only the layout, as a box is found by its right
    // and not by its position.
    static const QList<RightGroup> groups = {
        {"gb_1",
         "业务操作",
         {{rt_purchase, 9, "采购进货"},
          {rt_purchase_return, 13, "库存退货"},
          {rt_sales, 10, "商品销售"},
          {rt_sales_return, 17, "顾客退货"},
          {rt_cash_in, 11, "现金收入"},
          {rt_cash_out, 12, "现金支出"},
          {rt_account_transfer, 44, "帐户转存"},
          {rt_repair, 42, "维修业务"},
          {rt_transfer, 6, "库存调拨"},
          {rt_price_adjust, 23, "库存调价"},
          {rt_stock_adjust, 22, "库存损益"},
          {rt_production, 18, "生产加工"},
          {rt_purchase_order, 14, "采购订单"},
          {rt_quotation, 15, "报价单"},
          {rt_doc_query, 50, "单据查询"},
          {rt_doc_modify, 24, "单据修改"}}},
        {"gb_2",
         "查询和报表",
         {{rt_rpt_purchase, 30, "进货明细表"},
          {rt_rpt_sales, 31, "销售明细表"},
          {rt_rpt_returns, 36, "退货明细表"},
          {rt_rpt_transfer, 8, "库存调拨明细表"},
          {rt_rpt_price_adjust, 39, "库存调价明细表"},
          {rt_rpt_stock_adjust, 38, "库存损益明细表"},
          {rt_rpt_production, 16, "生产加工明细表"},
          {rt_rpt_purchase_order, 19, "采购订单明细表"},
          {rt_rpt_quotation, 20, "报价单明细表"},
          {rt_cash_docs, 47, "收支单据明细表"},
          {rt_rpt_account_transfer, 45, "帐户转存明细表"},
          {rt_account_summary, 46, "帐户资金汇总表"},
          {rt_receivables, 26, "应收款查询"},
          {rt_payables, 27, "应付款查询"},
          {rt_stock_list, 28, "库存一览表"},
          {rt_stock_query, 29, "库存分类、汇总"},
          {rt_sales_analysis, 32, "销售统计分析"},
          {rt_goods_sales_summary, 33, "货品销售汇总表"},
          {rt_goods_summary, 34, "商品进销汇总表"},
          {rt_client_summary, 41, "客户进销汇总表"},
          {rt_day_sales, 37, "销售日报表"},
          {rt_day_report, 40, "营业日报表"},
          {rt_month_report, 25, "营业月报表"},
          {rt_cash_summary, 21, "收支汇总一览表"}}},
        {"gb_3",
         "系统设置和限制",
         {{rt_opening, 1, "期初建账"},
          {rt_goods_catalog, 2, "商品目录"},
          {rt_barcode, 3, "条形码"},
          {rt_clients, 7, "客户资料"},
          {rt_system, 4, "系统维护"},
          {rt_operators, 35, "操作员设置"},
          {rt_account_sets, 43, "帐套信息"},
          {rt_hide_cost, 5, "隐藏成本价"},
          {rt_hide_tax_cost, 48, "隐藏含税成本价"},
          {rt_print_note, 49, "不打印客户备注"}}},
    };
    return groups;
}

// Removes what belongs to people who are no operators any more. A login stays while any set holds rights for its
// name, because whoever made it anew, without a password, would get those rights.
void removeLeftovers()
{
    // Rights go before logins: the second statement keeps each name that still holds rights, so in
    // the other order it would keep logins for rights about to be deleted. This one touches the
    // current set alone, while the next looks at the operators and rights of all sets.
    database().run("delete from emp_right where cac_name=? and empname<>? and empname not in "
                   "(select empname from emp_czy where cac_name=? and empname is not null)",
                   {gs_cac_name, AdministratorName, gs_cac_name});
    // The tests for null matter, because in SQL "not in" is never true against a list that
    // contains a null. A single operator without a name would keep every login from being deleted.
    database().run("delete from emp_user where empname<>? and empname not in "
                   "(select empname from emp_czy where empname is not null union "
                   "select empname from emp_right where empname is not null)",
                   {AdministratorName});
}

// Everybody admitted to the set can log in, at first without a password.
void createLogins()
{
    // Grouping by name gives one login per person. Somebody entered twice, with the numbers 3 and
    // 5, gets a single login with number 3.
    const Records fresh = database().rows("select empname, min(empid) as empid from emp_czy where cac_name=? and "
                                          "empname not in (select empname from emp_user) group by empname",
                                          {gs_cac_name});
    for (const Record &person : fresh)
        database().insert("emp_user",
                          {{"empid", person.text("empid")}, {"empname", person.text("empname")}, {"emppass", ""}});
    // Logins without any stored value get the same one as new logins. This isn't limited to the
    // current set.
    database().run("update emp_user set emppass='' where emppass is null");
}

} // namespace

w_emp_user::w_emp_user()
    : m_pages(new QTabWidget), m_operators(new OperatorGrid), m_chooser(new ChoiceBox(nullptr, false))
{
    setWindowTitle(QStringLiteral("操作员设置"));
    m_pages->setObjectName("tab_1");
    m_pages->addTab(makeOperatorsPage(), QStringLiteral("操作员(&E)"));
    m_pages->addTab(makeRightsPage(), QStringLiteral("权限(&R)"));
    auto *layout = new QGridLayout(this);
    layout->addWidget(m_pages);
    connect(m_pages, &QTabWidget::currentChanged, this, [this](int page) {
        // The rights page has index 1 because it is added second. saveOperators relies on the same
        // order when it switches pages.
        if (page == 1)
            m_chooser->setFocus();
        else
            m_operators->setFocus();
    });
}

QWidget *w_emp_user::makeOperatorsPage()
{
    auto *page = new QWidget;
    page->setObjectName("tabpage_1");
    auto *hint = new HintLine(QStringLiteral("先录入操作员的编号和姓名并保存，再到“权限”页勾选权限。"));
    hint->setObjectName("st_1");
    auto *add = button("cb_7", QStringLiteral("增加(&A)"));
    auto *remove = button("cb_8", QStringLiteral("删除(&D)"));
    auto *store = button("cb_4", QStringLiteral("保存(&S)"));
    auto *leave = button("cb_5", QStringLiteral("关闭(&C)"));
    store->setDefault(true);
    auto *frame = new QGroupBox(QStringLiteral("本帐套的操作员"));
    frame->setObjectName("gb_4");
    auto *inner = new QGridLayout(frame);
    inner->addWidget(m_operators);

    auto *layout = new QGridLayout(page);
    layout->addWidget(hint, 0, 0, 1, 5);
    layout->addWidget(frame, 1, 0, 1, 5);
    int column = 1;
    for (QPushButton *each : {add, remove, store, leave})
        layout->addWidget(each, 2, column++);
    layout->setColumnStretch(0, 1);

    // OperatorGrid connected its own handler to this signal in its constructor, and Qt calls
    // handlers in the order of connection. An edit of the administrator's row is therefore undone
    // before lookUpNumber reads the name.
    connect(m_operators, &Grid::cellEdited, this, &w_emp_user::lookUpNumber);
    connect(m_operators, &Grid::enterPressed, this, &w_emp_user::lookUpNumber);
    connect(add, &QPushButton::clicked, m_operators, &OperatorGrid::addOperator);
    connect(remove, &QPushButton::clicked, m_operators, &OperatorGrid::removeOperator);
    connect(store, &QPushButton::clicked, this, &w_emp_user::saveOperators);
    connect(leave, &QPushButton::clicked, this, &Window::close);
    return page;
}

QWidget *w_emp_user::makeRightsPage()
{
    auto *page = new QWidget;
    page->setObjectName("tabpage_2");
    m_chooser->setObjectName("ddlb_1");
    auto *label = caption(QStringLiteral("操作员(&U)"), m_chooser);
    label->setObjectName("st_2");
    auto *all = button("cb_1", QStringLiteral("全选(&A)"));
    auto *none = button("cb_3", QStringLiteral("全不选(&N)"));
    auto *store = button("cb_2", QStringLiteral("保存(&S)"));
    store->setDefault(true);

    auto *layout = new QGridLayout(page);
    layout->addWidget(label, 0, 0);
    layout->addWidget(m_chooser, 0, 1);
    layout->addWidget(all, 0, 3);
    layout->addWidget(none, 0, 4);
    layout->addWidget(store, 0, 5);
    // The empty column 2 takes the spare width and keeps the buttons at the right edge.
    layout->setColumnStretch(2, 1);
    m_chooser->setMinimumContentsLength(16);
    m_chooser->setPlaceholderText(QStringLiteral("请选择操作员"));
    for (const RightGroup &group : rightGroups()) {
        auto *frame = new QGroupBox(group.title);
        frame->setObjectName(group.name);
        auto *boxes = new QGridLayout(frame);
        boxes->setSpacing(4);
        for (const RightBox &each : group.boxes) {
            auto *box = m_boxes[each.right] = new QCheckBox(each.text);
            box->setObjectName(QStringLiteral("cbx_%1").arg(each.number));
            // count() is the number of boxes already in the frame. With 7 of them there, the
            // eighth goes to row 7 / 6 = 1 and column 7 % 6 = 1, the second place in the second
            // line.
            boxes->addWidget(box, boxes->count() / BoxesInLine, boxes->count() % BoxesInLine);
        }
        for (int column = 0; column < BoxesInLine; ++column) { // equal, so that the groups' columns line up
            boxes->setColumnStretch(column, 1);
            boxes->setColumnMinimumWidth(column, fontMetrics().horizontalAdvance(QStringLiteral("国")) * 10);
        }
        // rowCount() is the next free row. The chooser and the buttons take row 0, so the first
        // frame goes to row 1 and the next to row 2, each across all six columns.
        layout->addWidget(frame, layout->rowCount(), 0, 1, 6);
    }

    connect(m_chooser, &QComboBox::currentIndexChanged, this, &w_emp_user::showRights);
    connect(all, &QPushButton::clicked, this, [this] { tickAll(true); });
    connect(none, &QPushButton::clicked, this, [this] { tickAll(false); });
    connect(store, &QPushButton::clicked, this, &w_emp_user::storeRights);
    return page;
}

bool w_emp_user::open(const QString &)
{
    m_operators->retrieve();
    m_operators->setChoices("empname", operatorNames());
    fillChooser();
    return true;
}

// An operator who is known already keeps his number.
void w_emp_user::lookUpNumber(int row, const QString &column)
{
    // A number typed by hand stays as it is until the name is edited or confirmed with Enter.
    if (column != "empname")
        return;
    // The query isn't limited to the current set, so the number is also found for somebody whose
    // login was made in another one.
    const QString id =
        database().text("select empid from emp_user where empname=?", {m_operators->rows().text(row, "empname")});
    // A name without a login gives no number, and what the row holds is kept.
    if (!id.isEmpty())
        m_operators->rows().set(row, "empid", id);
}

bool w_emp_user::saveOperators()
{
    m_operators->acceptEdit();
    Rows &rows = m_operators->rows();
    // All rows are checked before anything is written. Spaces count as empty, and a row that was
    // added but never filled in stops the save as well.
    for (int row = 0; row < rows.count(); ++row) {
        for (const QString column : {"empid", "empname"}) {
            if (!rows.text(row, column).trimmed().isEmpty())
                continue;
            warn(QStringLiteral("操作员编号、操作员姓名不能空缺!"), QStringLiteral("提示"));
            // mayClose can call this while the rights page is in front, so the operators' page has
            // to be shown before the cell is selected.
            m_pages->setCurrentIndex(0);
            m_operators->go(row, column);
            return false;
        }
    }
    // The order matters: removeLeftovers and createLogins both read emp_czy, so the grid has to be
    // stored before them. If any of the three fails, the method ends here and the edits stay in
    // the grid.
    if (!trySave([&] {
            rows.save("emp_czy");
            removeLeftovers();
            createLogins();
        }))
        return false;
    // Reading again shows the rows as stored and finds the administrator's id anew. The chooser
    // follows, so that it offers new operators and drops removed ones.
    m_operators->retrieve();
    fillChooser();
    tell(QStringLiteral("接下来请设置操作员权限。"));
    m_pages->setCurrentIndex(1);
    m_chooser->setFocus();
    return true;
}

bool w_emp_user::mayClose()
{
    if (!m_operators->rows().hasChanges())
        return true;
    if (!saveOrDiscard(QStringLiteral("是否保存正在编辑的操作员信息?"), {}, [this] { return saveOperators(); }))
        return false;
    // The result of the clean-up is ignored, so a failure in it doesn't keep the window open.
    if (m_operators->rows().hasChanges()) // They were discarded. A save has tidied up already.
        trySave(removeLeftovers);
    return true;
}

void w_emp_user::fillChooser()
{
    // Nobody is chosen afterwards, so rights can't be stored by accident for a name that has just
    // been removed.
    m_chooser->setChoices(operatorNames());
    m_chooser->setText({});
}

void w_emp_user::showRights()
{
    const QString name = m_chooser->text();
    const bool isAdministrator = name == AdministratorName;
    // The administrator's rights are not read from storage: he is shown with full rights. With no
    // name chosen, a default str_rights is shown.
    const str_rights rights = isAdministrator ? fullRights() : name.isEmpty() ? str_rights() : loadRights(name);
    for (int right = 0; right < RightCount; ++right) {
        // Only "Y" sets a tick; any other value counts as not granted.
        m_boxes[right]->setChecked(rights[right] == "Y");
        // The administrator's boxes can be seen but not changed.
        m_boxes[right]->setEnabled(!isAdministrator);
    }
    // The ticks were set by the program, not by the user, so they are marked as stored.
    markStored(this);
}

// Returns the operator whose rights may be changed, or an empty string after a warning. The
// administrator counts as no choice, which keeps tickAll and storeRights from touching him.
QString w_emp_user::chosenOperator()
{
    const QString name = m_chooser->text();
    if (!name.isEmpty() && name != AdministratorName)
        return name;
    warn(QStringLiteral("请先选择操作员!"));
    return {};
}

// Changes just the boxes on the screen; nothing is stored until storeRights runs.
void w_emp_user::tickAll(bool ticked)
{
    if (chosenOperator().isEmpty())
        return;
    for (QCheckBox *box : m_boxes)
        box->setChecked(ticked);
}

void w_emp_user::storeRights()
{
    const QString name = chosenOperator();
    if (!name.isEmpty()) {
        str_rights rights;
        // Each right gets an explicit "Y" or "N", so a tick that was taken away is stored as well.
        for (int right = 0; right < RightCount; ++right)
            rights[right] = m_boxes[right]->isChecked() ? "Y" : "N";
        // After a failure the window stays open with its ticks, so that saving can be tried again.
        if (!trySave([&] { saveRights(name, rights); }))
            return;
        tell(QStringLiteral("操作员权限设置成功！本次权限设置再次登录软件时生效!"));
    }
    close();
}
