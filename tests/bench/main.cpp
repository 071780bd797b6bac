/*
 * Chooses by its arguments between filling a new file, timing subjects and showing a login window
 * once. For timing, the books are opened twice, by database() and by the "bare" connection, so
 * both sides work on the same file. The user, the rights and gs_cac_name are set before the
 * subjects run, because their queries depend on them.
 */
#include "../shop.h"
#include "measuring.h"

#include "kestrin/kestrin.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "windows.h"

#include <QFile>
#include <QLabel>

// Fills new books with so many documents, or times the subjects on them. measuring.h says how to add a subject.

namespace {

int fillBooks(const QString &file, int documents)
{
    Shop years;
    // 100,000 documents give 92 a day.
    years.documentsADay = qBound(1, documents / 1095 + 1, 9000); // three years
    // An existing file is refused, so no books are mixed with invented documents.
    if (QFile::exists(file)) {
        fprintf(stderr, "%s exists already\n", qPrintable(file));
        return 1;
    }
    database().open({false, file});
    prepareBooks();
    years.open();
    constexpr int Batch = 500; // one commit for so many: nobody waits for each of them here
    // The last batch may be short: 1,200 documents go in as 500, 500 and 200.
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

int usage()
{
    fprintf(stderr,
            "./bench FILE 100000            fills new books with so many documents\n"
            "./bench --time FILE [SUBJECT]  times what people wait for in them\n"
            "Subjects: %s\n",
            qPrintable(Subject::all().keys().join(' ')));
    return 2;
}

int timeBooks(const QString &file, const QString &only)
{
    if (!only.isEmpty() && !Subject::all().contains(only))
        return usage();
    const PreparedAnswers nobody;
    if (!openBareBooks(file))
        return 1;
    // SQLite keeps this setting for each connection, so the bare one needs its own.
    bareRun("PRAGMA synchronous = FULL");
    printf("%-32s %10s %10s %7s\n", "milliseconds", "ours", "bare", "ratio");
    for (const QString &name : only.isEmpty() ? Subject::all().keys() : QStringList{only})
        Subject::all().value(name)();
    return 0;
}

// The subject "start" runs the next two as programs of their own.

int showLogin()
{
    openWindow("w_login");
    settle();
    return 0;
}

int showBareLogin(const QString &file)
{
    openBareBooks(file);
    bareRun("select empname from emp_user");
    QLabel window("login");
    window.show();
    settle();
    return 0;
}

} // namespace

int main(int argc, char **argv)
{
    // Qt reads this variable when the application object is made, so it must be set before that. A
    // value from outside wins.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    // Without a screen Qt remarks on every window that it shows.
    qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &text) {
        // Other kinds still reach stderr, and qFatal still ends the program after its text is
        // printed.
        if (type != QtWarningMsg)
            fprintf(stderr, "%s\n", qPrintable(text));
    });
    if (argc < 3)
        return usage();
    // Without a leading "--" the first argument is the file itself, and the second is the number
    // of documents.
    const QString mode = argv[1], file = QString::fromLocal8Bit(argv[mode.startsWith("--") ? 2 : 1]);
    // This must come before kestrin is made, since a process can have only one application object
    // and the bare login is to be shown without the program's own start.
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
    // Nobody logs in here, so this sets what the windows and queries need to know of the user and
    // the books.
    gstr_user = {AdministratorId, AdministratorName};
    gstr_right = fullRights();
    gs_cac_name = database().text("select cac_name from cac_set");
    return timeBooks(file, argc > 3 ? argv[3] : "");
}
