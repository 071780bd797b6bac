/*
 * Registers the choosers and editors under the names by which choose() is asked for them; a
 * RecordEditor, for one, looks names up through the finder "w_gysml_find", so this has to run
 * before such windows are used.
 */
#include "temp/register.h"

#include "runtime/controls/window.h"
#include "temp/finders.h"
#include "temp/w_khmc_temp.h"
#include "temp/w_spmc_temp.h"
#include "temp/w_sptm_query.h"

void registerTempWindows()
{
    registerChooser("w_ware_stock_spmc_find", w_ware_stock_spmc_find);
    registerChooser("w_gysml_find", w_gysml_find);
    registerChooser("w_ware_stock_sptm_find", w_ware_stock_sptm_find);
    registerChooser("w_commod_lsjchoose", w_commod_lsjchoose);
    registerChooser("w_commod_cbjchoose", w_commod_cbjchoose);
    registerChooser("w_sptm_query", w_sptm_query);
    registerChooser("w_spmc_temp", w_spmc_temp);
    registerChooser("w_khmc_temp", w_khmc_temp);
}
