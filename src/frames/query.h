#pragma once

#include "books/kinds.h"
#include "runtime/boxes.h"
#include "runtime/grid.h"
#include "runtime/window.h"

// What narrows a list besides the period: a box above it. An empty box narrows nothing.
struct Criterion {
    QString control;
    QString caption;
    // Reads the names to choose from, once, when the window opens.
    std::function<QStringList()> choices = {};
    QString column = {}; // what the list compares by itself; the others are for the query or the window
    Condition::Test test = Condition::Equals;
    bool freeText = true; // false: only one of the choices
};

Criterion partyBox(const QString &control, const QString &flag); // "客户" or "供货商"
Criterion goodsBox(const QString &control, Condition::Test test = Condition::Contains);

// A lower grid with what belongs to the current document.
struct Pane {
    QString columns;
    QString control = "dw_2";
    QString table = {}; // empty: the lines of the document's kind
};

// Names of the controls; a button without a name isn't there.
struct QueryControls {
    QString query = "cb_6", reopen = "cb_3", remove = "cb_4", print = "cb_2", close = "cb_5", hint = "st_4";
    QString sort = {}, find = {};
};

// A list of a period: what it shows, what narrows it, and what can be done with its rows.
struct QueryFrame {
    QString title;
    // A table or view with "rq": the current set's rows of the period are shown. Or a select in
    // brackets that chooses for itself by :set, :from, :to (the day after the last) and the boxes' names.
    QString from;
    QString columns;
    bool hasPeriod = true;
    QList<Criterion> criteria = {};
    // The kind of the documents listed, which can then be reopened and deleted; "*" when each row
    // tells its own in "types".
    QString types = {};
    QList<Pane> panes = {};
    QString costs = {};        // columns for those who may see costs
    QString order = {};        // by date and number unless said otherwise
    QString sorting = {};      // columns by which the sort button sorts
    QString finds = {};        // column that the find button searches
    QString wait = {};         // said while it runs
    QString printAsks = {};    // asked, with the number for %1, before the document is printed on a form of its choice
    bool refusesFirst = false; // a missing right is told also when there is nothing to reopen
    QueryControls controls = {};
};

class QueryWindow : public Window
{
public:
    explicit QueryWindow(const QueryFrame &frame);

    Grid *grid() const { return m_grid; }
    QString text(const QString &control) const { return box(control)->text(); } // of a criterion
    QDate firstDay() const { return m_first->date(); }
    QDate lastDay() const { return m_last->date(); }

    void query(); // the current document stays current
    virtual void reopen();
    virtual void remove();
    virtual void print();
    // Goes to the first document that bears the number, or names such a party or such goods; to the
    // next one when the same is sought again.
    bool find(const QString &text);

protected:
    bool open(const QString &parameter) override;

    virtual bool mayQuery() { return true; } // says itself what is missing
    virtual void load(Rows &rows);
    virtual void queried() {}
    virtual void activate() { reopen(); } // double-click or Enter in the list
    virtual QString subtitle() const;     // of the printed list: what was asked for

    ChoiceBox *box(const QString &control) const { return findChild<ChoiceBox *>(control); }
    const DocumentKind *kind() const; // of the current row; null when it is no document
    QString number() const;

private:
    void addCriteria(QBoxLayout *bar);
    void addButtons(QBoxLayout *bar);
    QString numberColumn() const;
    QSet<QString> documentsWith(const QString &goods) const;
    void showPanes();
    void showSums();

    const QueryFrame m_frame;
    DateBox *m_first = new DateBox(this);
    DateBox *m_last = new DateBox(this);
    Grid *m_grid;
    QList<Grid *> m_panes;
    QLabel *m_sums = new QLabel;
    QString m_sought;
};

void registerQuery(const QString &name, const QueryFrame &frame);
