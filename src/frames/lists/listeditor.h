#pragma once

#include "books/required.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"

class QHBoxLayout;

// What a list editor edits, and what it says.
struct ListFrame {
    QString title;
    QString table;         // its rows of the current account set are edited
    QList<Column> columns; // the account set is added and filled by the editor
    QString where = {};    // narrows the rows, such as "types='期初现金'"
    QString order = "id";
    QString hint = {}; // the blinking line
    QList<RequiredField> required = {};
    QStringList hidden = {};   // columns that this operator doesn't see
    QString saveQuestion = {}; // asked before each save; empty for none
    QString closeQuestion = QStringLiteral("您所修改的信息尚未保存数据，是否保存?");
    QString closeTitle = {};
    QString failureTitle = QStringLiteral("错误信息"); // of the message that a save failed
    QString saveCaption = QStringLiteral("保存(&S)");
    bool closesWhenSaved = true;
    bool numbered = true; // a save numbers the rows in "idbh", when there is such a column
    // The names of the four usual buttons; an empty one is left out.
    QString add = "cb_1", remove = "cb_2", save = "cb_3", close = "cb_4";
    QString hintLine = "st_1"; // and that of the hint
};

// A window over one table: a grid whose rows are added, changed and deleted, and saved together.
// Nothing is stored before the save.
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

    // Reads the rows again and goes to that row, or stays where it was. What wasn't saved is gone.
    void reload(qint64 id = 0);
    virtual void addRow();
    void removeRow();
    bool check(); // takes the edit under way; false, after a message, when a required column is empty
    bool save();  // false, after a message, when nothing was stored

protected:
    // For the constructor: another button after the first ones, and a line of boxes above the grid.
    QPushButton *addButton(const QString &name, const QString &text, const std::function<void()> &clicked);
    QHBoxLayout *boxes() const { return m_boxes; }
    void setHint(const QString &text);
    // Goes to the first row whose text in the column another has too, and says so with that text in "%1".
    void pointOutRepeated(const QString &column, const QString &message);

    virtual Records read();                // the rows as stored
    virtual Record newRow() { return {}; } // what an added row starts with
    virtual void rowAdded() {}
    virtual void rowRemoved() {}
    virtual void cellEdited(int, const QString &) {}                // a person changed a cell
    virtual void enterPressed(int, const QString &) {}              // the cursor then goes on by itself
    virtual bool maySave() { return true; }                         // refuses a save, after a message
    virtual void prepare() {}                                       // completes the rows that are to be stored
    virtual void write();                                           // stores them, within the save's transaction
    virtual bool hasChanges() const { return rows().hasChanges(); } // that closing asks about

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
