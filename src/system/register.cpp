/*
 * Pairs string keys with window classes and chooser functions, after calling three other
 * registration functions that take no arguments.
 */
#include "system/register.h"

#include "system/optionlists.h"
#include "system/queries.h"
#include "system/w_account_inout.h"
#include "system/w_commod.h"
#include "system/w_commod_struct.h"
#include "system/w_demolog.h"
#include "system/w_emp_czy.h"
#include "system/w_emp_user.h"
#include "system/w_gysml_modify.h"
#include "system/w_printchoose.h"
#include "system/w_query_struct.h"
#include "system/w_spmc_modify.h"
#include "system/w_sptm_temp.h"
#include "system/w_stock_sales_query_splb.h"
#include "system/w_system.h"

void registerSystemWindows()
{
    registerOptionLists();
    registerSystemQueries();
    registerCategoryStock();
    // The key is a plain string that the compiler can't compare with the template argument, so a
    // misspelt one still builds. Whoever renames a class has to change both.
    registerWindow<w_account_inout>("w_account_inout");
    registerWindow<w_commod>("w_commod");
    registerWindow<w_spmc_modify>("w_spmc_modify");
    registerWindow<w_sptm_temp>("w_sptm_temp");
    registerWindow<w_commod_struct>("w_commod_struct");
    // A chooser is passed as an ordinary argument, where a window is named as a template argument.
    registerChooser("w_query_struct", w_query_struct);
    registerWindow<w_gysml_modify>("w_gysml_modify");
    registerWindow<w_demolog>("w_demolog");
    registerWindow<w_system>("w_system");
    registerWindow<w_emp_czy>("w_emp_czy");
    registerWindow<w_emp_user>("w_emp_user");
    registerChooser("w_printchoose", w_printchoose);
}
