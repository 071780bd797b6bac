#pragma once

// Registers the list of the stock in one category.
void registerCategoryStock();
