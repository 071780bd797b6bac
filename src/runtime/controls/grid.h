#pragma once

#include "runtime/data/rows.h"

#include <QTableView>
#include <functional>

class CellEditor;
class ColumnFitter;
class QStringListModel;

// A grid is a table for data entry. Its current cell is always ready for typing.
//
// The grid accepts an edit when the user leaves the cell or presses Enter, or when acceptEdit() is called. It
// stores the value first and then emits cellEdited once. The slot may rewrite that cell, open a message box or
// close the window. A text that is invalid for its column is rejected with a message.
class Grid : public QTableView
{
    Q_OBJECT

public:
    explicit Grid(const QList<Column> &columns, QWidget *parent = nullptr);

    Rows &rows() { return *m_rows; }
    const Rows &rows() const { return *m_rows; }

    void setEditable(bool editable); // A new grid is read-only.
    bool takesEdits() const { return m_editable; }
    void setPlaceholder(const QString &text); // An empty grid shows this text in its middle.
    // The placeholder names this button. It doesn't name Tab, which moves on as long as a box outside has the focus.
    void inviteToAdd(const QString &button);
    QString placeholder() const { return m_placeholder; }
    // Limits which rows are editable.
    void setRowsEditable(const std::function<bool(int row)> &mayEdit) { m_mayEdit = mayEdit; }
    // Makes Tab emit lineWanted instead of moving to the next cell.
    void setTabAddsLine(bool adds) { m_tabAddsLine = adds; }
    // Sets a column's drop-down list. The user can still type other texts.
    void setChoices(const QString &column, const QStringList &choices);
    QStringList choices(const QString &column) const;
    // Gives the grid a function that tidies a text before an edit is accepted.
    void setTidying(const std::function<QString(const QString &column, const QString &text)> &tidy) { m_tidy = tidy; }
    void setColumnsHidden(const QStringList &columns, bool hidden = true);
    QList<Column> visibleColumns() const; // Returns them in display order.

    int currentRow() const { return currentIndex().row(); } // Returns -1 if no row is current.
    QString currentColumn() const;
    void go(int row, const QString &column = {}); // Moves to a cell and gives the grid the focus.
    void setCurrentRow(int row);                  // Moves to a row and leaves the focus where it is.
    void setFilter(const Conditions &conditions); // The current row stays current unless the filter hides it.
    void nextCell();                              // Moves right, and wraps to the next row after the last column.
    bool acceptEdit();                            // Accepts the pending edit; returns true if the value changed.
    bool isTyping() const;

signals:
    void cellEdited(int row, const QString &column);
    void cellRetyped(int row, const QString &column); // Somebody typed what the cell already held.
    // The grid emits this on Enter, after it has accepted the edit. It then moves to the next cell, unless the
    // slot has moved elsewhere.
    void enterPressed(int row, const QString &column, bool edited);
    void lineWanted();
    void currentRowChanged(int row);
    void cellClicked(int row, const QString &column);
    void cellDoubleClicked(int row, const QString &column);
    void columnPointedAt(const QString &column);

protected:
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool event(QEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void updateGeometries() override;
    void showEvent(QShowEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    friend class CellEditor;
    bool isEditable(const QModelIndex &cell) const;
    bool isFigure(int column) const;
    bool isPassedOver(int column) const;
    bool holdsFocus() const;
    bool refusesEdit();
    void openEditor();
    void closeEditor();
    void placeEditor();
    void enter();
    void climb(int rows);
    void tab(bool back);
    void leave(bool back);
    bool step(int cells); // Returns false if there is no further cell.

    Rows *m_rows;
    CellEditor *m_editor;
    ColumnFitter *m_fitter;
    QString m_placeholder;
    QHash<QString, QStringListModel *> m_choices;
    std::function<bool(int row)> m_mayEdit;
    std::function<QString(const QString &column, const QString &text)> m_tidy;
    bool m_editable = false;
    bool m_tabAddsLine = false;
};
