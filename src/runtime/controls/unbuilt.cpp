#include "runtime/controls/unbuilt.h"

// clang-format off
const QStringList &unbuiltWindows()
{
    static const QStringList names = {

        // debts and money
    };
    return names;
}
// clang-format on
