#include "books.h"
#include "shop.h"

#include <QCryptographicHash>
#include <QTest>

// A program that saves, amends and deletes without a pause is killed at any moment. What it leaves
// behind must be the books of a program that worked on undisturbed: up to the last step it reported,
// or one further if it was killed before it could report that. On a server, every second time the
// connection is cut first.
//
// POWERCUTS=500 in the environment cuts more often.

static constexpr int CutsOfOneShop = 50; // then it begins anew, so that the books stay small

static const Shop shop = [] {
    Shop small;
    small.goods = 40;
    small.parties = 12;
    small.changes = 60;
    return small;
}();

// The killed program: "work", the step to start with and where the books are.
static int work(const QStringList &arguments)
{
    const bool onServer = arguments[1] == "odbc";
    DatabaseSettings settings = databaseSettings();
    settings.odbc = onServer;
    (onServer ? settings.source : settings.file) = arguments[2];
    try {
        database().open(settings);
        prepareBooks();
        gstr_user = {AdministratorId, AdministratorName};
        gs_cac_name = QStringLiteral("批发部");
        for (int step = arguments[0].toInt();; ++step) {
            shop.work(step);
            printf("%d\n", step);
            fflush(stdout);
        }
    } catch (const DatabaseError &error) {
        fprintf(stderr, "%s\n", error.what());
    }
    return 1;
}

// All that is stored, in a form that doesn't depend on keys and order.
static QByteArray contents()
{
    QCryptographicHash hash(QCryptographicHash::Sha1);
    for (const Table &table : tables()) {
        QStringList rows, columns = table.columns;
        if (table.name == "cac_set")
            columns.removeOne("idbh"); // drawn by chance
        for (const Record &row : database().rows("select " + columns.join(',') + " from " + table.name)) {
            QString line;
            for (const QVariant &value : row.values())
                line += (value.isNull() ? QString() : value.toString()) + '\t';
            rows << line;
        }
        rows.sort();
        hash.addData((table.name + '\n' + rows.join('\n')).toUtf8());
    }
    return hash.result();
}

// Documents whose ledger rows aren't what their lines and header say.
static QStringList wrongDocuments()
{
    QStringList result;
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.lines.isEmpty() || kind.goods.quantity.isEmpty())
            continue;
        const QString lineNumber = table(kind.lines).numberColumn();
        QString moved = "0", rows = "0";
        for (const LineMovement &movement : kind.goods.movements) {
            moved += QString("+(%1)*%2").arg(movement.factor).arg(kind.goods.quantity);
            rows += "+1";
        }
        const QString posted =
            kind.name == RepairKind ? " where djbh not in (select djbh from repair_title where djflag='在修')" : "";
        // Lines without movements, movements without lines, lines without a header.
        result += database().texts("select l.bh from (select " + lineNumber + " as bh, sum(" + rows + ") as n, sum(" +
                                   moved + ") as moved from " + kind.lines + posted +
                                   " group by 1) l left join (select bh, count(*) as n, "
                                   "sum(jhsl) as moved from stock_log group by 1) s on s.bh=l.bh "
                                   "where coalesce(s.n,0)<>l.n or coalesce(s.moved,0)<>l.moved");
        result += database().texts("select bh from stock_log where types='" + kind.name + "' and bh not in (select " +
                                   lineNumber + " from " + kind.lines + posted + ")");
        if (kind.header.isEmpty())
            continue;
        const QString headerNumber = table(kind.header).numberColumn();
        result += database().texts("select " + lineNumber + " from " + kind.lines + " where " + lineNumber +
                                   " not in (select " + headerNumber + " from " + kind.header + ")");
        result += database().texts("select " + headerNumber + " from " + kind.header + " where " + headerNumber +
                                   " not in (select " + lineNumber + " from " + kind.lines + ")");
        if (table(kind.header).columns.contains("ready_money"))
            result += database().texts("select t.bh from " + kind.header +
                                       " t left join (select bh, sum(ready_money) as owed from " + kind.goods.ledger +
                                       " group by 1) d on d.bh=t.bh where "
                                       "t.je_sum-t.ready_money<>coalesce(d.owed,0)");
    }
    return result;
}

class PowerCutTest : public QObject
{
    Q_OBJECT

    int m_steps = 0, m_inTheDark = 0; // steps done, and those of them that nobody was told of

    void cutAgainAndAgain(int cuts)
    {
        const DatabaseSettings books = freshBooks();
        QTemporaryDir folder;
        const DatabaseSettings undisturbed = {false, folder.filePath("undisturbed")};
        for (const DatabaseSettings &settings : {undisturbed, books}) {
            database().open(settings);
            prepareBooks();
            shop.open();
        }
        int next = 0;
        for (int cut = 0; cut < cuts; ++cut) {
            QProcess program;
            program.start(
                QCoreApplication::applicationFilePath(),
                {"work", QString::number(next), books.odbc ? "odbc" : "file", books.odbc ? books.source : books.file});
            QVERIFY2(program.waitForReadyRead(30000), program.readAllStandardError());
            QThread::usleep(QRandomGenerator::global()->bounded(100000));
            if (books.odbc && cut % 2) {
                database().integer("select count(pg_terminate_backend(pid)) from pg_stat_activity where "
                                   "datname=current_database() and pid<>pg_backend_pid()");
                QThread::msleep(30); // cut between two saves, it connects anew and goes on
            }
            program.kill();
            program.waitForFinished();
            const int reported = program.readAllStandardOutput().trimmed().split('\n').last().toInt() + 1;
            QVERIFY(reported > next);

            // A server may still be at the last statement.
            while (books.odbc && database().integer("select count(*) from pg_stat_activity where "
                                                    "datname=current_database() and pid<>pg_backend_pid()") > 0)
                QThread::msleep(1);
            database().open(books);
            prepareBooks();
            const QByteArray left = contents();
            QCOMPARE(wrongDocuments(), QStringList());

            database().open(undisturbed);
            database().transaction([&] {
                for (; next < reported; ++next)
                    shop.work(next);
            });
            if (contents() != left) {
                shop.work(next++);
                ++m_inTheDark;
            }
            QVERIFY2(contents() == left, qPrintable(QString("after %1 steps, cut %2").arg(next).arg(cut)));
            database().open(books);
        }
        m_steps += next;
    }

private slots:
    void cleanup() { database().close(); }

    void onlyWholeDocumentsAreLeft()
    {
        const int cuts = qMax(12, qEnvironmentVariableIntValue("POWERCUTS"));
        for (int done = 0; done < cuts && !QTest::currentTestFailed(); done += CutsOfOneShop)
            cutAgainAndAgain(qMin(CutsOfOneShop, cuts - done));
        qInfo("%d cuts in %d steps; %d steps were stored and not yet reported", cuts, m_steps, m_inTheDark);
    }
};

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    if (arguments.value(1) == "work")
        return work(arguments.mid(2));
    qputenv("QTEST_FUNCTION_TIMEOUT", "7200000");
    PowerCutTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "test_powercut.moc"
