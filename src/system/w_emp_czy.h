#pragma once

#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"

// The operators admitted to the current account set, for editing. The built-in administrator's
// row stays as it is, so that nobody locks the shop out of its books.
class OperatorGrid : public Grid
{
    Q_OBJECT

public:
    explicit OperatorGrid(QWidget *parent = nullptr);

    void retrieve();
    void addOperator();
    void removeOperator(); // the current one

private:
    bool isAdministrator(int row) const;

    qint64 m_administrator = 0; // the id of the row
};

// A plain list of the set's operators.
class w_emp_czy : public Window
{
    Q_OBJECT

public:
    w_emp_czy();

protected:
    bool open(const QString &parameter) override;
    bool mayClose() override;

private:
    bool save();

    OperatorGrid *m_operators;
};
