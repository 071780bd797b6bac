#include "report/register.h"

#include "runtime/window.h"

void registerReportWindows()
{
}
