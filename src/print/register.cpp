/*
 * Makes the preview available by name: each call builds a new dialog, blocks until it closes and
 * returns no record.
 */
#include "print/register.h"

#include "print/w_print_preview.h"
#include "runtime/controls/window.h"

void registerPrintWindows()
{
    registerChooser("w_print_preview", [](const Record &arguments) -> std::optional<Record> {
        w_print_preview preview;
        preview.ue_setup(arguments.value("pages").value<Printable>());
        preview.exec();
        return {};
    });
}
