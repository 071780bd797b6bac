#pragma once

#include "runtime/data/settings.h"

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <unistd.h>

// A PostgreSQL server of the test's own, in a temporary folder and reached through ODBC, as the
// program reaches one. It ends with the test, also when that crashes.
class Postgres
{
public:
    Postgres()
    {
        const QString tools = newest("/usr/lib/postgresql", "*", "bin/initdb");
        const QString driver = newest("/usr/lib", "*", "odbc/psqlodbcw.so");
        if (tools.isEmpty() || driver.isEmpty()) {
            m_missing = "postgresql or odbc-postgresql is not installed";
            return;
        }
        m_tools = QFileInfo(tools).path() + '/';
        write("password", m_settings.password);
        // The driver manager remembers what it read, so all the databases there will be stand in the
        // file, and no two of a process have the same name.
        QString sources;
        for (int i = 0; i < 300; ++i)
            sources +=
                QString("[books%1]\nDriver=%2\nServername=%3\nDatabase=books%1\n").arg(i).arg(driver, m_folder.path());
        write("odbc.ini", sources);
        qputenv("PGPASSWORD", m_settings.password.toUtf8());

        // The server refuses to run as root.
        if (geteuid() == 0) {
            m_user = {"runuser", "-u", "postgres", "--"};
            run({"chown", "-R", "postgres", m_folder.path()});
        }
        run(m_user + QStringList{m_tools + "initdb", "-D", data(), "-U", m_settings.user, "--pwfile",
                                 m_folder.filePath("password"), "-A", "scram-sha-256", "-E", "UTF8", "--locale=C.UTF-8",
                                 "--no-sync"});
        start();
    }

    ~Postgres() { stop(); }

    void start()
    {
        // The shell ends the server when its input ends, and that ends with this process.
        const QStringList server =
            m_user + QStringList{"sh",
                                 "-c",
                                 "\"$0\" -D \"$1\" -k \"$2\" -h '' -F & read _; kill -QUIT $!; wait",
                                 m_tools + "postgres",
                                 data(),
                                 m_folder.path()};
        m_server.setStandardOutputFile(QProcess::nullDevice());
        m_server.setStandardErrorFile(m_folder.filePath("log"));
        m_server.start(server.first(), server.mid(1));
        QElapsedTimer waited;
        waited.start();
        while (!run({m_tools + "pg_isready", "-q", "-h", m_folder.path()}) && waited.elapsed() < 30000)
            QThread::msleep(50);
    }

    void stop()
    {
        m_server.closeWriteChannel();
        m_server.waitForFinished();
    }

    QString missing() const { return m_missing; } // what there is to install; empty when it runs

    // The way to a new database, empty or a copy of another one.
    DatabaseSettings freshBooks(const QString &model = "template1")
    {
        m_settings.source = QString("books%1").arg(s_books++);
        qputenv("ODBCINI", QFile::encodeName(m_folder.filePath("odbc.ini")));
        run({m_tools + "createdb", "-h", m_folder.path(), "-U", m_settings.user, "-T", model, m_settings.source});
        return m_settings;
    }

private:
    static QString newest(const QString &folder, const QString &pattern, const QString &file)
    {
        for (const QString &entry :
             QDir(folder).entryList({pattern}, QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name | QDir::Reversed)) {
            if (QFile::exists(folder + '/' + entry + '/' + file))
                return folder + '/' + entry + '/' + file;
        }
        return {};
    }

    QString data() const { return m_folder.filePath("data"); }

    void write(const QString &name, const QString &text)
    {
        QFile file(m_folder.filePath(name));
        if (file.open(QFile::WriteOnly))
            file.write(text.toUtf8());
    }

    static bool run(const QStringList &command)
    {
        QProcess process;
        process.setWorkingDirectory("/");
        process.start(command.first(), command.mid(1));
        const bool done = process.waitForFinished(60000) && process.exitCode() == 0;
        const QByteArray complaint = process.readAllStandardError();
        if (!done && !complaint.isEmpty())
            qWarning("%s: %s", qPrintable(command.first()), complaint.data());
        return done;
    }

    QTemporaryDir m_folder{"/tmp/books-XXXXXX"};
    DatabaseSettings m_settings{true, {}, {}, setting("database/user"), setting("database/password")};
    QString m_tools, m_missing;
    QStringList m_user; // These words run a command as the server's user.
    QProcess m_server;
    inline static int s_books = 0;
};
