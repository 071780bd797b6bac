#pragma once

#include "frames/reports/queryview.h"
#include "runtime/controls/gapline.h"
#include "runtime/controls/window.h"
#include "runtime/data/gaps.h"

#include <QSplitter>
#include <QStackedWidget>

// An empty grid says this if its rows could not be read.
inline const QString NotRead = QStringLiteral("未能读出数据，请关闭后重新打开");

// Names a report's controls. A button without a name isn't there.
struct QueryControls {
    QString query = "cb_6", sort = {}, find = {};
    QString print = "cb_2", secondPrint = {}; // The second button does what the first does.
    QString workbook = {};                    // This button exports the shown view.
    QString close = "cb_5";
    QString hint = "st_4", mode = "ddlb_1", heading = "t_heading";
};

// Describes a list or report: what narrows it and what it shows.
struct QueryFrame {
    // Says what starts a run. Each of these includes those before it.
    enum Start { ByButton, ByEnterInABox, ByChoosingAMode };

    QString title;
    QList<QueryView> views; // One is shown at a time. A query runs the one that the mode box names, or the first.
    QList<Criterion> criteria = {};
    bool hasPeriod = true;       // The window has date boxes.
    bool showsAllAtOpen = false; // The first view opens with the rows of all time. Otherwise it opens empty.
    Start starts = ByEnterInABox;
    bool asksToPrint = true;
    bool headingNamesPeriod = false; // The heading does so in its own words, and paper doesn't repeat it.
    QString modeCaption = {};        // Without it there is no mode box.
    QString hint = {};
    QString wait = {}; // The wait pop-up shows this text during a run.
    QueryControls controls = {};
};

// The window of a list or report has boxes above, one grid for each view, and sums and buttons below.
class QueryWindow : public Window
{
public:
    explicit QueryWindow(const QueryFrame &frame);

    const QueryFrame &frame() const { return m_frame; }
    ViewGrid *grid() const;                       // Returns the shown view, on which the buttons act.
    ViewGrid *grid(const QString &control) const; // Returns the first view of this name.
    QList<ViewGrid *> grids() const { return m_views; }
    QString subtitle() const; // Says what the shown rows were asked for, whatever the boxes say by now.

    // These run a view and show it. A failure is reported and leaves the window as it was.
    void query();                                  // Runs the view that the mode box names, as the query button does.
    void run(ViewGrid *view);                      // Runs the view for what the boxes say now.
    void drill(ViewGrid *from, const Record &row); // Runs the detail of one of the view's rows.

    virtual void print();

    QSize sizeHint() const override;

protected:
    bool open(const QString &parameter) override;

    // A run calls these hooks in this order.
    virtual bool mayQuery() { return true; } // Tells the user what is missing. A drill-down doesn't ask it.
    // Works out what SQL can't, before the rows are shown. It may ask a question and filter the rows.
    virtual void finish(const QueryView &, const QueryRun &, Rows &) {}
    virtual void queried() {} // The new rows are shown. This is the place for setHeading and setHint.

    virtual void activate();     // The user double-clicked a row or pressed Enter on it. This drills into it.
    virtual void rowChanged() {} // Another row is current, or none, or another view is shown.
    virtual void sort();
    virtual void find();
    virtual QStringList sums() const; // Returns the parts of the line of sums.
    // This text ends the line of sums, also below an empty list and on paper.
    virtual QString listNote() const { return {}; }
    virtual QString group() const { return {}; } // On paper, the rows with one text in this column get their sums.
    virtual void exportList(const Grid &grid, const QString &title, const QString &subtitle);

    // These are for constructors.
    void addButton(const QString &name, const QString &text, const std::function<void()> &press);
    void addToBar(QWidget *widget) { m_bar->addWidget(widget); }
    void addBesideList(QWidget *widget) { m_middle->insertWidget(m_middle->count() - 1, widget); }
    void addPane(QWidget *pane) { m_splitter->addWidget(pane); }

    CriteriaBar &criteria() const { return *m_criteria; }
    const QueryView &view() const { return grid()->view(); }
    void run(ViewGrid *view, const QueryRun &run);
    void showView(ViewGrid *view); // Shows the view with the rows that it holds.
    // Starts anew with this view, as the detail of a row that another window has drilled into.
    void showDetail(const QString &control, const Period &period, const Record &origin);
    // Sets the line above the shown view, on screen and on paper, until the view's next run. The costs
    // are added for those who may see them.
    void setHeading(const QString &text, const QString &costs = {});
    void setHint(const QString &text) { m_hint->setText(text); }
    void showSums();
    bool mayPrint() const; // Asks the user, unless the frame says otherwise.

private:
    void addRunButtons();
    void assemble();
    void markMainButton();
    void filter(const QString &control);
    void showHeading();

    const QueryFrame m_frame;
    CriteriaBar *m_criteria;
    QList<ViewGrid *> m_views;
    QStackedWidget *m_stack = new QStackedWidget;
    QSplitter *m_splitter = new QSplitter(Qt::Vertical);
    QHBoxLayout *m_bar = new QHBoxLayout;
    QHBoxLayout *m_middle = new QHBoxLayout;
    QHBoxLayout *m_buttons = new QHBoxLayout;
    GapLine *m_heading = new GapLine;
    GapLine *m_sums = new GapLine;
    HintLine *m_hint;
    QueryRun m_drilled;       // Holds the origin that another window gave, and the period if there are no date boxes.
    bool m_hasFailed = false; // The last run could not read its rows.
};

void registerQuery(const QString &name, const QueryFrame &frame);
