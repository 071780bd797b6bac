/*
 * Builds the SQL behind party balances and statements of account from the two debt ledgers and the
 * goods documents. The text is put together from the document kinds, so goodsKindsOf decides which
 * line tables take part, and selectFor binds the placeholders that the fragments share. For a
 * statement, balanceBefore gives the opening amount, statementLines the rows, and a loop then adds
 * up the running balance. partyBalances needs only the sums of the ledgers.
 */
#include "books/debts.h"

#include "books/journal.h"
#include "books/kinds.h"
#include "books/tables.h"
#include "runtime/data/select.h"

namespace {

// These names go into the SQL as table names and are compared with the ledger in the goods rules,
// so all three places must agree.
const QString Receivables = QStringLiteral("report_cred"), Payables = QStringLiteral("report_debt");

// These are SQL expressions for the figures of a line.
struct LineFigures {
    QString quantity, price, amount;
};

LineFigures figuresOf(const DocumentKind &kind)
{
    // A price adjustment counts by its differences. Five pieces that go from 10 in spjj1 to 12 in
    // spjj2 with zk 1 give the price 2 and the amount 10.
    if (!kind.isPaid())
        return {kind.goods.quantity, "spjj2-spjj1", "zkje2-zkje1"};
    // The last amount of the kinds with a ledger is the discounted one, for example zkje at spsj
    // for a sale.
    return {kind.goods.quantity, kind.goods.amounts.last().price, kind.goods.amounts.last().column};
}

QList<const DocumentKind *> goodsKindsOf(const QString &ledger)
{
    // The pointers stay valid because documentKinds returns a reference to one static, constant
    // list.
    QList<const DocumentKind *> kinds;
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.goods.ledger == ledger)
            kinds << &kind;
    }
    return kinds;
}

Select selectFor(const QString &from, const DebtRows &asked)
{
    Select select(from);
    select.let(asked.period.bounds());
    // The employee is bound even if the name is empty. Whether the query mentions it is up to
    // ofEmployee.
    select.let({{"set", gs_cac_name}, {"employee", asked.employee}});
    return select;
}

QString otherLedger(const QString &ledger)
{
    return ledger == Receivables ? Payables : Receivables;
}

QString ofEmployee(const DebtRows &asked)
{
    // The fragment begins with "and", so it can only follow another condition.
    return asked.employee.isEmpty() ? QString() : QStringLiteral(" and empname=:employee");
}

// Every line carries the total of its document and what was paid for it.
QString goodsLines(const DocumentKind &kind)
{
    const LineFigures line = figuresOf(kind);
    const QString number = "t." + table(kind.header).numberColumn();
    // A kind that isn't paid has its total taken from its rows in report_debt, and 0 stands for
    // what was paid.
    const QString change = "(select " + total("d.ready_money") +
                           " from report_debt d where d.cac_name=t.cac_name and d.bh=" + number + ")";
    // This arg replaces all markers in one pass, so a percent sign in an inserted text can't be
    // taken for a marker. The columns must keep the order of the ledger's select in
    // statementLines.
    return QStringLiteral(
               "select t.cac_name, t.khmc, t.rq, %1 as bh, '%2' as types, t.empname, idbh, spmc, ggxh, ggdw, "
               "%3 as xssl, %4 as spsj, zk, %5 as xsje, %6 as compute_2, %7 as ready_money "
               "from %8 t join %9 m on m.cac_name=t.cac_name and m.bh=%1")
        .arg(number, kind.name, line.quantity, line.price, line.amount, kind.isPaid() ? "t.je_sum" : change,
             kind.isPaid() ? "t.ready_money" : "0", kind.header, kind.lines);
}

// The debt rows of vouchers and openings have the line number 0.
QString statementLines(const QString &ledger)
{
    QStringList selects, names;
    for (const DocumentKind *kind : goodsKindsOf(ledger)) {
        selects << goodsLines(*kind);
        names << kind->name;
    }
    // The goods kinds are left out here because their documents are already in the union as lines.
    // The sign decides the column: a ready_money of 40 becomes the total 40, and -30 becomes a
    // payment of 30.
    selects << "select cac_name, khmc, rq, bh, types, empname, 0, null, null, null, null, null, null, null, "
               "case when ready_money>=0 then ready_money end, case when ready_money<0 then -ready_money end from " +
                   ledger + " where not " + typesIn(names);
    return '(' + selects.join(" union all ") + ')';
}

Decimal balanceBefore(const QString &party, const DebtRows &asked)
{
    Select earlier = selectFor(asked.ledger, asked);
    earlier.where("cac_name=:set and rq<:from" + ofEmployee(asked));
    earlier.where({"khmc", Condition::Equals, party});
    // A sum without "group by" gives one row even if nothing matches, so first() has something to
    // read.
    return earlier.rows(total("ready_money") + " as balance").first().number("balance");
}

} // namespace

QList<PartyBalance> partyBalances(const DebtRows &asked)
{
    const auto sums = [&](const QString &ledger, const QString &columns) {
        // A default period drops the date condition, so rows of all dates count.
        const QString dated = asked.period == Period() ? "cac_name=:set" : OfThePeriod;
        return "select coalesce(khmc,'') as party, " + columns.arg(total("ready_money")) + " from " + ledger +
               " where " + dated + ofEmployee(asked) + " group by khmc";
    };
    // The two ledgers fill different columns, and "listed" is 1 only for the asked one. A party
    // with 100 there and 30 in the other gets own 100 and other 30, while a party that is only in
    // the other is dropped by the "having". The second select needs no column names, as a union
    // takes them from the first.
    const QString both = sums(asked.ledger, "%1 as own, 0 as other, 1 as listed") + " union all " +
                         sums(otherLedger(asked.ledger), "0, %1, 0");
    const Select parties = selectFor("(select party, " + total("own") + " as own, " + total("other") +
                                         " as other from (" + both + ") s group by party having max(listed)=1)",
                                     asked);
    QList<PartyBalance> result;
    for (const Record &row : parties.rows())
        result << PartyBalance{row.text("party"), row.number("own"), row.number("other")};
    return result;
}

bool areBalances(const DebtRows &asked, bool isOffset)
{
    const auto hasOlder = [&](const QString &ledger) {
        return !database()
                    .rows("select id from " + ledger + " where cac_name=? and rq<? limit 1",
                          {gs_cac_name, asked.period.bounds().value("from")})
                    .isEmpty();
    };
    // The rows of one employee needn't be the whole debt of a party, so they don't count as
    // balances.
    return asked.employee.isEmpty() && !hasOlder(asked.ledger) && !(isOffset && hasOlder(otherLedger(asked.ledger)));
}

Statement statementOf(const QString &party, const DebtRows &asked)
{
    Select select = selectFor(statementLines(asked.ledger), asked);
    select.where(OfThePeriod + ofEmployee(asked));
    select.where({"khmc", Condition::Equals, party});
    // This order puts the lines of a document next to each other, which the loop below relies on.
    Records lines = select.rows("rq, bh, types, empname, idbh, spmc, ggxh, ggdw, xssl, spsj, zk, xsje, compute_2, "
                                "ready_money, null as money_sum",
                                "rq, bh, idbh");

    const Decimal opening = balanceBefore(party, asked);
    Decimal balance = opening;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        Record &line = lines[i];
        // Each goods line repeats the figures of its document, so all but the last are cleared.
        // After an opening of 100, a sale of two lines with the total 50 and 20 paid shows 130 on
        // its second line. Rows with idbh 0 each count by themselves, even under the same number.
        if (line.integer("idbh") != 0 && i + 1 < lines.size() && lines[i + 1].text("bh") == line.text("bh")) {
            line.set("compute_2", {});
            line.set("ready_money", {});
            continue;
        }
        // A ledger row has only one of the two figures, and the other is null.
        balance += line.number("compute_2").orZero() - line.number("ready_money").orZero();
        line.set("money_sum", balance);
    }
    return {opening, balance, lines};
}

QString payableLines()
{
    // Nothing is filtered here, so the caller has to restrict cac_name. Each id belongs to the
    // line table that its row comes from.
    QStringList selects;
    for (const DocumentKind *kind : goodsKindsOf(Payables)) {
        const LineFigures line = figuresOf(*kind);
        selects << QStringLiteral("select id, cac_name, bh, idbh, spmc, spbh, ggxh, ggdw, spys, mdmc, %1 as jhsl, "
                                  "%2 as spjj, zk, %3 as jhje from %4")
                       .arg(line.quantity, line.price, line.amount, kind->lines);
    }
    return '(' + selects.join(" union all ") + ')';
}
