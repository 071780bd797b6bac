#pragma once

#include "books/session.h"
#include "runtime/controls/window.h"

class ChoiceBox;
class OperatorGrid;
class QCheckBox;
class QTabWidget;

// The operators of the current account set, and on the second page what each of them may do.
class w_emp_user : public Window
{
    Q_OBJECT

public:
    w_emp_user();

protected:
    bool open(const QString &parameter) override;
    bool mayClose() override;

private:
    QWidget *makeOperatorsPage();
    QWidget *makeRightsPage();

    bool saveOperators();
    void lookUpNumber(int row, const QString &column);

    void fillChooser();
    void showRights();
    void tickAll(bool ticked);
    void storeRights();
    QString chosenOperator(); // empty, after a message, when none is chosen whose rights can be set

    QTabWidget *m_pages;
    OperatorGrid *m_operators;
    ChoiceBox *m_chooser;
    std::array<QCheckBox *, RightCount> m_boxes;
};
