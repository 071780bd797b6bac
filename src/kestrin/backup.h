#pragma once

#include <QString>

// Asks the question; Yes copies the books while they are open and says where to.
void askForBackup(const QString &question);
