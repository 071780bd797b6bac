#include "kestrin/register.h"

#include "runtime/window.h"

void registerKestrinWindows()
{
}
