#include "opsbench/register.h"

#include "opsbench/queries.h"

void registerOpsbenchWindows()
{
    registerOpsbenchQueries();
}
