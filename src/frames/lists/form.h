#pragma once

#include "runtime/controls/window.h"
#include "runtime/data/rows.h"

#include <QGroupBox>

struct FormFrame {
    QString title;
    QString table;                            // that the row belongs to
    QList<Column> columns;                    // of the row; those in no line have no box
    QStringList lines;                        // columns side by side, such as "bh rq"
    QHash<QString, QStringList> choices = {}; // drop-down lists; other texts can be typed too
    QStringList fixed = {};                   // columns where only a choice will do
    QStringList enterStays = {};              // columns that Enter doesn't leave
    QString closeTitle = {};                  // of the question when it is closed with changes
};

// A grid's sister for a single row: a box for each column. Without a row the boxes are disabled.
class Form : public QGroupBox
{
    Q_OBJECT

public:
    explicit Form(const FormFrame &frame, QWidget *parent = nullptr);

    Rows &rows() { return m_rows; }
    void setChoices(const QString &column, const QStringList &choices);
    void go(const QString &column);

signals:
    // Enter was pressed in a box, its change already taken. The form then goes to the next box.
    void enterPressed(const QString &column);

private:
    QWidget *makeBox(const Column &column, const FormFrame &frame);
    void take(const Column &column, const QString &text);
    void show(const Column &column);
    void showAll();

    Rows m_rows;
    QHash<QString, QWidget *> m_boxes;
};

// A window around one form: it is saved ("cb_1"), or closed ("cb_2") after a question when there
// are changes.
class FormWindow : public Window
{
protected:
    void build(const FormFrame &frame, const QString &hint);
    Form &form() { return *m_form; }

    // Leaves changes pending when it didn't store them.
    virtual void save() = 0;
    bool mayClose() override;

private:
    Form *m_form = nullptr;
    QString m_closeTitle;
};
