#pragma once

#include "runtime/data/database.h"

// Returns the user's own value of a setting, or else its default. The file settings.ini beside this header lists
// all settings with their defaults. A value is the rest of its line, less outer blanks and quotes; no other
// character is special.
QString setting(const QString &key);
// Changes one line of the user's file and leaves the others as they are. A line break in the value becomes a blank.
// Returns false if the file can't be written; the file then stays as it was, and the value holds all the same.
bool setSetting(const QString &key, const QString &value);
// Writes the values that couldn't be written before, as every change does. Returns false if that fails again.
bool writeSettings();
QString settingsFile();

// Throws a DatabaseError if the settings can't be read or name an unknown kind of database.
DatabaseSettings databaseSettings();
QString backupFile();

// Returns the folder where the program keeps its own files, such as the database.
QString dataFolder();
