#include "runtime/data/database.h"

#include "runtime/data/bookfiles.h"
#include "runtime/data/settings.h"
#include "runtime/data/values.h"
#include "runtime/data/wrongname.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QSqlDriver>
#include <QSqlField>
#include <QSqlRecord>
#include <QSysInfo>
#include <QThread>
#include <QUrl>

namespace {

// Marks a file as books of this program.
constexpr int FileMark = 0x4b414342;

// How many milliseconds a program waits for another one's save.
constexpr int Patience = 5000;

// How many milliseconds after a save the log is moved into the file.
constexpr int CheckpointDelay = 1000;

// These are SQLite's codes for the failures that a person can do something about.
enum SqliteCode { Busy = 5, InputOutputFailed = 10, Corrupt = 11, Full = 13, NotADatabase = 26 };

int sqliteCode(const QSqlError &error)
{
    return error.nativeErrorCode().toInt() & 0xff;
}

// Says in plain words what happened, and then in those of the driver.
DatabaseError explained(const QString &explanation, const QSqlError &error)
{
    return DatabaseError((explanation + "\n\n" + error.text().simplified()).trimmed());
}

// SQLite can't tell damaged books from a disk that was pulled out. Whoever took an old backup at once would lose the
// latest work, so the disk comes first.
DatabaseError unreadable(const QSqlDatabase &books, const QSqlError &error)
{
    return explained(
        QStringLiteral("无法读取账簿文件：\n%1\n\n请先检查账簿所在的磁盘是否已接好，再重新启动软件。\n\n"
                       "如果磁盘已接好而仍然出现这个提示，账簿文件就是损坏了。请关闭软件，把它移到别的文件夹留底，"
                       "再把备份复制到它的位置。做过的备份在：\n%2")
            .arg(QFileInfo(books.databaseName()).absoluteFilePath(), backupFile()),
        error);
}

// This program, for those who wait for it: since when it runs, on which computer and for whom.
QString self()
{
    static const QString text = QStringList{QDateTime::currentDateTime().toString("MM-dd hh:mm"),
                                            QSysInfo::machineHostName(), QDir::home().dirName()}
                                    .join(' ');
    return text;
}

// Adds the words to what another program says of itself. An earlier version sends them along, and a server cuts it off.
QString described(const QString &program)
{
    static const QRegularExpression parts("^(\\d\\d-\\d\\d \\d\\d:\\d\\d) (\\S+) ?(.*)$");
    const QRegularExpressionMatch found = parts.match(program);
    if (found.hasMatch())
        return QStringLiteral("%1（电脑 %2，%3 启动）").arg(found.captured(3), found.captured(2), found.captured(1));
    return program.endsWith(u'）') ? program : program.section(u'（', 0, 0);
}

// The note beside a file of books that says who wrote last.
QString noteFile(const QSqlDatabase &database)
{
    return database.databaseName() + "-holder";
}

QVariant bound(const QVariant &value)
{
    if (value.metaType() == QMetaType::fromType<Decimal>()) {
        const auto number = value.value<Decimal>();
        return number.isNull() ? QVariant(QMetaType(QMetaType::LongLong)) : QVariant(number.units());
    }
    if (value.metaType() == QMetaType::fromType<StoredInteger>())
        return value.value<StoredInteger>().value;
    if (value.typeId() == QMetaType::QDateTime)
        return stored(value.toDateTime());
    // A QString that was never set would be bound as null; an empty text is a text.
    if (value.typeId() == QMetaType::QString && value.toString().isEmpty())
        return QVariant(QStringLiteral(""));
    return value.isValid() ? value : QVariant(QMetaType(QMetaType::QString));
}

// Without limits, a network that goes silent would hold the program for a quarter of an hour. And a server would
// spend more time on compiling a report's statement (jit) than on running it. The driver heeds only the last "pqopt"
// and, for each option, the last value in it, so a person's own options are kept.
QString withOptions(const QString &source)
{
    const QString ours =
        "tcp_user_timeout=10000 keepalives_idle=5 keepalives_interval=5 connect_timeout=5 options=-cjit=off";
    static const QRegularExpression options("(pqopt=\\{?)", QRegularExpression::CaseInsensitiveOption);
    return source.contains(options) ? QString(source).replace(options, "\\1" + ours + ' ')
                                    : source + ";pqopt={" + ours + '}';
}

// From version 6.8, Qt takes a source and its options for one long name, unless it finds "SERVER=" in them. Then it
// takes them for a whole connection string. Nobody reads the description.
QString connectionString(const QString &source)
{
    const bool startsWithName = !source.section(';', 0, 0).contains('=');
    return (startsWithName ? "DSN=" : "") + withOptions(source) + ";Description=SERVER=";
}

bool writes(const QString &sql)
{
    return !sql.startsWith(u"select", Qt::CaseInsensitive) && !sql.startsWith(u"with", Qt::CaseInsensitive);
}

} // namespace

Record::Record(std::initializer_list<std::pair<QString, QVariant>> fields)
{
    for (const auto &[column, value] : fields)
        set(column, value);
}

QVariant Record::value(const QString &column) const
{
    const qsizetype at = m_columns ? m_columns->indexOf(column) : -1;
    if (at < 0)
        throw WrongName("column", column);
    return m_values[at];
}

QString Record::text(const QString &column) const
{
    return value(column).toString();
}

Decimal Record::number(const QString &column) const
{
    return numberIn(value(column), column);
}

qint64 Record::integer(const QString &column) const
{
    return integerIn(value(column), column);
}

void Record::set(const QString &column, const QVariant &value)
{
    const qsizetype at = m_columns ? m_columns->indexOf(column) : -1;
    if (at >= 0) {
        m_values[at] = value;
        return;
    }
    // The names may be shared with the other rows of an answer.
    if (m_columns.use_count() == 1)
        m_columns->append(column);
    else
        m_columns = std::make_shared<QStringList>(columns() << column);
    m_values << value;
}

void Record::setDefaults(const Record &defaults)
{
    for (const QString &column : defaults.columns()) {
        if (!has(column))
            set(column, defaults.value(column));
    }
}

Database &database()
{
    static Database instance;
    return instance;
}

Database::Database()
{
    m_checkpointDue.setSingleShot(true);
    m_checkpointDue.callOnTimeout([this] { checkpoint(); });
}

void Database::connect(const DatabaseSettings &settings)
{
    m_odbc = settings.odbc;
    m_database = QSqlDatabase::addDatabase(m_odbc ? "QODBC" : "QSQLITE", m_name);
    if (m_odbc) {
        m_database.setDatabaseName(connectionString(settings.source));
        m_database.setUserName(settings.user);
        // Some signs have a meaning in a connection string. The driver decodes them.
        m_database.setPassword(QUrl::toPercentEncoding(settings.password));
    } else {
        m_database.setDatabaseName(settings.file);
        m_database.setConnectOptions(QStringLiteral("QSQLITE_BUSY_TIMEOUT=%1").arg(Patience));
    }
    if (!m_database.open()) {
        const QString noServer = QStringLiteral(
            "无法连接数据库服务器（数据源 %1）。\n请检查服务器是否在运行、网络是否接通，以及设置中的数据源、用户和口令。");
        const DatabaseError error =
            m_odbc ? explained(noServer.arg(settings.source), m_database.lastError()) : failure(m_database.lastError());
        close();
        throw error;
    }
}

void Database::markFile()
{
    if (integer("PRAGMA application_id") != FileMark)
        command(QStringLiteral("PRAGMA application_id = %1").arg(FileMark));
}

// SQLite writes a save into a log beside the file, and it would leave it there until the log is long or the program
// closes the books. A program that is ended by a signal never does, and a copy of the file would then lack the saves.
// A passive checkpoint waits for nobody. What it can't move is safe in the log, and it is tried again.
void Database::checkpoint()
{
    QSqlQuery query(m_database); // Its columns say whether it was kept out, the pages in the log and those moved.
    const bool isDone = m_depth == 0 && query.exec("PRAGMA wal_checkpoint(PASSIVE)") && query.next() &&
                        query.value(0) == 0 && query.value(1) == query.value(2);
    if (!isDone)
        return m_checkpointDue.start(CheckpointDelay);
    if (query.value(1) == 0)
        return;
    // The next write begins the log anew, for which it waits for the disk once more. A write that changes nothing
    // spares the next save that. It may well fail.
    query.exec("PRAGMA busy_timeout = 0");
    query.exec(QStringLiteral("PRAGMA application_id = %1").arg(FileMark));
    query.exec(QStringLiteral("PRAGMA busy_timeout = %1").arg(Patience));
}

void Database::open(const DatabaseSettings &settings)
{
    close();
    if (settings.odbc) {
        connect(settings);
        introduce();
        return;
    }
    prepareFile(settings.file);
    connect(settings);
    try {
        if (integer("select count(*) from sqlite_master, pragma_application_id where application_id<>?", {FileMark}) >
            0)
            throw DatabaseError(QStringLiteral("%1 不是本软件的账簿文件").arg(settings.file));
        // Readers and a writer don't wait for each other, and what was committed survives a power cut.
        // While another program does this to new books the file is busy at once.
        QElapsedTimer waited;
        waited.start();
        for (QSqlQuery mode(m_database); !mode.exec("PRAGMA journal_mode = WAL"); QThread::msleep(10)) {
            if (sqliteCode(mode.lastError()) != Busy || waited.elapsed() > Patience)
                throw failure(mode.lastError());
        }
        command("PRAGMA synchronous = FULL");
        markFile();
        checkpoint();
    } catch (...) {
        close();
        throw;
    }
}

void Database::close()
{
    m_checkpointDue.stop();
    m_prepared.clear();
    m_afterCommit.clear();
    m_guard = {};
    m_isBehind = {};
    m_depth = 0;
    if (!m_database.isValid())
        return;
    if (!m_odbc)
        QFile::remove(noteFile(m_database));
    m_database.close();
    m_database = {};
    QSqlDatabase::removeDatabase(m_name);
}

bool Database::uses(const QString &file) const
{
    return !m_odbc && QFileInfo(file).canonicalFilePath() == QFileInfo(m_database.databaseName()).canonicalFilePath();
}

bool Database::isPostgres() const
{
    return m_odbc && m_database.driver()->dbmsType() == QSqlDriver::PostgreSQL;
}

// A server lists its programs by name. It keeps plain letters only, and would cut a longer name within a letter.
void Database::introduce()
{
    constexpr int Room = 63;
    if (!isPostgres())
        return;
    QByteArray name;
    for (const char32_t letter : self().toStdU32String()) {
        const QByteArray sent = QUrl::toPercentEncoding(QString::fromUcs4(&letter, 1), " :");
        if (name.size() + sent.size() > Room)
            break;
        name += sent;
    }
    text("select set_config('application_name', ?, false)", {QString(name)});
}

bool Database::isLost() const
{
    return m_odbc && !(m_database.isOpen() && QSqlQuery(m_database).exec("select 1"));
}

// Whether the connection to a server was cut; there is a new one then.
bool Database::reconnected()
{
    if (!isLost())
        return false;
    m_prepared.clear();
    m_database.close();
    if (!m_database.open())
        return false;
    introduce();
    return true;
}

// The program that writes at the moment.
QString Database::holder()
{
    QString name;
    if (isPostgres()) {
        name = text("select application_name from pg_stat_activity where pid in (select pid from pg_locks where "
                    "locktype='advisory' and granted and objid=? and database=(select oid from pg_database where "
                    "datname=current_database()))",
                    {FileMark});
        name = QUrl::fromPercentEncoding(name.toLatin1());
    } else if (QFile note(noteFile(m_database)); note.open(QFile::ReadOnly)) {
        name = QString::fromUtf8(note.readAll());
    }
    return name.isEmpty() ? QStringLiteral("另一个程序") : described(name);
}

DatabaseError Database::busy()
{
    return DatabaseError(QStringLiteral("账簿正由 %1 使用，请稍后再试。").arg(holder()));
}

// The database's words, or plainer ones for what a person can do something about.
DatabaseError Database::failure(const QSqlError &error)
{
    // Qt passes on none of a server's codes.
    static const QRegularExpression serverIsFull(QStringLiteral("No space left on device|设备上没有空间"));
    if (m_odbc && error.text().contains(serverIsFull))
        return explained(QStringLiteral("数据库服务器的磁盘已满。请先在服务器上腾出空间，然后再试一次。"), error);
    if (isLost())
        return explained(QStringLiteral("与数据库服务器的连接已中断。请检查服务器和网络，然后再试一次。"), error);
    switch (m_odbc ? 0 : sqliteCode(error)) {
    case Busy:
        return busy();
    case InputOutputFailed:
    case Full:
        return explained(QStringLiteral("无法写入文件，磁盘可能已满或没有接好。"), error);
    case Corrupt:
    case NotADatabase:
        return unreadable(m_database, error);
    default:
        return DatabaseError(error.text().trimmed());
    }
}

QSqlQuery &Database::execute(const QString &sql, const QVariantList &values)
{
    if (m_failAfter > 0 && writes(sql) && --m_failAfter == 0)
        throw DatabaseError(QStringLiteral("statement refused by the test"));
    auto at = m_prepared.find(sql);
    if (at == m_prepared.end()) {
        if (m_prepared.size() > 300)
            m_prepared.clear();
        QSqlQuery query(m_database);
        query.setForwardOnly(true);
        if (!query.prepare(sql)) {
            if (m_depth == 0 && reconnected())
                return execute(sql, values);
            throw failure(query.lastError());
        }
        at = m_prepared.insert(sql, query);
    }
    QSqlQuery &query = *at;
    for (int i = 0; i < values.size(); ++i)
        query.bindValue(i, bound(values[i]));
    if (!query.exec()) {
        const QSqlError error = query.lastError();
        m_prepared.erase(at);
        // What writes may have been done before the connection was cut.
        if (m_depth == 0 && !writes(sql) && reconnected())
            return execute(sql, values);
        throw failure(error);
    }
    return query;
}

void Database::command(const QString &sql)
{
    QSqlQuery query(m_database);
    if (!query.exec(sql))
        throw failure(query.lastError());
}

void Database::read(const QString &sql, const QVariantList &values,
                    const std::function<void(const QStringList &, const QSqlQuery &)> &take)
{
    QSqlQuery &query = execute(sql, values);
    const QSqlRecord names = query.record();
    QStringList columns;
    for (int i = 0; i < names.count(); ++i)
        columns << names.fieldName(i);
    while (query.next())
        take(columns, query);
    const QSqlError error = query.lastError();
    query.finish();
    if (error.isValid())
        throw failure(error);
}

Records Database::rows(const QString &sql, const QVariantList &values)
{
    Records result;
    std::shared_ptr<QStringList> names;
    read(sql, values, [&](const QStringList &columns, const QSqlQuery &query) {
        if (!names)
            names = std::make_shared<QStringList>(columns);
        Record row;
        row.m_columns = names;
        row.m_values.reserve(columns.size());
        for (int i = 0; i < columns.size(); ++i)
            row.m_values << fromDatabase(query.value(i));
        result << row;
    });
    return result;
}

std::optional<Record> Database::row(const QString &sql, const QVariantList &values)
{
    const Records found = rows(sql, values);
    return found.isEmpty() ? std::nullopt : std::optional(found.first());
}

QStringList Database::texts(const QString &sql, const QVariantList &values)
{
    QStringList result;
    read(sql, values, [&](const QStringList &, const QSqlQuery &row) { result << row.value(0).toString(); });
    return result;
}

QString Database::text(const QString &sql, const QVariantList &values)
{
    const auto found = row(sql, values);
    return found ? found->values().first().toString() : QString();
}

Decimal Database::number(const QString &sql, const QVariantList &values)
{
    const auto found = row(sql, values);
    return found ? found->number(found->columns().first()) : Decimal();
}

qint64 Database::integer(const QString &sql, const QVariantList &values)
{
    const auto found = row(sql, values);
    return found ? found->values().first().toLongLong() : 0;
}

int Database::run(const QString &sql, const QVariantList &values)
{
    QSqlQuery &query = execute(sql, values);
    const int touched = query.numRowsAffected();
    query.finish();
    return touched;
}

qint64 Database::insert(const QString &table, const Record &fields)
{
    const QStringList columns = fields.columns();
    const QString marks = QStringList(columns.size(), "?").join(',');
    return integer("insert into " + table + " (" + columns.join(',') + ") values (" + marks + ") returning id",
                   fields.values());
}

void Database::update(const QString &table, const Records &rows)
{
    static const int AtOnce = 300;
    for (qsizetype start = 0; start < rows.size(); start += AtOnce) {
        const QStringList columns = rows.first().columns();
        QStringList changes, lines;
        for (qsizetype i = 0; i < columns.size(); ++i) {
            if (columns[i] != "id")
                changes << columns[i] + "=v.column" + QString::number(i + 1);
        }
        QVariantList values;
        for (const Record &row : rows.mid(start, AtOnce)) {
            lines << '(' + QStringList(columns.size(), "cast(? as bigint)").join(',') + ')';
            values << row.values();
        }
        run("update " + table + " set " + changes.join(',') + " from (values " + lines.join(',') + ") v where " +
                table + ".id=v.column" + QString::number(columns.indexOf("id") + 1),
            values);
    }
}

// Starts a transaction as the only program that writes, so that no two read the same number.
void Database::begin()
{
    if (!m_odbc) {
        command("BEGIN IMMEDIATE");
        QFile note(noteFile(m_database));
        if (note.open(QFile::ReadWrite) && note.readAll() != self().toUtf8()) {
            note.resize(0);
            note.write(self().toUtf8());
        }
        return;
    }
    reconnected(); // it may have been cut while nobody worked
    if (!m_database.transaction())
        throw failure(m_database.lastError());
    if (!isPostgres())
        return;
    QElapsedTimer waited;
    waited.start();
    // If this computer vanishes in the middle of the work, the server gives the lock back after a minute.
    while (integer("select case when pg_try_advisory_xact_lock(?) then 1 else 0 end, "
                   "set_config('idle_in_transaction_session_timeout', '60000', true)",
                   {FileMark}) == 0) {
        if (waited.elapsed() > Patience)
            throw busy();
        QThread::msleep(10);
    }
}

void Database::commit()
{
    if (!m_odbc) {
        command("COMMIT");
        if (!m_checkpointDue.isActive()) // Further saves must not put it off.
            m_checkpointDue.start(CheckpointDelay);
        return;
    }
    const QString id = isPostgres() ? text("select cast(pg_current_xact_id() as text)") : QString();
    if (m_database.commit())
        return;
    const DatabaseError error = failure(m_database.lastError());
    if (id.isEmpty() || !wasCommitted(id))
        throw error;
}

// A connection can break after the server has stored the work and before it has said so. Whoever then
// heard of a failure would enter everything twice.
bool Database::wasCommitted(const QString &id)
{
    m_database.rollback();
    for (const QDeadlineTimer patience(Patience); !patience.hasExpired(); QThread::msleep(20)) {
        reconnected();
        QSqlQuery status(m_database);
        status.prepare("select pg_xact_status(cast(? as xid8))");
        status.addBindValue(id);
        if (status.exec() && status.next() && status.value(0) != "in progress")
            return status.value(0) == "committed";
    }
    throw DatabaseError(QStringLiteral("与数据库的连接中断，无法确定是否已经保存。请先查询，再重新保存。"));
}

// Returns false, without running the work, if the program has to catch up first.
bool Database::tryTransaction(const std::function<void()> &work)
{
    m_depth = 1;
    auto undo = qScopeGuard([this] {
        m_database.rollback();
        m_afterCommit.clear();
        m_depth = 0;
    });
    begin();
    if (m_guard)
        m_guard();
    if (m_isBehind && m_isBehind())
        return false;
    work();
    commit();
    undo.dismiss();
    m_depth = 0;
    return true;
}

void Database::setCatchingUp(const std::function<bool()> &isBehind, const std::function<void()> &catchUp)
{
    m_isBehind = isBehind;
    m_catchUp = catchUp;
}

void Database::transaction(const std::function<void()> &work)
{
    if (m_depth > 0) {
        work();
        return;
    }
    while (!tryTransaction(work))
        m_catchUp();
    const auto waiting = std::exchange(m_afterCommit, {});
    for (const auto &next : waiting)
        next();
}

void Database::afterCommit(const std::function<void()> &work)
{
    if (m_depth > 0)
        m_afterCommit << work;
    else
        work();
}

QString Database::contains(const QString &column) const
{
    // A server minds the case, and takes a backslash for an escape sign, unless told not to.
    return m_odbc ? "lower(" + column + ") like lower(?) escape ''" : column + " like ?";
}

QString Database::keyColumn() const
{
    // Never given out twice: a window may still hold the key of a row that was deleted meanwhile.
    return m_odbc ? "id bigint generated by default as identity primary key" : "id integer primary key autoincrement";
}

QStringList Database::columnsOf(const QString &table) const
{
    const QSqlRecord record = m_database.record(table);
    QStringList result;
    for (int i = 0; i < record.count(); ++i)
        result << record.fieldName(i);
    return result;
}

// Others go on working meanwhile, and nothing of that is seen here.
void Database::copyRows(const QString &file, const QStringList &tables)
{
    Database copy;
    copy.m_name = "copy";
    copy.connect({false, file}); // Unlike open(), this leaves the file without a log, as a copy must be.
    reconnected();
    m_depth = 1; // a new connection would see another moment
    const auto end = qScopeGuard([&] {
        m_database.rollback();
        m_depth = 0;
        copy.close();
    });
    if (!m_database.transaction())
        throw failure(m_database.lastError());
    command("set transaction isolation level repeatable read");
    copy.transaction([&] {
        copy.markFile();
        for (const QString &table : tables) {
            const QSqlRecord fields = m_database.record(table);
            QStringList definitions;
            for (int i = 0; i < fields.count(); ++i) {
                const bool isText = fields.field(i).metaType().id() == QMetaType::QString;
                definitions << (fields.fieldName(i) == "id" ? copy.keyColumn()
                                                            : fields.fieldName(i) + (isText ? " text" : " bigint"));
            }
            copy.run("create table " + table + " (" + definitions.join(',') + ")");
            for (const Record &row : rows("select * from " + table))
                copy.insert(table, row);
        }
    });
}

void Database::replaceCopy(const QString &file, const QString &keepAs,
                           const std::function<void(const QString &)> &write)
{
    if (uses(file))
        throw DatabaseError(QStringLiteral("备份不能写在正在使用的账簿文件 %1 上").arg(file));
    QFile fresh(file + ".new");
    fresh.remove();
    const auto tidy = qScopeGuard([&] { fresh.remove(); }); // half a copy may fill the disk
    prepareFile(fresh.fileName());
    write(fresh.fileName());
    replaceFile(file, fresh.fileName(), keepAs);
}

void Database::copyTo(const QString &file, const QStringList &tables, const QString &keepAs)
{
    replaceCopy(file, keepAs, [&](const QString &fresh) {
        if (m_odbc)
            copyRows(fresh, tables);
        else
            run("VACUUM INTO ?", {fresh});
    });
}

void Database::copyDamagedTo(const QString &file)
{
    checkpoint();
    // While somebody reads, no program moves its log into the file.
    m_database.transaction();
    const auto end = qScopeGuard([this] { m_database.rollback(); });
    QSqlQuery reading(m_database);
    reading.exec("PRAGMA user_version");
    try {
        replaceCopy(file, {}, [this](const QString &fresh) { copyBytes(m_database.databaseName(), fresh); });
    } catch (const DatabaseError &error) {
        throw unreadable(m_database, QSqlError(error.text()));
    }
}

Records Database::rowsIn(const QString &file, const QString &sql)
{
    setForeignLogAside(file);
    Database other;
    other.m_name = "other";
    other.connect({false, file});
    const auto end = qScopeGuard([&] { other.close(); });
    return other.rows(sql);
}

QString total(const QString &expression)
{
    // Without the cast a server answers with a floating number.
    return "cast(coalesce(sum(" + expression + "),0) as bigint)";
}

QString stored(const QDateTime &moment)
{
    return moment.toString("yyyy-MM-dd hh:mm:ss");
}
