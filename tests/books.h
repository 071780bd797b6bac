#pragma once

#include "postgres.h"

// New, empty books for a test: a file, or a database on a server of its own when the test runs
// a second time with BOOKS=postgres.
inline DatabaseSettings freshBooks()
{
    if (qgetenv("BOOKS") == "postgres") {
        static Postgres server;
        if (server.missing().isEmpty())
            return server.freshBooks();
        qWarning("skipped: %s", qPrintable(server.missing()));
        exit(77);
    }
    static const QTemporaryDir folder;
    static int count = 0;
    return {false, folder.filePath(QString::number(++count))};
}
