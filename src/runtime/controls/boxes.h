#pragma once

#include "runtime/controls/pointing.h"
#include "runtime/controls/typing.h"
#include "runtime/data/decimal.h"

#include <QComboBox>
#include <QLineEdit>

// An edit box emits `edited` for the user's changes only, never for `setText`.
//
// It emits edited(byEnter) once per change, on Enter or when it loses the focus, and not again if a message box
// takes the focus meanwhile. It emits entered() when the user moves into the box.

class EditBox : public QLineEdit, public TypedInto
{
    Q_OBJECT

public:
    explicit EditBox(QWidget *parent = nullptr, Pointing::Contents contents = Pointing::Name);

    bool settle(bool byEnter = false); // Accepts the text being typed; returns false if it is invalid.
    bool takeTyping() override { return settle(); }

signals:
    void edited(bool byEnter);
    void enterPressed(); // This is emitted even if the text is unchanged.
    void entered();

protected:
    virtual bool takesText() { return true; } // Validates the text before edited is emitted.

    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
};

// This box is for free words, such as a remark or an address. A click sets the cursor in them.
class WordsBox : public EditBox
{
public:
    WordsBox() : EditBox(nullptr, Pointing::Words) {}
};

// Edits an amount with two decimal places. It rejects a text that is not a number and restores the last amount.
class AmountBox : public EditBox
{
    Q_OBJECT

public:
    explicit AmountBox(QWidget *parent = nullptr);

    Decimal amount() const { return m_amount; } // It is never null.
    void setAmount(Decimal amount);
    void setExact(bool exact) { m_exact = exact; } // Shows more than two decimals if a price has them.

protected:
    bool takesText() override;
    void focusInEvent(QFocusEvent *event) override;

private:
    Decimal m_amount = 0;
    bool m_exact = false;
};

// This combo box offers a list of texts. The user may also type another text, unless freeText is false.
class ChoiceBox : public QComboBox, public TypedInto
{
    Q_OBJECT

public:
    explicit ChoiceBox(QWidget *parent = nullptr, bool freeText = true);

    QString text() const { return currentText(); }
    void setText(const QString &text);
    QStringList choices() const;
    void setChoices(const QStringList &choices); // The current text stays as it is.
    void settle(bool byEnter = false);
    bool takeTyping() override;
    void showPopup() override;

signals:
    void edited(bool byEnter);
    void enterPressed();
    void entered();

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    bool eventFilter(QObject *list, QEvent *event) override;

private:
    QString m_settled;
};
