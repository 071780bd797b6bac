/*
 * Turns vouchers and account transfers into database rows. A table of kinds tells which debt
 * ledger a voucher type moves and how the amount is found, and the questions about debts and names
 * are answered from it. A save runs in one transaction: it makes room for the number, writes the
 * voucher and its money journal row, posts the debt change if there is one, and learns the names.
 * A transfer has no debt to post.
 */
#include "books/vouchers.h"

#include "books/costing.h"
#include "books/kinds.h"
#include "books/tables.h"

#include <algorithm>

namespace {

struct VoucherKind {
    enum Change { Rest, Less, More }; // what is left to pay; the paid amount, taken off or added
    const char *types;
    const char *ledger;
    Change change;
    const char *notice;
    const char *lessNotice = ""; // when more was paid than was due
};

const VoucherKind kinds[] = {
    {"营业收入", "report_cred", VoucherKind::Rest, "结余金额已计入应收帐款!", "结余金额已冲减应收帐款!"},
    {"其他收入", "report_cred", VoucherKind::Rest, "结余金额已计入应收帐款!", "结余金额已冲减应收帐款!"},
    {"收回欠款", "report_cred", VoucherKind::Less, "收款已冲减应收帐款!"},
    {"预收货款", "report_cred", VoucherKind::Less, "收款已冲减应收帐款!"},
    {"借入款项", "report_debt", VoucherKind::More, "借款已计入应付帐款!"},
    {"营业费用", "report_debt", VoucherKind::Rest, "结余金额已计入应付帐款!", "结余金额已冲减应付帐款!"},
    {"其他费用", "report_debt", VoucherKind::Rest, "结余金额已计入应付帐款!", "结余金额已冲减应付帐款!"},
    {"支付欠款", "report_debt", VoucherKind::Less, "已冲减应付帐款!"},
    {"预付货款", "report_debt", VoucherKind::Less, "已冲减应付帐款!"},
    {"借出款项", "report_cred", VoucherKind::More, "借款已计入应收帐款!"},
};

// A type that isn't in the table throws, so no debt is posted to a guessed ledger.
const VoucherKind &kindOf(const Record &voucher)
{
    for (const VoucherKind &kind : kinds) {
        if (voucher.text("types") == kind.types)
            return kind;
    }
    throw DatabaseError("no voucher kind " + voucher.text("types"));
}

} // namespace

DebtChange debtChange(const Record &voucher)
{
    const VoucherKind &kind = kindOf(voucher);
    const Decimal due = voucher.number("account_rec"), paid = voucher.number("ready_money");
    switch (kind.change) {
    case VoucherKind::Less:
        return {kind.ledger, -paid, kind.notice};
    case VoucherKind::More:
        return {kind.ledger, paid, kind.notice};
    case VoucherKind::Rest:
        break;
    }
    // With account_rec 100 and ready_money 60 the debt grows by 40. With 150 paid the change is
    // -50, which lowers the debt and brings the other notice. An exact payment returns an empty
    // ledger, so nothing is posted.
    if (due > paid)
        return {kind.ledger, due - paid, kind.notice};
    if (due < paid)
        return {kind.ledger, due - paid, kind.lessNotice, QStringLiteral("提示")};
    return {};
}

Decimal debtLeftAlone(const Record &voucher)
{
    const QString party = voucher.text("khmc");
    const bool isPaid = voucher.number("ready_money") > 0;
    // An empty ledger means a bill that was paid exactly, since the payment kinds name a ledger
    // whatever the amount.
    if (!isPaid || party == RetailClient || !debtChange(voucher).ledger.isEmpty())
        return 0;
    return partyBalance(kindOf(voucher).ledger, party);
}

bool isPaymentOnly(const QString &types)
{
    // An unknown type gives false here, where kindOf would throw.
    return std::ranges::any_of(
        kinds, [&](const VoucherKind &kind) { return types == kind.types && kind.change != VoucherKind::Rest; });
}

void storeVoucherRows(const Record &voucher, Record journal)
{
    checkFigure(voucher.number("account_rec"));
    checkMoney(voucher.text("bank"), voucher.number("ready_money"));
    store("income_outlay", voucher);
    // The flag comes from types_list and replaces one that the record may hold. The journal is a
    // copy, so the caller's record stays as it was.
    journal.set("in_ex_flag",
                database().text("select in_ex_flag from types_list where types=?", {voucher.text("types")}));
    store("in_ex_log", journal);
}

GivenNames namesInVoucher(const Record &voucher)
{
    const bool isClient = QLatin1String(kindOf(voucher).ledger) == QLatin1String("report_cred");
    return {{Role::Party, voucher.text("khmc"), isClient ? QStringLiteral("客户") : QStringLiteral("供货商")},
            {Role::Account, voucher.text("bank")}};
}

void saveVoucher(const Record &voucher, Saving saving)
{
    database().transaction([&] {
        makeRoom(documentKind(voucher.text("types")), voucher.text("bh"), saving);
        storeVoucherRows(voucher, voucher);

        const DebtChange debt = debtChange(voucher);
        if (!debt.ledger.isEmpty()) {
            Record row = voucher;
            // The debt ledgers have no account_rec column, so ready_money carries the signed
            // change there instead of the paid amount.
            row.set("ready_money", debt.amount);
            store(debt.ledger, row);
        }
        learnNames(namesInVoucher(voucher));
    });
}

GivenNames namesInTransfer(const Record &transfer)
{
    return {{Role::Account, transfer.text("account_in")}}; // The paying account is always chosen from the list.
}

void saveAccountTransfer(const Record &transfer, Saving saving)
{
    database().transaction([&] {
        makeRoom(documentKind(QStringLiteral("存款取款")), transfer.text("bh"), saving);
        for (const char *account : {"account_out", "account_in"})
            checkMoney(transfer.text(account), transfer.number("money_je"));
        store("account_inout", transfer);
        learnNames(namesInTransfer(transfer));
    });
}
