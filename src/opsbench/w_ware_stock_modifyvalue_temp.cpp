#include "opsbench/w_ware_stock_modifyvalue_temp.h"

#include "runtime/controls/questions.h"

// A new price that was forgotten would wipe the catalogue's and lower the debt by the goods' whole value.
bool w_ware_stock_modifyvalue_temp::mayStore()
{
    const int row = grid().rows().find({{"spjj2", Condition::Equals, Decimal(0)}});
    return row < 0 || ask(QStringLiteral("第%1行新进价为0，是否继续保存?").arg(row + 1));
}
