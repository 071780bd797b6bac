#pragma once

#include "frames/lists/listeditor.h"

// The barcodes of one goods item, named by the window's parameter; scanned one after another.
class w_sptm_temp : public ListEditor
{
public:
    w_sptm_temp();

protected:
    bool open(const QString &spmc) override;
    Records read() override;
    void enterPressed(int row, const QString &column) override;
    void prepare() override;

private:
    void addEntryRow();
    void count();

    Record m_goods;
    QGridLayout *m_facts;
    QLabel *m_count;
};
