#include "frames/checks.h"

#include "books/numbers.h"
#include "books/words.h"
#include "runtime/controls/questions.h"

static bool passes(const std::optional<QString> &fault)
{
    if (fault)
        warn(*fault, QStringLiteral("提示"));
    return !fault;
}

static QString numberOrFull(const std::optional<QString> &number, const QString &fault)
{
    if (number)
        return *number;
    warn(fault, QStringLiteral("提示"));
    return "full";
}

QString f_fph()
{
    return numberOrFull(drawNumber(), QStringLiteral("当日开票单号超出设定范围!"));
}

QString f_fph_rq()
{
    return f_fph();
}

QString f_income_bh()
{
    return numberOrFull(drawGoodsNumber(), QStringLiteral("商品编号超出定义范围!"));
}

QString newDocumentNumber()
{
    const QString number = f_fph();
    if (number == "full")
        return {};
    if (isNumberTaken(number)) {
        skipStoredNumbers(number);
        warn(QStringLiteral("检测到新增单据编号已经存在！！\r请不要修改电脑日期来录入单据！"));
        return {};
    }
    return number;
}

bool f_save_text(const Rows &rows, const QList<RequiredField> &fields)
{
    return passes(firstFault(rows, fields));
}

bool f_save_text(const Record &record, const QList<RequiredField> &fields)
{
    return passes(firstFault(record, fields));
}

QString f_numberchange(Decimal amount)
{
    if (const std::optional<QString> words = amountInWords(amount))
        return *words;
    tell(QStringLiteral("金额转换时必须小于1万亿!"));
    return {};
}
