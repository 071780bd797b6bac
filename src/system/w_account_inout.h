#pragma once

#include "frames/lists/form.h"

// Money moved from one cash or bank account to another.
class w_account_inout : public FormWindow
{
protected:
    bool open(const QString &number) override;
    void save() override;
};
