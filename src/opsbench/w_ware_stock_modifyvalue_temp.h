#pragma once

#include "frames/documents/document.h"

// Gives goods in stock a new cost price and settles the difference with the supplier.
class w_ware_stock_modifyvalue_temp : public DocumentWindow
{
public:
    using DocumentWindow::DocumentWindow;

protected:
    bool mayStore() override;
};
