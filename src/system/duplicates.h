#pragma once

// Makes one catalogue row of all that bear the same goods name, and brings the catalogue and the
// copies of its attributes in other tables to their normal forms: "--" for an attribute that is
// missing, 0 for an amount. Numbers the rows that are left. Runs within the transaction under way.
void mergeDuplicateGoods();
