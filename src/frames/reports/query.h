#pragma once

#include "frames/reports/criteria.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"
#include "runtime/data/select.h"

#include <QSplitter>
#include <QStackedWidget>

inline const QString OfThePeriod = QStringLiteral("cac_name=:set and rq>=:from and rq<:to");

// One way of looking at the books: a grid and what fills it.
//
// Its SQL may name these values: :set, the account set; :from and :to, the period's first moment and
// the first after it; each box's text, by the box's name; and each column of the row that was drilled into.
struct QueryView {
    QString from;    // a table, a view or a select in brackets
    QString columns; // as for columns(); with "$" in front for those who may see costs
    QString where = OfThePeriod;
    QString order = QStringLiteral("rq,bh");
    QString mode = {};    // the text by which the mode box offers it
    QString keys = {};    // when drilled into: the columns that its rows share with the row they came from
    QString detail = {};  // what a row drills into: "w_name", or "w_name.dw_2" for another view than its first
    QString sorting = {}; // by the sort button: "sl spmc"; "-rq" is descending
    QString finds = {};   // the column that the find button searches
    QString control = QStringLiteral("dw_1");
};

// Names of the controls; a button without a name isn't there.
struct QueryControls {
    QString query = "cb_6", sort = {}, find = {}, print = "cb_2", close = "cb_5";
    QString hint = "st_4", mode = "ddlb_1";
};

// A list or report: what narrows it, and what it shows.
struct QueryFrame {
    QString title;
    QList<QueryView> views; // one is shown at a time; a query shows the one that the mode box names, or the first
    QList<Criterion> criteria = {};
    bool hasPeriod = true;
    bool showsAllAtOpen = false; // of all time; otherwise nothing until it is asked
    QString modeCaption = {};    // empty: no mode box
    QString hint = {};
    QString wait = {}; // said while it runs
    QueryControls controls = {};
};

class QueryWindow : public Window
{
public:
    explicit QueryWindow(const QueryFrame &frame);

    Grid *grid() const;       // the one shown: finding, sorting and printing act on it
    QString subtitle() const; // what its rows were asked for, whatever the boxes say by now

    void query(); // the current row stays current
    virtual void print();

    QSize sizeHint() const override;

protected:
    bool open(const QString &parameter) override;

    virtual bool mayQuery() { return true; } // says itself what is missing
    virtual void finish(Rows &) {}           // works out what SQL can't
    virtual void queried() {}
    virtual void activate(); // double-click or Enter on a row: drills into it
    virtual void rowChanged() {}

    // For constructors.
    void addButton(const QString &name, const QString &text, const std::function<void()> &press);
    void addToBar(QWidget *widget) { m_bar->addWidget(widget); }
    void addPane(Grid *pane);

    CriteriaBar &criteria() const { return *m_criteria; }
    QList<Grid *> grids() const { return m_grids->findChildren<Grid *>(); } // of all views
    const QueryView &view() const;                                          // the one shown
    Select select(const Period &period) const; // the rows of the view asked for, before the boxes narrow them
    void say(const QString &text);             // in place of the sums
    void showSums();
    static bool mayPrint(); // asks

private:
    void assemble();
    int askedView() const;
    Select select(const QueryView &view, const Period &period) const;
    void run(int view, const Period &period);
    void showDetail(const QString &control, const Record &row, const Period &period);
    void filter();
    void sortByButton();
    void sortByHeading();

    const QueryFrame m_frame;
    CriteriaBar *m_criteria;
    QStackedWidget *m_grids;
    QSplitter *m_splitter;
    QHBoxLayout *m_bar = new QHBoxLayout;
    QHBoxLayout *m_buttons = new QHBoxLayout;
    QLabel *m_sums = new QLabel;
    Record m_drilledRow;
    QStringList m_asked, m_filtered; // in words
};

// Columns for a grid of such a window: see QueryView::columns.
QList<Column> listColumns(const QString &names);

void registerQuery(const QString &name, const QueryFrame &frame);
