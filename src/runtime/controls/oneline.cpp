#include "runtime/controls/oneline.h"

#include "runtime/controls/typing.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>

namespace {

constexpr char WatcherName[] = "oneLineWatcher";

// Qt has many ways to paste and no hook that they share. The watcher therefore remembers what the box held, finds
// what an edit has put in, and does that edit again if it brought what a line must not hold.
class Watcher : public QObject
{
public:
    explicit Watcher(QLineEdit *box) : QObject(box), m_box(box)
    {
        setObjectName(WatcherName);
        box->installEventFilter(this);
        if (QWidget *control = box->focusProxy()) // It gets the keys.
            control->installEventFilter(this);
        connect(box, &QLineEdit::textEdited, this, &Watcher::mendEdit);
        connect(box, &QLineEdit::textChanged, this, &Watcher::noteText);
        connect(box, &QLineEdit::selectionChanged, this, &Watcher::notePlace);
        connect(box, &QLineEdit::cursorPositionChanged, this, &Watcher::notePlace);
        noteText();
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Drop)
            QMetaObject::invokeMethod(this, &Watcher::acceptDrop, Qt::QueuedConnection);
        return event->type() == QEvent::KeyPress && isLetterWithAlt(*static_cast<QKeyEvent *>(event));
    }

private:
    void noteText()
    {
        m_text = m_box->text();
        notePlace();
    }

    void notePlace()
    {
        if (m_box->text() != m_text) // An input method moves the cursor before its edit is reported.
            return;
        m_start = m_box->hasSelectedText() ? m_box->selectionStart() : m_box->cursorPosition();
        m_length = m_box->selectionLength();
    }

    void mendEdit(const QString &edited)
    {
        const QString before = m_text;
        const int start = m_start, length = m_length;
        const QString inserted = edited.mid(start, edited.size() - before.size() + length);
        const QString mended = oneLine(inserted);
        if (mended == inserted || edited != QString(before).replace(start, length, inserted))
            return;
        m_box->setText(before); // Undo leads back to this text.
        m_box->setSelection(start, length);
        m_box->insert(mended);
        m_box->setModified(true);
    }

    // A box accepts its text when it loses the focus, but a drop doesn't bring the focus.
    void acceptDrop()
    {
        QWidget *control = m_box->focusProxy() ? m_box->focusProxy() : m_box;
        if (auto *typed = dynamic_cast<TypedInto *>(control); typed && control != m_box->window()->focusWidget())
            typed->takeTyping();
    }

    QLineEdit *m_box;
    QString m_text;
    int m_start = 0, m_length = 0; // The next edit replaces this part of the text.
};

} // namespace

QString oneLine(const QString &text)
{
    // A soft hyphen, blanks without a width, and signs of the writing direction.
    static const QRegularExpression unseen("[\\x{AD}\\x{200B}\\x{200E}\\x{200F}\\x{202A}-\\x{202E}\\x{2060}"
                                           "\\x{2066}-\\x{2069}\\x{FEFF}]");
    static const QRegularExpression breaks("[\\t\\v]"); // Here \v stands for every kind of line break.
    const QString seen = QString(text).remove(unseen).replace(QChar::Nbsp, ' ');
    return seen.split(breaks, Qt::SkipEmptyParts).join(' ');
}

bool isLetterWithAlt(const QKeyEvent &key)
{
    return key.modifiers().testFlag(Qt::AltModifier) && !key.text().isEmpty() && key.text()[0].isPrint();
}

void watchOneLineBox(QLineEdit *box)
{
    if (!box->findChild<QObject *>(WatcherName))
        new Watcher(box);
}
