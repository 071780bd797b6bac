/*
 * Registers the windows of every module through one call, so a new module needs both its include
 * and its line in registerAllWindows().
 */
#pragma once

#include "docbench/register.h"
#include "kestrin/register.h"
#include "opsbench/register.h"
#include "print/register.h"
#include "report/register.h"
#include "system/register.h"
#include "temp/register.h"
#include "xls/register.h"

inline void registerAllWindows()
{
    registerKestrinWindows();
    registerSystemWindows();
    registerTempWindows();
    registerDocbenchWindows();
    registerOpsbenchWindows();
    registerPrintWindows();
    registerReportWindows();
    registerXlsWindows();
}
