#pragma once

#include "frames/reports/documentlist.h"

// The two lists that purchases, sales and the returns of both have alike.

DocumentListFrame tradeDocuments(const QString &types, const QString &title); // by party, with their lines below
QueryFrame tradeLines(const QString &types, const QString &title);            // by goods

// Returns the view of the documents that brought money in, or of those that paid it out.
QueryView moneySide(bool income, const QString &mode);
