#pragma once

#include "runtime/data/database.h"

#include <QMap>
#include <QStringList>

#include <functional>

// These tools time what people wait for, beside the bare queries or inserts that it can't do without.
// Each subject has a file of its own in this folder, which the build finds by itself:
//
//   static const Subject fruit("fruit", [] {
//       measure({.name = "open the fruit list",
//                .ours = [] { openOurs("w_fruit"); },
//                .bare = [] { openBare({}, 4, "select spmc from fruit where cac_name=?", {gs_cac_name}); }});
//   });

// Registers a subject. Its function runs with the books open and the administrator logged in, and it must leave
// the books as it found them.
struct Subject {
    Subject(const QString &name, const std::function<void()> &time) { all().insert(name, time); }
    static QMap<QString, std::function<void()>> &all();
};

struct Wait {
    QString name;
    std::function<void()> ours, bare;
    std::function<void()> after = {}; // This puts the books back after each try and is not timed.
};

// Prints one line with the quickest of many tries of both sides, and their ratio.
void measure(const Wait &wait);

// Opens the second connection to the books, on which the bare statements run.
bool openBareBooks(const QString &file);
QString booksFile();

// Runs a statement without the program's layers and returns the first column of its result.
QStringList bareRun(const QString &sql, const QVariantList &values = {});
// Returns the distinct texts of a column in the current account set. `more` may add " and ...".
QStringList bareNames(const QString &column, const QString &table, const QString &more = {});

// Holds the rows that a stored document consists of, table by table.
using DocumentRows = QList<std::pair<QString, Records>>;
DocumentRows rowsOfDocument(const QString &number);
// Inserts those rows in one transaction. With `replace` it first deletes the rows under their number.
void bareStore(const DocumentRows &document, bool replace);

// Returns the value that most rows of the table have in this column.
QString busiest(const QString &column, const QString &table);

// Returns when everything that is open has been painted.
void settle();
// Opens one of the program's windows, paints it and deletes it.
void openOurs(const QString &name);
// Shows the least that Qt needs for such a window: boxes with names, buttons and a list from a query.
// Each of `moreLists` is a further list of texts below it.
void openBare(const QList<QStringList> &boxes, int buttons, const QString &sql = {}, const QVariantList &values = {},
              const QList<QStringList> &moreLists = {});
