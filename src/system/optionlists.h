#pragma once

// The windows of the five option lists, from warehouses to specifications: new names are typed into
// the grid, a stored one is changed in the box above it, and the documents follow if wanted.
void registerOptionLists();
