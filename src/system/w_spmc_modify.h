/*
 * Declares the barcode list, which adds goods lookup and a check for repeated barcodes to
 * ListEditor.
 */
#pragma once

#include "frames/lists/listeditor.h"

// The barcodes of all goods.
class w_spmc_modify : public ListEditor
{
public:
    w_spmc_modify();

protected:
    Record newRow() override;
    void cellEdited(int row, const QString &column) override;
    void enterPressed(int row, const QString &column) override;

private:
    void findRepeated();
};
