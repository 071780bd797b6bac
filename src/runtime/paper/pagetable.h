#pragma once

#include "runtime/paper/pages.h"

// Adds the columns of the layout as a table over the whole width: captions at the bottom of the
// header band, a row in the detail band, and in the summary the sums of some columns. Columns are as
// wide as their content asks. Where the paper is too narrow texts wrap, then the letters get smaller.
void addTable(PageLayout &layout, const QStringList &summed);

// The width that these rows would like to have with letters of the usual size.
int wishedWidth(const PageLayout &layout);
