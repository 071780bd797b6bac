/*
 * Gathers the register functions of the report modules into one call; a new module needs its
 * header included here and its function added below.
 */
#include "report/register.h"

#include "report/debts.h"
#include "report/grossprofit.h"
#include "report/moneybooks.h"
#include "report/moneyledger.h"
#include "report/queries.h"
#include "report/sales.h"
#include "report/stockmovements.h"
#include "report/stockstatus.h"

void registerReportWindows()
{
    registerDebtWindows();
    registerMoneyLedgerWindows();
    registerMoneyBooks();
    registerStockStatusWindows();
    registerStockMovementWindows();
    registerReportQueries();
    registerSalesReports();
    registerGrossProfit();
}
