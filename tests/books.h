#pragma once

#include "books/sets.h"
#include "postgres.h"
#include "runtime/controls/questions.h"
#include "wrongnames.h"

#include <QApplication>
#include <QWidget>

inline Postgres &testServer()
{
    static Postgres server;
    return server;
}

// New, empty books for a test: a file, or a database on a server of its own when the test runs
// a second time with BOOKS=postgres.
inline DatabaseSettings freshBooks()
{
    if (qgetenv("BOOKS") == "postgres") {
        Postgres &server = testServer();
        if (!server.missing().isEmpty())
            qFatal("%s", qPrintable(server.missing()));
        // Copying a database is quicker than making all the tables.
        static const QString model = [&] {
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

// Fresh books without an account set, and the administrator with all his rights.
inline void openFreshBooks()
{
    database().open(freshBooks());
    prepareBooks();
    gstr_user = {AdministratorId, AdministratorName};
    gstr_right = fullRights();
}

// The same, in the new account set 甲.
inline void openFreshSet(const QString &company = "甲公司")
{
    openFreshBooks();
    gs_cac_name = "甲";
    createAccountSet(company);
}

// What is unsaved is given up.
inline void closeWindowsAndBooks()
{
    PreparedAnswers no;
    for (const QWidgetList windows = QApplication::topLevelWidgets(); QWidget * window : windows)
        window->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    database().close();
}
