#include "docbench/register.h"
#include "kestrin/kestrin.h"
#include "kestrin/register.h"
#include "opsbench/register.h"
#include "print/register.h"
#include "report/register.h"
#include "runtime/application.h"
#include "runtime/questions.h"
#include "runtime/style.h"
#include "runtime/window.h"
#include "system/register.h"
#include "temp/register.h"
#include "xls/register.h"

#include <QIcon>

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
    Application application(argc, argv);
    QApplication::setApplicationName("kestrin");
    QApplication::setApplicationDisplayName(QStringLiteral("进销存账簿"));
    QApplication::setWindowIcon(QIcon(":/kestrin/images/logo.svg"));
    applyStyle(application);
    registerAllWindows();
    if (!connectBooks())
        return 1;
    openWindow("w_login");
    const int result = QApplication::exec();
    database().close();
    return result;
}
