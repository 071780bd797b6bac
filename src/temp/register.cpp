#include "temp/register.h"

#include "runtime/window.h"

void registerTempWindows()
{
}
