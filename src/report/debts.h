#pragma once

// Registers the balance lists and the party ledgers of the receivables and of the payables.
void registerDebtWindows();
