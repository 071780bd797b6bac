#pragma once

#include "books/posting.h"
#include "books/required.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"

inline const QString UnsavedDocumentQuestion = QStringLiteral("正在编辑的单据尚未保存，是否保存?");

// Says which steps a window takes when it saves and closes.
struct EntrySteps {
    QString closeQuestion = UnsavedDocumentQuestion;
    bool confirmsSave = true;    // Otherwise a save asks only if there are new names or doubts.
    bool showsWait = true;       // A wait pop-up shows during the save.
    bool keepsUnchanged = false; // Saving an unchanged stored document writes nothing.
};

// This is the base of every window that enters a document with lines. It draws the number, loads a stored
// document, takes the steps of a save and asks before closing. A subclass brings the header and the grids.
class EntryWindow : public Window
{
protected:
    EntryWindow(const DocumentKind &kind, const EntrySteps &steps);

    // Makes the grid edit the document's lines in this table.
    void addGrid(Grid &grid, const QString &table, const QList<RequiredField> &required);
    QLabel *numberLabel() const { return m_numberLabel; } // The subclass places it.
    QString number() const { return m_number; }
    bool isAmending() const { return !parameter().isEmpty(); }

    // These three return false after a message.
    bool startNew();
    bool load(const QString &number);
    bool save(bool closing = false);

    bool mayClose() override;

    // These hooks concern the header.
    virtual void showNewHeader() = 0;
    virtual void showHeader(const Record &stored) = 0;
    virtual bool isHeaderChanged() const = 0;

    // A save calls these hooks in this order. A check shows its own message.
    virtual bool mayBeginSave() { return true; }
    virtual GivenNames givenNames() const { return {}; } // Returns the names that the save gives to the lists.
    virtual QStringList doubts() const { return {}; }    // Returns what perhaps nobody meant, a line for each.
    virtual bool isComplete();                           // Checks the required fields of all grids.
    virtual bool mayStore() { return true; }             // This is the last check.
    // Runs in the save's transaction. It must read the window only now, when the names have caught up with other
    // programs.
    virtual void write(Saving saving) = 0;
    virtual QString failureTitle() const { return QStringLiteral("错误信息"); }
    virtual void saved() = 0;                  // Marks the header as stored and shows the notices.
    virtual QString printQuestion() const = 0; // If it is empty, the window doesn't offer to print.
    virtual bool goesOn() { return false; }    // Returns true if it has started the next document.

private:
    struct Lines {
        Grid *grid;
        QString table;
        QList<RequiredField> required;
    };

    void showNumber(const QString &number);
    bool isChanged() const;
    bool store();

    const DocumentKind &m_kind;
    const EntrySteps m_steps;
    QList<Lines> m_grids;
    QLabel *m_numberLabel = caption({});
    QString m_number;
    qint64 m_version = 0; // This is the version that was loaded, or 0 for a new document.
};

// Makes a label show a document's total in large figures.
void makeTotalLabel(QLabel *label);
