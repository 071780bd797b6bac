#include "docbench/register.h"

#include "runtime/window.h"

void registerDocbenchWindows()
{
}
