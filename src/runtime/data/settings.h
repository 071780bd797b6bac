#pragma once

#include "runtime/data/database.h"

// Settings of this computer: the person's own value, or the one the program comes with
// (settings.ini beside this file lists them all).
QString setting(const QString &key);
void setSetting(const QString &key, const QString &value);

DatabaseSettings databaseSettings();
QString backupFile();

// A folder for the program's own files, such as the books.
QString dataFolder();
