/*
 * Fills a form with one transfer between two accounts and stores it. open builds the form, then
 * loads the transfer with the given number or adds a new one with default values. save checks that
 * record, asks for confirmation and writes it. Both work on row 0 of form().rows().
 */
#include "system/w_account_inout.h"

#include "books/names.h"
#include "books/session.h"
#include "books/vouchers.h"
#include "frames/checks.h"
#include "runtime/controls/saving.h"

bool w_account_inout::open(const QString &number)
{
    QList<Column> fields = columns("bh rq account_out account_in money_je types empname cac_name");
    // The first column is bh, which open looks up or assigns, so it can't be typed over.
    fields.first().readOnly = true;
    const QStringList accounts = namesOf(Role::Account);
    build({.title = QStringLiteral("帐户转存"),
           .table = "account_inout",
           .columns = fields,
           .lines = {"bh rq", "account_out account_in", "money_je empname"},
           .choices = {{"account_out", accounts}, {"account_in", accounts}, {"empname", operatorNames()}},
           .fixed = {"account_out"}, // what a mistyped account paid would be missing from no balance
           .closeTitle = QStringLiteral("提示")},
          QStringLiteral("提示：金额从付款帐户转入收款帐户，新的收款帐户直接填写，保存后自动更新至选项列表。"));
    Rows &transfer = form().rows();
    if (!number.isEmpty()) {
        transfer.load(database().rows("select * from account_inout where cac_name=? and bh=?", {gs_cac_name, number}));
    } else {
        const QString fresh = newDocumentNumber();
        // Without a number nothing is added and the window doesn't open.
        if (fresh.isEmpty())
            return false;
        transfer.add({{"bh", fresh},
                      {"rq", QDateTime::currentDateTime()},
                      {"money_je", Decimal(0)},
                      {"types", QStringLiteral("存款取款")},
                      {"empname", gstr_user.empname},
                      {"cac_name", gs_cac_name}});
        form().followCalendar("rq");
    }
    form().go("account_out");
    return true;
}

void w_account_inout::save()
{
    static const QString missing = QStringLiteral("付款帐户、收款帐户不能空缺!");
    static const QList<RequiredField> required = {
        {"account_out", missing}, {"account_in", missing}, {"money_je", QStringLiteral("金额不能为0.00！"), true}};
    Rows &transfer = form().rows();
    // The tests stop at the first that fails, so the question isn't asked about an unchanged or
    // incomplete transfer.
    if (!transfer.hasChanges() || !f_save_text(transfer.record(0), required) ||
        !confirmSave([&] { return namesInTransfer(transfer.record(0)); }, false))
        return;
    const auto write = [&] { saveAccountTransfer(transfer.record(0), {transfer.id(0)}); };
    // After a failed write the window stays open and the changes remain pending for another try.
    if (!trySave(write, QStringLiteral("保存失败!"), QStringLiteral("错误")))
        return;
    transfer.load({transfer.record(0)}); // nothing is pending any more
    close();
}
