#pragma once

#include "frames/lists/listeditor.h"

class DateBox;
class QPlainTextEdit;
class QTabWidget;

// Dated memos.
class w_demolog : public ListEditor
{
public:
    w_demolog();

protected:
    bool open(const QString &parameter) override;
    Record newRow() override;
    void addRow() override;
    void rowRemoved() override;
    void enterPressed(int row, const QString &column) override;
    bool maySave() override;
    bool mayClose() override;

private:
    void query();
    void takeText(); // what was typed becomes the memo's text
    void showText();
    void openText(); // its page

    DateBox *m_day;
    DateBox *m_from;
    DateBox *m_to;
    QTabWidget *m_pages;
    QPlainTextEdit *m_text;
    int m_row = -1; // whose text is shown
};
