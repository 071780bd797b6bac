#include "docbench/w_kestrin_income.h"

#include "books/kinds.h"
#include "books/names.h"
#include "books/vouchers.h"
#include "frames/checks.h"
#include "frames/lists/find.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/unsaved.h"

static QList<Column> voucherColumns(bool isIncome)
{
    const QHash<QString, QString> captions = {
        {"types", QStringLiteral("收支项目")},
        {"account_rec", isIncome ? QStringLiteral("应收金额") : QStringLiteral("应付金额")},
        {"ready_money", isIncome ? QStringLiteral("实收金额") : QStringLiteral("实付金额")},
        {"ywy", QStringLiteral("制单人")},
    };
    QList<Column> result = columns("bh rq types khmc account_rec ready_money money_char ywy empname bank");
    for (Column &column : result) {
        column.caption = captions.value(column.name, column.caption);
        column.readOnly = QStringList{"bh", "money_char", "ywy"}.contains(column.name);
    }
    return result;
}

// Returns the voucher as it is stored. If nothing is due, that is what was paid.
static Record filledIn(Record voucher)
{
    if (voucher.number("account_rec").isZero() && !voucher.number("ready_money").isNull())
        voucher.set("account_rec", voucher.number("ready_money"));
    return voucher;
}

bool w_kestrin_income::open(const QString &number)
{
    const bool isIncome = m_kind.right == rt_cash_in;
    build({.title = isIncome ? QStringLiteral("收款单") : QStringLiteral("付款单"),
           .table = m_kind.header,
           .columns = voucherColumns(isIncome),
           .lines = {"bh rq", "types khmc", "account_rec ready_money", "money_char ywy", "empname bank"},
           .choices = {{"types", m_kind.types}, {"khmc", {}}, {"bank", {}}, {"empname", operatorNames()}},
           .fixed = {"types"},
           .enterStays = {"khmc"}},
          (isIncome ? QStringLiteral("客户来还欠款，“收支项目”要选“收回欠款”。")
                    : QStringLiteral("还供货商欠款，“收支项目”要选“支付欠款”。")) +
              QStringLiteral("\n输入单位名称关键字后按回车键可快速查询，按Tab键继续。\n"
                             "新单位名称、新帐户名称直接填写，保存后自动更新至选项列表。"));
    connect(&form(), &Form::enterPressed, this, &w_kestrin_income::enter);
    // The words follow the figure, whoever changes it.
    connect(&form().rows(), &Rows::dataChanged, this, [this](const QModelIndex &cell) {
        Rows &voucher = form().rows();
        if (voucher.columns()[cell.column()].name == "ready_money")
            voucher.set(0, "money_char", f_numberchange(voucher.number(0, "ready_money")));
    });
    if (number.isEmpty())
        return startNew();
    load(number);
    return true;
}

void w_kestrin_income::offerNames()
{
    form().setChoices("khmc", namesOf(Role::Party));
    form().setChoices("bank", namesOf(Role::Account));
}

bool w_kestrin_income::startNew()
{
    const QString number = newDocumentNumber();
    if (number.isEmpty())
        return false;
    setParameter({});
    offerNames(); // with those that the voucher before brought
    form().rows().clear();
    form().rows().add({{"rq", QDateTime::currentDateTime()},
                       {"bh", number},
                       {"types", m_kind.types.first()},
                       {"account_rec", Decimal(0)},
                       {"ready_money", Decimal(0)},
                       {"ywy", gstr_user.empname},
                       {"empname", gstr_user.empname},
                       {"bank", QStringLiteral("现金")}});
    form().followCalendar("rq");
    markStored(this);
    form().go("khmc");
    return true;
}

void w_kestrin_income::load(const QString &number)
{
    offerNames();
    Rows &voucher = form().rows();
    voucher.load(database().rows("select * from income_outlay where cac_name=? and bh=?", {gs_cac_name, number}));
    // Whoever opens a voucher signs it anew. That counts as a change, also by the same hand.
    voucher.set(0, "ywy", QString());
    voucher.set(0, "ywy", gstr_user.empname);
    form().go("khmc");
}

void w_kestrin_income::enter(const QString &column)
{
    Rows &voucher = form().rows();
    const Decimal due = voucher.number(0, "account_rec");
    if (column == "account_rec") {
        voucher.set(0, "ready_money", due);
    } else if (column == "ready_money" && due.isZero()) {
        voucher.set(0, "account_rec", voucher.number(0, "ready_money"));
    } else if (column == "khmc" && completeParty(voucher, 0)) {
        form().go("khmc"); // Another name that is typed now replaces the one that was chosen.
    }
}

void w_kestrin_income::save()
{
    Rows &voucher = form().rows();
    if (voucher.count() == 0)
        return;
    // Only Enter copies the amount due, so somebody who goes on by Tab or the mouse would collect nothing. A stored
    // voucher over 0 stays as it is.
    const bool isNewKind = voucher.id(0) == 0 || voucher.changes(0).has("types");
    const bool takesDue =
        isNewKind && isPaymentOnly(voucher.text(0, "types")) && voucher.number(0, "ready_money").isZero();
    if (takesDue)
        voucher.set(0, "ready_money", voucher.number(0, "account_rec"));
    if (store())
        goOn();
    else if (takesDue)
        voucher.set(0, "ready_money", Decimal(0)); // The amount due may yet change.
}

QStringList w_kestrin_income::doubts()
{
    const bool isIncome = m_kind.right == rt_cash_in;
    const Record voucher = filledIn(form().rows().record(0));
    // Whoever corrects the amount due may forget the paid one, which doesn't follow by itself.
    const Decimal due = voucher.number("account_rec"), paid = voucher.number("ready_money");
    if (due != paid) {
        const QString amounts = isIncome ? QStringLiteral("应收 %1，实收 %2") : QStringLiteral("应付 %1，实付 %2");
        return {amounts.arg(due.rounded(2).text(), paid.rounded(2).text())};
    }
    // Whoever leaves the kind of a new voucher as it is takes a debtor's money, and he still owes it.
    const Decimal debt = form().rows().id(0) == 0 ? debtLeftAlone(voucher) : 0;
    if (debt <= 0)
        return {};
    const QString text =
        isIncome ? QStringLiteral("%1 仍欠 %2，本单不减少欠款") : QStringLiteral("仍欠 %1 %2，本单不减少欠款");
    return {text.arg(voucher.text("khmc"), debt.rounded(2).text())};
}

bool w_kestrin_income::store()
{
    static const QString names = QStringLiteral("收支项目、客户名称、经办人、帐户不能空缺!");
    static const QString amounts = QStringLiteral("请填写金额!");
    static const QList<RequiredField> required = {{"types", names},         {"khmc", names},
                                                  {"account_rec", amounts}, {"ready_money", amounts},
                                                  {"empname", names},       {"bank", names}};
    Rows &rows = form().rows();
    if (!confirmSave([&] { return namesInVoucher(rows.record(0)); }, true, [this] { return doubts(); }))
        return false;
    rows.set(0, filledIn(rows.record(0)));
    if (!f_save_text(rows.record(0), required) || !trySave([&] { saveVoucher(rows.record(0), {rows.id(0)}); }))
        return false;
    rows.load({rows.record(0)}); // nothing is pending any more
    return true;
}

// Tells what was booked, and offers to print it and to enter the next one.
void w_kestrin_income::goOn()
{
    const Record voucher = form().rows().record(0);
    if (const DebtChange debt = debtChange(voucher); !debt.notice.isEmpty())
        warn(debt.notice, debt.title);
    if (ask(QStringLiteral("是否打印%1?").arg(windowTitle())))
        choose("w_printchoose", {{"types", voucher.text("types")}, {"bh", voucher.text("bh")}});
    if (!ask(QStringLiteral("是否继续录入新单据?")) || !startNew())
        close();
}
