#pragma once

#include "frames/paper/documentcopy.h"
#include "runtime/paper/pages.h"

// Lays out any document for a sheet, a short slip or a till roll. Each page shows the company, title and party
// above the lines. The total, the remark and the names follow the last line.
PageLayout documentPage(const DocumentCopy &document, const PageSetup &setup);
