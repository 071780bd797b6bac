/*
 * Composes the SQL for lists of money documents and runs none of it. In the fragments, d is the
 * listed row and o a row of the same document in another table, so a select that uses them must
 * keep these aliases.
 */
#include "books/journal.h"

#include "books/kinds.h"
#include "books/money.h"
#include "runtime/data/database.h"

namespace {

const QString Shared = QStringLiteral("id, cac_name, rq, bh, types, khmc, empname, ywy, bz");
const QString OfSameDocument = QStringLiteral(" where o.cac_name=d.cac_name and o.bh=d.bh");

// The journal knows only what was paid for a goods document. The total stands in the document's header.
QString documentAmount()
{
    QString cases;
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.goods.ledger.isEmpty() || !kind.isPaid())
            continue;
        // The amount is left out of the SQL itself, so the text depends on who is logged in and is
        // built at each call.
        const bool isHidden = costsHidden() && kind.goods.ledger == "report_debt";
        cases += " when types='" + kind.name + "' then " +
                 (isHidden ? "null" : "(select o.je_sum from " + kind.header + " o" + OfSameDocument + ")");
    }
    // A voucher of 营业收入 shows what it billed, and one of 收回欠款 the money that moved.
    return "case" + cases + " when " + typesIn(BilledIncome + BilledExpenses) +
           " then account_rec else ready_money end";
}

QString journalColumns()
{
    return Shared + ", bank, " + documentAmount() + " as money_sum, " + moneyReceived("ready_money") +
           " as money_income, " + moneyPaid("ready_money") + " as money_outlay";
}

QString debtIn(const QString &ledger)
{
    return "(select " + total("o.ready_money") + " from " + ledger + " o" + OfSameDocument + ")";
}

QString debtsOutsideJournal(const QString &ledger, const QString &debts)
{
    // The columns follow those of journalColumns by position: an empty bank, then three zeros.
    // "not exists" keeps a document of the journal from appearing twice.
    return "select " + Shared + ", '', 0, 0, 0, " + debts + " from " + ledger +
           " d where not exists (select 1 from in_ex_log o" + OfSameDocument + ")";
}

} // namespace

QString typesIn(const QStringList &kinds)
{
    return "types in ('" + kinds.join("','") + "')";
}

QString journalDocuments()
{
    return "(select " + journalColumns() + " from in_ex_log d)";
}

QString documentsWithDebts()
{
    return "(select " + journalColumns() + ", " + debtIn("report_cred") + " as cred_money, " + debtIn("report_debt") +
           " as debt_money from in_ex_log d union all " + debtsOutsideJournal("report_cred", "ready_money, 0") +
           " union all " + debtsOutsideJournal("report_debt", "0, ready_money") + ")";
}
