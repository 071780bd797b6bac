#include "books/money.h"

const QStringList &moneyKinds(bool income)
{
    static const QStringList in = {"借入款项", "收回欠款", "其他收入", "营业收入", "销售", "库存退货", "预收货款"};
    static const QStringList out = {"营业费用", "其他费用", "支付欠款", "借出款项", "进货", "销售退货", "预付货款"};
    return income ? in : out;
}
