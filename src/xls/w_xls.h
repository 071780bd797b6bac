#pragma once

#include "frames/reports/query.h"

// Describes the plainest window with an export button, which lists the warehouses. No menu item opens it.
QueryFrame w_xls();
