#include "opsbench/register.h"

#include "opsbench/documents.h"
#include "opsbench/queries.h"

void registerOpsbenchWindows()
{
    registerOtherDocuments();
    registerOpsbenchQueries();
}
