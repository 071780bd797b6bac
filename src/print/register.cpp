#include "print/register.h"

#include "runtime/window.h"

void registerPrintWindows()
{
}
