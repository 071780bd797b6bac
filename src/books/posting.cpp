#include "books/posting.h"

#include "books/costing.h"
#include "books/documentmodel.h"
#include "books/names.h"
#include "books/numbers.h"
#include "books/session.h"
#include "books/tables.h"

#include <QRegularExpression>
#include <QSet>

namespace {

const QString BalanceNote = QStringLiteral(" , 累计应收款金额：");

void moveStock(const GoodsRules &rules, const Record &document, const Record &line)
{
    for (const LineMovement &movement : rules.movements) {
        const Decimal jhsl = line.number(rules.quantity) * movement.factor;
        const Decimal spjj = line.number(movement.cost).abs().orZero();
        Record row = line;
        for (const char *column : {"bh", "khmc", "types", "bz"})
            row.set(column, document.value(column));
        row.set("empname", gstr_user.empname);
        row.set("mdmc", line.value(movement.warehouse));
        row.set("jhsl", jhsl);
        row.set("spjj", spjj);
        row.set("jhje", jhsl * spjj);
        store("stock_log", row);
    }
}

// The catalogue follows the latest document that names the goods.
void learnGoods(const GoodsRules &rules, const Record &line)
{
    Record learnt;
    for (const char *column : {"spbh", "spys", "ggxh", "splb"}) {
        if (line.has(column))
            learnt.set(column, line.value(column));
    }
    if (!rules.learntPrice.isEmpty())
        learnt.set("spjj", line.number(rules.learntPrice));

    const QString spmc = line.text("spmc");
    const auto known = goodsNamed(spmc);
    if (!known) {
        for (const char *price : {"spjj", "spsj1", "spsj2", "spsj3", "kcslmin"}) {
            if (!learnt.has(price))
                learnt.set(price, line.number(price).orZero());
        }
        learnt.set("spmc", spmc);
        learnt.set("spdw", line.value("ggdw"));
        learnt.set("idbh", line.value("idbh"));
        return store("commod", learnt);
    }
    const QStringList columns = learnt.columns();
    const bool differs = std::any_of(columns.begin(), columns.end(), [&](const QString &column) {
        return column == "spjj" ? known->number(column) != learnt.number(column) || known->number(column).isNull()
                                : known->text(column) != learnt.text(column);
    });
    if (differs) // most often it doesn't, and nothing has to be written
        database().run("update commod set " + columns.join("=?,") + "=? where cac_name=? and spmc=?",
                       learnt.values() + QVariantList{gs_cac_name, spmc});
}

void learnNames(const DocumentKind &kind, const Record &document, const Records &lines)
{
    for (const Role role : {Role::Warehouse, Role::Unit, Role::Category, Role::Specification}) {
        QSet<QString> names;
        for (const QString &column : table(kind.lines).columnsOf(role)) {
            for (const Record &line : lines)
                names << line.text(column);
        }
        for (const QString &name : std::as_const(names))
            learnName(role, name);
    }
    learnName(Role::Account, document.text("itemmc"));
    if (!kind.party.isEmpty())
        learnName(Role::Party, document.text("khmc"), kind.party);
}

// What the client can be reached by, as the printed document shows it.
QString clientNote(const QString &khmc)
{
    const auto client = database().row(
        "select tel, address from clientml where cac_name=? and khmc=? order by id limit 1", {gs_cac_name, khmc});
    return client ? (client->text("tel") + "  " + client->text("address")).trimmed() : QString();
}

} // namespace

void postLines(const DocumentKind &kind, const Record &document, const Records &lines)
{
    for (const Record &line : lines) {
        moveStock(kind.goods, document, line);
        if (kind.goods.learnsNames)
            learnGoods(kind.goods, line);
    }
    if (kind.goods.learnsNames)
        learnNames(kind, document, lines);
}

Decimal saveDocument(const DocumentKind &kind, Record document, Records lines, Saving saving)
{
    const GoodsRules &rules = kind.goods;
    const QString number = document.text("bh");
    const QStringList headerColumns = kind.header.isEmpty() ? QStringList() : table(kind.header).columns;
    const bool paid = headerColumns.contains("ready_money");
    const bool notesBalance = kind.name == QStringLiteral("销售");

    // One value bears several names in the tables.
    document.set("djbh", number);
    document.set("types", kind.name);
    if (!document.has("khmc"))
        document.set("khmc", "");
    if (!document.has("empname"))
        document.set("empname", gstr_user.empname);
    if (!document.has("ywy"))
        document.set("ywy", document.value("empname"));

    int position = 0;
    for (Record &line : lines) {
        countLine(rules, line);
        line.set("bh", number);
        line.set("djbh", number);
        line.set("idbh", ++position);
        line.set("rq", rules.timed ? document.value("rq") : QDate::currentDate().startOfDay());
        line.set("types", kind.name);
        line.set("empname", gstr_user.empname);
        if (rules.sign != GoodsRules::ByFlag)
            line.set("flag", kind.name);
    }

    Decimal total = totalOf(rules, lines), change = 0;
    if (paid) {
        Decimal ready = document.number("ready_money").orZero();
        if (rules.sign == GoodsRules::Returned)
            ready = -ready.abs();
        total = total.rounded(2);
        change = total - ready;
        document.set("ready_money", ready);
        document.set("account_rec", ready);
    } else if (!rules.ledger.isEmpty()) {
        for (const Record &line : std::as_const(lines)) // re-priced goods: their new value less the old one
            change += line.number("zkje2") - line.number("zkje1");
    }
    document.set("je_sum", total);
    document.set("xsje", total);
    document.set("bank", document.value("itemmc"));
    document.set("bz", notesBalance ? withoutBalance(document.text("demo")) : document.text("demo"));
    if (total.isNull())
        throw DatabaseError(QStringLiteral("金额超出范围"));

    database().transaction([&] {
        if (saving == Saving::Amended)
            deleteDocument(kind, number);
        else if (isNumberTaken(number))
            throw DatabaseError(QStringLiteral("单据编号 %1 已经存在").arg(number));

        if (!rules.ledger.isEmpty() && (!paid || !change.isZero())) {
            Record debt = document;
            debt.set("ready_money", change);
            store(rules.ledger, debt);
        }
        for (const Record &line : std::as_const(lines))
            store(kind.lines, line);
        postLines(kind, document, lines);
        if (notesBalance) {
            const Decimal balance = partyBalance(rules.ledger, document.text("khmc"));
            if (!balance.isZero())
                document.set("bz", document.text("bz") + BalanceNote + balance.rounded(2).text());
        }
        document.set("demo", document.value("bz"));
        if (headerColumns.contains("kh_info"))
            document.set("kh_info", clientNote(document.text("khmc")));
        if (!kind.header.isEmpty())
            store(kind.header, document);
        if (paid) {
            document.set("in_ex_flag", database().text("select in_ex_flag from types_list where types=?", {kind.name}));
            document.set("money_char", ""); // the words of the total, not of the money
            store("in_ex_log", document);
        }
    });
    return change;
}

QString withoutBalance(const QString &demo)
{
    static const QRegularExpression note(QRegularExpression::escape(BalanceNote) + "-?[0-9.]+$");
    return QString(demo).remove(note);
}
