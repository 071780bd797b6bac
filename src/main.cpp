#include "books/sets.h"
#include "docbench/register.h"
#include "kestrin/register.h"
#include "opsbench/register.h"
#include "print/register.h"
#include "report/register.h"
#include "runtime/questions.h"
#include "runtime/settings.h"
#include "runtime/style.h"
#include "runtime/window.h"
#include "system/register.h"
#include "temp/register.h"
#include "xls/register.h"

#include <QApplication>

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
    QApplication application(argc, argv);
    QApplication::setApplicationName("kestrin");
    QApplication::setApplicationDisplayName(QStringLiteral("进销存账簿"));
    applyStyle(application);
    registerAllWindows();
    try {
        database().open(databaseSettings());
        prepareBooks();
    } catch (const DatabaseError &error) {
        warn(error.text(), QStringLiteral("不能连接数据库"));
        return 1;
    }
    openWindow("w_login");
    const int result = QApplication::exec();
    database().close();
    return result;
}
