#pragma once

#include <QString>

class QWidget;

// Shows the balloon "库存合计：" (total stock) beside the mouse, with a text about the clicked line's goods. It
// disappears at the next key or click, or after a few seconds.
void showStockTip(QWidget *over, const QString &text);
