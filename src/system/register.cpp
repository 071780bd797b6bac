#include "system/register.h"

#include "system/optionlists.h"
#include "system/w_account_inout.h"

void registerSystemWindows()
{
    registerOptionLists();
    registerWindow<w_account_inout>("w_account_inout");
}
