#pragma once

#include "runtime/data/database.h"

// Prints a stored document, "bh" of the kind "types", in the formats that a person ticks, or shows it
// in the preview first. The answer says nothing.
std::optional<Record> w_printchoose(const Record &arguments);
