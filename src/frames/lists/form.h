#pragma once

#include "runtime/controls/window.h"
#include "runtime/data/rows.h"

#include <QGroupBox>

struct FormFrame {
    QString title;
    QString table;                            // The row belongs to this table.
    QList<Column> columns;                    // A column that is not in lines gets no box.
    QStringList lines;                        // Each entry puts columns side by side, as in "bh rq".
    QHash<QString, QStringList> choices = {}; // These fill drop-down lists, which also accept other texts.
    QStringList fixed = {};                   // These columns accept only a text from their list.
    QStringList enterStays = {};              // Enter doesn't move on from these columns.
    QString closeTitle = {};                  // This is the title of the question about unsaved changes.
};

// A form edits a single row with one box per column. Its boxes are disabled while it has no row.
class Form : public QGroupBox
{
    Q_OBJECT

public:
    explicit Form(const FormFrame &frame, QWidget *parent = nullptr);

    Rows &rows() { return m_rows; }
    void setChoices(const QString &column, const QStringList &choices);
    // Makes the date of a new row move on at midnight, until somebody changes it.
    void followCalendar(const QString &column);
    void catchUp(); // Brings those dates up to today before a save.
    void go(const QString &column);

signals:
    void edited(const QString &column); // The user changed a text or a number, and the row holds it now.
    // The form emits this on Enter, after it has accepted the change, and then moves to the next box.
    void enterPressed(const QString &column);

private:
    QWidget *makeBox(const Column &column, const FormFrame &frame);
    void take(const Column &column, const QString &text);
    void show(const Column &column);
    void showAll();
    QWidget *boxOf(const QString &column) const;

    Rows m_rows;
    QHash<QString, QWidget *> m_boxes;
};

// This window holds one form with a save button ("cb_1") and a close button ("cb_2"). It asks before it closes
// with unsaved changes.
class FormWindow : public Window
{
protected:
    void build(const FormFrame &frame, const QString &hint);
    Form &form() { return *m_form; }

    // Stores the row. If it fails, it must leave the changes pending.
    virtual void save() = 0;
    bool mayClose() override;

private:
    Form *m_form = nullptr;
    QString m_closeTitle;
};
