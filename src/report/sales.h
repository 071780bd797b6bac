#pragma once

// Registers the sales per day with their detail, and the summary of sales by goods, client or warehouse.
void registerSalesReports();
