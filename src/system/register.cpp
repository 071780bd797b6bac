#include "system/register.h"

#include "runtime/window.h"

void registerSystemWindows()
{
}
