#pragma once

#include <QString>

// These functions look after a file of books where SQLite doesn't. They throw DatabaseError.

// Makes a file ready to be opened as books. It creates a missing file for its owner alone, checks that the file and
// its folder can be written, and sets a foreign log aside.
void prepareFile(const QString &file);

// SQLite plays whatever log lies beside a file into it, which ruins a copy that was put in the place of books that
// weren't closed. A copy says in its header that it has no log, so any log beside it is another file's and is renamed.
void setForeignLogAside(const QString &file);

// Puts a fresh file in the place of another, once it is safely on disk, and gives it the other's mode. The other
// file is renamed to keepAs, or dropped if that is empty.
void replaceFile(const QString &file, const QString &fresh, const QString &keepAs);

// Copies a file of books that are open over an existing file.
void copyBytes(const QString &books, const QString &copy);

// Returns the name of a file beside another, such as books-old.db for the addition "-old".
QString nameBeside(const QString &file, const QString &addition);

// Returns a free name beside the file that holds the time of its last change, such as books-20261226-183000.db.
QString datedName(const QString &file);
