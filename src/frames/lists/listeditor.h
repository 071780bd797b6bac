#pragma once

#include "books/names.h"
#include "books/required.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"

class QHBoxLayout;

// Describes the table that a list editor edits and the texts that it shows.
struct ListFrame {
    QString title;
    QString table;         // The editor loads this table's rows of the current account set.
    QList<Column> columns; // The editor adds and fills the account set's column itself.
    QString where = {};    // This SQL condition narrows the rows, as in "types='期初现金'".
    QString order = "id";
    QString hint = {}; // The blinking hint line shows this.
    QList<RequiredField> required = {};
    QStringList hidden = {};   // The current operator may not see these columns.
    bool confirmsSave = false; // A save asks first, and tells the new names.
    QString closeQuestion = QStringLiteral("您所修改的信息尚未保存数据，是否保存?");
    QString closeTitle = {};
    QString failureTitle = QStringLiteral("错误信息"); // This titles a failed save's message.
    QString saveCaption = QStringLiteral("保存(&S)");
    bool closesWhenSaved = true;
    bool numbered = true; // A save numbers the rows in "idbh", if there is such a column.
    // These are the object names of the four usual buttons. An empty name leaves the button out.
    QString add = "cb_1", remove = "cb_2", save = "cb_3", close = "cb_4";
    QString hintLine = "st_1"; // This is the object name of the hint line.
};

// A list editor edits one table in a grid. The user adds, changes and deletes rows, and nothing is stored until
// they are saved together.
//
//   struct w_fruit : ListEditor {
//       w_fruit() : ListEditor({.title = "水果", .table = "fruit", .columns = columns("spmc spsj -idbh")}) {}
//       Record newRow() override { return {{"spsj", 0}}; }
//   };
class ListEditor : public Window
{
public:
    explicit ListEditor(const ListFrame &frame);

    Grid &grid() const { return *m_grid; }
    Rows &rows() const { return m_grid->rows(); }

    // Reloads the rows, which discards unsaved changes. It moves to the row with this id, or else keeps its
    // position.
    void reload(qint64 id = 0);
    virtual void addRow();
    void removeRow();
    bool check(); // Accepts the pending edit; shows a message and returns false if a required cell is empty.
    bool save();  // Shows a message and returns false if nothing was stored.

protected:
    // A subclass's constructor uses these to add a button after the first ones, or boxes above the grid.
    QPushButton *addButton(const QString &name, const QString &text, const std::function<void()> &clicked);
    QHBoxLayout *boxes() const { return m_boxes; }
    void setHint(const QString &text);
    // Moves to the first row whose text in the column is a duplicate, and shows the message with that text for
    // "%1".
    void pointOutRepeated(const QString &column, const QString &message);

    virtual Records read();                // Reads the stored rows.
    virtual Record newRow() { return {}; } // Returns the initial values of an added row.
    virtual void rowAdded() {}
    virtual void rowRemoved() {}
    virtual void cellEdited(int, const QString &) {}                // The user changed a cell.
    virtual void enterPressed(int, const QString &) {}              // The cursor moves on afterwards.
    virtual bool maySave() { return true; }                         // It may show a message and refuse.
    virtual GivenNames givenNames() { return {}; }                  // Returns those that the save gives to other lists.
    virtual void prepare() {}                                       // Completes the rows before they are stored.
    virtual void write();                                           // Stores the rows in the save's transaction.
    virtual bool hasChanges() const { return rows().hasChanges(); } // Decides whether closing asks to save.

    bool open(const QString &parameter) override;
    bool mayClose() override;

private:
    bool store();

    ListFrame m_frame;
    Grid *m_grid;
    HintLine *m_hint;
    QHBoxLayout *m_boxes;
    QHBoxLayout *m_buttons;
    int m_ownButtons = 0;
};
