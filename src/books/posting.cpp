/*
 * Saves, amends and deletes documents together with what they post to the stock, the debts, the
 * money journal and the lists of names. saveDocument completes header, lines and amounts in
 * memory, then writes everything in one transaction. An amended document is deleted with its
 * postings and stored anew. The order of the steps matters, because they read balances from the
 * ledgers and pass on a document whose remark and amounts change on the way.
 */
#include "books/posting.h"

#include "books/costing.h"
#include "books/firstpurchase.h"
#include "books/numbers.h"
#include "books/session.h"
#include "books/tables.h"

namespace {

QString onLine(int line)
{
    // Lines count from 1. The 0 stands for a figure of the whole document, whose message then
    // names no line.
    return line > 0 ? QStringLiteral("第%1行").arg(line) : QString();
}

// The total is checked as it grows, so that the message can name the line that makes it too large.
void checkLines(const GoodsRules &rules, const Records &lines)
{
    Decimal total = 0;
    int position = 0;
    for (const Record &line : lines) {
        const Decimal quantity = line.number(rules.quantity);
        // The position moves on here, so the checks below name the same line.
        checkFigure(quantity, ++position);
        for (const LineAmount &amount : rules.amounts) {
            checkFigure(line.number(amount.price), position);
            checkFigure(line.number(amount.column), position);
        }
        // Quantity and cost can both be in range while their product, the value in the stock
        // ledger, is not.
        for (const LineMovement &movement : rules.movements)
            checkFigure(quantity * line.number(movement.cost).orZero(), position);
        // The last amount of the rules is the one that the document adds up, so rules for
        // documents with lines need at least one.
        total += line.number(rules.amounts.last().column);
        checkFigure(total.rounded(2), position);
    }
}

// What a supplier is paid is what the stock is worth, so whatever changes the debt to him has his discount in the
// ledger. The opening stock is posted by the rules of a purchase. The price stays the one before the discount, by which
// the catalogue and a later return go.
void moveStock(const GoodsRules &rules, const Record &document, const Record &line)
{
    const bool isDiscounted = rules.ledger == "report_debt";
    for (const LineMovement &movement : rules.movements) {
        // The factor gives the direction: 5 pieces with a factor of -1 enter the ledger as -5, and
        // at a cost of 8 their value is -40.
        const Decimal jhsl = line.number(rules.quantity) * movement.factor;
        const Decimal cost = line.number(movement.cost).orZero();
        const Decimal spjj = movement.cost == "xscb" ? cost.abs() : cost; // A return's line holds "xscb" with a minus.
        Record row = withAttributes(line);
        // These come from the document, whatever the line holds under the same names.
        for (const char *column : {"bh", "khmc", "types", "bz"})
            row.set(column, document.value(column));
        if (!row.has("sptm") || row.text("sptm").isEmpty())
            row.set("sptm", NoValue);
        row.set("empname", rules.moverColumn.isEmpty() ? gstr_user.empname : document.text(rules.moverColumn));
        // A rule with two movements writes two rows for a line, each with the warehouse from its
        // own column.
        row.set("mdmc", line.value(movement.warehouse));
        if (const Decimal limit = movement.cost == "xscb" ? waitingLimit(rules, line) : Decimal(); !limit.isNull())
            row.set("waits", limit);
        row.set("jhsl", jhsl);
        row.set("spjj", spjj);
        row.set("zk", isDiscounted ? line.number("zk") : Decimal());
        // Ten pieces at 20 with a "zk" of 0.9 are worth 180, while "spjj" stays at 20.
        row.set("jhje", isDiscounted ? jhsl * spjj * line.number("zk") : jhsl * spjj);
        store("stock_log", row);
    }
}

// Leaves out the goods, which learnGoods adds together with their description.
GivenNames namesIn(const DocumentKind &kind, const Record &document, const Records &lines)
{
    GivenNames result;
    // The party of the kind serves both as the test and as the flag that a new party gets.
    if (!kind.party.isEmpty())
        result << GivenName{Role::Party, document.text("khmc"), kind.party};
    if (document.has("itemmc"))
        result << GivenName{Role::Account, document.text("itemmc")};
    for (const Role role : {Role::Warehouse, Role::Category, Role::Specification, Role::Unit}) {
        // A table may have several columns for a role, and lines often repeat a name. newNames
        // sorts out the repetitions and the empty names later.
        for (const QString &column : table(kind.lines).columnsOf(role)) {
            for (const Record &line : lines) {
                if (line.has(column))
                    result << GivenName{role, line.text(column)};
            }
        }
    }
    return result;
}

// One value bears several names in the tables.
void completeHeader(const DocumentKind &kind, Record &document)
{
    document.set("djbh", document.value("bh"));
    document.set("types", kind.name);
    // The operator must be filled in before "ywy", which takes him as its default.
    document.setDefaults({{"khmc", ""}, {"demo", ""}, {"empname", gstr_user.empname}});
    document.setDefaults({{"ywy", document.value("empname")}});
    if (document.has("itemmc"))
        document.set("bank", document.value("itemmc"));
    // An amended document may come with the balance that its last save appended. Without this,
    // fullRemark would append a second one.
    document.set("bz", kind.goods.notesBalance ? withoutBalance(document.text("demo")) : document.text("demo"));
}

void completeLines(const DocumentKind &kind, const Record &document, Records &lines)
{
    int position = 0;
    for (Record &line : lines) {
        countLine(kind.goods, line);
        // Numbering anew closes the gaps that removed lines have left.
        line.set("idbh", ++position);
        for (const char *column : {"bh", "djbh", "types"})
            line.set(column, document.value(column));
        // Lines of a kind that isn't timed get the start of today, even if the document has
        // another date.
        line.set("rq", kind.goods.timed ? document.value("rq") : QDate::currentDate().startOfDay());
        line.set("empname", gstr_user.empname);
        // Where the sign goes by the flag, the line brings its own, which must not be overwritten.
        if (kind.goods.sign != GoodsRules::ByFlag)
            line.set("flag", kind.name);
    }
}

void completeAmounts(const DocumentKind &kind, Record &document, const Records &lines)
{
    Decimal total = totalOf(kind.goods, lines);
    if (kind.isPaid()) {
        total = total.rounded(2);
        // Missing money counts as 0, which leaves the full total as debt.
        const Decimal typed = document.has("ready_money") ? document.number("ready_money").orZero() : 0;
        // A return pays money back, so 50 and -50 both become -50.
        const Decimal money = kind.goods.sign == GoodsRules::Returned ? -typed.abs() : typed;
        document.set("ready_money", money);
        document.set("account_rec", money);
    }
    document.set(kind.goods.totalColumn, total);
}

// By how much the party's balance grows.
Decimal debtOf(const DocumentKind &kind, const Record &document, const Records &lines)
{
    if (kind.goods.ledger.isEmpty())
        return 0;
    // This needs the amounts from completeAmounts. A sale of 100 with 30 paid adds 70, and a
    // return of -100 with -40 paid back adds -60.
    if (kind.isPaid())
        return document.number("je_sum") - document.number("ready_money");
    Decimal change = 0;
    for (const Record &line : lines) // re-priced goods: their new value less the old one
        change += line.number("zkje2") - line.number("zkje1");
    return change.rounded(2); // Less than a cent could never be paid.
}

void postDebt(const DocumentKind &kind, Record document, Decimal debt)
{
    // A paid document that leaves no debt gets no row in the ledger. One that re-prices goods gets
    // its row even if the change is zero.
    if (kind.goods.ledger.isEmpty() || (kind.isPaid() && debt.isZero()))
        return;
    checkFigure(debt);
    // In a debt ledger this column holds the debt. The change stays in the copy, because postMoney
    // still needs the cash in the caller's document.
    document.set("ready_money", debt);
    store(kind.goods.ledger, document);
}

// With the balance as it stands now, this document included.
QString fullRemark(const DocumentKind &kind, const Record &document)
{
    // The balance comes from the ledger, so postDebt must have run before.
    const Decimal balance = toldDebt(kind, document.text("khmc"));
    return balance.isZero() ? document.text("bz") : document.text("bz") + BalanceNote + balance.rounded(2).text();
}

// With the earlier debt as it stands now, before this document is posted. A remark that tells none gets none.
QString renewedRemark(const DocumentKind &kind, const Record &document)
{
    // The second pattern also takes the blank after the note, so that removing it leaves no double
    // one.
    static const QRegularExpression note = debtNote(EarlierDebt), wholeNote(note.pattern() + " ?");
    QString remark = document.text("bz");
    if (!kind.goods.notesBalance || !note.match(remark).hasMatch())
        return remark;
    // makeRoom must have deleted the earlier postings of an amended document by now, or the
    // balance would include them.
    const Decimal balance = toldDebt(kind, document.text("khmc"));
    return balance.isZero() ? remark.remove(wholeNote) : remark.replace(note, EarlierDebt + balance.rounded(2).text());
}

void storeHeader(const DocumentKind &kind, Record document)
{
    if (kind.header.isEmpty())
        return;
    // The header keeps the finished remark, the same one that postMoney writes to the journal.
    document.set("demo", document.value("bz"));
    if (kind.headerHas("kh_info"))
        document.set("kh_info", clientNote(document.text("khmc")));
    store(kind.header, document);
}

void postMoney(const DocumentKind &kind, Record document)
{
    if (!kind.isPaid())
        return;
    // Money needs an account, and a document without a "bank" column counts as having none.
    checkMoney(document.has("bank") ? document.text("bank") : QString(), document.number("ready_money"));
    document.set("in_ex_flag", database().text("select in_ex_flag from types_list where types=?", {kind.name}));
    document.set("money_char", ""); // the words of the total, not of the money
    store("in_ex_log", document);
}

void deleteRows(const QStringList &tables, const QString &number)
{
    for (const QString &name : tables) {
        database().run("delete from " + name + " where cac_name=? and " + table(name).numberColumn() + "=?",
                       {gs_cac_name, number});
    }
}

void deleteStored(const DocumentKind &kind, const QString &number)
{
    // This comes first, so that a refusal leaves the rows untouched.
    checkUnsettled(kind, number);
    deleteRows(kind.tables(), number);
    deletePostings(number);
}

} // namespace

Saving overStored(const DocumentKind &kind, const QString &number)
{
    // The version is read at this moment, so the save replaces whatever is stored now. A change
    // after this call still makes makeRoom refuse.
    return {storedVersion(kind, number)};
}

void makeRoom(const DocumentKind &kind, const QString &number, Saving saving)
{
    if (!saving.amends()) {
        if (isNumberTaken(number))
            throw DatabaseError(QStringLiteral("单据编号 %1 已经存在").arg(number));
        return;
    }
    checkUnsettled(kind, number);
    const qint64 stored = storedVersion(kind, number);
    // Such a kind counts goods but moves none, so it can be stored again even if somebody has
    // deleted it meanwhile.
    const bool postsNothing = !kind.goods.quantity.isEmpty() && kind.goods.movements.isEmpty();
    // If the document was opened at version 3, a stored 3 is replaced and a stored 4 is refused as
    // changed by others. A stored 0 means that it is gone.
    if (stored == saving.version)
        deleteStored(kind, number);
    else if (stored != 0)
        throw DatabaseError(QStringLiteral("单据 %1 已被其他人修改，请关闭后重新打开。").arg(number));
    else if (!postsNothing) // whoever deleted it meanwhile counts on the stock and the money without it
        throw DatabaseError(QStringLiteral("单据 %1 已经删除").arg(number));
}

void deleteDocument(const DocumentKind &kind, const QString &number)
{
    database().transaction([&] {
        // The lines must be read before they are deleted, since the steps after that need to know
        // which goods they concerned.
        const Records lines = kind.goods.learntPrice.isEmpty() ? Records() : storedRows(kind.lines, number);
        deleteStored(kind, number);
        renewWaitingCosts(kind, lines);
        learnGoods(kind.goods, {}, lines);
    });
}

// A number is unique across kinds, so its ledger rows are one document's alone.
void deletePostings(const QString &number)
{
    deleteRows({"stock_log", "in_ex_log", "report_cred", "report_debt", "income_outlay"}, number);
}

void checkFigure(Decimal figure, int line)
{
    if (!figure.isInRange())
        throw DatabaseError(onLine(line) + QStringLiteral("金额超出范围"));
}

void checkMoney(const QString &account, Decimal amount, int line)
{
    checkFigure(amount, line);
    // Both "" and "--" count as no account, but an amount of zero needs none.
    if (!amount.isZero() && isNoName(account))
        throw DatabaseError(onLine(line) + QStringLiteral("帐户不能空缺!"));
}

void postLines(const DocumentKind &kind, const Record &document, const Records &lines,
               const std::optional<Records> &replaced)
{
    // All lines are checked before the first of them moves any stock.
    checkLines(kind.goods, lines);
    for (const Record &line : lines)
        moveStock(kind.goods, document, line);
    // The replaced lines are included because goods that the amendment dropped are affected as
    // well.
    renewWaitingCosts(kind, lines + replaced.value_or(Records()));
    if (!kind.goods.learnsNames)
        return;
    learnGoods(kind.goods, lines, replaced);
    learnNames(namesIn(kind, document, lines));
}

GivenNames namesInDocument(const DocumentKind &kind, const Record &document, const Records &lines,
                           const std::optional<Records> &replaced)
{
    // The condition is that of postLines, so this foretells the names without storing any.
    if (!kind.goods.learnsNames)
        return {};
    GivenNames goods;
    for (const Record &line : newGoods(lines, replaced))
        goods << GivenName{Role::Goods, line.text("spmc")};
    return goods + namesIn(kind, document, lines);
}

Decimal saveDocument(const DocumentKind &kind, Record document, Records lines, Saving saving)
{
    completeHeader(kind, document);
    completeLines(kind, document, lines);
    completeAmounts(kind, document, lines);
    const Decimal debt = debtOf(kind, document, lines);
    // An open document has a settlement that isn't reached yet. Its lines are stored and checked
    // but move no stock and teach no names, while its debt and money are posted all the same.
    const bool isOpen = kind.settlement && document.text(kind.settlement->column) != kind.settlement->text;
    database().transaction([&] {
        std::optional<Records> replaced;
        // makeRoom deletes the old lines, so they must be read before it. For a new document this
        // stays unset, which differs from an empty list.
        if (saving.amends() && kind.goods.learnsNames)
            replaced = storedRows(kind.lines, document.text("bh"));
        makeRoom(kind, document.text("bh"), saving);
        // This has to lie between makeRoom and postDebt, where the ledger holds neither the old
        // nor the new debt of this document.
        document.set("bz", renewedRemark(kind, document));
        for (const Record &line : std::as_const(lines))
            store(kind.lines, withAttributes(line));
        if (isOpen)
            checkLines(kind.goods, lines);
        else
            postLines(kind, document, lines, replaced);
        postDebt(kind, document, debt);
        // The debt is in the ledger now, and header and money are still to come, so both get the
        // remark with the new balance.
        document.set("bz", fullRemark(kind, document));
        storeHeader(kind, document);
        postMoney(kind, document);
    });
    return debt;
}

Decimal toldDebt(const DocumentKind &kind, const QString &khmc)
{
    // A zero makes the callers leave the balance out of the remark.
    return kind.goods.notesBalance && khmc != RetailClient ? partyBalance(kind.goods.ledger, khmc) : 0;
}

QRegularExpression debtNote(const QString &text)
{
    // The text goes into the pattern as it is, so characters with a meaning in regular expressions
    // would act as such. The number after it may be negative.
    return QRegularExpression(text + "-?[0-9.]+");
}

QString withoutBalance(const QString &demo)
{
    static const QRegularExpression note = debtNote(BalanceNote);
    // remove changes the text in place, hence the copy.
    return QString(demo).remove(note);
}
