#pragma once

#include "runtime/data/database.h"

// The party editor: enters a new party, or changes the stored one whose "id" is given. Answers the
// party as it is stored now.
std::optional<Record> w_khmc_temp(const Record &arguments);
