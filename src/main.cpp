#include "kestrin/kestrin.h"
#include "runtime/data/database.h"
#include "windows.h"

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
