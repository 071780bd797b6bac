#pragma once

#include "frames/reports/criteria.h"
#include "runtime/controls/grid.h"

// Holds what one run of a report was asked for. It stays as it is when the user changes the boxes afterwards.
struct QueryRun {
    Period period;
    Record boxes;  // It has the text of each box under the name of its control.
    Record origin; // In a detail it has the row that was drilled into, and the boxes of that row's run.
};

// Describes one way of looking at the books: a grid and what fills it.
//
// The rows come from one select or from the function `load`. The SQL may name these values: :set is the
// account set, :from and :to are the bounds of the period, and every box and every value of
// QueryRun::origin goes by its own name.
struct QueryView {
    // A detail covers the period of the last run, the day in the row's "rq", or all time.
    enum DetailPeriod { SamePeriod, OwnDay, AllTime };

    QString from = {}; // It is a table, a view or a select in brackets.
    QString columns;   // They are written as for columns(). A "$" in front marks a cost.
    QString where = OfThePeriod;
    QString order = QStringLiteral("rq,bh"); // A "-" in front is descending. Names sort by pinyin.
    // Fills the rows in place of `from` and `where`. It reads the boxes and keys from the run itself.
    std::function<void(Rows &rows, const QueryRun &run)> load = {};
    QString mode = {};       // The mode box offers the view by this text.
    NamedButton button = {}; // This button runs the view, whatever the mode box says.
    QString keys = {};       // A detail shares these columns with the row that was drilled into.
    // A row drills into "w_name" (its first view), "w_name.dw_2" or, within its own window, ".dw_2".
    QString detail = {};
    DetailPeriod detailPeriod = SamePeriod;
    QString sorting = {}; // The sort button gives this order, which is written like `order`.
    QString finds = {};   // The find button searches this column.
    QString hint = {};    // A run of the view puts this text into the hint line.
    QString control = QStringLiteral("dw_1");
};

// The grid of a view remembers what its rows were asked for, also while another view is shown.
class ViewGrid : public Grid
{
public:
    explicit ViewGrid(const QueryView &view,
                      QWidget *parent = nullptr); // Throws WrongName if the view names a column that it lacks.

    const QueryView &view() const { return m_view; }
    const std::optional<QueryRun> &lastRun() const { return m_run; }

    // Reads the rows, lets `finish` complete them and only then shows them, so a failure leaves the old
    // rows as they were. The current row stays current if it is among the new ones.
    void run(const QueryRun &run, const Narrowing &asked, const std::function<void(Rows &)> &finish);
    void forget();                        // Empties the view, as if it had never run.
    void narrow(const Narrowing &filter); // Replaces any earlier filter.
    void sortByButton() { sort(rows(), m_view.sorting); }

    QString heading() const { return m_heading; }
    void setHeading(const QString &text) { m_heading = text; }
    QStringList description() const; // Says in words what the rows were asked for, the heading included.
    QStringList sums() const;        // Gives the caption and the sum of every summed column that is visible.

private:
    void read(Rows &rows, const QueryRun &run, const Conditions &conditions) const;
    Conditions place() const;
    static void sort(Rows &rows, const QString &order);

    const QueryView m_view;
    std::optional<QueryRun> m_run;
    QStringList m_asked, m_filtered;
    QString m_heading;
};

// Makes the columns of a list, written as in QueryView::columns. Costs are hidden from who may not see them.
QList<Column> listColumns(const QString &names);
