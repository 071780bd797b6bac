#include "runtime/controls/boxes.h"

#include "runtime/controls/columnfitter.h"
#include "runtime/controls/spelling.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QPointer>

namespace {

bool isEnter(const QKeyEvent *event)
{
    return event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
}

bool byPerson(const QFocusEvent *event)
{
    return event->reason() == Qt::MouseFocusReason || event->reason() == Qt::TabFocusReason ||
           event->reason() == Qt::BacktabFocusReason || event->reason() == Qt::ShortcutFocusReason;
}

} // namespace

EditBox::EditBox(QWidget *parent, Pointing::Contents contents) : QLineEdit(parent)
{
    new Pointing(this, contents);
}

bool EditBox::settle(bool byEnter)
{
    if (!isModified())
        return true;
    if (const QString tidy = tidied(text()); tidy != text())
        setText(tidy);
    setModified(false);
    if (!takesText())
        return false;
    emit edited(byEnter);
    return true;
}

void EditBox::keyPressEvent(QKeyEvent *event)
{
    if (!isEnter(event))
        return QLineEdit::keyPressEvent(event);
    const QPointer<EditBox> alive = this;
    if (settle(true) && alive)
        emit enterPressed();
}

void EditBox::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    if (byPerson(event))
        emit entered();
}

void EditBox::focusOutEvent(QFocusEvent *event)
{
    QLineEdit::focusOutEvent(event);
    takeTypingOnLeaving(this, event);
}

AmountBox::AmountBox(QWidget *parent) : EditBox(parent, Pointing::Figure)
{
    setAlignment(Qt::AlignRight);
    setAmount(0);
}

// What is typed replaces the amount; behind its "0.00" it would be a thousandth.
void AmountBox::focusInEvent(QFocusEvent *event)
{
    if (!isModified())
        selectAll();
    EditBox::focusInEvent(event);
}

bool AmountBox::takesText()
{
    const QString typed = text().trimmed();
    const Decimal amount = typed.isEmpty() ? Decimal(0) : Decimal::parse(typed);
    const bool isValid = amount.rounded(2).isInRange();
    setAmount(isValid ? amount : m_amount);
    if (!isValid)
        refuseNumber(typed);
    return isValid;
}

void AmountBox::setAmount(Decimal amount)
{
    m_amount = amount.orZero();
    setText(m_exact && m_amount != m_amount.rounded(2) ? m_amount.text() : m_amount.text(2));
    if (hasFocus())
        selectAll();
}

ChoiceBox::ChoiceBox(QWidget *parent, bool freeText) : QComboBox(parent)
{
    setMaxVisibleItems(15);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(10);
    if (freeText) {
        setEditable(true);
        setInsertPolicy(NoInsert);
        setCompleter(nullptr); // what is typed is what is meant
        // Leaving the box with a text that is in the list is no choice from the list.
        disconnect(lineEdit(), &QLineEdit::editingFinished, this, nullptr);
        new Pointing(lineEdit());
        allowSpelling(view());
        connect(lineEdit(), &QLineEdit::textEdited, this, [this] {
            if (!Spelling::isOpen())
                hidePopup();
        });
    }
    setFocusPolicy(Qt::StrongFocus);
    connect(this, &QComboBox::activated, this, [this] { settle(); });
    if (freeText) // Whoever hears of the choice may set the text again.
        connect(this, &QComboBox::activated, lineEdit(), &QLineEdit::selectAll);
}

void ChoiceBox::setText(const QString &text)
{
    setCurrentIndex(findText(text)); // the list opens there, and the arrow keys go on from there
    if (isEditable())
        setEditText(text);
    m_settled = currentText();
}

QStringList ChoiceBox::choices() const
{
    QStringList result;
    for (int i = 0; i < count(); ++i)
        result << itemText(i);
    return result;
}

void ChoiceBox::setChoices(const QStringList &choices)
{
    const QString kept = currentText();
    clear();
    addItems(choices);
    setText(kept);
}

void ChoiceBox::settle(bool byEnter)
{
    if (isEditable())
        lineEdit()->setModified(false);
    if (currentText() == m_settled)
        return;
    const QString before = std::exchange(m_settled, tidied(currentText()));
    if (m_settled != currentText())
        setText(m_settled);
    if (m_settled != before)
        emit edited(byEnter);
}

bool ChoiceBox::takeTyping()
{
    settle();
    return true;
}

void ChoiceBox::showPopup()
{
    view()->setMinimumWidth(widthOfChoices(*view()));
    view()->installEventFilter(this);
    QComboBox::showPopup();
    if (isEditable() && !lineEdit()->isModified())
        lineEdit()->selectAll();
    // Enter takes the name that is typed, and not the one that was chosen before.
    const QModelIndex typed = typedChoice(*model(), currentText());
    if (typed.isValid() && currentText() != itemText(currentIndex()))
        view()->setCurrentIndex(typed);
}

// What is typed while the list is open goes into the box, or Enter would take the highlighted choice instead.
bool ChoiceBox::eventFilter(QObject *list, QEvent *event)
{
    if (event->type() == QEvent::KeyPress) {
        const auto *key = static_cast<QKeyEvent *>(event);
        const bool leavesList = isEnter(key) || key->key() == Qt::Key_Escape || key->key() == Qt::Key_Tab;
        if (!key->text().isEmpty() && !leavesList) {
            hidePopup();
            QCoreApplication::sendEvent(this, event);
            return true;
        }
    }
    if (event->type() == QEvent::InputMethod && isEditable())
        return QCoreApplication::sendEvent(lineEdit(), event);
    return QComboBox::eventFilter(list, event);
}

// The wheel scrolls and changes no box.
void ChoiceBox::wheelEvent(QWheelEvent *event)
{
    event->ignore();
}

void ChoiceBox::keyPressEvent(QKeyEvent *event)
{
    if (!isEnter(event))
        return QComboBox::keyPressEvent(event);
    if (completer())
        completer()->popup()->hide(); // It gets the key first, and would stay open.
    const QPointer<ChoiceBox> alive = this;
    settle(true);
    if (alive)
        emit enterPressed();
}

void ChoiceBox::focusInEvent(QFocusEvent *event)
{
    QComboBox::focusInEvent(event);
    if (byPerson(event))
        emit entered();
}

void ChoiceBox::focusOutEvent(QFocusEvent *event)
{
    QComboBox::focusOutEvent(event);
    takeTypingOnLeaving(this, event);
}
