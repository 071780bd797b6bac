/*
 * Registers the windows that list stored purchases, sales, quotations and purchase orders.
 */
#pragma once

void registerReportQueries();
