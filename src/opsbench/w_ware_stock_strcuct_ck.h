#pragma once

#include "frames/documents/document.h"

// Takes material out of stock for production, line by line or by a bill of materials.
class w_ware_stock_strcuct_ck : public DocumentWindow
{
public:
    explicit w_ware_stock_strcuct_ck(const DocumentForm &form);

private:
    void takeMaterials();
};
