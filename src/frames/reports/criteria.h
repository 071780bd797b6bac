#pragma once

#include "runtime/controls/boxes.h"
#include "runtime/data/rows.h"

#include <QBoxLayout>

// What narrows a list besides the period: a box above it. An empty box narrows nothing.
struct Criterion {
    enum Box {
        Typed,  // any text; the names are offered
        Chosen, // one of the names
        Filter, // one of the names, which narrows the rows already shown, until the next query
    };
    QString control;
    QString caption;
    QString column = {}; // that its text is compared with; without one it is for the window or its select
    Condition::Test test = Condition::Equals;
    std::function<QStringList()> names = {}; // read once; a Typed box without any is a plain edit box
    Box box = Typed;
};

Criterion partyBox(const QString &control, const QString &flag); // "客户" or "供货商"
Criterion goodsBox(const QString &control, Condition::Test test = Condition::Contains);

// Whole days, the first and the last included.
struct Period {
    QDate first = QDate(1, 1, 1), last = QDate(9999, 12, 30); // all time

    bool operator==(const Period &) const = default;
    Record bounds() const; // "from" ≤ a moment < "to"
    QString text() const;  // empty for all time
};

// The boxes above a list, in which a person says what it is to show.
class CriteriaBar : public QWidget
{
    Q_OBJECT

public:
    CriteriaBar(bool hasPeriod, const QList<Criterion> &criteria);

    Period period() const { return {m_first->date(), m_last->date()}; }
    void setPeriod(const Period &period);
    QString text(const QString &control) const;
    ChoiceBox *choiceBox(const QString &control) const { return findChild<ChoiceBox *>(control); }
    void clearConditions();
    void focus(); // where typing most likely starts

    Record texts() const; // of all boxes, by their names
    // What the boxes ask of the query, or of the rows shown; and the same in words.
    Conditions conditions(bool filters) const;
    QStringList description(bool filters) const;

signals:
    void entered();  // Enter in a box that is for the query
    void filtered(); // a choice in a Filter box

private:
    QWidget *makeBox(const Criterion &criterion);
    QList<Criterion> filledIn(bool filters) const;

    const QList<Criterion> m_criteria;
    DateBox *m_first = new DateBox(this);
    DateBox *m_last = new DateBox(this);
};
