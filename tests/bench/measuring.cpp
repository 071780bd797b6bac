/*
 * Runs and times the two sides of each subject and gives the bare side its tools. These are
 * queries on a connection of their own, a plain window with boxes, a table and buttons, and the
 * storing of a document row by row. openBareBooks must come first, as the bare functions look the
 * connection up by its name. Failed statements in bareRun end the program, so no time is printed
 * for work that was not done.
 */
#include "measuring.h"

#include "books/session.h"
#include "books/tables.h"
#include "runtime/controls/window.h"

#include <QComboBox>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QSqlError>
#include <QSqlQuery>
#include <QSqlQueryModel>
#include <QStringListModel>
#include <QTableView>

QMap<QString, std::function<void()>> &Subject::all()
{
    // The map is made at the first call, so the static subjects of other files can use it in
    // whatever order they are set up.
    static QMap<QString, std::function<void()>> subjects;
    return subjects;
}

// The two sides take turns, so that a busy moment hits both.
void measure(const Wait &wait)
{
    // The best time counts, because disturbances only make a pass slower. Both start at a number
    // of milliseconds that no pass reaches.
    double ours = 1e9, bare = 1e9;
    const auto time = [&](const std::function<void()> &work, double &best) {
        QElapsedTimer timer;
        timer.start();
        work();
        best = qMin(best, double(timer.nsecsElapsed()) / 1e6);
        // The clock has been read by now, so the clearing up is not timed. It follows the bare
        // side as well as ours.
        if (wait.after)
            wait.after();
    };
    QElapsedTimer total;
    total.start();
    // There are at least 7 rounds, then more until 3 seconds have passed, but 500 at most. Rounds
    // of 10 ms run about 300 times, and rounds of a second 7 times.
    for (int i = 0; i < 500 && (i < 7 || total.elapsed() < 3000); ++i) {
        time(wait.bare, bare);
        time(wait.ours, ours);
    }
    printf("%-32s %10.3f %10.3f %7.2f\n", qPrintable(wait.name), ours, bare, ours / bare);
    fflush(stdout);
}

bool openBareBooks(const QString &file)
{
    QSqlDatabase books = QSqlDatabase::addDatabase("QSQLITE", "bare");
    books.setDatabaseName(file);
    return books.open();
}

QString booksFile()
{
    return QSqlDatabase::database("bare").databaseName();
}

// Statements are prepared once, as the program does it.
static QSqlQuery &prepare(const QString &sql)
{
    // The reference that is returned holds only until a new statement is added, since an insert
    // may move the entries.
    static QHash<QString, QSqlQuery> prepared;
    auto at = prepared.find(sql);
    if (at == prepared.end()) {
        QSqlQuery query(QSqlDatabase::database("bare"));
        query.setForwardOnly(true);
        if (!query.prepare(sql))
            qFatal("%s: %s", qPrintable(sql), qPrintable(query.lastError().text()));
        at = prepared.insert(sql, query);
    }
    return *at;
}

QStringList bareRun(const QString &sql, const QVariantList &values)
{
    QSqlQuery &query = prepare(sql);
    for (int i = 0; i < values.size(); ++i)
        query.bindValue(i, values[i]);
    if (!query.exec())
        qFatal("%s: %s", qPrintable(sql), qPrintable(query.lastError().text()));
    QStringList result;
    // Only the first column is returned, but every row is stepped through, so SQLite does the
    // whole work of the query.
    while (query.next())
        result << query.value(0).toString();
    // This resets the statement, which would otherwise keep its read lock and could hold up a
    // later write.
    query.finish();
    return result;
}

QStringList bareNames(const QString &column, const QString &table, const QString &more)
{
    // The extra condition is appended as SQL, so it has to begin with " and".
    return bareRun("select distinct " + column + " from " + table + " where cac_name=?" + more + " order by 1",
                   {gs_cac_name});
}

DocumentRows rowsOfDocument(const QString &number)
{
    DocumentRows result;
    for (const Table &table : tables()) {
        if (table.numberColumn().isEmpty())
            continue;
        // This is a copy, because << below appends to it and the table's own list must stay as it
        // is.
        QStringList columns = table.columns;
        const Records rows = database().rows("select " + (columns << "cac_name").join(',') + " from " + table.name +
                                                 " where cac_name=? and " + table.numberColumn() + "=?",
                                             {gs_cac_name, number});
        // Tables without rows are left out, so bareStore can use rows.first().
        if (!rows.isEmpty())
            result << std::pair(table.name, rows);
    }
    return result;
}

void bareStore(const DocumentRows &document, bool replace)
{
    // This takes the write lock at once, and the single commit at the end covers all tables of the
    // document.
    bareRun("begin immediate");
    for (const auto &[name, rows] : document) {
        const QString key = table(name).numberColumn();
        if (replace)
            bareRun("delete from " + name + " where cac_name=? and " + key + "=?",
                    {gs_cac_name, rows.first().value(key)});
        // The first row gives the columns for all, so every row of a table must have the same ones
        // in the same order. Three columns give "(?,?,?)".
        const QStringList columns = rows.first().columns();
        const QString sql = "insert into " + name + " (" + columns.join(',') + ") values (" +
                            QStringList(columns.size(), "?").join(',') + ")";
        for (const Record &row : rows)
            bareRun(sql, row.values());
    }
    bareRun("commit");
}

void settle()
{
    // The first pass handles what is waiting, and the next two calls handle what that has posted
    // in turn, such as layouts and repaints.
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents();
    QCoreApplication::processEvents();
}

void openOurs(const QString &name)
{
    // Opening, painting and deleting the window all fall within the time of the caller's pass.
    Window *window = openWindow(name);
    settle();
    delete window;
}

void openBare(const QList<QStringList> &boxes, int buttons, const QString &sql, const QVariantList &values,
              const QList<QStringList> &moreLists)
{
    QWidget window;
    QGridLayout layout(&window);
    for (const QStringList &names : boxes) {
        auto *box = new QComboBox;
        box->setEditable(true);
        box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon); // doesn't measure every name
        box->addItems(names);
        layout.addWidget(new QLabel("name"), 0, layout.columnCount());
        // columnCount() has grown by the label, so the box lands to its right.
        layout.addWidget(box, 0, layout.columnCount());
    }
    // The list is declared after the window and so is destroyed before it. In the other order the
    // window would delete a child that lies on the stack.
    QTableView list;
    QSqlQueryModel rows;
    if (!sql.isEmpty()) {
        // This query is prepared anew each time, because the model takes it over.
        QSqlQuery query(QSqlDatabase::database("bare"));
        query.prepare(sql);
        for (const QVariant &value : values)
            query.addBindValue(value);
        query.exec();
        rows.setQuery(std::move(query));
        // The model fetches rows in portions, so this loop brings in the rest of them.
        while (rows.canFetchMore())
            rows.fetchMore();
    }
    list.setModel(&rows);
    layout.addWidget(&list, 1, 0, 1, -1);
    for (int i = 0; i < buttons; ++i)
        layout.addWidget(new QPushButton("press"), 2, i);
    for (int i = 0; i < moreLists.size(); ++i) {
        auto *further = new QTableView(&window);
        further->setModel(new QStringListModel(moreLists[i], further));
        layout.addWidget(further, 3, i);
    }
    window.resize(1200, 700);
    window.show();
    settle();
}

QString busiest(const QString &column, const QString &table)
{
    // The names go in as SQL text. The count covers the whole table, whatever the rows' cac_name.
    return database().text("select " + column + " from " + table + " group by 1 order by count(*) desc limit 1");
}
