/*
 * Registers the windows for goods documents, opening balances, receipts and payments.
 */
#include "docbench/register.h"

#include "books/kinds.h"
#include "docbench/documents.h"
#include "docbench/openings.h"
#include "docbench/w_kestrin_income.h"

void registerDocbenchWindows()
{
    registerGoodsDocuments();
    registerOpenings();
    // One class serves both vouchers; the kind sets the direction.
    registerWindow("w_kestrin_income", [] { return new w_kestrin_income(documentKind("营业收入")); });
    registerWindow("w_kestrin_outlay", [] { return new w_kestrin_income(documentKind("营业费用")); });
}
