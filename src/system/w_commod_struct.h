#pragma once

#include "books/typedcells.h"
#include "frames/lists/listeditor.h"

class ChoiceBox;

// Bills of materials: what goes into one unit of a finished good.
class w_commod_struct : public ListEditor
{
public:
    w_commod_struct();

protected:
    bool open(const QString &parameter) override;
    Records read() override;
    Record newRow() override;
    void addRow() override;
    void cellEdited(int row, const QString &column) override;
    void enterPressed(int row, const QString &column) override;
    bool maySave() override;
    void prepare() override;
    void write() override;

private:
    void look(); // for the finished good whose name was typed
    void showBill();
    void copyLines();
    void goToLines();
    void fill(int row, const Record &goods);

    ChoiceBox *m_finished;
    TypedCells m_typed{rows()};
    QString m_shown; // the finished good that the lines are for
    QString m_read;  // and the one whose stored bill they came from
};
