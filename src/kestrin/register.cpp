#include "kestrin/register.h"

#include "kestrin/help.h"
#include "kestrin/w_about.h"
#include "kestrin/w_cac_set.h"
#include "kestrin/w_cac_set_dw.h"
#include "kestrin/w_login.h"
#include "kestrin/w_main.h"
#include "kestrin/w_main_choose.h"
#include "kestrin/w_password.h"

void registerKestrinWindows()
{
    registerWindow<w_about>("w_about");
    registerWindow<w_cac_set>("w_cac_set");
    registerWindow<w_cac_set_dw>("w_cac_set_dw");
    registerWindow<w_help>("w_help");
    registerWindow<w_login>("w_login");
    registerWindow<w_main>("w_main");
    registerWindow<w_main_choose>("w_main_choose");
    registerWindow<w_password>("w_password");
}
