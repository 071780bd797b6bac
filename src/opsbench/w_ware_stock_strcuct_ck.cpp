/*
 * Adds a button that fills the document from a bill of materials: the chooser gives the bill and a
 * quantity, and the lines from materialsFor() go below the existing ones.
 */
#include "opsbench/w_ware_stock_strcuct_ck.h"

#include "books/materials.h"

w_ware_stock_strcuct_ck::w_ware_stock_strcuct_ck(const DocumentForm &form) : DocumentWindow(form)
{
    QPushButton *bill = button("cb_5", QStringLiteral("按配料表领料(&B)"));
    connect(bill, &QPushButton::clicked, this, &w_ware_stock_strcuct_ck::takeMaterials);
    lineButtons()->insertWidget(2, bill);
}

void w_ware_stock_strcuct_ck::takeMaterials()
{
    grid().acceptEdit();
    const auto chosen = choose("w_query_struct");
    if (!chosen)
        return;
    model().append(materialsFor(chosen->text("spmcfl"), chosen->number("sl")));
    linesChanged();
    // The cursor lands on the last line's quantity.
    grid().go(grid().rows().count() - 1, "jhsl");
}
