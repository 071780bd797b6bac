/*
 * Registers the document windows, query lists and repair windows in one call.
 */
#include "opsbench/register.h"

#include "opsbench/documents.h"
#include "opsbench/queries.h"
#include "opsbench/repairs.h"

void registerOpsbenchWindows()
{
    registerOtherDocuments();
    registerOpsbenchQueries();
    registerRepairWindows();
}
