#include "system/register.h"

#include "runtime/window.h"
#include "system/optionlists.h"

void registerSystemWindows()
{
    registerOptionLists();
}
