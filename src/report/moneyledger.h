#pragma once

// Registers the ledger of all money documents and the list of the debts that each employee collected.
void registerMoneyLedgerWindows();
