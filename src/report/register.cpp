#include "report/register.h"

#include "report/debts.h"
#include "report/moneybooks.h"
#include "report/moneyledger.h"
#include "report/queries.h"

void registerReportWindows()
{
    registerDebtWindows();
    registerMoneyLedgerWindows();
    registerMoneyBooks();
    registerReportQueries();
}
