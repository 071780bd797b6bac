/*
 * Shows the help, finds desktop pictures and plays the hover sound, as the settings ask.
 * openHelpAddress and playHoverSound do nothing while their setting is empty, whereas showHelp and
 * desktopPicture fall back on what is built in.
 */
#include "kestrin/help.h"

#include "runtime/data/settings.h"

#include <QDesktopServices>
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QTextBrowser>
#include <QUrl>

void showHelp()
{
    const QString file = setting("help/file");
    if (file.isEmpty())
        openWindow("w_help");
    else
        QDesktopServices::openUrl(QUrl::fromLocalFile(file));
}

void openHelpAddress()
{
    const QString address = setting("help/web");
    if (!address.isEmpty())
        QDesktopServices::openUrl(QUrl::fromUserInput(address));
}

QIcon desktopPicture(const QString &file)
{
    const QString folder = setting("desktop/images");
    if (!folder.isEmpty() && QFileInfo::exists(QDir(folder).filePath(file)))
        return QIcon(QDir(folder).filePath(file));
    // The drawing is found by the name up to its first dot, so 63.gif leads to 63.svg.
    return QIcon(":/kestrin/images/" + QFileInfo(file).baseName() + ".svg");
}

void playHoverSound()
{
    const QString file = setting("desktop/sound");
    if (file.isEmpty())
        return;
    static QProcess player;
    player.kill(); // a new sound replaces one still playing
    // A QProcess that is still running can't be started again, so the killed one gets up to 50 ms
    // to end.
    player.waitForFinished(50);
    player.start("aplay", {"-q", file});
}

w_help::w_help()
{
    setWindowTitle(QStringLiteral("操作帮助"));
    auto *text = new QTextBrowser;
    text->setFrameShape(QFrame::NoFrame);
    text->document()->setDocumentMargin(20);
    text->setSource(QUrl("qrc:/kestrin/help.html"));
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(text);
    // The size follows the font: characters 8 wide and 16 high give 496 by 544.
    resize(fontMetrics().averageCharWidth() * 62, fontMetrics().height() * 34);
}
