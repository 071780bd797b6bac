#include "report/register.h"

#include "report/queries.h"

void registerReportWindows()
{
    registerReportQueries();
}
