#pragma once

// A few weeks of a small shop, whose figures can be worked out by hand.

#include "books/names.h"
#include "books/repairs.h"
#include "books/tables.h"
#include "books/vouchers.h"

inline QDateTime in2026(int month, int day, int hour = 10)
{
    return QDate(2026, month, day).startOfDay().addSecs(hour * 3600);
}

// Makes the header of a document that is paid in cash. Its day and hour give it its number, as in "20260302-0010".
inline Record cashHeader(const QDateTime &moment, const QString &party, Decimal paid)
{
    return {{"bh", moment.toString("yyyyMMdd-00HH")},
            {"rq", moment},
            {"khmc", party},
            {"empname", gstr_user.empname},
            {"ywy", gstr_user.empname},
            {"itemmc", "现金"},
            {"bank", "现金"},
            {"ready_money", paid}};
}

// Books a goods document with one line of cups, which cost 6. The price of a price adjustment is the new one.
inline void bookCups(const QString &types, const Record &header, int quantity, Decimal price, Decimal discount = 1)
{
    const DocumentKind &kind = documentKind(types);
    Record line = {{"spmc", "杯子"}, {"ggdw", "个"}, {"mdmc", "仓库"}, {"zk", discount}};
    for (const char *attribute : {"spbh", "splb", "ggxh", "spys"})
        line.set(attribute, "--");
    for (const char *cost : {"xscb", "spjj1"})
        line.set(cost, Decimal(6));
    line.set(kind.goods.amounts.last().price, price);
    line.set(kind.goods.quantity, Decimal(quantity));
    if (types == RepairKind)
        return saveRepair(header, {line}, {}, Saving::New);
    saveDocument(kind, header, {line}, Saving::New);
}

inline void bookVoucher(const QString &types, Record header, Decimal billed = 0)
{
    header.set("types", types);
    header.set("account_rec", billed);
    saveVoucher(header, Saving::New);
}

// Books the following in the current account set, in 2026.
//   28 February  The books open with 1000 in cash, and 甲 owes 50.
//    2 March     We buy 100 cups at 6 from 乙 and pay 400. We sell 甲 40 at 10, less a tenth, for 100 down.
//    3 March     甲 returns 5 at 9 and gets 15, pays 120 of his debt, and bills us 70, of which we pay 30.
//    1 April     乙 reprices 10 cups from 6 to 5.
inline void bookCupShop()
{
    Record funds = cashHeader(in2026(2, 28), "建账金额", 1000), debt = cashHeader(in2026(2, 28), "甲", 50);
    funds.set("bh", "期初现金");
    funds.set("types", "建账金额");
    funds.set("account_rec", Decimal(1000));
    store("income_outlay", funds);
    learnName(Role::Account, "现金");
    debt.set("bh", "期初应收款");
    debt.set("types", "期初应收款");
    store("report_cred", debt);
    learnName(Role::Party, "甲", "客户");

    bookCups("进货", cashHeader(in2026(3, 2, 9), "乙", 400), 100, 6);
    bookCups("销售", cashHeader(in2026(3, 2, 10), "甲", 100), 40, 10, Decimal::parse("0.9"));
    bookCups("销售退货", cashHeader(in2026(3, 3, 9), "甲", 15), 5, 9);
    bookVoucher("收回欠款", cashHeader(in2026(3, 3, 10), "甲", 120));
    bookVoucher("营业费用", cashHeader(in2026(3, 3, 11), "甲", 30), 70);
    bookCups("库存调价", cashHeader(in2026(4, 1), "乙", 0), 10, 5);
}
