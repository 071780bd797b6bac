#include "xls/register.h"

#include "xls/w_tipsabc.h"

void registerXlsWindows()
{
    registerWindow<w_tipsabc>("w_tipsabc");
}
