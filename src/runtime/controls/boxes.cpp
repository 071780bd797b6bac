#include "runtime/controls/boxes.h"

#include <QKeyEvent>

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

// A message box or an open list in front of the box is no leaving of it.
bool leaves(const QFocusEvent *event)
{
    return event->reason() != Qt::ActiveWindowFocusReason && event->reason() != Qt::PopupFocusReason;
}

} // namespace

bool EditBox::settle(bool byEnter)
{
    if (!isModified())
        return true;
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
    if (leaves(event))
        settle();
}

AmountBox::AmountBox(QWidget *parent) : EditBox(parent)
{
    setAlignment(Qt::AlignRight);
    setAmount(0);
}

// What is typed replaces the amount; behind its "0.00" it would be a thousandth.
void AmountBox::focusInEvent(QFocusEvent *event)
{
    const auto select = [this] {
        if (!isModified())
            selectAll();
    };
    select();
    if (event->reason() == Qt::MouseFocusReason) // the click that follows sets the cursor
        QMetaObject::invokeMethod(this, select, Qt::QueuedConnection);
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
    }
    setFocusPolicy(Qt::StrongFocus);
    connect(this, &QComboBox::activated, this, [this] { settle(); });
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
    if (currentText() == m_settled)
        return;
    m_settled = currentText();
    emit edited(byEnter);
}

bool ChoiceBox::takeTyping()
{
    settle();
    return true;
}

// The wheel changes no box that the pointer only passes over.
void ChoiceBox::wheelEvent(QWheelEvent *event)
{
    if (hasFocus())
        QComboBox::wheelEvent(event);
    else
        event->ignore();
}

void ChoiceBox::keyPressEvent(QKeyEvent *event)
{
    if (!isEnter(event))
        return QComboBox::keyPressEvent(event);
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
    if (leaves(event))
        settle();
}

DateBox::DateBox(QWidget *parent) : QDateEdit(QDate::currentDate(), parent)
{
    setCalendarPopup(true);
    setDisplayFormat("yyyy-MM-dd");
    setFocusPolicy(Qt::StrongFocus);
    lineEdit()->installEventFilter(this);
}

bool DateBox::takeTyping()
{
    interpretText();
    return true;
}

void DateBox::wheelEvent(QWheelEvent *event)
{
    if (hasFocus())
        QDateEdit::wheelEvent(event);
    else
        event->ignore();
}

// A click selects the year, month or day that it hits, ready to be typed over.
bool DateBox::eventFilter(QObject *line, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonRelease && !lineEdit()->hasSelectedText())
        setSelectedSection(currentSection());
    return QDateEdit::eventFilter(line, event);
}

void DateBox::keyPressEvent(QKeyEvent *event)
{
    if (!event->text().isEmpty() && QString("-/.").contains(event->text())) {
        // On to the next part, unless that waits already to be typed over.
        if (!lineEdit()->hasSelectedText()) {
            setCurrentSectionIndex(currentSectionIndex() + 1);
            setSelectedSection(currentSection());
        }
        return;
    }
    QDateEdit::keyPressEvent(event);
    if (!isEnter(event))
        return;
    focusNextChild();
    event->accept(); // or the window presses the button that has the focus now
}

void DateBox::focusInEvent(QFocusEvent *event)
{
    QDateEdit::focusInEvent(event);
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
        setSelectedSection(YearSection);
}

bool DateBox::focusNextPrevChild(bool next)
{
    return QWidget::focusNextPrevChild(next); // not to the month and the day
}

QString f_getdate(const DateBox *box)
{
    return box ? box->date().toString("yyyy/MM/dd") : QString();
}

bool f_setdate(DateBox *box, const QString &text)
{
    QString rest = text.trimmed();
    const QString day = f_get_token(rest, " ").replace('/', '-');
    const QDate date = QDate::fromString(day, "yyyy-M-d");
    if (!box || !date.isValid())
        return false;
    box->setDate(date);
    return true;
}

QString f_get_token(QString &source, const QString &separator)
{
    const qsizetype at = separator.isEmpty() ? -1 : source.indexOf(separator);
    if (at < 0)
        return std::exchange(source, QString());
    const QString token = source.left(at);
    source.remove(0, at + 1);
    return token;
}
