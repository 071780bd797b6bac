#pragma once

#include "books/period.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/datebox.h"
#include "runtime/data/rows.h"

#include <QBoxLayout>

// Describes a button by the name of its control and its text. A button without a name isn't there.
struct NamedButton {
    QString control = {};
    QString text = {};
};

// Describes a box that narrows the rows which are already loaded, without asking the database again.
struct RowFilter {
    enum AfterRun {
        Lifted,  // A run lifts the filter and leaves the text in the box.
        Emptied, // A run lifts the filter and empties the box.
        Kept,    // The filter also holds for the rows of the next run.
    };
    AfterRun afterRun = Lifted;
    NamedButton button = {}; // This button applies the filter. Without one, choosing or typing applies it.
    QString view = {};       // The filter acts on the grid of this name, or else on the shown one.
};

// Describes a box above a list.
struct Criterion {
    enum Box {
        Typed,  // The box takes any text and offers the names.
        Chosen, // The box takes one of the names.
    };
    QString control;
    QString caption;
    QString column = {}; // The text is compared with this column. Without one, the view or the window reads it.
    Condition::Test test = Condition::Equals;
    std::function<QStringList()> names = {}; // They are read once. A Typed box without names is a plain edit box.
    Box box = Typed;
    std::optional<QString> all = QString(); // This text narrows nothing. Without one, even an empty box narrows.
    bool emptiedByRun = false;              // A filter uses RowFilter::afterRun instead.
    std::optional<RowFilter> filter = {};   // Without it, the box narrows the next query.
};

Criterion partyBox(const QString &control, const QString &flag); // The flag is "客户" (client) or "供货商" (supplier).
Criterion goodsBox(const QString &control, Condition::Test test = Condition::Contains);

// Holds what some boxes ask for, as conditions and in words for the printed heading.
struct Narrowing {
    Conditions conditions;
    QStringList words;
};

// In these boxes above a list, the user says what it is to show.
class CriteriaBar : public QWidget
{
    Q_OBJECT

public:
    CriteriaBar(bool hasPeriod, const QList<Criterion> &criteria);

    Period period() const { return {m_first->date(), m_last->date()}; }
    void setPeriod(const Period &period);
    QString text(const QString &control) const;
    void setText(const QString &control, const QString &text);
    ChoiceBox *choiceBox(const QString &control) const;
    Record texts() const; // Returns the texts of all boxes, by the names of their controls.
    void focus();         // Puts the cursor where typing most likely starts.

    using Which = std::function<bool(const Criterion &)>;
    Narrowing narrowing(const Which &which, const Record &texts) const; // Returns what these boxes ask for.
    void clear(const Which &which);

signals:
    void entered();                     // The user pressed Enter in a box that narrows the query.
    void filtered(const QString &view); // The user applied a filter; this is its RowFilter::view.

private:
    QWidget *makeBox(const Criterion &criterion);
    QWidget *box(const QString &control) const;

    const QList<Criterion> m_criteria;
    DateBox *m_first = new DateBox(this);
    DateBox *m_last = new DateBox(this);
};
