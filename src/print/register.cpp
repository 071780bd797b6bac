#include "print/register.h"

#include "print/w_print_preview.h"
#include "runtime/controls/window.h"

void registerPrintWindows()
{
    registerChooser("w_print_preview", [](const Record &arguments) -> std::optional<Record> {
        w_print_preview(arguments.value("pages").value<Printable>()).exec();
        return {};
    });
}
