// runs once: it moves books from a file to a server of its own.
#include "books.h"
#include "shop.h"

#include <QTest>

namespace {

// Reads every table that tables() lists, with its rows in id order, so that two databases can be
// compared with ==. A table without rows gets no key, because only the row loop touches the
// result.
QMap<QString, QList<QVariantList>> everyRow()
{
    QMap<QString, QList<QVariantList>> result;
    for (const Table &table : tables()) {
        for (const Record &row : database().rows("select * from " + table.name + " order by id")) {
            QVariantList values;
            // Compared as text, a value is equal even if the two databases return it in different
            // types. A null stays an invalid QVariant, so it still differs from an empty text.
            for (const QVariant &value : row.values())
                values << (value.isNull() ? QVariant() : QVariant(value.toString()));
            result[table.name] << values;
        }
    }
    return result;
}

bool moveBooks(const QString &file, const DatabaseSettings &server)
{
    const QString sockets = QFileInfo(qEnvironmentVariable("ODBCINI")).path();
    return QProcess::execute(QFINDTESTDATA("../move-to-postgres"),
                             {file, "--host", sockets, "--username", server.user, server.source}) == 0;
}

} // namespace

class MovingTest : public QObject
{
    Q_OBJECT

    Postgres m_server;
    const Shop m_shop = {.goods = 20, .parties = 10};
    DatabaseSettings m_file;

    void work(int from, int to) const
    {
        for (int step = from; step < to; ++step)
            m_shop.work(step);
    }

private slots:
    void init()
    {
        QCOMPARE(m_server.missing(), "");
        m_file = freshBooks();
        database().open(m_file);
        prepareBooks();
        m_shop.open();
    }
    void cleanup() { database().close(); }

    void movedBooksHoldTheSameRowsAndGoOnAsTheFileWould()
    {
        work(0, 100);
        for (const QString text : {"", "\\N", "甲\t'乙'\r\n\\.\n\"丙\"\\", "deleted"})
            store("demolog", {{"demo", text}});
        // The row stored last goes after its id was given out. The row that goOn() adds later
        // shows whether the server continues the numbering as the file does, since everyRow()
        // compares ids too.
        database().run("delete from demolog where demo='deleted'");
        const auto goOn = [this] {
            work(100, 130);
            store("demolog", {{"demo", "new"}});
            return everyRow();
        };

        const DatabaseSettings server = m_server.freshBooks();
        QVERIFY(moveBooks(m_file.file, server));
        QVERIFY(!moveBooks(m_file.file, server)); // The database is no longer empty.
        // The initializers run from left to right, so the rows are read before goOn() changes the
        // file.
        const auto before = everyRow(), after = goOn();

        database().open(server);
        prepareBooks();
        QVERIFY(everyRow() == before);
        QVERIFY(database().integer("select count(*) from ware_sales_log") > 0);
        QVERIFY(goOn() == after);
    }

    void aMoveThatFailsLeavesTheServerEmpty()
    {
        database().run("insert into repair_man (je) values ('no number')");
        const DatabaseSettings server = m_server.freshBooks();
        QVERIFY(!moveBooks(m_file.file, server));
        database().open(server);
        // Counting tables rather than rows means that a failed move may not even leave empty
        // tables behind.
        QCOMPARE(database().integer("select count(*) from pg_tables where schemaname='public'"), 0);
    }
};

QTEST_MAIN(MovingTest)
#include "test_moving.moc"
