#include "docbench/register.h"
#include "kestrin/kestrin.h"
#include "kestrin/register.h"
#include "opsbench/register.h"
#include "print/register.h"
#include "report/register.h"
#include "runtime/database.h"
#include "system/register.h"
#include "temp/register.h"
#include "xls/register.h"

static void registerAllWindows()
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

int main(int argc, char **argv)
{
    kestrin application(argc, argv);
    registerAllWindows();
    if (!application.open())
        return 1;
    const int result = QApplication::exec();
    database().close();
    return result;
}
