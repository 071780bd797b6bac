#include "report/register.h"

#include "report/moneybooks.h"
#include "report/queries.h"

void registerReportWindows()
{
    registerMoneyBooks();
    registerReportQueries();
}
