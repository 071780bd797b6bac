#pragma once

#include <QString>

// Asks the question. Yes copies the books while they are open and says where to. An earlier copy is replaced, unless
// it holds other books: then it stays under a name with its date. Damaged books never replace it.
void askForBackup(const QString &question);
