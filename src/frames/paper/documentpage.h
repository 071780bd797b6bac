#pragma once

#include "frames/paper/documentcopy.h"
#include "runtime/paper/pages.h"

// The form of all documents, for a sheet, a low slip or a till roll: company, title and party on each
// page, the lines, and after the last of them total, remark and names.
PageLayout documentPage(const DocumentCopy &document, const PageSetup &setup);
