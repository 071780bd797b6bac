#pragma once

#include "runtime/data/database.h"

// Returns the user's own value of a setting, or else its default. The file settings.ini beside this header lists
// all settings with their defaults.
QString setting(const QString &key);
void setSetting(const QString &key, const QString &value);

DatabaseSettings databaseSettings();
QString backupFile();

// Returns the folder where the program keeps its own files, such as the database.
QString dataFolder();
