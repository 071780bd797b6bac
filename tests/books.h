#pragma once

#include "books/sets.h"
#include "postgres.h"

// New, empty books for a test: a file, or a database on a server of its own when the test runs
// a second time with BOOKS=postgres.
inline DatabaseSettings freshBooks()
{
    if (qgetenv("BOOKS") == "postgres") {
        static Postgres server;
        if (!server.missing().isEmpty()) {
            qWarning("skipped: %s", qPrintable(server.missing()));
            exit(77);
        }
        // Copying a database is quicker than making all the tables.
        static const QString model = [] {
            const DatabaseSettings books = server.freshBooks();
            database().open(books);
            prepareBooks();
            database().close();
            return books.source;
        }();
        return server.freshBooks(model);
    }
    static const QTemporaryDir folder;
    static int count = 0;
    return {false, folder.filePath(QString::number(++count))};
}
