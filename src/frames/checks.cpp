/*
 * Turns faults that come back as optional values into message boxes and leaves callers a plain
 * result to test: false, an empty text or "full". A document number passes two stages: f_fph draws
 * it, and newDocumentNumber then checks it against the stored documents. confirmSave puts the new
 * names and the caller's doubts into one question before a save.
 */
#include "frames/checks.h"

#include "books/numbers.h"
#include "books/renaming.h"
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
    // f_fph has shown its message already, so this returns without a second one.
    if (number == "full")
        return {};
    if (isNumberTaken(number)) {
        skipStoredNumbers(number);
        warn(QStringLiteral("检测到新增单据编号已经存在！！\r请不要修改电脑日期来录入单据！"));
        return {};
    }
    return number;
}

// Returns a line for each list, as "新仓库：后库、二楼". It names three at most, so that the question stays small.
static QStringList told(const GivenNames &newNames)
{
    QList<std::pair<QString, QStringList>> lists;
    for (const GivenName &given : newNames) {
        const QString list = given.role == Role::Goods   ? QStringLiteral("商品")
                             : given.role == Role::Party ? given.flag
                                                         : column(listOf(given.role).column).caption;
        // Only the last list is compared, so names of one list must come one after another;
        // otherwise the list gets a second line.
        if (lists.isEmpty() || lists.last().first != list)
            lists.append({list, {}});
        lists.last().second << given.name;
    }
    QStringList lines;
    for (const auto &[list, names] : std::as_const(lists)) {
        // Five names show the first three and then "……共 5 个"; exactly three show no number.
        const QString number = names.size() > 3 ? QStringLiteral("……共 %1 个").arg(names.size()) : QString();
        lines << QStringLiteral("新") + list + QStringLiteral("：") + names.mid(0, 3).join(QStringLiteral("、")) +
                     number;
    }
    return lines;
}

bool confirmSave(const std::function<GivenNames()> &names, bool alwaysAsks, const std::function<QStringList()> &doubts)
{
    QStringList notes;
    // Both callbacks run inside the try, so a database error in either of them refuses the save
    // before the question is asked.
    try {
        catchUpWithRenamings(); // The save does so too, and a name that somebody has just changed is not new.
        notes = told(newNames(names())) + doubts();
    } catch (const DatabaseError &error) {
        warn(QStringLiteral("保存失败!") + '\n' + error.text(), QStringLiteral("错误信息"));
        return false;
    }
    // With no notes and alwaysAsks false, the answer is yes without a question.
    return (notes.isEmpty() && !alwaysAsks) ||
           ask(QStringLiteral("是否确认保存单据?"), {}, Answer::No, notes.join('\n'));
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
