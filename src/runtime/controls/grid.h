#pragma once

#include "runtime/data/rows.h"

#include <QTableView>
#include <functional>

class CellEditor;
class QStringListModel;

// A table that people type in. The current cell is always ready for typing.
//
// An edit is taken when its cell is left, on Enter, or when asked: the value is stored first and
// then cellEdited comes, once. Its receiver may rewrite that very cell, open a message box, or
// close the window. A text that is no value of its column is refused with a message.
class Grid : public QTableView
{
    Q_OBJECT

public:
    explicit Grid(const QList<Column> &columns, QWidget *parent = nullptr);

    Rows &rows() { return *m_rows; }
    const Rows &rows() const { return *m_rows; }

    void setEditable(bool editable); // a new grid is only looked at
    void setRowsEditable(const std::function<bool(int row)> &mayEdit) { m_mayEdit = mayEdit; } // of an editable grid
    // Tab asks for another line (lineWanted) instead of going to the next cell.
    void setTabAddsLine(bool adds) { m_tabAddsLine = adds; }
    // The drop-down list of a column; other texts can be typed all the same.
    void setChoices(const QString &column, const QStringList &choices);
    QStringList choices(const QString &column) const;
    void setColumnsHidden(const QStringList &columns, bool hidden = true);
    QList<Column> visibleColumns() const; // in the order shown

    int currentRow() const { return currentIndex().row(); } // -1 when there is none
    QString currentColumn() const;
    void go(int row, const QString &column = {}); // also gives the grid the focus
    void nextCell();                              // after the last column, the next row's first
    bool acceptEdit();                            // takes the edit under way; true when it changed the value
    bool isTyping() const;

signals:
    void cellEdited(int row, const QString &column);
    // Enter was pressed in a cell, its edit already taken. The grid then goes to the next cell,
    // unless the receiver went elsewhere.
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

private:
    friend class CellEditor;
    bool isEditable(const QModelIndex &cell) const;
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
    bool step(int cells); // false when there is no further cell

    Rows *m_rows;
    CellEditor *m_editor;
    QHash<QString, QStringListModel *> m_choices;
    std::function<bool(int row)> m_mayEdit;
    bool m_editable = false;
    bool m_tabAddsLine = false;
};
