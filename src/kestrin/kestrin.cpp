#include "kestrin/kestrin.h"

#include "books/sets.h"
#include "runtime/questions.h"
#include "runtime/settings.h"

bool connectBooks()
{
    try {
        database().open(databaseSettings());
        prepareBooks();
        return true;
    } catch (const DatabaseError &error) {
        warn(error.text(), QStringLiteral("不能连接数据库"));
        return false;
    }
}
