#pragma once

#include "frames/reports/documentlist.h"

// Purchases, sales and their returns all have these two lists. The first shows the documents by party, with their
// lines below, and the second shows the lines by goods.

DocumentListFrame tradeDocuments(const QString &types, const QString &title);
QueryFrame tradeLines(const QString &types, const QString &title);

// Returns the view of the documents that brought money in, or of those that paid it out.
QueryView moneySide(bool income, const QString &mode);
