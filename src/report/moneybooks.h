#pragma once

// Registers the day book with its detail, the month book, the totals per party and the summary of income and outlay.
void registerMoneyBooks();
