#include "opsbench/register.h"

#include "runtime/window.h"

void registerOpsbenchWindows()
{
}
