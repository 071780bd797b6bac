#include "runtime/controls/spelling.h"

#include <QComboBox>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QPointer>
#include <QWidget>

namespace {

QString shown;                    // The last word that was shown.
bool open = false;                // It is still shown.
bool over = false;                // Once it is no longer shown, it can't arrive any more.
const QEvent *arriving = nullptr; // This brings a word to a box just now.
const QEvent *hiding = nullptr;   // This hides the open word just now.
const QEvent *clicking = nullptr; // This click is delivered just now, and no word was begun since.
bool finishing = false;           // finish() asks for the open word just now.

// The first letter of a word replaces what is selected in its box. This gives it back.
struct Replaced {
    QPointer<QLineEdit> box;
    QString text = {};
    int start = 0, length = 0;
    bool wasModified = false;

    void giveBack() const
    {
        if (!box || box->text() != QString(text).remove(start, length)) // Something was chosen from its list.
            return;
        box->setText(text);
        box->setSelection(start, length);
        box->setModified(wasModified);
    }
};
Replaced replaced;

QLineEdit *boxOf(QObject *receiver)
{
    const auto *list = qobject_cast<QComboBox *>(receiver);
    return list ? list->lineEdit() : qobject_cast<QLineEdit *>(receiver);
}

// Without a word that was shown, an input method sends punctuation, and the next words that it offers.
bool isRepeated(const QInputMethodEvent &event)
{
    const bool isHandedOn = &event == arriving; // from a list to its box
    return !open && (over || arriving) && !isHandedOn && event.commitString() == shown;
}

void bringHidden()
{
    QInputMethodEvent word;
    word.setCommitString(shown);
    over = false;
    if (QObject *box = QGuiApplication::focusObject())
        QCoreApplication::sendEvent(box, &word);
    over = true;
}

class Permission : public QObject
{
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject *list, QEvent *event) override
    {
        // Newer versions of Qt would give the focus to the box, and Fcitx spells nothing for a box in another window.
        if (event->type() == QEvent::Show)
            static_cast<QWidget *>(list)->setFocusProxy(nullptr);
        if (event->type() != QEvent::InputMethodQuery)
            return false;
        list->event(event);
        static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, true);
        return true;
    }
};

} // namespace

bool Spelling::isOpen()
{
    return open;
}

void Spelling::finish()
{
    finishing = true;
    if (open)
        QGuiApplication::inputMethod()->commit();
    finishing = false;
    if (open)
        QGuiApplication::inputMethod()->reset(); // Fcitx ignores the first, and brings the word here.
    open = false;
    over = true;
}

bool Spelling::takes(QObject *receiver, const QEvent *event)
{
    switch (event->type()) {
    case QEvent::FocusAboutToChange:
        finish();
        return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease: // In the word's own box, Qt asks for the word only now.
        over = true;
        clicking = event;
        return false;
    case QEvent::ShortcutOverride: // This comes before every key, except for those that spell a word.
        over = over || !open;
        return false;
    case QEvent::InputMethod:
        break;
    default:
        return false;
    }
    const auto &word = *static_cast<const QInputMethodEvent *>(event);
    if (!word.commitString().isEmpty()) {
        if (isRepeated(word))
            return true;
        arriving = event;
    } else if (open && word.preeditString().isEmpty()) {
        hiding = event;
    }
    if (!open && event != hiding) // A list hands the same event on to its box.
        replaced = {};
    open = !word.preeditString().isEmpty();
    if (open) {
        shown = word.preeditString();
        over = false;
        clicking = nullptr;
        if (QLineEdit *box = boxOf(receiver); box && box->hasSelectedText())
            replaced = {box, box->text(), box->selectionStart(), box->selectionLength(), box->isModified()};
    }
    return false;
}

void Spelling::delivered(const QEvent *event)
{
    if (event == arriving)
        arriving = nullptr;
    if (event == hiding) {
        hiding = nullptr;
        replaced.giveBack();
        // Nobody has given the word up. Qt or finish() has asked for it, and IBus has only hidden it.
        if (clicking || finishing)
            bringHidden();
    }
    if (event == clicking)
        clicking = nullptr;
}

void allowSpelling(QWidget *list)
{
    list->installEventFilter(new Permission(list));
}
