#pragma once

#include "runtime/controls/window.h"

class EditBox;
class Grid;
class QTabWidget;

// The account-set chooser: the frame's first sheet. Its second page creates a set.
class w_cac_set : public Window
{
    Q_OBJECT

public:
    w_cac_set();

protected:
    bool open(const QString &parameter) override;

private:
    QWidget *makeChoicePage();
    QWidget *makeCreationPage();
    void retrieve();
    void choose();
    void remove();
    void create();
    void enter(); // the books of gs_cac_name

    QTabWidget *m_pages;
    HintLine *m_hint;
    Grid *m_sets;
    EditBox *m_name;
    EditBox *m_company;
};
