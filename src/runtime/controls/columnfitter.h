#pragma once

#include <QDeadlineTimer>
#include <QTableView>
#include <QTimer>

class Grid;

// Keeps the columns of a grid as wide as their contents, and draws its cells with a margin.
//
// Spare room goes to the columns for long texts, such as names. Where room is short, texts give way and figures
// never do. While the mouse is at work in the grid, the columns stand still, and a figure that has no room begins
// with "…". Once the user has dragged a column, the widths stay as they are.
class ColumnFitter : public QObject
{
public:
    static constexpr int Margin = 7; // This many pixels lie between a cell's edge and its text.
    static constexpr int Arrow = 26; // The arrow of a drop-down list takes this many pixels in an edited cell.

    explicit ColumnFitter(Grid *grid);

    void contentsChanged();                // Measures the rows again and fits the columns.
    void fit();                            // Shares out the width that the grid has now.
    void makeRoom(int column, int pixels); // Widens a column for a figure that the sample of rows missed.

protected:
    bool eventFilter(QObject *underMouse, QEvent *event) override;

private:
    void measure();
    void fitSoon();
    bool isMouseAtWork() const;

    Grid *m_grid;
    QList<int> m_contents; // Each entry is the width of a column's widest text, in pixels.
    bool m_isMeasured = false;
    QTimer m_later;
    QDeadlineTimer m_mouseRests;
    bool m_setByHand = false;
};

// Returns the width at which a drop-down list shows its entries whole, but no more than half of the screen's.
int widthOfChoices(const QAbstractItemView &list);
