#include "measuring.h"

#include <QCoreApplication>
#include <QProcess>

// Runs this program again in one of the two modes of main.cpp that only show a login.
static void startProgram(const QString &mode)
{
    QProcess program;
    program.start(QCoreApplication::applicationFilePath(), {mode, booksFile()});
    if (!program.waitForFinished(60000) || program.exitCode() != 0)
        qFatal("%s", program.readAllStandardError().data());
}

static const Subject subject("start", [] {
    measure({"start to login", [] { startProgram("--login"); }, [] { startProgram("--bare-login"); }});
});
