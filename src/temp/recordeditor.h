#pragma once

#include "books/columns.h"

#include <QDialog>

class ChoiceBox;
class HintLine;
class QBoxLayout;
class QPushButton;

// A box of an editor. A "ddlb" has a list to choose from; that of a number takes numbers only.
struct EditorField {
    QString box;
    QString column;
    QString hint = {};    // told while somebody is in the box
    bool wide = false;    // takes a whole line
    QString caption = {}; // other than the column's own
    QString choices = {}; // the only ones, with blanks between them
};

struct EditorGroup {
    QString name;
    QString title;
    QList<EditorField> fields;
};

struct EditorFrame {
    QString name;     // the window's own name
    QString hintLine; // and that of its hint line
    QString newTitle;
    QString changeTitle;
    Role role;                 // what the record's name is; it tells the table
    QString finder;            // the chooser that looks a part of a name up
    QList<EditorGroup> groups; // Enter goes through the boxes in this order; the first is the name
    QString missing;           // said when the name is empty
    QString taken;             // said when a new record's name exists already
    QString renamed;           // asked when the name was changed: are all documents to follow?
    QString changed = {};      // asked when it wasn't, if there is anything to carry into the documents
};

// A modal form over one record that others refer to by its name. A changed name is carried into the
// documents when the operator says so. Everything is stored at once or not at all; after a failure
// the form stays as it is.
class RecordEditor : public QDialog
{
public:
    // With the "id" of a stored record in the arguments that one is changed, otherwise a new one entered.
    // Columns among them fill their boxes; a function in "alongside" stores what the opener has pending,
    // as the first step of the save.
    RecordEditor(const EditorFrame &frame, const Record &arguments);

    std::optional<Record> run(); // the stored record, or nothing when the editor was just closed

protected:
    bool isNew() const { return m_before.isEmpty(); }
    const Record &before() const { return m_before; } // as it was stored

    ChoiceBox *choiceBox(const QString &name) const;
    void hide(const QString &box, const QString &caption); // the caption gets its name
    void setHint(const QString &hint);
    void addBeside(QWidget *widget);         // to the right of the boxes
    bool isTaken(const QString &name) const; // by another record
    bool isUntouched() const;                // Nobody has changed anything, here or in the opener's list.
    Record typed() const;                    // what the boxes hold
    void fill(const Record &record);         // the boxes whose columns the record has

    virtual void nameChosen(const Record &stored) { fill(stored); }       // from the list of names
    virtual void nameFound(const Record &stored);                         // with the finder
    virtual Record completed(const Record &typed) const { return typed; } // what a save stores
    virtual Record carried(const Record &) const { return {}; }           // into the documents, besides the name
    virtual void storeMore(const Record &) {}                             // within the save's transaction

    void keyPressEvent(QKeyEvent *event) override; // Escape closes the editor, unless it holds unsaved work.

private:
    QWidget *makeGroup(const EditorGroup &group);
    QWidget *makeBox(const EditorField &field);
    std::optional<Record> stored(const QString &name) const;
    void lookUp();
    void goOn(QWidget *from);
    void save();
    void store(bool everywhere, bool mayMerge);

    EditorFrame m_frame;
    QString m_table;
    QString m_key; // the column of the name
    Record m_before;
    QStringList m_pending;                        // The opener has changed these columns.
    QList<std::pair<QString, QWidget *>> m_boxes; // by column
    ChoiceBox *m_name;
    bool m_lookedUp = false;
    QPushButton *m_save;
    HintLine *m_hint;
    QBoxLayout *m_sides;
    std::function<void()> m_alongside;
};
