#pragma once

#include "frames/listeditor.h"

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
    void saved() override;

private:
    void look(); // for the finished good whose name was typed
    void showBill();
    void fill(int row, const Record &goods);

    ChoiceBox *m_finished;
    QString m_shown; // the finished good whose bill the grid shows
    bool m_changing = false;
};
