#pragma once

#include "runtime/controls/typing.h"
#include "runtime/data/decimal.h"

#include <QComboBox>
#include <QDateTimeEdit>
#include <QLineEdit>

// Boxes that tell what a person did in them, and nothing of what code did.
//
// edited(byEnter) comes once for each change, on Enter or when the box is left, and not again when
// a message box takes the focus in between. entered() means that a person went to the box.

class EditBox : public QLineEdit, public TypedInto
{
    Q_OBJECT

public:
    explicit EditBox(QWidget *parent = nullptr) : QLineEdit(parent) {}

    bool settle(bool byEnter = false); // takes a change that is still being typed; false when it is refused
    bool takeTyping() override { return settle(); }

signals:
    void edited(bool byEnter);
    void enterPressed(); // also when nothing was changed
    void entered();

protected:
    virtual bool takesText() { return true; } // before anybody is told of the change

    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
};

// An amount, shown with two places. What is no number is refused and turns back into the last one.
class AmountBox : public EditBox
{
    Q_OBJECT

public:
    explicit AmountBox(QWidget *parent = nullptr);

    Decimal amount() const { return m_amount; } // never null
    void setAmount(Decimal amount);
    void setExact(bool exact) { m_exact = exact; } // shows further places that a price has

protected:
    bool takesText() override;
    void focusInEvent(QFocusEvent *event) override;

private:
    Decimal m_amount = 0;
    bool m_exact = false;
};

// A text with a list to choose from; other texts can be typed unless the box is not editable.
class ChoiceBox : public QComboBox, public TypedInto
{
    Q_OBJECT

public:
    explicit ChoiceBox(QWidget *parent = nullptr, bool freeText = true);

    QString text() const { return currentText(); }
    void setText(const QString &text);
    QStringList choices() const;
    void setChoices(const QStringList &choices); // keeps the text
    void settle(bool byEnter = false);
    bool takeTyping() override;

signals:
    void edited(bool byEnter);
    void enterPressed();
    void entered();

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    QString m_settled;
};

// A day with a calendar. Who comes by key can type all of it, 20260331; Tab goes on to the next box.
// Its value as text, "yyyy/mm/dd", is read and set by these two.
class DateBox : public QDateEdit, public TypedInto
{
    Q_OBJECT

public:
    explicit DateBox(QWidget *parent = nullptr);

    // The day with the time of this moment: what a document saved now is stamped with.
    QDateTime moment() const { return QDateTime(date(), QTime::currentTime()); }
    bool takeTyping() override;

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    bool focusNextPrevChild(bool next) override;
    bool eventFilter(QObject *line, QEvent *event) override;
};

QString f_getdate(const DateBox *box);
bool f_setdate(DateBox *box, const QString &text);

// Takes the text before the first separator off the source; all of it when there is none.
QString f_get_token(QString &source, const QString &separator);
