#include "../shop.h"

#include "books/costing.h"
#include "frames/reports/query.h"
#include "kestrin/kestrin.h"
#include "runtime/controls/questions.h"
#include "windows.h"

#include <QElapsedTimer>
#include <QFile>
#include <QLabel>
#include <QProcess>
#include <QSqlQueryModel>
#include <QStringListModel>
#include <QTableView>
#include <QTimer>

// Fills new books with so many documents, or times what people wait for in them: each wait beside the
// bare queries or inserts that it can't do without, on the same file.

namespace {

const Shop shop;

int fillBooks(const QString &file, int documents)
{
    Shop years = shop;
    years.documentsADay = qBound(1, documents / 1095 + 1, 9000); // three years
    if (QFile::exists(file)) {
        fprintf(stderr, "%s exists already\n", qPrintable(file));
        return 1;
    }
    database().open({false, file});
    prepareBooks();
    years.open();
    constexpr int Batch = 500; // one commit for so many: nobody waits for each of them here
    for (int step = 0; step < documents; step += Batch) {
        database().transaction([&] {
            for (int i = step; i < qMin(step + Batch, documents); ++i)
                years.work(i);
        });
        fprintf(stderr, "\r%d", qMin(step + Batch, documents));
    }
    fprintf(stderr, "\n");
    database().close();
    return 0;
}

// ---- the bare database --------------------------------------------------------------------------

// Statements are prepared once, as the program does it.
QSqlQuery &bare(const QString &sql)
{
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

// The answer's first column.
QStringList bareRun(const QString &sql, const QVariantList &values = {})
{
    QSqlQuery &query = bare(sql);
    for (int i = 0; i < values.size(); ++i)
        query.bindValue(i, values[i]);
    if (!query.exec())
        qFatal("%s: %s", qPrintable(sql), qPrintable(query.lastError().text()));
    QStringList result;
    while (query.next())
        result << query.value(0).toString();
    query.finish();
    return result;
}

QStringList bareNames(const QString &column, const QString &table, const QString &more = {})
{
    return bareRun("select distinct " + column + " from " + table + " where cac_name=?" + more + " order by 1",
                   {gs_cac_name});
}

// What a stored document consists of, table by table.
QList<std::pair<QString, Records>> partsOf(const QString &number)
{
    QList<std::pair<QString, Records>> result;
    for (const Table &table : tables()) {
        if (table.numberColumn().isEmpty())
            continue;
        QStringList columns = table.columns;
        const Records rows = database().rows("select " + (columns << "cac_name").join(',') + " from " + table.name +
                                                 " where cac_name=? and " + table.numberColumn() + "=?",
                                             {gs_cac_name, number});
        if (!rows.isEmpty())
            result << std::pair(table.name, rows);
    }
    return result;
}

void bareStore(const QList<std::pair<QString, Records>> &parts, bool replace)
{
    bareRun("begin immediate");
    for (const auto &[name, rows] : parts) {
        const QString key = table(name).numberColumn();
        if (replace)
            bareRun("delete from " + name + " where cac_name=? and " + key + "=?",
                    {gs_cac_name, rows.first().value(key)});
        const QStringList columns = rows.first().columns();
        const QString sql = "insert into " + name + " (" + columns.join(',') + ") values (" +
                            QStringList(columns.size(), "?").join(',') + ")";
        for (const Record &row : rows)
            bareRun(sql, row.values());
    }
    bareRun("commit");
}

// ---- what people wait for -----------------------------------------------------------------------

// Until everything that is open has been painted.
void settle()
{
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents();
    QCoreApplication::processEvents();
}

void openOurs(const QString &name)
{
    Window *window = openWindow(name);
    settle();
    delete window;
}

// What Qt needs at least to show a window of that kind: boxes with names, a list from a query, buttons.
void openBare(const QList<QStringList> &boxes, int buttons, const QString &sql = {}, const QVariantList &values = {})
{
    QWidget window;
    QGridLayout layout(&window);
    for (const QStringList &names : boxes) {
        auto *box = new QComboBox;
        box->setEditable(true);
        box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon); // doesn't measure every name
        box->addItems(names);
        layout.addWidget(new QLabel("name"), 0, layout.columnCount());
        layout.addWidget(box, 0, layout.columnCount());
    }
    QTableView list;
    QSqlQueryModel rows;
    if (!sql.isEmpty()) {
        QSqlQuery query(QSqlDatabase::database("bare"));
        query.prepare(sql);
        for (const QVariant &value : values)
            query.addBindValue(value);
        query.exec();
        rows.setQuery(std::move(query));
        while (rows.canFetchMore())
            rows.fetchMore();
    }
    list.setModel(&rows);
    layout.addWidget(&list, 1, 0, 1, -1);
    for (int i = 0; i < buttons; ++i)
        layout.addWidget(new QPushButton("press"), 2, i);
    window.resize(1200, 700);
    window.show();
    settle();
}

struct Wait {
    QString name;
    std::function<void()> ours, theirs;
    std::function<void()> after = {}; // puts the books back, not timed
};

// The quickest of many tries, in milliseconds; the two take turns, so that a busy moment hits both.
std::pair<double, double> quickest(const Wait &wait)
{
    double ours = 1e9, theirs = 1e9;
    const auto time = [&](const std::function<void()> &work, double &best) {
        QElapsedTimer timer;
        timer.start();
        work();
        best = qMin(best, double(timer.nsecsElapsed()) / 1e6);
        if (wait.after)
            wait.after();
    };
    QElapsedTimer total;
    total.start();
    for (int i = 0; i < 500 && (i < 7 || total.elapsed() < 3000); ++i) {
        time(wait.theirs, theirs);
        time(wait.ours, ours);
    }
    return {ours, theirs};
}

void startProgram(const QString &mode, const QString &file)
{
    QProcess program;
    program.start(QCoreApplication::applicationFilePath(), {mode, file});
    if (!program.waitForFinished(60000) || program.exitCode() != 0)
        qFatal("%s", program.readAllStandardError().data());
}

const QString number = "99991231-0001"; // of the sale that is saved again and again

QList<Wait> waits(const QString &file)
{
    const DocumentKind &sale = documentKind(QStringLiteral("销售"));
    // Ten lines of goods that sell, to a client who buys.
    static QRandomGenerator dice(7);
    Records lines = shop.lines(sale, 10, dice);
    Record header = shop.header(sale, 0, dice);
    header.set("bh", number);
    header.set("rq", QDateTime::currentDateTime());
    header.set("ready_money", Decimal(100));
    saveDocument(sale, header, lines, Saving::New);
    const auto parts = partsOf(number);
    deleteDocument(sale, number);

    // A balance is summed from its rows, so those with the most rows wait longest.
    const auto busiest = [](const QString &column, const QString &table) {
        return database().text("select " + column + " from " + table + " group by 1 order by count(*) desc limit 1");
    };
    const QString goods = busiest("spmc", "stock_log"), client = busiest("khmc", "report_cred");

    const QString lastDay =
        database().text("select max(rq) from ware_sales_title where cac_name=?", {gs_cac_name}).left(10);
    const QDate month = QDate::fromString(lastDay, Qt::ISODate).addDays(-30);

    return {
        {"start to login", [=] { startProgram("--login", file); }, [=] { startProgram("--bare-login", file); }},
        {"open the sales window", [] { openOurs("w_ware_sales"); },
         [=] {
             bareRun("update fph_counter set fph_seq=fph_seq where cac_name=?", {gs_cac_name}); // it draws a number
             QStringListModel goods(bareNames("spmc", "commod")), warehouses(bareNames("mdmc", "mdmc_list")),
                 units(bareNames("ggdw", "ggdw_list")), categories(bareNames("splb", "splb_list"));
             openBare({bareNames("khmc", "clientml", " and flag='客户'"),
                       bareNames("empname", "emp_czy"),
                       bareNames("empname", "emp_czy"),
                       bareNames("itemmc", "itemmc_list"),
                       {},
                       {},
                       {}},
                      6);
         }},
        {"find goods",
         [] {
             QTimer::singleShot(0, [] {
                 settle();
                 QApplication::activeModalWidget()->close();
             });
             choose("w_ware_stock_spmc_find", {{"spmc", "%水杯%"}});
         },
         [] {
             openBare(
                 {{}}, 2,
                 "select spmc,spbh,ggxh,spdw,spys,splb,spsj1,spsj2,spsj3,spjj,demo,id from commod where cac_name=? and "
                 "spmc like ? order by spmc",
                 {gs_cac_name, "%水杯%"});
         }},
        {"save a sale of ten lines", [=] { saveDocument(sale, header, lines, Saving::New); },
         [=] { bareStore(parts, false); }, [=] { deleteDocument(sale, number); }},
        {"amend it", [=] { saveDocument(sale, header, lines, Saving::Amended); }, [=] { bareStore(parts, true); }},
        {"a month's sales",
         [=] {
             auto *list = static_cast<QueryWindow *>(openWindow("w_ware_sales_query_dj"));
             f_setdate(list->findChild<DateBox *>("uo_1"), month.toString(Qt::ISODate));
             f_setdate(list->findChild<DateBox *>("uo_2"), lastDay);
             list->query();
             settle();
             delete list;
         },
         [=] {
             openBare(
                 {bareNames("khmc", "clientml", " and flag='客户'"), {}, {}, {}}, 7,
                 "select rq,bh,khmc,je_sum,ready_money,itemmc,empname,ywy,demo,id from ware_sales_title where cac_name=? "
                 "and rq>=? and rq<? order by rq,bh",
                 {gs_cac_name, month.toString(Qt::ISODate), lastDay + '~'});
         }},
        {"the busiest client's balance", [=] { partyBalance("report_cred", client); },
         [=] {
             bareRun("select sum(ready_money) from report_cred where cac_name=? and khmc=?", {gs_cac_name, client});
         }},
        {"stock of the busiest article", [=] { stockOnHand(goods); },
         [=] {
             bareRun("select sum(jhsl) from stock_log where cac_name=? and spmc=?", {gs_cac_name, goods});
         }},
    };
}

int timeBooks(const QString &file, const QString &only)
{
    const PreparedAnswers nobody;
    QSqlDatabase second = QSqlDatabase::addDatabase("QSQLITE", "bare");
    second.setDatabaseName(file);
    if (!second.open())
        return 1;
    bareRun("PRAGMA synchronous = FULL");
    deleteDocument(documentKind(QStringLiteral("销售")), number); // an interrupted run may have left it
    printf("%-32s %10s %10s %7s\n", "milliseconds", "ours", "bare", "ratio");
    for (const Wait &wait : waits(file)) {
        if (!wait.name.contains(only))
            continue;
        const auto [ours, theirs] = quickest(wait);
        printf("%-32s %10.3f %10.3f %7.2f\n", qPrintable(wait.name), ours, theirs, ours / theirs);
        fflush(stdout);
    }
    deleteDocument(documentKind(QStringLiteral("销售")), number);
    return 0;
}

// ---- the start, as programs of their own --------------------------------------------------------

int showLogin()
{
    openWindow("w_login");
    settle();
    return 0;
}

int showBareLogin(const QString &file)
{
    QSqlDatabase books = QSqlDatabase::addDatabase("QSQLITE", "bare");
    books.setDatabaseName(file);
    books.open();
    bareRun("select empname from emp_user");
    QLabel window("login");
    window.show();
    settle();
    return 0;
}

} // namespace

int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    // Without a screen Qt remarks on every window that it shows.
    qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &text) {
        if (type != QtWarningMsg)
            fprintf(stderr, "%s\n", qPrintable(text));
    });
    if (argc < 3) {
        fprintf(stderr, "./bench FILE 100000     fills new books with so many documents\n"
                        "./bench --time FILE     times what people wait for in them; a word more picks some of it\n");
        return 2;
    }
    const QString mode = argv[1], file = QString::fromLocal8Bit(argv[mode.startsWith("--") ? 2 : 1]);
    if (mode == "--bare-login") {
        QApplication application(argc, argv);
        return showBareLogin(file);
    }
    kestrin application(argc, argv);
    if (!mode.startsWith("--"))
        return fillBooks(file, QString(argv[2]).toInt());
    registerAllWindows();
    try {
        database().open({false, file});
        prepareBooks();
    } catch (const DatabaseError &error) {
        fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    if (mode == "--login")
        return showLogin();
    gstr_user = {AdministratorId, AdministratorName};
    gstr_right = fullRights();
    gs_cac_name = database().text("select cac_name from cac_set");
    return timeBooks(file, argc > 3 ? argv[3] : "");
}
