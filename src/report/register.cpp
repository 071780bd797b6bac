#include "report/register.h"

#include "report/debts.h"
#include "report/moneybooks.h"
#include "report/moneyledger.h"
#include "report/queries.h"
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
}
