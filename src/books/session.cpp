/*
 * Holds the session's state and turns RIGHTS into column names, in enum order.
 */
#include "books/session.h"

str_user gstr_user;
QString gs_cac_name;
str_rights gstr_right;

QStringList rightColumns()
{
#define RIGHT_NAME(name) #name,
    static const QStringList names = {RIGHTS(RIGHT_NAME)};
#undef RIGHT_NAME
    return names;
}
