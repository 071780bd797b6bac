/*
 * Shows messages and questions, or answers them from a test's prepared list. The message and
 * question functions pass their text through show(), which either records it and takes the next
 * prepared answer, or builds a box and waits for the user. Two static pointers steer this: the
 * innermost PreparedAnswers and the window that is speaking. Each works as a stack, because an
 * object keeps the value it replaces and puts it back when destroyed, so nested objects must end
 * in reverse order.
 */
#include "runtime/controls/questions.h"

#include "runtime/controls/rawinput.h"
#include "runtime/data/database.h"

#include <QApplication>
#include <QFileDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QMessageBox>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QStandardPaths>

static PreparedAnswers *prepared = nullptr;
// Turns null if the window is destroyed, and ground() then goes on to the active window.
static QPointer<QWidget> speaker;

Speaker::Speaker(QWidget *window) : m_outer(std::exchange(speaker, window)) {}

Speaker::~Speaker()
{
    speaker = m_outer;
}

void bringForward(QWidget *window)
{
    // Only the minimized flag is cleared, so a maximized window comes back maximized.
    window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
    window->raise();
    window->activateWindow();
}

// The window that a box stands in front of.
static QWidget *ground()
{
    // An open modal window comes before the speaker, because it blocks the windows behind it and a
    // box there couldn't be answered.
    if (QWidget *modal = QApplication::activeModalWidget())
        return modal;
    if (speaker && speaker->isVisible()) {
        bringForward(speaker);
        return speaker;
    }
    QWidget *active = QApplication::activeWindow();
    return active && active->isVisible() ? active : nullptr;
}

PreparedAnswers::PreparedAnswers(const QList<Answer> &answers) : m_answers(answers), m_outer(prepared)
{
    prepared = this;
}

PreparedAnswers::~PreparedAnswers()
{
    prepared = m_outer;
}

QStringList PreparedAnswers::said()
{
    return std::exchange(m_said, {});
}

enum BoxKind { Telling, Warning, Asking, AskingOrCancel };

static QPixmap sign(int kind, qreal sharpness)
{
    const QRect disc(0, 0, 32, 32);
    // At a sharpness of 2 the pixmap has 64 by 64 pixels, while the painter still counts in 32 by
    // 32 units.
    QPixmap picture(disc.size() * sharpness);
    picture.setDevicePixelRatio(sharpness);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(kind == Warning ? QColor(0xe0, 0x86, 0x2c) : QApplication::palette().highlight());
    painter.drawEllipse(disc);
    QFont font = painter.font();
    font.setPixelSize(20);
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(disc.translated(0, -1), Qt::AlignCenter, kind == Telling ? "i" : kind == Warning ? "!" : "?");
    return picture;
}

// Left to itself, a box wraps its text at 500 pixels and forgets that the program's name follows its title.
static void widen(QMessageBox &box)
{
    auto *label = box.findChild<QLabel *>("qt_msgbox_label");
    if (!label)
        return;
    // The style may change the font, so this has to come before measuring.
    label->ensurePolished();
    const QFontMetrics letters = label->fontMetrics();
    const QString title = box.windowTitle() + QStringLiteral(" — ") + QApplication::applicationDisplayName();
    const int titleButtons = 6 * letters.height();
    const int wanted = qMax(qMax(label->sizeHint().width(), letters.size(0, box.informativeText()).width()),
                            letters.horizontalAdvance(title) + titleButtons);
    // With letters 20 pixels high the limit is 720 pixels on a screen 1920 wide, but 600 on one
    // 900 wide, where two thirds of the screen is less.
    label->setMinimumWidth(qMin(wanted, qMin(36 * letters.height(), box.screen()->availableSize().width() * 2 / 3)));
}

namespace {

// Escape and the close box leave it without an answer. Qt would press one of its buttons instead.
class MessageBox : public QMessageBox
{
public:
    using QMessageBox::QMessageBox;

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        if (RawInput::isKeyHeld()) // It has answered the question before.
            return;
        if (event->key() == Qt::Key_Escape)
            reject();
        else
            QMessageBox::keyPressEvent(event);
    }

    void closeEvent(QCloseEvent *event) override { QDialog::closeEvent(event); }
};

} // namespace

Answer show(int kind, const QString &text, const QString &title, Answer start, const QString &note = {})
{
    // The box runs an event loop until the user replies, and a transaction would stay open all
    // that time. Tests meet this check too, since it precedes the prepared answers.
    Q_ASSERT(!database().isInTransaction());
    const bool asks = kind == Asking || kind == AskingOrCancel;
    if (prepared) {
        prepared->m_said << (note.isEmpty() ? text : text + '\n' + note);
        // A message returns No and uses up no prepared answer.
        return asks && !prepared->m_answers.isEmpty() ? prepared->m_answers.takeFirst() : Answer::No;
    }
    MessageBox box(ground());
    box.setWindowTitle(title.isEmpty() ? QApplication::applicationDisplayName() : title);
    box.setText(QString(text).replace('\r', '\n'));
    box.setTextFormat(Qt::PlainText);
    box.setIconPixmap(sign(kind, box.devicePixelRatio()));
    if (!note.isEmpty()) {
        box.setInformativeText(note);
        // Qt creates this label when a note is set, so it can't be looked up earlier.
        box.findChild<QLabel *>("qt_msgbox_informativelabel")->setTextFormat(Qt::PlainText);
    }
    // This measures title, text and note, so they must be set by now.
    widen(box);
    if (!asks) {
        box.addButton(QStringLiteral("确定"), QMessageBox::AcceptRole);
        box.exec();
        return Answer::No;
    }
    QPushButton *yes = box.addButton(QStringLiteral("是(&Y)"), QMessageBox::YesRole);
    QPushButton *no = box.addButton(QStringLiteral("否(&N)"), QMessageBox::NoRole);
    if (kind == AskingOrCancel)
        box.addButton(QStringLiteral("取消"), QMessageBox::RejectRole);
    box.setDefaultButton(start == Answer::Yes ? yes : no);
    box.exec();
    if (box.clickedButton() == yes)
        return Answer::Yes;
    // The cancel button, Escape and the close box all end up as Cancel, the last two because no
    // button was clicked.
    return box.clickedButton() == no ? Answer::No : Answer::Cancel;
}

void tell(const QString &text, const QString &title)
{
    show(Telling, text, title, Answer::No);
}

void warn(const QString &text, const QString &title)
{
    show(Warning, text, title, Answer::No);
}

bool ask(const QString &text, const QString &title, Answer start, const QString &note)
{
    return show(Asking, text, title, start, note) == Answer::Yes;
}

Answer askWhich(const QString &text, const QString &title)
{
    return show(Asking, text, title, Answer::No);
}

Answer askOrCancel(const QString &text, const QString &title, Answer start)
{
    return show(AskingOrCancel, text, title, start);
}

bool saveOrDiscard(const QString &question, const QString &title, const std::function<bool()> &save)
{
    const Answer answer = askWhich(question, title);
    // After a Cancel this is false and save isn't called.
    return answer == Answer::No || (answer == Answer::Yes && save());
}

// The dialog starts among the user's documents, and later where the last file went.
static QString showSaveDialog(const QString &title, const QString &kind, const QString &ending)
{
    static QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    // The remembered folder may have been deleted since, and then the dialog starts in the home
    // directory.
    QFileDialog dialog(ground(), title, QFileInfo::exists(folder) ? folder : QDir::homePath());
    dialog.setObjectName("save_file");
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOptions(QFileDialog::DontConfirmOverwrite | QFileDialog::HideNameFilterDetails);
    // Both spellings are listed because file names can be case-sensitive.
    dialog.setNameFilter(QStringLiteral("%1 (*.%2 *.%3)").arg(kind, ending.toUpper(), ending.toLower()));
    if (dialog.exec() != QDialog::Accepted)
        return {};
    const QString path = dialog.selectedFiles().value(0);
    folder = QFileInfo(path).path();
    return path;
}

QString askWhereToSave(const QString &title, const QString &kind, const QString &ending)
{
    QString path;
    if (!prepared)
        path = showSaveDialog(title, kind, ending);
    else if (!prepared->m_files.isEmpty())
        path = prepared->m_files.takeFirst();
    // With the ending "csv", "list" becomes "list.csv" and "LIST.CSV" stays. An empty path must
    // stay empty, or a cancelled dialog would yield ".csv".
    return path.isEmpty() || path.endsWith('.' + ending, Qt::CaseInsensitive) ? path : path + '.' + ending;
}
