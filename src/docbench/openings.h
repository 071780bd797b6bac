#pragma once

// The opening balances with which an account set starts its books: stock, cash, debts.
void registerOpenings();
