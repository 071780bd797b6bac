#include "kestrin/kestrin.h"

#include "books/sets.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/style.h"
#include "runtime/controls/window.h"
#include "runtime/data/settings.h"

#include <QIcon>

kestrin::kestrin(int &argc, char **argv) : Application(argc, argv)
{
    setApplicationName("kestrin");
    setApplicationDisplayName(QStringLiteral("进销存账簿"));
    // Not the drawing: the login opens sooner when nobody has to load its reader.
    setWindowIcon(QIcon(":/kestrin/images/logo.png"));
    applyStyle(*this);
}

bool kestrin::open()
{
    try {
        database().open(databaseSettings());
        prepareBooks();
    } catch (const DatabaseError &error) {
        warn(error.text(), QStringLiteral("不能连接数据库"));
        return false;
    }
    return openWindow("w_login");
}
