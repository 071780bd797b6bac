#pragma once

#include <QString>

class QWidget;

// The balloon "库存合计：" beside the mouse, with what is to be said of the clicked line's goods. It
// goes with the next key or click, and by itself after some seconds.
void showStockTip(QWidget *over, const QString &text);
